import { system } from './platform'

const readBase64 = (file: Blob) =>
  new Promise<string>((resolve, reject) => {
    const reader = new FileReader()
    reader.onload = () => resolve(String(reader.result).replace(/^.*,/, ''))
    reader.onerror = () => reject(reader.error)
    reader.readAsDataURL(file)
  })

/** Opens the phone's share sheet, where the user chooses an app to read, store or send the file. A browser downloads it. */
export async function openDocument(file: Blob, name: string): Promise<void> {
  if (system === 'browser') {
    const link = document.createElement('a')
    link.href = URL.createObjectURL(file)
    link.download = name
    link.click()
    setTimeout(() => URL.revokeObjectURL(link.href), 60_000)
    return
  }
  const [{ Directory, Filesystem }, { Share }] = await Promise.all([import('@capacitor/filesystem'), import('@capacitor/share')])
  const { uri } = await Filesystem.writeFile({ path: name, data: await readBase64(file), directory: Directory.Cache })
  // The plug-in also rejects when the user closes the share sheet. That isn't a failure.
  await Share.share({ title: name, files: [uri] }).catch((error) => {
    if (!/cancel/i.test(String(Object(error).message))) throw error
  })
}
