/** Opens an address outside the app, in the phone's own browser. */
export async function openInBrowser(address: string): Promise<void> {
  const { AppLauncher } = await import('@capacitor/app-launcher')
  await AppLauncher.openUrl({ url: address })
}
