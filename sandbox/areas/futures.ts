// Contracts that follow futures prices: their files, cars, price fixing and settlement, and the second pricings.
import type { NewContract } from '@/api/futures'
import { div } from '@/utils/decimal'
import { emptyRecord, later, moment, ok, refuse, signedIn } from '../core'
import { accept } from './optionQuote'
import type { Area, Call } from '../core'
import type { Trade, TradeContract, TradeCover, TradeLoad } from '../trade/records'
import {
  contractOf,
  coverOf,
  inTurn,
  isInForce,
  isUnpriced,
  loadsOf,
  notFound,
  pick,
  pricingOf,
  stageOf,
  tonnes,
  unchosen,
} from '../trade/find'
import { coverGain, futuresOf } from '../trade/market'
import { pricingEnd } from '../trade/deadlines'
import { cover, postpone, sign } from '../trade/making'
import { coversOf, settleable, settledTogether, uncovered } from '../trade/progress'
import { amountBy } from '../trade/reckoning'
import { renew, renewableLoads } from '../trade/renewals'
import { sheet, weighedCar } from '../trade/loadViews'
import { coverDetail, futuresContract, newestFirst, secondPrice } from '../trade/contractViews'
import { tradeOf } from '../trade/trade'
import { changePricing, confirmPricing, orderPricing, revokePricing } from '../trade/pricing'
import { fileOf, signAt } from '../trade/papers'

const futures = 'order-center/api/order/futures'
const pricing = 'order-center/api/order/pricing'
const method = 'order-center/api/autumnOrder/settlementMethod'

/** The loads of a contract, by whatever the caller knows of it. */
const carsOf = (call: Call, key: string): TradeLoad[] => {
  const contract = contractOf(tradeOf(call), key)
  return contract ? loadsOf(tradeOf(call), contract) : []
}
const sheets = (trade: Trade, loads: TradeLoad[]) => loads.map((load) => sheet(trade, load))

const allCodes = (value: unknown) => (Array.isArray(value) ? value.map(Number) : [Number(value)])

/** Least tonnes for each way of settlement. */
const LEAST = { futuresPricingMin: 60, futuresRepricingMin: 30, listRepricingMin: 30 }

/** Loads that still wait for their way of settlement go into a contract of their own. */
function intoContract(trade: Trade, kind: 6 | 7, loads: TradeLoad[]) {
  const [{ grain, depot, orderNumber }] = loads
  const order = contractOf(trade, orderNumber)
  const contract = sign(trade, kind, {
    status: '0',
    grain,
    depot,
    orderNumber,
    quantity: tonnes(loads),
    ...(order && { company: order.company }),
  })
  for (const load of loads) Object.assign(load, { method: kind === 6 ? 7 : 6, contractNumber: contract.number })
  return contract
}

/** The second pricing that comes with its contract is for all of it. */
const coverAll = (trade: Trade, contract: TradeContract, bought: Partial<TradeCover>) =>
  cover(trade, contract, { ...bought, firstPurchaseFlag: 1, codes: loadsOf(trade, contract).map(({ code }) => code) })

const taken = () => refuse('所选车辆已选择结算方式，请刷新后再试')
const lapsed = () => refuse('报价已失效，请重新获取')

export default signedIn({
  [`POST ${futures}/getContracts`]: (call) => {
    const { status = [], type } = call.body
    const trade = tradeOf(call)
    const own = newestFirst(trade.contracts).filter(({ kind }) => kind === 5)
    const chosen = type === 1 ? own.filter(isInForce) : own.filter((one) => !status.length || status.map(String).includes(one.status))
    return ok(chosen.map((contract) => futuresContract(trade, contract)))
  },
  [`POST ${futures}/getContract/:id`]: (call) => {
    const contract = contractOf(tradeOf(call), call.params.id)
    return contract ? ok(futuresContract(tradeOf(call), contract)) : notFound()
  },
  [`POST ${futures}/getContractsByContractNumber`]: (call) => {
    const contract = contractOf(tradeOf(call), call.body.contractNumber)
    return contract ? ok(futuresContract(tradeOf(call), contract)) : notFound()
  },
  [`POST ${futures}/viewContractPdf/:id`]: (call) => fileOf(call, call.params.id),
  [`POST ${futures}/esgin/:id`]: (call) => signAt(call, call.params.id),
  [`POST ${futures}/getCarDetail/:id`]: (call) => ok(carsOf(call, call.params.id).map(weighedCar)),
  [`POST ${futures}/queryVehicle`]: (call) => {
    const { contractNumber } = call.body
    const covered = coverOf(tradeOf(call), contractNumber)
    if (!covered) return ok(carsOf(call, contractNumber).map(weighedCar))
    return ok(pick(tradeOf(call), covered.codes).map((load) => ({ ...weighedCar(load), trovellApplicationNumber: contractNumber })))
  },
  [`POST ${futures}/getCarDetailByPriceNumber`]: (call) => {
    const { pricingNumber, associatedContractNumber, statusList = [] } = call.body
    const priced = pricingOf(tradeOf(call), pricingNumber)
    if (priced) return ok(pick(tradeOf(call), priced.codes).map(weighedCar))
    const loads = carsOf(call, associatedContractNumber).filter((load) => !statusList.includes(2) || isUnpriced(load))
    const mayBePriced = ({ coverNumber }: TradeLoad) => Number(coverOf(tradeOf(call), coverNumber)?.status) === 3
    return ok(loads.map((load) => ({ ...weighedCar(load), trovellIndicator: mayBePriced(load) ? '2' : '0' })))
  },
  [`POST ${futures}/settlementReceipt/:contractId`]: (call) => ok(sheets(tradeOf(call), carsOf(call, call.params.contractId))),
  [`POST ${futures}/checkSettlement/:id`]: (call) =>
    settledTogether(tradeOf(call), carsOf(call, call.params.id)).length ? ok() : refuse('该合同暂无可结算的粮食'),
  'POST order-center/api/order/judgeExistEffectOrderContract': (call) => ok(tradeOf(call).contracts.some(isInForce)),

  [`POST ${pricing}/getPriceListByContractNo`]: (call) => {
    const { contractNumber, statusList } = call.body
    const trade = tradeOf(call)
    const own = trade.pricings.filter(({ associatedContractNumber }) => associatedContractNumber === contractNumber)
    const rows = own.map((one) => ({ ...one, status: stageOf(trade, one) })).filter(({ status }) => allCodes(statusList).includes(status))
    return ok(inTurn(rows).reverse())
  },
  [`POST ${pricing}/getPriceListByStatus`]: (call) => {
    const trade = tradeOf(call)
    const { contractNumber } = call.body
    const own = trade.pricings.filter(({ associatedContractNumber: number }) => !contractNumber || number === contractNumber)
    const done = own.filter(({ status, codes }) => status === 2 && codes.length)
    return ok(done.map((one) => priced(trade, one.pricingNumber)))
  },
  [`POST ${pricing}/getPriceDetailByContractNo`]: (call) => {
    const detail = priced(tradeOf(call), call.body.pricingNumber)
    return detail ? ok([detail]) : notFound()
  },
  [`POST ${pricing}/getPricingRecordByPricingNumber/:pricingNumber`]: (call) => {
    const record = pricingOf(tradeOf(call), call.params.pricingNumber)
    return record ? ok({ ...record, basePrice: coverOf(tradeOf(call), record.associatedDeliveryNumber)?.basePrice }) : notFound()
  },
  [`POST ${pricing}/getPricingRecordListByContractNo/:contractNumber`]: (call) => {
    const contract = contractOf(tradeOf(call), call.params.contractNumber)
    const loads = contract ? loadsOf(tradeOf(call), contract) : []
    const price = contract && secondPrice(contract, loads)
    return ok(price && { pricingTime: loads[0].pricedAt, pricingUnitPrice: div(price, 1000), pricingStatusName: '点价成功' })
  },
  [`POST ${pricing}/queryPricingParameter/:contractNumber`]: (call) => {
    const open = carsOf(call, call.params.contractNumber).filter(isUnpriced)
    const contract = contractOf(tradeOf(call), call.params.contractNumber)
    const deadline = (contract && pricingEnd(contract)) ?? moment()
    return ok({
      remainingPricingPeriod: Math.max(0, Math.round((Date.parse(deadline.replace(' ', 'T')) - Date.now()) / 1000)),
      // What is priced by the tonne may have the price for a part of a load.
      unPricedQuantity: contract?.kind === 9 ? uncovered(tradeOf(call), contract) : tonnes(open),
      trovellQuantity: tonnes(open.filter(({ coverNumber }) => coverNumber)),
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
    const numbers = new Set([...codeList, ...pick(trade, codeList).map(({ coverNumber }) => coverNumber)])
    const covers = [...numbers].map((number) => coverOf(trade, number)).filter((one) => one !== undefined)
    return ok(
      covers.map((one) => ({
        basePrice: one.basePrice,
        deliveryPrice: one.deliveryPrice ?? 0,
        quantity: one.quantity,
        settlementPrice: coverGain(one, Number(targetPrice)),
      })),
    )
  },
  [`POST ${pricing}/getSettlementListByPricingNumber`]: (call) => {
    const record = pricingOf(tradeOf(call), call.body.pricingNumber)
    return ok(sheets(tradeOf(call), settledTogether(tradeOf(call), pick(tradeOf(call), record?.codes))))
  },
  [`POST ${pricing}/getSettlementListByContractNo`]: (call) =>
    ok(sheets(tradeOf(call), settledTogether(tradeOf(call), carsOf(call, call.body.contractNumber)))),
  [`POST ${pricing}/CheckFuturesPriceSettlement`]: (call) => {
    const loads = pick(tradeOf(call), pricingOf(tradeOf(call), call.body.pricingNumber)?.codes)
    return settledTogether(tradeOf(call), loads).length ? ok() : refuse('该点价尚未成交，暂不可结算')
  },

  'POST order-center/api/basisDelayApply/saveOrUpdate': (call) => {
    const trade = tradeOf(call)
    const contract = contractOf(trade, call.body.contractNumber)
    if (!contract) return notFound()
    if (contract.kind !== 5 || !isInForce(contract)) return refuse('该合同当前不可延期')
    if (contract.delay) return refuse('已提交延期申请，请勿重复提交')
    const delay = postpone(trade, contract, { status: 1 })
    later(call.world, 6, () => (delay.status = 4))
    return ok()
  },
  'POST order-center/api/basisDelayApply/esign/:id': (call) => signAt(call, call.params.id),
  'POST order-center/api/basisDelayApply/getBasisDelayApply/:id': (call) => {
    const { delay, delays = [] } = contractOf(tradeOf(call), call.params.id) ?? {}
    return ok(
      [delay, ...delays].flatMap((one) =>
        one ? [{ applyTime: one.applyTime, changeContractNumber: one.number, contractOssId: one.fileId }] : [],
      ),
    )
  },

  [`POST ${method}/submitCheck`]: (call) => {
    const loads = pick(tradeOf(call), call.body.codeList)
    const weight = tonnes(loads)
    const reason = (least: number) => (weight < least ? `所选数量不足${least}吨` : '')
    return ok({
      ...LEAST,
      futuresPricingErrorMessage: reason(LEAST.futuresPricingMin),
      futuresRepricingErrorMessage: reason(LEAST.futuresRepricingMin),
      listRepricingErrorMessage: reason(LEAST.listRepricingMin),
    })
  },
  [`POST ${method}/configSettlement/:id`]: (call) => {
    const contract = contractOf(tradeOf(call), call.params.id)
    if (!contract || !settleable(tradeOf(call), loadsOf(tradeOf(call), contract)).length) return refuse('该合同暂不可结算')
    contract.renewalWaived = true
    return ok()
  },
  [`POST ${method}/futuresRepricingApply`]: (call) => {
    const loads = unchosen(tradeOf(call), call.body.codeList)
    if (!loads) return taken()
    intoContract(tradeOf(call), 7, loads)
    return ok()
  },
  [`POST ${method}/futuresRepricingSettlementMethod`]: (call) => {
    const trade = tradeOf(call)
    const contract = contractOf(trade, call.body.id)
    if (contract?.kind !== 7 || contract.covers.length) return refuse('该合同已选择结算方式')
    const bought = accept(call)
    if (!bought) return lapsed()
    contract.futures = bought.contractCode
    const record = coverAll(trade, contract, bought)
    return ok({ ...coverDetail(record, contract), id: contract.id } satisfies NewContract)
  },
  [`POST ${method}/getSecondStickerPriceConfig`]: ({ body }) =>
    ok([{ id: '1', futuresTarget: futuresOf(String(body.grainCategory) === '9' ? '黄大豆' : '玉米')[0] }]),
  [`POST ${method}/stickerPrice`]: (call) => {
    const trade = tradeOf(call)
    const loads = unchosen(trade, call.body.codeList)
    if (!loads) return taken()
    const bought = accept(call)
    if (!bought) return lapsed()
    const contract = intoContract(trade, 6, loads)
    const record = coverAll(trade, contract, bought)
    return ok({ ...coverDetail(record, contract), id: contract.id } satisfies NewContract)
  },
  [`POST ${method}/futuresSecondPoint`]: emptyRecord,
  'POST order-center/api/autumnOrder/futuresSecondPoint/renewal/getVehicle': (call) => {
    const contract = contractOf(tradeOf(call), call.body.contractNumber)
    const loads = contract ? renewableLoads(tradeOf(call), contract) : []
    return ok(
      loads.map((load) => ({
        ...weighedCar(load),
        settlementPrice: load.listPrice,
        storageLocation: load.depot,
        grainAttribute: load.grain,
      })),
    )
  },
  'POST order-center/api/autumnOrder/futuresSecondPoint/renewalContract': (call) => {
    const trade = tradeOf(call)
    const { contractNumber, codeList } = call.body
    const contract = contractOf(trade, contractNumber)
    if (!contract) return notFound()
    const open = renewableLoads(trade, contract).map(({ code }) => code)
    if (!codeList.length || !codeList.every((code: string) => open.includes(code))) return refuse('所选车辆已续期，请刷新后再试')
    const bought = accept(call)
    if (!bought) return lapsed()
    return ok(coverDetail(renew(trade, contract, bought, codeList), contract) satisfies NewContract)
  },
} satisfies Area)

/** A pricing with what its settlement needs: the progress follows from its loads. */
function priced(trade: Trade, number: string) {
  const record = pricingOf(trade, number)
  if (!record) return undefined
  const loads = pick(trade, record.codes)
  return {
    ...record,
    status: stageOf(trade, record),
    // Loads that came to it later are settled on a sheet of their own.
    signProgress: sheets(trade, settledTogether(trade, loads))[0]?.signProgress,
    settlementAmount: amountBy(trade, record),
    trovellList: coversOf(trade, record).map((one) => ({
      id: one.id,
      contractNumber: one.contractNumber,
      quantity: one.quantity,
      basePrice: one.basePrice,
      deliveryPrice: one.deliveryPrice ?? 0,
      settlementPrice: one.settlementPrice ?? 0,
    })),
  }
}
