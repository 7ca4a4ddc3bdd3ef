// What a seller can do with a price protection, wherever it is listed.
import type { CoverRecord } from '@/api/optionQuote'
import { signDeliveryContract } from '@/flows/contractSign'
import { navigateTo } from '@/navigation'
import type { PageRoute } from '@/navigation'
import { clickOnce } from '@/utils/clickOnce'
import { SettlementMethod } from '@/utils/enums'


/** To the pricing of what it covers. */
export function priceCover({ associatedContractNumber: contractNumber, deliveryId }: CoverRecord, route: PageRoute = '/pages-settlement/settle-3/offer/apply') {
  if (contractNumber && deliveryId) return navigateTo(route, { contractNumber, deliveryId })
}

/** The same by the kind of its contract. */
export const priceCoverByKind = (cover: CoverRecord) =>
  priceCover(cover, Number(cover.settlementType) === SettlementMethod.summerFutures ? '/pages-settlement/settle-3/offer/apply-for-summer-futures' : undefined)

export const openCover = ({ id }: CoverRecord) => navigateTo('/pages-settlement/settle-3/transport/detail', { id })

export const useSignCover = () => clickOnce(({ id }: CoverRecord) => signDeliveryContract({ id }))
