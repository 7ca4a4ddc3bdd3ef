// Futures contracts and second pricings: their documents, loads, pricings and settlement.
import type { NewContract } from '@/api/futures'
import { div } from '@/utils/decimal'
import { emptyRecord, schedule, timestamp, ok, refuse, requireSignIn } from '../core'
import { acceptQuote } from './optionQuote'
import type { RouteTable, Call } from '../core'
import type { Trade, TradeContract, TradeAddOn, TradeLoad } from '../trade/records'
import {
  findContract,
  findAddOn,
  sortByPricingTime,
  isInForce,
  canFixPrice,
  contractLoads,
  notFound,
  findLoads,
  findPricing,
  pricingStage,
  totalTonnes,
  findLoadsWithoutMethod,
} from '../trade/find'
import { addOnGain, futuresCodesFor } from '../trade/market'
import { contractPricingDeadline } from '../trade/deadlines'
import { createAddOn, createDelay, createContract } from '../trade/createRecords'
import { addOnsOfPricing, settleableLoads, currentSettlementLoads, tonnesLeftToPrice } from '../trade/progress'
import { pricingAmount } from '../trade/amounts'
import { createRenewal, renewableLoads } from '../trade/renewals'
import { settlementSheet, weighedLoadRow } from '../trade/loadViews'
import { addOnDetail, futuresContractDetail, sortNewestFirst, secondPricingPrice } from '../trade/contractViews'
import { tradeOf } from '../trade/trade'
import { changePricing, confirmPricing, orderPricing, revokePricing } from '../trade/pricing'
import { getDocumentFile, startSigning } from '../trade/signing'

const futures = 'order-center/api/order/futures'
const pricing = 'order-center/api/order/pricing'
const method = 'order-center/api/autumnOrder/settlementMethod'

/** The loads of a contract. `key` is the contract's number or one of its ids. */
const findLoadsOf = (call: Call, key: string): TradeLoad[] => {
  const contract = findContract(tradeOf(call), key)
  return contract ? contractLoads(tradeOf(call), contract) : []
}
const toSheets = (trade: Trade, loads: TradeLoad[]) => loads.map((load) => settlementSheet(trade, load))

const toNumbers = (value: unknown) => (Array.isArray(value) ? value.map(Number) : [Number(value)])

/** The smallest quantity for each settlement method, in tonnes. */
const MIN_TONNES = { futuresPricingMin: 60, futuresRepricingMin: 30, listRepricingMin: 30 }

/** Creates a second-pricing contract for loads without a settlement method. */
function createSecondPricing(trade: Trade, kind: 6 | 7, loads: TradeLoad[]) {
  const [{ grain, depot, orderNumber }] = loads
  const order = findContract(trade, orderNumber)
  const contract = createContract(trade, kind, {
    status: '0',
    grain,
    depot,
    orderNumber,
    quantity: totalTonnes(loads),
    ...(order && { company: order.company }),
  })
  for (const load of loads) Object.assign(load, { method: kind === 6 ? 7 : 6, contractNumber: contract.number })
  return contract
}

/** Adds the second pricing that is bought with its contract. It applies to all loads of the contract. */
const addInitialAddOn = (trade: Trade, contract: TradeContract, quoteFields: Partial<TradeAddOn>) =>
  createAddOn(trade, contract, { ...quoteFields, firstPurchaseFlag: 1, loadCodes: contractLoads(trade, contract).map(({ code }) => code) })

const methodAlreadyChosen = () => refuse('所选车辆已选择结算方式，请刷新后再试')
const quoteExpired = () => refuse('报价已失效，请重新获取')

export default requireSignIn({
  [`POST ${futures}/getContracts`]: (call) => {
    const { status = [], type } = call.body
    const trade = tradeOf(call)
    const futuresContracts = sortNewestFirst(trade.contracts).filter(({ kind }) => kind === 5)
    const filteredContracts =
      type === 1
        ? futuresContracts.filter(isInForce)
        : futuresContracts.filter((contract) => !status.length || status.map(String).includes(contract.status))
    return ok(filteredContracts.map((contract) => futuresContractDetail(trade, contract)))
  },
  [`POST ${futures}/getContract/:id`]: (call) => {
    const contract = findContract(tradeOf(call), call.params.id)
    return contract ? ok(futuresContractDetail(tradeOf(call), contract)) : notFound()
  },
  [`POST ${futures}/getContractsByContractNumber`]: (call) => {
    const contract = findContract(tradeOf(call), call.body.contractNumber)
    return contract ? ok(futuresContractDetail(tradeOf(call), contract)) : notFound()
  },
  [`POST ${futures}/viewContractPdf/:id`]: (call) => getDocumentFile(call, call.params.id),
  [`POST ${futures}/esgin/:id`]: (call) => startSigning(call, call.params.id),
  [`POST ${futures}/getCarDetail/:id`]: (call) => ok(findLoadsOf(call, call.params.id).map(weighedLoadRow)),
  [`POST ${futures}/queryVehicle`]: (call) => {
    const { contractNumber } = call.body
    const addOn = findAddOn(tradeOf(call), contractNumber)
    if (!addOn) return ok(findLoadsOf(call, contractNumber).map(weighedLoadRow))
    return ok(
      findLoads(tradeOf(call), addOn.loadCodes).map((load) => ({ ...weighedLoadRow(load), trovellApplicationNumber: contractNumber })),
    )
  },
  [`POST ${futures}/getCarDetailByPriceNumber`]: (call) => {
    const { pricingNumber, associatedContractNumber, statusList = [] } = call.body
    const record = findPricing(tradeOf(call), pricingNumber)
    if (record) return ok(findLoads(tradeOf(call), record.loadCodes).map(weighedLoadRow))
    const loads = findLoadsOf(call, associatedContractNumber).filter((load) => !statusList.includes(2) || canFixPrice(load))
    const canBePriced = ({ addOnNumber }: TradeLoad) => Number(findAddOn(tradeOf(call), addOnNumber)?.status) === 3
    return ok(loads.map((load) => ({ ...weighedLoadRow(load), trovellIndicator: canBePriced(load) ? '2' : '0' })))
  },
  [`POST ${futures}/settlementReceipt/:contractId`]: (call) => ok(toSheets(tradeOf(call), findLoadsOf(call, call.params.contractId))),
  [`POST ${futures}/checkSettlement/:id`]: (call) =>
    currentSettlementLoads(tradeOf(call), findLoadsOf(call, call.params.id)).length ? ok() : refuse('该合同暂无可结算的粮食'),
  'POST order-center/api/order/judgeExistEffectOrderContract': (call) => ok(tradeOf(call).contracts.some(isInForce)),

  [`POST ${pricing}/getPriceListByContractNo`]: (call) => {
    const { contractNumber, statusList } = call.body
    const trade = tradeOf(call)
    const contractPricings = trade.pricings.filter(({ associatedContractNumber }) => associatedContractNumber === contractNumber)
    const rows = contractPricings
      .map((record) => ({ ...record, status: pricingStage(trade, record) }))
      .filter(({ status }) => toNumbers(statusList).includes(status))
    return ok(sortByPricingTime(rows).reverse())
  },
  [`POST ${pricing}/getPriceListByStatus`]: (call) => {
    const trade = tradeOf(call)
    const { contractNumber } = call.body
    const contractPricings = trade.pricings.filter(({ associatedContractNumber: number }) => !contractNumber || number === contractNumber)
    const executedPricings = contractPricings.filter(({ status, loadCodes }) => status === 2 && loadCodes.length)
    return ok(executedPricings.map((record) => pricingDetail(trade, record.pricingNumber)))
  },
  [`POST ${pricing}/getPriceDetailByContractNo`]: (call) => {
    const detail = pricingDetail(tradeOf(call), call.body.pricingNumber)
    return detail ? ok([detail]) : notFound()
  },
  [`POST ${pricing}/getPricingRecordByPricingNumber/:pricingNumber`]: (call) => {
    const record = findPricing(tradeOf(call), call.params.pricingNumber)
    return record ? ok({ ...record, basePrice: findAddOn(tradeOf(call), record.associatedDeliveryNumber)?.basePrice }) : notFound()
  },
  [`POST ${pricing}/getPricingRecordListByContractNo/:contractNumber`]: (call) => {
    const contract = findContract(tradeOf(call), call.params.contractNumber)
    const loads = contract ? contractLoads(tradeOf(call), contract) : []
    const price = contract && secondPricingPrice(contract, loads)
    return ok(price && { pricingTime: loads[0].pricedAt, pricingUnitPrice: div(price, 1000), pricingStatusName: '点价成功' })
  },
  [`POST ${pricing}/queryPricingParameter/:contractNumber`]: (call) => {
    const unpricedLoads = findLoadsOf(call, call.params.contractNumber).filter(canFixPrice)
    const contract = findContract(tradeOf(call), call.params.contractNumber)
    const deadline = (contract && contractPricingDeadline(contract)) ?? timestamp()
    return ok({
      remainingPricingPeriod: Math.max(0, Math.round((Date.parse(deadline.replace(' ', 'T')) - Date.now()) / 1000)),
      // Under a summer futures contract, a part of a load can be priced already.
      unPricedQuantity: contract?.kind === 9 ? tonnesLeftToPrice(tradeOf(call), contract) : totalTonnes(unpricedLoads),
      trovellQuantity: totalTonnes(unpricedLoads.filter(({ addOnNumber }) => addOnNumber)),
      checkAllOfThem: false,
    })
  },
  [`POST ${pricing}/applyFuturesPricing`]: orderPricing,
  [`POST ${pricing}/updateFuturesPricing`]: changePricing,
  [`POST ${pricing}/cancelFuturesPricing`]: revokePricing,
  [`POST ${pricing}/confirmFuturesPricing`]: confirmPricing,
  [`POST ${pricing}/getByContractNoList`]: (call) => {
    const trade = tradeOf(call)
    const { codeList = [], targetPrice } = call.body
    // `codeList` contains load codes or the numbers of add-ons.
    const numbers = new Set([...codeList, ...findLoads(trade, codeList).map(({ addOnNumber }) => addOnNumber)])
    const addOns = [...numbers].map((number) => findAddOn(trade, number)).filter((addOn) => addOn !== undefined)
    return ok(
      addOns.map((addOn) => ({
        basePrice: addOn.basePrice,
        deliveryPrice: addOn.deliveryPrice ?? 0,
        quantity: addOn.quantity,
        settlementPrice: addOnGain(addOn, Number(targetPrice)),
      })),
    )
  },
  [`POST ${pricing}/getSettlementListByPricingNumber`]: (call) => {
    const record = findPricing(tradeOf(call), call.body.pricingNumber)
    return ok(toSheets(tradeOf(call), currentSettlementLoads(tradeOf(call), findLoads(tradeOf(call), record?.loadCodes))))
  },
  [`POST ${pricing}/getSettlementListByContractNo`]: (call) =>
    ok(toSheets(tradeOf(call), currentSettlementLoads(tradeOf(call), findLoadsOf(call, call.body.contractNumber)))),
  [`POST ${pricing}/CheckFuturesPriceSettlement`]: (call) => {
    const loads = findLoads(tradeOf(call), findPricing(tradeOf(call), call.body.pricingNumber)?.loadCodes)
    return currentSettlementLoads(tradeOf(call), loads).length ? ok() : refuse('该点价尚未成交，暂不可结算')
  },

  'POST order-center/api/basisDelayApply/saveOrUpdate': (call) => {
    const trade = tradeOf(call)
    const contract = findContract(trade, call.body.contractNumber)
    if (!contract) return notFound()
    if (contract.kind !== 5 || !isInForce(contract)) return refuse('该合同当前不可延期')
    if (contract.delay) return refuse('已提交延期申请，请勿重复提交')
    const delay = createDelay(trade, contract, { status: 1 })
    schedule(call.world, 6, () => (delay.status = 4))
    return ok()
  },
  'POST order-center/api/basisDelayApply/esign/:id': (call) => startSigning(call, call.params.id),
  'POST order-center/api/basisDelayApply/getBasisDelayApply/:id': (call) => {
    const { delay, delays = [] } = findContract(tradeOf(call), call.params.id) ?? {}
    return ok(
      [delay, ...delays].flatMap((application) =>
        application
          ? [{ applyTime: application.applyTime, changeContractNumber: application.number, contractOssId: application.fileId }]
          : [],
      ),
    )
  },

  [`POST ${method}/submitCheck`]: (call) => {
    const loads = findLoads(tradeOf(call), call.body.codeList)
    const weight = totalTonnes(loads)
    const reason = (minTonnes: number) => (weight < minTonnes ? `所选数量不足${minTonnes}吨` : '')
    return ok({
      ...MIN_TONNES,
      futuresPricingErrorMessage: reason(MIN_TONNES.futuresPricingMin),
      futuresRepricingErrorMessage: reason(MIN_TONNES.futuresRepricingMin),
      listRepricingErrorMessage: reason(MIN_TONNES.listRepricingMin),
    })
  },
  [`POST ${method}/configSettlement/:id`]: (call) => {
    const contract = findContract(tradeOf(call), call.params.id)
    if (!contract || !settleableLoads(tradeOf(call), contractLoads(tradeOf(call), contract)).length) return refuse('该合同暂不可结算')
    contract.renewalWaived = true
    return ok()
  },
  [`POST ${method}/futuresRepricingApply`]: (call) => {
    const loads = findLoadsWithoutMethod(tradeOf(call), call.body.codeList)
    if (!loads) return methodAlreadyChosen()
    createSecondPricing(tradeOf(call), 7, loads)
    return ok()
  },
  [`POST ${method}/futuresRepricingSettlementMethod`]: (call) => {
    const trade = tradeOf(call)
    const contract = findContract(trade, call.body.id)
    if (contract?.kind !== 7 || contract.addOns.length) return refuse('该合同已选择结算方式')
    const quoteFields = acceptQuote(call)
    if (!quoteFields) return quoteExpired()
    contract.futures = quoteFields.contractCode
    const record = addInitialAddOn(trade, contract, quoteFields)
    return ok({ ...addOnDetail(record, contract), id: contract.id } satisfies NewContract)
  },
  [`POST ${method}/getSecondStickerPriceConfig`]: ({ body }) =>
    ok([{ id: '1', futuresTarget: futuresCodesFor(String(body.grainCategory) === '9' ? '黄大豆' : '玉米')[0] }]),
  [`POST ${method}/stickerPrice`]: (call) => {
    const trade = tradeOf(call)
    const loads = findLoadsWithoutMethod(trade, call.body.codeList)
    if (!loads) return methodAlreadyChosen()
    const quoteFields = acceptQuote(call)
    if (!quoteFields) return quoteExpired()
    const contract = createSecondPricing(trade, 6, loads)
    const record = addInitialAddOn(trade, contract, quoteFields)
    return ok({ ...addOnDetail(record, contract), id: contract.id } satisfies NewContract)
  },
  [`POST ${method}/futuresSecondPoint`]: emptyRecord,
  'POST order-center/api/autumnOrder/futuresSecondPoint/renewal/getVehicle': (call) => {
    const contract = findContract(tradeOf(call), call.body.contractNumber)
    const loads = contract ? renewableLoads(tradeOf(call), contract) : []
    return ok(
      loads.map((load) => ({
        ...weighedLoadRow(load),
        settlementPrice: load.listPrice,
        storageLocation: load.depot,
        grainAttribute: load.grain,
      })),
    )
  },
  'POST order-center/api/autumnOrder/futuresSecondPoint/renewalContract': (call) => {
    const trade = tradeOf(call)
    const { contractNumber, codeList } = call.body
    const contract = findContract(trade, contractNumber)
    if (!contract) return notFound()
    const renewableCodes = renewableLoads(trade, contract).map(({ code }) => code)
    if (!codeList.length || !codeList.every((code: string) => renewableCodes.includes(code))) return refuse('所选车辆已续期，请刷新后再试')
    const quoteFields = acceptQuote(call)
    if (!quoteFields) return quoteExpired()
    return ok(addOnDetail(createRenewal(trade, contract, quoteFields, codeList), contract) satisfies NewContract)
  },
} satisfies RouteTable)

/** A pricing with the fields for its settlement, calculated from its loads. */
function pricingDetail(trade: Trade, number: string) {
  const record = findPricing(trade, number)
  if (!record) return undefined
  const loads = findLoads(trade, record.loadCodes)
  return {
    ...record,
    status: pricingStage(trade, record),
    // Later loads have their own settlement sheet, so use only the current one.
    signProgress: toSheets(trade, currentSettlementLoads(trade, loads))[0]?.signProgress,
    settlementAmount: pricingAmount(trade, record),
    trovellList: addOnsOfPricing(trade, record).map((addOn) => ({
      id: addOn.id,
      contractNumber: addOn.contractNumber,
      quantity: addOn.quantity,
      basePrice: addOn.basePrice,
      deliveryPrice: addOn.deliveryPrice ?? 0,
      settlementPrice: addOn.settlementPrice ?? 0,
    })),
  }
}
