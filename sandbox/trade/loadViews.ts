// How a load looks in the replies: it has many faces, but always the same figures.
import type { AppointmentLoad, AppointmentSheet, DepotLoads, Load, SettlementSheet, WeighedLoad } from '@/api/settlement'
import type { LoadSummary, ReturnSummary } from '@/api/summerOrder'
import { add, div, mul, sub } from '@/utils/decimal'
import { timestamp } from '../core'
import type { Grain } from '../data/depots'
import type { SettlementMethod, Trade, TradeLoad } from './records'
import { isAwaitingDepotPrice, isPriced, pureWeight, totalTonnes } from './find'
import { loadPricingDeadline } from './deadlines'
import { findDepot, moistureDiscount } from './market'
import { roundToCents, calculateAmounts } from './amounts'
import { settleableLoads } from './progress'

/** What else the laboratory measures of each grain, from the best grade down. It changes nothing about the price. */
const findings: Record<Grain, [name: string, best: number, step: number][]> = {
  玉米: [
    ['生霉(%)', 0.3, 0.2],
    ['热损伤粒(%)', 0.1, 0],
    ['不完善粒(%)', 2.1, 0.8],
    ['霉变(%)', 0.1, 0.1],
    ['破碎粒(%)', 1.2, 0.5],
  ],
  黄大豆: [
    ['完整粒率(%)', 94.5, -2],
    ['蛋白(%)', 39.5, 0],
    ['热损伤粒(%)', 0.1, 0.1],
    ['损伤粒(%)', 2.2, 0.9],
    ['未熟(%)', 0.6, 0.3],
    ['破碎粒(%)', 1.1, 0.4],
  ],
  水稻: [
    ['出糙率(%)', 81.2, -1.5],
    ['生霉(%)', 0.1, 0.1],
    ['整精米(%)', 66.4, -2],
    ['谷外糙米(%)', 0.6, 0.3],
    ['黄粒米(%)', 0.2, 0.1],
    ['互混(%)', 1, 0.4],
  ],
}

const signProgress = { open: 0, ready: 4, toSign: 1, settling: 2, settled: 3 }

export function settlementSheet(trade: Trade, load: TradeLoad): SettlementSheet {
  const { unitPrice, fixed, final, income, amount, fee, advance, penalty, reward, subsidy, due } = calculateAmounts(trade, load)
  const isSecond = load.method === 6 || load.method === 7
  // Such a price is the same for wet grain.
  const isAgreedBefore = load.method >= 3 && load.method <= 5
  const discount = isAgreedBefore ? 0 : moistureDiscount(load.listPrice, load.grain, load.moisture)
  const arrived = Date.parse(load.arrivedAt.replace(' ', 'T'))
  const before = (minutes: number) => timestamp((arrived - Date.now()) / 60_000 - (load.isLive ? minutes / 60 : minutes))
  return {
    entryRegistrationNumber: load.code,
    licensePlateNumber: load.plate,
    storageLocation: load.depot,
    grainAttribute: load.grain,
    grainGrade: `等级${load.grade}`,
    cropSeason: `${load.arrivedAt.slice(0, 4)}年${load.method === 4 || load.method === 5 ? '夏' : '秋'}季`,
    customerName: trade.seller,
    // Sheets know one way of futures pricing, whatever the season.
    settlementMethod: String(load.method === 5 ? 3 : load.method),
    // 1: the figures are known, but not agreed on.
    settlementStatus: { open: 0, ready: 1, toSign: 3, settling: 3, settled: 4 }[load.state],
    settlementConfirmStatus: { open: 0, ready: 1, toSign: 2, settling: 3, settled: 3 }[load.state],
    settlementSignWorkFlowId: load.fileId,
    settlementSignPdfOssId: load.fileId,
    signProgress: signProgress[load.state],
    advancePaymentStatus: load.advanceNo ? 1 : 0,

    cardOpeningTime: before(55),
    inspectionTime: before(42),
    grossInspectionTime: before(30),
    tareInspectionTime: load.arrivedAt,
    pricingApplicationTime: load.pricedAt,
    settlementConfirmationTime: load.confirmedAt,
    settlementTime: load.settledAt,

    grossWeight: load.gross,
    tareWeight: load.tare,
    netWeight: sub(load.gross, load.tare),
    pureWeight: pureWeight(load),
    deductionWeight: load.deduction,
    dryConversionQuantity: load.grain === '玉米' ? roundToCents(mul(pureWeight(load), (100 - load.moisture) / 86)) : undefined,
    qualityDetails: [
      {
        qualityName: '水分(%)',
        qualityValue: load.moisture,
        qualityDiscount: Math.max(0, discount),
        qualityIncreasePrice: Math.max(0, -discount),
      },
      { qualityName: '杂质(%)', qualityValue: roundToCents(0.6 + load.grade * 0.2), qualityDeductWeight: load.deduction },
      ...(load.grain === '玉米' ? [{ qualityName: '容重(g/L)', qualityValue: 728 - load.grade * 14 }] : []),
      ...findings[load.grain].map(([qualityName, best, step]) => ({
        qualityName,
        qualityValue: roundToCents(add(best, mul(step, load.grade - 1))),
      })),
    ],

    settlementPrice: load.method === 1 ? final : load.listPrice,
    settlementPriceSecond: isPriced(load) ? (load.lockedPrice ?? div(fixed, 1000)) : undefined,
    // While its price is open, nobody knows what it brings.
    ...(isPriced(load) && { settlementPriceFinal: final, settlementAmount: amount, remainingPayableAmount: due }),
    ...(load.pricingNumber && isPriced(load) && { futuresPricingPrice: fixed }),
    ...(load.method === 4 && { summerSpotPrice: mul(unitPrice, 1000), basePrice: mul(unitPrice, 1000) }),
    ...(isSecond && { basePrice: mul(load.listPrice, 1000) }),
    // The right to a better listed price only costs something; all other add-ons bring or cost.
    ...(load.method === 7 ? { deliveryPrice: sub(0, income) } : { trovellSettlementPrice: income }),
    advancePaymentAmount: advance,
    advancePayment: advance,
    penaltyAmount: penalty,
    pricingServiceFee: fee,
    greenChannelFee: 0,
    agriculturalRewardPoints: reward,
    orderScoreDeduction: subsidy,
  }
}

/** A load as the pages that choose loads list it. */
export const loadRow = (trade: Trade, load: TradeLoad): Load => ({
  code: load.code,
  salePersonnelCph: load.plate,
  pureWeight: pureWeight(load),
  moneyDjje: load.price ?? load.listPrice,
  datePjrq: load.arrivedAt,
  pricingDeadlineTime: loadPricingDeadline(load),
  orderContractNumber: load.orderNumber,
  advancePaymentStatus: load.advanceNo ? 1 : 0,
  settlementConfirmStatus: settleableLoads(trade, [load]).length,
})

export const weighedLoadRow = (load: TradeLoad): WeighedLoad => ({
  entryRegistrationNumber: load.code,
  tareInspectionTime: load.arrivedAt,
  licensePlateNumber: load.plate,
  pureWeight: pureWeight(load),
  trovellApplicationNumber: load.addOnNumber,
  trovellIndicator: load.addOnNumber ? '2' : '0',
})

function groupBy<T>(rows: T[], key: (row: T) => string): [string, T[]][] {
  const groups = new Map<string, T[]>()
  for (const row of rows) groups.set(key(row), [...(groups.get(key(row)) ?? []), row])
  return [...groups]
}

/** By depot, and in it by grain. */
export const groupByDepot = (trade: Trade, loads: TradeLoad[]): DepotLoads[] =>
  groupBy(loads, ({ depot }) => depot).map(([storeLocation, own]) => ({
    storeLocation,
    grainResult: groupBy(own, ({ grain }) => grain).map(([grainType, cars]) => ({
      grainType,
      detail: cars.map((load) => loadRow(trade, load)),
    })),
  }))

// ---- what was delivered of each grain ----

const summary = (trade: Trade, loads: TradeLoad[]): LoadSummary => ({
  grainDayCount: loads.length,
  grainDayWeight: totalTonnes(loads),
  grainDayPricingCount: loads.filter((load) => load.state === 'open' && !isAwaitingDepotPrice(load)).length,
  grainDaySettlementCount: settleableLoads(trade, loads).length,
})

export function deliverySummaries(trade: Trade): Record<string, ReturnSummary> {
  const heads = groupBy(trade.loads, ({ grain }) => grain).map(([grainAttribute, own]): [string, ReturnSummary] => {
    const by = (...methods: SettlementMethod[]) => own.filter(({ method }) => methods.includes(method))
    return [
      grainAttribute,
      {
        grainAttribute,
        totalGoodsWeight: totalTonnes(own),
        totalCarNum: own.length,
        waitChooseCarNum: by(0).length,
        waiChooseWeight: totalTonnes(by(0)),
        returnDayListDetail: summary(trade, by(1)),
        futuresPricingDetail: summary(trade, by(3)),
        summerDetail: summary(trade, by(4)),
        summerFuturesDetail: summary(trade, by(5)),
        futuresRepricingDetail: summary(trade, by(6)),
        listRepricingDetail: summary(trade, by(7)),
      },
    ]
  })
  return Object.fromEntries(heads)
}

// ---- the same loads for who follows an appointment ----

const kilograms = (weight: number) => mul(weight, 1000)

/**
 * Whatever contract they came under. What the seller still has to price isn't there yet: that is asked for with its contract,
 * as a signature is with its sheet.
 */
export function appointmentLoads(trade: Trade): TradeLoad[] {
  const open = new Set(settleableLoads(trade, trade.loads))
  return trade.loads.filter((load) => isAwaitingDepotPrice(load) || ['settling', 'settled'].includes(load.state) || open.has(load))
}

/** 0 waits for the depot, 1 settled, 2 waits for the seller. */
const appointmentState = ({ state }: TradeLoad) => (state === 'settled' ? 1 : state === 'ready' ? 2 : 0)

/** As far as it has come. */
export const settlementTime = ({ arrivedAt, pricedAt = arrivedAt, confirmedAt = pricedAt, settledAt = confirmedAt }: TradeLoad) => settledAt

export function appointmentLoadRow(trade: Trade, load: TradeLoad): AppointmentLoad {
  const { final, due } = calculateAmounts(trade, load)
  const state = appointmentState(load)
  return {
    id: load.code,
    entryRegistrationNo: load.code,
    settlementCode: load.code,
    settlementDate: settlementTime(load).slice(0, 10),
    tareTime: load.arrivedAt,
    state,
    licensePlateNumber: load.plate,
    grainSeller: trade.seller,
    companyName: load.depot,
    productCategoriesName: load.grain,
    pureWeight: kilograms(pureWeight(load)),
    ...(isPriced(load) && { settlementUnitPrice: final, amountActuallyPaid: due }),
    grainCollectionTime: load.arrivedAt.slice(0, 4),
    grainHarvestTime: load.arrivedAt.slice(0, 4),
    identityCardNo: trade.idNumber,
  }
}

export function appointmentSheet(trade: Trade, load: TradeLoad): AppointmentSheet {
  const { unitPrice, final, due, penalty, reward } = calculateAmounts(trade, load)
  const { qualityDetails = [], inspectionTime } = settlementSheet(trade, load)
  return {
    customerInfo: { grainSeller: trade.seller, licensePlateNumber: load.plate },
    checkWeighingInfo: {
      grossWeight: kilograms(load.gross),
      tare: kilograms(load.tare),
      netWeight: kilograms(sub(load.gross, load.tare)),
    },
    settlementInfoDTO: {
      settlementDate: load.settledAt,
      indicatorDeductionSum: kilograms(load.deduction),
      pureWeight: kilograms(pureWeight(load)),
      // Before the assay: what it took off and added stands in its table.
      standardUnitPrice: qualityDetails.reduce(
        (price, { qualityDiscount = 0, qualityIncreasePrice = 0 }) => sub(add(price, qualityDiscount), qualityIncreasePrice),
        unitPrice,
      ),
      ...(isPriced(load) && { netWeightUnitPrice: final, settlementUnitPrice: final, amountActuallyPaid: due }),
      breakAmount: penalty,
      agriculturalRewardPoints: reward,
      siteName: load.depot,
      companyName: findDepot(load.depot).companyName,
      settlementClerkName: '王丽娟',
    },
    inspectionInfo: {
      firstSaveTime: inspectionTime,
      grainLevelName: `${load.grade}等`,
      productCategoriesName: load.grain,
      materialName: load.grain,
      analyst: '李春梅',
      sampler: '张志国',
      inspectionStandardDetailList: qualityDetails.map((detail, index) => ({
        id: String(index + 1),
        inspectionIndicatorName: detail.qualityName.replace(/\(.*/, ''),
        inspectionResult: detail.qualityValue,
        unit: /\((.*)\)/.exec(detail.qualityName)?.[1],
        priceDiscount: detail.qualityDiscount,
        priceIncrease: detail.qualityIncreasePrice,
        deduction: detail.qualityDeductWeight && kilograms(detail.qualityDeductWeight),
      })),
    },
    acquisitionInfo: { companyName: findDepot(load.depot).companyName },
  }
}
