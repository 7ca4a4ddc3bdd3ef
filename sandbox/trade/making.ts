// New records of the trade, each with what every one of its kind has.
import { add, mul } from '../../src/utils/decimal'
import { day, moment, newId } from '../core'
import { contract as text, storeDocument } from '../pages/documents'
import type { ContractKind, Trade, TradeContract, TradeCover, TradeLoad, TradePricing } from './records'
import { coverGain, futuresOf, listedPrice, marketPrice } from './market'

/**
 * Seven plates and five drivers are picked with the same counter. As 7 and 5 have no common
 * factor, a pair of plate and driver returns only after 35 loads.
 */
const plates = ['黑L3K726', '黑L90F35', '黑A6T18B', '黑M52C09', '黑B7716G', '黑L1D483', '黑E05K62']
const drivers = ['孙立军', '高树森', '赵铁柱', '周海龙', '刘庆生']

/**
 * The Record type makes TypeScript demand a prefix for each new contract kind.
 */
export const numbers: Record<ContractKind, string> = { 1: 'XJ', 4: 'QD', 5: 'QH', 6: 'GP', 7: 'ZD', 9: 'XQ' }

/** Numbers grow, as those of a real office do. */
let serial = 1000
/**
 * The serial grows before it is used, so the first number ends in 1003. cover() advances the same
 * serial, so no two numbers share one.
 */
export const nextNumber = (prefix: string) => `${prefix}${day().replaceAll('-', '')}${(serial += 3)}`

export const paper = (trade: Trade, title: string) => storeDocument(text(title, trade.seller))

/**
 * Counts the weighed loads. weigh() derives its variations from it, so an extra call shifts the
 * values of all later loads.
 */
let car = 0
/** A load that arrived some days ago, of about thirty tonnes. */
export function weigh(daysAgo: number, fields: Partial<TradeLoad> = {}): TradeLoad {
  // The first load gets 1. As maize without other fields it has moisture 16.4 + 0.4 = 16.8, tare
  // 14.32, gross 14.32 + 29.4 + 0.78 = 44.5 and deduction 0.12.
  const number = (car += 1)
  // Read before the record is built, because moisture and list price depend on them.
  const { depot = '双城库', grain = '玉米' } = fields
  const moisture = add({ 玉米: 16.4, 黄大豆: 12.2, 水稻: 14.6 }[grain], mul(number % 4, 0.4))
  // The gross weight is built on this tare, so the net weight stays between 29.4 and 33.3 tonnes.
  const tare = add(14.2, mul(number % 5, 0.12))
  // The times are texts in one format, so sorting them puts the earlier one first. `fields` comes
  // last and replaces any generated value, but `listPrice` is still worked out from the generated
  // moisture.
  return {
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
}

export function deliver(trade: Trade, daysAgo: number, fields?: Partial<TradeLoad>): TradeLoad {
  const load = weigh(daysAgo, fields)
  // The latest call ends up first, whatever its `daysAgo`. A load from weigh() alone belongs to no
  // trade.
  trade.loads.unshift(load)
  return load
}

export function sign(trade: Trade, kind: ContractKind, fields: Partial<TradeContract> = {}): TradeContract {
  const { grain = '玉米' } = fields
  const [futures] = futuresOf(grain)
  // Kind 6 gets no `futures`; cover() and price() then use the first futures contract of the
  // grain.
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
  // Contracts are appended, so they stand in the order of the calls, unlike loads and pricings.
  trade.contracts.push(contract)
  return contract
}

export function cover(trade: Trade, contract: TradeContract, fields: Partial<TradeCover> = {}): TradeCover {
  // The product follows from the contract's kind. It also decides the number's infix, the document
  // title and the quantity: "second" covers the whole contract, the others 30 tonnes.
  const product = contract.kind === 1 ? 'Plumyr' : contract.kind === 6 || contract.kind === 7 ? 'second' : 'Trovell'
  const bought = moment(-60 * 24 * 9)
  // Read early so that the log entry of a Trovell cover shows the same status as the cover.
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
  // This has to wait until `fields` is merged, since the pricing arrives there. It replaces a
  // `settlementPrice` given in `fields`.
  if (record.pricing) record.settlementPrice = coverGain(record, record.pricing)
  contract.covers.push(record)
  return record
}

export function price(trade: Trade, contract: TradeContract, fields: Partial<TradePricing> = {}): TradePricing {
  const time = moment(-60 * 24 * 3)
  // Read early so that the first entry of `pricingRecordList` has the same price and quantity as
  // the pricing itself.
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
  // Puts the newest pricing first. Neither the contract nor its loads are changed here.
  trade.pricings.unshift(pricing)
  return pricing
}
