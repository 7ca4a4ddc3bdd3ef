// Grain that the seller has sold: loads with their quality test, settlement and payment. Also coupons, and totals for the user's page.
import { listOrEmpty } from '@/utils/replies'
import { createClient } from './common/createClient'
import type { Reply } from './common/request'
import type { PagedList, PageRequest } from './common/page'

const request = createClient({
  // prettier-ignore
  numbers: [
    'saleType', 'grainSurplus', 'weightJz', 'moneyJzdjje', 'moneyJzprice', 'checkState', 'moneySfkje',
    'settlementDocstate', 'secondSettlementDocstate', 'settlementPrice', 'statusFlag', 'total', 'seasonFlag',
    'totalSettlement', 'totalPayment', 'totalWeight', 'weightMz', 'weightPz', 'weightCzkz', 'moneyDryje',
    'moneyByproductje', 'moneyUnload', 'prepaymentrate', 'prepaymentamount', 'estimateinterestrate', 'estimateinterest',
    'pricesource', 'moneyYfkje', 'moneyInterest', 'grainreduce', 'man', 'discount', 'fullDecrement', 'signedArea',
    'performanceYield', 'orderStatus', 'payableCost', 'quantity',
  ],
  flags: ['settlementFlag', 'secondSettlementFlag', 'empty', 'achieve'],
  lists: ['list', 'details'],
})

export { getFarmerGrainReturn } from './saleBook'
export { getTransUnit } from './user'

// ---- loads sold ----

/** A load that a depot has bought. Many field names are Pinyin initials: `datePjrq` is the date (rq) of weighing the empty truck (pj). */
export interface SaleRecord {
  id?: string
  code: string
  /** Kind of sale. "10001036": grain delivered for an order; "10001031": a sale with a loan; any other: an ordinary sale. */
  purchasetypecode: string
  /** Number plate. */
  salePersonnelCph: string
  /** The seller's identity-card number. */
  salePersonnelSfzh: string
  datePjrq?: string
  goodsname: string
  /** "D" or "Z": soybeans; "S": rice; "Y": corn. */
  goodsType: string
  qsCode1Value?: string
  /** Net weight, kilograms. */
  weightJz: number
  /** Yuan per kilogram according to the quality test. `moneyJzprice` is the price that was fixed later. */
  moneyJzdjje?: number
  moneyJzprice?: number
  /** 1: the price that was fixed later (`moneyJzprice`) applies. */
  checkState?: number
  /** Amount paid, yuan; 0 until the depot has calculated it. */
  moneySfkje: number
  warehousePhone?: string
  /** Not empty if the seller gets an advance payment first, and the rest after the price is fixed. */
  settlementtype?: string
  settlementDocstate?: number
  settlementFlag?: boolean
  checkPersonnel?: string
  secondSettlementDocstate?: number
  secondSettlementFlag?: boolean
  secondCode?: string
  /** Price that the seller gets if they request to fix it now. */
  settlementPrice?: number
  /** 3: the depot has paid for the load. */
  statusFlag?: number
  settlementtypeDate?: string
  settlementtypePaymentDate?: string
  /** Payment date. */
  dateFkrq?: string
}

export interface SaleFilter {
  /** 1 being sold, 2 to be settled, 3 being settled, 4 done. */
  saleType?: number
  seasonId?: string
  grainType?: string
  salePersonnelCph?: string
  goodstypename?: string
  companypurchaseplacename?: string
  saleStartDate?: string
  saleEndDate?: string
  code?: string
}

export interface SaleStep {
  key: 'card' | 'weight' | 'test' | 'settlement' | 'payment' | 'secondSettlement' | 'secondPayment'
  achieve: boolean
  date?: string
  /** Yuan that the seller earned by fixing the price later than on the delivery day. */
  income?: number | string
  settlementType?: string
}

export interface SaleSeason {
  seasonId: string
  seasonName: string
  /** 2: the current season. */
  seasonFlag: number
}

export interface SaleTotals {
  totalSettlement: number
  totalPayment: number
  totalWeight: number
  batchCode?: string
}

/** How much grain the seller may still deliver, in jin (500 g). */
export interface DeliveryQuota {
  /** What the grain belongs to: 1 no contract, 2 a sale order, 3 a loan. */
  saleType: number
  returnName: string
  grainSurplus: number
  order?: string
}

export interface SettlementConfirmation {
  code: string
  /** "1": the first settlement of the load; "2": the second one. */
  settlementNum: string | null
  settlementCode: string | null
  identityCardNo: string
  grainCollectionTime: string
  settlementType: '0' | '1'
}

export const getScrollList = () => request.read<DeliveryQuota[]>('/order-center/api/financeManagePurchaseMain/saleScroll')

export const quertSaleList = (query: SaleFilter & PageRequest) =>
  request.read<PagedList<SaleRecord> & { empty: boolean }>('order-center/api/financeManagePurchaseMain/query', query)
export { quertSaleList as getGrainInfo }

export const getSaleStep = (sale: { code: string }) =>
  request.read<SaleStep[]>('order-center/api/financeManagePurchaseMain/saleProcess', sale)

/** Returns the names of the grain varieties that the seller has sold. */
export const getGoodsTypes = () => request.read<string[]>('order-center/api/financeManagePurchaseMain/goodsTypeName')
export const getWarehouseNames = () => request.read<string[]>('order-center/api/financeManagePurchaseMain/warehouseName')

export const getSeasonsBySellInfo = () =>
  request.read<SaleSeason[]>('order-center/admin/financeManagePurchaseSeason/queryFinanceManagePurchaseSeason')

export const getGrainInfoList = (query: { seasonId?: string | null; grainType?: string; contractcode?: string }) =>
  request.read<SaleTotals>('order-center/api/financeManagePurchaseMain/queryTotal', query)

/** `success`, not `code`, says whether the request succeeded. Show `message` in both cases. */
export const confirmSettlementToDopra = (settlements: SettlementConfirmation[]) =>
  request.post('order-center/api/dopra/confirmSettlementToDopra', settlements)

// ---- one load in detail ----

/** Registration of the truck at the depot (开卡), the first step of a delivery. */
export interface TruckRegistration {
  companypurchaseplacename?: string
  salePersonnelCph?: string
  departmentname?: string
  batchname?: string
  goodstypename?: string
  salePersonnelYhkh?: string
  salePersonnelYhkhOpenbank?: string
  salePersonnelYhkhUser?: string
}

/** Weights in kilograms: `weightMz` gross, `weightPz` tare (empty truck), `weightJz` net, `weightCzkz` deducted. */
export interface Weighing {
  weightMz: number
  dateMjrq: string
  weightPz: number
  datePjrq: string
  weightJz: number
  weightCzkz?: number
}

/** Quality test with up to 20 results, such as `qsCode3Value`. `MoneyKjje` is a deduction from the price, `MoneyZjje` an increase. */
export type Assay = { goods?: string; gradecode?: string } & {
  [Field in `qsCode${number}${'Name' | 'Value' | 'MoneyKjje' | 'MoneyZjje' | 'WeightKzsl'}`]?: string | number
}

/** First or only settlement of a load. Amounts in yuan. */
export interface FirstSettlement {
  /** Price per kilogram of net weight. */
  moneyJzdjje?: number
  /** Fee for drying, which is deducted. */
  moneyDryje?: number
  /** Amount that the seller gets for by-products. */
  moneyByproductje?: number
  /** Fee for unloading, which is deducted. */
  moneyUnload?: number
  /** Amount paid. */
  moneySfkje: number
  prepaymentrate?: number
  prepaymentamount?: number
  estimateinterestrate?: number
  estimateinterest?: number
}

export interface SecondSettlement {
  moneyJzprice: number
  /** Where the price comes from: 1 price policy, 2 entered by staff, 3 guaranteed minimum. */
  pricesource: number
  /** Yuan that the depot owes after the price was fixed. */
  moneyYfkje?: number
  moneyInterest?: number
  moneyUnload?: number
  moneySfkje: number
}

/** Fetches the records of a sale, usually one. If there is none, the backend refuses, and the list is empty. */
async function fetchRecords<T>(endpoint: string, sale: { code: string }): Promise<T[]> {
  const reply: unknown = await request.read(endpoint, sale)
  return Array.isArray(reply) ? reply : listOrEmpty(reply as Reply<T[]>)
}

export const getOpenCardInfo = (sale: { code: string }) =>
  fetchRecords<TruckRegistration>('order-center/api/vqFinanceManagePurchaseActivateCard/query', sale)

export const getCheckWeight = (sale: { code: string }) =>
  fetchRecords<Weighing>('order-center/api/vqFinanceManagePurchaseWeight/query', sale)

export const getAssayInfo = (sale: { code: string }) => fetchRecords<Assay>('order-center/api/vqFinanceManagePurchaseTest/queryAll', sale)

export const getSettleFirst = (sale: { code: string }) =>
  fetchRecords<FirstSettlement>('order-center/api/vqFinanceManagePurchaseSettlement/query', sale)
export { getSettleFirst as getSettlement }

export const getSettleSecond = (sale: { code: string }) =>
  fetchRecords<SecondSettlement>('order-center/api/vqFinanceManagePurchaseSecondSettlement/query', sale)

// ---- coupons ----

export interface CouponCampaign {
  id: string
  name: string
  startTime: string
  endTime: string
  conditionRule: { grainreduce: number }
  discountRule: { man: number }
  descri?: string
  promTargetType?: string | number
  details: { itemId?: string }[]
}

/** A coupon for farm inputs. Amounts in fen (0.01 yuan). */
export interface Coupon {
  /** Code of the load for which the seller got the coupon. */
  code: string
  campaignName: string
  discount: number
  /** Minimum purchase for which the coupon is valid. */
  fullDecrement?: number
  startDate: string
  endDate: string
}

export interface CouponClaim {
  campaignId: string
  campaignName: string
  code: string
  coupon: number
  fullDecrement: number
  /** In fen (0.01 yuan). */
  discount: number
  descri: string
  promotionTargetType?: string | number
  startDate: string
  endDate: string
  featIdList: { itemId?: string }[]
}

export const queryActiveList = () => request.read<CouponCampaign[]>('order-center/api/mall/promotion-coupon/listGrainReturnCoupon')

/** Returns coupons that haven't expired. `enable` 0 selects unused coupons, 1 used ones. */
export const queryCouponList = (query?: { enable: 0 | 1 }) =>
  request.read<Coupon[]>('order-center/api/mall/promotion-coupon/currentUserList', query)

export const particActive = (claim: CouponClaim) => request.post('order-center/api/mall/promotion-coupon/create', claim)

/** Checks whether the seller has coupons: if not, `data` is empty. */
export const existCoupon = () => request.get<unknown[]>('order-center/api/financeManagePurchaseMain/queryCouponUser')

/** Returns expired coupons. */
export const getCoupon = (query: object) => request.read<Coupon[]>('order-center/api/mall/promotion-coupon/currentUserExpireList', query)
export { getCoupon as getCouponCantUse }

// ---- totals of the user's orders, purchases and grain ----

export const getFarmOrderUnit = () => request.read<{ signedArea?: number; performanceYield?: number }>('order-center/admin/order/getTotal')

/** Returns the user's orders in the mall. `orderStatus` 20: the user has to do something. */
export const getShopOrderUnit = (query: PageRequest) =>
  request.read<PagedList<{ orderStatus: number }>>('bff-farmer/api/trade/order/getList/token', query)

export const getBankUnit = () => request.read<{ payableCost?: number; quantity?: number }>('order-center/api/grainBank/statistics/quantity')

// ---- endpoints that no page uses yet ----

export const getPaymentInfo = (query: object) => request.read('order-center/api/vqFinanceManagePurchasePayment/query', query)
