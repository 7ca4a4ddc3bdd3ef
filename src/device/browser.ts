import { system } from './platform'

/** Opens an address outside the app, in the phone's own browser. The page there gets no hold of the app. */
export async function openInBrowser(address: string): Promise<void> {
  if (system === 'browser') return void window.open(address, '_blank', 'noopener')
  const { AppLauncher } = await import('@capacitor/app-launcher')
  await AppLauncher.openUrl({ url: address })
}
