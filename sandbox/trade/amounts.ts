// What a load brings.
import { add, div, mul, sub } from '@/utils/decimal'
import type { SettlementMethod, Share, Trade, TradeAddOn, TradeLoad, TradePricing } from './records'
import { findContract, findAddOn, isPriced, findLoads, findPricing, pureWeight } from './find'

export const roundToCents = (amount: number) => Math.round(Number((amount * 100).toPrecision(14))) / 100

/** Yuan for fixing a price later, for each tonne. */
const serviceFees: Partial<Record<SettlementMethod, number>> = { 2: 5, 3: 8, 5: 8 }

export const ADVANCE_SHARE = 0.8

/** What may be paid before the price is fixed. A penalty goes off it. */
export const advanceAmount = (load: TradeLoad) =>
  roundToCents(sub(mul(pureWeight(load), 1000, load.listPrice, ADVANCE_SHARE), load.penalty))

/** Why nothing can be paid before on a load; nothing when it can. */
export const advanceObjection = ({ advanceNo, state }: TradeLoad): string =>
  advanceNo ? '所选粮食已申请预付款' : state === 'open' ? '' : '所选粮食已经定价，请直接结算'

export const addOnCost = ({ deliveryPrice = 0, quantity }: TradeAddOn) => roundToCents(mul(deliveryPrice, quantity))

/** Yuan that an add-on has brought: its gain less its cost, and what it took over. What a subsidy pays of the cost is a sum of its own. */
export const addOnIncome = ({ settlementPrice = 0, carriedIncome, quantity }: TradeAddOn) =>
  add(mul(settlementPrice, quantity), carriedIncome)

const isRealized = ({ status, isRenewed }: TradeAddOn) => Number(status) === 6 && !isRenewed

/** The add-ons that were priced for a load, each with its tonnes of it. */
function pricedFor(trade: Trade, load: TradeLoad): { cover: TradeAddOn; tonnes: number }[] {
  const contract = findContract(trade, load.contractNumber ?? load.orderNumber)
  const whole = (contract?.addOns ?? [])
    .filter(({ loadCodes }) => loadCodes.includes(load.code))
    .map((cover) => ({ cover, tonnes: pureWeight(load) }))
  const parts = (load.shares ?? []).flatMap(({ number, tonnes }) => {
    const cover = findAddOn(trade, number) ?? findAddOn(trade, findPricing(trade, number)?.associatedDeliveryNumber)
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
    return roundToCents(sub(mul(unitPrice, 1000), findContract(trade, load.contractNumber ?? load.orderNumber)?.price))
  return (load.method === 6 && pricedFor(trade, load)[0]?.cover.pricing) || mul(unitPrice, 1000)
}

export function calculateAmounts(trade: Trade, load: TradeLoad) {
  const weight = pureWeight(load)
  const unitPrice = load.price ?? load.listPrice
  const share = (sum: (cover: TradeAddOn) => number) =>
    add(0, ...pricedFor(trade, load).map(({ cover, tonnes }) => div(mul(sum(cover), tonnes), cover.quantity)))
  const brought = share(addOnIncome)
  const subsidy = roundToCents(share(({ orderScoreDeduction = 0 }) => orderScoreDeduction))
  // Prices are told to the cent for each tonne; the amount has all of it.
  const income = roundToCents(div(brought, weight))
  const final = div(roundToCents(add(mul(unitPrice, 1000), income)), 1000)
  const amount = roundToCents(add(mul(weight, 1000, unitPrice), brought))
  const fee = roundToCents(mul(weight, serviceFees[load.method] ?? 0))
  const advance = isPaidBefore(trade, load) ? advanceAmount(load) : 0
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
  const pricing = findPricing(trade, number)
  const cover = findAddOn(trade, pricing?.associatedDeliveryNumber)
  const price = add(pricing?.pricingPrice, findContract(trade, orderNumber)?.price, cover && div(addOnIncome(cover), cover.quantity))
  return mul(tonnes, price)
}

/** What a pricing has brought. Of a load that it shares with others it has its part: together they are the load's amount. */
export function pricingAmount(trade: Trade, { pricingNumber, loadCodes }: TradePricing): number {
  const parts = findLoads(trade, loadCodes)
    .filter(isPriced)
    .map((load) => {
      const { amount } = calculateAmounts(trade, load)
      const { shares = [] } = load
      const place = shares.findIndex(({ number }) => number === pricingNumber)
      const before = (end: number) =>
        end < shares.length ? roundToCents(add(0, ...shares.slice(0, end).map((share) => worthOf(trade, load, share)))) : amount
      return place < 0 ? amount : sub(before(place + 1), before(place))
    })
  return add(0, ...parts)
}
