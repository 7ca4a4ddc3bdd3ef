// Quotes for price protections, and estimates of their settlement.
import { add, fixed, mul, sub } from '@/utils/decimal'
import type { Enquiry, Quote, SettlementEstimate } from '@/api/kestrova'
import { createId } from '../../core'
import { roundToCents } from '../../trade/amounts'
import { createDocumentNumber } from '../store'
import { findDeal, calculateEarnedSpread, calculateEarnedSpreadPerTonne, calculateAvailableMargin, getMarketPrice } from './records'
import type { KestrovaRecords, Protection, Deal, Step } from './records'

/** Margin in yuan per tonne. It grows with the protected price and with the time until the end. */
function calculateMargin({ subscribePrice, subscribeVariety: variety, contractExpireDate }: Enquiry): number {
  const marketPrice = getMarketPrice({ variety })
  const priceAboveMarket = sub(subscribePrice, marketPrice)
  const years = Math.max(1, (Date.parse(contractExpireDate) - Date.now()) / 86_400_000) / 365
  const expectedPriceChange = 0.14 * marketPrice * Math.sqrt(years)
  return Number(
    fixed(Math.max(0, priceAboveMarket) + 0.4 * expectedPriceChange * Math.exp(-Math.abs(priceAboveMarket) / expectedPriceChange), 1),
  )
}

/** Seconds in which a quote can be accepted. */
const QUOTE_SECONDS = 60

export function createInquiry({ inquiries }: KestrovaRecords, enquiry: Enquiry): string {
  const number = createDocumentNumber('XJ')
  inquiries.set(number, { enquiry, pollCount: 0, validUntil: 0 })
  return number
}

/** Returns undefined for an unknown inquiry. The quote is ready at the third request; status 1 means that it isn't yet. */
export function getQuote(records: KestrovaRecords, number: string, lockId?: string): Partial<Quote> | undefined {
  const inquiry = records.inquiries.get(number)
  if (!inquiry) return undefined
  const { enquiry } = inquiry
  if (++inquiry.pollCount < 3) return { status: 1 }
  const marketPrice = getMarketPrice({ variety: enquiry.subscribeVariety })
  // Status 5: no quote, as the price is too far from the market price.
  if (Math.abs(sub(enquiry.subscribePrice, marketPrice)) > marketPrice * 0.2) return { status: 5 }
  if (!inquiry.quote) {
    const deal = findDeal(records, enquiry.tradeContractNo)
    const protection = lockId ? records.protections.find(({ steps }) => steps.some(({ id }) => id === lockId)) : undefined
    const margin = calculateMargin(enquiry)
    inquiry.validUntil = Date.now() + (QUOTE_SECONDS + 5) * 1000
    inquiry.quote = {
      status: 2,
      id: createId(),
      subscribeNo: number,
      tradeContractNo: enquiry.tradeContractNo,
      subscribeMode: enquiry.subscribeMode,
      subscribeVariety: enquiry.subscribeVariety,
      subscribeQuantity: Number(enquiry.subscribeQuantity),
      subscribeAreaName: enquiry.subscribeAreaName,
      contract: enquiry.contract,
      contractExpireDate: enquiry.contractExpireDate,
      subscribePrice: Number(enquiry.subscribePrice),
      margin,
      marginTotalAmount: roundToCents(mul(margin, enquiry.subscribeQuantity)),
      agreedPrice: sub(enquiry.subscribePrice, margin),
      availableSpreads: protection ? Math.max(0, calculateEarnedSpread(protection)) : 0,
      marginAvailableAmount: deal ? calculateAvailableMargin(records, deal) : 0,
      inquiryRemainingTime: QUOTE_SECONDS,
    }
  }
  return inquiry.quote
}

/** Yuan that the customer still has to pay in for the latest quote. */
export function calculateMissingMargin(records: KestrovaRecords, deal: Deal): number {
  const latestQuote = [...records.inquiries.values()].filter(({ quote }) => quote?.tradeContractNo === deal.tradeNo).at(-1)?.quote
  return latestQuote
    ? Math.max(0, sub(latestQuote.marginTotalAmount, latestQuote.availableSpreads, calculateAvailableMargin(records, deal)))
    : 0
}

/** Returns the quote and deletes it, so that it can be accepted only once. Undefined after its time has run out. */
export function consumeQuote({ inquiries }: KestrovaRecords, number: string): Quote | undefined {
  const { quote, validUntil } = inquiries.get(number) ?? {}
  inquiries.delete(number)
  return quote && validUntil && Date.now() <= validUntil ? quote : undefined
}

/** Estimates the settlement at these prices, for exercising a subscription or settling a locked price. */
export function estimateSettlement(
  protection: Protection,
  step: Step,
  { futures, spot = 0 }: { futures?: number; spot?: number },
): SettlementEstimate {
  const { deal, mode, quantity } = protection
  const { margin = 0, agreedPrice = 0, spreadsPrice } = step
  const spread = spreadsPrice ?? sub(agreedPrice, mode === 1 ? futures : spot)
  const earlierSpreads = calculateEarnedSpreadPerTonne(protection, step)
  const startPrice = deal.startPrice ?? 0
  const price =
    deal.tradeType === 1
      ? Math.max(add(spot, -margin, earlierSpreads), add(spot, spread, earlierSpreads))
      : Math.min(sub(add(startPrice, margin), earlierSpreads), sub(startPrice, spread, earlierSpreads))
  return {
    mode,
    estimatedSettlementPrice: price,
    openPositionQuantity: quantity,
    tentativePrice: startPrice,
    margin,
    currentSpreadsAll: spread,
    cumulativeSpreads: earlierSpreads,
    historySpreadsAll: earlierSpreads,
    agreedPrice,
  }
}
