// More time for what was bought already: once the new add-on is signed, it takes the place of the earlier one, for the same grain.
import { add, div, mul, sub } from '@/utils/decimal'
import { moment, newId } from '../core'
import type { Trade, TradeContract, TradeCover, TradeLoad } from './records'
import { isPriceable, isRenewalToSign, loadsOf, pick, tonnes } from './find'
import { coverGain, marketPrice } from './market'
import { broughtBy, cents } from './reckoning'
import { cover, coverLoads, nextNumber, note } from './making'

/** Each can be prolonged once, unless the seller has given that up. */
export const renewable = ({ kind, covers, renewalWaived }: TradeContract): TradeCover[] =>
  !renewalWaived && (kind === 1 || kind === 7)
    ? covers.filter((one) => isPriceable(one) && one.carried === undefined && !renewalsOf(covers, one).length)
    : []

/** Renewals that wait for the signature and then end an add-on. */
const renewalsOf = (covers: TradeCover[], { contractNumber }: TradeCover) =>
  covers.filter((one) => isRenewalToSign(one) && one.replaces!.includes(contractNumber))

/** Who has an add-on priced needs no more time for it. */
export function dropRenewals({ covers }: TradeContract, priced: TradeCover): void {
  for (const renewal of renewalsOf(covers, priced)) renewal.status = 8
}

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
  Object.assign(old, {
    status: 6,
    pricing,
    pricingMethod: 2,
    pricingTime: moment(),
    settlementPrice: coverGain(old, pricing),
    renewed: true,
  })
  note(old, 4)
  return cents(add(broughtBy(old), old.orderScoreDeduction))
}

/** A signed renewal ends what it replaces, and takes over its loads and what it has brought. */
export function takeOver(trade: Trade, { covers }: TradeContract, renewal: TradeCover): void {
  if (!renewal.replaces) return
  renewal.carried = add(0, ...covers.filter(({ contractNumber }) => renewal.replaces!.includes(contractNumber)).map(end))
  coverLoads(trade, renewal)
}

/** More time for some loads, or for some tonnes: gives the new add-on, which is to be signed. */
export function renew(trade: Trade, contract: TradeContract, bought: Partial<TradeCover>, what: string[] | number): TradeCover {
  const codes = Array.isArray(what) ? what : []
  const quantity = Array.isArray(what) ? tonnes(pick(trade, what)) : what
  const replaces: string[] = []
  let rest = quantity
  for (const old of renewable(contract).sort((one, other) => (one.deadline < other.deadline ? -1 : 1))) {
    const own = old.codes.filter((code) => codes.includes(code))
    const part = codes.length ? tonnes(pick(trade, own)) : Math.min(rest, old.quantity)
    if (part <= 0) continue
    const ending = part < old.quantity ? split(contract, old, part, own) : old
    if (ending !== old) coverLoads(trade, ending)
    replaces.push(ending.contractNumber)
    rest = sub(rest, part)
  }
  return cover(trade, contract, { ...bought, codes, quantity, replaces })
}
