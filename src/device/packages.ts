const PATIENCE = 30_000

/** Downloads a newer version of the app and hands it to the phone, which installs it and starts it. Android only. */
export async function installPackage(url: string): Promise<void> {
  const [{ FileTransfer }, { Directory, Filesystem }, { FileViewer }] = await Promise.all([
    import('@capacitor/file-transfer'),
    import('@capacitor/filesystem'),
    import('@capacitor/file-viewer'),
  ])
  const { uri: path } = await Filesystem.getUri({ directory: Directory.Cache, path: 'tillmora.apk' })
  await FileTransfer.downloadFile({ url, path, connectTimeout: PATIENCE, readTimeout: PATIENCE })
  await FileViewer.openDocumentFromLocalPath({ path })
}
