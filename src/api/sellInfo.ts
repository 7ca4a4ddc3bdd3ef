// Grain that the seller has sold: loads with their quality test, settlement and payment, coupons, and the year's summary.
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

/** A load that a depot has bought. Many field names are Pinyin initials of the backend. */
export interface SaleRecord {
  id?: string
  code: string
  /** "10001036" an order sale, "10001031" a sale with a loan, any other an ordinary sale. */
  purchasetypecode: string
  /** Number plate. */
  salePersonnelCph: string
  /** The seller's identity-card number. */
  salePersonnelSfzh: string
  /** When the empty truck was weighed. */
  datePjrq?: string
  goodsname: string
  /** D or Z soybean, S rice, Y corn. */
  goodsType: string
  qsCode1Value?: string
  /** Net weight, kilograms. */
  weightJz: number
  /** Yuan per kilogram from the quality test; `moneyJzprice` is the price from pricing. */
  moneyJzdjje?: number
  moneyJzprice?: number
  /** 1: the price from pricing (`moneyJzprice`) applies. */
  checkState?: number
  /** Amount paid, yuan; 0 until the depot has calculated it. */
  moneySfkje: number
  warehousePhone?: string
  /** Set when the load is settled in two stages. */
  settlementtype?: string
  settlementDocstate?: number
  settlementFlag?: boolean
  checkPersonnel?: string
  secondSettlementDocstate?: number
  secondSettlementFlag?: boolean
  secondCode?: string
  /** Price offered when the seller applies for pricing. */
  settlementPrice?: number
  /** 3: paid. */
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
  /** Extra income compared with the price of the delivery day, yuan. */
  income?: number | string
  settlementType?: string
}

export interface SaleSeason {
  seasonId: string
  seasonName: string
  /** 2: the current one. */
  seasonFlag: number
}

export interface SaleTotals {
  totalSettlement: number
  totalPayment: number
  totalWeight: number
  batchCode?: string
}

/** Grain that the seller may still deliver, in jin (500 g). */
export interface SaleNotice {
  /** 1 ordinary sale, 2 order, 3 loan. */
  saleType: number
  returnName: string
  grainSurplus: number
  order?: string
}

export interface SettlementConfirmation {
  code: string
  /** "1" the first, "2" the second settlement. */
  settlementNum: string | null
  settlementCode: string | null
  identityCardNo: string
  grainCollectionTime: string
  settlementType: '0' | '1'
}

export const getScrollList = () => request.read<SaleNotice[]>('/order-center/api/financeManagePurchaseMain/saleScroll')

export const quertSaleList = (query: SaleFilter & PageRequest) =>
  request.read<PagedList<SaleRecord> & { empty: boolean }>('order-center/api/financeManagePurchaseMain/query', query)
export { quertSaleList as getGrainInfo }

export const getSaleStep = (sale: { code: string }) =>
  request.read<SaleStep[]>('order-center/api/financeManagePurchaseMain/saleProcess', sale)

/** Names of the varieties that the seller has sold. */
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

/** 开卡: registration of the truck at the depot, where the delivery starts. */
export interface CardOpening {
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

/** Quality test with up to 20 items. Item 3 is in qsCode3Name, qsCode3Value, qsCode3MoneyKjje (price deduction), qsCode3MoneyZjje (price increase). */
export type Assay = { goods?: string; gradecode?: string } & {
  [Field in `qsCode${number}${'Name' | 'Value' | 'MoneyKjje' | 'MoneyZjje' | 'WeightKzsl'}`]?: string | number
}

/** Amounts in yuan. */
export interface FirstSettlement {
  /** Price per kilogram of net weight. */
  moneyJzdjje?: number
  /** Deducted drying fee. */
  moneyDryje?: number
  /** Amount for by-products. */
  moneyByproductje?: number
  /** Deducted unloading fee. */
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
  /** 1 policy price, 2 manual price, 3 floor price. */
  pricesource: number
  /** Amount payable after pricing, yuan. */
  moneyYfkje?: number
  moneyInterest?: number
  moneyUnload?: number
  moneySfkje: number
}

/** These endpoints return a plain array, usually with one record. A refusal means that there is no record. */
async function fetchRecords<T>(address: string, sale: { code: string }): Promise<T[]> {
  const reply: unknown = await request.read(address, sale)
  return Array.isArray(reply) ? reply : listOrEmpty(reply as Reply<T[]>)
}

export const getOpenCardInfo = (sale: { code: string }) =>
  fetchRecords<CardOpening>('order-center/api/vqFinanceManagePurchaseActivateCard/query', sale)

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

/** A voucher for farm inputs. Amounts in fen (0.01 yuan). */
export interface Coupon {
  /** The load that it was issued for. */
  code: string
  campaignName: string
  discount: number
  /** Minimum purchase. */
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
  /** Fen. */
  discount: number
  descri: string
  promotionTargetType?: string | number
  startDate: string
  endDate: string
  featIdList: { itemId?: string }[]
}

export const queryActiveList = () => request.read<CouponCampaign[]>('order-center/api/mall/promotion-coupon/listGrainReturnCoupon')

/** Valid coupons; `enable` 0 selects unused coupons, 1 used ones. */
export const queryCouponList = (query?: { enable: 0 | 1 }) =>
  request.read<Coupon[]>('order-center/api/mall/promotion-coupon/currentUserList', query)

export const particActive = (claim: CouponClaim) => request.post('order-center/api/mall/promotion-coupon/create', claim)

/** The seller has coupons if the list isn't empty. */
export const existCoupon = () => request.get<unknown[]>('order-center/api/financeManagePurchaseMain/queryCouponUser')

export const getCoupon = (query: object) => request.read<Coupon[]>('order-center/api/mall/promotion-coupon/currentUserExpireList', query)
export { getCoupon as getCouponCantUse }

// ---- summary ----

export const getFarmOrderUnit = () => request.read<{ signedArea?: number; performanceYield?: number }>('order-center/admin/order/getTotal')

/** `orderStatus` 20: the buyer has to act. */
export const getShopOrderUnit = (query: PageRequest) =>
  request.read<PagedList<{ orderStatus: number }>>('bff-farmer/api/trade/order/getList/token', query)

export const getBankUnit = () => request.read<{ payableCost?: number; quantity?: number }>('order-center/api/grainBank/statistics/quantity')

// ---- endpoints that no page uses yet ----

export const getPaymentInfo = (query: object) => request.read('order-center/api/vqFinanceManagePurchasePayment/query', query)
