import { system } from './platform'

/** Tells each address with which another app or a message opens this one. In a browser they are the pages' own. */
export async function onLaunchAddress(open: (address: URL) => void): Promise<void> {
  if (system === 'browser') return
  const { App } = await import('@capacitor/app')
  await App.addListener('appUrlOpen', ({ url }) => open(new URL(url)))
  // iOS tells the first one like the others.
  const first = system === 'android' && (await App.getLaunchUrl())
  if (first && first.url) open(new URL(first.url))
}
