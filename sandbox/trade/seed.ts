// Sample data for an existing seller: contracts, loads, pricings and add-ons in every state that the pages can show.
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

/** Confirms the settlement of some loads, and moves it on to the given state. Enterprises don't sign settlements. */
function confirmLoads(trade: Trade, loads: TradeLoad[], finalState: 'toSign' | 'settling' | 'settled', daysAgo: number): void {
  const state = finalState === 'toSign' && sellerKind(trade) === 'enterprise' ? 'settling' : finalState
  const confirmedAt = ago(daysAgo)
  const fileId = createSettlementDocument(trade, loads, state === 'toSign' ? undefined : confirmedAt.slice(0, 10))
  for (const load of loads) Object.assign(load, { state, fileId, confirmedAt, ...(state === 'settled' && { settledAt: ago(daysAgo - 1) }) })
}

/** Adds loads in each state of the settlement: to confirm, to sign, being paid, and paid. */
function addLoadsInEachState(trade: Trade, depot: string, grain: Grain, fields: Partial<TradeLoad>): void {
  const load = (daysAgo: number) => {
    const newLoad = addLoad(trade, daysAgo, { depot, grain, state: 'ready', ...fields })
    newLoad.price ??= newLoad.listPrice
    // With method 2 the price was fixed one day after the delivery.
    newLoad.pricedAt = newLoad.method === 2 ? ago(daysAgo - 1) : newLoad.arrivedAt
    return newLoad
  }
  load(2)
  load(3)
  confirmLoads(trade, [load(6)], 'toSign', 1)
  confirmLoads(trade, [load(9)], 'settling', 2)
  confirmLoads(trade, [load(16)], 'settled', 12)
}

function summerContracts(trade: Trade): void {
  const signedFields = { confirmedAt: ago(40) }
  createContract(trade, 1, { status: '0', quantity: 60, depositOwed: 13_560 })
  const fixed = createContract(trade, 1, { quantity: 300, depositPaid: 67_800, ...signedFields })
  createAddOn(trade, fixed, { status: 1, applicationTime: ago(0.2) })
  createAddOn(trade, fixed, { status: 3, deadline: `${timestamp(11 * 1440).slice(0, 10)} 15:00:00` })
  createAddOn(trade, fixed, { status: 6, pricing: 2326, pricingMethod: 1, pricingTime: ago(2) })
  const pendingPricing = createPricing(trade, fixed, { modificationCount: 1 })
  const { pricingNumber, pricingPrice: pricing, pricingTime } = pendingPricing
  const pendingAddOn = createAddOn(trade, fixed, { status: 5, modificationCount: 1, pricingNumber, pricing, pricingTime })
  pendingPricing.associatedDeliveryNumber = pendingAddOn.contractNumber
  addLoadsInEachState(trade, fixed.depot, fixed.grain, { method: 4, orderNumber: fixed.number, price: 2.26 })
  distributePricedTonnes(trade, fixed)
  createContract(trade, 1, { status: '3', quantity: 80, depositOwed: 4000, depositPaid: 14_080, confirmedAt: ago(0.1) })
  createContract(trade, 1, { status: '15', quantity: 50, depositKept: 1130 })

  createContract(trade, 9, { status: '0', quantity: 90, depositOwed: 15_840 })
  const futures = createContract(trade, 9, { quantity: 420, depositPaid: 73_920, ...signedFields })
  createAddOn(trade, futures, { status: 1, quantity: 40, applicationTime: ago(0.1) })
  createAddOn(trade, futures, { status: 3 })
  createPricing(trade, futures, { status: 2, pricingQuantity: 45 })
  createPricing(trade, futures)
  for (const daysAgo of [5, 7]) addLoad(trade, daysAgo, { method: 5, orderNumber: futures.number })
  distributePricedTonnes(trade, futures)
}

function autumnContracts(trade: Trade): void {
  const signedFields = { confirmedAt: ago(75) }
  const corn = { orderNumber: createContract(trade, 4, { quantity: 2400, ...signedFields }).number }
  const soy = { depot: '巴彦库', grain: '黄大豆' as const }
  const beans = { ...soy, orderNumber: createContract(trade, 4, { quantity: 400, ...soy, ...signedFields }).number }
  createContract(trade, 4, { status: '0', quantity: 80, ...soy })

  // Loads without a settlement method, in two depots.
  const method = defaultMethod(trade, findContract(trade, corn.orderNumber))
  for (const daysAgo of [0, 0, 1, 1, 2]) addLoad(trade, daysAgo, { ...corn, method })
  // Full trucks, so that these loads are heavy enough for every settlement method.
  const truck = { gross: 46.3, tare: 14.2 }
  for (const hoursAgo of [3, 9]) addLoad(trade, 0, { ...beans, ...truck, method, arrivedAt: timestamp(-60 * hoursAgo) })

  addLoad(trade, 0, { method: 1, ...corn })
  addLoadsInEachState(trade, '双城库', '玉米', { method: 1, ...corn, reward: 86.5 })
  addLoadsInEachState(trade, '巴彦库', '黄大豆', { method: 1, ...beans, penalty: 120 })
  addLoadsInEachState(trade, '双城库', '玉米', { method: 2, ...corn })
  for (const daysAgo of [4, 8, 23]) addLoad(trade, daysAgo, { method: 2, ...corn })
  addLoad(trade, 10, { method: 2, ...beans })
  // Loads without an order, and loads whose payment repays a loan.
  const addPricedLoad = (daysAgo: number, fields: Partial<TradeLoad> = {}) => {
    const load = addLoad(trade, daysAgo, { method: 1, state: 'ready', ...fields })
    return Object.assign(load, { price: load.listPrice, pricedAt: load.arrivedAt })
  }
  const repaying = { depot: '北林库', paysLoan: true }
  confirmLoads(trade, [addPricedLoad(19)], 'settled', 16)
  confirmLoads(trade, [addPricedLoad(22, { ...repaying, gross: 46.3, tare: 14.2, deduction: 0.1 })], 'settled', 19)
  addPricedLoad(5, { ...repaying, gross: 44.86, tare: 14.18, deduction: 0.12 })

  futuresContracts(trade, corn.orderNumber)
  secondPricings(trade, corn.orderNumber)
}

/** Adds a pricing for some loads. The loads get their price only if the pricing is executed (status 2). */
function priceLoads(trade: Trade, contract: TradeContract, loads: TradeLoad[], fields: Partial<TradePricing>): TradePricing {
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
  const loadFieldsFor = ({ number: contractNumber, depot }: TradeContract) => ({ method: 3 as const, orderNumber, contractNumber, depot })

  contract({ status: '0', quantity: 60 })
  const running = contract({ quantity: 420 })
  const unpricedLoads = [6, 7, 11].map((daysAgo) => addLoad(trade, daysAgo, loadFieldsFor(running)))
  const protect = (loads: TradeLoad[], fields: object) =>
    createAddOn(trade, running, {
      loadCodes: loads.map(({ code }) => code),
      quantity: totalTonnes(loads),
      applicationTime: ago(5),
      ...fields,
    })
  protect(unpricedLoads.slice(0, 2), { status: 3 })
  protect(unpricedLoads.slice(2), { status: 1, applicationTime: ago(0.3) })

  const addPricedLoad = (fields: Partial<TradePricing> = {}, isProtected = false) => {
    const load = addLoad(trade, 14, loadFieldsFor(running))
    const pricing = priceLoads(trade, running, [load], { pricingTime: ago(11), ...fields })
    const { pricingNumber, pricingTime, pricingPrice, toConfirm } = pricing
    if (isProtected) {
      const pricedFields = {
        status: toConfirm ? 4 : 6,
        pricingNumber,
        pricing: pricingPrice,
        pricingMethod: toConfirm ? 2 : 1,
        pricingTime,
        applicationTime: ago(13),
      }
      pricing.associatedDeliveryNumber = protect([load], pricedFields).contractNumber
    }
    return load
  }
  // The price fell, so the price protection has a gain.
  addPricedLoad({ pricingPrice: 2236 }, true)
  confirmLoads(trade, [addPricedLoad()], 'toSign', 0.3)
  confirmLoads(trade, [addPricedLoad()], 'settled', 8)
  const pricedByGroup = { status: 1, toConfirm: true, valueType: 1, pricingMethod: 2, pricingTime: ago(0.2) }
  addPricedLoad(pricedByGroup)
  addPricedLoad({ ...pricedByGroup, pricingPrice: 2255 }, true)
  const failedAttempt = { loadCodes: [unpricedLoads[2].code], pricingQuantity: pureWeight(unpricedLoads[2]) }
  createPricing(trade, running, { ...failedAttempt, status: 6, pricingTime: ago(9) })
  createPricing(trade, running, { ...failedAttempt, status: 7, pricingTime: ago(8), reson: '当日行情未触及点价价格' })

  const delayedContract = contract({ quantity: 100, deliveryDeadline: `${timestamp(4 * 1440).slice(0, 10)} 23:59:59` })
  createDelay(trade, delayedContract, { status: 4, applyTime: ago(0.6) })
  contract({ status: '4', quantity: 60, confirmedAt: ago(0.1) })
  const soldLoad = addLoad(trade, 60, { method: 3, orderNumber })
  const completedContract = contract({
    status: '10',
    quantity: pureWeight(soldLoad),
    confirmedAt: ago(58),
    deliveryDeadline: `${ago(30).slice(0, 10)} 23:59:59`,
  })
  soldLoad.contractNumber = completedContract.number
  priceLoads(trade, completedContract, [soldLoad], { pricingPrice: 2300, pricingTime: ago(50) })
  confirmLoads(trade, [soldLoad], 'settled', 42)

  for (const status of [1, 2, 3]) {
    const load = addLoad(trade, 9 + status, loadFieldsFor(running))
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
  /** Adds a second-pricing contract with two loads. */
  const addSecondPricing = (kind: 6 | 7, status: string, fields: Partial<TradeLoad> = {}) => {
    const loads = [8, 9].map((daysAgo) => addLoad(trade, daysAgo, { method: kind === 6 ? 7 : 6, orderNumber, ...fields }))
    const contract = createContract(trade, kind, { status, orderNumber, quantity: totalTonnes(loads), confirmedAt: ago(7) })
    for (const load of loads) load.contractNumber = contract.number
    const buyAddOn = (fields: object) =>
      createAddOn(trade, contract, { firstPurchaseFlag: 1, loadCodes: loads.map(({ code }) => code), applicationTime: ago(7), ...fields })
    return { contract, loads, buyAddOn }
  }
  addSecondPricing(7, '0')
  addSecondPricing(7, '0').buyAddOn({ status: 1 })
  addSecondPricing(7, '8').buyAddOn({ status: 3 })
  const renewedContract = addSecondPricing(7, '8')
  renewedContract.buyAddOn({ status: 3 })
  createRenewal(
    trade,
    renewedContract.contract,
    { status: 1, applicationTime: ago(0.1) },
    renewedContract.loads.map(({ code }) => code),
  )
  const pricedContract = addSecondPricing(7, '8', { reward: 86.5 })
  const {
    pricingNumber,
    pricingPrice: pricing,
    pricingTime,
  } = priceLoads(trade, pricedContract.contract, pricedContract.loads, { pricingPrice: 2338, pricingTime: ago(2) })
  pricedContract.buyAddOn({ status: 6, pricing, pricingTime, pricingNumber })

  addSecondPricing(6, '0').buyAddOn({ status: 1 })
  addSecondPricing(6, '8').buyAddOn({ status: 3 })
  const listedContract = addSecondPricing(6, '8', { penalty: 120 })
  listedContract.buyAddOn({ status: 3 })
  fixListedPrice(listedContract.contract, listedContract.loads, 2)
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
  // These phone numbers have sixty contracts, to test long lists.
  if (phone.startsWith('19960')) for (let count = trade.contracts.length; count < 60; count++) createContract(trade, count % 2 ? 1 : 5)
  scheduleSeededSteps(trade, world)
}
