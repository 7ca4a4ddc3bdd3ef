// What follows by itself when something has been brought, priced or paid.
import { add, div, mul, sub } from '@/utils/decimal'
import { later, moment } from '../core'
import type { World } from '../core'
import type { Trade, TradeContract, TradeCover, TradeLoad, TradePricing } from './records'
import {
  bookedFor,
  contractOf,
  coverOf,
  isAgreed,
  isByTonne,
  isInForce,
  isLive,
  isPriceable,
  loadsOf,
  pick,
  pricingsOf,
  pureWeight,
  tonnes,
  undelivered,
} from './find'
import { coverGain, listedPrice } from './market'
import { chooseBy } from './deadlines'
import { cents } from './reckoning'
import { note, notePricing } from './making'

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
  const shares = loadsOf(trade, contract).flatMap((load) => load.shares ?? [])
  const lot = (number: string, quantity: number): Lot => ({
    number,
    rest: sub(quantity, ...shares.filter((share) => share.number === number).map((share) => share.tonnes)),
  })
  return contract.kind === 1
    ? contract.covers.filter(({ status, renewed }) => Number(status) === 6 && !renewed).map((one) => lot(one.contractNumber, one.quantity))
    : pricingsOf(trade, contract)
        .filter(({ status }) => status === 2)
        .map((one) => lot(one.pricingNumber, one.pricingQuantity))
        .reverse()
}

/** Tonnes that may still be covered or priced: neither bought for already, nor settled without. */
export function uncovered(trade: Trade, contract: TradeContract): number {
  const loads = loadsOf(trade, contract)
  const whole = undelivered(trade, contract) ? contract.quantity : tonnes(loads)
  const gone = loads.map((load) => (isAgreed(load) ? pureWeight(load) : sharedOf(load)))
  const bought = contract.covers.filter(isLive).map(({ quantity }) => quantity)
  const ordered = pricingsOf(trade, contract).filter(({ status, associatedDeliveryNumber }) => status === 1 && !associatedDeliveryNumber)
  const waiting = lotsOf(trade, contract).map(({ rest }) => rest)
  return Math.max(0, sub(whole, ...gone, ...bought, ...ordered.map(({ pricingQuantity }) => pricingQuantity), ...waiting))
}

/** Loads that wait for the seller's word. */
export const isReady = ({ state }: TradeLoad) => state === 'ready'

/**
 * Which of some loads may be settled now, in any choice: cards, lists and the deed ask here. Grain for which something
 * was bought by the tonne stays until that is priced.
 */
export function settleable(trade: Trade, loads: TradeLoad[]): TradeLoad[] {
  const ready = loads.filter(isReady)
  const kept = new Set<TradeLoad>()
  for (const order of new Set(ready.map(({ orderNumber }) => contractOf(trade, orderNumber)))) {
    if (order?.kind !== 1) continue
    let left = uncovered(trade, order)
    for (const load of loadsOf(trade, order).filter(isReady)) {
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
export function settledTogether(trade: Trade, loads: TradeLoad[]): TradeLoad[] {
  const open = settleable(trade, loads)
  if (open.length) return open
  const sheets = loads.filter(isAgreed).sort((one, other) => other.confirmedAt!.localeCompare(one.confirmedAt!))
  const now = sheets.find(({ state }) => state !== 'settled') ?? sheets[0]
  return now ? sheets.filter(({ fileId }) => fileId === now.fileId) : []
}

/** A load under a summer futures contract has its price once all of its tonnes have one. */
function fixPrice(trade: Trade, contract: TradeContract, load: TradeLoad): void {
  const parts = load.shares!.map(({ number, tonnes }) => ({
    tonnes,
    pricing: pricingsOf(trade, contract).find((one) => one.pricingNumber === number)!,
  }))
  const worth = parts.map(({ tonnes, pricing }) => mul(tonnes, add(pricing.pricingPrice, contract.price)))
  // Each of them leads to it.
  for (const pricing of new Set(parts.map((part) => part.pricing))) pricing.codes.push(load.code)
  const price = div(cents(div(add(...worth), pureWeight(load))), 1000)
  Object.assign(load, { price, pricingNumber: parts.at(-1)!.pricing.pricingNumber, pricedAt: moment(), state: 'ready' })
}

/** What is priced comes to the grain that is there, the oldest first. */
export function shareOut(trade: Trade, contract: TradeContract): void {
  if (!isByTonne(contract)) return
  const waiting = loadsOf(trade, contract)
    .filter((load) => !isAgreed(load) && unshared(load) > 0)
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
    loadsOf(trade, contract).some(({ state }) => state !== 'settled') ||
    contract.covers.some(isLive) ||
    pricingsOf(trade, contract).some(({ status }) => status === 1) ||
    bookedFor(trade, contract.number) > 0 ||
    undelivered(trade, contract) > 0
  if (!isOpen) Object.assign(contract, { status: '10', delay: undefined })
}

// ---- prices and payments ----

/** Seconds: long enough to look at an order again, and to change or revoke it. */
const MARKET = 60

/** The cover that is priced, or those of the priced loads. */
export function coversOf(
  trade: Trade,
  { associatedDeliveryNumber, codes }: Pick<TradePricing, 'associatedDeliveryNumber' | 'codes'>,
): TradeCover[] {
  const numbers = new Set([associatedDeliveryNumber, ...pick(trade, codes).map(({ coverNumber }) => coverNumber)])
  return [...numbers].flatMap((number) => coverOf(trade, number) ?? [])
}

export function carryOut(trade: Trade, pricing: TradePricing): void {
  const contract = contractOf(trade, pricing.associatedContractNumber)!
  const now = moment()
  Object.assign(pricing, { status: 2, pricingTime: now })
  notePricing(pricing, pricing.toConfirm ? 5 : 4)
  pricing.toConfirm = false
  for (const cover of coversOf(trade, pricing)) {
    const settlementPrice = coverGain(cover, pricing.pricingPrice)
    Object.assign(cover, { status: 6, pricing: pricing.pricingPrice, pricingTime: now, settlementPrice })
    note(cover, 4)
  }
  for (const load of pick(trade, pricing.codes)) {
    // A second pricing comes on top of the listed price, a first one on the contract's difference.
    const price = contract.kind === 7 ? load.listPrice : div(add(pricing.pricingPrice, contract.price), 1000)
    Object.assign(load, { price, pricedAt: now, state: 'ready' })
  }
  shareOut(trade, contract)
  closeWhenDone(trade, contract)
}

/** The market takes its time again after every change. */
export function leaveToMarket(trade: Trade, world: World, pricing: TradePricing, seconds = MARKET): void {
  const { modificationCount } = pricing
  later(world, seconds, () => {
    if (pricing.status === 1 && pricing.modificationCount === modificationCount) carryOut(trade, pricing)
  })
}

/** The whole of a second pricing at the listed price of a day, unless that of the day of return was better. */
export function takeTodaysPrice(contract: TradeContract, loads: TradeLoad[], daysAgo = 0): void {
  const pricingTime = moment(-daysAgo * 1440)
  contract.status = '9'
  for (const load of loads) {
    const lockedPrice = listedPrice(load.depot, load.grain, load.moisture, daysAgo)
    Object.assign(load, { lockedPrice, price: Math.max(lockedPrice, load.listPrice), pricedAt: pricingTime, state: 'ready' })
  }
  const pricing = cents(div(add(0, ...loads.map((load) => mul(pureWeight(load), 1000, load.lockedPrice))), tonnes(loads)))
  for (const cover of contract.covers.filter(isPriceable)) {
    Object.assign(cover, { status: 6, pricing, pricingTime, settlementPrice: sub(0, cover.deliveryPrice) })
    note(cover, 1, pricingTime)
    note(cover, 4, pricingTime)
  }
}

/** Told of loads that were paid for by whoever gets the money instead of the seller. */
export const whenPaid: ((trade: Trade, loads: TradeLoad[]) => void)[] = []

/** Pays for loads, and ends what was all about them. */
export function pay(trade: Trade, loads: TradeLoad[]): void {
  for (const load of loads) Object.assign(load, { state: 'settled', settledAt: moment() })
  for (const paid of whenPaid) paid(trade, loads)
  const numbers = new Set(loads.flatMap(({ orderNumber, contractNumber }) => [orderNumber, contractNumber]))
  for (const number of numbers) closeWhenDone(trade, contractOf(trade, number))
}

/** What time and new grain bring about, whoever has brought it: whoever asks for the trade finds it up to date. */
export function catchUp(trade: Trade): void {
  for (const contract of trade.contracts.filter(isInForce)) {
    shareOut(trade, contract)
    // Whether more can come under it depends on what others brought.
    if (contract.kind === 5) closeWhenDone(trade, contract)
  }
  // Who doesn't choose in time gets the listed price of the day.
  const now = moment()
  for (const load of trade.loads) {
    if (load.method !== 0 || chooseBy(load) > now) continue
    Object.assign(load, { method: 1, price: load.listPrice, pricedAt: now, state: 'ready' })
  }
}
