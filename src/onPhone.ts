// How the app and the phone it is installed on work together. In a browser nothing of this is loaded.
import { watch } from 'vue'
import { system } from '@/device/platform'
import { colourStatusBar, hideLaunchScreen, leaveApp, onBackKey, onLaunchAddress } from '@/device/shell'
import { copyStorage } from '@/device/storageCopy'
import { followLink, topPage } from '@/navigation'
import { useUserStore } from '@/store/user.store'
import { backKey, swipeBack } from '@/navigation/wayBack'

export function joinPhone(): void {
  hideLaunchScreen()
  onBackKey(() => backKey(leaveApp))
  if (system === 'ios') swipeBack()
  onLaunchAddress((address) => {
    const route = address.searchParams.get('sharePath')
    if (route) followLink(route)
  })
  watch(topPage, (page) => colourStatusBar(page?.style.navigationBarTextStyle ?? 'black'), { immediate: true })
  document.addEventListener('visibilitychange', () => document.hidden && copyStorage())
  // Of a session that has ended the phone keeps nothing, whatever becomes of the app right afterwards.
  const user = useUserStore()
  watch(() => [user.token, user.authorizedToken], copyStorage)
}
