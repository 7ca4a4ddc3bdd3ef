// What a protection costs, and what it brings.
import { add, fixed, mul, sub } from '@/utils/decimal'
import type { Enquiry, Quote, SettlementEstimate } from '@/api/kestrova'
import { newId } from '../../core'
import { roundToCents } from '../../trade/amounts'
import { nextNumber } from '../store'
import { dealOf, earned, earnedPerTonne, marginLeft, marketOf } from './book'
import type { Book, Chain, Deal, Step } from './book'

/** A protection costs more for a price above the market's and for a late end. */
function marginFor({ subscribePrice, subscribeVariety: variety, contractExpireDate }: Enquiry): number {
  const market = marketOf({ variety })
  const above = sub(subscribePrice, market)
  const years = Math.max(1, (Date.parse(contractExpireDate) - Date.now()) / 86_400_000) / 365
  const swing = 0.14 * market * Math.sqrt(years)
  return Number(fixed(Math.max(0, above) + 0.4 * swing * Math.exp(-Math.abs(above) / swing), 1))
}

/** Seconds in which a price can be accepted. */
const COUNTDOWN = 60

export function askPrice({ asked }: Book, enquiry: Enquiry): string {
  const number = nextNumber('XJ')
  asked.set(number, { enquiry, questions: 0, until: 0 })
  return number
}

/** Nothing for an enquiry that isn't known (any more); it takes some questions until the price stands. */
export function priceFor(book: Book, number: string, lockId?: string): Partial<Quote> | undefined {
  const inquiry = book.asked.get(number)
  if (!inquiry) return undefined
  const { enquiry } = inquiry
  if (++inquiry.questions < 3) return { status: 1 }
  const market = marketOf({ variety: enquiry.subscribeVariety })
  // Nobody quotes what is far from the market.
  if (Math.abs(sub(enquiry.subscribePrice, market)) > market * 0.2) return { status: 5 }
  if (!inquiry.quote) {
    const deal = dealOf(book, enquiry.tradeContractNo)
    const chain = lockId ? book.chains.find(({ steps }) => steps.some(({ id }) => id === lockId)) : undefined
    const margin = marginFor(enquiry)
    inquiry.until = Date.now() + (COUNTDOWN + 5) * 1000
    inquiry.quote = {
      status: 2,
      id: newId(),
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
      availableSpreads: chain ? Math.max(0, earned(chain)) : 0,
      marginAvailableAmount: deal ? marginLeft(book, deal) : 0,
      inquiryRemainingTime: COUNTDOWN,
    }
  }
  return inquiry.quote
}

/** What is missing for the price that was asked for last. */
export function missingMargin(book: Book, deal: Deal): number {
  const last = [...book.asked.values()].filter(({ quote }) => quote?.tradeContractNo === deal.tradeNo).at(-1)?.quote
  return last ? Math.max(0, sub(last.marginTotalAmount, last.availableSpreads, marginLeft(book, deal))) : 0
}

/** A quote serves once, and only in its time. */
export function takeQuote({ asked }: Book, number: string): Quote | undefined {
  const { quote, until } = asked.get(number) ?? {}
  asked.delete(number)
  return quote && until && Date.now() <= until ? quote : undefined
}

/** An estimate for a subscription that is exercised, or a locked price that is settled, at these prices. */
export function estimate(chain: Chain, step: Step, { futures, spot = 0 }: { futures?: number; spot?: number }): SettlementEstimate {
  const { deal, mode, quantity } = chain
  const { margin = 0, agreedPrice = 0, spreadsPrice } = step
  const spread = spreadsPrice ?? sub(agreedPrice, mode === 1 ? futures : spot)
  const history = earnedPerTonne(chain, step)
  const start = deal.startPrice ?? 0
  const price =
    deal.tradeType === 1
      ? Math.max(add(spot, -margin, history), add(spot, spread, history))
      : Math.min(sub(add(start, margin), history), sub(start, spread, history))
  return {
    mode,
    estimatedSettlementPrice: price,
    openPositionQuantity: quantity,
    tentativePrice: start,
    margin,
    currentSpreadsAll: spread,
    cumulativeSpreads: history,
    historySpreadsAll: history,
    agreedPrice,
  }
}
