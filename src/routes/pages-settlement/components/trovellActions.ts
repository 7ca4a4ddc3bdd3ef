// What a seller can do with a price protection, wherever it is listed.
import type { FuturesContract } from '@/api/futures'
import type { ProtectionRecord } from '@/api/optionQuote'
import { openProtectedPricing } from '@/components/contract/card/summerFutures'
import type { SubsidyRequest } from '@/flows/contractSign'
import { navigateTo } from '@/navigation'
import { isSummer } from './forwardRules'

/** To the pricing of what it covers. */
export function priceCover(cover: ProtectionRecord): unknown {
  if (isSummer(cover)) return openProtectedPricing(cover)
  const { associatedContractNumber: contractNumber, deliveryId } = cover
  return contractNumber && deliveryId && navigateTo('/pages-settlement/settle-3/offer/apply', { contractNumber, deliveryId })
}

/** To the purchase of a protection for a futures contract. */
export function applyForCover({ id: contractId, contractNumber, contractCode, grainAttribute }: Partial<FuturesContract>, summer: boolean) {
  const contract = { contractNumber, contractCode, grainAttribute }
  if (!summer) return navigateTo('/pages-settlement/settle-3/transport/apply', contract)
  return navigateTo('/pages-settlement/settle-3/transport/apply-for-summer-futures', { contractId, ...contract })
}

export const openCover = ({ id }: ProtectionRecord) => navigateTo('/pages-settlement/settle-3/transport/detail', { id })

/** For `ContractCardDialogs`: once it is signed the price stands, so the subsidy is taken or left before. */
export const coverToSign = (id: string): SubsidyRequest => ({ type: 5, scoreParams: { id, type: 3 }, row: { id } })
