// Settlement of delivered loads: settlement method, price, confirmation, signature and payment.
import type { AdvancePayment, AdvanceDetail, BasisContract, FuturesApplication, SettlementSheet } from '@/api/settlement'
import { add, div } from '@/utils/decimal'
import { timestamp, newId, emptyResponse, ok, paged, refuse, requireSignIn } from '../core'
import { basisPrices, grainSpecs } from '../data/prices'
import { needsBankCard } from '../bankCards'
import { getSigningUrl } from '../warehouse/bank/agreements'
import type { RouteTable, Call } from '../core'
import type { SettlementMethod, Trade, TradeAdvance, TradeLoad } from '../trade/records'
import {
  findContract,
  isSettlementAgreed,
  isInForce,
  contractLoads,
  notFound,
  findLoads,
  findAllLoads,
  pureWeight,
  totalTonnes,
  findLoadsWithoutMethod,
  undeliveredTonnes,
  uncommittedTonnes,
} from '../trade/find'
import { findDepot, isGrain, listedPrice } from '../trade/market'
import { calculateDeliveryDeadline, hoursToChooseMethod, nextMethodDeadline, nextPricingDeadline } from '../trade/deadlines'
import { ADVANCE_SHARE, advanceObjection, advanceAmount, calculateAmounts } from '../trade/amounts'
import { advanceTerms } from '../trade/wording'
import { settleableLoads } from '../trade/progress'
import { payingCompany, nextNumber, createDocument, createContract } from '../trade/createRecords'
import { appointmentLoadRow, appointmentLoads, appointmentSheet, groupByDepot, settlementTime, settlementSheet } from '../trade/loadViews'
import { tradeOf } from '../trade/trade'
import { lockListedPrice, takeListedPrice } from '../trade/pricing'
import { confirmAndPay, confirmSettlement, canSettle, documentsToSign, startSigning } from '../trade/signing'

const sale = 'order-center/api/grain/personalSale'
const advances = 'order-center/api/grain/personalPreSale'
const billing = 'order-center/api/orderBilling'

interface Filter {
  storeLocation?: string
  grainType?: string
}

const filterByDepotAndGrain = (loads: TradeLoad[], { storeLocation, grainType }: Filter) =>
  loads.filter(({ depot, grain }) => (!storeLocation || depot === storeLocation) && (!grainType || grain === grainType))

const summarize = (loads: TradeLoad[]) => ({ pureWeight: totalTonnes(loads), carNum: loads.length })

/** Counts and totals for the settlement home page. */
function counts(trade: Trade, filter: Filter) {
  const loads = filterByDepotAndGrain(trade.loads, filter)
  const open = (method: SettlementMethod) => loads.filter((load) => load.method === method && load.state === 'open')
  const settled = loads.filter(({ state }) => state === 'settled')
  return {
    backGrainSummary: { pureWeight: totalTonnes(loads), carNumSummary: loads.length },
    waitChoice: summarize(open(0)),
    waitPointPrice: summarize(open(2)),
    waitPointPrice2: summarize(open(3)),
    waitSettlement: summarize(settleableLoads(trade, loads)),
    inSettlement: summarize(loads.filter((load) => isSettlementAgreed(load) && load.state !== 'settled')),
    settlementOver: {
      pureWeight: totalTonnes(settled),
      settlementPrice: add(0, ...settled.map((load) => calculateAmounts(trade, load).totalAmount)),
    },
  }
}

const sortNewestFirst = (loads: TradeLoad[]) =>
  [...loads].sort((first, second) => settlementTime(second).localeCompare(settlementTime(first)))

/** The settlement methods on each tab of the sheet list. */
const methodsByTab: Record<number, SettlementMethod[]> = { 1: [1], 2: [2, 7], 3: [3, 4, 5, 6] }

const parseTime = (text: string) => Date.parse(text.replace(' ', 'T'))

/** Grain still to be delivered under futures contracts: the total, and the nearest deadline. */
function undeliveredGrain(trade: Trade) {
  const openContracts = trade.contracts.filter(
    (contract) => contract.kind === 5 && isInForce(contract) && undeliveredTonnes(trade, contract),
  )
  if (!openContracts.length) return {}
  const [{ deliveryDeadline, confirmedAt = timestamp() }] = openContracts.sort(
    (first, second) => parseTime(first.deliveryDeadline) - parseTime(second.deliveryDeadline),
  )
  const undeliveredTotal = add(0, ...openContracts.map((contract) => undeliveredTonnes(trade, contract)))
  const remainingTime = Math.max(0, parseTime(deliveryDeadline) - Date.now())
  return {
    backGrainDay: Math.ceil(remainingTime / 86_400_000),
    backGrainPercent: remainingTime / Math.max(remainingTime, parseTime(deliveryDeadline) - parseTime(confirmedAt)),
    backWeight: undeliveredTotal,
    backWeightPercent: undeliveredTotal / add(0, ...openContracts.map(({ quantity }) => quantity)),
  }
}

function todo(trade: Trade) {
  const choice = nextMethodDeadline(trade.loads.filter(({ method }) => method === 0))
  const price = nextPricingDeadline(
    trade.loads.filter(({ method, state }) => state === 'open' && (method === 2 || method === 3)),
    ({ contractNumber }) => findContract(trade, contractNumber),
  )
  const documents = documentsToSign(trade)
  const countDocuments = (...codes: number[]) => documents.filter(({ todoCode }) => codes.includes(todoCode)).length
  const trovells = trade.contracts.flatMap(({ id, addOns }) =>
    addOns.flatMap((addOn) => (addOn.product === 'Trovell' && Number(addOn.status) === 1 ? [{ ...addOn, id }] : [])),
  )
  return {
    ...(choice && { registrationHours: choice.hours, registrationHoursPercent: choice.share }),
    ...(price && { remainDay: price.days, remainDayPercent: price.share, settlementMethod: price.load.method }),
    orderNum: countDocuments(1, 4, 12),
    futuresContractNum: countDocuments(5),
    futuresContractChangeNum: countDocuments(8),
    trovellNum: trovells.length,
    trovellContract: trovells.map(({ id, associatedContractNumber: contractNumber, contractCode, grainAttribute, settlementType }) => ({
      id,
      contractNumber,
      contractCode,
      grainAttribute,
      settlementType,
    })),
    ...undeliveredGrain(trade),
  }
}

// ---- advances ----

const advanceRow = (trade: Trade, { id, advanceNo, status, createdAt, loadCodes }: TradeAdvance): AdvancePayment => {
  const loads = findLoads(trade, loadCodes)
  return {
    id,
    advanceNo,
    advanceStatus: status,
    gmtCreate: createdAt,
    advanceNum: totalTonnes(loads),
    advanceAmount: add(0, ...loads.map(advanceAmount)),
  }
}

function advanceDetail(trade: Trade, advance: TradeAdvance): AdvanceDetail {
  const loads = findLoads(trade, advance.loadCodes)
  const row = advanceRow(trade, advance)
  return {
    ...row,
    customerName: trade.seller,
    acquisitionPlatform: loads[0] && payingCompany(trade, loads[0]),
    storageLocation: loads[0]?.depot ?? '',
    commodityType: loads[0]?.grain ?? '',
    advanceProportion: ADVANCE_SHARE,
    realAdvanceAmount: row.advanceAmount,
    pdfurl: advance.fileId,
    agriculturalOrderAdvanceDetailList: loads.map((load) => ({
      entryRegistrationNumber: load.code,
      licensePlateNumber: load.plate,
      advanceDetailStatus: advance.status === 3 ? 2 : 1,
      pureWeight: pureWeight(load),
      settlementPrice: load.listPrice,
      penaltyAmount: load.penalty ?? 0,
      realAdvanceAmount: advanceAmount(load),
    })),
  }
}

/** Advance agreements that the user has opened but not signed, by file id. They only become applications when signed. */
const drafts = new Map<string, Pick<TradeAdvance, 'loadCodes' | 'contractNumber'>>()

/** Why these loads can't get an advance payment; empty if they can. */
const advancesObjection = (loads?: TradeLoad[]) =>
  loads ? (loads.map(advanceObjection).find((reason) => reason) ?? '') : '没有找到所选粮食，请刷新后再试'

// ---- futures applications ----

function basisContracts({ warehouseName, variety }: { warehouseName: string; variety: string }): BasisContract[] {
  if (!isGrain(variety)) return []
  // Price changes for the protein content, in percent, in yuan per tonne.
  const proteinSteps = [
    { standard: '≥39', actualMin: 41, increment: 20 },
    { standard: '≥39', actualMin: 39, actualMax: 41, increment: 0 },
    { standard: '≥39', actualMin: 37, actualMax: 39, increment: -30 },
  ]
  return basisPrices(findDepot(warehouseName), variety).map((price) => ({ ...price, extendProperties: JSON.stringify(proteinSteps) }))
}

/** The possible quantity of a new futures contract: at least the delivered tonnes, and some that the order still expects. */
function signableQuantity(trade: Trade, loads: TradeLoad[]) {
  const order = findContract(trade, loads[0]?.orderNumber)
  const expectedTonnes = order ? Math.min(300, uncommittedTonnes(trade, order)) : 0
  const deliveredTonnes = totalTonnes(loads)
  // The upper limit is a multiple of ten tonnes.
  return { limitMin: Math.ceil(deliveredTonnes), limitMax: (Math.ceil(deliveredTonnes / 10) + Math.floor(expectedTonnes / 10)) * 10 }
}

/** Creates a futures contract for delivered loads. Its quantity can include future deliveries. */
function applyFutures(call: Call<FuturesApplication>) {
  const trade = tradeOf(call)
  const { codeList, warehouseName, contractedQuantity, contractCode } = call.body
  const loads = findLoadsWithoutMethod(trade, codeList)
  if (!loads) return refuse('所选车辆已选择结算方式，请刷新后再试')
  const quantity = Number(contractedQuantity)
  const { limitMin, limitMax } = signableQuantity(trade, loads)
  if (!(quantity >= limitMin && quantity <= limitMax)) return refuse(`签约数量应在${limitMin}吨至${limitMax}吨之间`)
  const offer = basisContracts({ warehouseName, variety: loads[0].grain }).find(({ futuresTarget }) => futuresTarget === contractCode)
  if (!offer) return refuse('该合约当前不可签订，请重新选择')
  const [{ orderNumber }] = loads
  const order = findContract(trade, orderNumber)
  const contract = createContract(trade, 5, {
    status: '0',
    orderNumber,
    ...(order && { company: order.company }),
    depot: warehouseName,
    grain: loads[0].grain,
    futures: contractCode,
    price: offer.basisDiff,
    quantity,
    deliveryDeadline: calculateDeliveryDeadline(quantity),
    pricingDeadline: `${offer.effectEndDate} 15:00:00`,
  })
  for (const load of loads) Object.assign(load, { method: 3, contractNumber: contract.number })
  return ok({ id: contract.id, contractNumber: contract.number })
}

/** A text with the depot's current price for each moisture among the seller's unpriced loads; for dry grain if there are none. */
function describeListedPrices(
  unpricedLoads: TradeLoad[],
  { warehouseName, grainCategoryName }: { warehouseName: string; grainCategoryName: string },
) {
  if (!isGrain(grainCategoryName)) return undefined
  const matchingLoads = filterByDepotAndGrain(unpricedLoads, { storeLocation: warehouseName, grainType: grainCategoryName })
  const moistures = matchingLoads.length ? matchingLoads.map(({ moisture }) => moisture) : [grainSpecs[grainCategoryName].dry]
  const prices = [...new Set(moistures)]
    .sort((first, second) => first - second)
    .map((moisture) => `水分${moisture}%的${listedPrice(warehouseName, grainCategoryName, moisture)}元/公斤`)
  return `${warehouseName}${grainCategoryName}当前挂牌价：${prices.join('，')}`
}

const grades = ['一等', '二等', '三等']

/** A settlement sheet for the list of sheets, where `deliveryPrice` is in yuan per kilogram instead of per tonne. */
function archivedSheet(trade: Trade, load: TradeLoad): SettlementSheet {
  const sheet = settlementSheet(trade, load)
  return sheet.deliveryPrice === undefined ? sheet : { ...sheet, deliveryPrice: div(sheet.deliveryPrice, 1000) }
}

export default requireSignIn({
  [`POST ${sale}/getGrainVarieties`]: ok(Object.keys(grainSpecs).map((name) => ({ name, details: grades }))),
  [`POST ${sale}/getSettlementCount`]: (call) => ok(counts(tradeOf(call), call.body)),
  [`POST ${sale}/todo`]: (call) => ok(todo(tradeOf(call))),
  [`POST ${sale}/iWannaSettlement`]: (call) => {
    const trade = tradeOf(call)
    const loads = filterByDepotAndGrain(trade.loads, call.body).filter(({ method }) => method === 0)
    const urgent = loads.filter((load) => hoursToChooseMethod(load) <= 5)
    return ok({
      grainTotal: totalTonnes(loads),
      carNum: loads.length,
      remainTime: nextMethodDeadline(loads)?.hours ?? 0,
      remainCarNum: urgent.map((load) => `${load.plate} 剩余${hoursToChooseMethod(load)}小时`),
      storeLocation: groupByDepot(trade, loads),
    })
  },
  [`POST ${sale}/getSaleGrainDetail/:code`]: (call) => {
    const [load] = findLoads(tradeOf(call), [call.params.code])
    return load ? ok(archivedSheet(tradeOf(call), load)) : notFound()
  },
  [`POST ${sale}/getNeedConfirmSettlementReceiptList`]: (call) =>
    ok(findLoads(tradeOf(call), call.body.codeList).map((load) => settlementSheet(tradeOf(call), load))),
  [`POST ${sale}/getSettlementInfo`]: (call) => {
    const { settlementType, status } = call.body
    const trade = tradeOf(call)
    const isListed = ({ method, state }: TradeLoad) =>
      Number(status) === 2
        ? method === settlementType && state === 'open'
        : methodsByTab[settlementType]?.includes(method) && (state === 'ready' || (state === 'open' && settlementType === 1))
    return ok({ storeLocation: groupByDepot(trade, trade.loads.filter(isListed)) })
  },
  [`POST ${sale}/allSettlementReceipt`]: (call) => {
    const { settlementMethod, settlementStatus, templatecode, ...filter } = call.body
    // settlementStatus: 1 all, 2 being settled, 3 settled, 4 to be signed
    const states = { 2: ['toSign', 'settling'], 3: ['settled'], 4: ['toSign'] }[Number(settlementStatus)] ?? [
      'toSign',
      'settling',
      'settled',
    ]
    const loads = filterByDepotAndGrain(tradeOf(call).loads, filter).filter(
      ({ method, state, grade }) =>
        methodsByTab[Number(settlementMethod)]?.includes(method) &&
        states.includes(state) &&
        (!templatecode || templatecode === grades[grade - 1]),
    )
    return ok(sortNewestFirst(loads).map((load) => archivedSheet(tradeOf(call), load)))
  },
  [`POST ${sale}/getSignUrl/:code`]: (call) => startSigning(call, findLoads(tradeOf(call), [call.params.code])[0]?.fileId ?? ''),
  [`POST ${sale}/pureWeightTotal`]: (call) => ok(totalTonnes(findLoads(tradeOf(call), call.body.codeList))),
  [`POST ${sale}/CheckPriceSettlement`]: (call) =>
    canSettle(tradeOf(call), call.body.codeList) ? ok() : refuse('所选粮食暂不可结算，请刷新后再试'),

  [`POST ${advances}/getPreSettlementList`]: (call) => {
    const { status, associatedFuturesContractNumber: number, page } = call.body
    const trade = tradeOf(call)
    const contractAdvances = trade.advances.filter((advance) => (number ? advance.contractNumber === number : !advance.contractNumber))
    const filteredAdvances = contractAdvances.filter((advance) => !status || advance.status === Number(status))
    return paged(
      filteredAdvances.map((advance) => advanceRow(trade, advance)),
      { page },
    )
  },
  [`POST ${advances}/getPreSettlementDetail/:id`]: (call) => {
    const advance = tradeOf(call).advances.find(({ id }) => id === call.params.id)
    return advance ? ok(advanceDetail(tradeOf(call), advance)) : notFound()
  },
  [`POST ${advances}/getPreSettlementPop/:contractNumber`]: (call) => {
    const contract = findContract(tradeOf(call), call.params.contractNumber)
    const loads = contract ? contractLoads(tradeOf(call), contract).filter((load) => !advanceObjection(load)) : []
    return ok({
      yfkbl: ADVANCE_SHARE,
      list: loads.map((load) => ({
        entryRegistrationNumber: load.code,
        licensePlateNumber: load.plate,
        pureWeight: pureWeight(load),
        settlementPrice: load.listPrice,
        penaltyAmount: load.penalty ?? 0,
      })),
    })
  },
  [`POST ${advances}/preSettleEsginCheck/:ids`]: (call) => {
    const objection = advancesObjection(findAllLoads(tradeOf(call), call.params.ids.split(',')))
    return objection ? refuse(objection) : ok()
  },
  [`POST ${advances}/saveSettlementReceipt`]: (call) => {
    const trade = tradeOf(call)
    const { codes, contractNum: contractNumber } = call.body
    const loads = findAllLoads(trade, codes)
    if (!loads || advancesObjection(loads)) return refuse(advancesObjection(loads))
    const fileId = createDocument(
      trade,
      '预付款协议',
      () => payingCompany(trade, loads[0]),
      () => advanceTerms(loads),
    )
    drafts.set(fileId, { loadCodes: codes, contractNumber })
    return ok(fileId)
  },
  [`POST ${advances}/preSettleEsgin`]: (call) => {
    const trade = tradeOf(call)
    const { ossid: fileId } = call.body
    let advance = trade.advances.find((candidate) => candidate.fileId === fileId)
    if (!advance) {
      // The signed agreement is for the loads of the document that the user has read.
      const draft = drafts.get(fileId)
      const loads = findAllLoads(trade, draft?.loadCodes)
      if (!draft || !loads || advancesObjection(loads)) return refuse(advancesObjection(loads))
      advance = { id: newId(), advanceNo: nextNumber('YF'), status: 1, createdAt: timestamp(), ...draft, fileId }
      trade.advances.unshift(advance)
      for (const load of loads) load.advanceNo = advance.advanceNo
    }
    return startSigning(call, advance.id)
  },

  [`POST ${billing}/settlementMethod/regularSettlement`]: emptyResponse,
  [`POST ${billing}/settlementMethod/checkPricing`]: emptyResponse,
  [`POST ${billing}/settlementMethod/quotedPriceBargainingSettlement`]: emptyResponse,
  [`POST ${billing}/settlementMethod/futures`]: applyFutures,
  [`POST ${billing}/settlementMethod/queryDeliveryDeadline`]: ({ body }) => ok(calculateDeliveryDeadline(Number(body.contractedQuantity))),
  [`POST ${billing}/settlementMethod/queryGrainReturnLimit`]: (call) =>
    ok({
      ...signableQuantity(tradeOf(call), findLoads(tradeOf(call), call.body.codeList)),
      baseConversionTonnageUpperLimit: 5000,
      emainingTradableQuantity: 1800,
    }),
  'POST order-center/api/autumnOrder/getAutumnOrder': (call) => ok(findLoads(tradeOf(call), call.body.codeList)[0]?.orderNumber ?? null),
  'POST order-center/api/basisDiffConfig/queryBasisDiff': ({ body }) => ok(basisContracts(body)),

  [`POST ${billing}/queryQuotedPrice`]: (call) => {
    const trade = tradeOf(call)
    const quote = describeListedPrices(
      trade.loads.filter(({ method, state }) => method === 2 && state === 'open'),
      call.body,
    )
    return quote ? ok(`${quote}，确认后不可更改。`) : refuse('该品种暂无挂牌价')
  },
  [`POST ${billing}/quotedPriceBargainingLockPrice`]: (call) => takeListedPrice(tradeOf(call), call.body.codeList),
  [`POST ${billing}/queryStandardQuotedPrice`]: (call) => {
    const trade = tradeOf(call)
    const openContracts = trade.contracts.filter(({ kind, status }) => kind === 6 && status === '8')
    const quote = describeListedPrices(
      openContracts.flatMap((contract) => contractLoads(trade, contract)),
      call.body,
    )
    return quote ? ok({ lockPriceMsg: quote, remark: '每车按各自的水分计价' }) : refuse('该品种暂无挂牌价')
  },
  [`POST ${billing}/secondaryBargainingLockPrice`]: lockListedPrice,
  [`POST ${billing}/confirmSettlement`]: (call) => needsBankCard(call) ?? confirmSettlement(call, call.body.codeList),
  [`POST ${billing}/confirmSign`]: (call) => startSigning(call, call.body.ossId ?? ''),
  // The app also uses this endpoint to sign protocols for stored grain.
  'GET order-center/api/orderUser/contractSignUrl': (call) => {
    const { orderNo = '' } = call.query
    const address = getSigningUrl(call.world, orderNo)
    return address ? ok(address) : startSigning(call, orderNo)
  },
  'GET order-center/api/orderUser/getContractSignUrlBySignFlowId': (call) => startSigning(call, call.query.SignFlowId ?? ''),

  'POST order-center/api/grain/control/settlement/list': (call) => {
    const trade = tradeOf(call)
    const { pageNum = 1, pageSize = 10, state, licensePlateNumber, settlementDate, entryRegistrationNo, keyword } = call.body
    // Sorted by date, because the app groups the loads by day.
    const all = sortNewestFirst(appointmentLoads(trade)).map((load) => appointmentLoadRow(trade, load))
    const countState = (wanted: number) => all.filter((load) => load.state === wanted).length
    const includesText = (value: unknown, wanted?: string) => !wanted || String(value).includes(wanted)
    const rows = all.filter(
      (load) =>
        includesText(load.licensePlateNumber, licensePlateNumber) &&
        includesText(load.settlementDate, settlementDate) &&
        includesText(load.entryRegistrationNo, entryRegistrationNo) &&
        includesText([load.licensePlateNumber, load.entryRegistrationNo, load.grainSeller].join(), keyword) &&
        (state === undefined || state === '' || Number(state) === load.state),
    )
    const settlementList = rows.slice((pageNum - 1) * pageSize, pageNum * pageSize)
    return ok({
      data: JSON.stringify({
        unsettledCount: countState(0),
        settledCount: countState(1),
        pendingConfirmCount: countState(2),
        settlementList,
      }),
    })
  },
  'GET order-center/api/grain/control/detail/querySettleInfo': (call) => {
    const [load] = findLoads(tradeOf(call), [call.query.id])
    return load ? ok({ data: appointmentSheet(tradeOf(call), load) }) : notFound()
  },
  'POST order-center/api/grain/control/sendSettleInfo': (call: Call<{ settlementCode: string }[]>) =>
    needsBankCard(call) ??
    confirmAndPay(
      call,
      Object.values(call.body).map(({ settlementCode }) => settlementCode),
    ),
} satisfies RouteTable)
