// Photos of documents: kept by the backend, read by it, and taken over into a form.
import type { Ref } from 'vue'
import { ocrRecognize } from '@/api/user'
import type { RecognisedDocument } from '@/api/user'
import { generateUUID } from '@/utils/common'
import { announce, toast, withSpinner } from '@/utils/feedback'
import { recordOrNull } from '@/utils/replies'
import { hasValue } from '@/utils/hasValue'
import { logFailure } from '@/utils/logFailure'
import { UserError } from '@/utils/userError'
import { uploadPicture } from './usePictures'

type DocumentType = Parameters<typeof ocrRecognize>[0]['type']

interface CardOptions {
  idCardSide?: 'front' | 'back'
}

const ask = (type: DocumentType, ossId: string, options: CardOptions = {}) =>
  ocrRecognize({ type, ossId, source: 'order', traceId: generateUUID(), ...options })

/** What could be read; nothing of it is certain to be there. */
export const ocrRcognizePhoto = async (...photo: Parameters<typeof ask>): Promise<RecognisedDocument> =>
  recordOrNull(await ask(...photo)) ?? {}

/** Reads a photo where one of which nothing can be read is a failure. */
export async function readDocument(...photo: Parameters<typeof ask>): Promise<RecognisedDocument> {
  const reply = await ask(...photo)
  const found = recordOrNull(reply)
  if (!found) throw new UserError(reply.message || '没有识别出信息，请重新拍摄')
  return found
}

/** A date as printed on a document ("20190412", "2019年4月12日", "2019.04.12") as forms keep it; "长期" stays. */
export function formmatDate(text = ''): string {
  const [, year, month, day] = /^\D*(\d{4})\D*(\d{1,2})\D*(\d{1,2})\D*$/.exec(text) ?? []
  return year ? `${year}-${month.padStart(2, '0')}-${day.padStart(2, '0')}` : text
}

const documents = {
  licence: { type: '31', options: {} },
  front: { type: '11', options: { idCardSide: 'front' } },
  back: { type: '11', options: { idCardSide: 'back' } },
} as const
export type DocumentKind = keyof typeof documents

/** The fields of the enterprise forms, and where they stand on the document. */
const fields: Record<DocumentKind, Record<string, keyof RecognisedDocument>> = {
  licence: {
    residence: 'address',
    companyEstablishedDate: 'incorporationDate',
    companyValidTo: 'validityPeriod',
    companyValidFrom: 'validityStartDte',
    companyName: 'unitName',
    companyRegisteredCapital: 'registeredCapital',
    legalName: 'legalPerson',
    socialCreditCode: 'socialCode',
    companyType: 'type',
    companyBusinessScope: 'businessNature',
  },
  front: { idCardAddress: 'address', birthday: 'birth', nation: 'ethnic', idCardNum: 'idNo', name: 'name', gender: 'gender' },
  back: { idCardExpiringDate: 'expirationDate', idCardEffectiveDate: 'signDate', issuingAuthority: 'signOrganization' },
}
const dates = ['incorporationDate', 'validityPeriod', 'validityStartDte', 'birth', 'expirationDate', 'signDate']

/** The legal representative's fields are named after the contact's: `name` is `legalName`. */
export const legalPersonField = (field: string) => `legal${field[0].toUpperCase()}${field.slice(1)}`

/** Every field that the document fills, empty where nothing could be read. */
export function documentFields(kind: DocumentKind, document: RecognisedDocument, legalPerson = false): Record<string, string> {
  return Object.fromEntries(
    Object.entries(fields[kind]).map(([field, source]) => {
      const text = document[source] ?? ''
      return [legalPerson ? legalPersonField(field) : field, dates.includes(source) ? formmatDate(text) : text]
    }),
  )
}

/** A licence read without its credit code is not to be trusted in the rest either. */
const SHORTEST_CODE = 10

async function read(kind: DocumentKind, id: string): Promise<RecognisedDocument | undefined> {
  const { type, options } = documents[kind]
  const document = await ocrRcognizePhoto(type, id, options).catch(logFailure)
  if (document && (kind === 'licence' ? (document.socialCode ?? '').length >= SHORTEST_CODE : Object.values(document).some(hasValue))) {
    announce('已按照片填写，请核对')
    return document
  }
  if (document && kind === 'licence') toast('信息识别失败，请手动输入信息', 2000)
  else toast('照片已上传，但信息没有识别出来，请核对或手动填写', 3000)
  return document ? {} : undefined
}

/**
 * Stores a photo and reads it, while the form takes no taps. Of what can't be read an empty record is returned, and nothing
 * when no answer came. `stored` is told the file id first: the photo counts in any case. One that can't be stored is a
 * failure, and leaves the form as it was.
 */
export const storeAndReadPhoto = (
  kind: DocumentKind,
  path: string,
  stored: (id: string) => void,
): Promise<RecognisedDocument | undefined> =>
  withSpinner(async () => {
    const id = await uploadPicture(path)
    stored(id)
    return read(kind, id)
  })

/** Photos that fill a form. */
export function useDocumentPhoto(record: Ref<object>, legalPerson = false) {
  const now = () => record.value as Record<string, string | undefined>
  /** What the photos before have told. */
  const told = { ...now() }

  /**
   * Nothing of the photo before stays beside the new one. Where the new one couldn't be read, what was typed since then does.
   * Tells whether it could.
   */
  async function fill(...photo: Parameters<typeof storeAndReadPhoto>): Promise<boolean> {
    const document = (await storeAndReadPhoto(...photo)) ?? {}
    const isRead = Object.keys(document).length > 0
    for (const [field, text] of Object.entries(documentFields(photo[0], document, legalPerson))) {
      if (isRead || now()[field] === told[field]) now()[field] = text
      told[field] = text
    }
    return isRead
  }

  return { fill }
}
