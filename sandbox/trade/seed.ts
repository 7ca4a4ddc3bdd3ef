// A seller in the middle of a good year: something in every state that a page can show.
import { add, div, mul } from '../../src/utils/decimal'
import { day, moment, newId } from '../core'
import type { World } from '../core'
import type { Grain } from '../data/depots'
import { contract as text, storeDocument } from '../pages/documents'
import { coverGain, futuresOf, listedPrice, marketPrice } from './market'
import { pureWeight, tonnes } from './model'
import { kindOf, seedReturns } from './seedReturns'
import type { ContractKind, Trade, TradeContract, TradeCover, TradeLoad, TradePricing } from './model'

const plates = ['黑L3K726', '黑L90F35', '黑A6T18B', '黑M52C09', '黑B7716G', '黑L1D483', '黑E05K62']
const drivers = ['孙立军', '高树森', '赵铁柱', '周海龙', '刘庆生']

export const numbers: Record<ContractKind, string> = { 1: 'XJ', 4: 'QD', 5: 'QH', 6: 'GP', 7: 'ZD', 9: 'XQ' }

/** Numbers grow, as those of a real office do. */
let serial = 1000
export const nextNumber = (prefix: string) => `${prefix}${day().replaceAll('-', '')}${(serial += 3)}`

export const paper = (trade: Trade, title: string) => storeDocument(text(title, trade.seller))

let car = 0
/** A load that arrived some days ago, of about thirty tonnes. */
export function deliver(trade: Trade, daysAgo: number, fields: Partial<TradeLoad> = {}): TradeLoad {
  const number = (car += 1)
  const { depot = '双城库', grain = '玉米' } = fields
  const moisture = add({ 玉米: 16.4, 黄大豆: 12.2, 水稻: 14.6 }[grain], mul(number % 4, 0.4))
  const tare = add(14.2, mul(number % 5, 0.12))
  const load: TradeLoad = {
    code: nextNumber('RC'),
    plate: plates[number % plates.length],
    driver: drivers[number % drivers.length],
    depot,
    grain,
    grade: 1 + (number % 3),
    moisture,
    // Nothing has arrived that is still to come.
    arrivedAt: [`${day(-daysAgo)} ${String(8 + (number % 9)).padStart(2, '0')}:${String(10 + ((number * 7) % 50))}:36`, moment(-25)].sort()[0],
    gross: add(tare, 29.4, mul(number % 6, 0.78)),
    tare,
    deduction: mul(1 + (number % 4), 0.06),
    listPrice: listedPrice(depot, grain, moisture, daysAgo),
    method: 0,
    state: 'open',
    ...fields,
  }
  trade.loads.unshift(load)
  return load
}

export function sign(trade: Trade, kind: ContractKind, fields: Partial<TradeContract> = {}): TradeContract {
  const { grain = '玉米' } = fields
  const [futures] = futuresOf(grain)
  const followsFutures = kind === 5 || kind === 7 || kind === 9
  const contract: TradeContract = {
    id: newId(),
    orderId: newId(),
    number: nextNumber(numbers[kind]),
    kind,
    status: '8',
    grain,
    depot: '双城库',
    company: 'Varrow哈尔滨公司',
    ...(followsFutures && { futures }),
    price: { 1: 2260, 4: 0, 5: -60, 6: 0, 7: 0, 9: -80 }[kind],
    quantity: 120,
    deliveryDeadline: `${day(39)} 23:59:59`,
    ...(kind > 4 && { pricingDeadline: `${day(62)} 15:00:00` }),
    depositOwed: 0,
    depositPaid: 0,
    covers: [],
    fileId: paper(trade, '粮食购销合同'),
    confirmedAt: moment(-60 * 24 * 20),
    ...fields,
  }
  trade.contracts.push(contract)
  return contract
}

export function cover(trade: Trade, contract: TradeContract, fields: Partial<TradeCover> = {}): TradeCover {
  const product = contract.kind === 1 ? 'Plumyr' : contract.kind === 6 || contract.kind === 7 ? 'second' : 'Trovell'
  const bought = moment(-60 * 24 * 9)
  const { status = 3 } = fields
  const id = newId()
  const record: TradeCover = {
    id,
    deliveryId: newId(),
    product,
    contractNumber: `${contract.number}-${{ Plumyr: 'PL', Trovell: 'TR', second: 'ZD' }[product]}-${(serial += 3)}`,
    associatedContractNumber: contract.number,
    contractCode: contract.futures ?? futuresOf(contract.grain)[0],
    customerName: trade.seller,
    warehouseName: contract.depot,
    grainAttribute: contract.grain,
    settlementType: contract.kind === 9 ? '5' : undefined,
    status,
    quantity: product === 'second' ? contract.quantity : 30,
    basePrice: marketPrice(contract.futures ?? futuresOf(contract.grain)[0]),
    deliveryPrice: 32.5,
    deadline: `${day(28)} 15:00:00`,
    applicationTime: bought,
    codes: [],
    fileId: paper(trade, `${product === 'second' ? '期货再点价' : product}合同`),
    orderFuturesTrovellRecordSubscribeDetailDTOList: [{ operationTime: bought, action: 1, currentStatus: 1 }],
    orderFuturesTrovellRecordBargainingDetailDTOList:
      product === 'Trovell' ? [{ operationTime: bought, action: 4, currentStatus: Number(status) }] : [],
    ...fields,
  }
  if (record.pricing) record.settlementPrice = coverGain(record, record.pricing)
  contract.covers.push(record)
  return record
}

export function price(trade: Trade, contract: TradeContract, fields: Partial<TradePricing> = {}): TradePricing {
  const time = moment(-60 * 24 * 3)
  const { pricingPrice = marketPrice(contract.futures ?? futuresOf(contract.grain)[0]), pricingQuantity = 30 } = fields
  const pricing: TradePricing = {
    pricingNumber: nextNumber('DJ'),
    status: 1,
    associatedContractNumber: contract.number,
    storageLocation: contract.depot,
    grainAttribute: contract.grain,
    customerName: trade.seller,
    signCompany: contract.company,
    pricingQuantity,
    pricingPrice,
    pricingTime: time,
    pricingMethod: 1,
    modificationCount: 0,
    contractPrice: contract.price,
    settlementType: contract.kind === 9 ? '5' : undefined,
    pricingRecordList: [{ pricingTime: time, pricingQuantity, pricingPrice, operationAction: 1, currentStatus: 1 }],
    codes: [],
    ...fields,
  }
  trade.pricings.unshift(pricing)
  return pricing
}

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
