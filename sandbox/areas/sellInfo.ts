// The seller's sale records, delivery quotas and coupons.
import { add } from '@/utils/decimal'
import { emptyPage, ok, okPage, requireSignIn } from '../core'
import { grainSpecs } from '../data/prices'
import type { RouteTable, ApiRequest } from '../core'
import type { DeliverableGrain } from '@/api/saleBook'
import type { DeliveryQuota } from '@/api/sellInfo'
import { listOpenOrders, convertTonnesToJin } from '../sales/bookings'
import { createCampaigns, claimCoupon, listExpiredCoupons, listCoupons } from '../sales/coupons'
import {
  getAssay,
  getTruckRegistration,
  filterLoads,
  getFirstSettlement,
  getSaleRecord,
  listSeasons,
  getSecondSettlement,
  listSaleSteps,
  calculateSaleTotals,
  getWeighing,
} from '../sales/records'
import { isInForce, isOrder, listContractLoads, findLoads, sumTonnes } from '../trade/find'
import { calculatePlantedArea } from '../trade/market'
import { confirmAndPay } from '../trade/signing'
import { listDeliverableContracts, listDeliveryQuotas } from '../trade/quotas'
import type { SalesData, DeliveredLoad } from '../trade/records'
import { getSalesData } from '../trade/salesData'
import { refuseWithoutBankCard, findPayeeCard } from '../bankCards'

/** Returns the tonnes that the seller can still deliver, by grain and by order. */
function getDeliverableGrain(request: ApiRequest): DeliverableGrain {
  const salesData = getSalesData(request)
  // `orderType` is 1 for contracts of kind 4 and 2 for all other kinds. `incrementName` is added
  // only when the contract has at least one add-on, because spreading `false` into an object adds
  // no key. All quantities leave this function in tonnes; `listQuotasInJin` converts them later.
  return {
    quotaRatioDTOS: listDeliveryQuotas(salesData).map(({ grain, total, completed, booked, surplus }) => ({
      grainVarietyId: grainSpecs[grain].categoryId,
      grainVarietyName: grain,
      grainTotal: total,
      grainCompleted: completed,
      grainBooking: booked,
      grainSurplus: surplus,
    })),
    orderFarmerDTOS: listOpenOrders(salesData).map(({ contract, bookableTonnes }) => ({
      id: contract.orderId,
      orderNo: contract.number,
      orderType: contract.kind === 4 ? 1 : 2,
      grainCategoryName: contract.grain,
      plotArea: calculatePlantedArea(contract),
      settlementMethodCode: 1,
      ...(contract.addOns.length > 0 && { incrementName: 'Plumyr' }),
      grainRemaining: bookableTonnes,
      grainDeliverEndDate: contract.deliveryDeadline,
    })),
  }
}

/** Lists how much the seller can still deliver, in jin (0.5 kg), for the scrolling notice. */
function listQuotasInJin(request: ApiRequest): DeliveryQuota[] {
  const salesData = getSalesData(request)
  // Take the figures from the same function that answers `getFarmerGrainReturn`, so that the
  // notice and that endpoint can't follow different rules. The sales data above is needed only for
  // the loan protocols.
  const { quotaRatioDTOS, orderFarmerDTOS } = getDeliverableGrain(request)
  // `saleType` tells the app where an amount comes from: 1 is a quota, 2 an order and 3 a loan
  // protocol. Quotas have no `order` field, because they belong to a grain and not to a contract.
  // A loan protocol without an undelivered quantity counts as 0. At 0.5 kg per jin, 1.5 tonnes are
  // 3000 jin.
  return [
    ...quotaRatioDTOS.map((quota) => ({
      saleType: 1,
      returnName: quota.grainVarietyName,
      grainSurplus: convertTonnesToJin(quota.grainSurplus),
    })),
    ...orderFarmerDTOS.map((order) => ({
      saleType: 2,
      returnName: order.grainCategoryName,
      grainSurplus: convertTonnesToJin(order.grainRemaining),
      order: order.orderNo,
    })),
    ...listDeliverableContracts(salesData, salesData.idNumber)
      .filter(([kind]) => kind === 'loanProtocols')
      .map(([, { orderNo, undeliveredQuantity = 0 }]) => ({
        saleType: 3,
        returnName: '玉米',
        grainSurplus: convertTonnesToJin(Number(undeliveredQuantity)),
        order: orderNo,
      })),
  ]
}

/** Lists the different grains or depots of the seller's loads. */
const listGrainsOrDepots = (request: ApiRequest, field: 'grain' | 'depot') => [
  ...new Set(getSalesData(request).loads.map((load) => load[field])),
]

/** Creates a handler that lists records of one load. Its response is a plain array, without the usual code and message. */
const createLoadHandler =
  <Row>(getRows: (salesData: SalesData, load: DeliveredLoad) => Row[]) =>
  (request: ApiRequest) =>
    findLoads(getSalesData(request), [String(request.body.code)]).flatMap((load) => getRows(getSalesData(request), load))

/**
 * Passed to `confirmAndPay` as its third argument. The `sendSettleInfo` route in the settlement
 * area calls the same function without this argument.
 */
const PAYMENT_SECONDS = 12

/** Settles loads without a signature. They are paid after some seconds. */
function confirmSettlement(request: ApiRequest) {
  // `Object.values` accepts a list as well as an object with index keys: both `[{ code: 'A' }, {
  // code: 'B' }]` and `{ 0: { code: 'A' }, 1: { code: 'B' } }` give `['A', 'B']`. An empty body
  // gives an empty list of codes.
  const codes = Object.values(request.body as Record<string, { code: string }>).map(({ code }) => code)
  // The order matters: if the card check returns a refusal, `??` stops there and `confirmAndPay`
  // isn't called, so no load is confirmed.
  const response = refuseWithoutBankCard(request) ?? confirmAndPay(request, codes, PAYMENT_SECONDS)
  if (!response.success) return response
  // One load that repays a loan is enough to change the message for the whole group. The message
  // says that the money first goes to the loan and only the rest to the bank card.
  const paysLoan = findLoads(getSalesData(request), codes).some((load) => load.paysLoan)
  return ok(null, paysLoan ? '结算已确认，粮款先归还借款，剩余的打到您的银行卡' : '结算已确认，粮款将打到您的银行卡')
}

/**
 * Some values are ready responses or handlers from other modules, and the rest are written here.
 * Handlers from `createLoadHandler` return a bare array, so `saleProcess` wraps its result in `ok`
 * while the `vq…` routes leave it bare. If `findLoads` finds no load for the code, such a handler
 * returns an empty array and not a refusal.
 */
export default requireSignIn({
  'POST order-center/api/financeManagePurchaseMain/saleScroll': (request) => ok(listQuotasInJin(request)),
  'POST order-center/api/grain/saleBook/getFarmerGrainReturn': (request) => ok(getDeliverableGrain(request)),
  'POST order-center/api/financeManagePurchaseMain/query': (request) => {
    const salesData = getSalesData(request)
    // Cut out the page first, so that `getSaleRecord` runs only for the loads on that page. The
    // cast is needed to read the list and the total from the response of `okPage`.
    const { data } = okPage(filterLoads(salesData, request.body), request.body) as { data: { list: DeliveredLoad[]; total: number } }
    // `empty` depends on the total and not on the length of this page's list. A page without rows
    // therefore doesn't count as empty as long as the total is above 0.
    return ok({ ...data, list: data.list.map((load) => getSaleRecord(salesData, load)), empty: !data.total })
  },
  'POST order-center/api/financeManagePurchaseMain/saleProcess': (request) => ok(createLoadHandler(listSaleSteps)(request)),
  'POST order-center/api/financeManagePurchaseMain/goodsTypeName': (request) => ok(listGrainsOrDepots(request, 'grain')),
  'POST order-center/api/financeManagePurchaseMain/warehouseName': (request) => ok(listGrainsOrDepots(request, 'depot')),
  'POST order-center/api/financeManagePurchaseMain/queryTotal': (request) => ok(calculateSaleTotals(getSalesData(request), request.body)),
  'POST order-center/admin/financeManagePurchaseSeason/queryFinanceManagePurchaseSeason': () => ok(listSeasons()),
  'POST order-center/api/dopra/confirmSettlementToDopra': confirmSettlement,

  'POST order-center/api/vqFinanceManagePurchaseActivateCard/query': (request: ApiRequest) =>
    // Return the bank card that was selected when the seller confirmed the settlement, or the current card before that.
    createLoadHandler((salesData, load) => [getTruckRegistration(salesData, load, findPayeeCard(request, load.confirmedAt))])(request),
  'POST order-center/api/vqFinanceManagePurchaseWeight/query': createLoadHandler((_, load) => [getWeighing(load)]),
  'POST order-center/api/vqFinanceManagePurchaseTest/queryAll': createLoadHandler((salesData, load) => [getAssay(salesData, load)]),
  'POST order-center/api/vqFinanceManagePurchaseSettlement/query': createLoadHandler(getFirstSettlement),
  'POST order-center/api/vqFinanceManagePurchaseSecondSettlement/query': createLoadHandler(getSecondSettlement),
  'POST order-center/api/vqFinanceManagePurchasePayment/query': createLoadHandler(() => []),

  'POST order-center/api/mall/promotion-coupon/listGrainReturnCoupon': () => ok(createCampaigns()),
  'POST order-center/api/mall/promotion-coupon/currentUserList': listCoupons,
  'POST order-center/api/mall/promotion-coupon/currentUserExpireList': listExpiredCoupons,
  'POST order-center/api/mall/promotion-coupon/create': claimCoupon,
  'GET order-center/api/financeManagePurchaseMain/queryCouponUser': listCoupons,

  'GET order-center/api/grain/saleBook/bookStatusCount': (request) =>
    ok([{ numType: 'inTransit', num: getSalesData(request).deliveries.bookings.filter(({ status }) => status === '3').length }]),
  'POST order-center/admin/order/getTotal': (request) => {
    const salesData = getSalesData(request)
    const orders = salesData.contracts.filter((contract) => isInForce(contract) && isOrder(contract))
    // The leading 0 gives `add` a value to start from when the seller has no orders in force. The
    // yield is summed per order from the loads that belong to it, so loads outside these orders
    // don't count.
    return ok({
      signedArea: add(0, ...orders.map(calculatePlantedArea)),
      performanceYield: add(0, ...orders.map((order) => sumTonnes(listContractLoads(salesData, order)))),
    })
  },
  'POST bff-farmer/api/trade/order/getList/token': emptyPage,
  'POST order-center/api/grainBank/statistics/quantity': ok({ payableCost: 0, quantity: 0 }),
}) satisfies RouteTable
