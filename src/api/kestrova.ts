// Kestrova, the price protection of stored grain. With a trade contract, customers request a quote, subscribe (buy the protection), lock
// the price and settle. They confirm each step with a letter. Quantities in tonnes, prices in yuan per tonne, sums in yuan.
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

/** Yes or no. The backend sends 1, "1" or true for yes. */
type YesNo = number | string | boolean | null

/** Which price is protected: 1 the futures price, 2 the current spot price. */
export type PriceMode = 1 | 2
/** 1 corn, 2 yellow soybeans. */
export type VarietyCode = 1 | 2
/** 1: the customer sells the grain; 2: the customer buys the grain. */
export type TradeDirection = 1 | 2

// ---- trade contracts ----

/** How much of a trade contract's grain is protected, and how much still can be. */
export interface ContractProtection {
  /** How many more times the customer can buy protection. */
  contractCount?: number
  /** Tonnes that can still be protected. */
  remanderAmount?: number
  subscribeQuantity?: number
  settleAmount?: number
  /** Margin (deposit) that the group holds for the customer, yuan. */
  avaiableAmount?: number
  /** The date on which the next of the contract's price protections ends. */
  minDueDate?: string | null
  futuresMaxAgreePrice?: number | null
  spotMaxAgreePrice?: number | null
}

/** The customer's contract with a company of the group about the grain that Kestrova protects. */
export interface TradeContract {
  id: number | string
  tradeNo: string
  /** Number on the paper contract; empty until the paper contract is uploaded. */
  contractNo?: string | null
  tradeType: TradeDirection
  variety: VarietyCode
  amount: number
  counterpartiesName: string
  signDate?: string
  area?: string
  areaId?: string | number
  /** Status of the trade contract: 0 not in force yet, 1 in force, 2 void. */
  status?: number
  /** The price agreed in the trade contract. */
  startPrice?: number | null
  /** Whether the futures price can be protected too; otherwise only the spot price. */
  isCommunication?: YesNo
  kestrovaCommonDTO?: ContractProtection | null
}

export interface ProtectionOverview {
  /** How many confirmation letters the customer has to sign. */
  signedCount?: number
  /** Margin still to be paid, yuan. */
  marginMount?: number
  contractCount?: number
  kestrovaTradeContractDTOList?: TradeContract[] | null
}

/** The four trading periods of a day, each with a start and an end time. */
export type TradingDay = { tradeDate: string } & Record<`trade${'Start' | 'End'}Time${1 | 2 | 3 | 4}`, string>

/** The bank account to which the customer pays margins (deposits for price protection). */
export interface MarginAccount {
  counterpartiesName: string
  salePersonBanknumber: string
  salePersonOpenbank: string
}

/** A price protection whose margin (deposit) isn't fully paid. */
export interface UnpaidSubscription extends MarginAccount {
  id: string | number
  subscribeTime: string
  /** Server time of the response. */
  systemTime: string
  marginCredit: number
}

// ---- quotes ----

/** A possible end date of a price protection. */
export interface EndDateOption {
  configCode: string
  /** Code of the futures contract. */
  underlyingCode?: string
  endDate: string
  remainingDay: number
  volumeVersion?: string
  optionPricingType?: string
  bsDirection?: string
  exchangeCode?: string
}

export interface EndDateQuery {
  tradeContractNo?: string
  subscribeMode: PriceMode
  subscribeVariety: VarietyCode
  subscribeAreaId?: string | number
  subscribeQuantity: string | number
}

/** Why the customer buys price protection: 1 for the first time, 2 to renew it, 3 again after a price lock. */
export type SubscriptionKind = 1 | 2 | 3

/** Request for a quote. */
export interface Enquiry extends EndDateQuery {
  subscribePrice: string | number
  subscribeAreaName?: string
  contract?: string
  contractExpireDate: string
  contractConfigCode: string
  contractVolumeVersion?: string
  optionPricingType?: string
  bsDirection?: string
  exchangeCode?: string
  subscribeType?: SubscriptionKind
}

export interface Quote {
  /** 2: the quote is ready; 5: it failed; any other: the price isn't ready yet. */
  status: number
  id: string
  /** Number of the quote request. */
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
  marginTotalAmount: number
  availableSpreads?: number | null
  marginAvailableAmount?: number | null
  agreedPrice: number
  /** Seconds until the quote expires. */
  inquiryRemainingTime: number
}

// ---- bought price protections, price locks, settlements ----

export type OperationKind = '申购' | '重新申购' | '锁价' | '续期' | '行权' | '结算'
export type OperationStatus =
  '申购中' | '已申购' | '已生效' | '已失效' | '已违约' | '已完结' | '锁价中' | '已锁价' | '行权中' | '已行权' | '结算中'

/** One step of a price protection: 申购 purchase, 锁价 price lock, 续期 renewal, 行权 exercise, 结算 settlement. */
export interface OperationRecord {
  typeValue?: OperationKind
  statusValue?: OperationStatus
  /** A renewal creates two records: the price lock of the old protection (`isXqsj` 1), and the new protection (`isXqsg` 1). */
  isXqsj?: YesNo
  isXqsg?: YesNo
  isCommunication?: YesNo
  subscribeNo?: string
  /** For a renewed price protection: number of the original one. */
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
  spreadsAll?: number
  taxIncludedGoodsPriceTotal?: number
  settleAveragePrice?: number
  /** Confirmation letters that the customer has to sign. */
  kestrovaConfirmationLetterDOList?: object[] | null
}

/** A price protection that the customer has bought, with its price locks, renewals and settlements. */
export interface Subscription {
  mode: PriceMode
  subscribeQuantity: number
  /** Yuan that the customer's price locks have earned so far. */
  sumSpreas?: number | null
  isCommunication?: YesNo
  lockId?: string | null
  kestrovaSubscribeInfoList?: OperationRecord[] | null
}

/**
 * Details of one operation. The `needSign…` fields are 0 if there is a confirmation letter to read: `needSign` about the price,
 * `needSignSl` about the quantity (数量), `needSignJc` the price difference (价差), `needSignJs` the settlement (结算).
 */
export interface SubscribeDetail extends OperationRecord {
  subscribeId?: string
  tradeContractNo?: string
  tradeContractType?: TradeDirection
  mode?: PriceMode
  subscribeVariety?: VarietyCode
  powermentNo?: string
  continuetNo?: string
  /** 2: the grain is settled; any other: the customer exercises the price protection. */
  settlementType?: number
  continueQuantity?: number
  /** Tonnes of an ended price protection that the customer can protect again. */
  closeQuantity?: number
  contractNumber?: string
  subscribeAreaId?: string | number
  subscribeAreaName?: string
  totalMargin?: number
  deductionMoney?: number
  /** Margin already paid; `marginCredit` is the margin still to pay. Both in yuan. */
  marginActual?: number
  marginCredit?: number
  isSpreads?: YesNo
  allSpreads?: number
  historySpreadsAll?: number
  currentSpreadsAll?: number
  /** Deduction for poor quality, in yuan (not per tonne). */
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
  /** Number of the quote. */
  inquiryNo: string
  inquiryId: string
  type: SubscriptionKind | string
  /** Number of the price protection to renew; empty for a new price protection. */
  subscribeNo: string
}

/** Why the price is locked: 1 only to lock it, 2 to renew the price protection, 3 to use it (exercise the option). */
export type LockType = 1 | 2 | 3

export interface PriceLockRequest {
  lockType: LockType | string
  subscribeNo: string
  pointPrice: string | number
  futuresPointPrice?: string | number
  spotId?: string
}

/** Why the spot price is requested: 2 to lock the price, 3 to renew the price protection, 5 to exercise the option, 6 to settle. */
export type SpotPricePurpose = 2 | 3 | 5 | 6

export interface SpotPriceQuery {
  businessId?: string
  businessType: SpotPricePurpose
  mode?: PriceMode
  tradeContractId?: string | number
}

/** Estimated settlement for grain of standard quality. */
export interface SettlementEstimate {
  mode?: PriceMode
  estimatedSettlementPrice?: number
  openPositionQuantity?: number
  tentativePrice?: number
  margin?: number
  currentSpreadsAll?: number
  /** Income per tonne from earlier price locks. The backend sends it in this field or in `historySpreadsAll`. */
  cumulativeSpreads?: number
  historySpreadsAll?: number
  agreedPrice?: number
}

// ---- confirmation letters ----

/** A letter with which the customer confirms a purchase, price lock or settlement. Each kind of letter has other fields. */
export interface ConfirmationLetter {
  id: string
  fileId?: string
  /** URL where the letter is signed. */
  signUrl?: string | null
  mode?: PriceMode
  tradeType?: TradeDirection
  /** Number of the purchase, price lock or settlement that the letter confirms. */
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

export const getHomeInfo = () => request.get<ProtectionOverview | null>('order-center/admin/kestrovaTradeContract/kestrovaFirst')

/** Returns today's trading hours, or null in `data` if the exchange is closed today. */
export const getTradeDateConfig = () =>
  request.get<TradingDay | null>('order-center/api/order/AgriculturalOrderTradeDate/getTradeDateConfig')

/** Tells a company of the group that the customer wants a trade contract. */
export const sendMessage = (companyName: string) => request.post('order-center/api/kestrovaSubscribe/firstSendMessage', { companyName })

export const getTradeDetailById = (id: string | number) =>
  request.get<TradeContract | null>(path`order-center/admin/kestrovaTradeContract/detail/${id}`)

export const getTradeDetailByNo = (tradeContractNo: string) =>
  request.get<MarginAccount | null>(path`order-center/api/kestrovaTradeContract/detail/${tradeContractNo}`)

export const getTradeListByCustomer = () => request.read<TradeContract[] | null>('order-center/api/kestrovaTradeContract/getListByCustomer')

export const getCreditList = () => request.read<UnpaidSubscription[] | null>('order-center/api/kestrovaSubscribe/selectCreditPage')

/** Returns regions where the spot price can be protected. `level`: 1 provinces, 2 cities, 3 areas. */
export const getSubscribeAddress = ({ level, regionId }: { level: number; regionId?: string | number }) =>
  request.get<SubscribeRegion[] | null>('order-center/api/kestrova/getSubscribeAddress', { level, regionId: regionId || 0 })

// ---- quotes ----

export const getContracts = (query: EndDateQuery) => request.read<EndDateOption[] | null>('order-center/api/kestrova/getContract', query)

/** Returns a notice to show before a quote request; usually empty. */
export const getInquiryPromptInformation = (query: { tradeContractNo: string; subscribeQuantity: string | number }) =>
  request.read<string | null>('order-center/api/kestrova/inquiryPromptInformation', query)

/** Requests a quote. Without a trade contract and a `subscribeType`, the quote is only an estimate. */
export const getInquirySubscribeNo = (enquiry: Enquiry) =>
  request.post<{ subscribeNo: string } | null>('order-center/api/kestrova/inquiry', enquiry)
export { getInquirySubscribeNo as inquiryByNoContract }

export const getInquiryResultBySubscribeNo = (subscribeNo: string, lockId?: string) =>
  request.read<Quote | null>('order-center/api/kestrova/getInquiryResult', { subscribeNo, lockId })

export const invalidInquiryBySubscribeNo = (subscribeNo: string) =>
  request.post('order-center/api/kestrova/invalidInquiry', { subscribeNo })

// ---- bought price protections, price locks, settlements ----

export const getSubscribeList = (query: { tradeContractNo: string }) =>
  request.read<Subscription[] | null>('order-center/api/kestrovaSubscribe/querySubscribeList', query)

/** The number of a purchase, price lock or settlement. */
export type OperationQuery = { subscribeNo?: string; lockNo?: string; settleNo?: string; index?: string | number }

export const getSubscribeDetailInfo = (query: OperationQuery) =>
  request.read<SubscribeDetail | null>('order-center/api/kestrovaSubscribe/querySubscribeDetailInfo', { ...query, flag: 1 })

/** Milliseconds. Before the backend responds, it trades on the futures exchange, which takes one or two minutes. */
export const SUBSCRIBE_TIMEOUT = 180_000

export const createSubscribe = (body: SubscribeRequest) =>
  request.post<SubscribeDetail | null>('order-center/api/kestrovaSubscribe/createSubscribe', body, { timeout: SUBSCRIBE_TIMEOUT })

/** Checks whether the customer can buy a new price protection after this one. If not, the reply is a refusal. */
export const checkSubscribe = (subscribeNo: string) => request.read('order-center/api/kestrovaSubscribe/checkSubscribe', { subscribeNo })

/** Checks whether the customer can lock, renew or exercise this price protection today. If not, the reply is a refusal. */
export const checkApplyCardOpt = (subscribeNo: string) => request.read('order-center/api/kestrovaPriceLock/getDateCheck', { subscribeNo })

export const createPriceLock = (body: PriceLockRequest) =>
  request.post<SubscribeDetail | null>('order-center/api/kestrovaPriceLock/createPriceLock', { ...body, source: 1 })

/** Asks an adviser to enter a spot price. Call it again until the response has the price. */
export const getSpotPrice = (query: SpotPriceQuery) =>
  request.post<{ id?: string; price?: number | null } | null>('order-center/api/kestrova/getSpotPrice', { ...query, operateType: 1 })

export const getSubscribePowerInfo = (query: { subscribeNo: string; pointPrice: string | number; futuresPointPrice: string | number }) =>
  request.read<SettlementEstimate | null>('order-center/api/kestrovaSubscribe/querySubscribePowerInfo', query)

export const getSubscribeExercise = (query: { subscribeNo: string; pointPrice: string | number }) =>
  request.read<SettlementEstimate | null>('order-center/api/kestrovaSubscribe/querySubscribeExerciseInfo', query)

export const createSettle = (body: { lockNo: string; pointPrice: number; spotId: string }) =>
  request.post<SubscribeDetail | null>('order-center/api/kestrovaPriceLock/createSettle', body)

/** Settles the grain at the locked price. Unlike `createSettle`, it needs no spot price. */
export const createKestrovaSettlementTaskMy = (lockNo: string) =>
  request.post('order-center/api/kestrovaPriceLock/createKestrovaSettlementTaskMy', { lockNo })

// ---- confirmation letters ----

const createLetterRequest = (endpoint: string) => (tradeContractNo?: string) =>
  request.read<ConfirmationLetter[] | null>(`order-center/api/kestrova/${endpoint}`, { tradeContractNo })

/** Fetches the letters that the customer has to sign, for one trade contract or for all. */
export const confirmLetterApi = {
  getPrice: createLetterRequest('priceConfirmationLetterList'),
  getQuantity: createLetterRequest('quantityConfirmationLetterList'),
  getDiffPrice: createLetterRequest('differenceConfirmationLetterList'),
  getSettle: createLetterRequest('settlementConfirmationLetterList'),
  /** Returns the URL where the customer signs the letter. */
  sign: (id: string) => request.post<string | null>(path`order-center/api/kestrova/customerSign/${id}`),
}

// ---- endpoints that no page uses yet ----

export const getSubscribeInfo = (query: object) => request.post('order-center/api/kestrovaSubscribe/querySubscribeInfo', query)
