// What follows by itself when something has been brought, priced or paid.
import { add, div, mul, sub } from '@/utils/decimal'
import { schedule, timestamp } from '../core'
import type { World } from '../core'
import type { Trade, TradeContract, TradeAddOn, TradeLoad, TradePricing } from './records'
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

// ---- what is bought by the tonne ----

interface Lot {
  number: string
  /** Tonnes that haven't come to a load yet. */
  rest: number
}

const sharedOf = ({ shares = [] }: TradeLoad) => add(0, ...shares.map((share) => share.tonnes))
const unshared = (load: TradeLoad) => sub(pureWeight(load), sharedOf(load))

/** What is priced and waits for grain: of a fixed price the add-ons, of a summer futures contract the pricings. */
function lotsOf(trade: Trade, contract: TradeContract): Lot[] {
  const shares = contractLoads(trade, contract).flatMap((load) => load.shares ?? [])
  const lot = (number: string, quantity: number): Lot => ({
    number,
    rest: sub(quantity, ...shares.filter((share) => share.number === number).map((share) => share.tonnes)),
  })
  return contract.kind === 1
    ? contract.addOns
        .filter(({ status, isRenewed }) => Number(status) === 6 && !isRenewed)
        .map((one) => lot(one.contractNumber, one.quantity))
    : contractPricings(trade, contract)
        .filter(({ status }) => status === 2)
        .map((one) => lot(one.pricingNumber, one.pricingQuantity))
        .reverse()
}

/** Tonnes that may still be covered or priced: neither bought for already, nor settled without. */
export function tonnesLeftToPrice(trade: Trade, contract: TradeContract): number {
  const loads = contractLoads(trade, contract)
  const whole = undeliveredTonnes(trade, contract) ? contract.quantity : totalTonnes(loads)
  const gone = loads.map((load) => (isSettlementAgreed(load) ? pureWeight(load) : sharedOf(load)))
  const bought = contract.addOns.filter(isUnpricedAddOn).map(({ quantity }) => quantity)
  const ordered = contractPricings(trade, contract).filter(
    ({ status, associatedDeliveryNumber }) => status === 1 && !associatedDeliveryNumber,
  )
  const waiting = lotsOf(trade, contract).map(({ rest }) => rest)
  return Math.max(0, sub(whole, ...gone, ...bought, ...ordered.map(({ pricingQuantity }) => pricingQuantity), ...waiting))
}

/** Loads that wait for the seller's word. */
export const isToConfirm = ({ state }: TradeLoad) => state === 'ready'

/**
 * Which of some loads may be settled now, in any choice: cards, lists and the deed ask here. Grain for which something
 * was bought by the tonne stays until that is priced.
 */
export function settleableLoads(trade: Trade, loads: TradeLoad[]): TradeLoad[] {
  const ready = loads.filter(isToConfirm)
  const kept = new Set<TradeLoad>()
  for (const order of new Set(ready.map(({ orderNumber }) => findContract(trade, orderNumber)))) {
    if (order?.kind !== 1) continue
    let left = tonnesLeftToPrice(trade, order)
    for (const load of contractLoads(trade, order).filter(isToConfirm)) {
      if (unshared(load) > left) kept.add(load)
      else left = sub(left, unshared(load))
    }
  }
  return ready.filter((load) => !kept.has(load))
}

/**
 * What a contract's settlement is about now: the loads that may be confirmed; without any, those of the sheet that was
 * confirmed last, unless an older one still waits.
 */
export function currentSettlementLoads(trade: Trade, loads: TradeLoad[]): TradeLoad[] {
  const open = settleableLoads(trade, loads)
  if (open.length) return open
  const sheets = loads.filter(isSettlementAgreed).sort((one, other) => other.confirmedAt!.localeCompare(one.confirmedAt!))
  const now = sheets.find(({ state }) => state !== 'settled') ?? sheets[0]
  return now ? sheets.filter(({ fileId }) => fileId === now.fileId) : []
}

/** A load under a summer futures contract has its price once all of its tonnes have one. */
function fixPrice(trade: Trade, contract: TradeContract, load: TradeLoad): void {
  const parts = load.shares!.map(({ number, tonnes }) => ({
    tonnes,
    pricing: contractPricings(trade, contract).find((one) => one.pricingNumber === number)!,
  }))
  const worth = parts.map(({ tonnes, pricing }) => mul(tonnes, add(pricing.pricingPrice, contract.price)))
  // Each of them leads to it.
  for (const pricing of new Set(parts.map((part) => part.pricing))) pricing.loadCodes.push(load.code)
  const price = div(roundToCents(div(add(...worth), pureWeight(load))), 1000)
  Object.assign(load, { price, pricingNumber: parts.at(-1)!.pricing.pricingNumber, pricedAt: timestamp(), state: 'ready' })
}

/** What is priced comes to the grain that is there, the oldest first. */
export function distributePricedTonnes(trade: Trade, contract: TradeContract): void {
  if (!isPricedByTonne(contract)) return
  const waiting = contractLoads(trade, contract)
    .filter((load) => !isSettlementAgreed(load) && unshared(load) > 0)
    .sort((one, other) => (one.arrivedAt < other.arrivedAt ? -1 : 1))
  for (const { number, rest } of lotsOf(trade, contract)) {
    let left = rest
    for (const load of waiting) {
      const tonnes = Math.min(left, unshared(load))
      if (tonnes <= 0) continue
      load.shares = [...(load.shares ?? []), { number, tonnes }]
      left = sub(left, tonnes)
    }
  }
  if (contract.kind === 9) for (const load of waiting) if (!unshared(load)) fixPrice(trade, contract, load)
}

// ---- deadlines and ends ----

/** A contract is done when its grain has come and is paid, and nothing waits to be priced. */
function closeWhenDone(trade: Trade, contract: TradeContract | undefined): void {
  if (!contract || !isInForce(contract)) return
  const isOpen =
    contractLoads(trade, contract).some(({ state }) => state !== 'settled') ||
    contract.addOns.some(isUnpricedAddOn) ||
    contractPricings(trade, contract).some(({ status }) => status === 1) ||
    bookedTonnes(trade, contract.number) > 0 ||
    undeliveredTonnes(trade, contract) > 0
  if (!isOpen) Object.assign(contract, { status: '10', delay: undefined })
}

// ---- prices and payments ----

/** Seconds: long enough to look at an order again, and to change or revoke it. */
const MARKET = 60

/** The cover that is priced, or those of the priced loads. */
export function addOnsOfPricing(
  trade: Trade,
  { associatedDeliveryNumber, loadCodes }: Pick<TradePricing, 'associatedDeliveryNumber' | 'loadCodes'>,
): TradeAddOn[] {
  const numbers = new Set([associatedDeliveryNumber, ...findLoads(trade, loadCodes).map(({ addOnNumber }) => addOnNumber)])
  return [...numbers].flatMap((number) => findAddOn(trade, number) ?? [])
}

export function executePricing(trade: Trade, pricing: TradePricing): void {
  const contract = findContract(trade, pricing.associatedContractNumber)!
  const now = timestamp()
  Object.assign(pricing, { status: 2, pricingTime: now })
  recordPricingOperation(pricing, pricing.toConfirm ? 5 : 4)
  pricing.toConfirm = false
  for (const cover of addOnsOfPricing(trade, pricing)) {
    const settlementPrice = addOnGain(cover, pricing.pricingPrice)
    Object.assign(cover, { status: 6, pricing: pricing.pricingPrice, pricingTime: now, settlementPrice })
    recordAddOnOperation(cover, 4)
  }
  for (const load of findLoads(trade, pricing.loadCodes)) {
    // A second pricing comes on top of the listed price, a first one on the contract's difference.
    const price = contract.kind === 7 ? load.listPrice : div(add(pricing.pricingPrice, contract.price), 1000)
    Object.assign(load, { price, pricedAt: now, state: 'ready' })
  }
  distributePricedTonnes(trade, contract)
  closeWhenDone(trade, contract)
}

/** The market takes its time again after every change. */
export function schedulePricing(trade: Trade, world: World, pricing: TradePricing, seconds = MARKET): void {
  const { modificationCount } = pricing
  schedule(world, seconds, () => {
    if (pricing.status === 1 && pricing.modificationCount === modificationCount) executePricing(trade, pricing)
  })
}

/** The whole of a second pricing at the listed price of a day, unless that of the day of return was better. */
export function fixListedPrice(contract: TradeContract, loads: TradeLoad[], daysAgo = 0): void {
  const pricingTime = timestamp(-daysAgo * 1440)
  contract.status = '9'
  for (const load of loads) {
    const lockedPrice = listedPrice(load.depot, load.grain, load.moisture, daysAgo)
    Object.assign(load, { lockedPrice, price: Math.max(lockedPrice, load.listPrice), pricedAt: pricingTime, state: 'ready' })
  }
  const pricing = roundToCents(div(add(0, ...loads.map((load) => mul(pureWeight(load), 1000, load.lockedPrice))), totalTonnes(loads)))
  for (const cover of contract.addOns.filter(isPriceableAddOn)) {
    Object.assign(cover, { status: 6, pricing, pricingTime, settlementPrice: sub(0, cover.deliveryPrice) })
    recordAddOnOperation(cover, 1, pricingTime)
    recordAddOnOperation(cover, 4, pricingTime)
  }
}

/** Told of loads that were paid for by whoever gets the money instead of the seller. */
export const paymentListeners: ((trade: Trade, loads: TradeLoad[]) => void)[] = []

/** Pays for loads, and ends what was all about them. */
export function payLoads(trade: Trade, loads: TradeLoad[]): void {
  for (const load of loads) Object.assign(load, { state: 'settled', settledAt: timestamp() })
  for (const paid of paymentListeners) paid(trade, loads)
  const numbers = new Set(loads.flatMap(({ orderNumber, contractNumber }) => [orderNumber, contractNumber]))
  for (const number of numbers) closeWhenDone(trade, findContract(trade, number))
}

/** What time and new grain bring about, whoever has brought it: whoever asks for the trade finds it up to date. */
export function updateTrade(trade: Trade): void {
  for (const contract of trade.contracts.filter(isInForce)) {
    distributePricedTonnes(trade, contract)
    // Whether more can come under it depends on what others brought.
    if (contract.kind === 5) closeWhenDone(trade, contract)
  }
  // Who doesn't choose in time gets the listed price of the day.
  const now = timestamp()
  for (const load of trade.loads) {
    if (load.method !== 0 || methodDeadline(load) > now) continue
    Object.assign(load, { method: 1, price: load.listPrice, pricedAt: now, state: 'ready' })
  }
}
