// More time for what was bought already: the new add-on takes the place of the earlier one, for the same grain.
import { add, div, mul, sub } from '@/utils/decimal'
import { moment, newId } from '../core'
import type { Trade, TradeContract, TradeCover, TradeLoad } from './records'
import { isPriceable, loadsOf, pick, tonnes } from './find'
import { coverGain, marketPrice } from './market'
import { broughtBy, cents } from './reckoning'
import { cover, nextNumber, note } from './making'

/** Each can be prolonged once, unless the seller has given that up. */
export const renewable = ({ kind, covers, renewalWaived }: TradeContract): TradeCover[] =>
  !renewalWaived && (kind === 1 || kind === 7) ? covers.filter((one) => isPriceable(one) && one.carried === undefined) : []

export function renewableLoads(trade: Trade, contract: TradeContract): TradeLoad[] {
  const codes = renewable(contract).flatMap((one) => one.codes)
  return loadsOf(trade, contract).filter(({ code, state }) => state === 'open' && codes.includes(code))
}

/** A part of an add-on becomes a record of its own, with its share of the subsidy. */
function split(contract: TradeContract, whole: TradeCover, quantity: number, codes: string[]): TradeCover {
  const used = whole.orderScoreDeduction
  const share = used === undefined ? undefined : cents(div(mul(used, quantity), whole.quantity))
  const part: TradeCover = {
    ...whole,
    id: newId(),
    deliveryId: newId(),
    contractNumber: nextNumber(whole.contractNumber.replace(/\d+$/, '')),
    quantity,
    codes,
    orderScoreDeduction: share,
    orderFuturesTrovellRecordSubscribeDetailDTOList: [...(whole.orderFuturesTrovellRecordSubscribeDetailDTOList ?? [])],
    orderFuturesTrovellRecordBargainingDetailDTOList: [...(whole.orderFuturesTrovellRecordBargainingDetailDTOList ?? [])],
  }
  Object.assign(whole, {
    quantity: sub(whole.quantity, quantity),
    codes: whole.codes.filter((code) => !codes.includes(code)),
    ...(used !== undefined && { orderScoreDeduction: sub(used, share) }),
  })
  contract.covers.push(part)
  return part
}

/** What ends gets the price of the market, and what that brings goes on with the new one, in yuan. */
function end(old: TradeCover): number {
  const pricing = marketPrice(old.contractCode)
  Object.assign(old, { status: 6, pricing, pricingMethod: 2, pricingTime: moment(), settlementPrice: coverGain(old, pricing), renewed: true })
  note(old, 4)
  return cents(add(broughtBy(old), old.orderScoreDeduction))
}

/** Prolongs the time for some loads, or for some tonnes, and gives the new add-on. */
export function renew(trade: Trade, contract: TradeContract, bought: Partial<TradeCover>, what: string[] | number): TradeCover {
  const codes = Array.isArray(what) ? what : []
  const quantity = Array.isArray(what) ? tonnes(pick(trade, what)) : what
  let rest = quantity
  let carried = 0
  for (const old of renewable(contract).sort((one, other) => (one.deadline < other.deadline ? -1 : 1))) {
    const own = old.codes.filter((code) => codes.includes(code))
    const part = codes.length ? tonnes(pick(trade, own)) : Math.min(rest, old.quantity)
    if (part <= 0) continue
    carried = add(carried, end(part < old.quantity ? split(contract, old, part, own) : old))
    rest = sub(rest, part)
  }
  return cover(trade, contract, { ...bought, codes, quantity, carried })
}
