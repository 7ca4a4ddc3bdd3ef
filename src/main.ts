import '@/styles/base.css'
import '@/styles/navigation.css'
import { createPinia } from 'pinia'
import { createApp } from 'vue'
import { system } from '@/device/platform'
import { HOME } from '@/navigation/pageConfig'
import { bundledPages } from '@/navigation/loadPage'
import { startPages } from '@/navigation/stack'
import Home from '@/routes/pages/home/index.vue'
import { catchFailures } from '@/utils/showFailure'
import App from './App.vue'
import { startUp } from './startUp'

bundledPages.set(HOME, Home)

const app = createApp(App).use(createPinia())
catchFailures(app)

async function start(): Promise<void> {
  // An installed app finds its storage empty when it is new, and when the phone has cleared it.
  if (system !== 'browser' && !localStorage.length) await (await import('@/device/storageCopy')).restoreStorage().catch(console.error)
  startPages()
  app.mount('#app')
  startUp()
}
start()

// Mouse users drag and pull as with a finger.
if (!('ontouchstart' in window)) import('@vant/touch-emulator')
