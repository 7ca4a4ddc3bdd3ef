/*
 * Copies text through the browser's own clipboard, or through Capacitor's plug-in in an installed
 * app.
 */
import { system } from './platform'

export async function writeClipboard(text: string): Promise<void> {
  if (system === 'browser') return navigator.clipboard.writeText(text)
  const { Clipboard } = await import('@capacitor/clipboard')
  await Clipboard.write({ string: text })
}
