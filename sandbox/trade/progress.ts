// Updates the sales data after a delivery, a pricing or a payment.
import { add, div, mul, sub } from '@/utils/decimal'
import { schedule, getTimestamp } from '../core'
import type { User } from '../core'
import type { SalesData, SalesContract, ContractAddOn, DeliveredLoad, LoadPricing } from './records'
import {
  calculateBookedTonnes,
  findContract,
  findAddOn,
  isSettlementAgreed,
  isPricedByTonne,
  isInForce,
  isUnpricedAddOn,
  isPriceableAddOn,
  listContractLoads,
  findLoads,
  listContractPricings,
  getPureWeight,
  sumTonnes,
  calculateUndeliveredTonnes,
} from './find'
import { calculateAddOnGain, getListedPrice } from './market'
import { getSettlementMethodDeadline } from './deadlines'
import { roundToCents } from './amounts'
import { recordAddOnOperation, recordPricingOperation } from './createRecords'

// ---- add-ons and pricings for a number of tonnes ----

/** Tonnes with a fixed price, from a pricing or a price add-on. Each new load uses up some of them. */
interface PricedQuantity {
  /** Number of the add-on or the pricing. */
  number: string
  /** Tonnes that aren't assigned to a load yet. */
  unassignedTonnes: number
}

/** The tonnes of a load to which a pricing or a priced add-on is assigned. */
const getPricedTonnes = ({ pricedParts = [] }: DeliveredLoad) => add(0, ...pricedParts.map((part) => part.tonnes))
const getUnpricedTonnes = (load: DeliveredLoad) => sub(getPureWeight(load), getPricedTonnes(load))

/** Lists the priced tonnes of a contract: from the add-ons of a fixed-price order, or the pricings of a summer futures contract. */
function listPricedQuantities(salesData: SalesData, contract: SalesContract): PricedQuantity[] {
  const pricedParts = listContractLoads(salesData, contract).flatMap((load) => load.pricedParts ?? [])
  const toPricedQuantity = (number: string, quantity: number): PricedQuantity => ({
    number,
    unassignedTonnes: sub(quantity, ...pricedParts.filter((part) => part.number === number).map((part) => part.tonnes)),
  })
  return contract.kind === 1
    ? contract.addOns
        .filter(({ status, isRenewed }) => Number(status) === 6 && !isRenewed)
        .map((addOn) => toPricedQuantity(addOn.contractNumber, addOn.quantity))
    : listContractPricings(salesData, contract)
        .filter(({ status }) => status === 2)
        .map((pricing) => toPricedQuantity(pricing.pricingNumber, pricing.pricingQuantity))
        .reverse()
}

/** Tonnes of a contract for which the seller can still buy an add-on or fix a price. */
export function calculateTonnesLeftToPrice(salesData: SalesData, contract: SalesContract): number {
  const loads = listContractLoads(salesData, contract)
  const totalQuantity = calculateUndeliveredTonnes(salesData, contract) ? contract.quantity : sumTonnes(loads)
  const settledOrPricedTonnes = loads.map((load) => (isSettlementAgreed(load) ? getPureWeight(load) : getPricedTonnes(load)))
  const addOnTonnes = contract.addOns.filter(isUnpricedAddOn).map(({ quantity }) => quantity)
  const pendingPricings = listContractPricings(salesData, contract).filter(
    ({ status, associatedDeliveryNumber }) => status === 1 && !associatedDeliveryNumber,
  )
  const tonnesForLaterLoads = listPricedQuantities(salesData, contract).map(({ unassignedTonnes }) => unassignedTonnes)
  return Math.max(
    0,
    sub(
      totalQuantity,
      ...settledOrPricedTonnes,
      ...addOnTonnes,
      ...pendingPricings.map(({ pricingQuantity }) => pricingQuantity),
      ...tonnesForLaterLoads,
    ),
  )
}

export const awaitsConfirmation = ({ state }: DeliveredLoad) => state === 'ready'

/** Lists the loads that the seller can settle now. A load must wait if a price add-on without a fixed price needs its tonnes. */
export function listSettleableLoads(salesData: SalesData, loads: DeliveredLoad[]): DeliveredLoad[] {
  const pricedLoads = loads.filter(awaitsConfirmation)
  const blockedLoads = new Set<DeliveredLoad>()
  for (const order of new Set(pricedLoads.map(({ orderNumber }) => findContract(salesData, orderNumber)))) {
    if (order?.kind !== 1) continue
    let freeTonnes = calculateTonnesLeftToPrice(salesData, order)
    for (const load of listContractLoads(salesData, order).filter(awaitsConfirmation)) {
      if (getUnpricedTonnes(load) > freeTonnes) blockedLoads.add(load)
      else freeTonnes = sub(freeTonnes, getUnpricedTonnes(load))
    }
  }
  return pricedLoads.filter((load) => !blockedLoads.has(load))
}

/** Whether the load has a price, but can't be settled before the seller has priced the Plumyr that needs its tonnes. */
export const awaitsAddOnPrice = (salesData: SalesData, load: DeliveredLoad): boolean =>
  awaitsConfirmation(load) && !listSettleableLoads(salesData, [load]).length

/**
 * The loads on a contract's settlement page: all that can be confirmed. If there are none, the loads of the newest unpaid settlement
 * sheet, or else of the newest paid one.
 */
export function listCurrentSettlementLoads(salesData: SalesData, loads: DeliveredLoad[]): DeliveredLoad[] {
  const settleable = listSettleableLoads(salesData, loads)
  if (settleable.length) return settleable
  const agreedLoads = loads.filter(isSettlementAgreed).sort((first, second) => second.confirmedAt!.localeCompare(first.confirmedAt!))
  const currentLoad = agreedLoads.find(({ state }) => state !== 'settled') ?? agreedLoads[0]
  return currentLoad ? agreedLoads.filter(({ fileId }) => fileId === currentLoad.fileId) : []
}

/** Sets the price of a load under a summer futures contract: the average of its pricings. Call this when all its tonnes are priced. */
function fixPrice(salesData: SalesData, contract: SalesContract, load: DeliveredLoad): void {
  const parts = load.pricedParts!.map(({ number, tonnes }) => ({
    tonnes,
    pricing: listContractPricings(salesData, contract).find((pricing) => pricing.pricingNumber === number)!,
  }))
  const partValues = parts.map(({ tonnes, pricing }) => mul(tonnes, add(pricing.pricingPrice, contract.price)))
  for (const pricing of new Set(parts.map((part) => part.pricing))) pricing.loadCodes.push(load.code)
  const price = div(roundToCents(div(add(...partValues), getPureWeight(load))), 1000)
  Object.assign(load, { price, pricingNumber: parts.at(-1)!.pricing.pricingNumber, pricedAt: getTimestamp(), state: 'ready' })
}

/** Assigns priced tonnes to delivered loads, oldest load first. */
export function distributePricedTonnes(salesData: SalesData, contract: SalesContract): void {
  if (!isPricedByTonne(contract)) return
  const unpricedLoads = listContractLoads(salesData, contract)
    .filter((load) => !isSettlementAgreed(load) && getUnpricedTonnes(load) > 0)
    .sort((first, second) => (first.deliveredAt < second.deliveredAt ? -1 : 1))
  for (const { number, unassignedTonnes } of listPricedQuantities(salesData, contract)) {
    let remainingTonnes = unassignedTonnes
    for (const load of unpricedLoads) {
      const tonnes = Math.min(remainingTonnes, getUnpricedTonnes(load))
      if (tonnes <= 0) continue
      load.pricedParts = [...(load.pricedParts ?? []), { number, tonnes }]
      remainingTonnes = sub(remainingTonnes, tonnes)
    }
  }
  if (contract.kind === 9) for (const load of unpricedLoads) if (!getUnpricedTonnes(load)) fixPrice(salesData, contract, load)
}

// ---- deadlines, and the end of contracts ----

/** Ends a contract if all its grain is delivered and paid, and no price is still to be fixed. */
function closeIfComplete(salesData: SalesData, contract: SalesContract | undefined): void {
  if (!contract || !isInForce(contract)) return
  const isOpen =
    listContractLoads(salesData, contract).some(({ state }) => state !== 'settled') ||
    contract.addOns.some(isUnpricedAddOn) ||
    listContractPricings(salesData, contract).some(({ status }) => status === 1) ||
    calculateBookedTonnes(salesData, contract.number) > 0 ||
    calculateUndeliveredTonnes(salesData, contract) > 0
  if (!isOpen) Object.assign(contract, { status: '10', openDelayApplication: undefined })
}

// ---- prices and payments ----

/** Seconds until the market executes a pricing. The user can change or revoke it before. */
const EXECUTION_SECONDS = 60

/** Finds the price add-ons that get their price from this pricing: the add-on in its record, and the add-ons of its loads. */
export function findPricedAddOns(
  salesData: SalesData,
  { associatedDeliveryNumber, loadCodes }: Pick<LoadPricing, 'associatedDeliveryNumber' | 'loadCodes'>,
): ContractAddOn[] {
  const numbers = new Set([associatedDeliveryNumber, ...findLoads(salesData, loadCodes).map(({ addOnNumber }) => addOnNumber)])
  return [...numbers].flatMap((number) => findAddOn(salesData, number) ?? [])
}

export function executePricing(salesData: SalesData, pricing: LoadPricing): void {
  const contract = findContract(salesData, pricing.associatedContractNumber)!
  const now = getTimestamp()
  Object.assign(pricing, { status: 2, pricingTime: now })
  const action = pricing.needsConfirmation ? 5 : 4
  recordPricingOperation(pricing, action)
  pricing.needsConfirmation = false
  for (const addOn of findPricedAddOns(salesData, pricing)) {
    const settlementPrice = calculateAddOnGain(addOn, pricing.pricingPrice)
    Object.assign(addOn, { status: 6, pricing: pricing.pricingPrice, pricingTime: now, settlementPrice })
    recordAddOnOperation(addOn, action)
  }
  for (const load of findLoads(salesData, pricing.loadCodes)) {
    // In a second pricing (kind 7) the load keeps its listed price, and only the add-on's income changes.
    const price = contract.kind === 7 ? load.listPrice : div(add(pricing.pricingPrice, contract.price), 1000)
    Object.assign(load, { price, pricedAt: now, state: 'ready' })
  }
  distributePricedTonnes(salesData, contract)
  closeIfComplete(salesData, contract)
}

/** Simulates the market, which executes the pricing after some seconds. A change of the pricing restarts the time. */
export function schedulePricing(salesData: SalesData, user: User, pricing: LoadPricing, seconds = EXECUTION_SECONDS): void {
  const { modificationCount } = pricing
  schedule(user, seconds, () => {
    if (pricing.status === 1 && pricing.modificationCount === modificationCount) executePricing(salesData, pricing)
  })
}

/** Fixes the price of loads a second time (再点价), at a day's listed price. A load keeps its first price if that was higher. */
export function fixListedPrice(contract: SalesContract, loads: DeliveredLoad[], daysAgo = 0): void {
  const pricingTime = getTimestamp(-daysAgo * 1440)
  contract.status = '9'
  for (const load of loads) {
    const lockedPrice = getListedPrice(load.depot, load.grain, load.moisture, daysAgo)
    Object.assign(load, { lockedPrice, price: Math.max(lockedPrice, load.listPrice), pricedAt: pricingTime, state: 'ready' })
  }
  const averagePrice = roundToCents(div(add(0, ...loads.map((load) => mul(getPureWeight(load), 1000, load.lockedPrice))), sumTonnes(loads)))
  for (const addOn of contract.addOns.filter(isPriceableAddOn)) {
    Object.assign(addOn, { status: 6, pricing: averagePrice, pricingTime, settlementPrice: sub(0, addOn.deliveryPrice) })
    recordAddOnOperation(addOn, 1, pricingTime)
    recordAddOnOperation(addOn, 4, pricingTime)
  }
}

/** Called with each batch of paid loads, for example to repay a loan from the money. */
export const paymentListeners: ((salesData: SalesData, loads: DeliveredLoad[]) => void)[] = []

/** Pays for loads, and ends contracts that are complete. */
export function payLoads(salesData: SalesData, loads: DeliveredLoad[]): void {
  for (const load of loads) Object.assign(load, { state: 'settled', settledAt: getTimestamp() })
  for (const notifyListener of paymentListeners) notifyListener(salesData, loads)
  const numbers = new Set(loads.flatMap(({ orderNumber, contractNumber }) => [orderNumber, contractNumber]))
  for (const number of numbers) closeIfComplete(salesData, findContract(salesData, number))
}

/** Assigns priced tonnes to new loads, and applies deadlines that have passed. Called at each access to the sales data. */
export function updateSalesData(salesData: SalesData): void {
  for (const contract of salesData.contracts.filter(isInForce)) {
    distributePricedTonnes(salesData, contract)
    // If loads of other contracts have filled the order, this futures contract gets no more grain and ends.
    if (contract.kind === 5) closeIfComplete(salesData, contract)
  }
  // If the seller chose no settlement method in time, the load is settled at the listed price of its delivery day.
  const now = getTimestamp()
  for (const load of salesData.loads) {
    if (load.method !== 0 || getSettlementMethodDeadline(load) > now) continue
    Object.assign(load, { method: 1, price: load.listPrice, pricedAt: now, state: 'ready' })
  }
}
