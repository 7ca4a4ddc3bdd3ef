// Is there a newer version of the app? A web page always is the newest.
import { createApp } from 'vue'
import { getIOSAppVersion } from '@/api/basics'
import { appVersion, system } from '@/device/platform'
import { useGlobalStore } from '@/store/global.store'
import { alert } from '@/utils/feedback'
import { isNewerVersion } from '@/utils/isNewerVersion'

export async function apkUpdate(): Promise<void> {
  if (system === 'ios') await checkStore()
  if (system === 'android') await checkPackage()
}

async function checkStore(): Promise<void> {
  const version = await getIOSAppVersion()
  if (!isNewerVersion(version, await appVersion())) return
  // A browser opens the store only right after the tap.
  const { AppLauncher } = await import('@capacitor/app-launcher')
  await alert({ title: '更新提示', content: `发现新版本${version}，请前往appstore下载最新版本` })
  await AppLauncher.openUrl({ url: import.meta.env.VITE_APP_STORE_PAGE })
}

async function checkPackage(): Promise<void> {
  const entries = await useGlobalStore().initConfig()
  const entry = entries.find(({ configKey }) => configKey === 'appUpdate')
  const { configDes: version = '', remark: url = '', configValue } = entry ?? {}
  // Whoever could change a package on its way would own the phone.
  if (!url.startsWith('https://') || !isNewerVersion(version, await appVersion())) return
  const forced = String(configValue) === '1'
  const { default: UpdatePopup } = await import('@/components/UpdatePopup.vue')
  createApp(UpdatePopup, { version, url, forced }).mount(document.body.appendChild(document.createElement('div')))
}
