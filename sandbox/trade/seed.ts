// A seller in the middle of a good year: something in every state that a page can show, each thing after what it follows from.
import { add, div } from '@/utils/decimal'
import { timestamp, newId } from '../core'
import type { World } from '../core'
import type { Grain } from '../data/depots'
import type { Trade, TradeContract, TradeLoad, TradePricing } from './records'
import { findContract, pureWeight, totalTonnes } from './find'
import { advanceTerms } from './wording'
import {
  createAddOn,
  addLoad,
  nextNumber,
  createDocument,
  createDelay,
  createPricing,
  createSettlementDocument,
  createContract,
} from './createRecords'
import { distributePricedTonnes, fixListedPrice } from './progress'
import { createRenewal } from './renewals'
import { defaultMethod } from './appointments'
import { sellerKind, seedReturns } from './seedReturns'
import { scheduleSeededSteps } from './seedSteps'

const ago = (days: number) => timestamp(-days * 1440)

/** How far the settlement of some loads has come, after the seller confirmed it some days ago. Enterprises sign no sheets. */
function confirmed(trade: Trade, loads: TradeLoad[], stage: 'toSign' | 'settling' | 'settled', daysAgo: number): void {
  const state = stage === 'toSign' && sellerKind(trade) === 'enterprise' ? 'settling' : stage
  const confirmedAt = ago(daysAgo)
  const fileId = createSettlementDocument(trade, loads, state === 'toSign' ? undefined : confirmedAt.slice(0, 10))
  for (const load of loads) Object.assign(load, { state, fileId, confirmedAt, ...(state === 'settled' && { settledAt: ago(daysAgo - 1) }) })
}

/** Loads that wait for their confirmation, for the signature, for the money, and one that is paid. */
function settledStepByStep(trade: Trade, depot: string, grain: Grain, fields: Partial<TradeLoad>): void {
  const load = (daysAgo: number) => {
    const made = addLoad(trade, daysAgo, { depot, grain, state: 'ready', ...fields })
    made.price ??= made.listPrice
    // The price of a later day is fixed the day after.
    made.pricedAt = made.method === 2 ? ago(daysAgo - 1) : made.arrivedAt
    return made
  }
  load(2)
  load(3)
  confirmed(trade, [load(6)], 'toSign', 1)
  confirmed(trade, [load(9)], 'settling', 2)
  confirmed(trade, [load(16)], 'settled', 12)
}

function summerContracts(trade: Trade): void {
  const signed = { confirmedAt: ago(40) }
  createContract(trade, 1, { status: '0', quantity: 60, depositOwed: 13_560 })
  const fixed = createContract(trade, 1, { quantity: 300, depositPaid: 67_800, ...signed })
  createAddOn(trade, fixed, { status: 1, applicationTime: ago(0.2) })
  createAddOn(trade, fixed, { status: 3, deadline: `${timestamp(11 * 1440).slice(0, 10)} 15:00:00` })
  createAddOn(trade, fixed, { status: 6, pricing: 2326, pricingMethod: 1, pricingTime: ago(2) })
  const ordered = createPricing(trade, fixed, { modificationCount: 1 })
  const { pricingNumber, pricingPrice: pricing, pricingTime } = ordered
  const pending = createAddOn(trade, fixed, { status: 5, modificationCount: 1, pricingNumber, pricing, pricingTime })
  ordered.associatedDeliveryNumber = pending.contractNumber
  settledStepByStep(trade, fixed.depot, fixed.grain, { method: 4, orderNumber: fixed.number, price: 2.26 })
  distributePricedTonnes(trade, fixed)
  createContract(trade, 1, { status: '3', quantity: 80, depositOwed: 4000, depositPaid: 14_080, confirmedAt: ago(0.1) })
  createContract(trade, 1, { status: '15', quantity: 50, depositKept: 1130 })

  createContract(trade, 9, { status: '0', quantity: 90, depositOwed: 15_840 })
  const futures = createContract(trade, 9, { quantity: 420, depositPaid: 73_920, ...signed })
  createAddOn(trade, futures, { status: 1, quantity: 40, applicationTime: ago(0.1) })
  createAddOn(trade, futures, { status: 3 })
  createPricing(trade, futures, { status: 2, pricingQuantity: 45 })
  createPricing(trade, futures)
  for (const daysAgo of [5, 7]) addLoad(trade, daysAgo, { method: 5, orderNumber: futures.number })
  distributePricedTonnes(trade, futures)
}

function autumnContracts(trade: Trade): void {
  const signed = { confirmedAt: ago(75) }
  const corn = { orderNumber: createContract(trade, 4, { quantity: 2400, ...signed }).number }
  const soy = { depot: '巴彦库', grain: '黄大豆' as const }
  const beans = { ...soy, orderNumber: createContract(trade, 4, { quantity: 400, ...soy, ...signed }).number }
  createContract(trade, 4, { status: '0', quantity: 80, ...soy })

  // Waiting for a way of settlement, in two depots.
  const method = defaultMethod(trade, findContract(trade, corn.orderNumber))
  for (const daysAgo of [0, 0, 1, 1, 2]) addLoad(trade, daysAgo, { ...corn, method })
  // Enough for each of them: in the afternoon these are the newest, and stand first.
  const truck = { gross: 46.3, tare: 14.2 }
  for (const hoursAgo of [3, 9]) addLoad(trade, 0, { ...beans, ...truck, method, arrivedAt: timestamp(-60 * hoursAgo) })

  addLoad(trade, 0, { method: 1, ...corn })
  settledStepByStep(trade, '双城库', '玉米', { method: 1, ...corn, reward: 86.5 })
  settledStepByStep(trade, '巴彦库', '黄大豆', { method: 1, ...beans, penalty: 120 })
  settledStepByStep(trade, '双城库', '玉米', { method: 2, ...corn })
  for (const daysAgo of [4, 8, 23]) addLoad(trade, daysAgo, { method: 2, ...corn })
  addLoad(trade, 10, { method: 2, ...beans })
  // Grain that no order had asked for, and grain that pays back a loan.
  const priced = (daysAgo: number, fields: Partial<TradeLoad> = {}) => {
    const load = addLoad(trade, daysAgo, { method: 1, state: 'ready', ...fields })
    return Object.assign(load, { price: load.listPrice, pricedAt: load.arrivedAt })
  }
  const repaying = { depot: '北林库', paysLoan: true }
  confirmed(trade, [priced(19)], 'settled', 16)
  confirmed(trade, [priced(22, { ...repaying, gross: 46.3, tare: 14.2, deduction: 0.1 })], 'settled', 19)
  priced(5, { ...repaying, gross: 44.86, tare: 14.18, deduction: 0.12 })

  futuresContracts(trade, corn.orderNumber)
  secondPricings(trade, corn.orderNumber)
}

/** Some loads with a price of their own; it may still wait for the seller's word. */
function fixPriceOf(trade: Trade, contract: TradeContract, loads: TradeLoad[], fields: Partial<TradePricing>): TradePricing {
  const pricing = createPricing(trade, contract, {
    status: 2,
    loadCodes: loads.map(({ code }) => code),
    pricingQuantity: totalTonnes(loads),
    ...fields,
  })
  for (const load of loads) {
    load.pricingNumber = pricing.pricingNumber
    const fixed = contract.kind === 7 ? load.listPrice : div(add(pricing.pricingPrice, contract.price), 1000)
    if (pricing.status === 2) Object.assign(load, { state: 'ready', price: fixed, pricedAt: pricing.pricingTime })
  }
  return pricing
}

function futuresContracts(trade: Trade, orderNumber: string): void {
  const contract = (fields: Partial<TradeContract>) => createContract(trade, 5, { orderNumber, ...fields })
  const under = ({ number: contractNumber, depot }: TradeContract) => ({ method: 3 as const, orderNumber, contractNumber, depot })

  contract({ status: '0', quantity: 60 })
  const running = contract({ quantity: 420 })
  const free = [6, 7, 11].map((daysAgo) => addLoad(trade, daysAgo, under(running)))
  const protect = (loads: TradeLoad[], fields: object) =>
    createAddOn(trade, running, {
      loadCodes: loads.map(({ code }) => code),
      quantity: totalTonnes(loads),
      applicationTime: ago(5),
      ...fields,
    })
  protect(free.slice(0, 2), { status: 3 })
  protect(free.slice(2), { status: 1, applicationTime: ago(0.3) })

  /** One load with a price of its own. */
  const priced = (fields: Partial<TradePricing> = {}, isProtected = false) => {
    const load = addLoad(trade, 14, under(running))
    const pricing = fixPriceOf(trade, running, [load], { pricingTime: ago(11), ...fields })
    const { pricingNumber, pricingTime, pricingPrice, toConfirm } = pricing
    if (isProtected) {
      const made = {
        status: toConfirm ? 4 : 6,
        pricingNumber,
        pricing: pricingPrice,
        pricingMethod: toConfirm ? 2 : 1,
        pricingTime,
        applicationTime: ago(13),
      }
      pricing.associatedDeliveryNumber = protect([load], made).contractNumber
    }
    return load
  }
  // The market fell, and the protection makes up for it.
  priced({ pricingPrice: 2236 }, true)
  confirmed(trade, [priced()], 'toSign', 0.3)
  confirmed(trade, [priced()], 'settled', 8)
  const byThem = { status: 1, toConfirm: true, valueType: 1, pricingMethod: 2, pricingTime: ago(0.2) }
  priced(byThem)
  priced({ ...byThem, pricingPrice: 2255 }, true)
  const tried = { loadCodes: [free[2].code], pricingQuantity: pureWeight(free[2]) }
  createPricing(trade, running, { ...tried, status: 6, pricingTime: ago(9) })
  createPricing(trade, running, { ...tried, status: 7, pricingTime: ago(8), reson: '当日行情未触及点价价格' })

  const late = contract({ quantity: 100, deliveryDeadline: `${timestamp(4 * 1440).slice(0, 10)} 23:59:59` })
  createDelay(trade, late, { status: 4, applyTime: ago(0.6) })
  contract({ status: '4', quantity: 60, confirmedAt: ago(0.1) })
  const sold = addLoad(trade, 60, { method: 3, orderNumber })
  const done = contract({
    status: '10',
    quantity: pureWeight(sold),
    confirmedAt: ago(58),
    deliveryDeadline: `${ago(30).slice(0, 10)} 23:59:59`,
  })
  sold.contractNumber = done.number
  fixPriceOf(trade, done, [sold], { pricingPrice: 2300, pricingTime: ago(50) })
  confirmed(trade, [sold], 'settled', 42)

  for (const status of [1, 2, 3]) {
    const load = addLoad(trade, 9 + status, under(running))
    const advanceNo = (load.advanceNo = nextNumber('YF'))
    const createdAt = ago(status - 0.5)
    const fileId = createDocument(
      trade,
      '预付款协议',
      () => running.company,
      () => advanceTerms([load]),
      status > 1 ? createdAt.slice(0, 10) : undefined,
    )
    trade.advances.push({ id: newId(), advanceNo, status, createdAt, loadCodes: [load.code], contractNumber: running.number, fileId })
  }
}

function secondPricings(trade: Trade, orderNumber: string): void {
  /** A contract that settles two loads at their listed price, with the chance of a better one. */
  const second = (kind: 6 | 7, status: string, fields: Partial<TradeLoad> = {}) => {
    const loads = [8, 9].map((daysAgo) => addLoad(trade, daysAgo, { method: kind === 6 ? 7 : 6, orderNumber, ...fields }))
    const contract = createContract(trade, kind, { status, orderNumber, quantity: totalTonnes(loads), confirmedAt: ago(7) })
    for (const load of loads) load.contractNumber = contract.number
    const buy = (fields: object) =>
      createAddOn(trade, contract, { firstPurchaseFlag: 1, loadCodes: loads.map(({ code }) => code), applicationTime: ago(7), ...fields })
    return { contract, loads, buy }
  }
  second(7, '0')
  second(7, '0').buy({ status: 1 })
  second(7, '8').buy({ status: 3 })
  const prolonged = second(7, '8')
  prolonged.buy({ status: 3 })
  createRenewal(
    trade,
    prolonged.contract,
    { status: 1, applicationTime: ago(0.1) },
    prolonged.loads.map(({ code }) => code),
  )
  const priced = second(7, '8', { reward: 86.5 })
  const {
    pricingNumber,
    pricingPrice: pricing,
    pricingTime,
  } = fixPriceOf(trade, priced.contract, priced.loads, { pricingPrice: 2338, pricingTime: ago(2) })
  priced.buy({ status: 6, pricing, pricingTime, pricingNumber })

  second(6, '0').buy({ status: 1 })
  second(6, '8').buy({ status: 3 })
  const listed = second(6, '8', { penalty: 120 })
  listed.buy({ status: 3 })
  fixListedPrice(listed.contract, listed.loads, 2)
}

export function seed(trade: Trade, world: World): void {
  const { phone } = world
  const kind = sellerKind(trade)
  if (kind !== 'withoutContracts' && kind !== 'intermediary') {
    trade.subsidy = 1280
    summerContracts(trade)
    autumnContracts(trade)
  }
  seedReturns(trade, world)
  // Some numbers have a long list, to see how it scrolls.
  if (phone.startsWith('19960')) for (let count = trade.contracts.length; count < 60; count++) createContract(trade, count % 2 ? 1 : 5)
  scheduleSeededSteps(trade, world)
}
