// Renewals (续期) of price add-ons: a new add-on with a later deadline replaces the old one once it is signed.
import { add, div, mul, sub } from '@/utils/decimal'
import { getTimestamp, createId } from '../core'
import type { SalesData, SalesContract, ContractAddOn, DeliveredLoad } from './records'
import { isPriceableAddOn, isRenewalToSign, listContractLoads, findLoads, sumTonnes } from './find'
import { calculateAddOnGain, getFuturesPrice } from './market'
import { calculateAddOnIncome, roundToCents } from './amounts'
import { createAddOn, linkLoadsToAddOn, createNumber, recordAddOnOperation } from './createRecords'

/** The price add-ons that can be renewed. Each one can be renewed once, unless the seller gave up renewals for the contract. */
export const listRenewableAddOns = ({ kind, addOns, hasWaivedRenewal }: SalesContract): ContractAddOn[] =>
  !hasWaivedRenewal && (kind === 1 || kind === 7)
    ? addOns.filter((addOn) => isPriceableAddOn(addOn) && addOn.previousAddOnIncome === undefined && !findRenewals(addOns, addOn).length)
    : []

/** The unsigned renewals that would replace this add-on. */
const findRenewals = (addOns: ContractAddOn[], { contractNumber }: ContractAddOn) =>
  addOns.filter((addOn) => isRenewalToSign(addOn) && addOn.replaces!.includes(contractNumber))

/** Cancels the unsigned renewals of an add-on whose price is now fixed, because it needs no later deadline. */
export function cancelRenewals({ addOns }: SalesContract, pricedAddOn: ContractAddOn): void {
  for (const renewal of findRenewals(addOns, pricedAddOn)) renewal.status = 8
}

export function listRenewableLoads(salesData: SalesData, contract: SalesContract): DeliveredLoad[] {
  const codes = listRenewableAddOns(contract).flatMap((addOn) => addOn.loadCodes)
  return listContractLoads(salesData, contract).filter(({ code, state }) => state === 'open' && codes.includes(code))
}

/** Splits an add-on: moves some of its tonnes to a new add-on, with their share of the subsidy. */
function splitAddOn(contract: SalesContract, originalAddOn: ContractAddOn, quantity: number, loadCodes: string[]): ContractAddOn {
  const subsidy = originalAddOn.orderScoreDeduction
  const subsidyShare = subsidy === undefined ? undefined : roundToCents(div(mul(subsidy, quantity), originalAddOn.quantity))
  const newAddOn: ContractAddOn = {
    ...originalAddOn,
    id: createId(),
    deliveryId: createId(),
    contractNumber: createNumber(originalAddOn.contractNumber.replace(/\d+$/, '')),
    quantity,
    loadCodes,
    orderScoreDeduction: subsidyShare,
    orderFuturesTrovellRecordSubscribeDetailDTOList: [...(originalAddOn.orderFuturesTrovellRecordSubscribeDetailDTOList ?? [])],
    orderFuturesTrovellRecordBargainingDetailDTOList: [...(originalAddOn.orderFuturesTrovellRecordBargainingDetailDTOList ?? [])],
  }
  Object.assign(originalAddOn, {
    quantity: sub(originalAddOn.quantity, quantity),
    loadCodes: originalAddOn.loadCodes.filter((code) => !loadCodes.includes(code)),
    ...(subsidy !== undefined && { orderScoreDeduction: sub(subsidy, subsidyShare) }),
  })
  contract.addOns.push(newAddOn)
  return newAddOn
}

/** Ends a replaced add-on at the market price. Returns its income in yuan, which its renewal takes over. */
function endAddOn(addOn: ContractAddOn): number {
  const futuresPrice = getFuturesPrice(addOn.contractCode)
  Object.assign(addOn, {
    status: 6,
    pricing: futuresPrice,
    pricingMethod: 2,
    pricingTime: getTimestamp(),
    settlementPrice: calculateAddOnGain(addOn, futuresPrice),
    isRenewed: true,
  })
  recordAddOnOperation(addOn, 4)
  return roundToCents(add(calculateAddOnIncome(addOn), addOn.orderScoreDeduction))
}

/** Applies a signed renewal: ends the add-ons that it replaces, and takes over their loads and income. */
export function applyRenewal(salesData: SalesData, { addOns }: SalesContract, renewal: ContractAddOn): void {
  if (!renewal.replaces) return
  renewal.previousAddOnIncome = add(0, ...addOns.filter(({ contractNumber }) => renewal.replaces!.includes(contractNumber)).map(endAddOn))
  linkLoadsToAddOn(salesData, renewal)
}

/** Creates an unsigned renewal of the add-ons that cover these loads, or this number of tonnes. */
export function createRenewal(
  salesData: SalesData,
  contract: SalesContract,
  fields: Partial<ContractAddOn>,
  loadCodesOrTonnes: string[] | number,
): ContractAddOn {
  const codes = Array.isArray(loadCodesOrTonnes) ? loadCodesOrTonnes : []
  const quantity = Array.isArray(loadCodesOrTonnes) ? sumTonnes(findLoads(salesData, loadCodesOrTonnes)) : loadCodesOrTonnes
  const replaces: string[] = []
  let remainingTonnes = quantity
  for (const addOn of listRenewableAddOns(contract).sort((first, second) => (first.deadline < second.deadline ? -1 : 1))) {
    const addOnLoadCodes = addOn.loadCodes.filter((code) => codes.includes(code))
    const renewedTonnes = codes.length ? sumTonnes(findLoads(salesData, addOnLoadCodes)) : Math.min(remainingTonnes, addOn.quantity)
    if (renewedTonnes <= 0) continue
    const endingAddOn = renewedTonnes < addOn.quantity ? splitAddOn(contract, addOn, renewedTonnes, addOnLoadCodes) : addOn
    if (endingAddOn !== addOn) linkLoadsToAddOn(salesData, endingAddOn)
    replaces.push(endingAddOn.contractNumber)
    remainingTonnes = sub(remainingTonnes, renewedTonnes)
  }
  return createAddOn(salesData, contract, { ...fields, loadCodes: codes, quantity, replaces })
}
