// More time for what was bought already: once the new add-on is signed, it takes the place of the earlier one, for the same grain.
import { add, div, mul, sub } from '@/utils/decimal'
import { timestamp, newId } from '../core'
import type { Trade, TradeContract, TradeAddOn, TradeLoad } from './records'
import { isPriceableAddOn, isRenewalToSign, contractLoads, findLoads, totalTonnes } from './find'
import { addOnGain, futuresPrice } from './market'
import { addOnIncome, roundToCents } from './amounts'
import { createAddOn, linkLoadsToAddOn, nextNumber, recordAddOnOperation } from './createRecords'

/** Each can be prolonged once, unless the seller has given that up. */
export const renewableAddOns = ({ kind, addOns, renewalWaived }: TradeContract): TradeAddOn[] =>
  !renewalWaived && (kind === 1 || kind === 7)
    ? addOns.filter((one) => isPriceableAddOn(one) && one.carriedIncome === undefined && !renewalsOf(addOns, one).length)
    : []

/** Renewals that wait for the signature and then end an add-on. */
const renewalsOf = (covers: TradeAddOn[], { contractNumber }: TradeAddOn) =>
  covers.filter((one) => isRenewalToSign(one) && one.replaces!.includes(contractNumber))

/** Who has an add-on priced needs no more time for it. */
export function cancelRenewals({ addOns }: TradeContract, priced: TradeAddOn): void {
  for (const renewal of renewalsOf(addOns, priced)) renewal.status = 8
}

export function renewableLoads(trade: Trade, contract: TradeContract): TradeLoad[] {
  const codes = renewableAddOns(contract).flatMap((one) => one.loadCodes)
  return contractLoads(trade, contract).filter(({ code, state }) => state === 'open' && codes.includes(code))
}

/** A part of an add-on becomes a record of its own, with its share of the subsidy. */
function split(contract: TradeContract, whole: TradeAddOn, quantity: number, codes: string[]): TradeAddOn {
  const used = whole.orderScoreDeduction
  const share = used === undefined ? undefined : roundToCents(div(mul(used, quantity), whole.quantity))
  const part: TradeAddOn = {
    ...whole,
    id: newId(),
    deliveryId: newId(),
    contractNumber: nextNumber(whole.contractNumber.replace(/\d+$/, '')),
    quantity,
    loadCodes: codes,
    orderScoreDeduction: share,
    orderFuturesTrovellRecordSubscribeDetailDTOList: [...(whole.orderFuturesTrovellRecordSubscribeDetailDTOList ?? [])],
    orderFuturesTrovellRecordBargainingDetailDTOList: [...(whole.orderFuturesTrovellRecordBargainingDetailDTOList ?? [])],
  }
  Object.assign(whole, {
    quantity: sub(whole.quantity, quantity),
    loadCodes: whole.loadCodes.filter((code) => !codes.includes(code)),
    ...(used !== undefined && { orderScoreDeduction: sub(used, share) }),
  })
  contract.addOns.push(part)
  return part
}

/** What ends gets the price of the market, and what that brings goes on with the new one, in yuan. */
function end(old: TradeAddOn): number {
  const pricing = futuresPrice(old.contractCode)
  Object.assign(old, {
    status: 6,
    pricing,
    pricingMethod: 2,
    pricingTime: timestamp(),
    settlementPrice: addOnGain(old, pricing),
    isRenewed: true,
  })
  recordAddOnOperation(old, 4)
  return roundToCents(add(addOnIncome(old), old.orderScoreDeduction))
}

/** A signed renewal ends what it replaces, and takes over its loads and what it has brought. */
export function applyRenewal(trade: Trade, { addOns }: TradeContract, renewal: TradeAddOn): void {
  if (!renewal.replaces) return
  renewal.carriedIncome = add(0, ...addOns.filter(({ contractNumber }) => renewal.replaces!.includes(contractNumber)).map(end))
  linkLoadsToAddOn(trade, renewal)
}

/** More time for some loads, or for some tonnes: gives the new add-on, which is to be signed. */
export function createRenewal(trade: Trade, contract: TradeContract, bought: Partial<TradeAddOn>, what: string[] | number): TradeAddOn {
  const codes = Array.isArray(what) ? what : []
  const quantity = Array.isArray(what) ? totalTonnes(findLoads(trade, what)) : what
  const replaces: string[] = []
  let rest = quantity
  for (const old of renewableAddOns(contract).sort((one, other) => (one.deadline < other.deadline ? -1 : 1))) {
    const own = old.loadCodes.filter((code) => codes.includes(code))
    const part = codes.length ? totalTonnes(findLoads(trade, own)) : Math.min(rest, old.quantity)
    if (part <= 0) continue
    const ending = part < old.quantity ? split(contract, old, part, own) : old
    if (ending !== old) linkLoadsToAddOn(trade, ending)
    replaces.push(ending.contractNumber)
    rest = sub(rest, part)
  }
  return createAddOn(trade, contract, { ...bought, loadCodes: codes, quantity, replaces })
}
