import { system } from './platform'

/** Opens a URL in the phone's browser, or in a new tab that can't access the app (`noopener`). */
export async function openInBrowser(url: string): Promise<void> {
  if (system === 'browser') return void window.open(url, '_blank', 'noopener')
  const { AppLauncher } = await import('@capacitor/app-launcher')
  await AppLauncher.openUrl({ url })
}
