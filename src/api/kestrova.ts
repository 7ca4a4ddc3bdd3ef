// Kestrova, the price protection of stored grain: trade contracts, quotes, subscriptions and what follows from them, letters.
// Tonnes, and yuan per tonne where nothing else is said.
import { path } from './common/request'
import { createClient } from './common/createClient'

const request = createClient({
  // prettier-ignore
  numbers: [
    'signedCount', 'marginMount', 'contractCount', 'tradeType', 'variety', 'amount', 'status', 'startPrice',
    'remanderAmount', 'subscribeQuantity', 'settleAmount', 'avaiableAmount', 'futuresMaxAgreePrice',
    'spotMaxAgreePrice', 'marginCredit', 'remainingDay', 'subscribeMode', 'subscribeVariety', 'subscribePrice',
    'margin', 'marginTotalAmount', 'availableSpreads', 'marginAvailableAmount', 'agreedPrice', 'inquiryRemainingTime',
    'mode', 'sumSpreas', 'index', 'openPositionQuantity', 'lockQuantity', 'powermentQuantity', 'settlementQuantity',
    'lockPrice', 'spreadsPrice', 'spreadsAll', 'taxIncludedGoodsPriceTotal', 'settleAveragePrice', 'tradeContractType',
    'settlementType', 'continueQuantity', 'closeQuantity', 'totalMargin', 'deductionMoney', 'marginActual',
    'allSpreads', 'historySpreadsAll', 'currentSpreadsAll', 'qualityDeductionPrice', 'initialTentativePrice',
    'basicSettlementPrice', 'needSign', 'needSignSl', 'needSignJc', 'needSignJs', 'price', 'estimatedSettlementPrice',
    'tentativePrice', 'cumulativeSpreads', 'quantity', 'confirmQuantity', 'priceDifference',
    'taxIncludedPriceDifferenceTotal', 'taxExcludedPriceDifferenceTotal', 'taxAmount', 'spotAgreedPrice', 'spotPrice',
    'taxExcludedGoodsPriceTotal',
  ],
  lists: ['kestrovaTradeContractDTOList', 'kestrovaSubscribeInfoList', 'kestrovaConfirmationLetterDOList', 'kestrovaSubscribeDetailList'],
})

type Flag = number | string | boolean | null

/** 1 futures, 2 the current spot price. */
export type PriceMode = 1 | 2
/** 1 corn, 2 yellow soybeans. */
export type VarietyCode = 1 | 2
/** What the customer does with the grain: 1 sells, 2 buys. */
export type TradeDirection = 1 | 2

// ---- trade contracts ----

/** What Kestrova has to do with a trade contract so far. */
export interface ContractSummary {
  /** How often it can still be applied for. */
  contractCount?: number
  /** Tonnes that can still be subscribed. */
  remanderAmount?: number
  subscribeQuantity?: number
  settleAmount?: number
  /** The margin held, yuan. */
  avaiableAmount?: number
  /** The nearest day on which a protection ends. */
  minDueDate?: string | null
  futuresMaxAgreePrice?: number | null
  spotMaxAgreePrice?: number | null
}

/** The customer's contract with a company of the group, on which Kestrova is subscribed. */
export interface TradeContract {
  id: number | string
  tradeNo: string
  /** Of the paper; empty until it is uploaded. */
  contractNo?: string | null
  tradeType: TradeDirection
  variety: VarietyCode
  amount: number
  counterpartiesName: string
  signDate?: string
  area?: string
  areaId?: string | number
  /** 0 entered, 1 in force, 2 void. */
  status?: number
  /** The price agreed at first. */
  startPrice?: number | null
  /** Futures may be chosen too; otherwise there is only the spot price. */
  isCommunication?: Flag
  kestrovaCommonDTO?: ContractSummary | null
}

export interface HomeInfo {
  /** Letters to be signed. */
  signedCount?: number
  /** Margin still to be paid, yuan. */
  marginMount?: number
  /** How many trade contracts there are. */
  contractCount?: number
  kestrovaTradeContractDTOList?: TradeContract[] | null
}

/** Four times of a trading day in which the product can be dealt with. */
export type TradeDate = { tradeDate: string } & Record<`trade${'Start' | 'End'}Time${1 | 2 | 3 | 4}`, string>

/** Where margins are paid to. */
export interface MarginAccount {
  counterpartiesName: string
  salePersonBanknumber: string
  salePersonOpenbank: string
}

/** A subscription whose margin isn't all paid. */
export interface UnpaidMargin extends MarginAccount {
  id: string | number
  subscribeTime: string
  /** The backend's clock when the list was read. */
  systemTime: string
  /** Yuan. */
  marginCredit: number
}

// ---- quotes ----

/** Until when a price can be protected. */
export interface ExpiryOption {
  configCode: string
  /** The futures contract. */
  underlyingCode?: string
  endDate: string
  remainingDay: number
  volumeVersion?: string
  optionPricingType?: string
  bsDirection?: string
  exchangeCode?: string
}

export interface OptionQuery {
  tradeContractNo?: string
  subscribeMode: PriceMode
  subscribeVariety: VarietyCode
  subscribeAreaId?: string | number
  subscribeQuantity: string | number
}

/** 1 subscribes, 2 renews, 3 subscribes again after a price was locked. */
export type BusinessType = 1 | 2 | 3

export interface Enquiry extends OptionQuery {
  subscribePrice: string | number
  subscribeAreaName?: string
  contract?: string
  contractExpireDate: string
  contractConfigCode: string
  contractVolumeVersion?: string
  optionPricingType?: string
  bsDirection?: string
  exchangeCode?: string
  subscribeType?: BusinessType
}

export interface Quote {
  /** 2 ready, 5 failed; anything else: still being priced. */
  status: number
  id: string
  /** The number of the enquiry. */
  subscribeNo: string
  tradeContractNo?: string
  subscribeMode: PriceMode
  subscribeVariety: VarietyCode
  subscribeQuantity: number
  subscribeAreaName?: string
  contract?: string
  contractExpireDate: string
  subscribePrice: number
  margin: number
  /** Yuan, as the two below it. */
  marginTotalAmount: number
  availableSpreads?: number | null
  marginAvailableAmount?: number | null
  agreedPrice: number
  /** Seconds for which it can be accepted. */
  inquiryRemainingTime: number
}

// ---- subscriptions and what follows from them ----

export type OperationKind = '申购' | '重新申购' | '锁价' | '续期' | '行权' | '结算'
export type OperationStatus =
  '申购中' | '已申购' | '已生效' | '已失效' | '已违约' | '已完结' | '锁价中' | '已锁价' | '行权中' | '已行权' | '结算中'

/** One operation, from the subscription to the settlement. Which fields it has depends on its kind. */
export interface OperationRecord {
  typeValue?: OperationKind
  statusValue?: OperationStatus
  /** 1: the half of a renewal that locks the old subscription's price, and the half that is the new subscription. */
  isXqsj?: Flag
  isXqsg?: Flag
  isCommunication?: Flag
  subscribeNo?: string
  /** The first subscription from which it all follows. */
  firstNo?: string
  lockNo?: string
  lockId?: string
  settlementNo?: string
  tradeContractId?: string | number
  inquiryId?: string
  index?: number

  subscribeTime?: string
  lockTime?: string
  powerTime?: string
  continueTime?: string
  settlementTime?: string
  breachReason?: string

  openPositionQuantity?: number
  subscribeQuantity?: number
  lockQuantity?: number
  powermentQuantity?: number
  settlementQuantity?: number

  subscribePrice?: number
  dueDate?: string
  agreedPrice?: number
  margin?: number
  lockPrice?: number
  spreadsPrice?: number
  /** Yuan. */
  spreadsAll?: number
  /** Yuan. */
  taxIncludedGoodsPriceTotal?: number
  settleAveragePrice?: number
  /** Letters that wait for the signature. */
  kestrovaConfirmationLetterDOList?: object[] | null
}

/** A subscription with all that was done about it. */
export interface Subscription {
  mode: PriceMode
  subscribeQuantity: number
  /** What its locked prices have brought so far, yuan. */
  sumSpreas?: number | null
  isCommunication?: Flag
  lockId?: string | null
  kestrovaSubscribeInfoList?: OperationRecord[] | null
}

/** One operation in full. A letter's flag is 0 once it can be read. */
export interface SubscribeDetail extends OperationRecord {
  subscribeId?: string
  tradeContractNo?: string
  tradeContractType?: TradeDirection
  mode?: PriceMode
  subscribeVariety?: VarietyCode
  powermentNo?: string
  continuetNo?: string
  /** 2 a settlement, otherwise an exercise. */
  settlementType?: number
  continueQuantity?: number
  /** Tonnes whose price was locked, which another subscription can take over. */
  closeQuantity?: number
  contractNumber?: string
  subscribeAreaId?: string | number
  subscribeAreaName?: string
  /** Yuan. */
  totalMargin?: number
  deductionMoney?: number
  /** Yuan: margin that was there already, and margin still to be paid. */
  marginActual?: number
  marginCredit?: number
  isSpreads?: Flag
  allSpreads?: number
  historySpreadsAll?: number
  currentSpreadsAll?: number
  /** Yuan. */
  qualityDeductionPrice?: number
  initialTentativePrice?: number
  basicSettlementPrice?: number
  kestrovaTradeContractDTO?: Pick<TradeContract, 'startPrice'> | null

  needSign?: number
  priceNo?: string
  priceFileId?: string
  needSignSl?: number
  quantityNo?: string
  quantityFileId?: string
  needSignJc?: number
  spreadsNo?: string
  spreadsFileId?: string
  needSignJs?: number
  settleAckNo?: string
  settleAckFileId?: string

  kestrovaSubscribeDetailList?: OperationRecord[] | null
}

export interface SubscribeRequest {
  agreedPrice: number
  totalMargin: number
  /** Of the quote. */
  inquiryNo: string
  inquiryId: string
  type: BusinessType | string
  /** The subscription that it goes on from; empty for a first one. */
  subscribeNo: string
}

/** 1 locks the price, 2 does so for a renewal, 3 exercises. */
export type LockType = 1 | 2 | 3

export interface LockRequest {
  lockType: LockType | string
  subscribeNo: string
  pointPrice: string | number
  futuresPointPrice?: string | number
  spotId?: string
}

/** What the spot price is asked for: 2 to lock it, 3 to renew, 5 to exercise, 6 to settle. */
export type SpotBusiness = 2 | 3 | 5 | 6

export interface SpotQuery {
  businessId?: string
  businessType: SpotBusiness
  mode?: PriceMode
  tradeContractId?: string | number
}

/** What a settlement would bring, for standard quality. */
export interface SettlementEstimate {
  mode?: PriceMode
  estimatedSettlementPrice?: number
  openPositionQuantity?: number
  tentativePrice?: number
  margin?: number
  currentSpreadsAll?: number
  /** Earlier spreads, as a settlement and as an exercise call them. */
  cumulativeSpreads?: number
  historySpreadsAll?: number
  agreedPrice?: number
}

// ---- letters ----

/** What confirms an operation, once it is signed. Which fields it has depends on its kind. */
export interface ConfirmationLetter {
  id: string
  fileId?: string
  /** Where it can be signed at once. */
  signUrl?: string | null
  mode?: PriceMode
  tradeType?: TradeDirection
  /** The number of what it confirms: a subscription, a lock or a settlement. */
  subscribeNo?: string
  counterpartiesName?: string
  tradeContractNo?: string
  gmtModified?: string

  quantity?: number
  confirmQuantity?: number
  agreedPrice?: number
  margin?: number
  totalMargin?: number
  pricingStartDate?: string
  pricingEndDate?: string
  lockPrice?: number
  priceDifference?: number
  taxIncludedPriceDifferenceTotal?: number
  taxExcludedPriceDifferenceTotal?: number
  taxAmount?: number
  contractNumber?: string
  spotAgreedPrice?: number
  qualityDeductionPrice?: number
  initialTentativePrice?: number
  spotPrice?: number
  taxIncludedGoodsPriceTotal?: number
  taxExcludedGoodsPriceTotal?: number
  variety?: VarietyCode
}

export interface SubscribeRegion {
  code: string
  provinceId?: string | number
  provinceName?: string
  cityId?: string | number
  cityName?: string
  areaId?: string | number
  areaName?: string
}

// ---- trade contracts ----

export const getHomeInfo = () => request.get<HomeInfo | null>('order-center/admin/kestrovaTradeContract/kestrovaFirst')

/** Nothing when there is no trading day. */
export const getTradeDateConfig = () =>
  request.get<TradeDate | null>('order-center/api/order/AgriculturalOrderTradeDate/getTradeDateConfig')

/** Asks a company of the group for a trade contract. */
export const sendMessage = (companyName: string) => request.post('order-center/api/kestrovaSubscribe/firstSendMessage', { companyName })

export const getTradeDetailById = (id: string | number) =>
  request.get<TradeContract | null>(path`order-center/admin/kestrovaTradeContract/detail/${id}`)

export const getTradeDetailByNo = (tradeContractNo: string) =>
  request.get<MarginAccount | null>(path`order-center/api/kestrovaTradeContract/detail/${tradeContractNo}`)

export const getTradeListByCustomer = () => request.read<TradeContract[] | null>('order-center/api/kestrovaTradeContract/getListByCustomer')

export const getCreditList = () => request.read<UnpaidMargin[] | null>('order-center/api/kestrovaSubscribe/selectCreditPage')

/** Where the spot price can be protected: provinces (1), their cities (2) and areas (3). */
export const getSubscribeAddress = ({ level, regionId }: { level: number; regionId?: string | number }) =>
  request.get<SubscribeRegion[] | null>('order-center/api/kestrova/getSubscribeAddress', { level, regionId: regionId || 0 })

// ---- quotes ----

export const getContracts = (query: OptionQuery) => request.read<ExpiryOption[] | null>('order-center/api/kestrova/getContract', query)

/** What the customer should know before asking for a price; empty as a rule. */
export const getInquiryPromptInformation = (query: { tradeContractNo: string; subscribeQuantity: string | number }) =>
  request.read<string | null>('order-center/api/kestrova/inquiryPromptInformation', query)

/** Without a trade contract and a business type it is only an estimate. */
export const getInquirySubscribeNo = (enquiry: Enquiry) =>
  request.post<{ subscribeNo: string } | null>('order-center/api/kestrova/inquiry', enquiry)
export { getInquirySubscribeNo as inquiryByNoContract }

export const getInquiryResultBySubscribeNo = (subscribeNo: string, lockId?: string) =>
  request.read<Quote | null>('order-center/api/kestrova/getInquiryResult', { subscribeNo, lockId })

export const invalidInquiryBySubscribeNo = (subscribeNo: string) =>
  request.post('order-center/api/kestrova/invalidInquiry', { subscribeNo })

// ---- subscriptions and what follows from them ----

export const getSubscribeList = (query: { tradeContractNo: string }) =>
  request.read<Subscription[] | null>('order-center/api/kestrovaSubscribe/querySubscribeList', query)

export type DetailQuery = { subscribeNo?: string; lockNo?: string; settleNo?: string; index?: string | number }

export const getSubscribeDetailInfo = (query: DetailQuery) =>
  request.read<SubscribeDetail | null>('order-center/api/kestrovaSubscribe/querySubscribeDetailInfo', { ...query, flag: 1 })

/** The backend deals with the exchange meanwhile, which takes one or two minutes. */
export const SUBSCRIBE_TIMEOUT = 180_000

export const createSubscribe = (body: SubscribeRequest) =>
  request.post<SubscribeDetail | null>('order-center/api/kestrovaSubscribe/createSubscribe', body, { timeout: SUBSCRIBE_TIMEOUT })

/** Whether something more can be subscribed after a first subscription. */
export const checkSubscribe = (subscribeNo: string) => request.read('order-center/api/kestrovaSubscribe/checkSubscribe', { subscribeNo })

/** Whether a subscription can be dealt with today. */
export const checkApplyCardOpt = (subscribeNo: string) => request.read('order-center/api/kestrovaPriceLock/getDateCheck', { subscribeNo })

export const createPriceLock = (body: LockRequest) =>
  request.post<SubscribeDetail | null>('order-center/api/kestrovaPriceLock/createPriceLock', { ...body, source: 1 })

/** Without a price until an adviser has put one in, which this call tells them to do. */
export const getSpotPrice = (query: SpotQuery) =>
  request.post<{ id?: string; price?: number | null } | null>('order-center/api/kestrova/getSpotPrice', { ...query, operateType: 1 })

export const getSubscribePowerInfo = (query: { subscribeNo: string; pointPrice: string | number; futuresPointPrice: string | number }) =>
  request.read<SettlementEstimate | null>('order-center/api/kestrovaSubscribe/querySubscribePowerInfo', query)

export const getSubscribeExercise = (query: { subscribeNo: string; pointPrice: string | number }) =>
  request.read<SettlementEstimate | null>('order-center/api/kestrovaSubscribe/querySubscribeExerciseInfo', query)

export const createSettle = (body: { lockNo: string; pointPrice: number; spotId: string }) =>
  request.post<SubscribeDetail | null>('order-center/api/kestrovaPriceLock/createSettle', body)

/** Settles a locked price without any further question. */
export const createKestrovaSettlementTaskMy = (lockNo: string) =>
  request.post('order-center/api/kestrovaPriceLock/createKestrovaSettlementTaskMy', { lockNo })

// ---- letters ----

const letters = (endpoint: string) => (tradeContractNo?: string) =>
  request.read<ConfirmationLetter[] | null>(`order-center/api/kestrova/${endpoint}`, { tradeContractNo })

/** Letters that wait for the customer's signature, of one trade contract or of all. */
export const confirmLetterApi = {
  getPrice: letters('priceConfirmationLetterList'),
  getQuantity: letters('quantityConfirmationLetterList'),
  getDiffPrice: letters('differenceConfirmationLetterList'),
  getSettle: letters('settlementConfirmationLetterList'),
  /** Gives the signing address. */
  sign: (id: string) => request.post<string | null>(path`order-center/api/kestrova/customerSign/${id}`),
}

// ---- offered by the backend as well; no page asks for them yet ----

export const getSubscribeInfo = (query: object) => request.post('order-center/api/kestrovaSubscribe/querySubscribeInfo', query)
