import { system } from './platform'

const readBase64 = (file: Blob) =>
  new Promise<string>((resolve, reject) => {
    const reader = new FileReader()
    reader.onload = () => resolve(String(reader.result).replace(/^.*,/, ''))
    reader.onerror = () => reject(reader.error)
    reader.readAsDataURL(file)
  })

/** Hands a file to what the phone has for it: to be read, kept or passed on. A browser keeps it. */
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
  // Closing the sheet is no failure.
  await Share.share({ title: name, files: [uri] }).catch((reason) => {
    if (!/cancel/i.test(String(Object(reason).message))) throw reason
  })
}
