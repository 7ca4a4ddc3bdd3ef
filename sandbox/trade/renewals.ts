// Renewals (续期) give an add-on a later deadline: a new add-on for the same grain replaces the old one once it is signed.
import { add, div, mul, sub } from '@/utils/decimal'
import { timestamp, newId } from '../core'
import type { Trade, TradeContract, TradeAddOn, TradeLoad } from './records'
import { isPriceableAddOn, isRenewalToSign, contractLoads, findLoads, totalTonnes } from './find'
import { addOnGain, futuresPrice } from './market'
import { addOnIncome, roundToCents } from './amounts'
import { createAddOn, linkLoadsToAddOn, nextNumber, recordAddOnOperation } from './createRecords'

/** The add-ons that can be renewed. Each can be renewed once, unless the seller gave up renewals for the contract. */
export const renewableAddOns = ({ kind, addOns, renewalWaived }: TradeContract): TradeAddOn[] =>
  !renewalWaived && (kind === 1 || kind === 7)
    ? addOns.filter((addOn) => isPriceableAddOn(addOn) && addOn.carriedIncome === undefined && !findRenewals(addOns, addOn).length)
    : []

/** Unsigned renewals that would replace an add-on. */
const findRenewals = (addOns: TradeAddOn[], { contractNumber }: TradeAddOn) =>
  addOns.filter((addOn) => isRenewalToSign(addOn) && addOn.replaces!.includes(contractNumber))

/** A priced add-on needs no later deadline, so its unsigned renewals are cancelled. */
export function cancelRenewals({ addOns }: TradeContract, pricedAddOn: TradeAddOn): void {
  for (const renewal of findRenewals(addOns, pricedAddOn)) renewal.status = 8
}

export function renewableLoads(trade: Trade, contract: TradeContract): TradeLoad[] {
  const codes = renewableAddOns(contract).flatMap((addOn) => addOn.loadCodes)
  return contractLoads(trade, contract).filter(({ code, state }) => state === 'open' && codes.includes(code))
}

/** Moves some tonnes of an add-on to a new record, with their share of the subsidy. */
function splitAddOn(contract: TradeContract, originalAddOn: TradeAddOn, quantity: number, codes: string[]): TradeAddOn {
  const subsidy = originalAddOn.orderScoreDeduction
  const subsidyShare = subsidy === undefined ? undefined : roundToCents(div(mul(subsidy, quantity), originalAddOn.quantity))
  const newAddOn: TradeAddOn = {
    ...originalAddOn,
    id: newId(),
    deliveryId: newId(),
    contractNumber: nextNumber(originalAddOn.contractNumber.replace(/\d+$/, '')),
    quantity,
    loadCodes: codes,
    orderScoreDeduction: subsidyShare,
    orderFuturesTrovellRecordSubscribeDetailDTOList: [...(originalAddOn.orderFuturesTrovellRecordSubscribeDetailDTOList ?? [])],
    orderFuturesTrovellRecordBargainingDetailDTOList: [...(originalAddOn.orderFuturesTrovellRecordBargainingDetailDTOList ?? [])],
  }
  Object.assign(originalAddOn, {
    quantity: sub(originalAddOn.quantity, quantity),
    loadCodes: originalAddOn.loadCodes.filter((code) => !codes.includes(code)),
    ...(subsidy !== undefined && { orderScoreDeduction: sub(subsidy, subsidyShare) }),
  })
  contract.addOns.push(newAddOn)
  return newAddOn
}

/** Ends a replaced add-on at the market price. Returns its income in yuan, which the renewal takes over. */
function endAddOn(addOn: TradeAddOn): number {
  const pricing = futuresPrice(addOn.contractCode)
  Object.assign(addOn, {
    status: 6,
    pricing,
    pricingMethod: 2,
    pricingTime: timestamp(),
    settlementPrice: addOnGain(addOn, pricing),
    isRenewed: true,
  })
  recordAddOnOperation(addOn, 4)
  return roundToCents(add(addOnIncome(addOn), addOn.orderScoreDeduction))
}

/** Applies a signed renewal: ends the add-ons that it replaces, and takes over their loads and income. */
export function applyRenewal(trade: Trade, { addOns }: TradeContract, renewal: TradeAddOn): void {
  if (!renewal.replaces) return
  renewal.carriedIncome = add(0, ...addOns.filter(({ contractNumber }) => renewal.replaces!.includes(contractNumber)).map(endAddOn))
  linkLoadsToAddOn(trade, renewal)
}

/** Creates an unsigned renewal for the add-ons of some loads, or for some tonnes. */
export function createRenewal(
  trade: Trade,
  contract: TradeContract,
  fields: Partial<TradeAddOn>,
  loadCodesOrTonnes: string[] | number,
): TradeAddOn {
  const codes = Array.isArray(loadCodesOrTonnes) ? loadCodesOrTonnes : []
  const quantity = Array.isArray(loadCodesOrTonnes) ? totalTonnes(findLoads(trade, loadCodesOrTonnes)) : loadCodesOrTonnes
  const replaces: string[] = []
  let remainingTonnes = quantity
  for (const addOn of renewableAddOns(contract).sort((first, second) => (first.deadline < second.deadline ? -1 : 1))) {
    const addOnLoadCodes = addOn.loadCodes.filter((code) => codes.includes(code))
    const renewedTonnes = codes.length ? totalTonnes(findLoads(trade, addOnLoadCodes)) : Math.min(remainingTonnes, addOn.quantity)
    if (renewedTonnes <= 0) continue
    const endingAddOn = renewedTonnes < addOn.quantity ? splitAddOn(contract, addOn, renewedTonnes, addOnLoadCodes) : addOn
    if (endingAddOn !== addOn) linkLoadsToAddOn(trade, endingAddOn)
    replaces.push(endingAddOn.contractNumber)
    remainingTonnes = sub(remainingTonnes, renewedTonnes)
  }
  return createAddOn(trade, contract, { ...fields, loadCodes: codes, quantity, replaces })
}
