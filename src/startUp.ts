// What happens when the app starts and when it comes to the front.
import { watch } from 'vue'
import { enableKeyboardControl, keepFocusedFieldVisible } from '@/device/keyboard'
import { system } from '@/device/platform'
import { useGlobalStore } from '@/store/global.store'
import { useHomeStore } from '@/store/home.store'
import { useUserStore } from '@/store/user.store'
import { loadDialogs } from '@/utils/feedback'
import { delay } from '@/utils/delay'

export function startUp(): void {
  if (system !== 'browser') import('./phoneIntegration').then(({ setUpPhoneIntegration }) => setUpPhoneIntegration())
  keepFocusedFieldVisible()
  enableKeyboardControl()
  const settings = useGlobalStore()
  const user = useUserStore()
  if (user.token) user.getUserInfo()
  // The app was closed before they had chosen as whom to act. Where a page is loaded anew they can still do it.
  else if (user.authorizedToken && !location.hash.startsWith('#/pages-my/')) user.clearToken()
  // Until they come, the switches are off.
  settings.initConfig().catch(() => undefined)

  const toFront = () => document.hidden || settings.queryPermission()
  document.addEventListener('visibilitychange', toFront)
  toFront()

  // The first screen comes first, with its menus and then what lies below them.
  const loadMenus = () =>
    useHomeStore()
      .queryMenus()
      .catch(() => undefined)
  const menus = loadMenus()
  // Guests may have others.
  watch(() => user.token, loadMenus)
  Promise.race([menus, delay(5000)]).then(() => setTimeout(startRest, 1000))
}

function startRest(): void {
  unasked(loadDialogs, () => undefined)
  unasked(
    () => import('./replaceMissingPictures'),
    ({ replaceMissingPictures }) => replaceMissingPictures(),
  )
  unasked(
    () => import('@/flows/pageTracking'),
    ({ trackVisits }) => trackVisits(),
  )
  if (system === 'browser')
    return unasked(
      () => import('./syncSessionWithOtherTabs'),
      ({ syncSessionWithOtherTabs }) => syncSessionWithOtherTabs(),
    )
  unasked(
    () => import('./apkUpdate'),
    ({ apkUpdate }) => apkUpdate(),
  )
  unasked(
    () => import('@/flows/fastLogin'),
    ({ accelerateLogin }) => accelerateLogin(),
  )
}

/** Nobody has asked for it, so nobody is told when its file doesn't come: it is tried again. */
function unasked<File>(load: () => Promise<File>, start: (file: File) => unknown): void {
  const tryAgain = () => void setTimeout(unasked, 15_000, load, start)
  load()
    .then(async (file) => start(file), tryAgain)
    .catch(console.error)
}
