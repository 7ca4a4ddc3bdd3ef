// Photos of documents: uploads them, lets the backend recognise their text (OCR), and fills in forms with it.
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

const recogniseText = (type: DocumentType, ossId: string, options: CardOptions = {}) =>
  ocrRecognize({ type, ossId, source: 'order', traceId: generateUUID(), ...options })

/** Returns what the backend has recognised. Any field may be missing. */
export const ocrRcognizePhoto = async (...photo: Parameters<typeof recogniseText>): Promise<RecognisedDocument> =>
  recordOrNull(await recogniseText(...photo)) ?? {}

/** Recognises the text of a document's photo. Throws if the backend has recognised nothing. */
export async function readDocument(...photo: Parameters<typeof recogniseText>): Promise<RecognisedDocument> {
  const reply = await recogniseText(...photo)
  const found = recordOrNull(reply)
  if (!found) throw new UserError(reply.message || '没有识别出信息，请重新拍摄')
  return found
}

/** Converts a printed date ("20190412", "2019年4月12日", "2019.04.12") to the format of the forms, "2019-04-12". Keeps "长期" unchanged. */
export function formmatDate(text = ''): string {
  const [, year, month, day] = /^\D*(\d{4})\D*(\d{1,2})\D*(\d{1,2})\D*$/.exec(text) ?? []
  return year ? `${year}-${month.padStart(2, '0')}-${day.padStart(2, '0')}` : text
}

/** How the backend's text recognition identifies each kind of document. */
const documentTypes = {
  licence: { type: '31', options: {} },
  front: { type: '11', options: { idCardSide: 'front' } },
  back: { type: '11', options: { idCardSide: 'back' } },
} as const
export type DocumentKind = keyof typeof documentTypes

/** For each kind of document: the fields of the enterprise forms (left), and the recognised fields that are copied into them (right). */
const formFields: Record<DocumentKind, Record<string, keyof RecognisedDocument>> = {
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
const dateFields = ['incorporationDate', 'validityPeriod', 'validityStartDte', 'birth', 'expirationDate', 'signDate']

/** Returns the legal representative's field for a field of the contact: `legalName` for `name`. */
export const toLegalPersonField = (field: string) => `legal${field[0].toUpperCase()}${field.slice(1)}`

/** Returns the values for all form fields that this kind of document fills. Unrecognised fields are empty. */
export function toFormValues(kind: DocumentKind, document: RecognisedDocument, isLegalPerson = false): Record<string, string> {
  return Object.fromEntries(
    Object.entries(formFields[kind]).map(([field, source]) => {
      const text = document[source] ?? ''
      return [isLegalPerson ? toLegalPersonField(field) : field, dateFields.includes(source) ? formmatDate(text) : text]
    }),
  )
}

/** If the credit code of a licence is shorter, the photo was misread, and its other fields aren't reliable either. */
const MIN_CODE_LENGTH = 10

async function readPhoto(kind: DocumentKind, id: string): Promise<RecognisedDocument | undefined> {
  const { type, options } = documentTypes[kind]
  const document = await ocrRcognizePhoto(type, id, options).catch(logFailure)
  if (document && (kind === 'licence' ? (document.socialCode ?? '').length >= MIN_CODE_LENGTH : Object.values(document).some(hasValue))) {
    announce('已按照片填写，请核对')
    return document
  }
  if (document && kind === 'licence') toast('信息识别失败，请手动输入信息', 2000)
  else toast('照片已上传，但信息没有识别出来，请核对或手动填写', 3000)
  return document ? {} : undefined
}

/**
 * Uploads a photo and recognises its text, while a spinner blocks the form. Calls `onUploaded` with the file id, because the photo is needed
 * even if its text isn't recognised. Returns an empty record if nothing was recognised, and undefined if there was no response. Throws if the
 * upload fails.
 */
export const uploadAndReadPhoto = (
  kind: DocumentKind,
  path: string,
  onUploaded: (id: string) => void,
): Promise<RecognisedDocument | undefined> =>
  withSpinner(async () => {
    const id = await uploadPicture(path)
    onUploaded(id)
    return readPhoto(kind, id)
  })

/** Fills in the form `record` from photos. `isLegalPerson`: the photos show the legal representative's card, not the contact's. */
export function useDocumentPhoto(record: Ref<object>, isLegalPerson = false) {
  const getForm = () => record.value as Record<string, string | undefined>
  /** The value that each field had at first, or that a photo has filled in. If the form has a different value, the user has edited it. */
  const filledValues = { ...getForm() }

  /**
   * Replaces all values of the previous photo. If the new photo's text isn't recognised, clears them, but keeps what the user has edited.
   * Returns whether the text was recognised.
   */
  async function fillFromPhoto(...photo: Parameters<typeof uploadAndReadPhoto>): Promise<boolean> {
    const document = (await uploadAndReadPhoto(...photo)) ?? {}
    const isRecognised = Object.keys(document).length > 0
    for (const [field, text] of Object.entries(toFormValues(photo[0], document, isLegalPerson))) {
      if (isRecognised || getForm()[field] === filledValues[field]) getForm()[field] = text
      filledValues[field] = text
    }
    return isRecognised
  }

  return { fillFromPhoto }
}
