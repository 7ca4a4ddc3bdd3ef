// Connects the installed app with the phone: back key, links, status bar, storage. A browser doesn't load this file.
import { watch } from 'vue'
import { system } from '@/device/platform'
import { setStatusBarTextColour, hideLaunchScreen, minimizeApp, onBackKey, onAppUrlOpen } from '@/device/shell'
import { backUpStorage } from '@/device/storageBackup'
import { openLink, topPage } from '@/navigation'
import { useUserStore } from '@/store/user.store'
import { handleBackKey, listenForSwipeBack } from '@/navigation/backNavigation'

export function setUpPhoneIntegration(): void {
  hideLaunchScreen()
  onBackKey(() => handleBackKey(minimizeApp))
  if (system === 'ios') listenForSwipeBack()
  onAppUrlOpen((url) => {
    const route = url.searchParams.get('sharePath')
    if (route) openLink(route)
  })
  watch(topPage, (page) => setStatusBarTextColour(page?.style.navigationBarTextStyle ?? 'black'), { immediate: true })
  document.addEventListener('visibilitychange', () => document.hidden && backUpStorage())
  // Update the backup at once when a session ends, so that the phone doesn't restore it if the app is closed right afterwards.
  const user = useUserStore()
  watch(() => [user.token, user.authorizedToken], backUpStorage)
}
