// Kestrova, the price protection of grain in store: trade contracts, and what follows from a subscription on them.
//
// Everything that follows from one first subscription is a chain of steps, the oldest first. One of them at a time is open to
// the next operation; the others are done with. The grain that a chain protects is tied in store under its first number.
import { add, sub } from '@/utils/decimal'
import type { Enquiry, ConfirmationLetter, PriceMode, OperationRecord, Quote, SubscribeDetail, TradeContract } from '@/api/kestrova'
import type { Grain } from '../../data/depots'
import { futuresCodesFor, futuresPrice } from '../../trade/market'

export interface Deal extends TradeContract {
  id: string
  /** The identity number or credit code of whose contract it is. */
  owner: string
  ownerName: string
  platformId: string
  /** Margin that has been paid in, yuan. */
  paid: number
  /** A transfer is on its way. */
  paying?: boolean
  /** How often Kestrova can still be applied for. */
  chances: number
  /** The spot price that an adviser has put in; "asked" while they are at it. */
  spot?: { id: string; price: number } | 'asked'
}

export type LetterKind = 'price' | 'quantity' | 'spread' | 'settlement'

export interface KestrovaLetter extends ConfirmationLetter {
  kind: LetterKind
  number: string
  fileId: string
  signed?: boolean
}

/** An operation with everything that the pages read of it. */
export interface Step extends SubscribeDetail {
  typeValue: NonNullable<OperationRecord['typeValue']>
  statusValue: NonNullable<OperationRecord['statusValue']>
  id: string
  letters: KestrovaLetter[]
}

export interface Chain {
  firstNo: string
  deal: Deal
  mode: PriceMode
  quantity: number
  steps: Step[]
}

interface Asked {
  enquiry: Enquiry
  questions: number
  quote?: Quote
  /** Until when it can be accepted. */
  until: number
}

export interface Book {
  deals: Deal[]
  chains: Chain[]
  asked: Map<string, Asked>
}

/** Of a trade contract. */
export const ENDED = 2

// ---- finding and adding up ----

export const sum = (values: (number | undefined)[]) => add(0, ...values)

export const grainOf = ({ variety }: Pick<Deal, 'variety'>): Grain => (Number(variety) === 1 ? '玉米' : '黄大豆')
/** What the grain costs in the market. */
export const marketOf = (deal: Pick<Deal, 'variety'>) => futuresPrice(futuresCodesFor(grainOf(deal))[0])

export const isSubscription = ({ typeValue, isXqsg }: OperationRecord) => ['申购', '重新申购'].includes(typeValue ?? '') || !!isXqsg
/** Somebody still has to do something about it, or can. */
const isOpenStep = ({ statusValue }: Step) => !['已失效', '已违约', '已完结', '已行权'].includes(statusValue)
export const isOpen = ({ steps }: Chain) => steps.some(isOpenStep)
const isSettled = ({ steps }: Chain) =>
  steps.some(({ settlementNo, statusValue }) => settlementNo && ['已完结', '已行权'].includes(statusValue))

export const dealOf = ({ deals }: Book, key: unknown) => deals.find(({ id, tradeNo }) => [id, tradeNo].includes(String(key)))
export const chainsOf = ({ chains }: Book, deal: Deal) => chains.filter((chain) => chain.deal === deal)
export const tonnesUnder = (chains: Chain[]) => sum(chains.filter(isOpen).map(({ quantity }) => quantity))
export const tonnesSettled = (chains: Chain[]) => sum(chains.filter(isSettled).map(({ quantity }) => quantity))

export interface Found {
  chain: Chain
  step: Step
}

/** By the number that names the operation itself: others mention it too. */
export function stepOf({ chains }: Book, { subscribeNo, lockNo, settleNo }: { subscribeNo?: string; lockNo?: string; settleNo?: string }) {
  const isNamed = (step: Step) => {
    if (settleNo) return step.settlementNo === settleNo
    if (lockNo) return step.lockNo === lockNo && step.typeValue !== '结算'
    return isSubscription(step) && step.subscribeNo === subscribeNo
  }
  for (const chain of chains) {
    const step = chain.steps.find(isNamed)
    if (step) return { chain, step }
  }
  return undefined
}

const lettersIn = ({ chains }: Book) => chains.flatMap(({ steps }) => steps.flatMap(({ letters }) => letters))
export const lettersToSign = (book: Book) => lettersIn(book).filter(({ signed }) => !signed)
export const letterOf = (book: Book, id: string) => lettersIn(book).find((letter) => letter.id === id)

/** What the locked prices of a chain have brought, up to a step. */
const locksOf = ({ steps }: Chain, before?: Step) =>
  steps
    .slice(0, before ? steps.indexOf(before) : undefined)
    .filter(({ typeValue, isXqsj, statusValue }) => (typeValue === '锁价' || isXqsj) && !['锁价中', '已失效'].includes(statusValue))
export const earned = (chain: Chain) => sum(locksOf(chain).map(({ spreadsAll }) => spreadsAll))
export const earnedPerTonne = (chain: Chain, before: Step) => sum(locksOf(chain, before).map(({ spreadsPrice }) => spreadsPrice))
export const lastLock = (chain: Chain) => locksOf(chain).at(-1)

/** Margin that was paid in and isn't needed for a running subscription. */
export function marginLeft(book: Book, deal: Deal): number {
  const running = chainsOf(book, deal).flatMap(({ steps }) => steps.filter((step) => isSubscription(step) && isOpenStep(step)))
  return sub(deal.paid, ...running.map(({ marginActual }) => marginActual))
}

export const marginsDue = ({ chains }: Book): Found[] =>
  chains.flatMap((chain) => chain.steps.filter((step) => step.marginCredit && isOpenStep(step)).map((step) => ({ chain, step })))

/** The transfer has arrived. */
export function payMargin({ chain: { deal }, step }: Found): void {
  deal.paid = add(deal.paid, step.marginCredit)
  step.marginActual = add(step.marginActual, step.marginCredit)
  step.marginCredit = 0
}
