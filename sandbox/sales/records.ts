// Formats loads as sale records (售粮详情), with weights in kilograms and prices in yuan per kilogram.
import type {
  Assay,
  TruckRegistration,
  FirstSettlement,
  SaleFilter,
  SaleRecord,
  SaleStep,
  SecondSettlement,
  Weighing,
} from '@/api/sellInfo'
import type { BankCard } from '@/api/user'
import { add, mul } from '@/utils/decimal'
import { getDateFromToday } from '../core'
import { findCompanyOfDepot } from '../data/depots'
import { isPriced, isSettlementAgreed, getPureWeight, sumTonnes } from '../trade/find'
import { findDepot, getSeasonYear } from '../trade/market'
import { awaitsAddOnPrice } from '../trade/progress'
import { calculateAdvance, calculateAmounts } from '../trade/amounts'
import type { SalesData, DeliveredLoad } from '../trade/records'
import { getPayingCompany } from '../trade/createRecords'
import { getCropSeason, getSettlementSheet } from '../trade/loadViews'

const toKilograms = (weight: number) => mul(weight, 1000)
/** The weight that the seller is paid for, in kilograms. The deduction for impurities is already subtracted. */
const calculateNetWeight = (load: DeliveredLoad) => toKilograms(getPureWeight(load))

const createSeasonId = (year: number) => `SEASON${year}`

export function listSeasons() {
  const currentYear = getSeasonYear(getDateFromToday())
  return [currentYear, currentYear - 1, currentYear - 2].map((year) => ({
    seasonId: createSeasonId(year),
    seasonName: `${year}年产季`,
    seasonFlag: year === currentYear ? 2 : 1,
  }))
}

/** Whether a price is still missing: that of the grain, or that of the Plumyr that covers the load. */
const awaitsPrice = (salesData: SalesData, load: DeliveredLoad) => load.state === 'open' || awaitsAddOnPrice(salesData, load)

/** The stage of a sale record: 1 selling, 2 to settle, 3 being settled, 4 done. */
const getStage = (salesData: SalesData, load: DeliveredLoad) =>
  awaitsPrice(salesData, load) ? 1 : { open: 1, ready: 2, toSign: 3, settling: 3, settled: 4 }[load.state]

/** The seller fixes the price after the delivery. These loads are settled in two steps: an advance payment, and the rest. */
const hasLaterPrice = (salesData: SalesData, load: DeliveredLoad) => ![0, 1, 4].includes(load.method) || awaitsAddOnPrice(salesData, load)

/** Values of the response field `settlementDocstate`, the status of a load's settlement. */
const [READY_TO_SETTLE, SETTLEMENT_CONFIRMED] = [17, 20]

/** The seller can still fix the price at the listed price of any day. */
const isAwaitingListedPrice = ({ method, state }: DeliveredLoad) => method === 2 && state === 'open'

const assayGoods = {
  玉米: { goods: '玉米潮粮', goodsType: 'Y' },
  黄大豆: { goods: '大豆净粮', goodsType: 'D' },
  水稻: { goods: '水稻潮粮', goodsType: 'S' },
} as const

/** The kind of sale: 1 without an order, 2 under an order, 3 for the repayment of a loan. */
const getSaleKind = (load: DeliveredLoad) => (load.paysLoan ? 3 : load.orderNumber ? 2 : 1)
const purchaseTypeCodes = { 1: '10001030', 2: '10001036', 3: '10001031' }

export function getSaleRecord(salesData: SalesData, load: DeliveredLoad): SaleRecord {
  const isPricedLater = hasLaterPrice(salesData, load)
  const isUnpriced = awaitsPrice(salesData, load)
  const state = isSettlementAgreed(load) ? SETTLEMENT_CONFIRMED : isUnpriced ? 0 : READY_TO_SETTLE
  const { amountDue, finalPrice } = calculateAmounts(salesData, load)
  return {
    id: load.code,
    code: load.code,
    purchasetypecode: purchaseTypeCodes[getSaleKind(load)],
    salePersonnelCph: load.plate,
    salePersonnelSfzh: salesData.idNumber,
    datePjrq: load.deliveredAt,
    goodsname: load.grain,
    goodsType: assayGoods[load.grain].goodsType,
    qsCode1Value: String(load.moisture),
    weightJz: calculateNetWeight(load),
    moneyJzdjje: finalPrice,
    ...(isPricedLater && !isUnpriced && { moneyJzprice: finalPrice }),
    checkState: isPricedLater && !isUnpriced ? 1 : 0,
    moneySfkje: isUnpriced ? 0 : amountDue,
    warehousePhone: findCompanyOfDepot(findDepot(load.depot)).phone,
    settlementPrice: load.listPrice,
    ...(isPricedLater
      ? {
          settlementtype: '1',
          settlementtypeDate: load.deliveredAt,
          secondSettlementDocstate: state,
          secondSettlementFlag: isSettlementAgreed(load),
          ...(isAwaitingListedPrice(load) && { settlementDocstate: READY_TO_SETTLE }),
        }
      : { settlementDocstate: state, settlementFlag: isSettlementAgreed(load) }),
    checkPersonnel: `JS${load.code.slice(2)}`,
    secondCode: `DJ${load.code.slice(2)}`,
    statusFlag: getStage(salesData, load) - 1,
    settlementtypePaymentDate: load.settledAt ?? '',
    dateFkrq: load.settledAt ?? '',
  }
}

export function filterLoads(salesData: SalesData, filter: SaleFilter): DeliveredLoad[] {
  const {
    saleType,
    grainType,
    salePersonnelCph: plate = '',
    goodstypename,
    companypurchaseplacename: depot,
    saleStartDate,
    saleEndDate,
  } = filter
  const matchesFilter = (load: DeliveredLoad) =>
    (!filter.code || load.code === filter.code) &&
    (!filter.seasonId || createSeasonId(getSeasonYear(load.deliveredAt)) === filter.seasonId) &&
    (!saleType || getStage(salesData, load) === saleType) &&
    (!grainType || Number(grainType) === getSaleKind(load)) &&
    load.plate.includes(plate) &&
    (!goodstypename || load.grain === goodstypename) &&
    (!depot || load.depot === depot) &&
    (!saleStartDate || load.deliveredAt.slice(0, 10) >= saleStartDate) &&
    (!saleEndDate || load.deliveredAt.slice(0, 10) <= saleEndDate)
  return salesData.loads.filter(matchesFilter).sort((first, second) => (first.deliveredAt < second.deliveredAt ? 1 : -1))
}

/** Status of an advance payment: signed, paid. */
const [SIGNED, PAID] = [2, 3]

export function calculateSaleTotals(salesData: SalesData, filter: SaleFilter) {
  const loads = filterLoads(salesData, filter)
  const sum = (selectedLoads: DeliveredLoad[]) => add(0, ...selectedLoads.map((load) => calculateAmounts(salesData, load).amountDue))
  // Advance payments count as income, whatever the load's state.
  const listAdvances = (...statuses: number[]) => {
    const codes = salesData.advances.filter(({ status }) => statuses.includes(status)).flatMap((advance) => advance.loadCodes)
    return loads.filter(({ code }) => codes.includes(code)).map(calculateAdvance)
  }
  return {
    totalSettlement: add(sum(loads.filter(({ state }) => state !== 'open')), ...listAdvances(SIGNED, PAID)),
    totalPayment: add(sum(loads.filter(({ state }) => state === 'settled')), ...listAdvances(PAID)),
    // In tonnes, like the totals on the pages for settlements and orders.
    totalWeight: sumTonnes(loads),
    batchCode: listSeasons().find((season) => season.seasonId === filter.seasonId)?.seasonName ?? listSeasons()[0].seasonName,
  }
}

// ---- details of a load ----

export const getTruckRegistration = (salesData: SalesData, load: DeliveredLoad, card?: BankCard): TruckRegistration => ({
  companypurchaseplacename: load.depot,
  salePersonnelCph: load.plate,
  departmentname: getPayingCompany(salesData, load),
  batchname: getCropSeason(load),
  goodstypename: load.grain,
  salePersonnelYhkh: card ? `${card.cardNo.slice(0, 4)} **** **** ${card.cardNo.slice(-4)}` : '',
  salePersonnelYhkhOpenbank: card?.bankName ?? '',
  salePersonnelYhkhUser: card?.masterName ?? '',
})

export const getWeighing = (load: DeliveredLoad): Weighing => ({
  weightMz: toKilograms(load.gross),
  dateMjrq: load.deliveredAt,
  weightPz: toKilograms(load.tare),
  datePjrq: load.deliveredAt,
  weightJz: calculateNetWeight(load),
  weightCzkz: toKilograms(load.deduction),
})

export function getAssay(salesData: SalesData, load: DeliveredLoad): Assay {
  const { qualityDetails = [] } = getSettlementSheet(salesData, load)
  const fields = qualityDetails.map((quality, index) => {
    const field = `qsCode${index + 1}` as const
    return {
      [`${field}Name`]: quality.qualityName.replace(/\(.*/, ''),
      [`${field}Value`]: quality.qualityValue,
      [`${field}MoneyKjje`]: quality.qualityDiscount,
      [`${field}MoneyZjje`]: quality.qualityIncreasePrice,
      [`${field}WeightKzsl`]: quality.qualityDeductWeight && toKilograms(quality.qualityDeductWeight),
    }
  })
  return Object.assign({ goods: assayGoods[load.grain].goods, gradecode: `G${load.grade}` }, ...fields)
}

/** Returns a load's first settlement. If the load is priced later, its first settlement is the advance payment. */
export function getFirstSettlement(salesData: SalesData, load: DeliveredLoad): FirstSettlement[] {
  const { amountDue, advance, finalPrice } = calculateAmounts(salesData, load)
  if (!hasLaterPrice(salesData, load)) {
    return isPriced(load) ? [{ moneyJzdjje: finalPrice, moneyDryje: 0, moneyByproductje: 0, moneySfkje: amountDue, moneyUnload: 0 }] : []
  }
  const advanceFields = { prepaymentrate: 80, prepaymentamount: advance, estimateinterestrate: 0, estimateinterest: 0, moneyUnload: 0 }
  return advance ? [{ ...advanceFields, moneySfkje: advance }] : []
}

export function getSecondSettlement(salesData: SalesData, load: DeliveredLoad): SecondSettlement[] {
  if (!hasLaterPrice(salesData, load) || awaitsPrice(salesData, load)) return []
  const { amountDue, finalPrice } = calculateAmounts(salesData, load)
  return [{ moneyJzprice: finalPrice, pricesource: 1, moneyYfkje: amountDue, moneyInterest: 0, moneyUnload: 0, moneySfkje: amountDue }]
}

export function listSaleSteps(salesData: SalesData, load: DeliveredLoad): SaleStep[] {
  const { cardOpeningTime, inspectionTime, tareInspectionTime } = getSettlementSheet(salesData, load)
  const isPricedLater = hasLaterPrice(salesData, load)
  const pricedAt = awaitsPrice(salesData, load) ? undefined : load.pricedAt
  const income = pricedAt ? calculateAmounts(salesData, load).extraIncome : undefined
  const createStep = (key: SaleStep['key'], date?: string, more: Partial<SaleStep> = {}): SaleStep => ({
    key,
    achieve: !!date,
    date,
    ...more,
  })
  return [
    createStep('card', cardOpeningTime, isPricedLater ? { settlementType: '1' } : {}),
    createStep('test', inspectionTime),
    createStep('weight', tareInspectionTime),
    // For loads that are priced later, the first settlement exists only with an advance payment.
    ...(!isPricedLater ? [createStep('settlement', load.settledAt), createStep('payment', load.settledAt)] : []),
    ...(isPricedLater && load.advanceNo ? [createStep('settlement', load.deliveredAt), createStep('payment', load.deliveredAt)] : []),
    ...(isPricedLater ? [createStep('secondSettlement', pricedAt, { income }), createStep('secondPayment', load.settledAt)] : []),
  ]
}
