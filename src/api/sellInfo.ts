// The seller's record of grain sold: loads with their assay, settlement and payment, coupons, and the year's summary.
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

/** One load that a depot has bought. */
export interface SaleRecord {
  id?: string
  code: string
  /** "10001036" an order sale, "10001031" a sale with a loan, any other an ordinary sale. */
  purchasetypecode: string
  salePersonnelCph: string
  salePersonnelSfzh: string
  /** When the empty truck was weighed. */
  datePjrq?: string
  goodsname: string
  /** D or Z soybean, S rice, Y corn. */
  goodsType: string
  qsCode1Value?: string
  /** Kilograms. */
  weightJz: number
  /** Yuan per kilogram, from the assay and from pricing. */
  moneyJzdjje?: number
  moneyJzprice?: number
  /** 1: the price from pricing holds. */
  checkState?: number
  /** Yuan; 0 while the depot is working it out. */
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
  /** Offered when the seller applies for pricing. */
  settlementPrice?: number
  /** 3: paid. */
  statusFlag?: number
  settlementtypeDate?: string
  settlementtypePaymentDate?: string
  dateFkrq?: string
}

export interface SaleFilter {
  /** 1 selling, 2 to settle, 3 being settled, 4 done. */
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
  /** Yuan more than at the price of the day of return. */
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

/** What may still be returned, in jin. */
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

/** The varieties and the depots of the seller's sales, by name. */
export const getGoodsTypes = () => request.read<string[]>('order-center/api/financeManagePurchaseMain/goodsTypeName')
export const getWarehouseNames = () => request.read<string[]>('order-center/api/financeManagePurchaseMain/warehouseName')

export const getSeasonsBySellInfo = () =>
  request.read<SaleSeason[]>('order-center/admin/financeManagePurchaseSeason/queryFinanceManagePurchaseSeason')

export const getGrainInfoList = (query: { seasonId?: string | null; grainType?: string; contractcode?: string }) =>
  request.read<SaleTotals>('order-center/api/financeManagePurchaseMain/queryTotal', query)

/** Judged by `success`; `message` is for the user in either case. */
export const confirmSettlementToDopra = (settlements: SettlementConfirmation[]) =>
  request.post('order-center/api/dopra/confirmSettlementToDopra', settlements)

// ---- one load in detail ----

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

/** Weights in kilograms: gross, tare, net, deducted. */
export interface Weighing {
  weightMz: number
  dateMjrq: string
  weightPz: number
  datePjrq: string
  weightJz: number
  weightCzkz?: number
}

/** Up to 20 quality items: item 3 is in qsCode3Name, qsCode3Value, qsCode3MoneyKjje (deducted), qsCode3MoneyZjje (added). */
export type Assay = { goods?: string; gradecode?: string } & {
  [Field in `qsCode${number}${'Name' | 'Value' | 'MoneyKjje' | 'MoneyZjje' | 'WeightKzsl'}`]?: string | number
}

export interface FirstSettlement {
  moneyJzdjje?: number
  moneyDryje?: number
  moneyByproductje?: number
  moneyUnload?: number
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
  moneyYfkje?: number
  moneyInterest?: number
  moneyUnload?: number
  moneySfkje: number
}

/** These queries answer with the bare list of records, as a rule one. A refusal says that there is none. */
async function recordsOf<T>(address: string, sale: { code: string }): Promise<T[]> {
  const reply: unknown = await request.read(address, sale)
  return Array.isArray(reply) ? reply : listOrEmpty(reply as Reply<T[]>)
}

export const getOpenCardInfo = (sale: { code: string }) =>
  recordsOf<CardOpening>('order-center/api/vqFinanceManagePurchaseActivateCard/query', sale)

export const getCheckWeight = (sale: { code: string }) => recordsOf<Weighing>('order-center/api/vqFinanceManagePurchaseWeight/query', sale)

export const getAssayInfo = (sale: { code: string }) => recordsOf<Assay>('order-center/api/vqFinanceManagePurchaseTest/queryAll', sale)

export const getSettleFirst = (sale: { code: string }) =>
  recordsOf<FirstSettlement>('order-center/api/vqFinanceManagePurchaseSettlement/query', sale)
export { getSettleFirst as getSettlement }

export const getSettleSecond = (sale: { code: string }) =>
  recordsOf<SecondSettlement>('order-center/api/vqFinanceManagePurchaseSecondSettlement/query', sale)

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

/** A voucher for farm inputs. Amounts in fen. */
export interface Coupon {
  /** The load that it was issued for. */
  code: string
  campaignName: string
  discount: number
  /** What has to be spent at least. */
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

/** All that hold, or with `enable` those that aren't used yet (0), or are (1). */
export const queryCouponList = (query?: { enable: 0 | 1 }) =>
  request.read<Coupon[]>('order-center/api/mall/promotion-coupon/currentUserList', query)

export const particActive = (claim: CouponClaim) => request.post('order-center/api/mall/promotion-coupon/create', claim)

/** A list that isn't empty: the seller has coupons. */
export const existCoupon = () => request.get<unknown[]>('order-center/api/financeManagePurchaseMain/queryCouponUser')

export const getCoupon = (query: object) => request.read<Coupon[]>('order-center/api/mall/promotion-coupon/currentUserExpireList', query)
export { getCoupon as getCouponCantUse }

// ---- summary ----

export const getFarmOrderUnit = () => request.read<{ signedArea?: number; performanceYield?: number }>('order-center/admin/order/getTotal')

/** `orderStatus` 20 waits for the buyer. */
export const getShopOrderUnit = (query: PageRequest) =>
  request.read<PagedList<{ orderStatus: number }>>('bff-farmer/api/trade/order/getList/token', query)

export const getBankUnit = () => request.read<{ payableCost?: number; quantity?: number }>('order-center/api/grainBank/statistics/quantity')

// ---- offered by the backend as well; no page asks for them yet ----

export const getPaymentInfo = (query: object) => request.read('order-center/api/vqFinanceManagePurchasePayment/query', query)
