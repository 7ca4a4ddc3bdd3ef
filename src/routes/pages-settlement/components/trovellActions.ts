// Actions of a price protection, shared by the pages that show it.
import type { FuturesContract } from '@/api/futures'
import type { ProtectionRecord } from '@/api/optionQuote'
import { openProtectedPricing } from '@/components/contract/card/summerFutures'
import { SignKind, createSubsidyRequest } from '@/flows/contractSign'
import { navigateTo } from '@/navigation'
import { isSummer } from './forwardRules'

/** Opens the page where the seller fixes the price of the protected grain. */
export function priceProtectedGrain(protection: ProtectionRecord): unknown {
  if (isSummer(protection)) return openProtectedPricing(protection)
  const { associatedContractNumber: contractNumber, deliveryId } = protection
  return contractNumber && deliveryId && navigateTo('/pages-settlement/settle-3/offer/apply', { contractNumber, deliveryId })
}

/** Opens the page that buys a price protection for a futures contract. */
export function applyForProtection(
  { id: contractId, contractNumber, contractCode, grainAttribute }: Partial<FuturesContract>,
  isSummerContract: boolean,
) {
  const contract = { contractNumber, contractCode, grainAttribute }
  if (!isSummerContract) return navigateTo('/pages-settlement/settle-3/transport/apply', contract)
  return navigateTo('/pages-settlement/settle-3/transport/apply-for-summer-futures', { contractId, ...contract })
}

export const openProtection = ({ id }: ProtectionRecord) => navigateTo('/pages-settlement/settle-3/transport/detail', { id })

/** Input of `ContractCardDialogs`, which offers the seller a subsidy before the signature, because the signature fixes the price. */
export const createProtectionSubsidyRequest = (id: string) => createSubsidyRequest(SignKind.priceProtection, { id })
