import '@/styles/base.css'
import '@/styles/navigation.css'
import { createPinia } from 'pinia'
import { createApp } from 'vue'
import { system } from '@/device/platform'
import { startNavigation } from '@/navigation/browserNavigation'
import { HOME_ROUTE } from '@/navigation/pageConfig'
import { bundledPages } from '@/navigation/loadPage'
import Home from '@/routes/pages/home/index.vue'
import { catchFailures } from '@/utils/showFailure'
import App from './App.vue'
import { startUp } from './startUp'

bundledPages.set(HOME_ROUTE, Home)

const app = createApp(App).use(createPinia())
catchFailures(app)

async function start(): Promise<void> {
  // An installed app finds its storage empty after the installation, or when the phone has cleared it.
  if (system !== 'browser' && !localStorage.length) await (await import('@/device/storageBackup')).restoreStorage().catch(console.error)
  startNavigation()
  app.mount('#app')
  startUp()
}
start()

// Vant's components only handle touch events, so emulate them for mouse users.
if (!('ontouchstart' in window)) import('@vant/touch-emulator')
