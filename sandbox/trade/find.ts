// Finds records in the sales data, and adds up their quantities.
import { add, sub } from '@/utils/decimal'
import { refuse } from '../core'
import type { Booking, SalesData, SalesContract, ContractAddOn, DeliveredLoad, LoadPricing } from './records'

/** Cache: every list and sum needs these weights, and a load's weight never changes. */
const weights = new WeakMap<DeliveredLoad, number>()

export function pureWeight(load: DeliveredLoad): number {
  let weight = weights.get(load)
  if (weight === undefined) weights.set(load, (weight = sub(load.gross, load.tare, load.deduction)))
  return weight
}
export const totalTonnes = (loads: DeliveredLoad[]): number => add(0, ...loads.map(pureWeight))

export const isToSign = ({ status }: SalesContract) => Number(status) < 2
/** Why a contract can't be signed; empty if it can. */
export const signingObjection = (contract: SalesContract): string =>
  isToSign(contract)
    ? ''
    : (({ 11: '该合同审核未通过', 12: '该合同签署失败', 15: '该合同已取消', 16: '该合同已关闭' } as Record<string, string>)[
        contract.status
      ] ?? '该合同已签署，请勿重复签署')

export const isInForce = ({ status }: SalesContract) => status === '8' || status === '9'

/** Grain is delivered under these contracts. The other kinds settle loads that were delivered under an order. */
export const isOrder = ({ kind }: SalesContract) => kind === 1 || kind === 4 || kind === 9

/** Add-ons or pricings of these contracts are bought by the tonne, before the loads are known. */
export const isPricedByTonne = ({ kind }: SalesContract) => kind === 1 || kind === 9

/** An unsigned renewal. The add-ons that it will replace are still valid. */
export const isRenewalToSign = ({ status, replaces }: ContractAddOn) => Number(status) === 1 && !!replaces

/** Bought, but no price fixed yet. */
export const isUnpricedAddOn = (addOn: ContractAddOn) => Number(addOn.status) < 6 && !isRenewalToSign(addOn)

/** Applies to grain, priced or not. False for cancelled and replaced add-ons. */
export const isCurrentAddOn = (addOn: ContractAddOn) => Number(addOn.status) < 7 && !addOn.isRenewed && !isRenewalToSign(addOn)

/** Signed, and without a pricing. */
export const isPriceableAddOn = ({ status }: ContractAddOn) => Number(status) === 3

export const isPriced = ({ price }: DeliveredLoad) => price !== undefined

/** The depot will enter this load's price: the listed price of its day, or the order's fixed price. */
export const isAwaitingDepotPrice = ({ state, method }: DeliveredLoad) => state === 'open' && (method === 1 || method === 4)

/** The seller has confirmed the load's settlement sheet. */
export const isSettlementAgreed = ({ state }: DeliveredLoad) => state !== 'open' && state !== 'ready'

/** `key` is the contract's number, its id or its order id. */
export const findContract = (salesData: SalesData, key: unknown): SalesContract | undefined =>
  key ? salesData.contracts.find(({ id, orderId, number }) => [id, orderId, number].includes(String(key))) : undefined

/** `key` is the add-on's number, its id or its delivery id (the id of the price quote). */
export const findAddOn = (salesData: SalesData, key: unknown): ContractAddOn | undefined =>
  key
    ? salesData.contracts
        .flatMap(({ addOns }) => addOns)
        .find(({ id, contractNumber, deliveryId }) => [id, contractNumber, deliveryId].includes(String(key)))
    : undefined

export const findAddOnContract = (salesData: SalesData, addOn: ContractAddOn) => findContract(salesData, addOn.associatedContractNumber)

export const findPricing = (salesData: SalesData, number: unknown) =>
  salesData.pricings.find(({ pricingNumber }) => pricingNumber === number)

export const contractPricings = (salesData: SalesData, { number }: SalesContract) =>
  salesData.pricings.filter(({ associatedContractNumber }) => associatedContractNumber === number)

/** The loads that were delivered under an order, or that another contract settles. */
export const contractLoads = (salesData: SalesData, { kind, number }: SalesContract) =>
  salesData.loads.filter(({ orderNumber, contractNumber }) => (kind === 4 ? orderNumber : (contractNumber ?? orderNumber)) === number)

/** The truck hasn't reached the depot yet, and the booking isn't cancelled. */
export const isBookingOpen = ({ status }: Booking) => ['1', '2', '3'].includes(status)

/** Booked sales whose grain hasn't been delivered yet. */
export const openSaleBookings = ({ returns }: SalesData) => returns.sales.filter(({ completeFlag }) => completeFlag === 1)

/** Tonnes that are booked for an order or a protocol, but not delivered yet. */
export const bookedTonnes = (salesData: SalesData, number: string): number =>
  add(
    0,
    ...salesData.returns.bookings
      .filter((booking) => isBookingOpen(booking) && booking.grainSaleBookDo.contractNo === number)
      .map(({ mount }) => mount),
    ...openSaleBookings(salesData).flatMap(({ parts }) => parts.filter((part) => part.number === number).map((part) => part.tonnes)),
  )

export const findLoads = (salesData: SalesData, codes: string[] = []) => salesData.loads.filter(({ code }) => codes.includes(code))

/** The loads with these codes; undefined if one of them doesn't exist. */
export function findAllLoads(salesData: SalesData, codes: string[] = []): DeliveredLoad[] | undefined {
  const loads = findLoads(salesData, codes)
  return loads.length && loads.length === codes.length ? loads : undefined
}

/** Loads without a settlement method. Undefined if they aren't all of one grain and one depot. */
export function findLoadsWithoutMethod(salesData: SalesData, codes: string[]): DeliveredLoad[] | undefined {
  const loads = findAllLoads(salesData, codes)
  const isOpen = loads?.every(({ method, grain, depot }) => method === 0 && grain === loads[0].grain && depot === loads[0].depot)
  return isOpen ? loads : undefined
}

/** Share of a contract's quantity that may be missing: trucks never deliver exactly the agreed weight. */
const TOLERANCE = 0.02

function missingTonnes(salesData: SalesData, contract: SalesContract): number {
  const tonnage = sub(contract.quantity, totalTonnes(contractLoads(salesData, contract)))
  return tonnage > contract.quantity * TOLERANCE ? tonnage : 0
}

/** Futures contracts that settle an order's grain, oldest first. */
const futuresContractsFor = ({ contracts }: SalesData, order: SalesContract) =>
  contracts.filter(({ kind, orderNumber, status }) => kind === 5 && orderNumber === order.number && Number(status) < 10)

/** Tonnes still to be delivered. A futures contract can't expect more than its order still expects. */
export function undeliveredTonnes(salesData: SalesData, contract: SalesContract): number {
  const order = contract.kind === 5 ? findContract(salesData, contract.orderNumber) : undefined
  if (!order) return missingTonnes(salesData, contract)
  const futuresContracts = futuresContractsFor(salesData, order)
  const earlierTonnes = futuresContracts
    .slice(0, Math.max(0, futuresContracts.indexOf(contract)))
    .map((earlier) => missingTonnes(salesData, earlier))
  return Math.min(missingTonnes(salesData, contract), Math.max(0, sub(missingTonnes(salesData, order), ...earlierTonnes)))
}

/** Tonnes that an order still expects and that no futures contract settles. */
export const uncommittedTonnes = (salesData: SalesData, order: SalesContract): number =>
  Math.max(
    0,
    sub(missingTonnes(salesData, order), ...futuresContractsFor(salesData, order).map((contract) => missingTonnes(salesData, contract))),
  )

/** The seller can fix this load's price, alone or together with its add-on. */
export const canFixPrice = ({ pricingNumber, state }: DeliveredLoad) => !pricingNumber && state === 'open'

export const sortByPricingTime = <Priced extends Pick<LoadPricing, 'pricingTime'>>(pricings: Priced[]): Priced[] =>
  [...pricings].sort((first, second) => (first.pricingTime ?? '').localeCompare(second.pricingTime ?? ''))

/**
 * The status that the app shows: the pricing's own, or 3 and 4 while its loads are being paid and after that. A pricing by the
 * tonne keeps its own status until all of its tonnes are delivered.
 */
export function pricingStage(salesData: SalesData, { status, loadCodes, pricingNumber, pricingQuantity }: LoadPricing): number {
  const loads = status === 2 ? findLoads(salesData, loadCodes) : []
  if (!loads.length || !loads.every(isSettlementAgreed)) return status
  const shares = loads.flatMap(({ shares = [] }) => shares.filter(({ number }) => number === pricingNumber))
  if (shares.length && add(0, ...shares.map((share) => share.tonnes)) < pricingQuantity) return status
  return loads.every(({ state }) => state === 'settled') ? 4 : 3
}

export const notFound = () => refuse('没有找到这条记录，请刷新后再试')
