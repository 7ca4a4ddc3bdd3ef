// What happens when the app starts and when it comes to the front.
import { answerKeys, keepFieldInSight } from '@/device/keyboard'
import { system } from '@/device/platform'
import { useGlobalStore } from '@/store/global.store'
import { useHomeStore } from '@/store/home.store'
import { useUserStore } from '@/store/user.store'
import { loadQuestions } from '@/utils/feedback'
import { pause } from '@/utils/pause'

export function startUp(): void {
  if (system !== 'browser') import('./onPhone').then(({ joinPhone }) => joinPhone())
  keepFieldInSight()
  answerKeys()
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
  const menus = useHomeStore().queryMenus().catch(() => undefined)
  Promise.race([menus, pause(5000)]).then(() => setTimeout(startRest, 1000))
}

function startRest(): void {
  loadQuestions().catch(console.error)
  tendPictures()
  import('@/flows/pageTracking').then(({ trackVisits }) => trackVisits())
  if (system === 'browser') return void import('./otherTabs').then(({ watchOtherTabs }) => watchOtherTabs())
  import('./apkUpdate').then(({ apkUpdate }) => apkUpdate()).catch(console.error)
  import('@/flows/fastLogin').then(({ accelerateLogin }) => accelerateLogin())
}

/** Where pictures stay away this file may do so as well. */
function tendPictures(): void {
  import('./missingPictures').then((file) => file.tendPictures()).catch(() => void setTimeout(tendPictures, 15_000))
}
