// The electronic-signature service: an area starts a signature. Whoever signs does what the paper says, and only then is it signed.
import { accountOf } from './account'
import { day, newId } from './core'
import type { World } from './core'
import { createContractText } from './pages/documents'
import type { StoredDocument } from './pages/documents'

/** Does what a paper is about, or says why that can't be done any more. */
type Deed = () => string | undefined | void

interface Signature {
  document: StoredDocument
  deed: Deed
  done?: boolean
}

const signatures = new Map<string, Signature>()

/**
 * The address at which the owner of a world signs. Much may have happened until then, so `deed` looks again. A stored
 * document shows the signature afterwards.
 */
export function createSigningAddress(world: World, title: string, deed: Deed, document?: StoredDocument): string {
  const id = newId()
  signatures.set(id, { document: document ?? createContractText(title, accountOf(world).identityCard.name), deed })
  return `/esign/sign?flow=${id}`
}

export const findDocumentToSign = (id: string) => signatures.get(id)?.document

/** Why it can't be signed, or nothing. Doing so again changes nothing. */
export function signDocument(id: string): string | undefined {
  const signature = signatures.get(id)
  if (!signature) return '签署链接已失效，请返回Tillmora重新发起签署'
  if (signature.done) return undefined
  const refusal = signature.deed()
  if (refusal) return refusal
  signature.done = true
  signature.document.signedOn ??= day()
  return undefined
}
