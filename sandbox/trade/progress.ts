// Updates the sales data after a delivery, a pricing or a payment.
import { add, div, mul, sub } from '@/utils/decimal'
import { schedule, timestamp } from '../core'
import type { User } from '../core'
import type { SalesData, SalesContract, ContractAddOn, DeliveredLoad, LoadPricing } from './records'
import {
  bookedTonnes,
  findContract,
  findAddOn,
  isSettlementAgreed,
  isPricedByTonne,
  isInForce,
  isUnpricedAddOn,
  isPriceableAddOn,
  contractLoads,
  findLoads,
  contractPricings,
  pureWeight,
  totalTonnes,
  undeliveredTonnes,
} from './find'
import { addOnGain, listedPrice } from './market'
import { methodDeadline } from './deadlines'
import { roundToCents } from './amounts'
import { recordAddOnOperation, recordPricingOperation } from './createRecords'

// ---- add-ons and pricings by the tonne ----

/** A priced quantity that is assigned to loads as they are delivered. */
interface Lot {
  /** Number of the add-on or the pricing. */
  number: string
  /** Tonnes that aren't assigned to a load yet. */
  unassignedTonnes: number
}

const sharedTonnes = ({ shares = [] }: DeliveredLoad) => add(0, ...shares.map((share) => share.tonnes))
const unsharedTonnes = (load: DeliveredLoad) => sub(pureWeight(load), sharedTonnes(load))

/** The priced add-ons of a fixed-price order, or the pricings of a summer futures contract. */
function findPricedLots(salesData: SalesData, contract: SalesContract): Lot[] {
  const shares = contractLoads(salesData, contract).flatMap((load) => load.shares ?? [])
  const createLot = (number: string, quantity: number): Lot => ({
    number,
    unassignedTonnes: sub(quantity, ...shares.filter((share) => share.number === number).map((share) => share.tonnes)),
  })
  return contract.kind === 1
    ? contract.addOns
        .filter(({ status, isRenewed }) => Number(status) === 6 && !isRenewed)
        .map((addOn) => createLot(addOn.contractNumber, addOn.quantity))
    : contractPricings(salesData, contract)
        .filter(({ status }) => status === 2)
        .map((pricing) => createLot(pricing.pricingNumber, pricing.pricingQuantity))
        .reverse()
}

/** Tonnes that can still get an add-on or a pricing: they have none yet, and aren't settled. */
export function tonnesLeftToPrice(salesData: SalesData, contract: SalesContract): number {
  const loads = contractLoads(salesData, contract)
  const totalQuantity = undeliveredTonnes(salesData, contract) ? contract.quantity : totalTonnes(loads)
  const settledOrShared = loads.map((load) => (isSettlementAgreed(load) ? pureWeight(load) : sharedTonnes(load)))
  const addOnTonnes = contract.addOns.filter(isUnpricedAddOn).map(({ quantity }) => quantity)
  const pendingPricings = contractPricings(salesData, contract).filter(
    ({ status, associatedDeliveryNumber }) => status === 1 && !associatedDeliveryNumber,
  )
  const waitingTonnes = findPricedLots(salesData, contract).map(({ unassignedTonnes }) => unassignedTonnes)
  return Math.max(
    0,
    sub(
      totalQuantity,
      ...settledOrShared,
      ...addOnTonnes,
      ...pendingPricings.map(({ pricingQuantity }) => pricingQuantity),
      ...waitingTonnes,
    ),
  )
}

export const isToConfirm = ({ state }: DeliveredLoad) => state === 'ready'

/**
 * The loads that the seller can settle now. Loads of a fixed-price order are held back while their tonnes are needed for an
 * add-on that isn't priced yet. Cards, lists and the settlement itself all use this function.
 */
export function settleableLoads(salesData: SalesData, loads: DeliveredLoad[]): DeliveredLoad[] {
  const ready = loads.filter(isToConfirm)
  const blockedLoads = new Set<DeliveredLoad>()
  for (const order of new Set(ready.map(({ orderNumber }) => findContract(salesData, orderNumber)))) {
    if (order?.kind !== 1) continue
    let unpricedTonnes = tonnesLeftToPrice(salesData, order)
    for (const load of contractLoads(salesData, order).filter(isToConfirm)) {
      if (unsharedTonnes(load) > unpricedTonnes) blockedLoads.add(load)
      else unpricedTonnes = sub(unpricedTonnes, unsharedTonnes(load))
    }
  }
  return ready.filter((load) => !blockedLoads.has(load))
}

/**
 * The loads that a contract's settlement page shows: those that can be confirmed; if there are none, the loads of the newest
 * unpaid settlement sheet, or else of the newest paid one.
 */
export function currentSettlementLoads(salesData: SalesData, loads: DeliveredLoad[]): DeliveredLoad[] {
  const settleable = settleableLoads(salesData, loads)
  if (settleable.length) return settleable
  const agreedLoads = loads.filter(isSettlementAgreed).sort((first, second) => second.confirmedAt!.localeCompare(first.confirmedAt!))
  const currentLoad = agreedLoads.find(({ state }) => state !== 'settled') ?? agreedLoads[0]
  return currentLoad ? agreedLoads.filter(({ fileId }) => fileId === currentLoad.fileId) : []
}

/** Sets the price of a load under a summer futures contract, once all of its tonnes are priced: the average of its pricings. */
function fixPrice(salesData: SalesData, contract: SalesContract, load: DeliveredLoad): void {
  const parts = load.shares!.map(({ number, tonnes }) => ({
    tonnes,
    pricing: contractPricings(salesData, contract).find((pricing) => pricing.pricingNumber === number)!,
  }))
  const worth = parts.map(({ tonnes, pricing }) => mul(tonnes, add(pricing.pricingPrice, contract.price)))
  for (const pricing of new Set(parts.map((part) => part.pricing))) pricing.loadCodes.push(load.code)
  const price = div(roundToCents(div(add(...worth), pureWeight(load))), 1000)
  Object.assign(load, { price, pricingNumber: parts.at(-1)!.pricing.pricingNumber, pricedAt: timestamp(), state: 'ready' })
}

/** Assigns priced tonnes to delivered loads, oldest load first. */
export function distributePricedTonnes(salesData: SalesData, contract: SalesContract): void {
  if (!isPricedByTonne(contract)) return
  const unpricedLoads = contractLoads(salesData, contract)
    .filter((load) => !isSettlementAgreed(load) && unsharedTonnes(load) > 0)
    .sort((first, second) => (first.arrivedAt < second.arrivedAt ? -1 : 1))
  for (const { number, unassignedTonnes } of findPricedLots(salesData, contract)) {
    let remainingTonnes = unassignedTonnes
    for (const load of unpricedLoads) {
      const tonnes = Math.min(remainingTonnes, unsharedTonnes(load))
      if (tonnes <= 0) continue
      load.shares = [...(load.shares ?? []), { number, tonnes }]
      remainingTonnes = sub(remainingTonnes, tonnes)
    }
  }
  if (contract.kind === 9) for (const load of unpricedLoads) if (!unsharedTonnes(load)) fixPrice(salesData, contract, load)
}

// ---- deadlines and ends ----

/** Ends a contract whose grain is all delivered and paid, and that has no open pricing. */
function closeIfComplete(salesData: SalesData, contract: SalesContract | undefined): void {
  if (!contract || !isInForce(contract)) return
  const isOpen =
    contractLoads(salesData, contract).some(({ state }) => state !== 'settled') ||
    contract.addOns.some(isUnpricedAddOn) ||
    contractPricings(salesData, contract).some(({ status }) => status === 1) ||
    bookedTonnes(salesData, contract.number) > 0 ||
    undeliveredTonnes(salesData, contract) > 0
  if (!isOpen) Object.assign(contract, { status: '10', delay: undefined })
}

// ---- prices and payments ----

/** Long enough for the user to change or revoke a pricing before the market executes it. */
const EXECUTION_SECONDS = 60

/** The add-on that a pricing belongs to, and the add-ons of its loads. */
export function addOnsOfPricing(
  salesData: SalesData,
  { associatedDeliveryNumber, loadCodes }: Pick<LoadPricing, 'associatedDeliveryNumber' | 'loadCodes'>,
): ContractAddOn[] {
  const numbers = new Set([associatedDeliveryNumber, ...findLoads(salesData, loadCodes).map(({ addOnNumber }) => addOnNumber)])
  return [...numbers].flatMap((number) => findAddOn(salesData, number) ?? [])
}

export function executePricing(salesData: SalesData, pricing: LoadPricing): void {
  const contract = findContract(salesData, pricing.associatedContractNumber)!
  const now = timestamp()
  Object.assign(pricing, { status: 2, pricingTime: now })
  recordPricingOperation(pricing, pricing.toConfirm ? 5 : 4)
  pricing.toConfirm = false
  for (const addOn of addOnsOfPricing(salesData, pricing)) {
    const settlementPrice = addOnGain(addOn, pricing.pricingPrice)
    Object.assign(addOn, { status: 6, pricing: pricing.pricingPrice, pricingTime: now, settlementPrice })
    recordAddOnOperation(addOn, 4)
  }
  for (const load of findLoads(salesData, pricing.loadCodes)) {
    // A second pricing changes the add-on's income; the load keeps its listed price.
    const price = contract.kind === 7 ? load.listPrice : div(add(pricing.pricingPrice, contract.price), 1000)
    Object.assign(load, { price, pricedAt: now, state: 'ready' })
  }
  distributePricedTonnes(salesData, contract)
  closeIfComplete(salesData, contract)
}

/** The market executes the pricing after some seconds. A change of the pricing starts the time again. */
export function schedulePricing(salesData: SalesData, user: User, pricing: LoadPricing, seconds = EXECUTION_SECONDS): void {
  const { modificationCount } = pricing
  schedule(user, seconds, () => {
    if (pricing.status === 1 && pricing.modificationCount === modificationCount) executePricing(salesData, pricing)
  })
}

/** Fixes a second pricing at a day's listed price. Each load keeps the price of its delivery day if that was higher. */
export function fixListedPrice(contract: SalesContract, loads: DeliveredLoad[], daysAgo = 0): void {
  const pricingTime = timestamp(-daysAgo * 1440)
  contract.status = '9'
  for (const load of loads) {
    const lockedPrice = listedPrice(load.depot, load.grain, load.moisture, daysAgo)
    Object.assign(load, { lockedPrice, price: Math.max(lockedPrice, load.listPrice), pricedAt: pricingTime, state: 'ready' })
  }
  const pricing = roundToCents(div(add(0, ...loads.map((load) => mul(pureWeight(load), 1000, load.lockedPrice))), totalTonnes(loads)))
  for (const addOn of contract.addOns.filter(isPriceableAddOn)) {
    Object.assign(addOn, { status: 6, pricing, pricingTime, settlementPrice: sub(0, addOn.deliveryPrice) })
    recordAddOnOperation(addOn, 1, pricingTime)
    recordAddOnOperation(addOn, 4, pricingTime)
  }
}

/** Called with each batch of paid loads, for example to repay a loan from the money. */
export const paymentListeners: ((salesData: SalesData, loads: DeliveredLoad[]) => void)[] = []

/** Pays for loads, and ends contracts that are complete. */
export function payLoads(salesData: SalesData, loads: DeliveredLoad[]): void {
  for (const load of loads) Object.assign(load, { state: 'settled', settledAt: timestamp() })
  for (const notifyListener of paymentListeners) notifyListener(salesData, loads)
  const numbers = new Set(loads.flatMap(({ orderNumber, contractNumber }) => [orderNumber, contractNumber]))
  for (const number of numbers) closeIfComplete(salesData, findContract(salesData, number))
}

/** Applies everything that depends on the time and on new loads. Called whenever the sales data is read. */
export function updateSalesData(salesData: SalesData): void {
  for (const contract of salesData.contracts.filter(isInForce)) {
    distributePricedTonnes(salesData, contract)
    // Loads under other contracts can fill the order, so that this contract gets no more grain.
    if (contract.kind === 5) closeIfComplete(salesData, contract)
  }
  // Without a choice in time, a load is settled at the listed price of its delivery day.
  const now = timestamp()
  for (const load of salesData.loads) {
    if (load.method !== 0 || methodDeadline(load) > now) continue
    Object.assign(load, { method: 1, price: load.listPrice, pricedAt: now, state: 'ready' })
  }
}
