// How the app and the phone it is installed on work together. In a browser nothing of this is loaded.
import { watch } from 'vue'
import { system } from '@/device/platform'
import { colourStatusBar, hideLaunchScreen, minimizeApp, onBackKey, onAppUrlOpen } from '@/device/shell'
import { backUpStorage } from '@/device/storageBackup'
import { openLink, topPage } from '@/navigation'
import { useUserStore } from '@/store/user.store'
import { handleBackKey, listenForSwipeBack } from '@/navigation/backNavigation'

export function setUpPhoneIntegration(): void {
  hideLaunchScreen()
  onBackKey(() => handleBackKey(minimizeApp))
  if (system === 'ios') listenForSwipeBack()
  onAppUrlOpen((address) => {
    const route = address.searchParams.get('sharePath')
    if (route) openLink(route)
  })
  watch(topPage, (page) => colourStatusBar(page?.style.navigationBarTextStyle ?? 'black'), { immediate: true })
  document.addEventListener('visibilitychange', () => document.hidden && backUpStorage())
  // Of a session that has ended the phone keeps nothing, whatever becomes of the app right afterwards.
  const user = useUserStore()
  watch(() => [user.token, user.authorizedToken], backUpStorage)
}
