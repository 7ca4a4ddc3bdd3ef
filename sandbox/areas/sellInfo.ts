// Grain sold, and what can still be delivered.
import { add } from '../../src/utils/decimal'
import { emptyList, emptyPage, newId, nothing, ok, signedIn } from '../core'
import { grainTrades } from '../data/prices'
import type { Area, Call } from '../core'
import type { ReturnableGrain } from '@/api/saleBook'
import type { SaleNotice } from '@/api/sellInfo'
import { awaited, inJin, quotas } from '../sales/bookings'
import { isInForce, isOrder, loadsOf, tonnes } from '../trade/find'
import { tradeOf } from '../trade/trade'

/** Tonnes that grow on a mu. */
const YIELD = 0.8

/** What the seller's orders still wait for, in tonnes. */
function returnable(call: Call): ReturnableGrain {
  const trade = tradeOf(call)
  return {
    quotaRatioDTOS: quotas(trade).map(({ grain, total, completed, booked, surplus }) => ({
      grainVarietyId: grainTrades[grain].categoryId,
      grainVarietyName: grain,
      grainTotal: total,
      grainCompleted: completed,
      grainBooking: booked,
      grainSurplus: surplus,
    })),
    orderFarmerDTOS: awaited(trade).map(({ contract, missing }) => ({
      id: contract.orderId,
      orderNo: contract.number,
      orderType: contract.kind === 4 ? 1 : 2,
      grainCategoryName: contract.grain,
      plotArea: Math.round(contract.quantity / YIELD),
      settlementMethodCode: 1,
      ...(contract.covers.length > 0 && { incrementName: 'Plumyr' }),
      grainRemaining: missing,
      grainDeliverEndDate: contract.deliveryDeadline,
    })),
  }
}

/** The same quantities as lines for the scrolling notice, in jin. */
function notices(call: Call): SaleNotice[] {
  const { quotaRatioDTOS, orderFarmerDTOS } = returnable(call)
  return [
    ...quotaRatioDTOS.map((quota) => ({ saleType: 1, returnName: quota.grainVarietyName, grainSurplus: inJin(quota.grainSurplus) })),
    ...orderFarmerDTOS.map((order) => ({
      saleType: 2,
      returnName: order.grainCategoryName,
      grainSurplus: inJin(order.grainRemaining),
      order: order.orderNo,
    })),
  ]
}

/** What the seller has delivered, and where. */
const namesOf = (call: Call, field: 'grain' | 'depot') => [...new Set(tradeOf(call).loads.map((load) => load[field]))]

/** The queries about one load answer with a bare list. */
const noRecords: unknown[] = []

export default signedIn({
  'POST order-center/api/financeManagePurchaseMain/saleScroll': (call) => ok(notices(call)),
  'POST order-center/api/grain/saleBook/getFarmerGrainReturn': (call) => ok(returnable(call)),
  'POST order-center/api/financeManagePurchaseMain/query': ok({ list: [], total: 0, empty: true }),
  'POST order-center/api/financeManagePurchaseMain/saleProcess': emptyList,
  'POST order-center/api/financeManagePurchaseMain/goodsTypeName': (call) => ok(namesOf(call, 'grain')),
  'POST order-center/api/financeManagePurchaseMain/warehouseName': (call) => ok(namesOf(call, 'depot')),
  'POST order-center/api/financeManagePurchaseMain/queryTotal': ok({
    totalSettlement: 0,
    totalPayment: 0,
    totalWeight: 0,
    batchCode: '',
  }),
  'POST order-center/admin/financeManagePurchaseSeason/queryFinanceManagePurchaseSeason': emptyList,
  'POST order-center/api/dopra/confirmSettlementToDopra': nothing,

  'POST order-center/api/vqFinanceManagePurchaseActivateCard/query': noRecords,
  'POST order-center/api/vqFinanceManagePurchaseWeight/query': noRecords,
  'POST order-center/api/vqFinanceManagePurchaseTest/queryAll': noRecords,
  'POST order-center/api/vqFinanceManagePurchaseSettlement/query': noRecords,
  'POST order-center/api/vqFinanceManagePurchaseSecondSettlement/query': noRecords,
  'POST order-center/api/vqFinanceManagePurchasePayment/query': noRecords,

  'POST order-center/api/mall/promotion-coupon/listGrainReturnCoupon': emptyList,
  'POST order-center/api/mall/promotion-coupon/currentUserList': emptyList,
  'POST order-center/api/mall/promotion-coupon/currentUserExpireList': emptyList,
  'POST order-center/api/mall/promotion-coupon/create': () => ok(newId()),
  'GET order-center/api/financeManagePurchaseMain/queryCouponUser': emptyList,

  'GET order-center/api/grain/saleBook/bookStatusCount': (call) =>
    ok([{ numType: 'inTransit', num: tradeOf(call).returns.bookings.filter(({ status }) => status === '3').length }]),
  'POST order-center/admin/order/getTotal': (call) => {
    const trade = tradeOf(call)
    const orders = trade.contracts.filter((contract) => isInForce(contract) && isOrder(contract))
    return ok({
      signedArea: Math.round(add(0, ...orders.map(({ quantity }) => quantity)) / YIELD),
      performanceYield: add(0, ...orders.map((order) => tonnes(loadsOf(trade, order)))),
    })
  },
  'POST bff-farmer/api/trade/order/getList/token': emptyPage,
  'POST order-center/api/grainBank/statistics/quantity': ok({ payableCost: 0, quantity: 0 }),
}) satisfies Area
