// The one trade behind all of a seller's pages: contracts, what was delivered under them, how it is priced, settled and
// paid. Every area reads it and moves it on; lists, counters and to-dos follow from it.
import type { CoverDetail } from '@/api/optionQuote'
import type { PricingDetail } from '@/api/futures'
import { add, sub } from '../../src/utils/decimal'
import { currentIdentity, isOldCustomer } from '../account'
import { part, refuse } from '../core'
import type { Call } from '../core'
import type { Grain } from '../data/depots'
import type { Returns } from './returns'
import { seed } from './seed'

/**
 * How a load is settled: 0 not chosen yet, 1 listed price of the day of return, 2 listed price of a later day, 3 futures,
 * 4 summer fixed price, 5 summer futures, 6 futures and 7 listed second pricing.
 */
export type Method = 0 | 1 | 2 | 3 | 4 | 5 | 6 | 7

/** One car's grain. Weights in tonnes, prices in yuan per kilogram. */
export interface TradeLoad {
  /** The entry registration number. */
  code: string
  plate: string
  driver: string
  depot: string
  grain: Grain
  /** 1 to 7. */
  grade: number
  moisture: number
  /** When the empty car was weighed. */
  arrivedAt: string
  gross: number
  tare: number
  deduction: number
  listPrice: number
  /** The order under which it was delivered, and the contract that settles it where that is another one. */
  orderNumber?: string
  contractNumber?: string
  method: Method
  /** Once it is fixed. */
  price?: number
  pricedAt?: string
  pricingNumber?: string
  /** The protection that covers it. */
  coverNumber?: string
  advanceNo?: string
  penalty?: number
  /** Yuan on top, for farm inputs that were bought from the group. */
  reward?: number
  /** Waits for a price or a choice; may be confirmed; waits for the signature; is being paid; is paid. */
  state: 'open' | 'ready' | 'toSign' | 'settling' | 'settled'
  /** The settlement sheet that was confirmed for it. */
  fileId?: string
  confirmedAt?: string
  settledAt?: string
}

/** 1 summer fixed price, 4 autumn order, 5 futures, 6 listed and 7 futures second pricing, 9 summer futures. */
export type ContractKind = 1 | 4 | 5 | 6 | 7 | 9

/** An add-on to a contract: income add-on, price protection, or a second pricing. */
export interface TradeCover extends CoverDetail {
  product: 'Plumyr' | 'Trovell' | 'second'
  /** The loads that it covers, where it isn't bought by the tonne. */
  codes: string[]
  fileId: string
}

/** Weights in tonnes, prices in yuan per tonne. */
export interface TradeContract {
  id: string
  orderId: string
  number: string
  kind: ContractKind
  /** 0 and 1 to be signed, 2 to 7 under review, 8 in force, 9 to be confirmed, 10 done, 11 and 12 failed, 15 cancelled, 16 closed. */
  status: string
  grain: Grain
  depot: string
  /** The group's company. */
  company: string
  /** The futures contract that the price follows. */
  futures?: string
  /** The fixed price, or the difference to the futures price. */
  price: number
  quantity: number
  deliveryDeadline: string
  pricingDeadline?: string
  depositOwed: number
  depositPaid: number
  /** Kept back when the contract ended early. */
  depositKept?: number
  special?: string
  /** Of an order that was signed here: what it was signed under, and its grain as it was typed. */
  rule?: {
    id: string
    dryGrainExpectedDeliveryQty?: number
    moistGrainExpectedDeliveryQty?: number
    beanGrainExpectedDeliveryQty?: number
    provisionalContractPrice?: number
    /** With the add-on. */
    buyIncrease: boolean
  }
  covers: TradeCover[]
  delay?: { id: string; number: string; applyTime: string; status: number; fileId: string }
  fileId: string
  confirmedAt?: string
}

export interface TradePricing extends PricingDetail {
  codes: string[]
  /** Made by the group's people: the seller has yet to agree. */
  toConfirm?: boolean
}

export interface TradeAdvance {
  id: string
  advanceNo: string
  /** 1 to be signed, 2 signed, 3 paid. */
  status: number
  createdAt: string
  codes: string[]
  contractNumber?: string
  fileId: string
}

export interface Trade {
  seller: string
  idNumber: string
  phone: string
  contracts: TradeContract[]
  loads: TradeLoad[]
  pricings: TradePricing[]
  advances: TradeAdvance[]
  /** Yuan of subsidy on the price of protections and second pricings. */
  subsidy: number
  /** What may still be brought, and the trucks that are booked. */
  returns: Returns
}

const trades = part(() => new Map<string, Trade>())

/** The trade of whoever is signed in: the person, or one of their enterprises. Newcomers have none yet. */
export function tradeOf(call: Pick<Call, 'world' | 'session'>): Trade {
  const { customerId, name, idNumber, phone } = currentIdentity(call)
  const own = trades(call.world)
  let trade = own.get(customerId)
  if (!trade) {
    trade = { seller: name, idNumber, phone, contracts: [], loads: [], pricings: [], advances: [], subsidy: 0, returns: { plantings: [], protocols: [], bookings: [] } }
    if (isOldCustomer(call.world.phone)) seed(trade, call.world)
    own.set(customerId, trade)
  }
  return trade
}

// ---- finding and adding up ----

export const pureWeight = ({ gross, tare, deduction }: TradeLoad): number => sub(gross, tare, deduction)
export const tonnes = (loads: TradeLoad[]): number => add(0, ...loads.map(pureWeight))

export const isToSign = ({ status }: TradeContract) => Number(status) < 2
export const isInForce = ({ status }: TradeContract) => status === '8' || status === '9'

/** By its number, its own id or its order's. */
export const contractOf = (trade: Trade, key: unknown): TradeContract | undefined =>
  key ? trade.contracts.find(({ id, orderId, number }) => [id, orderId, number].includes(String(key))) : undefined

/** By its number, its id, the id that a renewal goes by, or the quote under which it was bought. */
export const coverOf = (trade: Trade, key: unknown): TradeCover | undefined =>
  key
    ? trade.contracts
        .flatMap(({ covers }) => covers)
        .find(({ id, contractNumber, deliveryId }) => [id, contractNumber, deliveryId].includes(String(key)))
    : undefined

export const contractOfCover = (trade: Trade, cover: TradeCover) => contractOf(trade, cover.associatedContractNumber)

export const pricingOf = (trade: Trade, number: unknown) => trade.pricings.find(({ pricingNumber }) => pricingNumber === number)

export const loadsOf = (trade: Trade, { number }: TradeContract) =>
  trade.loads.filter(({ orderNumber, contractNumber }) => (contractNumber ?? orderNumber) === number)

/** What a contract's settlement is about now: the loads that may be confirmed, then those of one sheet until it is paid. */
export function settledTogether(loads: TradeLoad[]): TradeLoad[] {
  const stages = (['ready', 'toSign', 'settling', 'settled'] as const).map((stage) => loads.filter(({ state }) => state === stage))
  const now = stages.find(({ length }) => length) ?? []
  return now.filter(({ fileId }) => fileId === now[0].fileId)
}

/** Tonnes of a contract that are neither protected nor priced. */
export function uncovered({ pricings }: Trade, { number, quantity, covers }: TradeContract): number {
  const covered = covers.filter(({ status }) => Number(status) < 7).map((one) => one.quantity)
  const priced = pricings.filter((one) => one.associatedContractNumber === number && !one.associatedDeliveryNumber && one.status < 5)
  return Math.max(0, sub(quantity, ...covered, ...priced.map(({ pricingQuantity }) => pricingQuantity)))
}

export const pick = (trade: Trade, codes: string[] = []) => trade.loads.filter(({ code }) => codes.includes(code))

export const notFound = () => refuse('没有找到这条记录，请刷新后再试')
