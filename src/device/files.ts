import { openInBrowser } from './browser'
import { system } from './platform'

const PATIENCE = 30_000

/** Downloads a file and opens it in the phone's own viewer, which can also keep it or send it on. */
export async function openFile(url: string, name: string): Promise<void> {
  if (system === 'browser') return openInBrowser(url)
  const [{ FileTransfer }, { Directory, Filesystem }, { FileViewer }] = await Promise.all([
    import('@capacitor/file-transfer'),
    import('@capacitor/filesystem'),
    import('@capacitor/file-viewer'),
  ])
  const { uri: path } = await Filesystem.getUri({ directory: Directory.Cache, path: name })
  await FileTransfer.downloadFile({ url, path, connectTimeout: PATIENCE, readTimeout: PATIENCE })
  await FileViewer.openDocumentFromLocalPath({ path })
}
