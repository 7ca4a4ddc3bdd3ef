// Finding things in the trade, and adding them up.
import { add, sub } from '@/utils/decimal'
import { refuse } from '../core'
import type { Booking, Trade, TradeContract, TradeAddOn, TradeLoad, TradePricing } from './records'

/** Every list and sum asks for it, and a load is weighed once. */
const weights = new WeakMap<TradeLoad, number>()

export function pureWeight(load: TradeLoad): number {
  let weight = weights.get(load)
  if (weight === undefined) weights.set(load, (weight = sub(load.gross, load.tare, load.deduction)))
  return weight
}
export const totalTonnes = (loads: TradeLoad[]): number => add(0, ...loads.map(pureWeight))

export const isToSign = ({ status }: TradeContract) => Number(status) < 2
/** Why a contract can't be signed; nothing when it can. */
export const signingObjection = (contract: TradeContract): string =>
  isToSign(contract)
    ? ''
    : (({ 11: '该合同审核未通过', 12: '该合同签署失败', 15: '该合同已取消', 16: '该合同已关闭' } as Record<string, string>)[
        contract.status
      ] ?? '该合同已签署，请勿重复签署')

export const isInForce = ({ status }: TradeContract) => status === '8' || status === '9'

/** Grain is brought under these; the others settle what came under an order. */
export const isOrder = ({ kind }: TradeContract) => kind === 1 || kind === 4 || kind === 9

/** Whose add-ons or prices are bought by the tonne, before anybody knows the trucks. */
export const isPricedByTonne = ({ kind }: TradeContract) => kind === 1 || kind === 9

/** A renewal that isn't signed: what it is to replace still holds. */
export const isRenewalToSign = ({ status, replaces }: TradeAddOn) => Number(status) === 1 && !!replaces

/** Bought and not priced yet. */
export const isUnpricedAddOn = (cover: TradeAddOn) => Number(cover.status) < 6 && !isRenewalToSign(cover)

/** For grain, whether priced or not; a later one has taken the place of the others. */
export const isCurrentAddOn = (cover: TradeAddOn) => Number(cover.status) < 7 && !cover.isRenewed && !isRenewalToSign(cover)

/** Signed, and free to be priced. */
export const isPriceableAddOn = ({ status }: TradeAddOn) => Number(status) === 3

export const isPriced = ({ price }: TradeLoad) => price !== undefined

/** What is settled at the price of its day, or at a fixed one: the depot fixes it. */
export const isAwaitingDepotPrice = ({ state, method }: TradeLoad) => state === 'open' && (method === 1 || method === 4)

/** The seller has agreed to its sheet. */
export const isSettlementAgreed = ({ state }: TradeLoad) => state !== 'open' && state !== 'ready'

/** By its number, its own id or its order's. */
export const findContract = (trade: Trade, key: unknown): TradeContract | undefined =>
  key ? trade.contracts.find(({ id, orderId, number }) => [id, orderId, number].includes(String(key))) : undefined

/** By its number, its id, the id that a renewal goes by, or the quote under which it was bought. */
export const findAddOn = (trade: Trade, key: unknown): TradeAddOn | undefined =>
  key
    ? trade.contracts
        .flatMap(({ addOns }) => addOns)
        .find(({ id, contractNumber, deliveryId }) => [id, contractNumber, deliveryId].includes(String(key)))
    : undefined

export const findAddOnContract = (trade: Trade, cover: TradeAddOn) => findContract(trade, cover.associatedContractNumber)

export const findPricing = (trade: Trade, number: unknown) => trade.pricings.find(({ pricingNumber }) => pricingNumber === number)

export const contractPricings = (trade: Trade, { number }: TradeContract) =>
  trade.pricings.filter(({ associatedContractNumber }) => associatedContractNumber === number)

/** What an order has brought, or what another contract settles of it. */
export const contractLoads = (trade: Trade, { kind, number }: TradeContract) =>
  trade.loads.filter(({ orderNumber, contractNumber }) => (kind === 4 ? orderNumber : (contractNumber ?? orderNumber)) === number)

/** On its way to the gate. */
export const isBookingOpen = ({ status }: Booking) => ['1', '2', '3'].includes(status)

/** Sales that were booked from home and haven't come yet. */
export const openSaleBookings = ({ returns }: Trade) => returns.sales.filter(({ completeFlag }) => completeFlag === 1)

/** Tonnes that are booked for an order or a protocol, and haven't come yet. */
export const bookedTonnes = (trade: Trade, number: string): number =>
  add(
    0,
    ...trade.returns.bookings
      .filter((booking) => isBookingOpen(booking) && booking.grainSaleBookDo.contractNo === number)
      .map(({ mount }) => mount),
    ...openSaleBookings(trade).flatMap(({ parts }) => parts.filter((part) => part.number === number).map((part) => part.tonnes)),
  )

export const findLoads = (trade: Trade, codes: string[] = []) => trade.loads.filter(({ code }) => codes.includes(code))

/** All of them as they were named, or nothing. */
export function findAllLoads(trade: Trade, codes: string[] = []): TradeLoad[] | undefined {
  const loads = findLoads(trade, codes)
  return loads.length && loads.length === codes.length ? loads : undefined
}

/** Grain of one kind in one depot, whose way of settlement is still open. */
export function findLoadsWithoutMethod(trade: Trade, codes: string[]): TradeLoad[] | undefined {
  const loads = findAllLoads(trade, codes)
  const isOpen = loads?.every(({ method, grain, depot }) => method === 0 && grain === loads[0].grain && depot === loads[0].depot)
  return isOpen ? loads : undefined
}

/** Trucks never bring a quantity to the kilogram. */
const TOLERANCE = 0.02

function missing(trade: Trade, contract: TradeContract): number {
  const tonnage = sub(contract.quantity, totalTonnes(contractLoads(trade, contract)))
  return tonnage > contract.quantity * TOLERANCE ? tonnage : 0
}

/** Futures contracts that settle what an order brings, the oldest first. */
const promisesOf = ({ contracts }: Trade, order: TradeContract) =>
  contracts.filter(({ kind, orderNumber, status }) => kind === 5 && orderNumber === order.number && Number(status) < 10)

/** Tonnes that are still to be brought. What its order can't bring any more, no futures contract waits for. */
export function undeliveredTonnes(trade: Trade, contract: TradeContract): number {
  const order = contract.kind === 5 ? findContract(trade, contract.orderNumber) : undefined
  if (!order) return missing(trade, contract)
  const promises = promisesOf(trade, order)
  const before = promises.slice(0, Math.max(0, promises.indexOf(contract))).map((one) => missing(trade, one))
  return Math.min(missing(trade, contract), Math.max(0, sub(missing(trade, order), ...before)))
}

/** Tonnes that an order waits for, and no futures contract has been promised. */
export const uncommittedTonnes = (trade: Trade, order: TradeContract): number =>
  Math.max(0, sub(missing(trade, order), ...promisesOf(trade, order).map((one) => missing(trade, one))))

/** Loads whose price the seller may fix, alone or together with what covers them. */
export const canFixPrice = ({ pricingNumber, state }: TradeLoad) => !pricingNumber && state === 'open'

/** By the day on which the price was ordered. */
export const sortByPricingTime = <One extends Pick<TradePricing, 'pricingTime'>>(pricings: One[]): One[] =>
  [...pricings].sort((one, other) => (one.pricingTime ?? '').localeCompare(other.pricingTime ?? ''))

/** How far a pricing has come: once its loads are being paid, so is it. What was priced by the tonne waits for the rest of its grain. */
export function pricingStage(trade: Trade, { status, loadCodes, pricingNumber, pricingQuantity }: TradePricing): number {
  const loads = status === 2 ? findLoads(trade, loadCodes) : []
  if (!loads.length || !loads.every(isSettlementAgreed)) return status
  const shares = loads.flatMap(({ shares = [] }) => shares.filter(({ number }) => number === pricingNumber))
  if (shares.length && add(0, ...shares.map((share) => share.tonnes)) < pricingQuantity) return status
  return loads.every(({ state }) => state === 'settled') ? 4 : 3
}

export const notFound = () => refuse('没有找到这条记录，请刷新后再试')
