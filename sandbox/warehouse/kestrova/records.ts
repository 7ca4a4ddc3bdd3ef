// Records of Kestrova, the price protection of stored grain.
//
// The customer buys a price protection by subscribing (申购) under a trade contract. Later operations on the same grain are locking
// the price (锁价), renewing (续期), exercising (行权) and settling (结算). A protection lists its operations, oldest first. The customer
// can continue only from one of them at any time. The warehouse receipts are reserved under `firstNo`, the number of the first
// subscription.
import { add, sub } from '@/utils/decimal'
import type { Enquiry, ConfirmationLetter, PriceMode, OperationRecord, Quote, SubscribeDetail, TradeContract } from '@/api/kestrova'
import type { Grain } from '../../data/depots'
import { listFuturesCodesFor, getFuturesPrice } from '../../trade/market'

export interface StoredTradeContract extends TradeContract {
  id: string
  /** Identity number or company credit code of the customer. */
  ownerId: string
  ownerName: string
  platformId: string
  /** Margin paid in so far, in yuan. */
  paidMargin: number
  /** The customer has transferred margin that hasn't arrived yet. */
  isTransferPending?: boolean
  /** How many more subscriptions the contract allows. */
  remainingSubscriptions: number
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
export interface Operation extends SubscribeDetail {
  typeValue: NonNullable<OperationRecord['typeValue']>
  statusValue: NonNullable<OperationRecord['statusValue']>
  id: string
  letters: KestrovaLetter[]
}

export interface Protection {
  firstNo: string
  tradeContract: StoredTradeContract
  mode: PriceMode
  quantity: number
  operations: Operation[]
}

interface QuoteRequest {
  terms: Enquiry
  pollCount: number
  quote?: Quote
  /** The quote can be accepted until then. Milliseconds since 1970. */
  validUntil: number
}

export interface KestrovaRecords {
  tradeContracts: StoredTradeContract[]
  protections: Protection[]
  quoteRequests: Map<string, QuoteRequest>
}

/** Status of a trade contract that has ended. */
export const CONTRACT_ENDED = 2

// ---- finding records and adding up amounts ----

export const sumValues = (values: (number | undefined)[]) => add(0, ...values)

export const getGrain = ({ variety }: Pick<StoredTradeContract, 'variety'>): Grain => (Number(variety) === 1 ? '玉米' : '黄大豆')
/** Market price of the contract's grain, yuan per tonne. */
export const getMarketPrice = (tradeContract: Pick<StoredTradeContract, 'variety'>) =>
  getFuturesPrice(listFuturesCodesFor(getGrain(tradeContract))[0])

export const isSubscription = ({ typeValue, isXqsg }: OperationRecord) => ['申购', '重新申购'].includes(typeValue ?? '') || !!isXqsg
/** False if the operation has expired, defaulted, or was completed or exercised. */
const isOperationOpen = ({ statusValue }: Operation) => !['已失效', '已违约', '已完结', '已行权'].includes(statusValue)
export const isProtectionOpen = ({ operations }: Protection) => operations.some(isOperationOpen)
const isSettled = ({ operations }: Protection) =>
  operations.some(({ settlementNo, statusValue }) => settlementNo && ['已完结', '已行权'].includes(statusValue))

export const findTradeContract = ({ tradeContracts }: KestrovaRecords, key: unknown) =>
  tradeContracts.find(({ id, tradeNo }) => [id, tradeNo].includes(String(key)))
export const getProtections = ({ protections }: KestrovaRecords, tradeContract: StoredTradeContract) =>
  protections.filter((protection) => protection.tradeContract === tradeContract)
export const calculateProtectedTonnes = (protections: Protection[]) =>
  sumValues(protections.filter(isProtectionOpen).map(({ quantity }) => quantity))
export const calculateSettledTonnes = (protections: Protection[]) =>
  sumValues(protections.filter(isSettled).map(({ quantity }) => quantity))

export interface ProtectionOperation {
  protection: Protection
  operation: Operation
}

/** Finds the first operation with this subscription, lock or settlement number. Later operations repeat the number. */
export function findOperation(
  { protections }: KestrovaRecords,
  { subscribeNo, lockNo, settleNo }: { subscribeNo?: string; lockNo?: string; settleNo?: string },
) {
  const hasNumber = (operation: Operation) => {
    if (settleNo) return operation.settlementNo === settleNo
    if (lockNo) return operation.lockNo === lockNo && operation.typeValue !== '结算'
    return isSubscription(operation) && operation.subscribeNo === subscribeNo
  }
  for (const protection of protections) {
    const operation = protection.operations.find(hasNumber)
    if (operation) return { protection, operation }
  }
  return undefined
}

const listLetters = ({ protections }: KestrovaRecords) =>
  protections.flatMap(({ operations }) => operations.flatMap(({ letters }) => letters))
export const listUnsignedLetters = (records: KestrovaRecords) => listLetters(records).filter(({ isSigned }) => !isSigned)
export const findLetter = (records: KestrovaRecords, id: string) => listLetters(records).find((letter) => letter.id === id)

/** The price locks of a protection, or only those before an operation. */
const listPriceLocks = ({ operations }: Protection, beforeOperation?: Operation) =>
  operations
    .slice(0, beforeOperation ? operations.indexOf(beforeOperation) : undefined)
    .filter(({ typeValue, isXqsj, statusValue }) => (typeValue === '锁价' || isXqsj) && !['锁价中', '已失效'].includes(statusValue))
export const calculateEarnedSpread = (protection: Protection) => sumValues(listPriceLocks(protection).map(({ spreadsAll }) => spreadsAll))
export const calculateEarnedSpreadPerTonne = (protection: Protection, beforeOperation: Operation) =>
  sumValues(listPriceLocks(protection, beforeOperation).map(({ spreadsPrice }) => spreadsPrice))
export const findLastPriceLock = (protection: Protection) => listPriceLocks(protection).at(-1)

/** Paid margin that open subscriptions don't use, in yuan. */
export function calculateAvailableMargin(records: KestrovaRecords, tradeContract: StoredTradeContract): number {
  const openSubscriptions = getProtections(records, tradeContract).flatMap(({ operations }) =>
    operations.filter((operation) => isSubscription(operation) && isOperationOpen(operation)),
  )
  return sub(tradeContract.paidMargin, ...openSubscriptions.map(({ marginActual }) => marginActual))
}

export const listUnpaidMargins = ({ protections }: KestrovaRecords): ProtectionOperation[] =>
  protections.flatMap((protection) =>
    protection.operations
      .filter((operation) => operation.marginCredit && isOperationOpen(operation))
      .map((operation) => ({ protection, operation })),
  )

/** Records that the customer has paid the missing margin of a subscription. */
export function payMargin({ protection: { tradeContract }, operation }: ProtectionOperation): void {
  tradeContract.paidMargin = add(tradeContract.paidMargin, operation.marginCredit)
  operation.marginActual = add(operation.marginActual, operation.marginCredit)
  operation.marginCredit = 0
}
