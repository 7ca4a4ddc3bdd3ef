// A seller in the middle of a good year: something in every state that a page can show.
import { add, div } from '../../src/utils/decimal'
import { day, moment, newId } from '../core'
import type { World } from '../core'
import type { Grain } from '../data/depots'
import type { Trade, TradeContract, TradeLoad, TradePricing } from './records'
import { pureWeight, tonnes } from './find'
import { cover, deliver, nextNumber, paper, price, sign } from './making'
import { kindOf, seedReturns } from './seedReturns'

/** Loads that wait for their confirmation, for the signature, for the money, and one that is paid. */
function settledStepByStep(trade: Trade, depot: string, grain: Grain, fields: Partial<TradeLoad>): void {
  const load = (daysAgo: number, more: Partial<TradeLoad>) => {
    const made = deliver(trade, daysAgo, { depot, grain, ...fields, ...more })
    made.price ??= made.listPrice
    made.pricedAt ??= made.arrivedAt
  }
  const confirmed = { confirmedAt: moment(-60 * 26) }
  load(2, { state: 'ready' })
  load(3, { state: 'ready' })
  load(6, { state: 'toSign', fileId: paper(trade, '粮食结算单'), ...confirmed })
  load(9, { state: 'settling', fileId: paper(trade, '粮食结算单'), ...confirmed })
  load(16, { state: 'settled', fileId: paper(trade, '粮食结算单'), ...confirmed, settledAt: moment(-60 * 20) })
}

function summerContracts(trade: Trade): void {
  const deposit = { depositOwed: 0, depositPaid: 2712 }
  sign(trade, 1, { status: '0', quantity: 60, depositOwed: 13_560 })
  const covered = sign(trade, 1, { quantity: 200, ...deposit })
  cover(trade, covered, { status: 1 })
  cover(trade, covered, { status: 3, deadline: `${day(11)} 15:00:00` })
  cover(trade, covered, { status: 6, pricing: 2326, pricingMethod: 1, pricingTime: moment(-60 * 50) })
  const pending = cover(trade, covered, { status: 5, modificationCount: 1 })
  const { pricingNumber, pricingPrice } = price(trade, covered, { associatedDeliveryNumber: pending.contractNumber, modificationCount: 1 })
  Object.assign(pending, { pricingNumber, pricing: pricingPrice })
  settledStepByStep(trade, covered.depot, covered.grain, { method: 4, orderNumber: covered.number, price: 2.26 })
  sign(trade, 1, { status: '3', quantity: 80, depositOwed: 4000, depositPaid: 14_080 })
  sign(trade, 1, { status: '15', quantity: 50, depositKept: 1130 })

  sign(trade, 9, { status: '0', quantity: 90, depositOwed: 15_840 })
  const futures = sign(trade, 9, { quantity: 420, ...deposit })
  cover(trade, futures, { status: 3 })
  price(trade, futures, { status: 1 })
  deliver(trade, 5, { method: 5, orderNumber: futures.number })
  deliver(trade, 7, { method: 5, orderNumber: futures.number })
}

function autumnContracts(trade: Trade): void {
  const order = sign(trade, 4, { quantity: 600 })
  sign(trade, 4, { status: '0', quantity: 80, grain: '黄大豆', depot: '巴彦库' })

  // Waiting for a way of settlement, in two depots.
  for (const daysAgo of [0, 0, 1, 1, 2]) deliver(trade, daysAgo, { orderNumber: order.number })
  for (const hoursAgo of [3, 9]) {
    deliver(trade, 0, { orderNumber: order.number, depot: '巴彦库', grain: '黄大豆', arrivedAt: moment(-60 * hoursAgo) })
  }

  deliver(trade, 0, { method: 1, orderNumber: order.number })
  settledStepByStep(trade, '双城库', '玉米', { method: 1, orderNumber: order.number, reward: 86.5 })
  settledStepByStep(trade, '巴彦库', '黄大豆', { method: 1, orderNumber: order.number, penalty: 120 })
  settledStepByStep(trade, '双城库', '玉米', { method: 2, orderNumber: order.number })
  for (const daysAgo of [4, 8, 23]) deliver(trade, daysAgo, { method: 2, orderNumber: order.number })
  deliver(trade, 10, { method: 2, orderNumber: order.number, depot: '巴彦库', grain: '黄大豆' })

  futuresContracts(trade, order.number)
  secondPricings(trade, order.number)
}

function futuresContracts(trade: Trade, orderNumber: string): void {
  sign(trade, 5, { status: '0', quantity: 60 })
  const under = (contract: TradeContract, fields: Partial<TradeLoad> = {}) => ({
    method: 3 as const,
    orderNumber,
    contractNumber: contract.number,
    depot: contract.depot,
    ...fields,
  })

  const running = sign(trade, 5, { quantity: 240 })
  const free = [6, 7, 11].map((daysAgo) => deliver(trade, daysAgo, under(running)))
  const protection = cover(trade, running, { status: 3, quantity: 60, codes: free.slice(0, 2).map(({ code }) => code) })
  for (const load of free.slice(0, 2)) load.coverNumber = protection.contractNumber
  cover(trade, running, { status: 1 })

  /** One load with a price of its own. */
  const priced = (fields: Partial<TradePricing>, more: Partial<TradeLoad> = {}) => {
    const load = deliver(trade, 14, under(running, more))
    const pricing = price(trade, running, { codes: [load.code], pricingQuantity: pureWeight(load), ...fields })
    load.pricingNumber = pricing.pricingNumber
    if (load.price) load.pricedAt = pricing.pricingTime
    return load
  }
  const sheetFile = () => ({ price: 2.22, fileId: paper(trade, '粮食结算单') })
  // The market fell, and the protection makes up for it.
  const saved = priced({ status: 2, signProgress: 4, pricingPrice: 2236 }, { state: 'ready', price: 2.176 })
  const made = { status: 6, pricing: 2236, pricingMethod: 1, pricingTime: saved.pricedAt }
  saved.coverNumber = cover(trade, running, { ...made, quantity: pureWeight(saved), codes: [saved.code] }).contractNumber
  priced({ status: 2, signProgress: 1 }, { state: 'toSign', ...sheetFile(), confirmedAt: moment(-300) })
  priced({ status: 4, signProgress: 3 }, { state: 'settled', ...sheetFile(), confirmedAt: moment(-9000), settledAt: moment(-8000) })
  priced({ status: 1, toConfirm: true })
  price(trade, running, { status: 6 })
  price(trade, running, { status: 7, reson: '当日行情未触及点价价格' })

  const late = sign(trade, 5, { quantity: 100, deliveryDeadline: `${day(4)} 23:59:59` })
  late.delay = { id: newId(), number: nextNumber('BG'), applyTime: moment(-900), status: 4, fileId: paper(trade, '期货变更合同') }
  sign(trade, 5, { status: '4', quantity: 60 })
  const done = sign(trade, 5, { status: '10', quantity: 30 })
  deliver(trade, 60, under(done, { state: 'settled', price: 2.24, fileId: paper(trade, '粮食结算单'), settledAt: moment(-60 * 24 * 40) }))

  trade.advances.push(
    ...[1, 2, 3].map((status) => {
      const load = deliver(trade, 9 + status, under(running))
      const advanceNo = (load.advanceNo = nextNumber('YF'))
      const file = paper(trade, '预付款协议')
      return { id: newId(), advanceNo, status, createdAt: moment(-900 * status), codes: [load.code], contractNumber: running.number, fileId: file }
    }),
  )
}

function secondPricings(trade: Trade, orderNumber: string): void {
  /** A contract that settles two loads at their listed price, with the chance of a better one. */
  const second = (kind: 6 | 7, status: string, state: TradeLoad['state'] = 'open', fields: Partial<TradeLoad> = {}) => {
    const loads = [8, 9].map((daysAgo) => deliver(trade, daysAgo, { method: kind === 6 ? 7 : 6, orderNumber, state, ...fields }))
    const contract = sign(trade, kind, { status, quantity: tonnes(loads) })
    for (const load of loads) load.contractNumber = contract.number
    return { contract, loads, codes: loads.map(({ code }) => code) }
  }
  const first = { firstPurchaseFlag: 1 }

  second(7, '0')
  const toSign = second(7, '0')
  cover(trade, toSign.contract, { ...first, status: 1, codes: toSign.codes })
  const running = second(7, '8')
  cover(trade, running.contract, { ...first, status: 3, codes: running.codes })
  const priced = second(7, '8', 'ready', { pricedAt: moment(-3000), reward: 86.5 })
  const rise = cover(trade, priced.contract, { ...first, status: 6, codes: priced.codes, pricing: 2338, pricingTime: moment(-3000) })
  for (const load of priced.loads) load.price = add(load.listPrice, div(rise.settlementPrice, 1000))

  const listed = [second(6, '0'), second(6, '8'), second(6, '9', 'ready', { price: 2.3, pricedAt: moment(-2000), penalty: 120 })]
  for (const { contract, codes } of listed) cover(trade, contract, { ...first, status: contract.status === '0' ? 1 : 3, codes })
}

export function seed(trade: Trade, world: World): void {
  const { phone } = world
  const kind = kindOf(trade)
  if (kind !== 'withoutContracts' && kind !== 'intermediary') {
    trade.subsidy = 1280
    summerContracts(trade)
    autumnContracts(trade)
  }
  seedReturns(trade, world)
  // Some numbers have a long list, to see how it scrolls.
  if (phone.startsWith('19960')) for (let count = trade.contracts.length; count < 60; count++) sign(trade, count % 2 ? 1 : 5)
}
