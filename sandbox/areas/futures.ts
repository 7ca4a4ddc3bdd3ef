// Futures contracts, and second pricings (再点价), with which the seller prices delivered grain again later.
import type { NewContract } from '@/api/futures'
import { div } from '@/utils/decimal'
import { emptyRecord, schedule, getTimestamp, ok, refuse, requireSignIn } from '../core'
import { acceptQuote } from './optionQuote'
import type { RouteTable, ApiRequest } from '../core'
import type { SalesData, SalesContract, ContractAddOn, DeliveredLoad, LoadPricing } from '../trade/records'
import {
  findContract,
  findAddOn,
  sortByPricingTime,
  isInForce,
  canFixPrice,
  listContractLoads,
  refuseUnknownRecord,
  findLoads,
  findPricing,
  getPricingStage,
  sumTonnes,
  findLoadsWithoutSettlementMethod,
} from '../trade/find'
import { calculateAddOnGain, listFuturesCodesFor } from '../trade/market'
import { getContractPricingDeadline } from '../trade/deadlines'
import { createAddOn, createDelayApplication, createContract } from '../trade/createRecords'
import { findPricedAddOns, listSettleableLoads, listCurrentSettlementLoads, calculateTonnesLeftToPrice } from '../trade/progress'
import { calculatePricingAmount } from '../trade/amounts'
import { createRenewal, listRenewableLoads } from '../trade/renewals'
import { getSettlementSheet, toWeighedLoadRow } from '../trade/loadViews'
import { toAddOnDetail, getFuturesContractDetail, sortNewestFirst, getSecondPricingPrice } from '../trade/contractViews'
import { getSalesData } from '../trade/salesData'
import { changePricing, confirmPricing, orderPricing, revokePricing } from '../trade/pricing'
import { getDocumentFile, startSigning } from '../trade/signing'

const futuresPath = 'order-center/api/order/futures'
const pricingPath = 'order-center/api/order/pricing'
const methodPath = 'order-center/api/autumnOrder/settlementMethod'

/** The loads of a contract. `key` is the contract's number or one of its ids. */
const findContractLoads = (request: ApiRequest, key: string): DeliveredLoad[] => {
  const contract = findContract(getSalesData(request), key)
  return contract ? listContractLoads(getSalesData(request), contract) : []
}
const toSettlementSheets = (salesData: SalesData, loads: DeliveredLoad[]) => loads.map((load) => getSettlementSheet(salesData, load))

const parseNumbers = (value: unknown) => (Array.isArray(value) ? value.map(Number) : [Number(value)])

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

/** Creates the price add-on that is part of a contract for a second pricing (再点价). The add-on covers all loads of the contract. */
const addInitialAddOn = (salesData: SalesData, contract: SalesContract, quoteFields: Partial<ContractAddOn>) =>
  createAddOn(salesData, contract, {
    ...quoteFields,
    firstPurchaseFlag: 1,
    loadCodes: listContractLoads(salesData, contract).map(({ code }) => code),
  })

const refuseChosenMethod = () => refuse('所选车辆已选择结算方式，请刷新后再试')
const refuseExpiredQuote = () => refuse('报价已失效，请重新获取')

export default requireSignIn({
  [`POST ${futuresPath}/getContracts`]: (request) => {
    const { status = [], type } = request.body
    const salesData = getSalesData(request)
    const futuresContracts = sortNewestFirst(salesData.contracts).filter(({ kind }) => kind === 5)
    const filteredContracts =
      type === 1
        ? futuresContracts.filter(isInForce)
        : futuresContracts.filter((contract) => !status.length || status.map(String).includes(contract.status))
    return ok(filteredContracts.map((contract) => getFuturesContractDetail(salesData, contract)))
  },
  [`POST ${futuresPath}/getContract/:id`]: (request) => {
    const contract = findContract(getSalesData(request), request.params.id)
    return contract ? ok(getFuturesContractDetail(getSalesData(request), contract)) : refuseUnknownRecord()
  },
  [`POST ${futuresPath}/getContractsByContractNumber`]: (request) => {
    const contract = findContract(getSalesData(request), request.body.contractNumber)
    return contract ? ok(getFuturesContractDetail(getSalesData(request), contract)) : refuseUnknownRecord()
  },
  [`POST ${futuresPath}/viewContractPdf/:id`]: (request) => getDocumentFile(request, request.params.id),
  [`POST ${futuresPath}/esgin/:id`]: (request) => startSigning(request, request.params.id),
  [`POST ${futuresPath}/getCarDetail/:id`]: (request) => ok(findContractLoads(request, request.params.id).map(toWeighedLoadRow)),
  [`POST ${futuresPath}/queryVehicle`]: (request) => {
    const { contractNumber } = request.body
    const addOn = findAddOn(getSalesData(request), contractNumber)
    if (!addOn) return ok(findContractLoads(request, contractNumber).map(toWeighedLoadRow))
    return ok(
      findLoads(getSalesData(request), addOn.loadCodes).map((load) => ({
        ...toWeighedLoadRow(load),
        trovellApplicationNumber: contractNumber,
      })),
    )
  },
  [`POST ${futuresPath}/getCarDetailByPriceNumber`]: (request) => {
    const { pricingNumber, associatedContractNumber, statusList = [] } = request.body
    const pricing = findPricing(getSalesData(request), pricingNumber)
    if (pricing) return ok(findLoads(getSalesData(request), pricing.loadCodes).map(toWeighedLoadRow))
    const loads = findContractLoads(request, associatedContractNumber).filter((load) => !statusList.includes(2) || canFixPrice(load))
    const hasPriceableAddOn = ({ addOnNumber }: DeliveredLoad) => Number(findAddOn(getSalesData(request), addOnNumber)?.status) === 3
    return ok(loads.map((load) => ({ ...toWeighedLoadRow(load), trovellIndicator: hasPriceableAddOn(load) ? '2' : '0' })))
  },
  [`POST ${futuresPath}/settlementReceipt/:contractId`]: (request) =>
    ok(toSettlementSheets(getSalesData(request), findContractLoads(request, request.params.contractId))),
  [`POST ${futuresPath}/checkSettlement/:id`]: (request) =>
    listCurrentSettlementLoads(getSalesData(request), findContractLoads(request, request.params.id)).length
      ? ok()
      : refuse('该合同暂无可结算的粮食'),
  'POST order-center/api/order/judgeExistEffectOrderContract': (request) => ok(getSalesData(request).contracts.some(isInForce)),

  [`POST ${pricingPath}/getPriceListByContractNo`]: (request) => {
    const { contractNumber, statusList } = request.body
    const salesData = getSalesData(request)
    const contractPricings = salesData.pricings.filter(({ associatedContractNumber }) => associatedContractNumber === contractNumber)
    const rows = contractPricings
      .map((record) => ({ ...record, status: getPricingStage(salesData, record) }))
      .filter(({ status }) => parseNumbers(statusList).includes(status))
    return ok(sortByPricingTime(rows).reverse())
  },
  [`POST ${pricingPath}/getPriceListByStatus`]: (request) => {
    const salesData = getSalesData(request)
    const { contractNumber } = request.body
    const contractPricings = salesData.pricings.filter(
      ({ associatedContractNumber: number }) => !contractNumber || number === contractNumber,
    )
    const executedPricings = contractPricings.filter(({ status, loadCodes }) => status === 2 && loadCodes.length)
    return ok(executedPricings.map((record) => getPricingDetail(salesData, record.pricingNumber)))
  },
  [`POST ${pricingPath}/getPriceDetailByContractNo`]: (request) => {
    const detail = getPricingDetail(getSalesData(request), request.body.pricingNumber)
    return detail ? ok([detail]) : refuseUnknownRecord()
  },
  [`POST ${pricingPath}/getPricingRecordByPricingNumber/:pricingNumber`]: (request) => {
    const pricing = findPricing(getSalesData(request), request.params.pricingNumber)
    return pricing
      ? ok({ ...pricing, basePrice: findAddOn(getSalesData(request), pricing.associatedDeliveryNumber)?.basePrice })
      : refuseUnknownRecord()
  },
  [`POST ${pricingPath}/getPricingRecordListByContractNo/:contractNumber`]: (request) => {
    const contract = findContract(getSalesData(request), request.params.contractNumber)
    const loads = contract ? listContractLoads(getSalesData(request), contract) : []
    const price = contract && getSecondPricingPrice(contract, loads)
    return ok(price && { pricingTime: loads[0].pricedAt, pricingUnitPrice: div(price, 1000), pricingStatusName: '点价成功' })
  },
  [`POST ${pricingPath}/queryPricingParameter/:contractNumber`]: (request) => {
    const unpricedLoads = findContractLoads(request, request.params.contractNumber).filter(canFixPrice)
    const contract = findContract(getSalesData(request), request.params.contractNumber)
    const deadline = (contract && getContractPricingDeadline(contract)) ?? getTimestamp()
    return ok({
      remainingPricingPeriod: Math.max(0, Math.round((Date.parse(deadline.replace(' ', 'T')) - Date.now()) / 1000)),
      // Under a summer futures contract (kind 9), part of a load can be priced already, so the loads' total would be too high.
      unPricedQuantity: contract?.kind === 9 ? calculateTonnesLeftToPrice(getSalesData(request), contract) : sumTonnes(unpricedLoads),
      trovellQuantity: sumTonnes(unpricedLoads.filter(({ addOnNumber }) => addOnNumber)),
      checkAllOfThem: false,
    })
  },
  [`POST ${pricingPath}/applyFuturesPricing`]: orderPricing,
  [`POST ${pricingPath}/updateFuturesPricing`]: changePricing,
  [`POST ${pricingPath}/cancelFuturesPricing`]: revokePricing,
  [`POST ${pricingPath}/confirmFuturesPricing`]: confirmPricing,
  [`POST ${pricingPath}/getByContractNoList`]: (request) => {
    const salesData = getSalesData(request)
    const { codeList = [], targetPrice } = request.body
    // `codeList` contains codes of loads or numbers of add-ons.
    const numbers = new Set([...codeList, ...findLoads(salesData, codeList).map(({ addOnNumber }) => addOnNumber)])
    const addOns = [...numbers].map((number) => findAddOn(salesData, number)).filter((addOn) => addOn !== undefined)
    return ok(
      addOns.map((addOn) => ({
        basePrice: addOn.basePrice,
        deliveryPrice: addOn.deliveryPrice ?? 0,
        quantity: addOn.quantity,
        settlementPrice: calculateAddOnGain(addOn, Number(targetPrice)),
      })),
    )
  },
  [`POST ${pricingPath}/getSettlementListByPricingNumber`]: (request) => {
    const pricing = findPricing(getSalesData(request), request.body.pricingNumber)
    return ok(
      toSettlementSheets(
        getSalesData(request),
        listCurrentSettlementLoads(getSalesData(request), findLoads(getSalesData(request), pricing?.loadCodes)),
      ),
    )
  },
  [`POST ${pricingPath}/getSettlementListByContractNo`]: (request) =>
    ok(
      toSettlementSheets(
        getSalesData(request),
        listCurrentSettlementLoads(getSalesData(request), findContractLoads(request, request.body.contractNumber)),
      ),
    ),
  [`POST ${pricingPath}/CheckFuturesPriceSettlement`]: (request) => {
    const pricing = findPricing(getSalesData(request), request.body.pricingNumber)
    if (!pricing) return refuseUnknownRecord()
    const errorText = getSettlementError(getSalesData(request), pricing)
    return errorText ? refuse(errorText) : ok()
  },

  'POST order-center/api/basisDelayApply/saveOrUpdate': (request) => {
    const salesData = getSalesData(request)
    const contract = findContract(salesData, request.body.contractNumber)
    if (!contract) return refuseUnknownRecord()
    if (contract.kind !== 5 || !isInForce(contract)) return refuse('该合同当前不可延期')
    if (contract.openDelayApplication) return refuse('已提交延期申请，请勿重复提交')
    const delay = createDelayApplication(salesData, contract, { status: 1 })
    schedule(request.user, 6, () => (delay.status = 4))
    return ok()
  },
  'POST order-center/api/basisDelayApply/esign/:id': (request) => startSigning(request, request.params.id),
  'POST order-center/api/basisDelayApply/getBasisDelayApply/:id': (request) => {
    const { openDelayApplication, completedDelayApplications = [] } = findContract(getSalesData(request), request.params.id) ?? {}
    return ok(
      [openDelayApplication, ...completedDelayApplications].flatMap((application) =>
        application
          ? [{ applyTime: application.applyTime, changeContractNumber: application.number, contractOssId: application.fileId }]
          : [],
      ),
    )
  },

  [`POST ${methodPath}/submitCheck`]: (request) => {
    const loads = findLoads(getSalesData(request), request.body.codeList)
    const weight = sumTonnes(loads)
    const getShortageText = (minTonnes: number) => (weight < minTonnes ? `所选数量不足${minTonnes}吨` : '')
    return ok({
      ...MIN_TONNES,
      futuresPricingErrorMessage: getShortageText(MIN_TONNES.futuresPricingMin),
      futuresRepricingErrorMessage: getShortageText(MIN_TONNES.futuresRepricingMin),
      listRepricingErrorMessage: getShortageText(MIN_TONNES.listRepricingMin),
    })
  },
  [`POST ${methodPath}/configSettlement/:id`]: (request) => {
    const contract = findContract(getSalesData(request), request.params.id)
    if (!contract || !listSettleableLoads(getSalesData(request), listContractLoads(getSalesData(request), contract)).length)
      return refuse('该合同暂不可结算')
    contract.hasWaivedRenewal = true
    return ok()
  },
  [`POST ${methodPath}/futuresRepricingApply`]: (request) => {
    const loads = findLoadsWithoutSettlementMethod(getSalesData(request), request.body.codeList)
    if (!loads) return refuseChosenMethod()
    createSecondPricing(getSalesData(request), 7, loads)
    return ok()
  },
  [`POST ${methodPath}/futuresRepricingSettlementMethod`]: (request) => {
    const salesData = getSalesData(request)
    const contract = findContract(salesData, request.body.id)
    if (contract?.kind !== 7 || contract.addOns.length) return refuse('该合同已选择结算方式')
    const quoteFields = acceptQuote(request)
    if (!quoteFields) return refuseExpiredQuote()
    contract.futuresCode = quoteFields.contractCode
    const addOn = addInitialAddOn(salesData, contract, quoteFields)
    return ok({ ...toAddOnDetail(addOn, contract), id: contract.id } satisfies NewContract)
  },
  [`POST ${methodPath}/getSecondStickerPriceConfig`]: ({ body }) =>
    ok([{ id: '1', futuresTarget: listFuturesCodesFor(String(body.grainCategory) === '9' ? '黄大豆' : '玉米')[0] }]),
  [`POST ${methodPath}/stickerPrice`]: (request) => {
    const salesData = getSalesData(request)
    const loads = findLoadsWithoutSettlementMethod(salesData, request.body.codeList)
    if (!loads) return refuseChosenMethod()
    const quoteFields = acceptQuote(request)
    if (!quoteFields) return refuseExpiredQuote()
    const contract = createSecondPricing(salesData, 6, loads)
    const addOn = addInitialAddOn(salesData, contract, quoteFields)
    return ok({ ...toAddOnDetail(addOn, contract), id: contract.id } satisfies NewContract)
  },
  [`POST ${methodPath}/futuresSecondPoint`]: emptyRecord,
  'POST order-center/api/autumnOrder/futuresSecondPoint/renewal/getVehicle': (request) => {
    const contract = findContract(getSalesData(request), request.body.contractNumber)
    const loads = contract ? listRenewableLoads(getSalesData(request), contract) : []
    return ok(
      loads.map((load) => ({
        ...toWeighedLoadRow(load),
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
    if (!contract) return refuseUnknownRecord()
    const renewableCodes = listRenewableLoads(salesData, contract).map(({ code }) => code)
    if (!codeList.length || !codeList.every((code: string) => renewableCodes.includes(code))) return refuse('所选车辆已续期，请刷新后再试')
    const quoteFields = acceptQuote(request)
    if (!quoteFields) return refuseExpiredQuote()
    return ok(toAddOnDetail(createRenewal(salesData, contract, quoteFields, codeList), contract) satisfies NewContract)
  },
} satisfies RouteTable)

/** Returns why a pricing can't be settled yet, or an empty text if it can. */
function getSettlementError(salesData: SalesData, { pricingNumber, loadCodes, status }: LoadPricing): string {
  if (listCurrentSettlementLoads(salesData, findLoads(salesData, loadCodes)).length) return ''
  if (status !== 2) return '该点价尚未成交，暂不可结算'
  // Under a summer futures contract, a price can be fixed before the delivery, or for a part of a load.
  const load = salesData.loads.find(({ pricedParts = [] }) => pricedParts.some(({ number }) => number === pricingNumber))
  return load ? `${load.plate}的粮食还有一部分没有点价，全部点价后才能结算` : '该点价已成交，粮食送到库点后才能结算'
}

/** Returns a pricing with its add-ons, its settlement amount and the progress of its settlement. */
function getPricingDetail(salesData: SalesData, number: string) {
  const pricing = findPricing(salesData, number)
  if (!pricing) return undefined
  const loads = findLoads(salesData, pricing.loadCodes)
  return {
    ...pricing,
    status: getPricingStage(salesData, pricing),
    // Loads that arrive later get a settlement sheet of their own, so use only the sheets that are being settled now.
    signProgress: toSettlementSheets(salesData, listCurrentSettlementLoads(salesData, loads))[0]?.signProgress,
    settlementAmount: calculatePricingAmount(salesData, pricing),
    trovellList: findPricedAddOns(salesData, pricing).map((addOn) => ({
      id: addOn.id,
      contractNumber: addOn.contractNumber,
      quantity: addOn.quantity,
      basePrice: addOn.basePrice,
      deliveryPrice: addOn.deliveryPrice ?? 0,
      settlementPrice: addOn.settlementPrice ?? 0,
    })),
  }
}
