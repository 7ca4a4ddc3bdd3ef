// The loads of the trade as the book of sales shows them, with weights in kilograms and prices in yuan per kilogram.
import type { Assay, CardOpening, FirstSettlement, SaleFilter, SaleRecord, SaleStep, SecondSettlement, Weighing } from '@/api/sellInfo'
import type { BankCard } from '@/api/user'
import { add, div, mul, sub } from '@/utils/decimal'
import { day } from '../core'
import { companyOfDepot } from '../data/depots'
import { isSettlementAgreed, pureWeight, totalTonnes } from '../trade/find'
import { findDepot } from '../trade/market'
import { settleableLoads } from '../trade/progress'
import { advanceAmount, roundToCents, calculateAmounts } from '../trade/amounts'
import type { Trade, TradeLoad } from '../trade/records'
import { settlementSheet } from '../trade/loadViews'

const kilograms = (weight: number) => mul(weight, 1000)
/** The weight that is paid: the deduction for impurities is already off, so that weight times price is the amount. */
const netWeight = (load: TradeLoad) => kilograms(pureWeight(load))

/** Every season begins with the harvest in October. */
const yearOf = (date: string) => Number(date.slice(0, 4)) - (date.slice(5, 7) < '10' ? 1 : 0)
const seasonId = (year: number) => `SEASON${year}`

export function seasons() {
  const now = yearOf(day())
  return [now, now - 1, now - 2].map((year) => ({
    seasonId: seasonId(year),
    seasonName: `${year}年产季`,
    seasonFlag: year === now ? 2 : 1,
  }))
}

/** 1 selling, 2 to settle, 3 being settled, 4 done. */
const stages = { open: 1, ready: 2, toSign: 3, settling: 3, settled: 4 }

/** Settled in two stages: an advance first, and the rest once the price is fixed. */
const isPricedLater = ({ method }: TradeLoad) => method !== 0 && method !== 1 && method !== 4

const READY = 17
const DONE = 20

/** The seller may take the posted price on any day. */
const waitsForPrice = ({ method, state }: TradeLoad) => method === 2 && state === 'open'

const assays = {
  玉米: { goods: '玉米潮粮', letter: 'Y' },
  黄大豆: { goods: '大豆净粮', letter: 'D' },
  水稻: { goods: '水稻潮粮', letter: 'S' },
} as const

/** 1 ordinary grain, 2 grain of an order, 3 grain that pays back a loan. */
const kindOf = (load: TradeLoad) => (load.paysLoan ? 3 : load.orderNumber ? 2 : 1)
const kinds = { 1: '10001030', 2: '10001036', 3: '10001031' }

export function saleRecord(trade: Trade, load: TradeLoad): SaleRecord {
  const later = isPricedLater(load)
  const isOpen = load.state === 'open'
  const state = isSettlementAgreed(load) ? DONE : settleableLoads(trade, [load]).length ? READY : 0
  const { due, final } = calculateAmounts(trade, load)
  return {
    id: load.code,
    code: load.code,
    purchasetypecode: kinds[kindOf(load)],
    salePersonnelCph: load.plate,
    salePersonnelSfzh: trade.idNumber,
    datePjrq: load.arrivedAt,
    goodsname: load.grain,
    goodsType: assays[load.grain].letter,
    qsCode1Value: String(load.moisture),
    weightJz: netWeight(load),
    moneyJzdjje: final,
    ...(later && !isOpen && { moneyJzprice: final }),
    checkState: later && !isOpen ? 1 : 0,
    moneySfkje: isOpen ? 0 : due,
    warehousePhone: companyOfDepot(findDepot(load.depot)).phone,
    settlementPrice: load.listPrice,
    ...(later
      ? {
          settlementtype: '1',
          settlementtypeDate: load.arrivedAt,
          secondSettlementDocstate: state,
          secondSettlementFlag: isSettlementAgreed(load),
          ...(waitsForPrice(load) && { settlementDocstate: READY }),
        }
      : { settlementDocstate: state, settlementFlag: isSettlementAgreed(load) }),
    checkPersonnel: `JS${load.code.slice(2)}`,
    secondCode: `DJ${load.code.slice(2)}`,
    statusFlag: load.state === 'settled' ? 3 : stages[load.state] - 1,
    settlementtypePaymentDate: load.settledAt ?? '',
    dateFkrq: load.settledAt ?? '',
  }
}

export function filterLoads({ loads }: Trade, filter: SaleFilter): TradeLoad[] {
  const {
    saleType,
    grainType,
    salePersonnelCph: plate = '',
    goodstypename,
    companypurchaseplacename: depot,
    saleStartDate,
    saleEndDate,
  } = filter
  const fits = (load: TradeLoad) =>
    (!filter.code || load.code === filter.code) &&
    (!filter.seasonId || seasonId(yearOf(load.arrivedAt)) === filter.seasonId) &&
    (!saleType || stages[load.state] === saleType) &&
    (!grainType || Number(grainType) === kindOf(load)) &&
    load.plate.includes(plate) &&
    (!goodstypename || load.grain === goodstypename) &&
    (!depot || load.depot === depot) &&
    (!saleStartDate || load.arrivedAt.slice(0, 10) >= saleStartDate) &&
    (!saleEndDate || load.arrivedAt.slice(0, 10) <= saleEndDate)
  return loads.filter(fits).sort((one, other) => (one.arrivedAt < other.arrivedAt ? 1 : -1))
}

/** How far an advance has come. */
const [SIGNED, PAID] = [2, 3]

export function saleTotals(trade: Trade, filter: SaleFilter) {
  const loads = filterLoads(trade, filter)
  const sum = (some: TradeLoad[]) => add(0, ...some.map((load) => calculateAmounts(trade, load).due))
  // Advances are income as well, whatever has become of the load since.
  const advances = (...statuses: number[]) => {
    const codes = trade.advances.filter(({ status }) => statuses.includes(status)).flatMap((advance) => advance.loadCodes)
    return loads.filter(({ code }) => codes.includes(code)).map(advanceAmount)
  }
  return {
    totalSettlement: add(sum(loads.filter(({ state }) => state !== 'open')), ...advances(SIGNED, PAID)),
    totalPayment: add(sum(loads.filter(({ state }) => state === 'settled')), ...advances(PAID)),
    // As the homes of settlements and orders count what was delivered.
    totalWeight: totalTonnes(loads),
    batchCode: seasons().find((season) => season.seasonId === filter.seasonId)?.seasonName ?? seasons()[0].seasonName,
  }
}

// ---- one load in detail ----

export const cardOpening = (load: TradeLoad, card?: BankCard): CardOpening => ({
  companypurchaseplacename: load.depot,
  salePersonnelCph: load.plate,
  departmentname: findDepot(load.depot).companyName,
  batchname: `${yearOf(load.arrivedAt)}年${load.grain}`,
  goodstypename: load.grain,
  salePersonnelYhkh: card ? `${card.cardNo.slice(0, 4)} **** **** ${card.cardNo.slice(-4)}` : '',
  salePersonnelYhkhOpenbank: card?.bankName ?? '',
  salePersonnelYhkhUser: card?.masterName ?? '',
})

export const weighing = (load: TradeLoad): Weighing => ({
  weightMz: kilograms(load.gross),
  dateMjrq: load.arrivedAt,
  weightPz: kilograms(load.tare),
  datePjrq: load.arrivedAt,
  weightJz: netWeight(load),
  weightCzkz: kilograms(load.deduction),
})

export function assay(trade: Trade, load: TradeLoad): Assay {
  const { qualityDetails = [] } = settlementSheet(trade, load)
  const fields = qualityDetails.map((quality, index) => {
    const place = `qsCode${index + 1}` as const
    return {
      [`${place}Name`]: quality.qualityName.replace(/\(.*/, ''),
      [`${place}Value`]: quality.qualityValue,
      [`${place}MoneyKjje`]: quality.qualityDiscount,
      [`${place}MoneyZjje`]: quality.qualityIncreasePrice,
      [`${place}WeightKzsl`]: quality.qualityDeductWeight && kilograms(quality.qualityDeductWeight),
    }
  })
  return Object.assign({ goods: assays[load.grain].goods, gradecode: `G${load.grade}` }, ...fields)
}

/** Of a load that is priced later it is the advance. */
export function firstSettlement(trade: Trade, load: TradeLoad): FirstSettlement[] {
  const { due, advance, final } = calculateAmounts(trade, load)
  if (!isPricedLater(load)) {
    const isKnown = load.state !== 'open'
    return isKnown ? [{ moneyJzdjje: final, moneyDryje: 0, moneyByproductje: 0, moneySfkje: due, moneyUnload: 0 }] : []
  }
  const share = { prepaymentrate: 80, prepaymentamount: advance, estimateinterestrate: 0, estimateinterest: 0, moneyUnload: 0 }
  return advance ? [{ ...share, moneySfkje: advance }] : []
}

export function secondSettlement(trade: Trade, load: TradeLoad): SecondSettlement[] {
  if (!isPricedLater(load) || load.state === 'open') return []
  const { due, final } = calculateAmounts(trade, load)
  return [{ moneyJzprice: final, pricesource: 1, moneyYfkje: due, moneyInterest: 0, moneyUnload: 0, moneySfkje: due }]
}

export function saleSteps(trade: Trade, load: TradeLoad): SaleStep[] {
  const { cardOpeningTime, inspectionTime, tareInspectionTime } = settlementSheet(trade, load)
  const later = isPricedLater(load)
  const { amount } = calculateAmounts(trade, load)
  const atDayPrice = mul(div(amount, load.price ?? load.listPrice), load.listPrice)
  const income = later && load.price ? roundToCents(Math.max(0, sub(amount, atDayPrice))) : 0
  const step = (key: SaleStep['key'], date?: string, more: Partial<SaleStep> = {}): SaleStep => ({ key, achieve: !!date, date, ...more })
  return [
    step('card', cardOpeningTime, later ? { settlementType: '1' } : {}),
    step('test', inspectionTime),
    step('weight', tareInspectionTime),
    // Of what is priced later only an advance is settled first.
    ...(!later ? [step('settlement', load.confirmedAt), step('payment', load.settledAt)] : []),
    ...(later && load.advanceNo ? [step('settlement', load.arrivedAt), step('payment', load.arrivedAt)] : []),
    ...(later ? [step('secondSettlement', load.pricedAt, { income }), step('secondPayment', load.settledAt)] : []),
  ]
}
