// Settlement of delivered grain: loads, settlement methods, advance payments, confirmation and signature.
import { path } from './common/request'
import { createClient } from './common/createClient'

const request = createClient({
  // prettier-ignore
  numbers: [
    'settlementConfirmStatus', 'pureWeight', 'carNumSummary', 'carNum', 'settlementPrice', 'remainDay',
    'remainDayPercent', 'settlementMethod', 'registrationHours', 'registrationHoursPercent', 'orderNum',
    'futuresContractNum', 'futuresContractChangeNum', 'trovellNum', 'backGrainDay', 'backGrainPercent', 'backWeight',
    'backWeightPercent', 'grainTotal', 'remainTime', 'moneyDjje', 'advancePaymentStatus', 'settlementStatus',
    'signProgress', 'grossWeight', 'tareWeight', 'netWeight', 'deductionWeight', 'dryConversionQuantity',
    'qualityDiscount', 'qualityIncreasePrice', 'qualityDeductWeight', 'settlementPriceSecond', 'settlementPriceFinal',
    'basePrice', 'summerSpotPrice', 'futuresPricingPrice', 'trovellSettlementPrice', 'deliveryPrice', 'orderScoreDeduction',
    'settlementAmount', 'advancePaymentAmount', 'advancePayment', 'penaltyAmount', 'pricingServiceFee',
    'greenChannelFee', 'agriculturalRewardPoints', 'remainingPayableAmount', 'advanceStatus', 'advanceNum',
    'advanceAmount', 'advanceProportion', 'realAdvanceAmount', 'advanceDetailStatus', 'yfkbl', 'limitMin', 'limitMax',
    'baseConversionTonnageUpperLimit', 'emainingTradableQuantity', 'basisDiff',
  ],
  // prettier-ignore
  lists: [
    'details', 'trovellContract', 'remainCarNum', 'grainResult', 'detail', 'qualityDetails', 'list',
    'agriculturalOrderAdvanceDetailList', 'settlementList', 'inspectionStandardDetailList',
  ],
})

/** The grain that one truck delivered, not settled yet. */
export interface Load {
  /** Number under which the depot registered the truck's entry. */
  code: string
  /** Number plate. */
  salePersonnelCph: string
  /** Tonnes. */
  pureWeight?: number
  /** Price in yuan per kilogram. */
  moneyDjje?: number
  /** When the empty truck was weighed. */
  datePjrq: string
  pricingDeadlineTime?: string
  orderContractNumber?: string
  /** 1 or 2: an advance was paid for the load. */
  advancePaymentStatus?: number
  /** 1: the seller can settle the load. */
  settlementConfirmStatus?: number
}

export interface DepotLoads {
  storeLocation: string
  grainResult: { grainType: string; detail: Load[] }[]
}

/** A delivered load with its weight, in tonnes. */
export interface WeighedLoad {
  entryRegistrationNumber: string
  tareInspectionTime: string
  licensePlateNumber: string
  pureWeight: number
  /** Number of the price protection that covers the load. */
  trovellApplicationNumber?: string
  /** "2": the load has price protection, and the seller can fix its price now. */
  trovellIndicator?: string
}

/** A contract to sign: its file id, or the URL where the user signs. */
export interface ContractFile {
  ossId?: string
  esignUrl?: string
}

/** Settlement sheet: how the payment for a load was calculated. Weights in tonnes, prices in yuan per kilogram unless stated otherwise. */
export interface SettlementSheet {
  /** Number under which the depot registered the truck's entry. */
  entryRegistrationNumber: string
  licensePlateNumber: string
  storageLocation: string
  grainAttribute: string
  /** A text that ends with the grain's grade, 1 to 7. */
  grainGrade?: string
  cropSeason?: string
  customerName?: string
  settlementMethod?: string | number
  /** 3: being settled; 4: settled. */
  settlementStatus?: number
  /** 2: the seller has to sign. */
  settlementConfirmStatus?: number
  settlementSignWorkFlowId?: string
  settlementSignPdfOssId?: string
  /** 1 to be signed, 2 being settled, 3 settled. */
  signProgress?: number
  /** 1 or 2: an advance was paid for the load. */
  advancePaymentStatus?: number

  cardOpeningTime?: string
  inspectionTime?: string
  grossInspectionTime?: string
  tareInspectionTime?: string
  pricingApplicationTime?: string
  settlementConfirmationTime?: string
  settlementTime?: string

  grossWeight?: number
  tareWeight?: number
  netWeight?: number
  pureWeight?: number
  deductionWeight?: number
  dryConversionQuantity?: number
  qualityDetails?: {
    qualityName: string
    qualityValue: string | number
    qualityDiscount?: number
    qualityIncreasePrice?: number
    qualityDeductWeight?: number
  }[]

  settlementPrice?: number
  settlementPriceSecond?: number
  settlementPriceFinal?: number
  /** Yuan per tonne, like the next three fields. */
  basePrice?: number
  summerSpotPrice?: number
  futuresPricingPrice?: number
  trovellSettlementPrice?: number
  deliveryPrice?: number
  settlementAmount?: number
  advancePaymentAmount?: number
  advancePayment?: number
  penaltyAmount?: number
  pricingServiceFee?: number
  greenChannelFee?: number
  agriculturalRewardPoints?: number
  /** Yuan that the seller's subsidy paid towards price protection and Plumyr. */
  orderScoreDeduction?: number
  remainingPayableAmount?: number
}

export interface SettlementCount {
  backGrainSummary?: { pureWeight?: number; carNumSummary?: number }
  waitChoice?: LoadCount
  waitPointPrice?: LoadCount
  waitPointPrice2?: LoadCount
  waitSettlement?: LoadCount
  inSettlement?: LoadCount
  settlementOver?: { pureWeight?: number; settlementPrice?: number }
}

export interface LoadCount {
  pureWeight?: number
  carNum?: number
}

/** The seller's open tasks. Percentages are fractions (0.25 for 25 %). */
export interface SettlementTodo {
  remainDay?: number
  remainDayPercent?: number
  settlementMethod?: number
  registrationHours?: number
  registrationHoursPercent?: number
  orderNum?: number
  futuresContractNum?: number
  futuresContractChangeNum?: number
  trovellNum?: number
  trovellContract?: Partial<Record<'id' | 'contractNumber' | 'contractCode' | 'settlementType' | 'grainAttribute', string>>[]
  backGrainDay?: number
  backGrainPercent?: number
  backWeight?: number
  backWeightPercent?: number
}

export interface Advance {
  id: string
  advanceNo: string
  /** 1: the seller has to sign; 2: signed; 3: completed. */
  advanceStatus: number
  gmtCreate: string
  advanceNum: number
  advanceAmount: number
}

export interface AdvanceDetail extends Partial<Advance> {
  customerName: string
  acquisitionPlatform: string
  storageLocation: string
  commodityType: string
  /** Share of the price that is paid in advance: 0.8 means 80 %. */
  advanceProportion: number
  realAdvanceAmount: number
  /** File id of the signed contract. */
  pdfurl?: string
  agriculturalOrderAdvanceDetailList?: {
    entryRegistrationNumber: string
    licensePlateNumber: string
    /** 1 requested, 2 paid, 3 payment failed. */
    advanceDetailStatus: number
    pureWeight: number
    settlementPrice: number
    penaltyAmount?: number
    realAdvanceAmount: number
  }[]
}

/** A futures contract that can set the price of grain. `basisDiff` is added to the futures price, yuan per tonne. */
export interface AvailableFuturesContract {
  futuresTarget: string
  basisDiff: number
  effectEndDate: string
  /** JSON text of a list of `QualityPriceStep`. */
  extendProperties?: string
}

/** Price increase for grain whose quality value lies between two bounds, in yuan per tonne. */
export interface QualityPriceStep {
  standard: string
  actualMin: number
  actualMax?: number
  increment: number
}

export interface FuturesApplication {
  warehouseName: string
  contractedQuantity: string
  codeList: string[]
  /** Code of the selected futures contract. */
  contractCode: string
  /** Missing if the server's date couldn't be fetched. */
  deliveryDeadline?: string
  /** `basisDiff` of the selected futures contract. */
  contractPrice: number
  contractEffectEndDate: string
}

export interface GrainReturnLimit {
  limitMin?: number
  limitMax?: number
  baseConversionTonnageUpperLimit?: number
  /** Remaining tonnes that can be traded. The misspelling is the backend's. */
  emainingTradableQuantity?: number
}

/** A load that was delivered with an appointment. Weights in kilograms; values may be texts, with or without a unit. */
export interface AppointmentLoad {
  id?: string
  code?: string
  entryRegistrationNo?: string
  settlementCode?: string
  settlementDate?: string
  tareTime?: string
  /** Who has to act before the load is settled. 0: the depot; 1: none, the load is settled; any other: the seller. */
  state?: string | number
  licensePlateNumber?: string
  grainSeller?: string
  companyName?: string
  productCategoriesName?: string
  pureWeight?: string | number
  settlementUnitPrice?: string | number
  amountActuallyPaid?: string | number
  grainCollectionTime?: string
  grainHarvestTime?: string
  identityCardNo?: string
  salePersonnelSfzh?: string
  acquisitionInfo?: { grainHarvestTime?: string }
}

export interface AppointmentLoads {
  unsettledCount?: string | number
  settledCount?: string | number
  pendingConfirmCount?: string | number
  settlementList?: AppointmentLoad[]
}

export interface AppointmentLoadQuery {
  pageNum: number
  pageSize: number
  settlementDate?: string
  licensePlateNumber?: string
  grainSeller?: string
  keyword?: string
  state?: string | number
  identityCardNo?: string
  entryRegistrationNo?: string
}

type DisplayValue = string | number | undefined

/** Settlement sheet of a load that was delivered with an appointment. Any part may be missing. */
export interface AppointmentSheet {
  customerInfo?: { grainSeller?: string; licensePlateNumber?: string }
  checkWeighingInfo?: { grossWeight?: DisplayValue; tare?: DisplayValue; netWeight?: DisplayValue }
  settlementInfoDTO?: {
    settlementDate?: string
    indicatorDeductionSum?: DisplayValue
    pureWeight?: DisplayValue
    standardUnitPrice?: DisplayValue
    netWeightUnitPrice?: DisplayValue
    settlementUnitPrice?: DisplayValue
    breakAmount?: DisplayValue
    agriculturalRewardPoints?: DisplayValue
    amountActuallyPaid?: DisplayValue
    siteName?: string
    companyName?: string
    settlementClerkName?: string
  }
  inspectionInfo?: {
    firstSaveTime?: string
    grainLevelName?: string
    productCategoriesName?: string
    materialName?: string
    analyst?: string
    sampler?: string
    inspectionStandardDetailList?: {
      id?: string
      inspectionIndicatorName?: string
      inspectionResult?: DisplayValue
      unit?: string
      priceDiscount?: DisplayValue
      priceIncrease?: DisplayValue
      deduction?: DisplayValue
    }[]
  }
  acquisitionInfo?: { companyName?: string }
}

/** The `data` of a reply, if it contains a second `data`: the record or its JSON text. Read that with `parseJson`. */
export interface NestedData<T> {
  data?: T | string
}

// ---- the server's date, and the options of the filters ----

export { getSystemDate } from './home'
export { getGoodsTypes, getWarehouseNames } from './sellInfo'

export const getGrainVarieties = () =>
  request.read<{ name: string; details: string[] }[]>('order-center/api/grain/personalSale/getGrainVarieties')

// ---- the seller's delivered grain ----

/** An empty `storeLocation` selects all depots, an empty `grainType` all grains. */
export const getSettlementCount = (body: { storeLocation: string; grainType: string }) =>
  request.read<SettlementCount>('order-center/api/grain/personalSale/getSettlementCount', body)

export const getTodoInfo = () => request.read<SettlementTodo>('order-center/api/grain/personalSale/todo')

/** Returns the loads for which the seller still has to choose a settlement method, within `remainTime` hours. */
export const iWannaSettlement = (body: { storeLocation: string; grainType: string }) =>
  request.read<{
    grainTotal: number
    carNum: number
    remainTime: number
    remainCarNum: string[]
    storeLocation: DepotLoads[]
  }>('order-center/api/grain/personalSale/iWannaSettlement', body)

export const getSaleDetailByCode = (code: string) =>
  request.read<SettlementSheet>(path`order-center/api/grain/personalSale/getSaleGrainDetail/${code}`)

export const getNeedConfirmSettlementReceiptList = (body: { codeList: string[] }) =>
  request.read<SettlementSheet[]>('order-center/api/grain/personalSale/getNeedConfirmSettlementReceiptList', body)

/** Returns loads to settle. `settlementType` 1: at the price of the delivery day; 2: of a later day, which is fixed if `status` is 1. */
export const getSettlementInfo = (body: { settlementType: number; status: number }) =>
  request.read<{ storeLocation?: DepotLoads[] }>('order-center/api/grain/personalSale/getSettlementInfo', body)

export const getAllSettlement = (body: {
  settlementMethod: number
  settlementStatus: number
  templatecode?: string
  storeLocation?: string
  grainType?: string
}) => request.read<SettlementSheet[]>('order-center/api/grain/personalSale/allSettlementReceipt', body)

export const getSignUrl = (code: string) => request.post<string>(path`order-center/api/grain/personalSale/getSignUrl/${code}`)

/** Returns the total weight of the loads, in tonnes. */
export const getPureWeightTotal = (body: { codeList: string[] }) =>
  request.read<number | null>('order-center/api/grain/personalSale/pureWeightTotal', body)

export const checkPriceSettlement = (body: { codeList: string[] }) =>
  request.read('order-center/api/grain/personalSale/CheckPriceSettlement', body)

// ---- advance payments ----

/** Returns the advance payments for loads with listed prices (`settleType` "1"), or for the loads of one futures contract. */
export const getAdvanceList = (filter: { status: string | number; settleType?: string; associatedFuturesContractNumber?: string }) =>
  request.read<{ list?: Advance[] }>('order-center/api/grain/personalPreSale/getPreSettlementList', {
    page: { pageNo: 1, pageSize: 9999 },
    ...filter,
  })

export const getPreSettlementDetail = (id: string) =>
  request.read<AdvanceDetail>(path`order-center/api/grain/personalPreSale/getPreSettlementDetail/${id}`)

/** Returns the loads of a contract for which the seller can get an advance payment. */
export const getPreSettlementPop = (contractNumber: string) =>
  request.read<{
    list?: {
      entryRegistrationNumber: string
      licensePlateNumber: string
      pureWeight: number
      settlementPrice: number
      penaltyAmount?: number
    }[]
    /** Share of the price that is paid in advance: 0.8 means 80 %. */
    yfkbl?: number
  }>(path`order-center/api/grain/personalPreSale/getPreSettlementPop/${contractNumber}`)

export const preSettleEsginCheck = (ids: string[]) => request.read(path`order-center/api/grain/personalPreSale/preSettleEsginCheck/${ids}`)

/** Creates the contract for an advance payment and returns its file id. */
export const saveSettlementReceipt = (body: { codes: string[]; contractNum?: string }) =>
  request.post<string>('order-center/api/grain/personalPreSale/saveSettlementReceipt', body)

/** Returns the URL where the user signs the contract of an advance payment; `ossid` is the contract's file id. */
export const preSettleEsgin = (body: { codes: string[]; ossid: string }) =>
  request.post<string>('order-center/api/grain/personalPreSale/preSettleEsgin', body)

// ---- settlement methods ----

export const regularSettlement = (body: object) => request.post('order-center/api/orderBilling/settlementMethod/regularSettlement', body)

export const checkPricing = (body: object) => request.post('order-center/api/orderBilling/settlementMethod/checkPricing', body)

export const quotedPriceBargainingSettlement = (body: object) =>
  request.post('order-center/api/orderBilling/settlementMethod/quotedPriceBargainingSettlement', body)

export const futuresSettlement = (body: FuturesApplication) =>
  request.post<{ id: string; contractNumber: string }>('order-center/api/orderBilling/settlementMethod/futures', body)

/** Returns the number of the autumn order for which these loads were delivered, if there is one. */
export const getAutumnOrder = (body: FuturesApplication) => request.read<string | null>('order-center/api/autumnOrder/getAutumnOrder', body)

export const queryDeliveryDeadline = (body: { codeList: string[]; contractedQuantity: string; contractCode: string }) =>
  request.read<string>('order-center/api/orderBilling/settlementMethod/queryDeliveryDeadline', body)

export const getGrainReturnLimit = (body: { codeList: string[]; futuresTarget: string; warehouseName: string }) =>
  request.read<GrainReturnLimit>('order-center/api/orderBilling/settlementMethod/queryGrainReturnLimit', body)

export const queryBasisDiff = (body: { warehouseName: string; variety: string }) =>
  request.read<AvailableFuturesContract[]>('order-center/api/basisDiffConfig/queryBasisDiff', body)

// ---- listed prices ----

/** Returns a sentence with the current listed price, to show to the user. */
export const getQuotedPrice = (body: { warehouseName: string; grainCategoryName: string }) =>
  request.read<string>('order-center/api/orderBilling/queryQuotedPrice', body)

export const quotedPriceBargainingLockPrice = (body: { codeList: string[] }) =>
  request.post('order-center/api/orderBilling/quotedPriceBargainingLockPrice', body)

export const queryStandardQuotedPrice = (body: { warehouseName: string; grainCategoryName: string }) =>
  request.read<{ lockPriceMsg?: string; remark?: string }>('order-center/api/orderBilling/queryStandardQuotedPrice', body)

export const secondaryBargainingLockPrice = (body: { contractNumber: string }) =>
  request.post('order-center/api/orderBilling/secondaryBargainingLockPrice', body)

// ---- confirming and signing ----

/** Returns the file id of the settlement contract for these loads. */
export const confirmSettlement = (body: { codeList: string[] }) =>
  request.post<string>('order-center/api/orderBilling/confirmSettlement', body)

/** Returns the URL where the user signs the settlement contract. */
export const confirmSign = (body: { ossId: string }) => request.post<string>('order-center/api/orderBilling/confirmSign', body)

/** Returns the URL where the user signs an order, a contract or an advance payment. */
export const getContractSignUrl = (orderNo: string) =>
  request.get<string>(path`order-center/api/orderUser/contractSignUrl?orderNo=${orderNo}`)

export { getContractSignUrl as advanceContractSignUrl }

export const getContractSignUrlBySignFlowId = (signFlowId: string) =>
  request.get<string>(path`order-center/api/orderUser/getContractSignUrlBySignFlowId?SignFlowId=${signFlowId}`)

// ---- loads that were delivered with an appointment ----

export const getSettlementList = (body: AppointmentLoadQuery) =>
  request.read<NestedData<AppointmentLoads>>('order-center/api/grain/control/settlement/list', body)

export const querySettleInfo = (id?: string) =>
  request.get<NestedData<AppointmentSheet>>(path`order-center/api/grain/control/detail/querySettleInfo?id=${id}`)

export const sendSettleInfo = (
  loads: {
    settlementCode: string
    identityCardNo: string
    grainCollectionTime: string
    settlementType: '1'
    settlementNum: '1'
  }[] = [],
) => request.post('order-center/api/grain/control/sendSettleInfo', loads)
