// Runs when the app starts and when it comes to the foreground.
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
  // The app was closed after the first sign-in step, before the user chose a person or enterprise. After a reload of a sign-in page
  // they can still choose.
  else if (user.authorizedToken && !location.hash.startsWith('#/pages-my/')) user.leaveSignIn()
  // Until the settings are loaded, all switches are off.
  settings.initConfig().catch(() => undefined)

  const onForeground = () => document.hidden || settings.queryPermission()
  document.addEventListener('visibilitychange', onForeground)
  onForeground()

  // Load the menus of the first screen before everything else.
  const loadMenus = () =>
    useHomeStore()
      .queryMenus()
      .catch(() => undefined)
  const menus = loadMenus()
  // The menus of guests and users differ.
  watch(() => user.token, loadMenus)
  Promise.race([menus, delay(5000)]).then(() => setTimeout(startBackgroundTasks, 1000))
}

function startBackgroundTasks(): void {
  loadInBackground(loadDialogs, () => undefined)
  loadInBackground(
    () => import('./replaceMissingPictures'),
    ({ replaceMissingPictures }) => replaceMissingPictures(),
  )
  loadInBackground(
    () => import('@/flows/pageTracking'),
    ({ trackVisits }) => trackVisits(),
  )
  if (system === 'browser')
    return loadInBackground(
      () => import('./syncSessionWithOtherTabs'),
      ({ syncSessionWithOtherTabs }) => syncSessionWithOtherTabs(),
    )
  loadInBackground(
    () => import('./apkUpdate'),
    ({ apkUpdate }) => apkUpdate(),
  )
  loadInBackground(
    () => import('@/flows/fastLogin'),
    ({ accelerateLogin }) => accelerateLogin(),
  )
}

/** Loads a chunk and starts its task. If loading fails, retries every 15 seconds and shows no error. */
function loadInBackground<Module>(load: () => Promise<Module>, start: (module: Module) => unknown): void {
  const retry = () => void setTimeout(loadInBackground, 15_000, load, start)
  load()
    .then(async (module) => start(module), retry)
    .catch(console.error)
}
