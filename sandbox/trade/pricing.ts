// Orders to fix a price: placed, changed, revoked, and carried out by the market after a few seconds.
import type { PricingOrder } from '@/api/futures'
import { add, div } from '../../src/utils/decimal'
import { later, moment, ok, refuse } from '../core'
import type { Call, World } from '../core'
import type { Trade, TradeContract, TradeCover, TradeLoad, TradePricing } from './records'
import { contractOf, contractOfCover, coverOf, loadsOf, notFound, pick, pricingOf, tonnes, uncovered } from './find'
import { coverGain } from './market'
import { price } from './making'
import { tradeOf } from './trade'

const MARKET = 8

/** The cover that is priced, or those of the priced loads. */
function coversOf(trade: Trade, { associatedDeliveryNumber, codes }: TradePricing): TradeCover[] {
  const numbers = new Set([associatedDeliveryNumber, ...pick(trade, codes).map(({ coverNumber }) => coverNumber)])
  return [...numbers].flatMap((number) => coverOf(trade, number) ?? [])
}

function record(pricing: TradePricing, operationAction: number): void {
  const { pricingQuantity, pricingPrice, status } = pricing
  pricing.pricingRecordList?.push({ pricingTime: moment(), pricingQuantity, pricingPrice, operationAction, currentStatus: status })
}

const note = (cover: TradeCover, action: number) =>
  cover.orderFuturesTrovellRecordBargainingDetailDTOList?.push({
    operationTime: moment(),
    action,
    pricing: cover.pricing,
    settlementPrice: cover.settlementPrice,
    currentStatus: Number(cover.status),
  })

function carryOut(trade: Trade, pricing: TradePricing): void {
  if (pricing.status !== 1) return
  Object.assign(pricing, { status: 2, signProgress: 4, pricingTime: moment() })
  record(pricing, 4)
  const cover = coverOf(trade, pricing.associatedDeliveryNumber)
  const contract = contractOf(trade, pricing.associatedContractNumber)
  for (const cover of coversOf(trade, pricing)) {
    const pricingTime = moment()
    Object.assign(cover, { status: 6, pricing: pricing.pricingPrice, pricingTime, settlementPrice: coverGain(cover, pricing.pricingPrice) })
    note(cover, 4)
  }
  for (const load of pick(trade, pricing.codes)) {
    // A second pricing comes on top of the listed price, a first one on the contract's difference.
    const base = cover?.product === 'second' ? load.listPrice : div(add(pricing.pricingPrice, contract?.price ?? 0), 1000)
    const extra = cover?.product === 'second' ? div(cover.settlementPrice ?? 0, 1000) : 0
    Object.assign(load, { price: add(base, extra), pricedAt: moment(), state: 'ready' })
  }
}

/** Summer contracts are priced by the tonne: the loads that a quantity is enough for, in the order of their arrival. */
function loadsFor(trade: Trade, contract: TradeContract, quantity: number): string[] {
  const taken: TradeLoad[] = []
  for (const load of loadsOf(trade, contract).reverse()) {
    if (load.state === 'open' && !load.pricingNumber && tonnes([...taken, load]) <= quantity) taken.push(load)
  }
  return taken.map(({ code }) => code)
}

const codesOf = (trade: Trade, contract: TradeContract, order: PricingOrder, cover?: TradeCover): string[] => {
  if (order.codeList) return order.codeList
  if (contract.kind === 9) return loadsFor(trade, contract, Number(order.pricingQuantity))
  return contract.kind === 7 ? (cover?.codes ?? []) : []
}

function place(trade: Trade, world: World, order: PricingOrder): TradePricing | undefined {
  const cover = coverOf(trade, order.associatedDeliveryNumber)
  const contract = contractOf(trade, order.associatedContractNumber) ?? (cover && contractOfCover(trade, cover))
  if (!contract || !Number(order.pricingPrice)) return undefined
  const codes = codesOf(trade, contract, order, cover)
  const loads = pick(trade, codes)
  const covers = coversOf(trade, { associatedDeliveryNumber: cover?.contractNumber, codes } as TradePricing)
  if (covers.some(({ status }) => Number(status) !== 3)) return undefined
  if (loads.some(({ pricingNumber }) => pricingNumber)) return undefined
  const pricing = price(trade, contract, {
    codes,
    pricingPrice: Number(order.pricingPrice),
    pricingQuantity: Number(order.pricingQuantity) || tonnes(loads) || cover?.quantity || 0,
    pricingTime: moment(),
    associatedDeliveryNumber: cover?.contractNumber,
  })
  for (const load of loads) load.pricingNumber = pricing.pricingNumber
  for (const cover of covers) {
    Object.assign(cover, { status: 5, pricingNumber: pricing.pricingNumber, pricing: pricing.pricingPrice, modificationCount: 0 })
    note(cover, 1)
  }
  later(world, MARKET, () => carryOut(trade, pricing))
  return pricing
}

export function orderPricing(call: Call<PricingOrder>) {
  const trade = tradeOf(call)
  const orders = call.body.summerFutureReq ?? []
  const isTooMuch = orders.some(({ associatedContractNumber, associatedDeliveryNumber, pricingQuantity }) => {
    const contract = contractOf(trade, associatedContractNumber)
    return contract && !associatedDeliveryNumber && Number(pricingQuantity) > uncovered(trade, contract)
  })
  if (isTooMuch) return refuse('点价数量超过合同剩余可点价数量')
  const placed = (orders.length ? orders : [call.body]).map((order) => place(trade, call.world, order))
  if (placed.includes(undefined)) return refuse('当前状态不可点价，请刷新后再试')
  return ok(placed)
}

export function changePricing(call: Call<{ pricingNumber: string; pricingPrice: string | number }>) {
  const pricing = pricingOf(tradeOf(call), call.body.pricingNumber)
  if (!pricing) return notFound()
  if (pricing.status !== 1) return refuse('该点价已结束，不可修改')
  if ((pricing.modificationCount ?? 0) >= 2) return refuse('点价最多修改两次')
  pricing.pricingPrice = Number(call.body.pricingPrice)
  pricing.modificationCount = (pricing.modificationCount ?? 0) + 1
  record(pricing, 2)
  for (const cover of coversOf(tradeOf(call), pricing)) {
    Object.assign(cover, { pricing: pricing.pricingPrice, modificationCount: pricing.modificationCount })
    note(cover, 2)
  }
  return ok()
}

export function revokePricing(call: Call<{ pricingNumber: string }>) {
  const trade = tradeOf(call)
  const pricing = pricingOf(trade, call.body.pricingNumber)
  if (!pricing) return notFound()
  if (pricing.status !== 1) return refuse('该点价已结束，不可撤销')
  pricing.status = 6
  record(pricing, 3)
  for (const load of pick(trade, pricing.codes)) load.pricingNumber = undefined
  for (const cover of coversOf(trade, pricing)) {
    Object.assign(cover, { status: 3, pricingNumber: undefined, pricing: undefined })
    note(cover, 3)
  }
  return ok(null, '撤销成功')
}
