// Stored pictures: uploaded photos, and the photos of the sample accounts.
import { readFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { createId } from './core'

const folder = join(dirname(fileURLToPath(import.meta.url)), 'documents')

export const sampleFiles = {
  idCardFront: '1600000000000000001',
  idCardBack: '1600000000000000002',
  businessLicence: '1600000000000000003',
  authorizationLetter: '1600000000000000004',
  bankCard: '1600000000000000005',
  landProof: '1600000000000000006',
  transferSlip: '1600000000000000007',
}

const uploads = new Map<string, Buffer>()

export function storeFile(bytes: Buffer): string {
  const id = createId()
  uploads.set(id, bytes)
  return id
}

export const isFileStored = (id: string) => uploads.has(id) || Object.values(sampleFiles).includes(id)

/** Returns a photo of farmland if the id is unknown, for example because the upload was lost at a restart. */
export async function readStoredFile(id: string): Promise<Buffer> {
  const sampleName = Object.entries(sampleFiles).find(([, fileId]) => fileId === id)?.[0]
  return uploads.get(id) ?? readFile(join(folder, `${sampleName ?? 'field'}.png`))
}
