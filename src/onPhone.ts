// How the app and the phone it is installed on work together. In a browser nothing of this is loaded.
import { watch } from 'vue'
import { system } from '@/device/platform'
import { colourStatusBar, hideLaunchScreen, leaveApp, onBackKey, onLaunchAddress } from '@/device/shell'
import { copyStorage } from '@/device/storageCopy'
import { openRoute, topPage } from '@/navigation'
import { backKey, swipeBack } from '@/navigation/wayBack'

export function joinPhone(): void {
  hideLaunchScreen()
  onBackKey(() => backKey(leaveApp))
  if (system === 'ios') swipeBack()
  onLaunchAddress((address) => openRoute(address.searchParams.get('sharePath') ?? ''))
  watch(topPage, (page) => colourStatusBar(page?.style.navigationBarTextStyle ?? 'black'), { immediate: true })
  document.addEventListener('visibilitychange', () => document.hidden && copyStorage())
}
