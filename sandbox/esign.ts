// The electronic-signature service: an area starts a signature and is told when it is done.
import { accountOf } from './account'
import { day, newId } from './core'
import type { World } from './core'
import { contract } from './pages/documents'
import type { StoredDocument } from './pages/documents'

interface Signature {
  document: StoredDocument
  whenSigned: (() => void)[]
}

const signatures = new Map<string, Signature>()

/**
 * The address at which the owner of a world signs; `whenSigned` moves the world on. A stored document shows the signature
 * afterwards.
 */
export function signingAddress(world: World, title: string, whenSigned: () => void, document?: StoredDocument): string {
  const id = newId()
  signatures.set(id, { document: document ?? contract(title, accountOf(world).papers.name), whenSigned: [] })
  onSigned(id, whenSigned)
  return `/esign/sign?flow=${id}`
}

/** Adds to what happens once a signature is done. */
export const onSigned = (id: string, action: () => void) => signatures.get(id)?.whenSigned.push(action)

export const signatureOf = (id: string) => signatures.get(id)?.document

export function sign(id: string): boolean {
  const signature = signatures.get(id)
  if (!signature) return false
  signature.document.signedOn ??= day()
  for (const action of signature.whenSigned.splice(0)) action()
  return true
}
