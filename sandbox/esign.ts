// The electronic-signature service. The caller passes the document, and a function that runs when the user has signed it.
import { getAccount } from './account'
import { getDateFromToday, createId } from './core'
import type { User } from './core'
import { createContractText } from './pages/documents'
import type { StoredDocument } from './pages/documents'

/** Runs when the user signs. If signing is no longer possible, it returns the reason, and the document stays unsigned. */
type SignAction = () => string | undefined | void

interface Signature {
  document: StoredDocument
  onSign: SignAction
  isSigned?: boolean
}

const signatures = new Map<string, Signature>()

/**
 * Creates a signing page and returns its address. The data can change before the user signs, so `onSign` must check it again.
 * Without a `document`, the page shows a generated contract with this title.
 */
export function createSigningAddress(user: User, title: string, onSign: SignAction, document?: StoredDocument): string {
  const id = createId()
  signatures.set(id, { document: document ?? createContractText(title, getAccount(user).identityCard.name), onSign })
  return `/esign/sign?flow=${id}`
}

export const findDocumentToSign = (id: string) => signatures.get(id)?.document

/** Returns the reason if the document can't be signed. Signing a signed document again changes nothing. */
export function signDocument(id: string): string | undefined {
  const signature = signatures.get(id)
  if (!signature) return '签署链接已失效，请返回Tillmora重新发起签署'
  if (signature.isSigned) return undefined
  const refusal = signature.onSign()
  if (refusal) return refusal
  signature.isSigned = true
  signature.document.signedOn ??= getDateFromToday()
  return undefined
}
