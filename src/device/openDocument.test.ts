/*
 * Runs the installed-app branch of `openDocument` against a fake file system and share sheet.
 * Written data is stored under the address that the write returns, so the share can look it up.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { openDocument } from './openDocument'

const files = vi.hoisted(() => new Map<string, string>())
const share = vi.hoisted(() => vi.fn())
vi.mock('./platform', () => ({ system: 'android' }))
vi.mock('@capacitor/share', () => ({ Share: { share } }))
vi.mock('@capacitor/filesystem', () => ({
  Directory: { Cache: 'CACHE' },
  Filesystem: {
    writeFile: async ({ path, data }: { path: string; data: string }) => {
      // `atob` throws if the data URL's prefix is still in front of the base64 text.
      files.set(`file:///cache/${path}`, atob(data))
      return { uri: `file:///cache/${path}` }
    },
  },
}))

// `void` drops the returned mock, because Vitest would call a returned function as clean-up.
beforeEach(() => void share.mockReset())

test('an installed app shares the file unchanged', async () => {
  // If this expectation fails, `openDocument` rethrows the error, since its message doesn't
  // contain "cancel".
  share.mockImplementation(async ({ files: [uri] }) => expect(files.get(uri)).toBe('%PDF-1.4'))
  await openDocument(new Blob(['%PDF-1.4'], { type: 'application/pdf' }), 'JJ1.pdf')
  expect(share).toHaveBeenCalledOnce()
})

test('closing the share sheet isn’t a failure, but a phone without a suitable app is', async () => {
  share.mockRejectedValueOnce(new Error('Share canceled'))
  await openDocument(new Blob(['a']), 'a.pdf')
  share.mockRejectedValueOnce(new Error('No app'))
  await expect(openDocument(new Blob(['a']), 'a.pdf')).rejects.toThrow('No app')
})
