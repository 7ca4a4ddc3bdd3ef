// Grain sold: a seller with an order to deliver, but no load weighed yet.
import { day, emptyList, emptyPage, newId, nothing, ok, signedIn } from '../core'
import { tradeOf } from '../trade/model'
import type { Area, Call } from '../core'
import type { ReturnableGrain } from '@/api/saleBook'
import type { SaleNotice } from '@/api/sellInfo'

const returnable = (): ReturnableGrain => ({
  quotaRatioDTOS: [
    {
      grainVarietyId: '5',
      grainVarietyName: '玉米',
      grainTotal: 240_000,
      grainCompleted: 96_000,
      grainBooking: 0,
      grainSurplus: 144_000,
    },
    {
      grainVarietyId: '9',
      grainVarietyName: '黄大豆',
      grainTotal: 36_000,
      grainCompleted: 0,
      grainBooking: 0,
      grainSurplus: 36_000,
    },
  ],
  orderFarmerDTOS: [
    {
      id: '1786500000000010001',
      orderNo: `DD${day().slice(0, 4)}0917002136`,
      orderType: 1,
      grainCategoryName: '玉米',
      plotArea: 96,
      settlementMethodCode: 1,
      grainRemaining: 35.6,
      grainDeliverEndDate: day(39),
    },
  ],
})

/** The same quantities as lines for the scrolling notice, in jin. */
function notices(): SaleNotice[] {
  const { quotaRatioDTOS, orderFarmerDTOS } = returnable()
  return [
    ...quotaRatioDTOS.map((quota) => ({ saleType: 1, returnName: quota.grainVarietyName, grainSurplus: quota.grainSurplus })),
    ...orderFarmerDTOS.map((order) => ({
      saleType: 2,
      returnName: order.grainCategoryName,
      grainSurplus: order.grainRemaining * 2000,
      order: order.orderNo,
    })),
  ]
}

/** What the seller has delivered, and where. */
const namesOf = (call: Call, field: 'grain' | 'depot') => [...new Set(tradeOf(call).loads.map((load) => load[field]))]

/** The queries about one load answer with a bare list. */
const noRecords: unknown[] = []

export default signedIn({
  'POST order-center/api/financeManagePurchaseMain/saleScroll': () => ok(notices()),
  'POST order-center/api/grain/saleBook/getFarmerGrainReturn': () => ok(returnable()),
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

  'GET order-center/api/grain/saleBook/bookStatusCount': ok([{ numType: 'inTransit', num: 0 }]),
  'POST order-center/admin/order/getTotal': ok({ signedArea: 96, performanceYield: 83.6 }),
  'POST bff-farmer/api/trade/order/getList/token': emptyPage,
  'POST order-center/api/grainBank/statistics/quantity': ok({ payableCost: 0, quantity: 0 }),
}) satisfies Area
