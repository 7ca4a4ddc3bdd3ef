// Orders to fix a price: placed, changed, revoked, and carried out by the market after a while.
import type { PricingRequest } from '@/api/futures'
import { add } from '@/utils/decimal'
import { moment, ok, refuse } from '../core'
import type { Call, World } from '../core'
import type { Trade, TradeContract, TradeCover, TradeLoad, TradePricing } from './records'
import {
  contractOf,
  contractOfCover,
  coverOf,
  isInForce,
  isPriceable,
  isUnpriced,
  loadsOf,
  notFound,
  pick,
  pickAll,
  pricingOf,
  tonnes,
} from './find'
import { futuresOf, listedPrice, priceObjection } from './market'
import { note, notePricing, price } from './making'
import { carryOut, coversOf, leaveToMarket, takeTodaysPrice, uncovered } from './progress'
import { dropRenewals } from './renewals'
import { tradeOf } from './trade'

interface Placing {
  contract: TradeContract
  cover?: TradeCover
  loads: TradeLoad[]
  quantity: number
  target: number
}

/** What an order is about; nothing when it can't be placed. */
function read(trade: Trade, order: PricingRequest): Placing | undefined {
  const cover = coverOf(trade, order.associatedDeliveryNumber)
  const contract = contractOf(trade, order.associatedContractNumber) ?? (cover && contractOfCover(trade, cover))
  const target = Number(order.pricingPrice)
  if (!contract || !isInForce(contract) || !(target > 0)) return undefined
  if (cover && (!isPriceable(cover) || cover.associatedContractNumber !== contract.number)) return undefined
  if (contract.kind === 1 || contract.kind === 9) {
    const quantity = cover?.quantity ?? Number(order.pricingQuantity)
    return (cover || contract.kind === 9) && quantity > 0 ? { contract, cover, loads: [], quantity, target } : undefined
  }
  if (contract.kind !== 5 && !(contract.kind === 7 && cover)) return undefined
  const codes = order.codeList?.length ? order.codeList : (cover?.codes ?? [])
  const loads = loadsOf(trade, contract).filter((load) => codes.includes(load.code) && isUnpriced(load))
  // What is covered together is priced together.
  const isWhole = coversOf(trade, { codes }).every((one) => isPriceable(one) && one.codes.every((code) => codes.includes(code)))
  return loads.length && loads.length === codes.length && isWhole ? { contract, cover, loads, quantity: tonnes(loads), target } : undefined
}

/** The futures contract on which the price is fixed. */
const codeFor = (contract?: TradeContract, cover?: TradeCover) =>
  cover?.contractCode ?? contract?.futures ?? futuresOf(contract?.grain ?? '')[0]

function place(trade: Trade, world: World, { contract, cover, loads, quantity, target }: Placing): TradePricing {
  const pricing = price(trade, contract, {
    codes: loads.map(({ code }) => code),
    pricingPrice: target,
    pricingQuantity: quantity,
    pricingTime: moment(),
    associatedDeliveryNumber: cover?.contractNumber,
  })
  for (const load of loads) load.pricingNumber = pricing.pricingNumber
  for (const cover of coversOf(trade, pricing)) {
    dropRenewals(contract, cover)
    Object.assign(cover, { status: 5, pricingNumber: pricing.pricingNumber, pricing: target, modificationCount: 0 })
    note(cover, 1)
  }
  leaveToMarket(trade, world, pricing)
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
    ({ contract }) => add(...free.filter((one) => one.contract === contract).map(({ quantity }) => quantity)) > uncovered(trade, contract),
  )
  if (isTooMuch) return refuse('点价数量超过合同剩余可点价数量')
  return ok(placings.map((placing) => place(trade, call.world, placing)))
}

const isFixed = ({ valueType, toConfirm }: TradePricing) => valueType === 1 || toConfirm

export function changePricing(call: Call<{ pricingNumber: string; pricingPrice: string | number }>) {
  const trade = tradeOf(call)
  const pricing = pricingOf(trade, call.body.pricingNumber)
  if (!pricing) return notFound()
  if (pricing.status !== 1 || isFixed(pricing)) return refuse('该点价已结束，不可修改')
  if ((pricing.modificationCount ?? 0) >= 2) return refuse('点价最多修改两次')
  const target = Number(call.body.pricingPrice)
  const objection = priceObjection(codeFor(contractOf(trade, pricing.associatedContractNumber), coversOf(trade, pricing)[0]), target)
  if (objection) return refuse(objection)
  pricing.pricingPrice = target
  pricing.modificationCount = (pricing.modificationCount ?? 0) + 1
  notePricing(pricing, 2)
  for (const cover of coversOf(trade, pricing)) {
    Object.assign(cover, { pricing: target, modificationCount: pricing.modificationCount })
    note(cover, 2)
  }
  leaveToMarket(trade, call.world, pricing)
  return ok()
}

export function revokePricing(call: Call<{ pricingNumber: string }>) {
  const trade = tradeOf(call)
  const pricing = pricingOf(trade, call.body.pricingNumber)
  if (!pricing) return notFound()
  if (pricing.status !== 1 || isFixed(pricing)) return refuse('该点价已结束，不可撤销')
  const covers = coversOf(trade, pricing)
  pricing.status = 6
  notePricing(pricing, 3)
  for (const load of pick(trade, pricing.codes)) load.pricingNumber = undefined
  for (const cover of covers) {
    Object.assign(cover, { status: 3, pricingNumber: undefined, pricing: undefined })
    note(cover, 3)
  }
  return ok(null, '撤销成功')
}

/** What the group's people have priced for the seller counts once the seller agrees. */
export function confirmPricing(call: Call<{ pricingNumber: string }>) {
  const trade = tradeOf(call)
  const pricing = pricingOf(trade, call.body.pricingNumber)
  if (!pricing) return notFound()
  if (!pricing.toConfirm) return refuse('该点价已确认，请勿重复操作')
  carryOut(trade, pricing)
  return ok()
}

/** The whole of a second pricing at today's listed price, unless that of the day of return was better. */
export function lockListedPrice(call: Call<{ contractNumber: string }>) {
  const trade = tradeOf(call)
  const contract = contractOf(trade, call.body.contractNumber)
  if (contract?.kind !== 6 || contract.status !== '8') return refuse('该合同当前不可点价')
  takeTodaysPrice(contract, loadsOf(trade, contract))
  return ok()
}

/** Loads that wait for a better day take the price that is posted now. */
export function takeListedPrice(trade: Trade, codes: string[]) {
  const loads = pickAll(trade, codes)
  if (!loads?.every((load) => load.method === 2 && load.state === 'open')) return refuse('所选粮食已点价，请刷新后再试')
  for (const load of loads) {
    Object.assign(load, { price: listedPrice(load.depot, load.grain, load.moisture), pricedAt: moment(), state: 'ready' })
  }
  return ok()
}
