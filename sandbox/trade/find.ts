// Finds records in the sales data, and adds up their quantities.
import { add, sub } from '@/utils/decimal'
import { refuse } from '../core'
import type { Booking, SalesData, SalesContract, ContractAddOn, DeliveredLoad, LoadPricing } from './records'

/** An enterprise's credit code starts with 91; an identity number never does. */
export const isEnterpriseNumber = (idNumber: string) => idNumber.startsWith('91')

/** Caches the loads' weights, because every list and sum needs them. A load's weight never changes. */
const weightCache = new WeakMap<DeliveredLoad, number>()

export function getPureWeight(load: DeliveredLoad): number {
  let weight = weightCache.get(load)
  if (weight === undefined) weightCache.set(load, (weight = sub(load.gross, load.tare, load.deduction)))
  return weight
}
export const sumTonnes = (loads: DeliveredLoad[]): number => add(0, ...loads.map(getPureWeight))

export const awaitsSignature = ({ status }: SalesContract) => Number(status) < 2
/** Returns why a contract can't be signed, or an empty text if it can. */
export const getSigningError = (contract: SalesContract): string =>
  awaitsSignature(contract)
    ? ''
    : (({ 11: '该合同审核未通过', 12: '该合同签署失败', 15: '该合同已取消', 16: '该合同已关闭' } as Record<string, string>)[
        contract.status
      ] ?? '该合同已签署，请勿重复签署')

export const isInForce = ({ status }: SalesContract) => status === '8' || status === '9'

/** Summer and autumn orders: grain is delivered under them. Contracts of other kinds settle loads that were delivered under an order. */
export const isOrder = ({ kind }: SalesContract) => kind === 1 || kind === 4 || kind === 9

/** Under these contracts, price add-ons and pricings apply to a number of tonnes, not to certain loads. */
export const isPricedByTonne = ({ kind }: SalesContract) => kind === 1 || kind === 9

/** The add-on is an unsigned renewal. The add-ons that it will replace stay valid until it is signed. */
export const isRenewalToSign = ({ status, replaces }: ContractAddOn) => Number(status) === 1 && !!replaces

/** The seller has bought the add-on, but its price isn't fixed yet. */
export const isUnpricedAddOn = (addOn: ContractAddOn) => Number(addOn.status) < 6 && !isRenewalToSign(addOn)

/** The add-on covers grain, with or without a fixed price. False for cancelled and replaced add-ons. */
export const isCurrentAddOn = (addOn: ContractAddOn) => Number(addOn.status) < 7 && !addOn.isRenewed && !isRenewalToSign(addOn)

/** The add-on is signed, and the seller can fix its price. */
export const isPriceableAddOn = ({ status }: ContractAddOn) => Number(status) === 3

export const isPriced = ({ price }: DeliveredLoad) => price !== undefined

/** The depot sets this load's price: the listed price of the delivery day, or the order's fixed price. */
export const isAwaitingDepotPrice = ({ state, method }: DeliveredLoad) => state === 'open' && (method === 1 || method === 4)

/** The seller has confirmed the load's settlement sheet. */
export const isSettlementAgreed = ({ state }: DeliveredLoad) => state !== 'open' && state !== 'ready'

/** Finds a contract by its number, its id or its order id. */
export const findContract = (salesData: SalesData, numberOrId: unknown): SalesContract | undefined =>
  numberOrId ? salesData.contracts.find(({ id, orderId, number }) => [id, orderId, number].includes(String(numberOrId))) : undefined

/** Finds a price add-on by its number, its id or its delivery id (the id of the price quote). */
export const findAddOn = (salesData: SalesData, numberOrId: unknown): ContractAddOn | undefined =>
  numberOrId
    ? salesData.contracts
        .flatMap(({ addOns }) => addOns)
        .find(({ id, contractNumber, deliveryId }) => [id, contractNumber, deliveryId].includes(String(numberOrId)))
    : undefined

export const findAddOnContract = (salesData: SalesData, addOn: ContractAddOn) => findContract(salesData, addOn.associatedContractNumber)

export const findPricing = (salesData: SalesData, number: unknown) =>
  salesData.pricings.find(({ pricingNumber }) => pricingNumber === number)

export const listContractPricings = (salesData: SalesData, { number }: SalesContract) =>
  salesData.pricings.filter(({ associatedContractNumber }) => associatedContractNumber === number)

/** Lists a contract's loads. A load of an autumn order (kind 4) also belongs to the futures contract that settles it. */
export const listContractLoads = (salesData: SalesData, { kind, number }: SalesContract) =>
  salesData.loads.filter(({ orderNumber, contractNumber }) => (kind === 4 ? orderNumber : (contractNumber ?? orderNumber)) === number)

/** The truck hasn't reached the depot yet, and the booking isn't cancelled. */
export const isBookingOpen = ({ status }: Booking) => ['1', '2', '3'].includes(status)

/** Booked sales whose grain hasn't been delivered yet. */
export const listOpenSaleBookings = ({ deliveries }: SalesData) => deliveries.sales.filter(({ completeFlag }) => completeFlag === 1)

/** Tonnes that are booked under an order or agreement, but not delivered yet. */
export const calculateBookedTonnes = (salesData: SalesData, number: string): number =>
  add(
    0,
    ...salesData.deliveries.bookings
      .filter((booking) => isBookingOpen(booking) && booking.grainSaleBookDo.contractNo === number)
      .map(({ mount }) => mount),
    ...listOpenSaleBookings(salesData).flatMap(({ tonnesByOrder }) =>
      tonnesByOrder.filter((part) => part.number === number).map((part) => part.tonnes),
    ),
  )

export const findLoads = (salesData: SalesData, codes: string[] = []) => salesData.loads.filter(({ code }) => codes.includes(code))

/** The loads with these codes; undefined if one of them doesn't exist. */
export function findAllLoads(salesData: SalesData, codes: string[] = []): DeliveredLoad[] | undefined {
  const loads = findLoads(salesData, codes)
  return loads.length && loads.length === codes.length ? loads : undefined
}

/** Finds loads whose settlement method isn't chosen yet. Returns undefined unless all have the same grain and depot. */
export function findLoadsWithoutSettlementMethod(salesData: SalesData, codes: string[]): DeliveredLoad[] | undefined {
  const loads = findAllLoads(salesData, codes)
  const canChooseTogether = loads?.every(({ method, grain, depot }) => method === 0 && grain === loads[0].grain && depot === loads[0].depot)
  return canChooseTogether ? loads : undefined
}

/** A contract counts as delivered if at most this share of it is missing, because trucks never carry exactly the agreed weight. */
const DELIVERY_TOLERANCE = 0.02

/** Tonnes of the contract that its own loads don't cover yet. Loads of other contracts for the same order don't count. */
function calculateContractRemainder(salesData: SalesData, contract: SalesContract): number {
  const remainder = sub(contract.quantity, sumTonnes(listContractLoads(salesData, contract)))
  return remainder > contract.quantity * DELIVERY_TOLERANCE ? remainder : 0
}

/** The futures contracts that settle an autumn order's grain, oldest first. */
const listFuturesContracts = ({ contracts }: SalesData, order: SalesContract) =>
  contracts.filter(({ kind, orderNumber, status }) => kind === 5 && orderNumber === order.number && Number(status) < 10)

/** Tonnes still to be delivered. A futures contract can't get more grain than its order still needs. */
export function calculateUndeliveredTonnes(salesData: SalesData, contract: SalesContract): number {
  const order = contract.kind === 5 ? findContract(salesData, contract.orderNumber) : undefined
  if (!order) return calculateContractRemainder(salesData, contract)
  const futuresContracts = listFuturesContracts(salesData, order)
  const earlierRemainders = futuresContracts
    .slice(0, Math.max(0, futuresContracts.indexOf(contract)))
    .map((earlier) => calculateContractRemainder(salesData, earlier))
  return Math.min(
    calculateContractRemainder(salesData, contract),
    Math.max(0, sub(calculateContractRemainder(salesData, order), ...earlierRemainders)),
  )
}

/** Undelivered tonnes of an autumn order that no futures contract will settle. */
export const calculateUncommittedTonnes = (salesData: SalesData, order: SalesContract): number =>
  Math.max(
    0,
    sub(
      calculateContractRemainder(salesData, order),
      ...listFuturesContracts(salesData, order).map((contract) => calculateContractRemainder(salesData, contract)),
    ),
  )

/** The load has no price and no pricing yet, so the seller can fix its price. */
export const canFixPrice = ({ pricingNumber, state }: DeliveredLoad) => !pricingNumber && state === 'open'

export const sortByPricingTime = <Priced extends Pick<LoadPricing, 'pricingTime'>>(pricings: Priced[]): Priced[] =>
  [...pricings].sort((first, second) => (first.pricingTime ?? '').localeCompare(second.pricingTime ?? ''))

/** The status that the app shows for a pricing. Once the settlement of all its tonnes is confirmed: 3 until they are paid, then 4. */
export function getPricingStage(salesData: SalesData, { status, loadCodes, pricingNumber, pricingQuantity }: LoadPricing): number {
  const loads = status === 2 ? findLoads(salesData, loadCodes) : []
  if (!loads.length || !loads.every(isSettlementAgreed)) return status
  const parts = loads.flatMap(({ pricedParts = [] }) => pricedParts.filter(({ number }) => number === pricingNumber))
  if (parts.length && add(0, ...parts.map((part) => part.tonnes)) < pricingQuantity) return status
  return loads.every(({ state }) => state === 'settled') ? 4 : 3
}

export const refuseUnknownRecord = () => refuse('没有找到这条记录，请刷新后再试')
