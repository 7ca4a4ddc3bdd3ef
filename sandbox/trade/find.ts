// Finding things in the trade, and adding them up.
import { add, sub } from '@/utils/decimal'
import { refuse } from '../core'
import type { Booking, Trade, TradeContract, TradeCover, TradeLoad, TradePricing } from './records'

/** Every list and sum asks for it, and a load is weighed once. */
const weights = new WeakMap<TradeLoad, number>()

export function pureWeight(load: TradeLoad): number {
  let weight = weights.get(load)
  if (weight === undefined) weights.set(load, (weight = sub(load.gross, load.tare, load.deduction)))
  return weight
}
export const tonnes = (loads: TradeLoad[]): number => add(0, ...loads.map(pureWeight))

export const isToSign = ({ status }: TradeContract) => Number(status) < 2
export const isInForce = ({ status }: TradeContract) => status === '8' || status === '9'

/** Grain is brought under these; the others settle what came under an order. */
export const isOrder = ({ kind }: TradeContract) => kind === 1 || kind === 4 || kind === 9

/** Whose add-ons or prices are bought by the tonne, before anybody knows the trucks. */
export const isByTonne = ({ kind }: TradeContract) => kind === 1 || kind === 9

/** Bought and not priced yet. */
export const isLive = ({ status }: TradeCover) => Number(status) < 6

/** Signed, and free to be priced. */
export const isPriceable = ({ status }: TradeCover) => Number(status) === 3

export const isPriced = ({ price }: TradeLoad) => price !== undefined

/** The seller has agreed to its sheet. */
export const isAgreed = ({ state }: TradeLoad) => state !== 'open' && state !== 'ready'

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

export const pricingsOf = (trade: Trade, { number }: TradeContract) =>
  trade.pricings.filter(({ associatedContractNumber }) => associatedContractNumber === number)

/** What an order has brought, or what another contract settles of it. */
export const loadsOf = (trade: Trade, { kind, number }: TradeContract) =>
  trade.loads.filter(({ orderNumber, contractNumber }) => (kind === 4 ? orderNumber : (contractNumber ?? orderNumber)) === number)

/** On its way to the gate. */
export const isUnderWay = ({ status }: Booking) => ['1', '2', '3'].includes(status)

export const pick = (trade: Trade, codes: string[] = []) => trade.loads.filter(({ code }) => codes.includes(code))

/** All of them as they were named, or nothing. */
export function pickAll(trade: Trade, codes: string[] = []): TradeLoad[] | undefined {
  const loads = pick(trade, codes)
  return loads.length && loads.length === codes.length ? loads : undefined
}

/** Grain of one kind in one depot, whose way of settlement is still open. */
export function unchosen(trade: Trade, codes: string[]): TradeLoad[] | undefined {
  const loads = pickAll(trade, codes)
  const isOpen = loads?.every(({ method, grain, depot }) => method === 0 && grain === loads[0].grain && depot === loads[0].depot)
  return isOpen ? loads : undefined
}

/** Trucks never bring a quantity to the kilogram. */
const TOLERANCE = 0.02

/** Tonnes that are still to be brought. */
export function undelivered(trade: Trade, contract: TradeContract): number {
  const missing = sub(contract.quantity, tonnes(loadsOf(trade, contract)))
  return missing > contract.quantity * TOLERANCE ? missing : 0
}

/**
 * What a contract's settlement is about now: the loads that may be confirmed; without any, those of the sheet that was
 * confirmed last, unless an older one still waits.
 */
export function settledTogether(loads: TradeLoad[]): TradeLoad[] {
  const ready = loads.filter(({ state }) => state === 'ready')
  if (ready.length) return ready
  const sheets = loads.filter(isAgreed).sort((one, other) => other.confirmedAt!.localeCompare(one.confirmedAt!))
  const now = sheets.find(({ state }) => state !== 'settled') ?? sheets[0]
  return now ? sheets.filter(({ fileId }) => fileId === now.fileId) : []
}

/** Loads whose price the seller may fix, alone or together with what covers them. */
export const isUnpriced = ({ pricingNumber, state }: TradeLoad) => !pricingNumber && state === 'open'

/** By the day on which the price was ordered. */
export const inTurn = <One extends Pick<TradePricing, 'pricingTime'>>(pricings: One[]): One[] =>
  [...pricings].sort((one, other) => (one.pricingTime ?? '').localeCompare(other.pricingTime ?? ''))

/** How far a pricing has come: once its loads are being paid, so is it. */
export function stageOf(trade: Trade, { status, codes }: TradePricing): number {
  const loads = status === 2 ? pick(trade, codes) : []
  if (!loads.length || !loads.every(isAgreed)) return status
  return loads.every(({ state }) => state === 'settled') ? 4 : 3
}

export const notFound = () => refuse('没有找到这条记录，请刷新后再试')
