// Quotes for price protections, and estimates of their settlement.
import { add, roundToText, mul, sub } from '@/utils/decimal'
import type { Enquiry, Quote, SettlementEstimate } from '@/api/kestrova'
import { createId } from '../../core'
import { roundToCents } from '../../trade/amounts'
import { createDocumentNumber } from '../store'
import {
  findTradeContract,
  calculateEarnedSpread,
  calculateEarnedSpreadPerTonne,
  calculateAvailableMargin,
  getMarketPrice,
} from './records'
import type { KestrovaRecords, Protection, StoredTradeContract, Operation } from './records'

/** Margin in yuan per tonne. It grows with the protected price and with the time until the price protection expires. */
function calculateMargin({ subscribePrice, subscribeVariety: variety, contractExpireDate }: Enquiry): number {
  const marketPrice = getMarketPrice({ variety })
  const priceAboveMarket = sub(subscribePrice, marketPrice)
  const years = Math.max(1, (Date.parse(contractExpireDate) - Date.now()) / 86_400_000) / 365
  const expectedPriceChange = 0.14 * marketPrice * Math.sqrt(years)
  return Number(
    roundToText(Math.max(0, priceAboveMarket) + 0.4 * expectedPriceChange * Math.exp(-Math.abs(priceAboveMarket) / expectedPriceChange), 1),
  )
}

/** Seconds in which a quote can be accepted. */
const QUOTE_SECONDS = 60

export function createQuoteRequest({ quoteRequests }: KestrovaRecords, terms: Enquiry): string {
  const number = createDocumentNumber('XJ')
  quoteRequests.set(number, { terms, pollCount: 0, validUntil: 0 })
  return number
}

/** Returns undefined for an unknown quote request. The quote is ready at the third call; status 1 means that it isn't yet. */
export function getQuote(records: KestrovaRecords, number: string, lockId?: string): Partial<Quote> | undefined {
  const quoteRequest = records.quoteRequests.get(number)
  if (!quoteRequest) return undefined
  const { terms } = quoteRequest
  if (++quoteRequest.pollCount < 3) return { status: 1 }
  const marketPrice = getMarketPrice({ variety: terms.subscribeVariety })
  // Status 5: no quote, as the price is too far from the market price.
  if (Math.abs(sub(terms.subscribePrice, marketPrice)) > marketPrice * 0.2) return { status: 5 }
  if (!quoteRequest.quote) {
    const tradeContract = findTradeContract(records, terms.tradeContractNo)
    const protection = lockId ? records.protections.find(({ operations }) => operations.some(({ id }) => id === lockId)) : undefined
    const margin = calculateMargin(terms)
    quoteRequest.validUntil = Date.now() + (QUOTE_SECONDS + 5) * 1000
    quoteRequest.quote = {
      status: 2,
      id: createId(),
      subscribeNo: number,
      tradeContractNo: terms.tradeContractNo,
      subscribeMode: terms.subscribeMode,
      subscribeVariety: terms.subscribeVariety,
      subscribeQuantity: Number(terms.subscribeQuantity),
      subscribeAreaName: terms.subscribeAreaName,
      contract: terms.contract,
      contractExpireDate: terms.contractExpireDate,
      subscribePrice: Number(terms.subscribePrice),
      margin,
      marginTotalAmount: roundToCents(mul(margin, terms.subscribeQuantity)),
      agreedPrice: sub(terms.subscribePrice, margin),
      availableSpreads: protection ? Math.max(0, calculateEarnedSpread(protection)) : 0,
      marginAvailableAmount: tradeContract ? calculateAvailableMargin(records, tradeContract) : 0,
      inquiryRemainingTime: QUOTE_SECONDS,
    }
  }
  return quoteRequest.quote
}

/** The margin in yuan that the customer must still pay before accepting the latest quote. */
export function calculateMissingMargin(records: KestrovaRecords, tradeContract: StoredTradeContract): number {
  const latestQuote = [...records.quoteRequests.values()]
    .filter(({ quote }) => quote?.tradeContractNo === tradeContract.tradeNo)
    .at(-1)?.quote
  return latestQuote
    ? Math.max(0, sub(latestQuote.marginTotalAmount, latestQuote.availableSpreads, calculateAvailableMargin(records, tradeContract)))
    : 0
}

/** Returns the quote and deletes it, so that it can be accepted only once. Undefined after its time has run out. */
export function consumeQuote({ quoteRequests }: KestrovaRecords, number: string): Quote | undefined {
  const { quote, validUntil } = quoteRequests.get(number) ?? {}
  quoteRequests.delete(number)
  return quote && validUntil && Date.now() <= validUntil ? quote : undefined
}

/** Estimates the settlement at these prices, for exercising a subscription or settling a locked price. */
export function estimateSettlement(
  protection: Protection,
  operation: Operation,
  { futuresPrice, spotPrice = 0 }: { futuresPrice?: number; spotPrice?: number },
): SettlementEstimate {
  const { tradeContract, mode, quantity } = protection
  const { margin = 0, agreedPrice = 0, spreadsPrice } = operation
  const spread = spreadsPrice ?? sub(agreedPrice, mode === 1 ? futuresPrice : spotPrice)
  const earlierSpreads = calculateEarnedSpreadPerTonne(protection, operation)
  const startPrice = tradeContract.startPrice ?? 0
  const price =
    tradeContract.tradeType === 1
      ? Math.max(add(spotPrice, -margin, earlierSpreads), add(spotPrice, spread, earlierSpreads))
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
