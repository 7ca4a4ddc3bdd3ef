// Orders to fix a price: placed, changed, revoked, and carried out by the market after a while.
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

interface Placing {
  contract: TradeContract
  cover?: TradeAddOn
  loads: TradeLoad[]
  quantity: number
  target: number
}

/** What an order is about; nothing when it can't be placed. */
function read(trade: Trade, order: PricingRequest): Placing | undefined {
  const cover = findAddOn(trade, order.associatedDeliveryNumber)
  const contract = findContract(trade, order.associatedContractNumber) ?? (cover && findAddOnContract(trade, cover))
  const target = Number(order.pricingPrice)
  if (!contract || !isInForce(contract) || !(target > 0)) return undefined
  if (cover && (!isPriceableAddOn(cover) || cover.associatedContractNumber !== contract.number)) return undefined
  if (contract.kind === 1 || contract.kind === 9) {
    const quantity = cover?.quantity ?? Number(order.pricingQuantity)
    return (cover || contract.kind === 9) && quantity > 0 ? { contract, cover, loads: [], quantity, target } : undefined
  }
  if (contract.kind !== 5 && !(contract.kind === 7 && cover)) return undefined
  const codes = order.codeList?.length ? order.codeList : (cover?.loadCodes ?? [])
  const loads = contractLoads(trade, contract).filter((load) => codes.includes(load.code) && canFixPrice(load))
  // What is covered together is priced together.
  const isWhole = addOnsOfPricing(trade, { loadCodes: codes }).every(
    (one) => isPriceableAddOn(one) && one.loadCodes.every((code) => codes.includes(code)),
  )
  return loads.length && loads.length === codes.length && isWhole
    ? { contract, cover, loads, quantity: totalTonnes(loads), target }
    : undefined
}

/** The futures contract on which the price is fixed. */
const codeFor = (contract?: TradeContract, cover?: TradeAddOn) =>
  cover?.contractCode ?? contract?.futures ?? futuresCodesFor(contract?.grain ?? '')[0]

function place(trade: Trade, world: World, { contract, cover, loads, quantity, target }: Placing): TradePricing {
  const pricing = createPricing(trade, contract, {
    loadCodes: loads.map(({ code }) => code),
    pricingPrice: target,
    pricingQuantity: quantity,
    pricingTime: timestamp(),
    associatedDeliveryNumber: cover?.contractNumber,
  })
  for (const load of loads) load.pricingNumber = pricing.pricingNumber
  for (const cover of addOnsOfPricing(trade, pricing)) {
    cancelRenewals(contract, cover)
    Object.assign(cover, { status: 5, pricingNumber: pricing.pricingNumber, pricing: target, modificationCount: 0 })
    recordAddOnOperation(cover, 1)
  }
  schedulePricing(trade, world, pricing)
  return pricing
}

export function orderPricing(call: Call<PricingRequest>) {
  const trade = tradeOf(call)
  const orders = (call.body.summerFutureReq?.length ? call.body.summerFutureReq : [call.body]).map((order) => read(trade, order))
  // All or none.
  const placings = orders.filter((order) => order !== undefined)
  const covers = placings.flatMap(({ cover }) => cover ?? [])
  if (placings.length < orders.length || new Set(covers).size < covers.length) return refuse('当前状态不可点价，请刷新后再试')
  const objection = placings.map(({ contract, cover, target }) => priceObjection(codeFor(contract, cover), target)).find((reason) => reason)
  if (objection) return refuse(objection)
  const free = placings.filter(({ contract, cover }) => contract.kind === 9 && !cover)
  const isTooMuch = free.some(
    ({ contract }) =>
      add(...free.filter((one) => one.contract === contract).map(({ quantity }) => quantity)) > tonnesLeftToPrice(trade, contract),
  )
  if (isTooMuch) return refuse('点价数量超过合同剩余可点价数量')
  return ok(placings.map((placing) => place(trade, call.world, placing)))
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
    codeFor(findContract(trade, pricing.associatedContractNumber), addOnsOfPricing(trade, pricing)[0]),
    target,
  )
  if (objection) return refuse(objection)
  pricing.pricingPrice = target
  pricing.modificationCount = (pricing.modificationCount ?? 0) + 1
  recordPricingOperation(pricing, 2)
  for (const cover of addOnsOfPricing(trade, pricing)) {
    Object.assign(cover, { pricing: target, modificationCount: pricing.modificationCount })
    recordAddOnOperation(cover, 2)
  }
  schedulePricing(trade, call.world, pricing)
  return ok()
}

export function revokePricing(call: Call<{ pricingNumber: string }>) {
  const trade = tradeOf(call)
  const pricing = findPricing(trade, call.body.pricingNumber)
  if (!pricing) return notFound()
  if (pricing.status !== 1 || isFixed(pricing)) return refuse('该点价已结束，不可撤销')
  const covers = addOnsOfPricing(trade, pricing)
  pricing.status = 6
  recordPricingOperation(pricing, 3)
  for (const load of findLoads(trade, pricing.loadCodes)) load.pricingNumber = undefined
  for (const cover of covers) {
    Object.assign(cover, { status: 3, pricingNumber: undefined, pricing: undefined })
    recordAddOnOperation(cover, 3)
  }
  return ok(null, '撤销成功')
}

/** What the group's people have priced for the seller counts once the seller agrees. */
export function confirmPricing(call: Call<{ pricingNumber: string }>) {
  const trade = tradeOf(call)
  const pricing = findPricing(trade, call.body.pricingNumber)
  if (!pricing) return notFound()
  if (!pricing.toConfirm) return refuse('该点价已确认，请勿重复操作')
  executePricing(trade, pricing)
  return ok()
}

/** The whole of a second pricing at today's listed price, unless that of the day of return was better. */
export function lockListedPrice(call: Call<{ contractNumber: string }>) {
  const trade = tradeOf(call)
  const contract = findContract(trade, call.body.contractNumber)
  if (contract?.kind !== 6 || contract.status !== '8') return refuse('该合同当前不可点价')
  fixListedPrice(contract, contractLoads(trade, contract))
  return ok()
}

/** Loads that wait for a better day take the price that is posted now. */
export function takeListedPrice(trade: Trade, codes: string[]) {
  const loads = findAllLoads(trade, codes)
  if (!loads?.every((load) => load.method === 2 && load.state === 'open')) return refuse('所选粮食已点价，请刷新后再试')
  for (const load of loads) {
    Object.assign(load, { price: listedPrice(load.depot, load.grain, load.moisture), pricedAt: timestamp(), state: 'ready' })
  }
  return ok()
}
