// Futures contracts and second pricings: their documents, loads, pricings and settlement.
import type { NewContract } from '@/api/futures'
import { div } from '@/utils/decimal'
import { emptyRecord, schedule, timestamp, ok, refuse, requireSignIn } from '../core'
import { acceptQuote } from './optionQuote'
import type { RouteTable, ApiRequest } from '../core'
import type { SalesData, SalesContract, ContractAddOn, DeliveredLoad } from '../trade/records'
import {
  findContract,
  findAddOn,
  sortByPricingTime,
  isInForce,
  canFixPrice,
  listContractLoads,
  notFound,
  findLoads,
  findPricing,
  getPricingStage,
  sumTonnes,
  findLoadsWithoutMethod,
} from '../trade/find'
import { addOnGain, listFuturesCodesFor } from '../trade/market'
import { getContractPricingDeadline } from '../trade/deadlines'
import { createAddOn, createDelay, createContract } from '../trade/createRecords'
import { addOnsOfPricing, listSettleableLoads, listCurrentSettlementLoads, calculateTonnesLeftToPrice } from '../trade/progress'
import { calculatePricingAmount } from '../trade/amounts'
import { createRenewal, listRenewableLoads } from '../trade/renewals'
import { getSettlementSheet, weighedLoadRow } from '../trade/loadViews'
import { addOnDetail, getFuturesContractDetail, sortNewestFirst, getSecondPricingPrice } from '../trade/contractViews'
import { getSalesData } from '../trade/salesData'
import { changePricing, confirmPricing, orderPricing, revokePricing } from '../trade/pricing'
import { getDocumentFile, startSigning } from '../trade/signing'

const futures = 'order-center/api/order/futures'
const pricing = 'order-center/api/order/pricing'
const method = 'order-center/api/autumnOrder/settlementMethod'

/** The loads of a contract. `key` is the contract's number or one of its ids. */
const findLoadsOf = (request: ApiRequest, key: string): DeliveredLoad[] => {
  const contract = findContract(getSalesData(request), key)
  return contract ? listContractLoads(getSalesData(request), contract) : []
}
const toSheets = (salesData: SalesData, loads: DeliveredLoad[]) => loads.map((load) => getSettlementSheet(salesData, load))

const toNumbers = (value: unknown) => (Array.isArray(value) ? value.map(Number) : [Number(value)])

/** The smallest quantity for each settlement method, in tonnes. */
const MIN_TONNES = { futuresPricingMin: 60, futuresRepricingMin: 30, listRepricingMin: 30 }

/** Creates a second-pricing contract for loads without a settlement method. */
function createSecondPricing(salesData: SalesData, kind: 6 | 7, loads: DeliveredLoad[]) {
  const [{ grain, depot, orderNumber }] = loads
  const order = findContract(salesData, orderNumber)
  const contract = createContract(salesData, kind, {
    status: '0',
    grain,
    depot,
    orderNumber,
    quantity: sumTonnes(loads),
    ...(order && { company: order.company }),
  })
  for (const load of loads) Object.assign(load, { method: kind === 6 ? 7 : 6, contractNumber: contract.number })
  return contract
}

/** Adds the second pricing that is bought with its contract. It applies to all loads of the contract. */
const addInitialAddOn = (salesData: SalesData, contract: SalesContract, quoteFields: Partial<ContractAddOn>) =>
  createAddOn(salesData, contract, {
    ...quoteFields,
    firstPurchaseFlag: 1,
    loadCodes: listContractLoads(salesData, contract).map(({ code }) => code),
  })

const methodAlreadyChosen = () => refuse('所选车辆已选择结算方式，请刷新后再试')
const quoteExpired = () => refuse('报价已失效，请重新获取')

export default requireSignIn({
  [`POST ${futures}/getContracts`]: (request) => {
    const { status = [], type } = request.body
    const salesData = getSalesData(request)
    const futuresContracts = sortNewestFirst(salesData.contracts).filter(({ kind }) => kind === 5)
    const filteredContracts =
      type === 1
        ? futuresContracts.filter(isInForce)
        : futuresContracts.filter((contract) => !status.length || status.map(String).includes(contract.status))
    return ok(filteredContracts.map((contract) => getFuturesContractDetail(salesData, contract)))
  },
  [`POST ${futures}/getContract/:id`]: (request) => {
    const contract = findContract(getSalesData(request), request.params.id)
    return contract ? ok(getFuturesContractDetail(getSalesData(request), contract)) : notFound()
  },
  [`POST ${futures}/getContractsByContractNumber`]: (request) => {
    const contract = findContract(getSalesData(request), request.body.contractNumber)
    return contract ? ok(getFuturesContractDetail(getSalesData(request), contract)) : notFound()
  },
  [`POST ${futures}/viewContractPdf/:id`]: (request) => getDocumentFile(request, request.params.id),
  [`POST ${futures}/esgin/:id`]: (request) => startSigning(request, request.params.id),
  [`POST ${futures}/getCarDetail/:id`]: (request) => ok(findLoadsOf(request, request.params.id).map(weighedLoadRow)),
  [`POST ${futures}/queryVehicle`]: (request) => {
    const { contractNumber } = request.body
    const addOn = findAddOn(getSalesData(request), contractNumber)
    if (!addOn) return ok(findLoadsOf(request, contractNumber).map(weighedLoadRow))
    return ok(
      findLoads(getSalesData(request), addOn.loadCodes).map((load) => ({
        ...weighedLoadRow(load),
        trovellApplicationNumber: contractNumber,
      })),
    )
  },
  [`POST ${futures}/getCarDetailByPriceNumber`]: (request) => {
    const { pricingNumber, associatedContractNumber, statusList = [] } = request.body
    const record = findPricing(getSalesData(request), pricingNumber)
    if (record) return ok(findLoads(getSalesData(request), record.loadCodes).map(weighedLoadRow))
    const loads = findLoadsOf(request, associatedContractNumber).filter((load) => !statusList.includes(2) || canFixPrice(load))
    const canBePriced = ({ addOnNumber }: DeliveredLoad) => Number(findAddOn(getSalesData(request), addOnNumber)?.status) === 3
    return ok(loads.map((load) => ({ ...weighedLoadRow(load), trovellIndicator: canBePriced(load) ? '2' : '0' })))
  },
  [`POST ${futures}/settlementReceipt/:contractId`]: (request) =>
    ok(toSheets(getSalesData(request), findLoadsOf(request, request.params.contractId))),
  [`POST ${futures}/checkSettlement/:id`]: (request) =>
    listCurrentSettlementLoads(getSalesData(request), findLoadsOf(request, request.params.id)).length
      ? ok()
      : refuse('该合同暂无可结算的粮食'),
  'POST order-center/api/order/judgeExistEffectOrderContract': (request) => ok(getSalesData(request).contracts.some(isInForce)),

  [`POST ${pricing}/getPriceListByContractNo`]: (request) => {
    const { contractNumber, statusList } = request.body
    const salesData = getSalesData(request)
    const contractPricings = salesData.pricings.filter(({ associatedContractNumber }) => associatedContractNumber === contractNumber)
    const rows = contractPricings
      .map((record) => ({ ...record, status: getPricingStage(salesData, record) }))
      .filter(({ status }) => toNumbers(statusList).includes(status))
    return ok(sortByPricingTime(rows).reverse())
  },
  [`POST ${pricing}/getPriceListByStatus`]: (request) => {
    const salesData = getSalesData(request)
    const { contractNumber } = request.body
    const contractPricings = salesData.pricings.filter(
      ({ associatedContractNumber: number }) => !contractNumber || number === contractNumber,
    )
    const executedPricings = contractPricings.filter(({ status, loadCodes }) => status === 2 && loadCodes.length)
    return ok(executedPricings.map((record) => pricingDetail(salesData, record.pricingNumber)))
  },
  [`POST ${pricing}/getPriceDetailByContractNo`]: (request) => {
    const detail = pricingDetail(getSalesData(request), request.body.pricingNumber)
    return detail ? ok([detail]) : notFound()
  },
  [`POST ${pricing}/getPricingRecordByPricingNumber/:pricingNumber`]: (request) => {
    const record = findPricing(getSalesData(request), request.params.pricingNumber)
    return record ? ok({ ...record, basePrice: findAddOn(getSalesData(request), record.associatedDeliveryNumber)?.basePrice }) : notFound()
  },
  [`POST ${pricing}/getPricingRecordListByContractNo/:contractNumber`]: (request) => {
    const contract = findContract(getSalesData(request), request.params.contractNumber)
    const loads = contract ? listContractLoads(getSalesData(request), contract) : []
    const price = contract && getSecondPricingPrice(contract, loads)
    return ok(price && { pricingTime: loads[0].pricedAt, pricingUnitPrice: div(price, 1000), pricingStatusName: '点价成功' })
  },
  [`POST ${pricing}/queryPricingParameter/:contractNumber`]: (request) => {
    const unpricedLoads = findLoadsOf(request, request.params.contractNumber).filter(canFixPrice)
    const contract = findContract(getSalesData(request), request.params.contractNumber)
    const deadline = (contract && getContractPricingDeadline(contract)) ?? timestamp()
    return ok({
      remainingPricingPeriod: Math.max(0, Math.round((Date.parse(deadline.replace(' ', 'T')) - Date.now()) / 1000)),
      // Under a summer futures contract, a part of a load can be priced already.
      unPricedQuantity: contract?.kind === 9 ? calculateTonnesLeftToPrice(getSalesData(request), contract) : sumTonnes(unpricedLoads),
      trovellQuantity: sumTonnes(unpricedLoads.filter(({ addOnNumber }) => addOnNumber)),
      checkAllOfThem: false,
    })
  },
  [`POST ${pricing}/applyFuturesPricing`]: orderPricing,
  [`POST ${pricing}/updateFuturesPricing`]: changePricing,
  [`POST ${pricing}/cancelFuturesPricing`]: revokePricing,
  [`POST ${pricing}/confirmFuturesPricing`]: confirmPricing,
  [`POST ${pricing}/getByContractNoList`]: (request) => {
    const salesData = getSalesData(request)
    const { codeList = [], targetPrice } = request.body
    // `codeList` contains load codes or the numbers of add-ons.
    const numbers = new Set([...codeList, ...findLoads(salesData, codeList).map(({ addOnNumber }) => addOnNumber)])
    const addOns = [...numbers].map((number) => findAddOn(salesData, number)).filter((addOn) => addOn !== undefined)
    return ok(
      addOns.map((addOn) => ({
        basePrice: addOn.basePrice,
        deliveryPrice: addOn.deliveryPrice ?? 0,
        quantity: addOn.quantity,
        settlementPrice: addOnGain(addOn, Number(targetPrice)),
      })),
    )
  },
  [`POST ${pricing}/getSettlementListByPricingNumber`]: (request) => {
    const record = findPricing(getSalesData(request), request.body.pricingNumber)
    return ok(
      toSheets(
        getSalesData(request),
        listCurrentSettlementLoads(getSalesData(request), findLoads(getSalesData(request), record?.loadCodes)),
      ),
    )
  },
  [`POST ${pricing}/getSettlementListByContractNo`]: (request) =>
    ok(
      toSheets(getSalesData(request), listCurrentSettlementLoads(getSalesData(request), findLoadsOf(request, request.body.contractNumber))),
    ),
  [`POST ${pricing}/CheckFuturesPriceSettlement`]: (request) => {
    const loads = findLoads(getSalesData(request), findPricing(getSalesData(request), request.body.pricingNumber)?.loadCodes)
    return listCurrentSettlementLoads(getSalesData(request), loads).length ? ok() : refuse('该点价尚未成交，暂不可结算')
  },

  'POST order-center/api/basisDelayApply/saveOrUpdate': (request) => {
    const salesData = getSalesData(request)
    const contract = findContract(salesData, request.body.contractNumber)
    if (!contract) return notFound()
    if (contract.kind !== 5 || !isInForce(contract)) return refuse('该合同当前不可延期')
    if (contract.delay) return refuse('已提交延期申请，请勿重复提交')
    const delay = createDelay(salesData, contract, { status: 1 })
    schedule(request.user, 6, () => (delay.status = 4))
    return ok()
  },
  'POST order-center/api/basisDelayApply/esign/:id': (request) => startSigning(request, request.params.id),
  'POST order-center/api/basisDelayApply/getBasisDelayApply/:id': (request) => {
    const { delay, delays = [] } = findContract(getSalesData(request), request.params.id) ?? {}
    return ok(
      [delay, ...delays].flatMap((application) =>
        application
          ? [{ applyTime: application.applyTime, changeContractNumber: application.number, contractOssId: application.fileId }]
          : [],
      ),
    )
  },

  [`POST ${method}/submitCheck`]: (request) => {
    const loads = findLoads(getSalesData(request), request.body.codeList)
    const weight = sumTonnes(loads)
    const reason = (minTonnes: number) => (weight < minTonnes ? `所选数量不足${minTonnes}吨` : '')
    return ok({
      ...MIN_TONNES,
      futuresPricingErrorMessage: reason(MIN_TONNES.futuresPricingMin),
      futuresRepricingErrorMessage: reason(MIN_TONNES.futuresRepricingMin),
      listRepricingErrorMessage: reason(MIN_TONNES.listRepricingMin),
    })
  },
  [`POST ${method}/configSettlement/:id`]: (request) => {
    const contract = findContract(getSalesData(request), request.params.id)
    if (!contract || !listSettleableLoads(getSalesData(request), listContractLoads(getSalesData(request), contract)).length)
      return refuse('该合同暂不可结算')
    contract.renewalWaived = true
    return ok()
  },
  [`POST ${method}/futuresRepricingApply`]: (request) => {
    const loads = findLoadsWithoutMethod(getSalesData(request), request.body.codeList)
    if (!loads) return methodAlreadyChosen()
    createSecondPricing(getSalesData(request), 7, loads)
    return ok()
  },
  [`POST ${method}/futuresRepricingSettlementMethod`]: (request) => {
    const salesData = getSalesData(request)
    const contract = findContract(salesData, request.body.id)
    if (contract?.kind !== 7 || contract.addOns.length) return refuse('该合同已选择结算方式')
    const quoteFields = acceptQuote(request)
    if (!quoteFields) return quoteExpired()
    contract.futures = quoteFields.contractCode
    const record = addInitialAddOn(salesData, contract, quoteFields)
    return ok({ ...addOnDetail(record, contract), id: contract.id } satisfies NewContract)
  },
  [`POST ${method}/getSecondStickerPriceConfig`]: ({ body }) =>
    ok([{ id: '1', futuresTarget: listFuturesCodesFor(String(body.grainCategory) === '9' ? '黄大豆' : '玉米')[0] }]),
  [`POST ${method}/stickerPrice`]: (request) => {
    const salesData = getSalesData(request)
    const loads = findLoadsWithoutMethod(salesData, request.body.codeList)
    if (!loads) return methodAlreadyChosen()
    const quoteFields = acceptQuote(request)
    if (!quoteFields) return quoteExpired()
    const contract = createSecondPricing(salesData, 6, loads)
    const record = addInitialAddOn(salesData, contract, quoteFields)
    return ok({ ...addOnDetail(record, contract), id: contract.id } satisfies NewContract)
  },
  [`POST ${method}/futuresSecondPoint`]: emptyRecord,
  'POST order-center/api/autumnOrder/futuresSecondPoint/renewal/getVehicle': (request) => {
    const contract = findContract(getSalesData(request), request.body.contractNumber)
    const loads = contract ? listRenewableLoads(getSalesData(request), contract) : []
    return ok(
      loads.map((load) => ({
        ...weighedLoadRow(load),
        settlementPrice: load.listPrice,
        storageLocation: load.depot,
        grainAttribute: load.grain,
      })),
    )
  },
  'POST order-center/api/autumnOrder/futuresSecondPoint/renewalContract': (request) => {
    const salesData = getSalesData(request)
    const { contractNumber, codeList } = request.body
    const contract = findContract(salesData, contractNumber)
    if (!contract) return notFound()
    const renewableCodes = listRenewableLoads(salesData, contract).map(({ code }) => code)
    if (!codeList.length || !codeList.every((code: string) => renewableCodes.includes(code))) return refuse('所选车辆已续期，请刷新后再试')
    const quoteFields = acceptQuote(request)
    if (!quoteFields) return quoteExpired()
    return ok(addOnDetail(createRenewal(salesData, contract, quoteFields, codeList), contract) satisfies NewContract)
  },
} satisfies RouteTable)

/** A pricing with the fields for its settlement, calculated from its loads. */
function pricingDetail(salesData: SalesData, number: string) {
  const record = findPricing(salesData, number)
  if (!record) return undefined
  const loads = findLoads(salesData, record.loadCodes)
  return {
    ...record,
    status: getPricingStage(salesData, record),
    // Later loads have their own settlement sheet, so use only the current one.
    signProgress: toSheets(salesData, listCurrentSettlementLoads(salesData, loads))[0]?.signProgress,
    settlementAmount: calculatePricingAmount(salesData, record),
    trovellList: addOnsOfPricing(salesData, record).map((addOn) => ({
      id: addOn.id,
      contractNumber: addOn.contractNumber,
      quantity: addOn.quantity,
      basePrice: addOn.basePrice,
      deliveryPrice: addOn.deliveryPrice ?? 0,
      settlementPrice: addOn.settlementPrice ?? 0,
    })),
  }
}
