// Records of Kestrova, the price protection of stored grain.
//
// The customer buys a price protection by subscribing (申购) under a trade contract, called a deal here. Later operations on the
// same grain, such as locking the price (锁价), renewing (续期), exercising (行权) and settling (结算), are further steps of the
// protection, oldest first. Only one step at a time allows the next operation. The protection holds its warehouse receipts under
// `firstNo`, the number of its first subscription.
import { add, sub } from '@/utils/decimal'
import type { Enquiry, ConfirmationLetter, PriceMode, OperationRecord, Quote, SubscribeDetail, TradeContract } from '@/api/kestrova'
import type { Grain } from '../../data/depots'
import { listFuturesCodesFor, getFuturesPrice } from '../../trade/market'

export interface Deal extends TradeContract {
  id: string
  /** Identity number or company credit code of the customer. */
  owner: string
  ownerName: string
  platformId: string
  /** Margin paid in so far, in yuan. */
  paidMargin: number
  /** The customer has transferred margin that hasn't arrived yet. */
  isTransferPending?: boolean
  /** How many more subscriptions the contract allows. */
  remainingApplications: number
  /** The spot price that an adviser has entered. "asked" while the request is waiting for the adviser. */
  spotPrice?: { id: string; price: number } | 'asked'
}

export type LetterKind = 'price' | 'quantity' | 'spread' | 'settlement'

export interface KestrovaLetter extends ConfirmationLetter {
  kind: LetterKind
  number: string
  fileId: string
  isSigned?: boolean
}

/** One operation on a price protection, with the fields that pages read. */
export interface Step extends SubscribeDetail {
  typeValue: NonNullable<OperationRecord['typeValue']>
  statusValue: NonNullable<OperationRecord['statusValue']>
  id: string
  letters: KestrovaLetter[]
}

export interface Protection {
  firstNo: string
  deal: Deal
  mode: PriceMode
  quantity: number
  steps: Step[]
}

interface Inquiry {
  enquiry: Enquiry
  pollCount: number
  quote?: Quote
  /** The quote can be accepted until then. Milliseconds since 1970. */
  validUntil: number
}

export interface KestrovaRecords {
  deals: Deal[]
  protections: Protection[]
  inquiries: Map<string, Inquiry>
}

/** Status of a trade contract that has ended. */
export const CONTRACT_ENDED = 2

// ---- reading ----

export const sum = (values: (number | undefined)[]) => add(0, ...values)

export const getGrain = ({ variety }: Pick<Deal, 'variety'>): Grain => (Number(variety) === 1 ? '玉米' : '黄大豆')
/** Market price of the contract's grain, yuan per tonne. */
export const getMarketPrice = (deal: Pick<Deal, 'variety'>) => getFuturesPrice(listFuturesCodesFor(getGrain(deal))[0])

export const isSubscription = ({ typeValue, isXqsg }: OperationRecord) => ['申购', '重新申购'].includes(typeValue ?? '') || !!isXqsg
/** False if the step has expired, defaulted, or was completed or exercised. */
const isStepOpen = ({ statusValue }: Step) => !['已失效', '已违约', '已完结', '已行权'].includes(statusValue)
export const isProtectionOpen = ({ steps }: Protection) => steps.some(isStepOpen)
const isSettled = ({ steps }: Protection) =>
  steps.some(({ settlementNo, statusValue }) => settlementNo && ['已完结', '已行权'].includes(statusValue))

export const findDeal = ({ deals }: KestrovaRecords, key: unknown) => deals.find(({ id, tradeNo }) => [id, tradeNo].includes(String(key)))
export const getProtections = ({ protections }: KestrovaRecords, deal: Deal) => protections.filter((protection) => protection.deal === deal)
export const calculateProtectedTonnes = (protections: Protection[]) =>
  sum(protections.filter(isProtectionOpen).map(({ quantity }) => quantity))
export const calculateSettledTonnes = (protections: Protection[]) => sum(protections.filter(isSettled).map(({ quantity }) => quantity))

export interface ProtectionStep {
  protection: Protection
  step: Step
}

/** Finds the step that created the given number. Later steps of the same protection repeat the numbers of earlier ones. */
export function findStep(
  { protections }: KestrovaRecords,
  { subscribeNo, lockNo, settleNo }: { subscribeNo?: string; lockNo?: string; settleNo?: string },
) {
  const hasNumber = (step: Step) => {
    if (settleNo) return step.settlementNo === settleNo
    if (lockNo) return step.lockNo === lockNo && step.typeValue !== '结算'
    return isSubscription(step) && step.subscribeNo === subscribeNo
  }
  for (const protection of protections) {
    const step = protection.steps.find(hasNumber)
    if (step) return { protection, step }
  }
  return undefined
}

const listLetters = ({ protections }: KestrovaRecords) => protections.flatMap(({ steps }) => steps.flatMap(({ letters }) => letters))
export const listUnsignedLetters = (records: KestrovaRecords) => listLetters(records).filter(({ isSigned }) => !isSigned)
export const findLetter = (records: KestrovaRecords, id: string) => listLetters(records).find((letter) => letter.id === id)

/** The price locks of a protection, or only those before a step. */
const listPriceLocks = ({ steps }: Protection, beforeStep?: Step) =>
  steps
    .slice(0, beforeStep ? steps.indexOf(beforeStep) : undefined)
    .filter(({ typeValue, isXqsj, statusValue }) => (typeValue === '锁价' || isXqsj) && !['锁价中', '已失效'].includes(statusValue))
export const calculateEarnedSpread = (protection: Protection) => sum(listPriceLocks(protection).map(({ spreadsAll }) => spreadsAll))
export const calculateEarnedSpreadPerTonne = (protection: Protection, beforeStep: Step) =>
  sum(listPriceLocks(protection, beforeStep).map(({ spreadsPrice }) => spreadsPrice))
export const findLastPriceLock = (protection: Protection) => listPriceLocks(protection).at(-1)

/** Paid margin that open subscriptions don't use, in yuan. */
export function calculateAvailableMargin(records: KestrovaRecords, deal: Deal): number {
  const openSubscriptions = getProtections(records, deal).flatMap(({ steps }) =>
    steps.filter((step) => isSubscription(step) && isStepOpen(step)),
  )
  return sub(deal.paidMargin, ...openSubscriptions.map(({ marginActual }) => marginActual))
}

export const listUnpaidMargins = ({ protections }: KestrovaRecords): ProtectionStep[] =>
  protections.flatMap((protection) =>
    protection.steps.filter((step) => step.marginCredit && isStepOpen(step)).map((step) => ({ protection, step })),
  )

/** Books the arrival of a subscription's missing margin. */
export function payMargin({ protection: { deal }, step }: ProtectionStep): void {
  deal.paidMargin = add(deal.paidMargin, step.marginCredit)
  step.marginActual = add(step.marginActual, step.marginCredit)
  step.marginCredit = 0
}
