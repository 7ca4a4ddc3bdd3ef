// What a seller has to sign: one paper after the other, until nothing waits any more.
import { accountOf, isOldCustomer } from './account'
import { newId, part } from './core'
import type { World } from './core'
import { signingAddress } from './esign'
import { contract, storeDocument } from './pages/documents'

interface Paper {
  id: string
  kind: 'settlement' | 'futures'
  title: string
  contractNumber: string
  fileId: string
}

/** Only old customers have sold grain before. */
export const hasSold = ({ phone }: World) => isOldCustomer(phone)

function paper(world: World, kind: Paper['kind'], title: string, prefix: string): Paper {
  const id = newId()
  const fileId = storeDocument(contract(title, accountOf(world).papers.name))
  return { id, kind, title, contractNumber: prefix + id.slice(-8), fileId }
}

const desk = part((world) => ({
  toSign: hasSold(world) ? [paper(world, 'settlement', '粮食结算单', 'JS'), paper(world, 'futures', '期货点价合同', 'QH')] : [],
}))

export const papersToSign = (world: World): Paper[] => desk(world).toSign

const paperOf = (world: World, id: string) => papersToSign(world).find((one) => one.id === id)

export const fileOfPaper = (world: World, id: string) => ({ ossId: paperOf(world, id)?.fileId })

/** The address at which a paper is signed. */
export function signPaper(world: World, id: string): string | undefined {
  const signed = paperOf(world, id)
  const done = () => (desk(world).toSign = papersToSign(world).filter((one) => one !== signed))
  return signed && signingAddress(world, signed.title, done)
}
