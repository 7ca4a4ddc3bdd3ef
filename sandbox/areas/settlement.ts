// Settlement of delivered grain: a seller who has a few loads of appointments to settle, and nothing else yet.
import { hasSold, signPaper } from '../contracts'
import { day, emptyList, emptyPage, emptyRecord, nothing, ok, signedIn } from '../core'
import type { Area, World } from '../core'
import type { AppointmentLoad, AppointmentLoads } from '@/api/settlement'

/** Loads that wait for the depot (0) and for the seller (2). */
const loads: AppointmentLoad[] = [
  { state: 2, licensePlateNumber: '黑L3K726', pureWeight: 30420, settlementUnitPrice: 0.912 },
  { state: 2, licensePlateNumber: '黑L90F35', pureWeight: 28960, settlementUnitPrice: 0.912 },
  { state: 0, licensePlateNumber: '黑A6T18B', pureWeight: 31280 },
].map((load, index) => ({
  ...load,
  id: String(index + 1),
  entryRegistrationNo: `RC2026${index + 1}`,
  productCategoriesName: '玉米',
  settlementDate: day(-index),
}))

const loadsOf = (world: World): AppointmentLoads => {
  const settlementList = hasSold(world) ? loads : []
  const count = (state: number) => settlementList.filter((load) => load.state === state).length
  return { unsettledCount: count(0), settledCount: 0, pendingConfirmCount: count(2), settlementList }
}

export default signedIn({
  'POST order-center/api/grain/personalSale/getGrainVarieties': emptyList,
  'POST order-center/api/grain/personalSale/getSettlementCount': emptyRecord,
  'POST order-center/api/grain/personalSale/todo': emptyRecord,
  'POST order-center/api/grain/personalSale/iWannaSettlement': ok({
    grainTotal: 0,
    carNum: 0,
    remainTime: 0,
    remainCarNum: [],
    storeLocation: [],
  }),
  'POST order-center/api/grain/personalSale/getSaleGrainDetail/:code': emptyRecord,
  'POST order-center/api/grain/personalSale/getNeedConfirmSettlementReceiptList': emptyList,
  'POST order-center/api/grain/personalSale/getSettlementInfo': ok({ storeLocation: [] }),
  'POST order-center/api/grain/personalSale/allSettlementReceipt': emptyList,
  'POST order-center/api/grain/personalSale/getSignUrl/:code': nothing,
  'POST order-center/api/grain/personalSale/pureWeightTotal': ok(0),
  'POST order-center/api/grain/personalSale/CheckPriceSettlement': nothing,

  'POST order-center/api/grain/personalPreSale/getPreSettlementList': emptyPage,
  'POST order-center/api/grain/personalPreSale/getPreSettlementDetail/:id': emptyRecord,
  'POST order-center/api/grain/personalPreSale/getPreSettlementPop/:contractNumber': ok({ list: [], yfkbl: 0 }),
  'POST order-center/api/grain/personalPreSale/preSettleEsginCheck/:ids': nothing,
  'POST order-center/api/grain/personalPreSale/saveSettlementReceipt': nothing,
  'POST order-center/api/grain/personalPreSale/preSettleEsgin': nothing,

  'POST order-center/api/orderBilling/settlementMethod/regularSettlement': nothing,
  'POST order-center/api/orderBilling/settlementMethod/checkPricing': nothing,
  'POST order-center/api/orderBilling/settlementMethod/quotedPriceBargainingSettlement': nothing,
  'POST order-center/api/orderBilling/settlementMethod/futures': emptyRecord,
  'POST order-center/api/orderBilling/settlementMethod/queryDeliveryDeadline': nothing,
  'POST order-center/api/orderBilling/settlementMethod/queryGrainReturnLimit': ok({ limitMin: 0, limitMax: 0 }),
  'POST order-center/api/autumnOrder/getAutumnOrder': nothing,
  'POST order-center/api/basisDiffConfig/queryBasisDiff': emptyList,

  'POST order-center/api/orderBilling/queryQuotedPrice': nothing,
  'POST order-center/api/orderBilling/quotedPriceBargainingLockPrice': nothing,
  'POST order-center/api/orderBilling/queryStandardQuotedPrice': emptyRecord,
  'POST order-center/api/orderBilling/secondaryBargainingLockPrice': nothing,
  'POST order-center/api/orderBilling/confirmSettlement': nothing,
  'POST order-center/api/orderBilling/confirmSign': nothing,
  'GET order-center/api/orderUser/contractSignUrl': nothing,
  'GET order-center/api/orderUser/getContractSignUrlBySignFlowId': ({ world, query }) =>
    ok(signPaper(world, query.SignFlowId)),

  'POST order-center/api/grain/control/settlement/list': ({ world }) => ok({ data: JSON.stringify(loadsOf(world)) }),
  'GET order-center/api/grain/control/detail/querySettleInfo': ok({ data: {} }),
  'POST order-center/api/grain/control/sendSettleInfo': nothing,
} satisfies Area)
