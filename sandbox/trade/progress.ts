// What follows by itself when something has been brought, priced or paid.
import { add, div, mul, sub } from '@/utils/decimal'
import { moment } from '../core'
import type { Trade, TradeContract, TradeLoad } from './records'
import { isAgreed, isByTonne, isInForce, isLive, isUnderWay, loadsOf, pricingsOf, pureWeight, tonnes, undelivered } from './find'
import { chooseBy } from './deadlines'
import { cents } from './reckoning'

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

/** Whether some loads can be settled without taking the grain for which something was bought. */
export const leavesEnough = (trade: Trade, contract: TradeContract, loads: TradeLoad[]) =>
  contract.kind !== 1 || add(0, ...loads.map(unshared)) <= uncovered(trade, contract)

/** A load under a summer futures contract has its price once all of its tonnes have one. */
function fixPrice(trade: Trade, contract: TradeContract, load: TradeLoad): void {
  const parts = load.shares!.map(({ number, tonnes }) => ({ tonnes, pricing: pricingsOf(trade, contract).find((one) => one.pricingNumber === number)! }))
  const worth = parts.map(({ tonnes, pricing }) => mul(tonnes, add(pricing.pricingPrice, contract.price)))
  // It is listed, and settled, with the pricing that completed it.
  const { pricing } = parts.at(-1)!
  pricing.codes.push(load.code)
  const price = div(cents(div(add(...worth), pureWeight(load))), 1000)
  Object.assign(load, { price, pricingNumber: pricing.pricingNumber, pricedAt: moment(), state: 'ready' })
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
export function closeWhenDone(trade: Trade, contract: TradeContract | undefined): void {
  if (!contract || !isInForce(contract) || undelivered(trade, contract)) return
  const isOpen =
    loadsOf(trade, contract).some(({ state }) => state !== 'settled') ||
    contract.covers.some(isLive) ||
    pricingsOf(trade, contract).some(({ status }) => status === 1) ||
    trade.returns.bookings.some((booking) => isUnderWay(booking) && booking.grainSaleBookDo.contractNo === contract.number)
  if (!isOpen) Object.assign(contract, { status: '10', delay: undefined })
}

/** What time and new grain bring about, whoever has brought it: whoever asks for the trade finds it up to date. */
export function catchUp(trade: Trade): void {
  for (const contract of trade.contracts) if (isInForce(contract)) shareOut(trade, contract)
  // Who doesn't choose in time gets the listed price of the day.
  const now = moment()
  for (const load of trade.loads) {
    if (load.method !== 0 || chooseBy(load) > now) continue
    Object.assign(load, { method: 1, price: load.listPrice, pricedAt: now, state: 'ready' })
  }
}
