// Price protection (Trovell) and income add-ons (Plumyr) for grain sales: quotes, purchases, contracts, and the subsidy for buyers.
import { path } from './common/request'
import { createClient } from './common/createClient'
import type { ContractFile, WeighedLoad } from './settlement'

const request = createClient({
  // prettier-ignore
  numbers: [
    'volumeLimit', 'strikePriceDown', 'strikePriceUp', 'deliveryPrice', 'countdownSeconds', 'deliveryQuotePrice',
    'quantity', 'basePrice', 'pricing', 'pricingMethod', 'settlementPrice', 'modificationCount', 'orderScoreDeduction',
    'maxQuantity', 'pureWeight', 'firstPurchaseFlag', 'action', 'currentStatus', 'contractPrice', 'remainScore',
    'canUseScore',
  ],
  lists: ['orderFuturesTrovellRecordSubscribeDetailDTOList', 'orderFuturesTrovellRecordBargainingDetailDTOList'],
})

/** Kind of option that determines a quote's price: put for the price protection of delivered grain, call for all other products. */
export type OptionPricingType = 'VANILLA_EURO_PUT' | 'VANILLA_EURO_CALL'

/** Limits for quotes with this futures contract and end date. Send all these fields back in the `QuoteRequest`. */
export interface QuoteConfig {
  configCode: string
  endDate: string
  underlyingCode: string
  volumeVersion: string
  /** Maximum tonnes per quote. */
  volumeLimit?: number
  /** Lowest and highest base price, yuan per tonne. */
  strikePriceDown: number
  strikePriceUp: number
  exchangeCode?: string
  exchangeName?: string
  bsDirection?: string
  optionPricingType?: OptionPricingType
}

/**
 * Products that can be quoted. `sendFixPriceRequest` expects the name, `queryFixPrice` the number. 1: price protection of delivered grain,
 * 2: income add-on, 3 and 4: the right to fix a futures price or a listed price a second time, 5: price protection of summer contracts.
 */
export const PRODUCT_NAME = { 1: 'Trovell', 2: 'Plumyr', 3: '期货二次点', 4: '挂牌二次点', 5: '夏季Trovell' } as const

export type ProductType = keyof typeof PRODUCT_NAME

export interface QuoteRequest extends Partial<QuoteConfig> {
  /** Price per tonne that the user wants to protect. */
  basePrice?: string | number
  /** Codes of the loads to protect. If no loads are selected, `inquiryQuantity` has the tonnes. */
  codeList?: string[]
  inquiryQuantity?: string | number
  contractNumber?: string
  renewal?: boolean
  optionProductType: (typeof PRODUCT_NAME)[ProductType]
}

export interface Quote {
  /** Yuan per tonne. */
  deliveryPrice: number
  countdownSeconds: number
  pricingTime: string
  /** What the buyer pays, in tenths of the full price: 9.5 means 95 %. */
  discountRate?: string | number
  /** Price of Plumyr, an add-on that pays when grain prices rise. Missing until the price is ready. */
  deliveryQuotePrice?: number
}

/** A quote that the user accepts: the fields of its `QuoteRequest` and of the `Quote`. */
export interface AcceptedQuote extends Partial<Quote> {
  deliveryId: string
  contractNumber: string
  basePrice: string | number
  endDate: string
  underlyingCode: string
  volumeVersion: string
}

/** A price protection or income add-on that was bought. Weights in tonnes, prices in yuan per tonne. */
export interface ProtectionRecord {
  id: string
  /** Application number of this purchase. */
  deliveryId?: string
  /** Number of the contract about the protection. `associatedContractNumber` is the grain contract that it protects. */
  contractNumber: string
  associatedContractNumber?: string
  /** 0 bought, 1 to be signed, 2 under review, 3 in force, 4 to be confirmed, 5 price being fixed, 6 done, 7 being revoked, 8 failed. */
  status: string | number
  /** "5": the price protection is for a summer contract. */
  settlementType?: string
  warehouseName?: string
  grainAttribute?: string
  quantity: number
  basePrice: number
  deliveryPrice?: number
  deadline: string
  pricing?: number
  pricingTime?: string
  /** How the price was fixed: 1 by the seller, 2 automatically. */
  pricingMethod?: number
  pricingNumber?: string
  settlementPrice?: number
  modificationCount?: number
  /** Yuan that the seller's subsidy paid towards the purchase. */
  orderScoreDeduction?: number
  applicationTime?: string
}

export interface ProtectionDetail extends ProtectionRecord {
  customerName?: string
  contractCode?: string
  /** File id of the contract. */
  contractLink?: string
  /** 1: bought together with a futures contract (`futuresContractId`), whose document covers both. */
  firstPurchaseFlag?: number
  futuresContractId?: string
  /** History of the purchase. `action`: 1 bought, 2 signed by the seller, 3 sealed by the company, 4 executed automatically. */
  orderFuturesTrovellRecordSubscribeDetailDTOList?: { operationTime: string; action: number; currentStatus: number }[]
  /** History of the pricing order. `action`: 1 ordered, 2 changed, 3 revoked, 4 executed automatically, 5 confirmed. */
  orderFuturesTrovellRecordBargainingDetailDTOList?: {
    operationTime: string
    action: number
    pricing?: number
    settlementPrice?: number
    currentStatus: number
    failReason?: string
  }[]
}

/** How much of the seller's subsidy a purchase may use. Amounts in yuan. */
export interface SubsidyOffer {
  id: string
  remainScore: number
  deliveryPrice: number
  canUseScore: number
}

// ---- futures contracts and end dates for quotes ----

export const getFuturesConfigs = (body: { underlyingCode: string; optionPricingType: OptionPricingType }) =>
  request.read<QuoteConfig[]>('order-center/api/order/futures/options/inquiry/queryConfigs', body)

export { getFuturesConfigs as getQuotationTimes }

export const getUnderlyingCodeListByGrainTypeName = (body: { grainTypeName: string; optionPricingType: OptionPricingType }) =>
  request.read<string[]>('order-center/api/order/futures/options/inquiry/queryUnderlyingCodeListByGrainTypeName', body)

export const queryUnderlyingCodeList = (body: object) =>
  request.read('order-center/api/order/futures/options/inquiry/queryUnderlyingCodeList', body)

/** Returns all futures codes. Codes with a lower-case c are for corn, the others for soy. */
export const getContractList = (body: { optionPricingType: OptionPricingType }) =>
  request.read<string[]>('task-center/api/option/getEffectiveIntervalConfigCode', body)

/** `data` is true while the futures exchange is open. */
export const checkTradeTime = () => request.read<boolean>('order-center/api/order/AgriculturalOrderTradeDate/checkTradeTime')

// ---- quotes ----

/** Requests a quote and returns its `deliveryId`. */
export const sendFixPriceRequest = (body: QuoteRequest) =>
  request.post<string>('order-center/api/order/futures/options/inquiry/sendFixPriceRequest', body)

/** Like `sendFixPriceRequest`, but for calculators: the quote can't be accepted. */
export const sendFixPriceRequestForTrial = (body: QuoteRequest) =>
  request.read<string>('order-center/api/order/futures/options/inquiry/sendFixPriceRequestForTrial', body)

/** Returns a requested quote. `data` is empty until the price is ready. */
export const queryFixPrice = (body: { deliveryId: string; productType: ProductType }) =>
  request.read<Quote | null>('order-center/api/order/futures/options/inquiry/queryFixPrice', body)

/** Buys price protection and returns its id. */
export const addInquiry = (body: AcceptedQuote & { codeList: string[] }) =>
  request.post<string>('order-center/api/order/futures/options/inquiry/add', body)

export const addInquiryForSummerFutures = (body: AcceptedQuote & { inquiryQuantity: string | number }) =>
  request.post<string>('order-center/api/order/futures/summerFutures/inquiry/add', body)

export const cancelInquiry = (body: { deliveryId: string; contractCode: string }) =>
  request.post('order-center/api/order/futures/options/inquiry/cancel', body)

// ---- price protections that the seller has bought ----

/** Returns the price protections for a contract. An empty `status` selects all. */
export const getOrderFuturesTrovellContract = (body: { contractNumber: string; status?: string | number | null }) =>
  request.read<ProtectionRecord[]>('order-center/api/order/futures/options/inquiry/getOrderFuturesTrovellContract', body)

/** Returns how many tonnes can still be protected: as a number, or as an object with the number in one of two fields. */
export const queryTrovellQuantityLimit = (contractId: string) =>
  request.read<{ maxQuantity?: number; quantity?: number } | number | null>(
    path`order-center/api/order/futures/options/inquiry/queryTrovellQuantityLimit/${contractId}`,
  )

/** Returns the loads whose price can be protected. */
export const getVehicle = (body: { contractNumber: string }) =>
  request.read<WeighedLoad[]>('order-center/api/order/futures/options/inquiry/getVehicle', body)

export const getDeliveryContract = (id: string) =>
  request.read<ContractFile | null>(path`order-center/api/order/futures/options/inquiry/viewContractPdf/${id}`)

/** Returns the URL where the user signs the contract of a price protection. */
export const deliveryContractSign = (id: string) => request.post<string>(path`order-center/api/order/futures/user/sign/${id}`)

export const transportDetail = (id: string) => request.read<ProtectionDetail>(path`order-center/api/order/futures/detail/${id}`)

export const getTrovellRecord = (id: string) =>
  request.read<{ applicationTime: string; contractNumber: string; id: string }[]>(
    path`order-center/api/order/futures/contractTrovellRecord/${id}`,
  )

/** Returns grain whose price can be fixed. `type` 1: with price protection, 2: a fixed quantity, 3: the seller enters the quantity. */
export const getSummerFuturesPricingList = (contractNumber: string) =>
  request.read<
    {
      type: string
      deliveryNo?: string
      contractNo: string
      quantity: number
      contractPrice?: number
      deliveryEndDate?: string
    }[]
  >(path`order-center/api/order/futures/summerFutures/getPricingList/${contractNumber}`)

// ---- the seller's subsidy ----

export const getOrderScore = () => request.read<{ remainScore?: number } | null>('order-center/api/order/score/getOrderScore')

/** `premium` is the price of protection per tonne; `quantity` is how many tonnes the subsidy can pay for. */
export const getOrderScorePromptForTrial = (premium: number) =>
  request.read<{ remainScore?: number; quantity?: number } | null>('order-center/api/order/score/getOrderScorePromptForTrial', { premium })

/** `data` is empty if no subsidy can be used for the purchase. */
export const judgeOrderScoreConfirm = (purchase: { id: string; type?: string | number }) =>
  request.read<SubsidyOffer | null>('order-center/api/order/score/judgeOrderScoreConfirm', purchase)

export const confirmOrderScore = (id: string) => request.post(path`order-center/api/order/score/confirmOrderScore/${id}`)

export const cancelOrderScore = (id: string) => request.post(path`order-center/api/order/score/cancelOrderScore/${id}`)
