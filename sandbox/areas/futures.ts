// Contracts that follow futures prices: their files, cars, price fixing and settlement, and the second pricings.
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

/** The loads of a contract, by whatever the caller knows of it. */
const carsOf = (call: Call, key: string): TradeLoad[] => {
  const contract = findContract(tradeOf(call), key)
  return contract ? contractLoads(tradeOf(call), contract) : []
}
const sheets = (trade: Trade, loads: TradeLoad[]) => loads.map((load) => settlementSheet(trade, load))

const allCodes = (value: unknown) => (Array.isArray(value) ? value.map(Number) : [Number(value)])

/** Least tonnes for each way of settlement. */
const LEAST = { futuresPricingMin: 60, futuresRepricingMin: 30, listRepricingMin: 30 }

/** Loads that still wait for their way of settlement go into a contract of their own. */
function intoContract(trade: Trade, kind: 6 | 7, loads: TradeLoad[]) {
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

/** The second pricing that comes with its contract is for all of it. */
const coverAll = (trade: Trade, contract: TradeContract, bought: Partial<TradeAddOn>) =>
  createAddOn(trade, contract, { ...bought, firstPurchaseFlag: 1, loadCodes: contractLoads(trade, contract).map(({ code }) => code) })

const taken = () => refuse('所选车辆已选择结算方式，请刷新后再试')
const lapsed = () => refuse('报价已失效，请重新获取')

export default requireSignIn({
  [`POST ${futures}/getContracts`]: (call) => {
    const { status = [], type } = call.body
    const trade = tradeOf(call)
    const own = sortNewestFirst(trade.contracts).filter(({ kind }) => kind === 5)
    const chosen = type === 1 ? own.filter(isInForce) : own.filter((one) => !status.length || status.map(String).includes(one.status))
    return ok(chosen.map((contract) => futuresContractDetail(trade, contract)))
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
  [`POST ${futures}/getCarDetail/:id`]: (call) => ok(carsOf(call, call.params.id).map(weighedLoadRow)),
  [`POST ${futures}/queryVehicle`]: (call) => {
    const { contractNumber } = call.body
    const covered = findAddOn(tradeOf(call), contractNumber)
    if (!covered) return ok(carsOf(call, contractNumber).map(weighedLoadRow))
    return ok(
      findLoads(tradeOf(call), covered.loadCodes).map((load) => ({ ...weighedLoadRow(load), trovellApplicationNumber: contractNumber })),
    )
  },
  [`POST ${futures}/getCarDetailByPriceNumber`]: (call) => {
    const { pricingNumber, associatedContractNumber, statusList = [] } = call.body
    const priced = findPricing(tradeOf(call), pricingNumber)
    if (priced) return ok(findLoads(tradeOf(call), priced.loadCodes).map(weighedLoadRow))
    const loads = carsOf(call, associatedContractNumber).filter((load) => !statusList.includes(2) || canFixPrice(load))
    const mayBePriced = ({ addOnNumber }: TradeLoad) => Number(findAddOn(tradeOf(call), addOnNumber)?.status) === 3
    return ok(loads.map((load) => ({ ...weighedLoadRow(load), trovellIndicator: mayBePriced(load) ? '2' : '0' })))
  },
  [`POST ${futures}/settlementReceipt/:contractId`]: (call) => ok(sheets(tradeOf(call), carsOf(call, call.params.contractId))),
  [`POST ${futures}/checkSettlement/:id`]: (call) =>
    currentSettlementLoads(tradeOf(call), carsOf(call, call.params.id)).length ? ok() : refuse('该合同暂无可结算的粮食'),
  'POST order-center/api/order/judgeExistEffectOrderContract': (call) => ok(tradeOf(call).contracts.some(isInForce)),

  [`POST ${pricing}/getPriceListByContractNo`]: (call) => {
    const { contractNumber, statusList } = call.body
    const trade = tradeOf(call)
    const own = trade.pricings.filter(({ associatedContractNumber }) => associatedContractNumber === contractNumber)
    const rows = own
      .map((one) => ({ ...one, status: pricingStage(trade, one) }))
      .filter(({ status }) => allCodes(statusList).includes(status))
    return ok(sortByPricingTime(rows).reverse())
  },
  [`POST ${pricing}/getPriceListByStatus`]: (call) => {
    const trade = tradeOf(call)
    const { contractNumber } = call.body
    const own = trade.pricings.filter(({ associatedContractNumber: number }) => !contractNumber || number === contractNumber)
    const done = own.filter(({ status, loadCodes }) => status === 2 && loadCodes.length)
    return ok(done.map((one) => priced(trade, one.pricingNumber)))
  },
  [`POST ${pricing}/getPriceDetailByContractNo`]: (call) => {
    const detail = priced(tradeOf(call), call.body.pricingNumber)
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
    const open = carsOf(call, call.params.contractNumber).filter(canFixPrice)
    const contract = findContract(tradeOf(call), call.params.contractNumber)
    const deadline = (contract && contractPricingDeadline(contract)) ?? timestamp()
    return ok({
      remainingPricingPeriod: Math.max(0, Math.round((Date.parse(deadline.replace(' ', 'T')) - Date.now()) / 1000)),
      // What is priced by the tonne may have the price for a part of a load.
      unPricedQuantity: contract?.kind === 9 ? tonnesLeftToPrice(tradeOf(call), contract) : totalTonnes(open),
      trovellQuantity: totalTonnes(open.filter(({ addOnNumber }) => addOnNumber)),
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
    // Cars or the protections themselves.
    const numbers = new Set([...codeList, ...findLoads(trade, codeList).map(({ addOnNumber }) => addOnNumber)])
    const covers = [...numbers].map((number) => findAddOn(trade, number)).filter((one) => one !== undefined)
    return ok(
      covers.map((one) => ({
        basePrice: one.basePrice,
        deliveryPrice: one.deliveryPrice ?? 0,
        quantity: one.quantity,
        settlementPrice: addOnGain(one, Number(targetPrice)),
      })),
    )
  },
  [`POST ${pricing}/getSettlementListByPricingNumber`]: (call) => {
    const record = findPricing(tradeOf(call), call.body.pricingNumber)
    return ok(sheets(tradeOf(call), currentSettlementLoads(tradeOf(call), findLoads(tradeOf(call), record?.loadCodes))))
  },
  [`POST ${pricing}/getSettlementListByContractNo`]: (call) =>
    ok(sheets(tradeOf(call), currentSettlementLoads(tradeOf(call), carsOf(call, call.body.contractNumber)))),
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
      [delay, ...delays].flatMap((one) =>
        one ? [{ applyTime: one.applyTime, changeContractNumber: one.number, contractOssId: one.fileId }] : [],
      ),
    )
  },

  [`POST ${method}/submitCheck`]: (call) => {
    const loads = findLoads(tradeOf(call), call.body.codeList)
    const weight = totalTonnes(loads)
    const reason = (least: number) => (weight < least ? `所选数量不足${least}吨` : '')
    return ok({
      ...LEAST,
      futuresPricingErrorMessage: reason(LEAST.futuresPricingMin),
      futuresRepricingErrorMessage: reason(LEAST.futuresRepricingMin),
      listRepricingErrorMessage: reason(LEAST.listRepricingMin),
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
    if (!loads) return taken()
    intoContract(tradeOf(call), 7, loads)
    return ok()
  },
  [`POST ${method}/futuresRepricingSettlementMethod`]: (call) => {
    const trade = tradeOf(call)
    const contract = findContract(trade, call.body.id)
    if (contract?.kind !== 7 || contract.addOns.length) return refuse('该合同已选择结算方式')
    const bought = acceptQuote(call)
    if (!bought) return lapsed()
    contract.futures = bought.contractCode
    const record = coverAll(trade, contract, bought)
    return ok({ ...addOnDetail(record, contract), id: contract.id } satisfies NewContract)
  },
  [`POST ${method}/getSecondStickerPriceConfig`]: ({ body }) =>
    ok([{ id: '1', futuresTarget: futuresCodesFor(String(body.grainCategory) === '9' ? '黄大豆' : '玉米')[0] }]),
  [`POST ${method}/stickerPrice`]: (call) => {
    const trade = tradeOf(call)
    const loads = findLoadsWithoutMethod(trade, call.body.codeList)
    if (!loads) return taken()
    const bought = acceptQuote(call)
    if (!bought) return lapsed()
    const contract = intoContract(trade, 6, loads)
    const record = coverAll(trade, contract, bought)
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
    const open = renewableLoads(trade, contract).map(({ code }) => code)
    if (!codeList.length || !codeList.every((code: string) => open.includes(code))) return refuse('所选车辆已续期，请刷新后再试')
    const bought = acceptQuote(call)
    if (!bought) return lapsed()
    return ok(addOnDetail(createRenewal(trade, contract, bought, codeList), contract) satisfies NewContract)
  },
} satisfies RouteTable)

/** A pricing with what its settlement needs: the progress follows from its loads. */
function priced(trade: Trade, number: string) {
  const record = findPricing(trade, number)
  if (!record) return undefined
  const loads = findLoads(trade, record.loadCodes)
  return {
    ...record,
    status: pricingStage(trade, record),
    // Loads that came to it later are settled on a sheet of their own.
    signProgress: sheets(trade, currentSettlementLoads(trade, loads))[0]?.signProgress,
    settlementAmount: pricingAmount(trade, record),
    trovellList: addOnsOfPricing(trade, record).map((one) => ({
      id: one.id,
      contractNumber: one.contractNumber,
      quantity: one.quantity,
      basePrice: one.basePrice,
      deliveryPrice: one.deliveryPrice ?? 0,
      settlementPrice: one.settlementPrice ?? 0,
    })),
  }
}
