// Pricings (点价): the seller orders a price, can change or revoke it, and the market executes it after a while.
import type { PricingRequest } from '@/api/futures'
import { add } from '@/utils/decimal'
import { getTimestamp, ok, refuse } from '../core'
import type { ApiRequest, User } from '../core'
import type { SalesData, SalesContract, ContractAddOn, DeliveredLoad, LoadPricing } from './records'
import {
  findContract,
  findAddOnContract,
  findAddOn,
  isInForce,
  isPriceableAddOn,
  canFixPrice,
  listContractLoads,
  refuseUnknownRecord,
  findLoads,
  findAllLoads,
  findPricing,
  sumTonnes,
} from './find'
import { listFuturesCodesFor, getListedPrice, getPriceError } from './market'
import { recordAddOnOperation, recordPricingOperation, createPricing } from './createRecords'
import { executePricing, findPricedAddOns, schedulePricing, fixListedPrice, calculateTonnesLeftToPrice } from './progress'
import { cancelRenewals } from './renewals'
import { getSalesData } from './salesData'

/**
 * An order that passed the checks, with its references resolved to records. For kinds 5 and 7 the
 * price applies to the listed loads. For kinds 1 and 9 it applies to a number of tonnes, and loads
 * stays empty.
 */
interface PricingInput {
  contract: SalesContract
  addOn?: ContractAddOn
  loads: DeliveredLoad[]
  quantity: number
  targetPrice: number
}

/** Finds the records that a request to fix a price refers to. Returns undefined if the price can't be fixed. */
function parsePricingOrder(salesData: SalesData, order: PricingRequest): PricingInput | undefined {
  const addOn = findAddOn(salesData, order.associatedDeliveryNumber)
  // An order may name just the add-on, whose contract is then looked up.
  const contract = findContract(salesData, order.associatedContractNumber) ?? (addOn && findAddOnContract(salesData, addOn))
  const targetPrice = Number(order.pricingPrice)
  // The negated comparison also rejects NaN, which Number returns for a missing or unreadable
  // price. A test for targetPrice <= 0 would let NaN through.
  if (!contract || !isInForce(contract) || !(targetPrice > 0)) return undefined
  if (addOn && (!isPriceableAddOn(addOn) || addOn.associatedContractNumber !== contract.number)) return undefined
  if (contract.kind === 1 || contract.kind === 9) {
    // An add-on is priced as a whole, so its own quantity takes precedence over the requested one.
    const quantity = addOn?.quantity ?? Number(order.pricingQuantity)
    // Kind 1 needs an add-on, while kind 9 can also be priced by a plain quantity.
    return (addOn || contract.kind === 9) && quantity > 0 ? { contract, addOn, loads: [], quantity, targetPrice } : undefined
  }
  if (contract.kind !== 5 && !(contract.kind === 7 && addOn)) return undefined
  // An empty code list counts as none, and the order then covers the loads of the add-on.
  const codes = order.codeList?.length ? order.codeList : (addOn?.loadCodes ?? [])
  const loads = listContractLoads(salesData, contract).filter((load) => codes.includes(load.code) && canFixPrice(load))
  // All loads of one add-on must get their price together.
  const hasCompleteAddOns = findPricedAddOns(salesData, { loadCodes: codes }).every(
    (addOn) => isPriceableAddOn(addOn) && addOn.loadCodes.every((code) => codes.includes(code)),
  )
  // Comparing the lengths refuses the whole order if one code is unknown, belongs to another
  // contract or can't be priced now. With 3 codes and 2 matching loads the result is undefined,
  // not a pricing for 2 loads.
  return loads.length && loads.length === codes.length && hasCompleteAddOns
    ? { contract, addOn, loads, quantity: sumTonnes(loads), targetPrice }
    : undefined
}

/** The code of the futures contract that the price refers to. */
const getFuturesCode = (contract?: SalesContract, addOn?: ContractAddOn) =>
  addOn?.contractCode ?? contract?.futuresCode ?? listFuturesCodesFor(contract?.grain ?? '')[0]

/**
 * Creates the pending pricing and links its loads and add-ons to it. It makes no checks of its
 * own, so the input must come from parsePricingOrder and pass the batch checks in orderPricing.
 */
function placePricing(salesData: SalesData, user: User, { contract, addOn, loads, quantity, targetPrice }: PricingInput): LoadPricing {
  const pricing = createPricing(salesData, contract, {
    loadCodes: loads.map(({ code }) => code),
    pricingPrice: targetPrice,
    pricingQuantity: quantity,
    pricingTime: getTimestamp(),
    associatedDeliveryNumber: addOn?.contractNumber,
  })
  for (const load of loads) load.pricingNumber = pricing.pricingNumber
  for (const addOn of findPricedAddOns(salesData, pricing)) {
    cancelRenewals(contract, addOn)
    // The add-on holds a copy of the pricing's number, price and change count, which changePricing
    // and revokePricing must keep in step. The count restarts at 0 because revoking leaves the old
    // one on the add-on.
    Object.assign(addOn, { status: 5, pricingNumber: pricing.pricingNumber, pricing: targetPrice, modificationCount: 0 })
    recordAddOnOperation(addOn, 1)
  }
  schedulePricing(salesData, user, pricing)
  return pricing
}

/**
 * Checks the whole batch before placePricing changes the first record. A body without
 * summerFutureReq is treated as a batch of one.
 */
export function orderPricing(request: ApiRequest<PricingRequest>) {
  const salesData = getSalesData(request)
  const orders = (request.body.summerFutureReq?.length ? request.body.summerFutureReq : [request.body]).map((order) =>
    parsePricingOrder(salesData, order),
  )
  // Either all requested prices are ordered, or none.
  const validOrders = orders.filter((order) => order !== undefined)
  const addOns = validOrders.flatMap(({ addOn }) => addOn ?? [])
  // The Set detects two orders in the batch that name the same add-on. Each would pass alone,
  // because the add-on's status doesn't change until placePricing runs.
  if (validOrders.length < orders.length || new Set(addOns).size < addOns.length) return refuse('当前状态不可点价，请刷新后再试')
  const errorText = validOrders
    .map(({ contract, addOn, targetPrice }) => getPriceError(getFuturesCode(contract, addOn), targetPrice))
    .find((reason) => reason)
  if (errorText) return refuse(errorText)
  // Orders with an add-on are left out, because calculateTonnesLeftToPrice already subtracts the
  // tonnes of unpriced add-ons.
  const ordersWithoutAddOn = validOrders.filter(({ contract, addOn }) => contract.kind === 9 && !addOn)
  // Quantities for the same contract are added up first. With 100 tonnes left, two orders of 60
  // would each fit alone, but their sum of 120 is refused.
  const exceedsContract = ordersWithoutAddOn.some(
    ({ contract }) =>
      add(...ordersWithoutAddOn.filter((other) => other.contract === contract).map(({ quantity }) => quantity)) >
      calculateTonnesLeftToPrice(salesData, contract),
  )
  if (exceedsContract) return refuse('点价数量超过合同剩余可点价数量')
  return ok(validOrders.map((pricing) => placePricing(salesData, request.user, pricing)))
}

const isFixedByCompany = ({ valueType, needsConfirmation }: LoadPricing) => valueType === 1 || needsConfirmation

export function changePricing(request: ApiRequest<{ pricingNumber: string; pricingPrice: string | number }>) {
  const salesData = getSalesData(request)
  const pricing = findPricing(salesData, request.body.pricingNumber)
  if (!pricing) return refuseUnknownRecord()
  if (pricing.status !== 1 || isFixedByCompany(pricing)) return refuse('该点价已结束，不可修改')
  // A missing count means 0, so a change is possible at 0 and 1, and the third attempt is refused.
  if ((pricing.modificationCount ?? 0) >= 2) return refuse('点价最多修改两次')
  const targetPrice = Number(request.body.pricingPrice)
  const errorText = getPriceError(
    getFuturesCode(findContract(salesData, pricing.associatedContractNumber), findPricedAddOns(salesData, pricing)[0]),
    targetPrice,
  )
  if (errorText) return refuse(errorText)
  pricing.pricingPrice = targetPrice
  // The count must rise before schedulePricing remembers it. The timer of the earlier price then
  // finds a different count and does nothing: a price ordered at 0 s and changed at 40 s is
  // executed at 100 s, not at 60 s.
  pricing.modificationCount = (pricing.modificationCount ?? 0) + 1
  recordPricingOperation(pricing, 2)
  for (const addOn of findPricedAddOns(salesData, pricing)) {
    Object.assign(addOn, { pricing: targetPrice, modificationCount: pricing.modificationCount })
    recordAddOnOperation(addOn, 2)
  }
  schedulePricing(salesData, request.user, pricing)
  return ok()
}

export function revokePricing(request: ApiRequest<{ pricingNumber: string }>) {
  const salesData = getSalesData(request)
  const pricing = findPricing(salesData, request.body.pricingNumber)
  if (!pricing) return refuseUnknownRecord()
  if (pricing.status !== 1 || isFixedByCompany(pricing)) return refuse('该点价已结束，不可撤销')
  const addOns = findPricedAddOns(salesData, pricing)
  // Leaving status 1 also stops the pending execution, because the timer from schedulePricing
  // checks the status when it fires.
  pricing.status = 6
  recordPricingOperation(pricing, 3)
  for (const load of findLoads(salesData, pricing.loadCodes)) load.pricingNumber = undefined
  for (const addOn of addOns) {
    Object.assign(addOn, { status: 3, pricingNumber: undefined, pricing: undefined })
    recordAddOnOperation(addOn, 3)
  }
  return ok(null, '撤销成功')
}

/** The seller confirms a price that the company fixed on their behalf. */
export function confirmPricing(request: ApiRequest<{ pricingNumber: string }>) {
  const salesData = getSalesData(request)
  const pricing = findPricing(salesData, request.body.pricingNumber)
  if (!pricing) return refuseUnknownRecord()
  if (!pricing.needsConfirmation) return refuse('该点价已确认，请勿重复操作')
  // executePricing reads needsConfirmation to record action 5 instead of 4 and then clears it, so
  // the flag must still be set here. Once cleared, it makes a repeated confirmation fail the check
  // above.
  executePricing(salesData, pricing)
  return ok()
}

/** The seller fixes the price of a second pricing (kind 6) at today's listed price. */
export function lockListedPrice(request: ApiRequest<{ contractNumber: string }>) {
  const salesData = getSalesData(request)
  const contract = findContract(salesData, request.body.contractNumber)
  // An unknown contract fails the kind test too. fixListedPrice sets the status to '9', so a
  // second request is refused.
  if (contract?.kind !== 6 || contract.status !== '8') return refuse('该合同当前不可点价')
  fixListedPrice(contract, listContractLoads(salesData, contract))
  return ok()
}

/** Fixes the price of loads whose seller chose the listed price of a later day (method 2). */
export function takeListedPrice(salesData: SalesData, codes: string[]) {
  const loads = findAllLoads(salesData, codes)
  // All loads are checked before the first one changes, so one load that is already priced leaves
  // the others untouched.
  if (!loads?.every((load) => load.method === 2 && load.state === 'open')) return refuse('所选粮食已点价，请刷新后再试')
  for (const load of loads) {
    // Unlike an ordered price, this one applies at once, without a timer. The state 'ready' lets
    // the load be settled and makes a second request fail the 'open' check.
    Object.assign(load, { price: getListedPrice(load.depot, load.grain, load.moisture), pricedAt: getTimestamp(), state: 'ready' })
  }
  return ok()
}
