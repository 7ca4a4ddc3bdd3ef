// Checks whether there is a newer version of the installed app. In a browser the app is always up to date.
import { createApp } from 'vue'
import { getIOSAppVersion } from '@/api/basics'
import { appVersion, system } from '@/device/platform'
import { useGlobalStore } from '@/store/global.store'
import { alert } from '@/utils/feedback'
import { isNewerVersion } from '@/utils/isNewerVersion'

export async function apkUpdate(): Promise<void> {
  if (system === 'ios') await checkAppStore()
  if (system === 'android') await checkAndroidPackage()
}

async function checkAppStore(): Promise<void> {
  const version = await getIOSAppVersion()
  if (!isNewerVersion(version, await appVersion())) return
  // Load this before the dialog: the phone opens the store only right after the user's tap.
  const { AppLauncher } = await import('@capacitor/app-launcher')
  await alert({ title: '更新提示', content: `发现新版本${version}，请前往appstore下载最新版本`, opensByItself: true })
  await AppLauncher.openUrl({ url: import.meta.env.VITE_APP_STORE_PAGE })
}

async function checkAndroidPackage(): Promise<void> {
  const entries = await useGlobalStore().initConfig()
  const entry = entries.find(({ configKey }) => configKey === 'appUpdate')
  const { configDes: version = '', remark: url = '', configValue } = entry ?? {}
  // Only HTTPS: over an insecure connection, an attacker could replace the package and take over the phone.
  if (!url.startsWith('https://') || !isNewerVersion(version, await appVersion())) return
  const isForced = String(configValue) === '1'
  const { default: UpdatePopup } = await import('@/components/UpdatePopup.vue')
  createApp(UpdatePopup, { version, url, forced: isForced }).mount(document.body.appendChild(document.createElement('div')))
}
