// Grain sold, and what can still be delivered.
import { add } from '@/utils/decimal'
import { emptyPage, ok, paged, signedIn } from '../core'
import { grainTrades } from '../data/prices'
import type { Area, Call } from '../core'
import type { ReturnableGrain } from '@/api/saleBook'
import type { SaleNotice } from '@/api/sellInfo'
import { awaited, inJin } from '../sales/bookings'
import { campaigns, claim, expired, held } from '../sales/coupons'
import { assay, cardOpening, filtered, firstSettlement, record, seasons, secondSettlement, steps, totals, weighing } from '../sales/records'
import { isInForce, isOrder, loadsOf, pick, tonnes } from '../trade/find'
import { areaOf } from '../trade/market'
import { confirmAndPay } from '../trade/papers'
import { contractsOf, quotas } from '../trade/returns'
import type { Trade, TradeLoad } from '../trade/records'
import { tradeOf } from '../trade/trade'
import { lacksCard, payee } from '../bankCards'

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
    orderFarmerDTOS: awaited(trade).map(({ contract, free }) => ({
      id: contract.orderId,
      orderNo: contract.number,
      orderType: contract.kind === 4 ? 1 : 2,
      grainCategoryName: contract.grain,
      plotArea: areaOf(contract),
      settlementMethodCode: 1,
      ...(contract.covers.length > 0 && { incrementName: 'Plumyr' }),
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
    ...quotaRatioDTOS.map((quota) => ({ saleType: 1, returnName: quota.grainVarietyName, grainSurplus: inJin(quota.grainSurplus) })),
    ...orderFarmerDTOS.map((order) => ({
      saleType: 2,
      returnName: order.grainCategoryName,
      grainSurplus: inJin(order.grainRemaining),
      order: order.orderNo,
    })),
    ...contractsOf(trade, trade.idNumber)
      .filter(([kind]) => kind === 'loanProtocols')
      .map(([, { orderNo, undeliveredQuantity = 0 }]) => ({
        saleType: 3,
        returnName: '玉米',
        grainSurplus: inJin(Number(undeliveredQuantity)),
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
    pick(tradeOf(call), [String(call.body.code)]).flatMap((load) => rows(tradeOf(call), load))

const PAYMENT = 12

/** Who agrees here needs to sign nothing, and is paid soon after. */
function confirm(call: Call) {
  const codes = Object.values(call.body as Record<string, { code: string }>).map(({ code }) => code)
  const reply = lacksCard(call) ?? confirmAndPay(call, codes, PAYMENT)
  return reply.success ? ok(null, '结算已确认，粮款将打到您的银行卡') : reply
}

export default signedIn({
  'POST order-center/api/financeManagePurchaseMain/saleScroll': (call) => ok(notices(call)),
  'POST order-center/api/grain/saleBook/getFarmerGrainReturn': (call) => ok(returnable(call)),
  'POST order-center/api/financeManagePurchaseMain/query': (call) => {
    const trade = tradeOf(call)
    const { data } = paged(filtered(trade, call.body), call.body) as { data: { list: TradeLoad[]; total: number } }
    return ok({ ...data, list: data.list.map((load) => record(trade, load)), empty: !data.total })
  },
  'POST order-center/api/financeManagePurchaseMain/saleProcess': (call) => ok(ofLoad(steps)(call)),
  'POST order-center/api/financeManagePurchaseMain/goodsTypeName': (call) => ok(namesOf(call, 'grain')),
  'POST order-center/api/financeManagePurchaseMain/warehouseName': (call) => ok(namesOf(call, 'depot')),
  'POST order-center/api/financeManagePurchaseMain/queryTotal': (call) => ok(totals(tradeOf(call), call.body)),
  'POST order-center/admin/financeManagePurchaseSeason/queryFinanceManagePurchaseSeason': () => ok(seasons()),
  'POST order-center/api/dopra/confirmSettlementToDopra': confirm,

  'POST order-center/api/vqFinanceManagePurchaseActivateCard/query': (call: Call) =>
    // Until the seller has agreed, it is the card of today.
    ofLoad((_, load) => [cardOpening(load, payee(call, load.confirmedAt))])(call),
  'POST order-center/api/vqFinanceManagePurchaseWeight/query': ofLoad((_, load) => [weighing(load)]),
  'POST order-center/api/vqFinanceManagePurchaseTest/queryAll': ofLoad((trade, load) => [assay(trade, load)]),
  'POST order-center/api/vqFinanceManagePurchaseSettlement/query': ofLoad(firstSettlement),
  'POST order-center/api/vqFinanceManagePurchaseSecondSettlement/query': ofLoad(secondSettlement),
  'POST order-center/api/vqFinanceManagePurchasePayment/query': ofLoad(() => []),

  'POST order-center/api/mall/promotion-coupon/listGrainReturnCoupon': () => ok(campaigns()),
  'POST order-center/api/mall/promotion-coupon/currentUserList': held,
  'POST order-center/api/mall/promotion-coupon/currentUserExpireList': expired,
  'POST order-center/api/mall/promotion-coupon/create': claim,
  'GET order-center/api/financeManagePurchaseMain/queryCouponUser': held,

  'GET order-center/api/grain/saleBook/bookStatusCount': (call) =>
    ok([{ numType: 'inTransit', num: tradeOf(call).returns.bookings.filter(({ status }) => status === '3').length }]),
  'POST order-center/admin/order/getTotal': (call) => {
    const trade = tradeOf(call)
    const orders = trade.contracts.filter((contract) => isInForce(contract) && isOrder(contract))
    return ok({
      signedArea: add(0, ...orders.map(areaOf)),
      performanceYield: add(0, ...orders.map((order) => tonnes(loadsOf(trade, order)))),
    })
  },
  'POST bff-farmer/api/trade/order/getList/token': emptyPage,
  'POST order-center/api/grainBank/statistics/quantity': ok({ payableCost: 0, quantity: 0 }),
}) satisfies Area
