// Summer orders, and what all the seller's orders ask for.
import type { OrderTodo } from '@/api/summerOrder'
import { add } from '@/utils/decimal'
import { day, emptyList, nothing, ok, refuse, signedIn } from '../core'
import { orderRuleOf } from '../data/orderRules'
import type { Area, Call } from '../core'
import type { ContractKind, Trade, TradeContract } from '../trade/records'
import { contractOf, coverOf, isInForce, isOrder, isPriceable, isUnpriced, loadsOf, tonnes, undelivered } from '../trade/find'
import { lastTrade, nextChoice } from '../trade/deadlines'
import { uncovered } from '../trade/progress'
import { returnSummaries } from '../trade/loadViews'
import { contractRow, newestFirst } from '../trade/contractViews'
import { tradeOf } from '../trade/trade'
import { papersToSign } from '../trade/papers'
import {
  basisOffers,
  confirmOrder,
  depositPaid,
  fixedPriceDepots,
  futuresDepots,
  orderDetail,
  progress,
  submitOrder,
} from '../trade/orders'

/** How the to-do names a contract whose add-on may be priced. */
const pricingTypes: Record<ContractKind, number> = { 1: 1, 4: 1, 5: 4, 6: 3, 7: 2, 9: 5 }

/** Delivered tonnes under a futures contract that no add-on covers, and no pricing. */
function unpricedTonnes(trade: Trade, contract: TradeContract): number {
  const loads = loadsOf(trade, contract).filter((load) => isUnpriced(load) && !load.coverNumber)
  if (contract.kind === 5) return tonnes(loads)
  return contract.kind === 9 && loads.length ? uncovered(trade, contract) : 0
}

/** What has to be priced first: an add-on, or grain that came without one. */
function pricingTodo(trade: Trade): Partial<OrderTodo> {
  const waiting = trade.contracts.filter(isInForce).flatMap((contract): { contract: TradeContract; own: Partial<OrderTodo> }[] => {
    const pricingWeight = unpricedTonnes(trade, contract)
    const free = { pricingType: 5, pricingWeight, remainPricingTime: contract.pricingDeadline, contractCode: contract.futures }
    const covers = contract.covers.filter(isPriceable).map(({ id, quantity, deadline, contractCode }) => ({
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
  const papers = papersToSign(trade)
  const [first] = papers
  const toPrice = pricingTodo(trade)
  const toChoose = trade.loads.filter(({ method }) => method === 0)
  const owed = trade.contracts.filter((contract) => isInForce(contract) && isOrder(contract) && undelivered(trade, contract))
  if (!papers.length && !toPrice.pricingType && !toChoose.length && !owed.length) return null
  return {
    toDoNum: papers.length,
    ...(first && { type: first.todo, ...first.fields, signDeadline: `${day(2)}T18:00:00` }),
    // Both have a contract; only who goes on to a price asks for its number.
    ...toPrice,
    ...(toChoose.length && {
      settlementId: toChoose[0].code,
      settlementCarNum: toChoose.length,
      settlementWeight: tonnes(toChoose),
      remainSettlementTime: nextChoice(toChoose).deadline,
    }),
    ...(owed.length && {
      undeliveredQuantity: add(0, ...owed.map((contract) => undelivered(trade, contract))),
      undeliveredWarehouse: owed[0].depot,
      deliveryDeadline: owed.map(({ deliveryDeadline }) => deliveryDeadline).sort()[0],
    }),
  }
}

export default signedIn({
  'POST order-center/admin/orderRule/find': ({ body }) => {
    const rule = orderRuleOf(body.id)
    return rule ? ok(rule) : refuse('没有找到该订单方案，请返回刷新')
  },
  'POST order-center/api/order/summerStock/signWarehouse': fixedPriceDepots,
  'POST order-center/admin/order/summer/getWarehouseByCompanyId': futuresDepots,
  'POST order-center/admin/order/summer/getEffectiveBasisDiff': basisOffers,
  'POST order-center/api/order/summerStock/getWarehouse/:city': emptyList,
  'POST order-center/api/order/summerStock/checkIsTradeDateOrHasNightTime': nothing,
  'POST order-center/api/order/orderSubmit': submitOrder,
  'POST order-center/api/order/progress/:orderId': progress,
  'POST order-center/api/order/alreadyPaid/:contractId': depositPaid,
  'POST order-center/api/orderUser/queryOrderDetail': orderDetail,
  'POST order-center/api/orderUser/confirmContract': confirmOrder,

  'POST order-center/api/summerorder/todo': (call) => ok(todo(call)),
  'POST order-center/api/summerorder/querySummerOrderList': (call) => {
    const trade = tradeOf(call)
    const list = newestFirst(trade.contracts).map((contract) => contractRow(trade, contract))
    return ok({ list, empty: !list.length })
  },
  'POST order-center/api/summerorder/orderIndexHead': (call) => ok(returnSummaries(tradeOf(call))),
  'POST order-center/api/order/AgriculturalOrderTradeDate/getTodayLastTradeTime': () => ok(lastTrade().slice(0, 16).replace(' ', 'T')),

  'POST order-center/api/order/pricing/income/queryCountdown/:contractNumber': (call) => {
    const { contractNumber } = call.params
    const trade = tradeOf(call)
    const cover = coverOf(trade, contractNumber) ?? contractOf(trade, contractNumber)?.covers.find(({ status }) => Number(status) === 3)
    const left = cover ? Date.parse(cover.deadline.replace(' ', 'T')) - Date.now() : 0
    return ok(left > 0 ? { remainingPricingPeriod: Math.floor(left / 1000) } : null)
  },
} satisfies Area)
