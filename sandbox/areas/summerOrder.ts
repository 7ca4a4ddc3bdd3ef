// Summer orders, and what all the seller's orders ask for.
import type { OrderTodo } from '@/api/summerOrder'
import { add } from '@/utils/decimal'
import { day, emptyList, emptyResponse, ok, refuse, requireSignIn } from '../core'
import { findOrderRule } from '../data/orderRules'
import type { RouteTable, Call } from '../core'
import type { ContractKind, Trade, TradeContract } from '../trade/records'
import {
  findContract,
  findAddOn,
  isInForce,
  isOrder,
  isPriceableAddOn,
  canFixPrice,
  contractLoads,
  totalTonnes,
  undeliveredTonnes,
} from '../trade/find'
import { addOnSalesClose, nextMethodDeadline } from '../trade/deadlines'
import { tonnesLeftToPrice } from '../trade/progress'
import { deliverySummaries } from '../trade/loadViews'
import { contractRow, sortNewestFirst } from '../trade/contractViews'
import { tradeOf } from '../trade/trade'
import { documentsToSign } from '../trade/signing'
import {
  basisOffers,
  confirmOrder,
  payDeposit,
  fixedPriceDepots,
  futuresDepots,
  orderDetail,
  signingProgress,
  submitOrder,
} from '../trade/orders'

/** How the to-do names a contract whose add-on may be priced. */
const pricingTypes: Record<ContractKind, number> = { 1: 1, 4: 1, 5: 4, 6: 3, 7: 2, 9: 5 }

/** Delivered tonnes under a futures contract that no add-on covers, and no pricing. */
function unpricedTonnes(trade: Trade, contract: TradeContract): number {
  const loads = contractLoads(trade, contract).filter((load) => canFixPrice(load) && !load.addOnNumber)
  if (contract.kind === 5) return totalTonnes(loads)
  return contract.kind === 9 && loads.length ? tonnesLeftToPrice(trade, contract) : 0
}

/** What has to be priced first: an add-on, or grain that came without one. */
function pricingTodo(trade: Trade): Partial<OrderTodo> {
  const waiting = trade.contracts.filter(isInForce).flatMap((contract): { contract: TradeContract; own: Partial<OrderTodo> }[] => {
    const pricingWeight = unpricedTonnes(trade, contract)
    const free = { pricingType: 5, pricingWeight, remainPricingTime: contract.pricingDeadline, contractCode: contract.futures }
    const covers = contract.addOns.filter(isPriceableAddOn).map(({ id, quantity, deadline, contractCode }) => ({
      pricingId: id,
      pricingType: pricingTypes[contract.kind],
      pricingWeight: quantity,
      remainPricingTime: deadline,
      contractCode,
    }))
    return [...covers, ...(pricingWeight ? [free] : [])].map((own) => ({ contract, own }))
  })
  const [next] = waiting.sort((one, other) => (one.own.remainPricingTime! < other.own.remainPricingTime! ? -1 : 1))
  if (!next) return {}
  const { contract, own } = next
  return { ...own, contractNumber: contract.number, grainCategory: contract.grain, associatedContractNumber: contract.number }
}

/** The most urgent thing of each kind. */
function todo(call: Call): OrderTodo | null {
  const trade = tradeOf(call)
  const papers = documentsToSign(trade)
  const [first] = papers
  const toPrice = pricingTodo(trade)
  const toChoose = trade.loads.filter(({ method }) => method === 0)
  const owed = trade.contracts.filter((contract) => isInForce(contract) && isOrder(contract) && undeliveredTonnes(trade, contract))
  if (!papers.length && !toPrice.pricingType && !toChoose.length && !owed.length) return null
  return {
    toDoNum: papers.length,
    ...(first && { type: first.todo, ...first.fields, signDeadline: `${day(2)}T18:00:00` }),
    // Both have a contract; only who goes on to a price asks for its number.
    ...toPrice,
    ...(toChoose.length && {
      settlementId: toChoose[0].code,
      settlementCarNum: toChoose.length,
      settlementWeight: totalTonnes(toChoose),
      remainSettlementTime: nextMethodDeadline(toChoose).deadline,
    }),
    ...(owed.length && {
      undeliveredQuantity: add(0, ...owed.map((contract) => undeliveredTonnes(trade, contract))),
      undeliveredWarehouse: owed[0].depot,
      deliveryDeadline: owed.map(({ deliveryDeadline }) => deliveryDeadline).sort()[0],
    }),
  }
}

export default requireSignIn({
  'POST order-center/admin/orderRule/find': ({ body }) => {
    const rule = findOrderRule(body.id)
    return rule ? ok(rule) : refuse('没有找到该订单方案，请返回刷新')
  },
  'POST order-center/api/order/summerStock/signWarehouse': fixedPriceDepots,
  'POST order-center/admin/order/summer/getWarehouseByCompanyId': futuresDepots,
  'POST order-center/admin/order/summer/getEffectiveBasisDiff': basisOffers,
  'POST order-center/api/order/summerStock/getWarehouse/:city': emptyList,
  'POST order-center/api/order/summerStock/checkIsTradeDateOrHasNightTime': emptyResponse,
  'POST order-center/api/order/orderSubmit': submitOrder,
  'POST order-center/api/order/progress/:orderId': signingProgress,
  'POST order-center/api/order/alreadyPaid/:contractId': payDeposit,
  'POST order-center/api/orderUser/queryOrderDetail': orderDetail,
  'POST order-center/api/orderUser/confirmContract': confirmOrder,

  'POST order-center/api/summerorder/todo': (call) => ok(todo(call)),
  'POST order-center/api/summerorder/querySummerOrderList': (call) => {
    const trade = tradeOf(call)
    const list = sortNewestFirst(trade.contracts).map((contract) => contractRow(trade, contract))
    return ok({ list, empty: !list.length })
  },
  'POST order-center/api/summerorder/orderIndexHead': (call) => ok(deliverySummaries(tradeOf(call))),
  'POST order-center/api/order/AgriculturalOrderTradeDate/getTodayLastTradeTime': () =>
    ok(addOnSalesClose().slice(0, 16).replace(' ', 'T')),

  'POST order-center/api/order/pricing/income/queryCountdown/:contractNumber': (call) => {
    const { contractNumber } = call.params
    const trade = tradeOf(call)
    const cover = findAddOn(trade, contractNumber) ?? findContract(trade, contractNumber)?.addOns.find(({ status }) => Number(status) === 3)
    const left = cover ? Date.parse(cover.deadline.replace(' ', 'T')) - Date.now() : 0
    return ok(left > 0 ? { remainingPricingPeriod: Math.floor(left / 1000) } : null)
  },
} satisfies RouteTable)
