// Price protection and income add-ons: their quotes, records and contracts, trading time, and the subsidy on their price.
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

/** Puts price the protection of delivered grain, calls all else. */
export type OptionPricingType = 'VANILLA_EURO_PUT' | 'VANILLA_EURO_CALL'

/** What can be quoted on a futures contract until one end date. Its fields travel whole with a quote request. */
export interface QuoteConfig {
  configCode: string
  endDate: string
  underlyingCode: string
  volumeVersion: string
  /** The most tonnes of one quote. */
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
 * How a quote names its product, as text in the request and as a number in the question for its price:
 * protection of delivered grain, income add-on, futures and listed second pricing, protection of summer contracts.
 */
export const PRODUCT_NAME = { 1: 'Trovell', 2: 'Plumyr', 3: '期货二次点', 4: '挂牌二次点', 5: '夏季Trovell' } as const

export type ProductType = keyof typeof PRODUCT_NAME

export interface QuoteRequest extends Partial<QuoteConfig> {
  /** As typed. */
  basePrice?: string | number
  /** The loads to cover, or `inquiryQuantity` tonnes. */
  codeList?: string[]
  inquiryQuantity?: string | number
  contractNumber?: string
  renewal?: boolean
  optionProductType: (typeof PRODUCT_NAME)[ProductType]
}

export interface Quote {
  /** Yuan per tonne. */
  deliveryPrice: number
  /** How long it may be accepted. */
  countdownSeconds: number
  pricingTime: string
  /** Tenths of the full price, such as 9.5. */
  discountRate?: string | number
  /** Set once the price of an income add-on is ready. */
  deliveryQuotePrice?: number
}

/** The request's own fields, and over them those of the quote. */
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
  /** Its own contract, and the one that it covers. */
  contractNumber: string
  associatedContractNumber?: string
  /** 0 bought, 1 to be signed, 2 under review, 3 in force, 4 to be confirmed, 5 being priced, 6 done, 7 being revoked, 8 failed. */
  status: string | number
  /** "5": covers a summer contract. */
  settlementType?: string
  warehouseName?: string
  grainAttribute?: string
  quantity: number
  basePrice: number
  deliveryPrice?: number
  deadline: string
  pricing?: number
  pricingTime?: string
  /** 1 by hand, 2 by itself. */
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
  /** File id of its contract. */
  contractLink?: string
  /** 1: its document is the futures contract's. */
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

// ---- what can be quoted ----

export const getFuturesConfigs = (body: { underlyingCode: string; optionPricingType: OptionPricingType }) =>
  request.read<QuoteConfig[]>('order-center/api/order/futures/options/inquiry/queryConfigs', body)

export { getFuturesConfigs as getQuotationTimes }

export const getUnderlyingCodeListByGrainTypeName = (body: { grainTypeName: string; optionPricingType: OptionPricingType }) =>
  request.read<string[]>('order-center/api/order/futures/options/inquiry/queryUnderlyingCodeListByGrainTypeName', body)

export const queryUnderlyingCodeList = (body: object) =>
  request.read('order-center/api/order/futures/options/inquiry/queryUnderlyingCodeList', body)

/** All futures codes; one with a lower-case c is for corn, the others for soy. */
export const getContractList = (body: { optionPricingType: OptionPricingType }) =>
  request.read<string[]>('task-center/api/option/getEffectiveIntervalConfigCode', body)

/** True while futures are traded. */
export const checkTradeTime = () => request.read<boolean>('order-center/api/order/AgriculturalOrderTradeDate/checkTradeTime')

// ---- quotes ----

/** Gives the quote's `deliveryId`. */
export const sendFixPriceRequest = (body: QuoteRequest) =>
  request.post<string>('order-center/api/order/futures/options/inquiry/sendFixPriceRequest', body)

/** The same for the calculators: nothing can be bought on it. */
export const sendFixPriceRequestForTrial = (body: QuoteRequest) =>
  request.read<string>('order-center/api/order/futures/options/inquiry/sendFixPriceRequestForTrial', body)

/** Empty `data` says that the price isn't ready yet. */
export const queryFixPrice = (body: { deliveryId: string; productType: ProductType }) =>
  request.read<Quote | null>('order-center/api/order/futures/options/inquiry/queryFixPrice', body)

/** Gives the id of the new record. */
export const addInquiry = (body: AcceptedQuote & { codeList: string[] }) =>
  request.post<string>('order-center/api/order/futures/options/inquiry/add', body)

export const addInquiryForSummerFutures = (body: AcceptedQuote & { inquiryQuantity: string | number }) =>
  request.post<string>('order-center/api/order/futures/summerFutures/inquiry/add', body)

export const cancelInquiry = (body: { deliveryId: string; contractCode: string }) =>
  request.post('order-center/api/order/futures/options/inquiry/cancel', body)

// ---- what was bought ----

/** An empty `status` stands for all. */
export const getOrderFuturesTrovellContract = (body: { contractNumber: string; status?: string | number | null }) =>
  request.read<ProtectionRecord[]>('order-center/api/order/futures/options/inquiry/getOrderFuturesTrovellContract', body)

/** The tonnes that may still be covered: a plain number, or in one of two fields. */
export const queryTrovellQuantityLimit = (contractId: string) =>
  request.read<{ maxQuantity?: number; quantity?: number } | number | null>(
    path`order-center/api/order/futures/options/inquiry/queryTrovellQuantityLimit/${contractId}`,
  )

/** The cars that may be covered. */
export const getVehicle = (body: { contractNumber: string }) =>
  request.read<WeighedLoad[]>('order-center/api/order/futures/options/inquiry/getVehicle', body)

export const getDeliveryContract = (id: string) =>
  request.read<ContractFile | null>(path`order-center/api/order/futures/options/inquiry/viewContractPdf/${id}`)

/** Gives the signing address. */
export const deliveryContractSign = (id: string) => request.post<string>(path`order-center/api/order/futures/user/sign/${id}`)

export const transportDetail = (id: string) => request.read<ProtectionDetail>(path`order-center/api/order/futures/detail/${id}`)

export const getTrovellRecord = (id: string) =>
  request.read<{ applicationTime: string; contractNumber: string; id: string }[]>(
    path`order-center/api/order/futures/contractTrovellRecord/${id}`,
  )

/** What of a summer contract may be priced. Type 1 a covered quantity, 2 a fixed one, 3 one that the seller types. */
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

/** `quantity`: the tonnes that the subsidy covers in full at this price. */
export const getOrderScorePromptForTrial = (premium: number) =>
  request.read<{ remainScore?: number; quantity?: number } | null>('order-center/api/order/score/getOrderScorePromptForTrial', { premium })

/** Empty `data` says that a purchase may use no subsidy. */
export const judgeOrderScoreConfirm = (purchase: { id: string; type?: string | number }) =>
  request.read<SubsidyOffer | null>('order-center/api/order/score/judgeOrderScoreConfirm', purchase)

export const confirmOrderScore = (id: string) => request.post(path`order-center/api/order/score/confirmOrderScore/${id}`)

export const cancelOrderScore = (id: string) => request.post(path`order-center/api/order/score/cancelOrderScore/${id}`)
