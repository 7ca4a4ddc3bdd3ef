// Pricings (点价): the seller orders a price, can change or revoke it, and the market executes it after a while.
import type { PricingRequest } from '@/api/futures'
import { add } from '@/utils/decimal'
import { timestamp, ok, refuse } from '../core'
import type { Call, World } from '../core'
import type { Trade, TradeContract, TradeAddOn, TradeLoad, TradePricing } from './records'
import {
  findContract,
  findAddOnContract,
  findAddOn,
  isInForce,
  isPriceableAddOn,
  canFixPrice,
  contractLoads,
  notFound,
  findLoads,
  findAllLoads,
  findPricing,
  totalTonnes,
} from './find'
import { futuresCodesFor, listedPrice, priceObjection } from './market'
import { recordAddOnOperation, recordPricingOperation, createPricing } from './createRecords'
import { executePricing, addOnsOfPricing, schedulePricing, fixListedPrice, tonnesLeftToPrice } from './progress'
import { cancelRenewals } from './renewals'
import { tradeOf } from './trade'

interface PricingInput {
  contract: TradeContract
  addOn?: TradeAddOn
  loads: TradeLoad[]
  quantity: number
  target: number
}

/** Finds the records that a pricing order refers to. Undefined if the order isn't possible. */
function parsePricingOrder(trade: Trade, order: PricingRequest): PricingInput | undefined {
  const addOn = findAddOn(trade, order.associatedDeliveryNumber)
  const contract = findContract(trade, order.associatedContractNumber) ?? (addOn && findAddOnContract(trade, addOn))
  const target = Number(order.pricingPrice)
  if (!contract || !isInForce(contract) || !(target > 0)) return undefined
  if (addOn && (!isPriceableAddOn(addOn) || addOn.associatedContractNumber !== contract.number)) return undefined
  if (contract.kind === 1 || contract.kind === 9) {
    const quantity = addOn?.quantity ?? Number(order.pricingQuantity)
    return (addOn || contract.kind === 9) && quantity > 0 ? { contract, addOn, loads: [], quantity, target } : undefined
  }
  if (contract.kind !== 5 && !(contract.kind === 7 && addOn)) return undefined
  const codes = order.codeList?.length ? order.codeList : (addOn?.loadCodes ?? [])
  const loads = contractLoads(trade, contract).filter((load) => codes.includes(load.code) && canFixPrice(load))
  // All loads of one add-on must be priced together.
  const isWhole = addOnsOfPricing(trade, { loadCodes: codes }).every(
    (addOn) => isPriceableAddOn(addOn) && addOn.loadCodes.every((code) => codes.includes(code)),
  )
  return loads.length && loads.length === codes.length && isWhole
    ? { contract, addOn, loads, quantity: totalTonnes(loads), target }
    : undefined
}

/** The code of the futures contract that the price refers to. */
const futuresCodeFor = (contract?: TradeContract, addOn?: TradeAddOn) =>
  addOn?.contractCode ?? contract?.futures ?? futuresCodesFor(contract?.grain ?? '')[0]

function placePricing(trade: Trade, world: World, { contract, addOn, loads, quantity, target }: PricingInput): TradePricing {
  const pricing = createPricing(trade, contract, {
    loadCodes: loads.map(({ code }) => code),
    pricingPrice: target,
    pricingQuantity: quantity,
    pricingTime: timestamp(),
    associatedDeliveryNumber: addOn?.contractNumber,
  })
  for (const load of loads) load.pricingNumber = pricing.pricingNumber
  for (const addOn of addOnsOfPricing(trade, pricing)) {
    cancelRenewals(contract, addOn)
    Object.assign(addOn, { status: 5, pricingNumber: pricing.pricingNumber, pricing: target, modificationCount: 0 })
    recordAddOnOperation(addOn, 1)
  }
  schedulePricing(trade, world, pricing)
  return pricing
}

export function orderPricing(call: Call<PricingRequest>) {
  const trade = tradeOf(call)
  const orders = (call.body.summerFutureReq?.length ? call.body.summerFutureReq : [call.body]).map((order) =>
    parsePricingOrder(trade, order),
  )
  // Place either all orders or none.
  const requests = orders.filter((order) => order !== undefined)
  const addOns = requests.flatMap(({ addOn }) => addOn ?? [])
  if (requests.length < orders.length || new Set(addOns).size < addOns.length) return refuse('当前状态不可点价，请刷新后再试')
  const objection = requests
    .map(({ contract, addOn, target }) => priceObjection(futuresCodeFor(contract, addOn), target))
    .find((reason) => reason)
  if (objection) return refuse(objection)
  const requestsWithoutAddOn = requests.filter(({ contract, addOn }) => contract.kind === 9 && !addOn)
  const isTooMuch = requestsWithoutAddOn.some(
    ({ contract }) =>
      add(...requestsWithoutAddOn.filter((other) => other.contract === contract).map(({ quantity }) => quantity)) >
      tonnesLeftToPrice(trade, contract),
  )
  if (isTooMuch) return refuse('点价数量超过合同剩余可点价数量')
  return ok(requests.map((request) => placePricing(trade, call.world, request)))
}

const isFixed = ({ valueType, toConfirm }: TradePricing) => valueType === 1 || toConfirm

export function changePricing(call: Call<{ pricingNumber: string; pricingPrice: string | number }>) {
  const trade = tradeOf(call)
  const pricing = findPricing(trade, call.body.pricingNumber)
  if (!pricing) return notFound()
  if (pricing.status !== 1 || isFixed(pricing)) return refuse('该点价已结束，不可修改')
  if ((pricing.modificationCount ?? 0) >= 2) return refuse('点价最多修改两次')
  const target = Number(call.body.pricingPrice)
  const objection = priceObjection(
    futuresCodeFor(findContract(trade, pricing.associatedContractNumber), addOnsOfPricing(trade, pricing)[0]),
    target,
  )
  if (objection) return refuse(objection)
  pricing.pricingPrice = target
  pricing.modificationCount = (pricing.modificationCount ?? 0) + 1
  recordPricingOperation(pricing, 2)
  for (const addOn of addOnsOfPricing(trade, pricing)) {
    Object.assign(addOn, { pricing: target, modificationCount: pricing.modificationCount })
    recordAddOnOperation(addOn, 2)
  }
  schedulePricing(trade, call.world, pricing)
  return ok()
}

export function revokePricing(call: Call<{ pricingNumber: string }>) {
  const trade = tradeOf(call)
  const pricing = findPricing(trade, call.body.pricingNumber)
  if (!pricing) return notFound()
  if (pricing.status !== 1 || isFixed(pricing)) return refuse('该点价已结束，不可撤销')
  const addOns = addOnsOfPricing(trade, pricing)
  pricing.status = 6
  recordPricingOperation(pricing, 3)
  for (const load of findLoads(trade, pricing.loadCodes)) load.pricingNumber = undefined
  for (const addOn of addOns) {
    Object.assign(addOn, { status: 3, pricingNumber: undefined, pricing: undefined })
    recordAddOnOperation(addOn, 3)
  }
  return ok(null, '撤销成功')
}

/** The seller confirms a price that the company fixed for them. */
export function confirmPricing(call: Call<{ pricingNumber: string }>) {
  const trade = tradeOf(call)
  const pricing = findPricing(trade, call.body.pricingNumber)
  if (!pricing) return notFound()
  if (!pricing.toConfirm) return refuse('该点价已确认，请勿重复操作')
  executePricing(trade, pricing)
  return ok()
}

/** Fixes a second pricing at today's listed price. */
export function lockListedPrice(call: Call<{ contractNumber: string }>) {
  const trade = tradeOf(call)
  const contract = findContract(trade, call.body.contractNumber)
  if (contract?.kind !== 6 || contract.status !== '8') return refuse('该合同当前不可点价')
  fixListedPrice(contract, contractLoads(trade, contract))
  return ok()
}

/** Fixes the price of loads with method 2 at the current listed price. */
export function takeListedPrice(trade: Trade, codes: string[]) {
  const loads = findAllLoads(trade, codes)
  if (!loads?.every((load) => load.method === 2 && load.state === 'open')) return refuse('所选粮食已点价，请刷新后再试')
  for (const load of loads) {
    Object.assign(load, { price: listedPrice(load.depot, load.grain, load.moisture), pricedAt: timestamp(), state: 'ready' })
  }
  return ok()
}
