// How the trade looks in the replies: one load has many faces, but always the same figures.
import type { FuturesContractDetail, WeighedCar } from '@/api/futures'
import type { AppointmentLoad, AppointmentSheet, DepotLoads, Load, SettlementSheet } from '@/api/settlement'
import type { CarSummary, OrderContract, ReturnSummary } from '@/api/summerOrder'
import { add, div, mul, sub } from '../../src/utils/decimal'
import { moment } from '../core'
import { orderRuleOf } from '../data/orderRules'
import type { Method, Trade, TradeContract, TradeCover, TradeLoad } from './records'
import { isByTonne, isInForce, isToSign, isUnpriced, loadsOf, pricingsOf, pureWeight, settledTogether, stageOf, tonnes, undelivered } from './find'
import { priceBy } from './deadlines'
import { cents, reckon } from './reckoning'
import { uncovered } from './progress'
import { renewable } from './renewals'

/**
 * Builds the reply objects for settlement sheets, contract cards, futures contract pages and
 * appointment pages out of the stored trade. Money per load comes from reckon and weights from
 * pureWeight and tonnes, so the different replies agree on a load as long as none of them works
 * out its own amount. For contracts, figures gathers the sums once, and contractRow and
 * futuresContract then name them as their pages expect. appointmentSheet builds on sheet for its
 * quality rows. What differs between the replies is mostly names, status codes and units: the
 * trade holds tonnes and prices per kilogram, while some pages want kilograms or prices per tonne.
 */
const isPriced = ({ price }: TradeLoad) => price !== undefined

/**
 * The numbers are codes and not a rank: ready has 4 although it comes before toSign with 1. Look
 * them up by state and don't compare them with less or greater.
 */
const signProgress = { open: 0, ready: 4, toSign: 1, settling: 2, settled: 3 }

/**
 * Builds the full sheet of one load, whatever its state. Amounts are filled in even while the load
 * is open, so a reader has to go by the status fields to know whether they are agreed on.
 * appointmentSheet takes its quality rows and inspection time from here, so a change to those
 * fields shows there too.
 */
export function sheet(trade: Trade, load: TradeLoad): SettlementSheet {
  // One call supplies all the money fields, which keeps price, amount, deductions and remainder of
  // the sheet consistent with each other. unitPrice is there for unpriced loads as well, which is
  // why settlementPriceSecond checks isPriced before showing it.
  const { unitPrice, final, income, amount, fee, advance, penalty, reward, due } = reckon(trade, load)
  // For these two methods the listed price is the base that the later pricing is compared with, so
  // basePrice comes from listPrice. Method 4 fills basePrice from unitPrice instead; a load has
  // one method, so the two spreads below can't overwrite each other.
  const isSecond = load.method === 6 || load.method === 7
  // The stored time has a space between date and time. With a T it is the ISO form, which
  // Date.parse has to read the same way everywhere; without an offset it counts as local time.
  const arrived = Date.parse(load.arrivedAt.replace(' ', 'T'))
  // The earlier steps at the depot aren't stored but counted back from the arrival. moment gets
  // minutes relative to now: for a load that arrived 10 minutes ago, before(55) asks for -10 - 55
  // = -65. The distances 55, 42 and 30 keep the steps in order, all ahead of the tare weighing at
  // the arrival itself.
  const before = (minutes: number) => moment((arrived - Date.now()) / 60_000 - minutes)
  // Prices per kilogram are multiplied by 1000 where the field is per tonne: 2.4 becomes 2400. The
  // dry quantity exists for 玉米 only and equals the pure weight at 14% moisture; 30 tonnes at 18%
  // give 30 × 82 / 86, about 28.6. The same 18% bring a moisture discount of 4 × 0.03 = 0.12.
  // Impurities and density are derived from the grade, so grade 1 shows 0.8 and 714. Method 7
  // carries its income with the sign turned round as deliveryPrice, and the other methods carry it
  // unchanged as trovellSettlementPrice.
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
    dryConversionQuantity: load.grain === '玉米' ? cents(mul(pureWeight(load), (100 - load.moisture) / 86)) : undefined,
    qualityDetails: [
      { qualityName: '水分(%)', qualityValue: load.moisture, qualityDiscount: load.moisture > 14 ? cents((load.moisture - 14) * 0.03) : 0 },
      { qualityName: '杂质(%)', qualityValue: cents(0.6 + load.grade * 0.2), qualityDeductWeight: load.deduction },
      { qualityName: '容重(g/L)', qualityValue: 728 - load.grade * 14, qualityIncreasePrice: load.grade === 1 ? 0.01 : 0 },
    ],

    settlementPrice: load.method === 1 ? final : load.listPrice,
    settlementPriceSecond: isPriced(load) ? unitPrice : undefined,
    settlementPriceFinal: final,
    ...(load.pricingNumber && { futuresPricingPrice: mul(unitPrice, 1000) }),
    ...(load.method === 4 && { summerSpotPrice: mul(unitPrice, 1000), basePrice: mul(unitPrice, 1000) }),
    ...(isSecond && { basePrice: mul(load.listPrice, 1000) }),
    // The right to a better listed price only costs something; all other add-ons bring or cost.
    ...(load.method === 7 ? { deliveryPrice: sub(0, income) } : { trovellSettlementPrice: income }),
    settlementAmount: amount,
    advancePaymentAmount: advance,
    advancePayment: advance,
    penaltyAmount: penalty,
    pricingServiceFee: fee,
    greenChannelFee: 0,
    agriculturalRewardPoints: reward,
    remainingPayableAmount: due,
  }
}

/** A load as the pages that choose loads list it. */
export const car = (load: TradeLoad): Load => ({
  code: load.code,
  salePersonnelCph: load.plate,
  pureWeight: pureWeight(load),
  moneyDjje: load.price ?? load.listPrice,
  datePjrq: load.arrivedAt,
  pricingDeadlineTime: priceBy(load),
  orderContractNumber: load.orderNumber,
  advancePaymentStatus: load.advanceNo ? 1 : 0,
  settlementConfirmStatus: load.state === 'ready' ? '1' : '0',
})

/**
 * The indicator follows from the cover number alone: '2' when there is one, '0' when it is
 * undefined or empty. The cover itself isn't looked up, so its status plays no part here.
 */
export const weighedCar = (load: TradeLoad): WeighedCar => ({
  entryRegistrationNumber: load.code,
  tareInspectionTime: load.arrivedAt,
  licensePlateNumber: load.plate,
  pureWeight: pureWeight(load),
  trovellApplicationNumber: load.coverNumber,
  trovellIndicator: load.coverNumber ? '2' : '0',
})

/**
 * Groups come in the order in which their keys first appear, and rows keep their order within a
 * group, because a Map remembers insertion order. Pages therefore list depots and grains in the
 * order of the loads. Without rows the result is an empty list.
 */
function groupBy<T>(rows: T[], key: (row: T) => string): [string, T[]][] {
  const groups = new Map<string, T[]>()
  // The key is worked out twice per row, so the function passed in must give the same answer both
  // times. A new array is made for each added row, which leaves the rows passed in untouched.
  for (const row of rows) groups.set(key(row), [...(groups.get(key(row)) ?? []), row])
  return [...groups]
}

/** By depot, and in it by grain. */
export const byDepot = (loads: TradeLoad[]): DepotLoads[] =>
  groupBy(loads, ({ depot }) => depot).map(([storeLocation, own]) => ({
    storeLocation,
    grainResult: groupBy(own, ({ grain }) => grain).map(([grainType, cars]) => ({ grainType, detail: cars.map(car) })),
  }))

// ---- contracts ----

/** What a card shows of a contract's state. */
const showStatus = (contract: TradeContract, delivered: number): number => {
  // Must come first, so that a contract still to be signed shows 1 whatever else is true of it.
  // After that, an order of kind 4 in force for 100 tonnes shows 4 with 40 delivered, but 3 with 0
  // or with the full 100.
  if (isToSign(contract)) return 1
  // Only an order says so; a contract stays in force while its grain comes.
  if (isInForce(contract)) return contract.kind === 4 && delivered > 0 && delivered < contract.quantity ? 4 : 3
  // The status is looked up as a key, so a status held as text works too: '15' finds 9. Statuses
  // 11 and 12 share one display, and a status without an entry falls back to 2.
  return { 10: 5, 11: 6, 12: 6, 15: 9, 16: 8 }[contract.status] ?? 2
}

/**
 * The first load of the group that is settled together speaks for the whole group. With no such
 * load the state counts as open and the button stays '0'. contractRow also forces '0' while the
 * contract isn't in force; futuresContract passes this value on as it is.
 */
const settlementButton = (loads: TradeLoad[]) =>
  ({ open: '0', ready: '1', toSign: '2', settling: '2', settled: '2' })[settledTogether(loads)[0]?.state ?? 'open']

/** Loads of a futures contract that may be protected against a fall. */
export const protectable = (trade: Trade, contract: TradeContract) =>
  contract.kind === 5 ? loadsOf(trade, contract).filter((load) => isUnpriced(load) && !load.coverNumber) : []

/**
 * The sums that contractRow and futuresContract share. They are worked out from the loads on each
 * call and not stored, so they can't lag behind a load that was just priced or settled.
 */
function figures(trade: Trade, contract: TradeContract) {
  const loads = loadsOf(trade, contract)
  const delivered = tonnes(loads)
  const settled = loads.filter(({ state }) => state === 'settled')
  // Covers with a status of 7 or more, and renewed ones, don't count as protection. The leading 0
  // gives add a value to start from when no cover is left; the other sums here do the same.
  const covered = add(0, ...contract.covers.filter(({ status, renewed }) => Number(status) < 7 && !renewed).map(({ quantity }) => quantity))
  // Priced tonnes depend only on whether a load has a price, settled ones on its state, so a load
  // can be in the first and not yet in the second. Advances are summed over all loads, not just
  // the settled ones. The listed price is weighted by pure weight: 10 tonnes at 2.0 and 30 at 2.4
  // give (20 + 72) / 40 = 2.3, not 2.2. Without loads it is 0, which avoids dividing by nothing
  // delivered.
  return {
    loads,
    delivered,
    undelivered: undelivered(trade, contract),
    priced: tonnes(loads.filter(isPriced)),
    covered,
    settledWeight: tonnes(settled),
    settledAmount: add(0, ...settled.map((load) => reckon(trade, load).amount)),
    advances: add(0, ...loads.map((load) => reckon(trade, load).advance)),
    listPrice: loads.length ? div(add(...loads.map((load) => mul(load.listPrice, pureWeight(load)))), delivered) : 0,
  }
}

/**
 * The card of one contract in the list, for all kinds. Kinds 6 and 7 fill extra fields from their
 * loads, and the kind, the state of the contract and its loads decide together which buttons
 * appear.
 */
export function contractRow(trade: Trade, contract: TradeContract): OrderContract {
  const { loads, delivered, undelivered, priced, settledWeight, settledAmount, advances, listPrice } = figures(trade, contract)
  const { kind, covers, delay, price } = contract
  const second = kind === 6 || kind === 7
  // Loads at a listed price are priced all at once.
  const pricing = kind === 6 ? loads[0]?.price && mul(loads[0].price, 1000) : covers.find(({ pricing }) => pricing)?.pricing
  // Gates what the seller can still do: the settlement and advance buttons, the free tonnes and
  // the renewable tonnes all drop to '0' or 0 when the contract isn't in force.
  const open = isInForce(contract)
  // Adds two sources: uncovered tonnes for contracts that are covered by the tonne, and the weight
  // of unpriced loads without a cover, which protectable returns for kind 5 only. The quantity
  // goes out for whatever kind has one, but buyIncreasesFlag is raised for kind 1 alone.
  const free = open ? add(isByTonne(contract) ? uncovered(trade, contract) : 0, tonnes(protectable(trade, contract))) : 0
  const renewed = renewable(contract)
  // An average listed price of 2.3 goes out as 2300 for kind 7 and as 2.3 for kind 6; other kinds
  // leave it out. The advance button needs at least one open load without an advance, and kind 5,
  // 6 or 7. Covers are copied before the extra names are added, so the stored covers don't pick up
  // pureWeight and extendId.
  return {
    id: contract.id,
    orderId: contract.orderId,
    type: kind,
    status: contract.status,
    showStatus: second ? (isToSign(contract) ? 1 : 3) : showStatus(contract, delivered),
    contractNumber: contract.number,
    contractCode: contract.futures,
    grainAttribute: contract.grain,
    storageLocation: contract.depot,
    templatecode: contract.grain === '玉米' ? '干粮' : '',
    companyName: contract.company,
    returnCompanyName: contract.company,
    specialBusinessTypeRemark: contract.special,

    contractPrice: price,
    contractedQuantity: contract.quantity,
    deliveredQuantity: delivered,
    undeliveredQuantity: undelivered,
    pricedQuantity: priced,
    settlementWeight: settledWeight,
    settlementAmount: settledAmount,
    advancePaymentAmount: advances,
    paidDepositAmount: contract.depositPaid,
    pendingPaymentDepositAmount: contract.depositOwed,
    amount3: contract.depositKept,
    deliveryDeadline: contract.deliveryDeadline,
    pricingDeadline: contract.pricingDeadline,

    // The two cards read the average listed price in units of their own.
    avgListPrice: second ? cents(kind === 7 ? listPrice * 1000 : listPrice) : undefined,
    avgPricingPrice: pricing,
    priceCost: covers[0]?.deliveryPrice,
    orderScoreDeduction: covers[0]?.orderScoreDeduction,
    chooseContract: kind === 7 ? covers.length > 0 : undefined,
    vehicleDetails: second ? loads.map(({ code }) => code).join(',') : undefined,

    showSettlementButton: open ? settlementButton(loads) : '0',
    showAdvanceButton: open && (kind === 5 || second) && loads.some(({ advanceNo, state }) => !advanceNo && state === 'open') ? 1 : 0,
    showPricingButton: kind === 6 && contract.status === '8' ? 1 : 0,

    buyIncreasesFlag: kind === 1 && free > 0 ? 1 : 0,
    notBuyIncreasesQuantity: free,
    renewalIncreasesQuantity: open ? add(0, ...renewed.map(({ quantity }) => quantity)) : 0,
    summerOrderIncreasesApiDTOList: covers.map((one) => ({
      ...one,
      pureWeight: one.quantity,
      extendId: one.id,
    })),
    basisDelayApplyDTO: delay && { id: delay.id, status: delay.status, contractOssId: delay.fileId },
  }
}

/** Where the deposit goes: as the order said when it was signed. */
function depositAccount({ rule, company }: TradeContract) {
  // Each default applies on its own when the rule leaves that field undefined, so a rule may name
  // just a bank. The receiver falls back to the company of the contract. The empty object lets
  // contracts without a known rule through with all three defaults.
  const {
    depositReceiverName = company,
    depositReceiverAccount = '2300 5018 2301 0600 0017',
    depositReceiverBank = '中国农业银行哈尔滨道里支行',
  } = orderRuleOf(rule?.id) ?? {}
  // Hands out these three fields only, because futuresContract spreads the result into its reply
  // and other fields of the rule would end up there too.
  return { depositReceiverName, depositReceiverAccount, depositReceiverBank }
}

/**
 * The page of a single contract. It takes the same sums as the card from figures, and adds the
 * deposit account, the pricings that still count and the covers in the form of pricings.
 */
export function futuresContract(trade: Trade, contract: TradeContract): FuturesContractDetail {
  const { loads, delivered, undelivered, priced, covered, settledWeight, settledAmount, advances, listPrice } = figures(trade, contract)
  // What was revoked or failed has fixed no price.
  const pricings = pricingsOf(trade, contract).filter(({ status }) => status < 5)
  // Unpriced tonnes are those delivered but without a price: 40 delivered and 25 priced leave 15,
  // whatever the contract still awaits. The return status is '0' with nothing delivered, '3' with
  // a part, and '4' once nothing is undelivered. A pricing that waits for the seller to confirm it
  // shows '0' before its stage is looked at. A cover without a price shows 9, and one with status
  // 4 shows 14, which keeps it apart from the stages of ordinary pricings in the same number
  // range.
  return {
    id: contract.id,
    contractNumber: contract.number,
    status: contract.status,
    contractCode: contract.futures ?? '',
    contractPrice: contract.price,
    grainAttribute: contract.grain,
    storageLocation: contract.depot,
    templatecode: contract.grain === '玉米' ? '干粮' : '',
    contractedQuantity: contract.quantity,
    deliveredQuantity: delivered,
    undeliveredQuantity: undelivered,
    pricedQuantity: priced,
    unpricedQuantity: sub(delivered, priced),
    trovellNum: covered,
    deliveryDeadline: contract.deliveryDeadline,
    pricingDeadline: contract.pricingDeadline,
    settlementNumber: settledWeight,
    settlementAmount: settledAmount,
    advancePaymentAmount: advances,
    grainReturnStatus: delivered ? (undelivered ? '3' : '4') : '0',
    basisDelayApplyDTO: contract.delay && {
      id: contract.delay.id,
      status: contract.delay.status,
      contractOssId: contract.delay.fileId,
    },
    customerName: trade.seller,
    signCompany: contract.company,
    futuresConfirmationTime: contract.confirmedAt,
    grainDeliverEndDate: contract.deliveryDeadline,
    contractLink: contract.fileId,
    ...depositAccount(contract),
    settlementType: contract.kind === 9 ? '5' : undefined,
    showSettlementButton: settlementButton(loads),
    avgListPrice: cents(contract.kind === 7 ? listPrice : listPrice * 1000),
    parcelInsurancePrice: contract.covers[0]?.deliveryPrice,
    orderScoreDeduction: contract.covers[0]?.orderScoreDeduction,
    paidDepositAmount: contract.depositPaid,
    pendingPaymentDepositAmount: contract.depositOwed,
    pricingList: pricings.map((pricing) => ({
      pricingNumber: pricing.pricingNumber,
      contractNumber: contract.number,
      futuresPricingDate: pricing.pricingTime ?? '',
      futuresPricingNum: pricing.pricingQuantity,
      futuresPricingAmount: pricing.pricingPrice,
      pricingMethod: pricing.pricingMethod ?? 1,
      status: pricing.toConfirm ? '0' : String(stageOf(trade, pricing)),
    })),
    // A second pricing is there from the start, a protection once it was priced.
    trovellList: contract.covers.filter(({ pricing }) => contract.kind === 7 || pricing).map((cover) => ({
      id: cover.id,
      trovellId: cover.id,
      contractNumber: cover.contractNumber,
      pricingNumber: cover.pricingNumber ?? '',
      trovellDate: cover.pricingTime ?? cover.applicationTime ?? '',
      trovellNum: cover.quantity,
      futuresPricingAmount: cover.pricing ?? cover.basePrice,
      pricingSettlementAmount: cover.settlementPrice ?? 0,
      pricingMethod: cover.pricingMethod ?? 1,
      status: !cover.pricing ? 9 : Number(cover.status) === 4 ? 14 : Number(cover.status),
    })),
  }
}

// ---- what was delivered of each grain ----

const summary = (loads: TradeLoad[]): CarSummary => ({
  grainDayCount: loads.length,
  grainDayWeight: tonnes(loads),
  grainDayPricingCount: loads.filter((load) => load.state === 'open').length,
  grainDaySettlementCount: loads.filter(({ state }) => state === 'ready').length,
})

/**
 * Sums up the loads by grain, with the grain as key. A trade without loads gives an empty object,
 * so a reader can't count on a certain grain being there.
 */
export function returnSummaries({ loads }: Trade): Record<string, ReturnSummary> {
  const heads = groupBy(loads, ({ grain }) => grain).map(([grainAttribute, own]): [string, ReturnSummary] => {
    // Filters within the loads of one grain, so the parts below never mix grains. Several methods
    // can be put in one part, as 1 and 2 are.
    const by = (...methods: Method[]) => own.filter(({ method }) => methods.includes(method))
    // The totals take in loads of all methods. Those of method 0, where the seller hasn't chosen
    // yet, are told apart by count and weight only and get no day summary.
    return [
      grainAttribute,
      {
        grainAttribute,
        totalGoodsWeight: tonnes(own),
        totalCarNum: own.length,
        waitChooseCarNum: by(0).length,
        waiChooseWeight: tonnes(by(0)),
        returnDayListDetail: summary(by(1, 2)),
        futuresPricingDetail: summary(by(3)),
        summerDetail: summary(by(4)),
        summerFuturesDetail: summary(by(5)),
        futuresRepricingDetail: summary(by(6)),
        listRepricingDetail: summary(by(7)),
      },
    ]
  })
  // groupBy gives each grain once, so no entry overwrites another here.
  return Object.fromEntries(heads)
}

// ---- the same loads for who follows an appointment ----

const kilograms = (weight: number) => mul(weight, 1000)

/** Loads that are settled at the price of their day need no contract: who booked them sees and settles them too. */
export const appointmentLoads = ({ loads }: Trade) => loads.filter(({ method }) => method === 1)

/** 0 waits for the depot, 1 settled, 2 waits for the seller. */
const appointmentState = ({ state }: TradeLoad) => (state === 'open' ? 0 : state === 'ready' ? 2 : 1)

/**
 * One row in the list of an appointment's follower. The load code serves as id, registration and
 * settlement code alike, so a row leads back to its load by that one value.
 */
export function appointmentLoad(trade: Trade, load: TradeLoad): AppointmentLoad {
  const { final, due } = reckon(trade, load)
  const state = appointmentState(load)
  // Price and payout are left out while the depot hasn't finished with the load. reckon returns
  // figures even then, and showing them would present an amount that can still change. Weights go
  // out in kilograms: 30.5 tonnes become 30500.
  return {
    id: load.code,
    entryRegistrationNo: load.code,
    settlementCode: load.code,
    settlementDate: load.arrivedAt.slice(0, 10),
    tareTime: load.arrivedAt,
    state,
    licensePlateNumber: load.plate,
    grainSeller: trade.seller,
    companyName: load.depot,
    productCategoriesName: load.grain,
    pureWeight: kilograms(pureWeight(load)),
    ...(state !== 0 && { settlementUnitPrice: final, amountActuallyPaid: due }),
    grainCollectionTime: load.arrivedAt.slice(0, 4),
    grainHarvestTime: load.arrivedAt.slice(0, 4),
    identityCardNo: trade.idNumber,
  }
}

/**
 * The sheet of one load for the appointment pages, with weights in kilograms. It adds no
 * calculation of its own except the price per net kilogram.
 */
export function appointmentSheet(trade: Trade, load: TradeLoad): AppointmentSheet {
  const { unitPrice, final, amount, due, penalty, reward } = reckon(trade, load)
  // Quality rows are taken from sheet, so both pages show the same inspection. Their names have to
  // keep the form of a name with its unit in brackets, because the code below splits them there:
  // 容重(g/L) becomes 容重 and g/L. The empty list stands in because the field is optional in the
  // type.
  const { qualityDetails = [], inspectionTime } = sheet(trade, load)
  // The net unit price spreads the amount over the weight before deductions: 72000 yuan for 30500
  // net kilograms make about 2.36, although the pure 30000 were paid at 2.4. This needs a gross
  // weight above the tare. Quality rows without a weight deduction keep that field undefined
  // instead of turning it into a number.
  return {
    customerInfo: { grainSeller: trade.seller, licensePlateNumber: load.plate },
    checkWeighingInfo: {
      grossWeight: kilograms(load.gross),
      tare: kilograms(load.tare),
      netWeight: kilograms(sub(load.gross, load.tare)),
    },
    settlementInfoDTO: {
      settlementDate: load.arrivedAt,
      indicatorDeductionSum: kilograms(load.deduction),
      pureWeight: kilograms(pureWeight(load)),
      standardUnitPrice: unitPrice,
      netWeightUnitPrice: cents(div(amount, kilograms(sub(load.gross, load.tare)))),
      settlementUnitPrice: final,
      breakAmount: penalty,
      agriculturalRewardPoints: reward,
      amountActuallyPaid: due,
      siteName: load.depot,
      companyName: 'Varrow哈尔滨公司',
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
    acquisitionInfo: { companyName: 'Varrow哈尔滨公司' },
  }
}

/** A cover with what its page reads of its contract. */
export const coverDetail = (cover: TradeCover, contract?: TradeContract) => ({
  ...cover,
  // Once it is bought, its own number goes by this name.
  deliveryId: cover.contractNumber,
  contractLink: cover.fileId,
  futuresContractId: contract?.id,
})
