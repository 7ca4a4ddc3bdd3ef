import { openInBrowser } from './browser'
import { system } from './platform'

const PATIENCE = 30_000

/** Downloads a file and opens it in the phone's own viewer, which can also keep it or send it on. */
export async function openFile(url: string, name: string): Promise<void> {
  if (system === 'browser') return openInBrowser(url)
  const [{ Directory, Filesystem }, { FileViewer }] = await Promise.all([import('@capacitor/filesystem'), import('@capacitor/file-viewer')])
  const place = { directory: Directory.Cache, path: name }
  // Its successor, the package file-transfer, asks for the whole storage on Android 10 and older, and fails after a refusal.
  await Filesystem.downloadFile({ url, ...place, connectTimeout: PATIENCE, readTimeout: PATIENCE })
  const { uri: path } = await Filesystem.getUri(place)
  await FileViewer.openDocumentFromLocalPath({ path })
}
