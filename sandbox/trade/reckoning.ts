// What a load brings.
import { add, div, mul, sub } from '../../src/utils/decimal'
import type { Method, Trade, TradeLoad } from './records'
import { contractOf, pureWeight } from './find'

export const cents = (amount: number) => Math.round(Number((amount * 100).toPrecision(14))) / 100

/** Yuan for fixing a price later, for each tonne. */
const serviceFees: Partial<Record<Method, number>> = { 2: 5, 3: 8, 5: 8 }

export const ADVANCE_SHARE = 0.8

/** What may be paid before the price is fixed. */
export const advanceOn = (load: TradeLoad) => cents(mul(pureWeight(load), 1000, load.listPrice, ADVANCE_SHARE))

export function reckon(trade: Trade, load: TradeLoad) {
  const cover = trade.contracts.flatMap(({ covers }) => covers).find(({ contractNumber }) => contractNumber === load.coverNumber)
  const unitPrice = load.price ?? load.listPrice
  const protection = Number(cover?.settlementPrice ?? 0)
  // The right to a listed price of a later day costs something.
  const cost = (load.method === 7 && contractOf(trade, load.contractNumber)?.covers[0]?.deliveryPrice) || 0
  const final = sub(add(unitPrice, div(protection, 1000)), div(cost, 1000))
  const amount = cents(mul(pureWeight(load), 1000, final))
  const fee = cents(mul(pureWeight(load), serviceFees[load.method] ?? 0))
  const advance = load.advanceNo ? advanceOn(load) : 0
  const { penalty = 0, reward = 0 } = load
  return { unitPrice, final, protection, cost, amount, fee, advance, penalty, reward, due: sub(add(amount, reward), fee, advance, penalty) }
}
