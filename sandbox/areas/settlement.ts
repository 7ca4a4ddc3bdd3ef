// Settlement of delivered loads: settlement method, price, confirmation, signature and payment.
import type { Advance, AdvanceDetail, AvailableFuturesContract, FuturesApplication, SettlementSheet } from '@/api/settlement'
import { add, div } from '@/utils/decimal'
import { getTimestamp, createId, emptyResponse, ok, okPage, refuse, requireSignIn } from '../core'
import { listBasisPrices, grainSpecs } from '../data/prices'
import { refuseWithoutBankCard } from '../bankCards'
import { getSigningUrl } from '../warehouse/bank/agreements'
import type { RouteTable, ApiRequest } from '../core'
import type { SettlementMethod, SalesData, AdvancePayment, DeliveredLoad } from '../trade/records'
import {
  findContract,
  isSettlementAgreed,
  isInForce,
  listContractLoads,
  refuseUnknownRecord,
  findLoads,
  findAllLoads,
  getPureWeight,
  sumTonnes,
  findLoadsWithoutSettlementMethod,
  calculateUndeliveredTonnes,
  calculateUncommittedTonnes,
} from '../trade/find'
import { findDepot, isGrain, getListedPrice } from '../trade/market'
import { calculateDeliveryDeadline, getHoursToChooseMethod, findNextMethodDeadline, findNextPricingDeadline } from '../trade/deadlines'
import { ADVANCE_SHARE, getAdvanceError, calculateAdvance, calculateAmounts } from '../trade/amounts'
import { writeAdvanceTerms } from '../trade/wording'
import { listSettleableLoads } from '../trade/progress'
import { getPayingCompany, createNumber, createDocument, createContract } from '../trade/createRecords'
import {
  getAppointmentLoadRow,
  listAppointmentLoads,
  getAppointmentSheet,
  groupByDepot,
  getLatestStepTime,
  getSettlementSheet,
} from '../trade/loadViews'
import { getSalesData } from '../trade/salesData'
import { lockListedPrice, takeListedPrice } from '../trade/pricing'
import { confirmAndPay, confirmSettlement, canSettle, listDocumentsToSign, startSigning } from '../trade/signing'

/**
 * The route keys below are built from these three prefixes, so changing one moves all of its
 * routes at once.
 */
const salePath = 'order-center/api/grain/personalSale'
const advancePath = 'order-center/api/grain/personalPreSale'
const billingPath = 'order-center/api/orderBilling'

interface LoadFilter {
  storeLocation?: string
  grainType?: string
}

/**
 * A missing or empty filter value matches everything, and a given value must match exactly.
 * Callers can pass a whole request body, because only these two fields are read.
 */
const filterByDepotAndGrain = (loads: DeliveredLoad[], { storeLocation, grainType }: LoadFilter) =>
  loads.filter(({ depot, grain }) => (!storeLocation || depot === storeLocation) && (!grainType || grain === grainType))

const summarizeLoads = (loads: DeliveredLoad[]) => ({ pureWeight: sumTonnes(loads), carNum: loads.length })

/** Sums up the tonnes and trucks in each stage of the settlement, for the settlement home page. */
function summarizeSettlement(salesData: SalesData, filter: LoadFilter) {
  // Apply the depot and grain filter once, before the loads are split into stages, so that all the
  // totals below cover the same loads.
  const loads = filterByDepotAndGrain(salesData.loads, filter)
  // Methods 0, 2 and 3 each have a waiting stage of their own while the load is still open. An
  // open load with another method is in none of these three, so the stages needn't add up to the
  // overall total.
  const findOpenLoads = (method: SettlementMethod) => loads.filter((load) => load.method === method && load.state === 'open')
  const settledLoads = loads.filter(({ state }) => state === 'settled')
  // The overall total is written out by hand because its truck count is named `carNumSummary`,
  // while `summarizeLoads` returns `carNum`. The settled stage has an amount in place of a truck
  // count.
  return {
    backGrainSummary: { pureWeight: sumTonnes(loads), carNumSummary: loads.length },
    waitChoice: summarizeLoads(findOpenLoads(0)),
    waitPointPrice: summarizeLoads(findOpenLoads(2)),
    waitPointPrice2: summarizeLoads(findOpenLoads(3)),
    waitSettlement: summarizeLoads(listSettleableLoads(salesData, loads)),
    inSettlement: summarizeLoads(loads.filter((load) => isSettlementAgreed(load) && load.state !== 'settled')),
    settlementOver: {
      pureWeight: sumTonnes(settledLoads),
      settlementPrice: add(0, ...settledLoads.map((load) => calculateAmounts(salesData, load).totalAmount)),
    },
  }
}

/**
 * Sort a copy, because `sort` changes its array and callers may pass a list that belongs to the
 * sales data. Comparing the second load with the first puts the latest time on top. Times are
 * compared as text, which follows time order only while they share one fixed-width format.
 */
const sortNewestFirst = (loads: DeliveredLoad[]) =>
  [...loads].sort((first, second) => getLatestStepTime(second).localeCompare(getLatestStepTime(first)))

/** The settlement methods that each tab of the settlement sheet list shows. */
const methodsByTab: Record<number, SettlementMethod[]> = { 1: [1], 2: [2, 7], 3: [3, 4, 5, 6] }

/**
 * A `T` in place of the space gives the ISO form that `Date.parse` is sure to understand. Without
 * a time zone in the text, the time is read as local time.
 */
const parseTime = (text: string) => Date.parse(text.replace(' ', 'T'))

/** Returns the tonnes that the seller must still deliver under futures contracts, and the days until the nearest deadline. */
function summarizeUndeliveredGrain(salesData: SalesData) {
  // A contract with 0 tonnes left drops out here, because 0 is falsy. `filter` returns a new
  // array, so the sort below doesn't reorder the seller's contracts.
  const openContracts = salesData.contracts.filter(
    (contract) => contract.kind === 5 && isInForce(contract) && calculateUndeliveredTonnes(salesData, contract),
  )
  // Without open contracts there is no first element to take apart below. The caller spreads the
  // result, so an empty object simply leaves these fields out.
  if (!openContracts.length) return {}
  // After sorting, the first contract has the nearest deadline. If it has no confirmation time,
  // the current time takes its place.
  const [{ deliveryDeadline, confirmedAt = getTimestamp() }] = openContracts.sort(
    (first, second) => parseTime(first.deliveryDeadline) - parseTime(second.deliveryDeadline),
  )
  const undeliveredTotal = add(0, ...openContracts.map((contract) => calculateUndeliveredTonnes(salesData, contract)))
  // A deadline that has passed counts as 0 time left, not as a negative number of days.
  const remainingTime = Math.max(0, parseTime(deliveryDeadline) - Date.now())
  // The days and their share describe only the nearest contract, while the weights cover all open
  // contracts. If that contract was confirmed 10 days before its deadline and 2.5 days remain, the
  // result is 3 days and a share of 0.25. The larger of the two time spans is the divisor, so the
  // share doesn't go above 1. With 30 of 120 tonnes undelivered, the weight share is 0.25 too.
  return {
    backGrainDay: Math.ceil(remainingTime / 86_400_000),
    backGrainPercent: remainingTime / Math.max(remainingTime, parseTime(deliveryDeadline) - parseTime(confirmedAt)),
    backWeight: undeliveredTotal,
    backWeightPercent: undeliveredTotal / add(0, ...openContracts.map(({ quantity }) => quantity)),
  }
}

function summarizeTodos(salesData: SalesData) {
  const methodDeadline = findNextMethodDeadline(salesData.loads.filter(({ method }) => method === 0))
  // Only open loads with method 2 or 3 still wait for a price. The second argument lets the
  // deadline search look up the contract that a load belongs to.
  const pricingDeadline = findNextPricingDeadline(
    salesData.loads.filter(({ method, state }) => state === 'open' && (method === 2 || method === 3)),
    ({ contractNumber }) => findContract(salesData, contractNumber),
  )
  // Fetch the documents once and count them several times below, by groups of to-do codes.
  const documents = listDocumentsToSign(salesData)
  const countDocuments = (...codes: number[]) => documents.filter(({ todoCode }) => codes.includes(todoCode)).length
  // Collect the Trovell add-ons with status 1 from all contracts. `id` comes after the spread, so
  // the contract's id replaces the add-on's own id, and the app receives the contract's id.
  // `Number` is there because the status may be text.
  const unsignedTrovells = salesData.contracts.flatMap(({ id, addOns }) =>
    addOns.flatMap((addOn) => (addOn.product === 'Trovell' && Number(addOn.status) === 1 ? [{ ...addOn, id }] : [])),
  )
  // Fields of a deadline are left out altogether when there is no such deadline, while the counts
  // are present even when they are 0. `settlementMethod` is the method of the load that the
  // pricing deadline belongs to.
  return {
    ...(methodDeadline && { registrationHours: methodDeadline.hours, registrationHoursPercent: methodDeadline.elapsedShare }),
    ...(pricingDeadline && {
      remainDay: pricingDeadline.days,
      remainDayPercent: pricingDeadline.elapsedShare,
      settlementMethod: pricingDeadline.load.method,
    }),
    orderNum: countDocuments(1, 4, 12),
    futuresContractNum: countDocuments(5),
    futuresContractChangeNum: countDocuments(8),
    trovellNum: unsignedTrovells.length,
    trovellContract: unsignedTrovells.map(
      ({ id, associatedContractNumber: contractNumber, contractCode, grainAttribute, settlementType }) => ({
        id,
        contractNumber,
        contractCode,
        grainAttribute,
        settlementType,
      }),
    ),
    ...summarizeUndeliveredGrain(salesData),
  }
}

// ---- advance payments ----

const toAdvanceRow = (salesData: SalesData, { id, advanceNo, status, createdAt, loadCodes }: AdvancePayment): Advance => {
  // An advance stores only the codes of its loads. Tonnes and amount are calculated from the loads
  // on every request, so a later change to a load shows up here.
  const loads = findLoads(salesData, loadCodes)
  return {
    id,
    advanceNo,
    advanceStatus: status,
    gmtCreate: createdAt,
    advanceNum: sumTonnes(loads),
    advanceAmount: add(0, ...loads.map(calculateAdvance)),
  }
}

function toAdvanceDetail(salesData: SalesData, advance: AdvancePayment): AdvanceDetail {
  // The first load stands for the whole advance when the company, depot and grain are filled in.
  // If no load is found, depot and grain become empty strings and the company is undefined.
  const loads = findLoads(salesData, advance.loadCodes)
  // Build on the list row, so that the list and the detail page show the same tonnes and amount.
  const row = toAdvanceRow(salesData, advance)
  // The status of each load follows from the advance as a whole: 2 if the advance has status 3,
  // otherwise 1. `realAdvanceAmount` repeats the total of the row, and each load's own amount
  // comes from the same `calculateAdvance`.
  return {
    ...row,
    customerName: salesData.sellerName,
    acquisitionPlatform: loads[0] && getPayingCompany(salesData, loads[0]),
    storageLocation: loads[0]?.depot ?? '',
    commodityType: loads[0]?.grain ?? '',
    advanceProportion: ADVANCE_SHARE,
    realAdvanceAmount: row.advanceAmount,
    pdfurl: advance.fileId,
    agriculturalOrderAdvanceDetailList: loads.map((load) => ({
      entryRegistrationNumber: load.code,
      licensePlateNumber: load.plate,
      advanceDetailStatus: advance.status === 3 ? 2 : 1,
      pureWeight: getPureWeight(load),
      settlementPrice: load.listPrice,
      penaltyAmount: load.penalty ?? 0,
      realAdvanceAmount: calculateAdvance(load),
    })),
  }
}

/** Drafts of advance payment agreements, by file id. A draft becomes an application when the user opens the signing page. */
const advanceDrafts = new Map<string, Pick<AdvancePayment, 'loadCodes' | 'contractNumber'>>()

/** Returns the reason why the loads can't get an advance payment, or an empty string if they can. */
const getAdvanceRefusalReason = (loads?: DeliveredLoad[]) =>
  loads ? (loads.map(getAdvanceError).find((reason) => reason) ?? '') : '没有找到所选粮食，请刷新后再试'

// ---- applications for futures contracts ----

function listAvailableFuturesContracts({ warehouseName, variety }: { warehouseName: string; variety: string }): AvailableFuturesContract[] {
  // For a name that isn't a known grain, the list is empty. `createFuturesContract` then finds no
  // matching offer and refuses.
  if (!isGrain(variety)) return []
  // Price adjustments (`increment`, in yuan per tonne) for each range of the protein content (in percent).
  const proteinSteps = [
    { standard: '≥39', actualMin: 41, increment: 20 },
    { standard: '≥39', actualMin: 39, actualMax: 41, increment: 0 },
    { standard: '≥39', actualMin: 37, actualMax: 39, increment: -30 },
  ]
  // Each offer carries the same protein steps, as JSON text in `extendProperties` and not as a
  // nested list.
  return listBasisPrices(findDepot(warehouseName), variety).map((price) => ({ ...price, extendProperties: JSON.stringify(proteinSteps) }))
}

/** Returns the smallest and largest quantity of a futures contract for these loads. It can include later deliveries for their order. */
function getQuantityLimits(salesData: SalesData, loads: DeliveredLoad[]) {
  // Only the first load is used to find the order, so the later deliveries counted below are those
  // of that one order.
  const order = findContract(salesData, loads[0]?.orderNumber)
  // At most 300 tonnes of later deliveries count, however large the order is. Without an order
  // nothing is added.
  const expectedTonnes = order ? Math.min(300, calculateUncommittedTonnes(salesData, order)) : 0
  const deliveredTonnes = sumTonnes(loads)
  // The upper limit is a multiple of ten tonnes.
  return { limitMin: Math.ceil(deliveredTonnes), limitMax: (Math.ceil(deliveredTonnes / 10) + Math.floor(expectedTonnes / 10)) * 10 }
}

/** Creates a futures contract for delivered loads. Its quantity can also include later deliveries. */
function createFuturesContract(request: ApiRequest<FuturesApplication>) {
  const salesData = getSalesData(request)
  const { codeList, warehouseName, contractedQuantity, contractCode } = request.body
  // The loads are looked up again on submission, because a method may have been chosen for them
  // since the user opened the page.
  const loads = findLoadsWithoutSettlementMethod(salesData, codeList)
  if (!loads) return refuse('所选车辆已选择结算方式，请刷新后再试')
  const quantity = Number(contractedQuantity)
  // These are the same limits that `queryGrainReturnLimit` returns, calculated afresh from the
  // current loads.
  const { limitMin, limitMax } = getQuantityLimits(salesData, loads)
  // The negated range check also refuses text that isn't a number: comparisons with NaN are false,
  // so `quantity < limitMin || quantity > limitMax` would let it through.
  if (!(quantity >= limitMin && quantity <= limitMax)) return refuse(`签约数量应在${limitMin}吨至${limitMax}吨之间`)
  // Look up the offer by its code instead of taking a price from the request. The contract's price
  // and pricing deadline come from this offer.
  const offer = listAvailableFuturesContracts({ warehouseName, variety: loads[0].grain }).find(
    ({ futuresTarget }) => futuresTarget === contractCode,
  )
  if (!offer) return refuse('该合约当前不可签订，请重新选择')
  const [{ orderNumber }] = loads
  const order = findContract(salesData, orderNumber)
  // The price is the offer's basis difference, and pricing ends at 15:00 on the offer's last day.
  // The company is copied from the order only if there is one; otherwise the field isn't passed at
  // all.
  const contract = createContract(salesData, 5, {
    status: '0',
    orderNumber,
    ...(order && { company: order.company }),
    depot: warehouseName,
    grain: loads[0].grain,
    futuresCode: contractCode,
    price: offer.basisDiff,
    quantity,
    deliveryDeadline: calculateDeliveryDeadline(quantity),
    pricingDeadline: `${offer.effectEndDate} 15:00:00`,
  })
  // Change the loads last: every refusal above returns before this point and leaves them
  // untouched, and the contract number exists only now. Method 3 takes the loads out of the list
  // of loads without a method and, while they are open, into `waitPointPrice2`.
  for (const load of loads) Object.assign(load, { method: 3, contractNumber: contract.number })
  return ok({ id: contract.id, contractNumber: contract.number })
}

/** Describes the depot's current price for each moisture among the unpriced loads, or for dry grain if there are no such loads. */
function describeListedPrices(
  unpricedLoads: DeliveredLoad[],
  { warehouseName, grainCategoryName }: { warehouseName: string; grainCategoryName: string },
) {
  // Both callers turn `undefined` into a refusal that says there is no listed price.
  if (!isGrain(grainCategoryName)) return undefined
  const matchingLoads = filterByDepotAndGrain(unpricedLoads, { storeLocation: warehouseName, grainType: grainCategoryName })
  // Without matching loads the dry moisture is used, so the user still sees a price.
  const moistures = matchingLoads.length ? matchingLoads.map(({ moisture }) => moisture) : [grainSpecs[grainCategoryName].dryMoisture]
  // Loads with equal moisture share one price, so moistures of 15, 14 and 15 give two entries, 14
  // first. The comparison function is needed because `sort` compares as text by default and would
  // put 9 after 14.
  const prices = [...new Set(moistures)]
    .sort((first, second) => first - second)
    .map((moisture) => `水分${moisture}%的${getListedPrice(warehouseName, grainCategoryName, moisture)}元/公斤`)
  return `${warehouseName}${grainCategoryName}当前挂牌价：${prices.join('，')}`
}

/**
 * The order matters: a load's `grade` counts from 1, so grade 2 is found at index 1.
 */
const grades = ['一等', '二等', '三等']

/** Returns a load's settlement sheet with `deliveryPrice` in yuan per kilogram. Other endpoints return it in yuan per tonne. */
function getSheetWithKilogramPrice(salesData: SalesData, load: DeliveredLoad): SettlementSheet {
  const sheet = getSettlementSheet(salesData, load)
  // Keep a missing price missing instead of dividing it. Otherwise return a copy with the new
  // price, so the original sheet keeps yuan per tonne: 2350 becomes 2.35.
  return sheet.deliveryPrice === undefined ? sheet : { ...sheet, deliveryPrice: div(sheet.deliveryPrice, 1000) }
}

export default requireSignIn({
  [`POST ${salePath}/getGrainVarieties`]: ok(Object.keys(grainSpecs).map((name) => ({ name, details: grades }))),
  [`POST ${salePath}/getSettlementCount`]: (request) => ok(summarizeSettlement(getSalesData(request), request.body)),
  [`POST ${salePath}/todo`]: (request) => ok(summarizeTodos(getSalesData(request))),
  [`POST ${salePath}/iWannaSettlement`]: (request) => {
    const salesData = getSalesData(request)
    // Method 0 means that no settlement method has been chosen yet.
    const loads = filterByDepotAndGrain(salesData.loads, request.body).filter(({ method }) => method === 0)
    // Five hours is still urgent, so a load with exactly 5 hours left is listed.
    const urgentLoads = loads.filter((load) => getHoursToChooseMethod(load) <= 5)
    return ok({
      grainTotal: sumTonnes(loads),
      carNum: loads.length,
      remainTime: findNextMethodDeadline(loads)?.hours ?? 0,
      remainCarNum: urgentLoads.map((load) => `${load.plate} 剩余${getHoursToChooseMethod(load)}小时`),
      storeLocation: groupByDepot(salesData, loads),
    })
  },
  [`POST ${salePath}/getSaleGrainDetail/:code`]: (request) => {
    // `findLoads` takes a list of codes, so a single code is wrapped and the first result taken.
    // An unknown code leaves `load` undefined and leads to the refusal.
    const [load] = findLoads(getSalesData(request), [request.params.code])
    return load ? ok(getSheetWithKilogramPrice(getSalesData(request), load)) : refuseUnknownRecord()
  },
  // These sheets keep `deliveryPrice` in yuan per tonne, unlike those of `getSaleGrainDetail` and
  // `allSettlementReceipt`.
  [`POST ${salePath}/getNeedConfirmSettlementReceiptList`]: (request) =>
    ok(findLoads(getSalesData(request), request.body.codeList).map((load) => getSettlementSheet(getSalesData(request), load))),
  [`POST ${salePath}/getSettlementInfo`]: (request) => {
    const { settlementType, status } = request.body
    const salesData = getSalesData(request)
    // `settlementType` has two meanings. With status 2 it is the method itself, and only open
    // loads are listed. Otherwise it is a tab in `methodsByTab`: tab 2 lists loads with method 2
    // or 7 that are ready. Tab 1 also lists open loads. An unknown tab lists nothing.
    const isListed = ({ method, state }: DeliveredLoad) =>
      Number(status) === 2
        ? method === settlementType && state === 'open'
        : methodsByTab[settlementType]?.includes(method) && (state === 'ready' || (state === 'open' && settlementType === 1))
    return ok({ storeLocation: groupByDepot(salesData, salesData.loads.filter(isListed)) })
  },
  [`POST ${salePath}/allSettlementReceipt`]: (request) => {
    // What remains in `filter` after the three named fields are taken out is passed on as the
    // depot and grain filter.
    const { settlementMethod, settlementStatus, templatecode, ...filter } = request.body
    // settlementStatus: 1 all, 2 being settled, 3 settled, 4 to be signed
    const states = { 2: ['toSign', 'settling'], 3: ['settled'], 4: ['toSign'] }[Number(settlementStatus)] ?? [
      'toSign',
      'settling',
      'settled',
    ]
    // An empty `templatecode` accepts any grade. An unknown tab number matches no load.
    const loads = filterByDepotAndGrain(getSalesData(request).loads, filter).filter(
      ({ method, state, grade }) =>
        methodsByTab[Number(settlementMethod)]?.includes(method) &&
        states.includes(state) &&
        (!templatecode || templatecode === grades[grade - 1]),
    )
    return ok(sortNewestFirst(loads).map((load) => getSheetWithKilogramPrice(getSalesData(request), load)))
  },
  // If the load is unknown or has no file yet, an empty id is passed on and `startSigning` decides
  // the response.
  [`POST ${salePath}/getSignUrl/:code`]: (request) =>
    startSigning(request, findLoads(getSalesData(request), [request.params.code])[0]?.fileId ?? ''),
  [`POST ${salePath}/pureWeightTotal`]: (request) => ok(sumTonnes(findLoads(getSalesData(request), request.body.codeList))),
  [`POST ${salePath}/CheckPriceSettlement`]: (request) =>
    canSettle(getSalesData(request), request.body.codeList) ? ok() : refuse('所选粮食暂不可结算，请刷新后再试'),

  [`POST ${advancePath}/getPreSettlementList`]: (request) => {
    const { status, associatedFuturesContractNumber: contractNumber, page } = request.body
    const salesData = getSalesData(request)
    // Without a contract number, only advances that belong to no contract are listed, so advances
    // for futures contracts appear only when their contract is asked for.
    const contractAdvances = salesData.advances.filter((advance) =>
      contractNumber ? advance.contractNumber === contractNumber : !advance.contractNumber,
    )
    // An empty status lists advances of every status.
    const filteredAdvances = contractAdvances.filter((advance) => !status || advance.status === Number(status))
    return okPage(
      filteredAdvances.map((advance) => toAdvanceRow(salesData, advance)),
      { page },
    )
  },
  [`POST ${advancePath}/getPreSettlementDetail/:id`]: (request) => {
    const advance = getSalesData(request).advances.find(({ id }) => id === request.params.id)
    return advance ? ok(toAdvanceDetail(getSalesData(request), advance)) : refuseUnknownRecord()
  },
  [`POST ${advancePath}/getPreSettlementPop/:contractNumber`]: (request) => {
    const contract = findContract(getSalesData(request), request.params.contractNumber)
    // Offer only loads that can get an advance now. An unknown contract gives an empty list, not a
    // refusal.
    const loads = contract ? listContractLoads(getSalesData(request), contract).filter((load) => !getAdvanceError(load)) : []
    return ok({
      yfkbl: ADVANCE_SHARE,
      list: loads.map((load) => ({
        entryRegistrationNumber: load.code,
        licensePlateNumber: load.plate,
        pureWeight: getPureWeight(load),
        settlementPrice: load.listPrice,
        penaltyAmount: load.penalty ?? 0,
      })),
    })
  },
  [`POST ${advancePath}/preSettleEsginCheck/:ids`]: (request) => {
    // The load codes arrive as one path segment, separated by commas: `A,B` becomes `['A', 'B']`.
    // An empty reason means that nothing stands in the way.
    const refusalReason = getAdvanceRefusalReason(findAllLoads(getSalesData(request), request.params.ids.split(',')))
    return refusalReason ? refuse(refusalReason) : ok()
  },
  [`POST ${advancePath}/saveSettlementReceipt`]: (request) => {
    const salesData = getSalesData(request)
    const { codes, contractNum: contractNumber } = request.body
    const loads = findAllLoads(salesData, codes)
    // `getAdvanceRefusalReason` already has a message for missing loads. The separate check for
    // `!loads` tells TypeScript that the list exists in the lines below.
    if (!loads || getAdvanceRefusalReason(loads)) return refuse(getAdvanceRefusalReason(loads))
    const fileId = createDocument(
      salesData,
      '预付款协议',
      () => getPayingCompany(salesData, loads[0]),
      () => writeAdvanceTerms(loads),
    )
    // Saving a draft adds nothing to `salesData.advances` and doesn't mark the loads. That happens
    // in `preSettleEsgin`, which finds the draft by this file id.
    advanceDrafts.set(fileId, { loadCodes: codes, contractNumber })
    return ok(fileId)
  },
  [`POST ${advancePath}/preSettleEsgin`]: (request) => {
    const salesData = getSalesData(request)
    const { ossid: fileId } = request.body
    // Look for an existing application first. Opening the signing page twice for the same file
    // then continues with the first application instead of creating another.
    let advance = salesData.advances.find((candidate) => candidate.fileId === fileId)
    if (!advance) {
      // Take the loads from the draft, because the user has read the agreement about these loads.
      const draft = advanceDrafts.get(fileId)
      const loads = findAllLoads(salesData, draft?.loadCodes)
      // Check the loads again, because their state may have changed since the draft was saved.
      if (!draft || !loads || getAdvanceRefusalReason(loads)) return refuse(getAdvanceRefusalReason(loads))
      // Spreading the draft fills in `loadCodes` and `contractNumber`.
      advance = { id: createId(), advanceNo: createNumber('YF'), status: 1, createdAt: getTimestamp(), ...draft, fileId }
      // New advances go to the front of the list.
      salesData.advances.unshift(advance)
      // Store the advance's number on each load, so that the link can be followed from both sides.
      for (const load of loads) load.advanceNo = advance.advanceNo
    }
    // New and existing applications meet here. Signing starts with the advance's id and not with
    // its file id.
    return startSigning(request, advance.id)
  },

  [`POST ${billingPath}/settlementMethod/regularSettlement`]: emptyResponse,
  [`POST ${billingPath}/settlementMethod/checkPricing`]: emptyResponse,
  [`POST ${billingPath}/settlementMethod/quotedPriceBargainingSettlement`]: emptyResponse,
  [`POST ${billingPath}/settlementMethod/futures`]: createFuturesContract,
  // `createFuturesContract` uses the same function for the contract's delivery deadline, so the
  // date shown before signing follows the same rule.
  [`POST ${billingPath}/settlementMethod/queryDeliveryDeadline`]: ({ body }) =>
    ok(calculateDeliveryDeadline(Number(body.contractedQuantity))),
  [`POST ${billingPath}/settlementMethod/queryGrainReturnLimit`]: (request) =>
    ok({
      ...getQuantityLimits(getSalesData(request), findLoads(getSalesData(request), request.body.codeList)),
      baseConversionTonnageUpperLimit: 5000,
      emainingTradableQuantity: 1800,
    }),
  'POST order-center/api/autumnOrder/getAutumnOrder': (request) =>
    ok(findLoads(getSalesData(request), request.body.codeList)[0]?.orderNumber ?? null),
  'POST order-center/api/basisDiffConfig/queryBasisDiff': ({ body }) => ok(listAvailableFuturesContracts(body)),

  [`POST ${billingPath}/queryQuotedPrice`]: (request) => {
    const salesData = getSalesData(request)
    // Only open loads with method 2 count, because these are the ones that wait for the listed
    // price.
    const quote = describeListedPrices(
      salesData.loads.filter(({ method, state }) => method === 2 && state === 'open'),
      request.body,
    )
    return quote ? ok(`${quote}，确认后不可更改。`) : refuse('该品种暂无挂牌价')
  },
  [`POST ${billingPath}/quotedPriceBargainingLockPrice`]: (request) => takeListedPrice(getSalesData(request), request.body.codeList),
  [`POST ${billingPath}/queryStandardQuotedPrice`]: (request) => {
    const salesData = getSalesData(request)
    // Here the moistures come from all loads of the seller's contracts of kind 6 with status 8,
    // not from the loads' own method.
    const openContracts = salesData.contracts.filter(({ kind, status }) => kind === 6 && status === '8')
    const quote = describeListedPrices(
      openContracts.flatMap((contract) => listContractLoads(salesData, contract)),
      request.body,
    )
    return quote ? ok({ lockPriceMsg: quote, remark: '每车按各自的水分计价' }) : refuse('该品种暂无挂牌价')
  },
  [`POST ${billingPath}/secondaryBargainingLockPrice`]: lockListedPrice,
  // Without a bank card the request ends here, before `confirmSettlement` touches the loads.
  [`POST ${billingPath}/confirmSettlement`]: (request) =>
    refuseWithoutBankCard(request) ?? confirmSettlement(request, request.body.codeList),
  [`POST ${billingPath}/confirmSign`]: (request) => startSigning(request, request.body.ossId ?? ''),
  // `orderNo` can also be the number of an agreement for stored grain.
  'GET order-center/api/orderUser/contractSignUrl': (request) => {
    const { orderNo = '' } = request.query
    // Try the agreements for stored grain first. Only if that finds no address is the number
    // treated as one of the documents that `startSigning` handles.
    const address = getSigningUrl(request.user, orderNo)
    return address ? ok(address) : startSigning(request, orderNo)
  },
  'GET order-center/api/orderUser/getContractSignUrlBySignFlowId': (request) => startSigning(request, request.query.SignFlowId ?? ''),

  'POST order-center/api/grain/control/settlement/list': (request) => {
    const salesData = getSalesData(request)
    const { pageNum = 1, pageSize = 10, state, licensePlateNumber, settlementDate, entryRegistrationNo, keyword } = request.body
    // Sort the loads by date, because the app groups them by day.
    const allLoads = sortNewestFirst(listAppointmentLoads(salesData)).map((load) => getAppointmentLoadRow(salesData, load))
    // Count over all loads and not over the filtered rows, so the three counters stay the same
    // while the user searches.
    const countState = (wantedState: number) => allLoads.filter((load) => load.state === wantedState).length
    const includesText = (value: unknown, searchText?: string) => !searchText || String(value).includes(searchText)
    // All conditions must hold, and an empty search text matches everything. `keyword` is looked
    // for in plate, registration number and seller joined into one text, so a match in one of them
    // is enough. State 0 is a real state, so only `undefined` and an empty string mean "all";
    // `Number('')` would be 0 and show only unsettled loads.
    const rows = allLoads.filter(
      (load) =>
        includesText(load.licensePlateNumber, licensePlateNumber) &&
        includesText(load.settlementDate, settlementDate) &&
        includesText(load.entryRegistrationNo, entryRegistrationNo) &&
        includesText([load.licensePlateNumber, load.entryRegistrationNo, load.grainSeller].join(), keyword) &&
        (state === undefined || state === '' || Number(state) === load.state),
    )
    // Pages count from 1: page 2 with 10 rows takes the rows at index 10 to 19. A page past the
    // end is empty.
    const settlementList = rows.slice((pageNum - 1) * pageSize, pageNum * pageSize)
    // The inner `data` is JSON text, which the app has to parse, not a nested object.
    return ok({
      data: JSON.stringify({
        unsettledCount: countState(0),
        settledCount: countState(1),
        pendingConfirmCount: countState(2),
        settlementList,
      }),
    })
  },
  'GET order-center/api/grain/control/detail/querySettleInfo': (request) => {
    // The `id` in the query is used as a load code.
    const [load] = findLoads(getSalesData(request), [request.query.id])
    return load ? ok({ data: getAppointmentSheet(getSalesData(request), load) }) : refuseUnknownRecord()
  },
  'POST order-center/api/grain/control/sendSettleInfo': (request: ApiRequest<{ settlementCode: string }[]>) =>
    refuseWithoutBankCard(request) ??
    confirmAndPay(
      request,
      Object.values(request.body).map(({ settlementCode }) => settlementCode),
    ),
} satisfies RouteTable)
