import { system } from './platform'

/** Opens a web address in the phone's browser, or in a new tab that can't access the app (`noopener`). */
export async function openInBrowser(address: string): Promise<void> {
  if (system === 'browser') return void window.open(address, '_blank', 'noopener')
  const { AppLauncher } = await import('@capacitor/app-launcher')
  await AppLauncher.openUrl({ url: address })
}
