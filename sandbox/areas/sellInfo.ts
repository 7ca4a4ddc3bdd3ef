// Grain sold, and what can still be delivered.
import { add } from '@/utils/decimal'
import { emptyPage, ok, paged, requireSignIn } from '../core'
import { grainSpecs } from '../data/prices'
import type { RouteTable, Call } from '../core'
import type { ReturnableGrain } from '@/api/saleBook'
import type { SaleNotice } from '@/api/sellInfo'
import { openOrders, tonnesToJin } from '../sales/bookings'
import { campaigns, claimCoupon, listExpiredCoupons, listCoupons } from '../sales/coupons'
import {
  assay,
  cardOpening,
  filterLoads,
  firstSettlement,
  saleRecord,
  seasons,
  secondSettlement,
  saleSteps,
  saleTotals,
  weighing,
} from '../sales/records'
import { isInForce, isOrder, contractLoads, findLoads, totalTonnes } from '../trade/find'
import { plantedArea } from '../trade/market'
import { confirmAndPay } from '../trade/signing'
import { deliverableContracts, deliveryQuotas } from '../trade/returns'
import type { Trade, TradeLoad } from '../trade/records'
import { tradeOf } from '../trade/trade'
import { needsBankCard, payeeCard } from '../bankCards'

/** What the seller's orders still wait for, in tonnes. */
function returnable(call: Call): ReturnableGrain {
  const trade = tradeOf(call)
  return {
    quotaRatioDTOS: deliveryQuotas(trade).map(({ grain, total, completed, booked, surplus }) => ({
      grainVarietyId: grainSpecs[grain].categoryId,
      grainVarietyName: grain,
      grainTotal: total,
      grainCompleted: completed,
      grainBooking: booked,
      grainSurplus: surplus,
    })),
    orderFarmerDTOS: openOrders(trade).map(({ contract, free }) => ({
      id: contract.orderId,
      orderNo: contract.number,
      orderType: contract.kind === 4 ? 1 : 2,
      grainCategoryName: contract.grain,
      plotArea: plantedArea(contract),
      settlementMethodCode: 1,
      ...(contract.addOns.length > 0 && { incrementName: 'Plumyr' }),
      grainRemaining: free,
      grainDeliverEndDate: contract.deliveryDeadline,
    })),
  }
}

/** The same quantities as lines for the scrolling notice, in jin. */
function notices(call: Call): SaleNotice[] {
  const trade = tradeOf(call)
  const { quotaRatioDTOS, orderFarmerDTOS } = returnable(call)
  return [
    ...quotaRatioDTOS.map((quota) => ({ saleType: 1, returnName: quota.grainVarietyName, grainSurplus: tonnesToJin(quota.grainSurplus) })),
    ...orderFarmerDTOS.map((order) => ({
      saleType: 2,
      returnName: order.grainCategoryName,
      grainSurplus: tonnesToJin(order.grainRemaining),
      order: order.orderNo,
    })),
    ...deliverableContracts(trade, trade.idNumber)
      .filter(([kind]) => kind === 'loanProtocols')
      .map(([, { orderNo, undeliveredQuantity = 0 }]) => ({
        saleType: 3,
        returnName: '玉米',
        grainSurplus: tonnesToJin(Number(undeliveredQuantity)),
        order: orderNo,
      })),
  ]
}

/** What the seller has delivered, and where. */
const namesOf = (call: Call, field: 'grain' | 'depot') => [...new Set(tradeOf(call).loads.map((load) => load[field]))]

/** The queries about one load answer with a bare list. */
const ofLoad =
  <Row>(rows: (trade: Trade, load: TradeLoad) => Row[]) =>
  (call: Call) =>
    findLoads(tradeOf(call), [String(call.body.code)]).flatMap((load) => rows(tradeOf(call), load))

const PAYMENT = 12

/** Who agrees here needs to sign nothing, and is paid soon after. */
function confirm(call: Call) {
  const codes = Object.values(call.body as Record<string, { code: string }>).map(({ code }) => code)
  const reply = needsBankCard(call) ?? confirmAndPay(call, codes, PAYMENT)
  return reply.success ? ok(null, '结算已确认，粮款将打到您的银行卡') : reply
}

export default requireSignIn({
  'POST order-center/api/financeManagePurchaseMain/saleScroll': (call) => ok(notices(call)),
  'POST order-center/api/grain/saleBook/getFarmerGrainReturn': (call) => ok(returnable(call)),
  'POST order-center/api/financeManagePurchaseMain/query': (call) => {
    const trade = tradeOf(call)
    const { data } = paged(filterLoads(trade, call.body), call.body) as { data: { list: TradeLoad[]; total: number } }
    return ok({ ...data, list: data.list.map((load) => saleRecord(trade, load)), empty: !data.total })
  },
  'POST order-center/api/financeManagePurchaseMain/saleProcess': (call) => ok(ofLoad(saleSteps)(call)),
  'POST order-center/api/financeManagePurchaseMain/goodsTypeName': (call) => ok(namesOf(call, 'grain')),
  'POST order-center/api/financeManagePurchaseMain/warehouseName': (call) => ok(namesOf(call, 'depot')),
  'POST order-center/api/financeManagePurchaseMain/queryTotal': (call) => ok(saleTotals(tradeOf(call), call.body)),
  'POST order-center/admin/financeManagePurchaseSeason/queryFinanceManagePurchaseSeason': () => ok(seasons()),
  'POST order-center/api/dopra/confirmSettlementToDopra': confirm,

  'POST order-center/api/vqFinanceManagePurchaseActivateCard/query': (call: Call) =>
    // Until the seller has agreed, it is the card of today.
    ofLoad((_, load) => [cardOpening(load, payeeCard(call, load.confirmedAt))])(call),
  'POST order-center/api/vqFinanceManagePurchaseWeight/query': ofLoad((_, load) => [weighing(load)]),
  'POST order-center/api/vqFinanceManagePurchaseTest/queryAll': ofLoad((trade, load) => [assay(trade, load)]),
  'POST order-center/api/vqFinanceManagePurchaseSettlement/query': ofLoad(firstSettlement),
  'POST order-center/api/vqFinanceManagePurchaseSecondSettlement/query': ofLoad(secondSettlement),
  'POST order-center/api/vqFinanceManagePurchasePayment/query': ofLoad(() => []),

  'POST order-center/api/mall/promotion-coupon/listGrainReturnCoupon': () => ok(campaigns()),
  'POST order-center/api/mall/promotion-coupon/currentUserList': listCoupons,
  'POST order-center/api/mall/promotion-coupon/currentUserExpireList': listExpiredCoupons,
  'POST order-center/api/mall/promotion-coupon/create': claimCoupon,
  'GET order-center/api/financeManagePurchaseMain/queryCouponUser': listCoupons,

  'GET order-center/api/grain/saleBook/bookStatusCount': (call) =>
    ok([{ numType: 'inTransit', num: tradeOf(call).returns.bookings.filter(({ status }) => status === '3').length }]),
  'POST order-center/admin/order/getTotal': (call) => {
    const trade = tradeOf(call)
    const orders = trade.contracts.filter((contract) => isInForce(contract) && isOrder(contract))
    return ok({
      signedArea: add(0, ...orders.map(plantedArea)),
      performanceYield: add(0, ...orders.map((order) => totalTonnes(contractLoads(trade, order)))),
    })
  },
  'POST bff-farmer/api/trade/order/getList/token': emptyPage,
  'POST order-center/api/grainBank/statistics/quantity': ok({ payableCost: 0, quantity: 0 }),
}) satisfies RouteTable
