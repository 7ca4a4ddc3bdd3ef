// Price protection and income add-ons: quotes, purchases, contracts, trading hours, and the subsidy on their price.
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

/** Put options price the protection of delivered grain, call options everything else. */
export type OptionPricingType = 'VANILLA_EURO_PUT' | 'VANILLA_EURO_CALL'

/** Limits of a quote for one futures contract and end date. A quote request contains all its fields. */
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
 * Product codes of quotes. `sendFixPriceRequest` expects the name, `queryFixPrice` the number. 1 protection of delivered grain,
 * 2 income add-on, 3 second pricing by futures price, 4 second pricing by listed price, 5 protection of summer contracts.
 */
export const PRODUCT_NAME = { 1: 'Trovell', 2: 'Plumyr', 3: '期货二次点', 4: '挂牌二次点', 5: '夏季Trovell' } as const

export type ProductType = keyof typeof PRODUCT_NAME

export interface QuoteRequest extends Partial<QuoteConfig> {
  /** As entered by the user. */
  basePrice?: string | number
  /** Codes of the loads to protect; otherwise `inquiryQuantity` has the tonnes. */
  codeList?: string[]
  inquiryQuantity?: string | number
  contractNumber?: string
  renewal?: boolean
  optionProductType: (typeof PRODUCT_NAME)[ProductType]
}

export interface Quote {
  /** Yuan per tonne. */
  deliveryPrice: number
  /** Seconds until the quote expires. */
  countdownSeconds: number
  pricingTime: string
  /** Discount in tenths of the full price: 9.5 means 95 %. */
  discountRate?: string | number
  /** Missing until the price of an income add-on is ready. */
  deliveryQuotePrice?: number
}

/** An accepted quote: the fields of the request, overwritten by those of the quote. */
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
  /** Its application number. */
  deliveryId?: string
  /** Number of its own contract; `associatedContractNumber` is the protected contract. */
  contractNumber: string
  associatedContractNumber?: string
  /** 0 bought, 1 to be signed, 2 under review, 3 in force, 4 to be confirmed, 5 price being fixed, 6 done, 7 being revoked, 8 failed. */
  status: string | number
  /** "5": protects a summer contract. */
  settlementType?: string
  warehouseName?: string
  grainAttribute?: string
  quantity: number
  basePrice: number
  deliveryPrice?: number
  deadline: string
  pricing?: number
  pricingTime?: string
  /** 1 manual, 2 automatic. */
  pricingMethod?: number
  pricingNumber?: string
  settlementPrice?: number
  modificationCount?: number
  /** The subsidy used, yuan. */
  orderScoreDeduction?: number
  applicationTime?: string
}

export interface ProtectionDetail extends ProtectionRecord {
  customerName?: string
  contractCode?: string
  /** File id of the contract. */
  contractLink?: string
  /** 1: the document belongs to the futures contract, `futuresContractId`. */
  firstPurchaseFlag?: number
  futuresContractId?: string
  /** Actions: 1 bought, 2 signed, 3 sealed, 4 by the system. */
  orderFuturesTrovellRecordSubscribeDetailDTOList?: { operationTime: string; action: number; currentStatus: number }[]
  /** Actions: 1 ordered, 2 changed, 3 revoked, 4 by the system, 5 confirmed. */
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

/** All futures codes. Codes with a lower-case c are for corn, the others for soy. */
export const getContractList = (body: { optionPricingType: OptionPricingType }) =>
  request.read<string[]>('task-center/api/option/getEffectiveIntervalConfigCode', body)

/** True while futures are traded. */
export const checkTradeTime = () => request.read<boolean>('order-center/api/order/AgriculturalOrderTradeDate/checkTradeTime')

// ---- quotes ----

/** Requests a quote and returns its `deliveryId`. */
export const sendFixPriceRequest = (body: QuoteRequest) =>
  request.post<string>('order-center/api/order/futures/options/inquiry/sendFixPriceRequest', body)

/** Like `sendFixPriceRequest`, but for calculators: the quote can't be accepted. */
export const sendFixPriceRequestForTrial = (body: QuoteRequest) =>
  request.read<string>('order-center/api/order/futures/options/inquiry/sendFixPriceRequestForTrial', body)

/** `data` is empty until the price is ready. */
export const queryFixPrice = (body: { deliveryId: string; productType: ProductType }) =>
  request.read<Quote | null>('order-center/api/order/futures/options/inquiry/queryFixPrice', body)

/** Buys price protection and returns its id. */
export const addInquiry = (body: AcceptedQuote & { codeList: string[] }) =>
  request.post<string>('order-center/api/order/futures/options/inquiry/add', body)

export const addInquiryForSummerFutures = (body: AcceptedQuote & { inquiryQuantity: string | number }) =>
  request.post<string>('order-center/api/order/futures/summerFutures/inquiry/add', body)

export const cancelInquiry = (body: { deliveryId: string; contractCode: string }) =>
  request.post('order-center/api/order/futures/options/inquiry/cancel', body)

// ---- purchases ----

/** An empty `status` selects all. */
export const getOrderFuturesTrovellContract = (body: { contractNumber: string; status?: string | number | null }) =>
  request.read<ProtectionRecord[]>('order-center/api/order/futures/options/inquiry/getOrderFuturesTrovellContract', body)

/** Tonnes that can still be protected: a number, or an object with the number in one of two fields. */
export const queryTrovellQuantityLimit = (contractId: string) =>
  request.read<{ maxQuantity?: number; quantity?: number } | number | null>(
    path`order-center/api/order/futures/options/inquiry/queryTrovellQuantityLimit/${contractId}`,
  )

/** Loads that can be protected. */
export const getVehicle = (body: { contractNumber: string }) =>
  request.read<WeighedLoad[]>('order-center/api/order/futures/options/inquiry/getVehicle', body)

export const getDeliveryContract = (id: string) =>
  request.read<ContractFile | null>(path`order-center/api/order/futures/options/inquiry/viewContractPdf/${id}`)

/** Returns the URL where the user signs. */
export const deliveryContractSign = (id: string) => request.post<string>(path`order-center/api/order/futures/user/sign/${id}`)

export const transportDetail = (id: string) => request.read<ProtectionDetail>(path`order-center/api/order/futures/detail/${id}`)

export const getTrovellRecord = (id: string) =>
  request.read<{ applicationTime: string; contractNumber: string; id: string }[]>(
    path`order-center/api/order/futures/contractTrovellRecord/${id}`,
  )

/** Quantities of a summer contract whose price can be fixed. `type` 1: protected, 2: fixed quantity, 3: entered by the seller. */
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

/** `quantity`: tonnes for which the subsidy pays the whole premium. */
export const getOrderScorePromptForTrial = (premium: number) =>
  request.read<{ remainScore?: number; quantity?: number } | null>('order-center/api/order/score/getOrderScorePromptForTrial', { premium })

/** `data` is empty if no subsidy can be used for the purchase. */
export const judgeOrderScoreConfirm = (purchase: { id: string; type?: string | number }) =>
  request.read<SubsidyOffer | null>('order-center/api/order/score/judgeOrderScoreConfirm', purchase)

export const confirmOrderScore = (id: string) => request.post(path`order-center/api/order/score/confirmOrderScore/${id}`)

export const cancelOrderScore = (id: string) => request.post(path`order-center/api/order/score/cancelOrderScore/${id}`)
