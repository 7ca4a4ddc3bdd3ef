// Summer orders, and the to-dos for all of the seller's orders.
import type { OrderTodo } from '@/api/summerOrder'
import { add } from '@/utils/decimal'
import { getDateFromToday, emptyList, emptyResponse, ok, refuse, requireSignIn } from '../core'
import { findOrderRule } from '../data/orderRules'
import type { RouteTable, ApiRequest } from '../core'
import type { ContractKind, SalesData, SalesContract } from '../trade/records'
import {
  findContract,
  findAddOn,
  isInForce,
  isOrder,
  isPriceableAddOn,
  canFixPrice,
  listContractLoads,
  sumTonnes,
  calculateUndeliveredTonnes,
} from '../trade/find'
import { getAddOnSalesDeadline, findNextMethodDeadline } from '../trade/deadlines'
import { calculateTonnesLeftToPrice } from '../trade/progress'
import { listDeliverySummaries } from '../trade/loadViews'
import { getContractRow, sortNewestFirst } from '../trade/contractViews'
import { getSalesData } from '../trade/salesData'
import { listDocumentsToSign } from '../trade/signing'
import {
  listBasisOffers,
  confirmOrder,
  payDeposit,
  listFixedPriceDepots,
  listFuturesDepots,
  getOrderDetail,
  getSigningProgress,
  submitOrder,
} from '../trade/orders'

/** The backend's `pricingType` for the to-do "fix an add-on's price", by the kind of contract. */
const pricingTypes: Record<ContractKind, number> = { 1: 1, 4: 1, 5: 4, 6: 3, 7: 2, 9: 5 }

/** Returns the tonnes delivered under a futures contract that have neither an add-on nor a pricing. */
function calculateUnpricedTonnes(salesData: SalesData, contract: SalesContract): number {
  // Loads with an add-on number are left out, because `findPricingTodo` lists add-ons as tasks of
  // their own and would otherwise count this grain twice.
  const loads = listContractLoads(salesData, contract).filter((load) => canFixPrice(load) && !load.addOnNumber)
  if (contract.kind === 5) return sumTonnes(loads)
  // For kind 9 the loads only decide whether there is something to price; the amount comes from
  // the contract as a whole. Contracts of other kinds return 0 and so get no pricing task of their
  // own.
  return contract.kind === 9 && loads.length ? calculateTonnesLeftToPrice(salesData, contract) : 0
}

/** Finds the grain whose price the seller has to fix next. It may be covered by a price add-on. */
function findPricingTodo(salesData: SalesData): Partial<OrderTodo> {
  const todos = salesData.contracts.filter(isInForce).flatMap((contract): { contract: SalesContract; fields: Partial<OrderTodo> }[] => {
    const pricingWeight = calculateUnpricedTonnes(salesData, contract)
    // Pricing without an add-on has the fixed type 5 and takes its deadline from the contract.
    const todoWithoutAddOn = {
      pricingType: 5,
      pricingWeight,
      remainPricingTime: contract.pricingDeadline,
      contractCode: contract.futuresCode,
    }
    // Each add-on that can be priced becomes a task with its own quantity and deadline. Its type
    // depends on the contract's kind, so add-ons of kinds 1 and 4 both get type 1.
    const addOns = contract.addOns.filter(isPriceableAddOn).map(({ id, quantity, deadline, contractCode }) => ({
      pricingId: id,
      pricingType: pricingTypes[contract.kind],
      pricingWeight: quantity,
      remainPricingTime: deadline,
      contractCode,
    }))
    // The contract's own task is added only if some tonnes are unpriced. The contract travels
    // along with the fields because its number and grain are needed after sorting.
    return [...addOns, ...(pricingWeight ? [todoWithoutAddOn] : [])].map((fields) => ({ contract, fields }))
  })
  // Only the task with the earliest deadline is kept. Deadlines are compared as text, which works
  // while they share one format that starts with the year.
  const [nextTodo] = todos.sort((first, second) => (first.fields.remainPricingTime! < second.fields.remainPricingTime! ? -1 : 1))
  // An empty object has no `pricingType`, and `createTodo` uses that to see that there is nothing
  // to price.
  if (!nextTodo) return {}
  const { contract, fields } = nextTodo
  return { ...fields, contractNumber: contract.number, grainCategory: contract.grain, associatedContractNumber: contract.number }
}

/** Returns the most urgent task of each kind: sign, fix a price, choose a settlement method, deliver. Null if there is none. */
function createTodo(request: ApiRequest): OrderTodo | null {
  const salesData = getSalesData(request)
  const documents = listDocumentsToSign(salesData)
  const [firstDocument] = documents
  const pricing = findPricingTodo(salesData)
  const loadsWithoutMethod = salesData.loads.filter(({ method }) => method === 0)
  // Orders with 0 undelivered tonnes drop out, because 0 is falsy.
  const openOrders = salesData.contracts.filter(
    (contract) => isInForce(contract) && isOrder(contract) && calculateUndeliveredTonnes(salesData, contract),
  )
  // Return null only if all four kinds of task are missing. A single one is enough to build the
  // to-do below.
  if (!documents.length && !pricing.pricingType && !loadsWithoutMethod.length && !openOrders.length) return null
  return {
    toDoNum: documents.length,
    ...(firstDocument && { type: firstDocument.todoCode, ...firstDocument.todoFields, signDeadline: `${getDateFromToday(2)}T18:00:00` }),
    // The pricing's contract number overwrites the document's contract number, which the app doesn't read.
    ...pricing,
    ...(loadsWithoutMethod.length && {
      settlementId: loadsWithoutMethod[0].code,
      settlementCarNum: loadsWithoutMethod.length,
      settlementWeight: sumTonnes(loadsWithoutMethod),
      remainSettlementTime: findNextMethodDeadline(loadsWithoutMethod).deadline,
    }),
    ...(openOrders.length && {
      undeliveredQuantity: add(0, ...openOrders.map((contract) => calculateUndeliveredTonnes(salesData, contract))),
      undeliveredWarehouse: [...new Set(openOrders.map(({ depot }) => depot))].join('、'),
      deliveryDeadline: openOrders.map(({ deliveryDeadline }) => deliveryDeadline).sort()[0],
    }),
  }
}

export default requireSignIn({
  'POST order-center/admin/orderRule/find': ({ body }) => {
    // An unknown id gets a refusal that asks the user to go back and refresh.
    const orderRule = findOrderRule(body.id)
    return orderRule ? ok(orderRule) : refuse('没有找到该订单方案，请返回刷新')
  },
  'POST order-center/api/order/summerStock/signWarehouse': listFixedPriceDepots,
  'POST order-center/admin/order/summer/getWarehouseByCompanyId': listFuturesDepots,
  'POST order-center/admin/order/summer/getEffectiveBasisDiff': listBasisOffers,
  'POST order-center/api/order/summerStock/getWarehouse/:city': emptyList,
  'POST order-center/api/order/summerStock/checkIsTradeDateOrHasNightTime': emptyResponse,
  'POST order-center/api/order/orderSubmit': submitOrder,
  'POST order-center/api/order/progress/:orderId': getSigningProgress,
  'POST order-center/api/order/alreadyPaid/:contractId': payDeposit,
  'POST order-center/api/orderUser/queryOrderDetail': getOrderDetail,
  'POST order-center/api/orderUser/confirmContract': confirmOrder,

  'POST order-center/api/summerorder/todo': (request) => ok(createTodo(request)),
  'POST order-center/api/summerorder/querySummerOrderList': (request) => {
    const salesData = getSalesData(request)
    // All contracts are returned at once, newest first, without paging.
    const list = sortNewestFirst(salesData.contracts).map((contract) => getContractRow(salesData, contract))
    return ok({ list, empty: !list.length })
  },
  'POST order-center/api/summerorder/orderIndexHead': (request) => ok(listDeliverySummaries(getSalesData(request))),
  'POST order-center/api/order/AgriculturalOrderTradeDate/getTodayLastTradeTime': () =>
    ok(getAddOnSalesDeadline().slice(0, 16).replace(' ', 'T')),

  'POST order-center/api/order/pricing/income/queryCountdown/:contractNumber': (request) => {
    const { contractNumber } = request.params
    const salesData = getSalesData(request)
    // The path value can be the number of an add-on or of a contract. The add-on is tried first;
    // for a contract, its first add-on with status 3 is used.
    const addOn =
      findAddOn(salesData, contractNumber) ?? findContract(salesData, contractNumber)?.addOns.find(({ status }) => Number(status) === 3)
    // If no add-on is found, the remaining time is 0, which gives the same null response as a
    // deadline that has passed.
    const remainingTime = addOn ? Date.parse(addOn.deadline.replace(' ', 'T')) - Date.now() : 0
    // The countdown is in whole seconds, rounded down: 90,500 ms left gives 90.
    return ok(remainingTime > 0 ? { remainingPricingPeriod: Math.floor(remainingTime / 1000) } : null)
  },
} satisfies RouteTable)
