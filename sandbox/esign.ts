// The electronic-signature service. An area requests a signature and passes the action that the signature triggers.
import { accountOf } from './account'
import { dateFromToday, newId } from './core'
import type { User } from './core'
import { createContractText } from './pages/documents'
import type { StoredDocument } from './pages/documents'

/** Applies a signed document. Returns the reason if that is no longer possible; the document then stays unsigned. */
type SignAction = () => string | undefined | void

interface Signature {
  document: StoredDocument
  onSign: SignAction
  isSigned?: boolean
}

const signatures = new Map<string, Signature>()

/**
 * Returns the address of the signing page. The data can change before the user signs, so `onSign` must check it again.
 * The signature is entered into `document`, if there is one.
 */
export function createSigningAddress(user: User, title: string, onSign: SignAction, document?: StoredDocument): string {
  const id = newId()
  signatures.set(id, { document: document ?? createContractText(title, accountOf(user).identityCard.name), onSign })
  return `/esign/sign?flow=${id}`
}

export const findDocumentToSign = (id: string) => signatures.get(id)?.document

/** Returns the reason if the document can't be signed. Signing twice has no further effect. */
export function signDocument(id: string): string | undefined {
  const signature = signatures.get(id)
  if (!signature) return '签署链接已失效，请返回Tillmora重新发起签署'
  if (signature.isSigned) return undefined
  const refusal = signature.onSign()
  if (refusal) return refusal
  signature.isSigned = true
  signature.document.signedOn ??= dateFromToday()
  return undefined
}
