// Formats loads for the different responses that contain them.
import type { AppointmentLoad, AppointmentSheet, DepotLoads, Load, SettlementSheet, WeighedLoad } from '@/api/settlement'
import type { LoadSummary, DeliverySummary } from '@/api/summerOrder'
import { add, div, mul, sub } from '@/utils/decimal'
import { getTimestamp } from '../core'
import type { Grain } from '../data/depots'
import type { SettlementMethod, SalesData, DeliveredLoad } from './records'
import { isAwaitingDepotPrice, isPriced, getPureWeight, sumTonnes } from './find'
import { getLoadPricingDeadline } from './deadlines'
import { findDepot, calculateMoistureDiscount, getSeasonYear } from './market'
import { roundToCents, calculateAmounts } from './amounts'
import { listSettleableLoads } from './progress'

/** Laboratory values on the settlement sheet: the value for grade 1, and the change with each lower grade. They don't affect the price. */
const qualityIndicators: Record<Grain, [name: string, gradeOneValue: number, changePerGrade: number][]> = {
  玉米: [
    ['生霉(%)', 0.3, 0.2],
    ['热损伤粒(%)', 0.1, 0],
    ['不完善粒(%)', 2.1, 0.8],
    ['霉变(%)', 0.1, 0.1],
    ['破碎粒(%)', 1.2, 0.5],
  ],
  黄大豆: [
    ['完整粒率(%)', 96.5, -5],
    ['蛋白(%)', 39.5, 0],
    ['热损伤粒(%)', 0.1, 0.1],
    ['损伤粒(%)', 0.8, 0.9],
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

/**
 * The numbers don't follow the order of the states: a "ready" load has 4, while the later states
 * "toSign", "settling" and "settled" have 1 to 3. Look them up here and don't compare them with <
 * or >.
 */
const signProgress = { open: 0, ready: 4, toSign: 1, settling: 2, settled: 3 }

/** The name of the batch (货品批次): the last summer for loads of summer orders (methods 4 and 5), otherwise the last autumn. */
export const getCropSeason = ({ method, deliveredAt }: DeliveredLoad) =>
  method === 4 || method === 5 ? `${getSeasonYear(deliveredAt, '05')}年夏季` : `${getSeasonYear(deliveredAt)}年秋季`

/**
 * Builds the sheet from the load's own fields and one call of calculateAmounts. The weights here
 * stay in tonnes. Fields that apply only to some loads are spread in behind a condition, and
 * spreading false adds nothing, so those keys are absent instead of holding 0 or undefined.
 * getAppointmentSheet takes its quality values and inspection time from this result, so a change
 * to `qualityDetails` shows up there too.
 */
export function getSettlementSheet(salesData: SalesData, load: DeliveredLoad): SettlementSheet {
  // The prices come in two scales: `fixedPrice` is per tonne, whereas `unitPrice` is a thousandth
  // of that scale, like the load's `listPrice`. That is why the sheet divides the first by 1000
  // and multiplies the others by 1000. A `fixedPrice` of 2260 gives a `settlementPriceSecond` of
  // 2.26, unless the load has a `lockedPrice`, which goes first.
  const { unitPrice, fixedPrice, finalPrice, addOnIncomePerTonne, grainValue, fee, advance, penalty, reward, subsidy, amountDue } =
    calculateAmounts(salesData, load)
  // For these two methods `basePrice` comes from the list price, and for method 4 from
  // `unitPrice`. The two spreads below can't overwrite each other, because a load has one method.
  const isSecondPricing = load.method === 6 || load.method === 7
  // With the settlement methods 3 to 5, the price is agreed in advance and doesn't depend on moisture.
  const hasAgreedPrice = load.method >= 3 && load.method <= 5
  // The discount has a sign: above 0 it lowers the price, below 0 it raises it. The sheet splits
  // it into two fields that are never negative, so -0.02 becomes a `qualityDiscount` of 0 and a
  // `qualityIncreasePrice` of 0.02. For an agreed price both are 0.
  const discount = hasAgreedPrice ? 0 : calculateMoistureDiscount(load.listPrice, load.grain, load.moisture)
  // With a "T" in place of the space, the text is in the ISO form, which Date.parse reads as local
  // time. Parsing the form with a space is left to each JavaScript engine.
  const deliveryTime = Date.parse(load.deliveredAt.replace(' ', 'T'))
  // getTimestamp expects an offset from now in minutes, so the delivery time is first turned into
  // such an offset. For a load delivered 120 minutes ago, 55 minutes before the delivery is -120 -
  // 55 = -175. With `hasFastSteps` the minutes count as seconds, so the same step lies 55 seconds
  // before the delivery. In both cases the card opening, inspection and gross weighing keep their
  // order.
  const getTimeBeforeDelivery = (minutes: number) =>
    getTimestamp((deliveryTime - Date.now()) / 60_000 - (load.hasFastSteps ? minutes / 60 : minutes))
  // The two status fields group the states differently: `settlementStatus` gives 3 for both
  // "toSign" and "settling", and `settlementConfirmStatus` gives 3 for both "settling" and
  // "settled". Only the pair tells all five states apart. The dry quantity converts maize to 14%
  // moisture: 43 tonnes at 16% give 43 × 84 / 86 = 42. Laboratory values move with the grade,
  // counted from grade 1: the first maize indicator is 0.3 + 0.2 × 2 = 0.7 at grade 3.
  return {
    entryRegistrationNumber: load.code,
    licensePlateNumber: load.plate,
    storageLocation: load.depot,
    grainAttribute: load.grain,
    grainGrade: `等级${load.grade}`,
    cropSeason: getCropSeason(load),
    customerName: salesData.sellerName,
    // Settlement sheets use 3 for every futures pricing, also for summer futures (5).
    settlementMethod: String(load.method === 5 ? 3 : load.method),
    // Status: 0 no price yet, 1 to be confirmed, 3 being settled, 4 paid.
    settlementStatus: { open: 0, ready: 1, toSign: 3, settling: 3, settled: 4 }[load.state],
    settlementConfirmStatus: { open: 0, ready: 1, toSign: 2, settling: 3, settled: 3 }[load.state],
    settlementSignWorkFlowId: load.fileId,
    settlementSignPdfOssId: load.fileId,
    signProgress: signProgress[load.state],
    advancePaymentStatus: load.advanceNo ? 1 : 0,

    cardOpeningTime: getTimeBeforeDelivery(55),
    inspectionTime: getTimeBeforeDelivery(42),
    grossInspectionTime: getTimeBeforeDelivery(30),
    tareInspectionTime: load.deliveredAt,
    pricingApplicationTime: load.pricedAt,
    settlementConfirmationTime: load.confirmedAt,
    settlementTime: load.settledAt,

    grossWeight: load.gross,
    tareWeight: load.tare,
    netWeight: sub(load.gross, load.tare),
    pureWeight: getPureWeight(load),
    deductionWeight: load.deduction,
    dryConversionQuantity: load.grain === '玉米' ? roundToCents(mul(getPureWeight(load), (100 - load.moisture) / 86)) : undefined,
    qualityDetails: [
      {
        qualityName: '水分(%)',
        qualityValue: load.moisture,
        qualityDiscount: Math.max(0, discount),
        qualityIncreasePrice: Math.max(0, -discount),
      },
      { qualityName: '杂质(%)', qualityValue: roundToCents(0.4 + load.grade * 0.2), qualityDeductWeight: load.deduction },
      ...(load.grain === '玉米' ? [{ qualityName: '容重(g/L)', qualityValue: 742 - load.grade * 18 }] : []),
      ...qualityIndicators[load.grain].map(([qualityName, gradeOneValue, changePerGrade]) => ({
        qualityName,
        qualityValue: roundToCents(add(gradeOneValue, mul(changePerGrade, load.grade - 1))),
      })),
    ],

    settlementPrice: load.method === 1 ? finalPrice : load.listPrice,
    settlementPriceSecond: isPriced(load) ? (load.lockedPrice ?? div(fixedPrice, 1000)) : undefined,
    // A load without a fixed price has no amount yet.
    ...(isPriced(load) && { settlementPriceFinal: finalPrice, settlementAmount: grainValue, remainingPayableAmount: amountDue }),
    ...(load.pricingNumber && isPriced(load) && { futuresPricingPrice: fixedPrice }),
    ...(load.method === 4 && { summerSpotPrice: mul(unitPrice, 1000), basePrice: mul(unitPrice, 1000) }),
    ...(isSecondPricing && { basePrice: mul(load.listPrice, 1000) }),
    // With method 7 (second pricing at the listed price) the add-on only has a cost. With other methods it has a gain or a loss.
    ...(load.method === 7 ? { deliveryPrice: sub(0, addOnIncomePerTonne) } : { trovellSettlementPrice: addOnIncomePerTonne }),
    advancePaymentAmount: advance,
    advancePayment: advance,
    penaltyAmount: penalty,
    pricingServiceFee: fee,
    greenChannelFee: 0,
    agriculturalRewardPoints: reward,
    orderScoreDeduction: subsidy,
  }
}

/** A load as a row of the lists in which the seller selects loads. */
export const toLoadRow = (salesData: SalesData, load: DeliveredLoad): Load => ({
  code: load.code,
  salePersonnelCph: load.plate,
  pureWeight: getPureWeight(load),
  moneyDjje: calculateAmounts(salesData, load).finalPrice,
  datePjrq: load.deliveredAt,
  pricingDeadlineTime: getLoadPricingDeadline(load),
  orderContractNumber: load.orderNumber,
  advancePaymentStatus: load.advanceNo ? 1 : 0,
  settlementConfirmStatus: listSettleableLoads(salesData, [load]).length,
})

/**
 * Both add-on fields come from `addOnNumber`, so the indicator can't contradict the number. Unlike
 * toLoadRow, this row has no price, so it needs neither the sales data nor calculateAmounts.
 */
export const toWeighedLoadRow = (load: DeliveredLoad): WeighedLoad => ({
  entryRegistrationNumber: load.code,
  tareInspectionTime: load.deliveredAt,
  licensePlateNumber: load.plate,
  pureWeight: getPureWeight(load),
  trovellApplicationNumber: load.addOnNumber,
  trovellIndicator: load.addOnNumber ? '2' : '0',
})

/**
 * Groups rows by a text key. Groups appear in the order in which their keys first occur, and rows
 * keep their order within a group: keys A, B, A give A with rows 1 and 3, then B with row 2. An
 * empty list gives no groups.
 */
function groupBy<T>(rows: T[], getKey: (row: T) => string): [string, T[]][] {
  const groups = new Map<string, T[]>()
  // `getKey` runs twice for a row, so it must return the same key both times and have no side
  // effects.
  for (const row of rows) groups.set(getKey(row), [...(groups.get(getKey(row)) ?? []), row])
  // Spreading a Map yields its [key, rows] pairs in insertion order, which keeps the order of the
  // groups.
  return [...groups]
}

/**
 * Groups by depot first and by grain within each depot. Only combinations that occur in `loads`
 * appear, so no `detail` list is empty, and the order of `loads` decides the order on all levels.
 */
export const groupByDepot = (salesData: SalesData, loads: DeliveredLoad[]): DepotLoads[] =>
  groupBy(loads, ({ depot }) => depot).map(([storeLocation, depotLoads]) => ({
    storeLocation,
    grainResult: groupBy(depotLoads, ({ grain }) => grain).map(([grainType, grainLoads]) => ({
      grainType,
      detail: grainLoads.map((load) => toLoadRow(salesData, load)),
    })),
  }))

// ---- delivered quantities by grain ----

const summarizeLoads = (salesData: SalesData, loads: DeliveredLoad[]): LoadSummary => ({
  grainDayCount: loads.length,
  grainDayWeight: sumTonnes(loads),
  grainDayPricingCount: loads.filter((load) => load.state === 'open' && !isAwaitingDepotPrice(load)).length,
  grainDaySettlementCount: listSettleableLoads(salesData, loads).length,
})

/**
 * Returns one summary per grain, under the grain's name. A grain without loads has no key at all,
 * so readers must expect undefined for it. The totals count the grain's loads whatever their
 * method, also those whose method isn't chosen yet.
 */
export function listDeliverySummaries(salesData: SalesData): Record<string, DeliverySummary> {
  // The explicit tuple type matters: without it TypeScript infers an array of mixed values, and
  // Object.fromEntries loses the type of the summaries.
  const summaries = groupBy(salesData.loads, ({ grain }) => grain).map(([grainAttribute, grainLoads]): [string, DeliverySummary] => {
    // Method 0 means that the seller hasn't chosen yet, so it selects the loads for the two
    // waiting fields.
    const filterLoadsByMethod = (...methods: SettlementMethod[]) => grainLoads.filter(({ method }) => methods.includes(method))
    // In the entries for methods 1 and 4, `grainDayPricingCount` is always 0: while such a load is
    // open, the depot sets its price, and summarizeLoads leaves it out.
    return [
      grainAttribute,
      {
        grainAttribute,
        totalGoodsWeight: sumTonnes(grainLoads),
        totalCarNum: grainLoads.length,
        waitChooseCarNum: filterLoadsByMethod(0).length,
        waiChooseWeight: sumTonnes(filterLoadsByMethod(0)),
        returnDayListDetail: summarizeLoads(salesData, filterLoadsByMethod(1)),
        futuresPricingDetail: summarizeLoads(salesData, filterLoadsByMethod(3)),
        summerDetail: summarizeLoads(salesData, filterLoadsByMethod(4)),
        summerFuturesDetail: summarizeLoads(salesData, filterLoadsByMethod(5)),
        futuresRepricingDetail: summarizeLoads(salesData, filterLoadsByMethod(6)),
        listRepricingDetail: summarizeLoads(salesData, filterLoadsByMethod(7)),
      },
    ]
  })
  return Object.fromEntries(summaries)
}

// ---- settlement of loads that were delivered by appointment ----

const toKilograms = (weight: number) => mul(weight, 1000)

/** The settlement list of the appointments. The contract pages list the loads that wait for the seller's pricing or signature. */
export function listAppointmentLoads(salesData: SalesData): DeliveredLoad[] {
  // Computed once for all loads, so that the filter only does a lookup. The Set compares objects
  // by identity, so listSettleableLoads must return the load objects themselves, not copies.
  const settleable = new Set(listSettleableLoads(salesData, salesData.loads))
  // A load in state "ready" or "toSign" gets in only through `settleable`. An open load also gets
  // in with method 1 or 4. The result keeps the order of the sales data.
  return salesData.loads.filter(
    (load) => isAwaitingDepotPrice(load) || ['settling', 'settled'].includes(load.state) || settleable.has(load),
  )
}

/** The load's state in the settlement list: 0 waits for the depot, 1 settled, 2 waits for the seller. */
const getAppointmentState = ({ state }: DeliveredLoad) => (state === 'settled' ? 1 : state === 'ready' ? 2 : 0)

/** The time of the load's latest step: delivery, pricing, confirmation or payment. */
export const getLatestStepTime = ({
  deliveredAt,
  pricedAt = deliveredAt,
  confirmedAt = pricedAt,
  settledAt = confirmedAt,
}: DeliveredLoad) => settledAt

/**
 * The date comes from the latest step, so a row has one in every state, even right after the
 * delivery.
 */
export function getAppointmentLoadRow(salesData: SalesData, load: DeliveredLoad): AppointmentLoad {
  // The amounts are calculated for unpriced loads too, but the row includes them only if the load
  // has a price.
  const { finalPrice, amountDue } = calculateAmounts(salesData, load)
  // Loads in "toSign" and "settling" get 0 here, the same as open ones.
  const state = getAppointmentState(load)
  return {
    id: load.code,
    entryRegistrationNo: load.code,
    settlementCode: load.code,
    settlementDate: getLatestStepTime(load).slice(0, 10),
    tareTime: load.deliveredAt,
    state,
    licensePlateNumber: load.plate,
    grainSeller: salesData.sellerName,
    companyName: load.depot,
    productCategoriesName: load.grain,
    pureWeight: toKilograms(getPureWeight(load)),
    ...(isPriced(load) && { settlementUnitPrice: finalPrice, amountActuallyPaid: amountDue }),
    grainCollectionTime: String(getSeasonYear(load.deliveredAt)),
    grainHarvestTime: String(getSeasonYear(load.deliveredAt)),
    identityCardNo: salesData.idNumber,
  }
}

/**
 * Weights are converted to kilograms here, so 0.12 tonnes of deduction become 120.
 * `settlementDate` is the payment time itself, without the fallback to earlier steps that
 * getAppointmentLoadRow has.
 */
export function getAppointmentSheet(salesData: SalesData, load: DeliveredLoad): AppointmentSheet {
  const { unitPrice, finalPrice, amountDue, penalty, reward } = calculateAmounts(salesData, load)
  // getSettlementSheet fills `qualityDetails` for every load, so the empty default is never used.
  const { qualityDetails = [], inspectionTime } = getSettlementSheet(salesData, load)
  // The standard price undoes the quality changes: a `unitPrice` of 2.2 with a discount of 0.05
  // gives 2.25, and with an increase of 0.03 it gives 2.17. The indicator's name and unit are cut
  // from `qualityName` at its ASCII brackets; a name without them would stay whole and have no
  // unit.
  return {
    customerInfo: { grainSeller: salesData.sellerName, licensePlateNumber: load.plate },
    checkWeighingInfo: {
      grossWeight: toKilograms(load.gross),
      tare: toKilograms(load.tare),
      netWeight: toKilograms(sub(load.gross, load.tare)),
    },
    settlementInfoDTO: {
      settlementDate: load.settledAt,
      indicatorDeductionSum: toKilograms(load.deduction),
      pureWeight: toKilograms(getPureWeight(load)),
      // The price without the deductions and additions for quality, which the sheet lists separately.
      standardUnitPrice: qualityDetails.reduce(
        (price, { qualityDiscount = 0, qualityIncreasePrice = 0 }) => sub(add(price, qualityDiscount), qualityIncreasePrice),
        unitPrice,
      ),
      ...(isPriced(load) && { netWeightUnitPrice: finalPrice, settlementUnitPrice: finalPrice, amountActuallyPaid: amountDue }),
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
        deduction: detail.qualityDeductWeight && toKilograms(detail.qualityDeductWeight),
      })),
    },
    acquisitionInfo: { companyName: findDepot(load.depot).companyName },
  }
}
