// What a load brings.
import { add, div, mul, sub } from '@/utils/decimal'
import type { Method, Share, Trade, TradeCover, TradeLoad, TradePricing } from './records'
import { contractOf, coverOf, isPriced, pick, pricingOf, pureWeight } from './find'

export const cents = (amount: number) => Math.round(Number((amount * 100).toPrecision(14))) / 100

/** Yuan for fixing a price later, for each tonne. */
const serviceFees: Partial<Record<Method, number>> = { 2: 5, 3: 8, 5: 8 }

export const ADVANCE_SHARE = 0.8

/** What may be paid before the price is fixed. A penalty goes off it. */
export const advanceOn = (load: TradeLoad) => cents(sub(mul(pureWeight(load), 1000, load.listPrice, ADVANCE_SHARE), load.penalty))

/** Why nothing can be paid before on a load; nothing when it can. */
export const advanceObjection = ({ advanceNo, state }: TradeLoad): string =>
  advanceNo ? '所选粮食已申请预付款' : state === 'open' ? '' : '所选粮食已经定价，请直接结算'

export const costOf = ({ deliveryPrice = 0, quantity }: TradeCover) => cents(mul(deliveryPrice, quantity))

/** Yuan that an add-on has brought: its gain less its cost, and what it took over. What a subsidy pays of the cost is a sum of its own. */
export const broughtBy = ({ settlementPrice = 0, carried, quantity }: TradeCover) => add(mul(settlementPrice, quantity), carried)

const isRealized = ({ status, renewed }: TradeCover) => Number(status) === 6 && !renewed

/** The add-ons that were priced for a load, each with its tonnes of it. */
function pricedFor(trade: Trade, load: TradeLoad): { cover: TradeCover; tonnes: number }[] {
  const contract = contractOf(trade, load.contractNumber ?? load.orderNumber)
  const whole = (contract?.covers ?? [])
    .filter(({ codes }) => codes.includes(load.code))
    .map((cover) => ({ cover, tonnes: pureWeight(load) }))
  const parts = (load.shares ?? []).flatMap(({ number, tonnes }) => {
    const cover = coverOf(trade, number) ?? coverOf(trade, pricingOf(trade, number)?.associatedDeliveryNumber)
    return cover ? [{ cover, tonnes }] : []
  })
  return [...whole, ...parts].filter(({ cover }) => isRealized(cover))
}

/** Money that has gone to the seller already, or is on its way. */
const isPaidBefore = (trade: Trade, { advanceNo }: TradeLoad) =>
  !!advanceNo && trade.advances.some((advance) => advance.advanceNo === advanceNo && advance.status > 1)

/** The price that was fixed, in yuan per tonne: on the exchange it is another one than the contract makes of it. */
function fixedPrice(trade: Trade, load: TradeLoad, unitPrice: number): number {
  if (load.method === 3 || load.method === 5)
    return cents(sub(mul(unitPrice, 1000), contractOf(trade, load.contractNumber ?? load.orderNumber)?.price))
  return (load.method === 6 && pricedFor(trade, load)[0]?.cover.pricing) || mul(unitPrice, 1000)
}

export function reckon(trade: Trade, load: TradeLoad) {
  const weight = pureWeight(load)
  const unitPrice = load.price ?? load.listPrice
  const share = (sum: (cover: TradeCover) => number) =>
    add(0, ...pricedFor(trade, load).map(({ cover, tonnes }) => div(mul(sum(cover), tonnes), cover.quantity)))
  const brought = share(broughtBy)
  const subsidy = cents(share(({ orderScoreDeduction = 0 }) => orderScoreDeduction))
  // Prices are told to the cent for each tonne; the amount has all of it.
  const income = cents(div(brought, weight))
  const final = div(cents(add(mul(unitPrice, 1000), income)), 1000)
  const amount = cents(add(mul(weight, 1000, unitPrice), brought))
  const fee = cents(mul(weight, serviceFees[load.method] ?? 0))
  const advance = isPaidBefore(trade, load) ? advanceOn(load) : 0
  const { penalty = 0, reward = 0 } = load
  const whole = sub(add(amount, reward, subsidy), fee, penalty)
  return {
    unitPrice,
    fixed: fixedPrice(trade, load, unitPrice),
    final,
    income,
    brought,
    amount,
    fee,
    advance,
    penalty,
    reward,
    subsidy,
    whole,
    due: sub(whole, advance),
  }
}

/** Yuan that some tonnes of a load have brought by the pricing that is for them. */
function worthOf(trade: Trade, { orderNumber }: TradeLoad, { number, tonnes }: Share): number {
  const pricing = pricingOf(trade, number)
  const cover = coverOf(trade, pricing?.associatedDeliveryNumber)
  const price = add(pricing?.pricingPrice, contractOf(trade, orderNumber)?.price, cover && div(broughtBy(cover), cover.quantity))
  return mul(tonnes, price)
}

/** What a pricing has brought. Of a load that it shares with others it has its part: together they are the load's amount. */
export function amountBy(trade: Trade, { pricingNumber, codes }: TradePricing): number {
  const parts = pick(trade, codes)
    .filter(isPriced)
    .map((load) => {
      const { amount } = reckon(trade, load)
      const { shares = [] } = load
      const place = shares.findIndex(({ number }) => number === pricingNumber)
      const before = (end: number) =>
        end < shares.length ? cents(add(0, ...shares.slice(0, end).map((share) => worthOf(trade, load, share)))) : amount
      return place < 0 ? amount : sub(before(place + 1), before(place))
    })
  return add(0, ...parts)
}
