// Contracts whose price follows a futures price: loads, files, price fixing (点价), later deliveries, and fixing a price a second time.
import { path } from './common/request'
import { createClient } from './common/createClient'
import type { AcceptedQuote } from './optionQuote'
import type { ContractFile, SettlementSheet, WeighedLoad } from './settlement'

const request = createClient({
  // prettier-ignore
  numbers: [
    'status', 'contractPrice', 'contractedQuantity', 'deliveredQuantity', 'undeliveredQuantity', 'pricedQuantity',
    'trovellNum', 'settlementNumber', 'settlementAmount', 'advancePaymentAmount', 'unpricedQuantity', 'avgListPrice',
    'parcelInsurancePrice', 'orderScoreDeduction', 'paidDepositAmount', 'pendingPaymentDepositAmount',
    'futuresPricingNum', 'futuresPricingAmount', 'pricingMethod', 'pricingSettlementAmount', 'pureWeight',
    'settlementStatus', 'settlementConfirmStatus', 'signProgress', 'advancePaymentStatus', 'grossWeight', 'tareWeight',
    'netWeight', 'deductionWeight', 'dryConversionQuantity', 'qualityDiscount', 'qualityIncreasePrice',
    'qualityDeductWeight', 'settlementPrice', 'settlementPriceSecond', 'settlementPriceFinal', 'basePrice',
    'summerSpotPrice', 'futuresPricingPrice', 'trovellSettlementPrice', 'deliveryPrice', 'advancePayment',
    'penaltyAmount', 'pricingServiceFee', 'greenChannelFee', 'agriculturalRewardPoints', 'remainingPayableAmount',
    'pricingQuantity', 'pricingPrice', 'valueType', 'modificationCount', 'quantity', 'operationAction', 'currentStatus',
    'pricingUnitPrice', 'remainingPricingPeriod', 'unPricedQuantity', 'trovellQuantity', 'futuresPricingMin',
    'futuresRepricingMin', 'listRepricingMin',
  ],
  flags: ['checkAllOfThem'],
  lists: ['pricingList', 'trovellList', 'qualityDetails', 'pricingRecordList'],
})

/** Weights in tonnes, prices in yuan per tonne. */
export interface FuturesContract {
  id: string
  contractNumber: string
  /** Status of the contract: 0 and 1 to be signed, 2 to 7 in review, 8 in force, 9 to be confirmed, 10 done, 11 and 12 failed. */
  status: number
  /** Code of the futures contract that determines the price. */
  contractCode: string
  /** "5": a summer contract. */
  settlementType?: string
  contractPrice: number
  grainAttribute: string
  storageLocation: string
  templatecode?: string
  contractedQuantity: number
  deliveredQuantity?: number
  undeliveredQuantity?: number
  pricedQuantity?: number
  trovellNum?: number
  deliveryDeadline?: string
  pricingDeadline?: string
  settlementNumber?: number
  settlementAmount?: number
  advancePaymentAmount?: number
  /** "1", "3" and "4": the seller can get an advance payment. */
  grainReturnStatus?: string
  /** Agreement that allows a later delivery. `status` 4: to be signed. */
  basisDelayApplyDTO?: { id: string; status: number; contractOssId?: string }
}

export interface FuturesContractDetail extends FuturesContract {
  customerName?: string
  /** The group's company that signed the contract. */
  signCompany?: string
  futuresConfirmationTime?: string
  grainDeliverEndDate?: string
  /** File id of the contract. */
  contractLink?: string
  unpricedQuantity?: number
  /** 1: the contract can be settled; 2: it is being settled. */
  showSettlementButton?: string | number
  avgListPrice?: number
  parcelInsurancePrice?: number
  orderScoreDeduction?: number
  paidDepositAmount?: number
  pendingPaymentDepositAmount?: number
  depositReceiverName?: string
  depositReceiverAccount?: string
  depositReceiverBank?: string
  pricingList?: {
    pricingNumber: string
    contractNumber: string
    futuresPricingDate: string
    futuresPricingNum: number
    futuresPricingAmount: number
    /** How the price was fixed: 1 by the seller, 2 automatically. */
    pricingMethod: number
    /** 0: the seller has to confirm. */
    status: number
  }[]
  trovellList?: {
    id?: string
    trovellId?: string
    contractNumber: string
    pricingNumber: string
    trovellDate: string
    trovellNum: number
    futuresPricingAmount: number
    pricingSettlementAmount: number
    pricingMethod: number
    /** 9: price not fixed yet; 14: the seller has to confirm. */
    status: number
  }[]
}

/** The seller's order to fix the price of some tonnes as soon as the futures price reaches `pricingPrice` (点价). */
export interface PricingOrder {
  pricingNumber: string
  /** 1 waiting for the price, 2 price fixed, 3 being settled, 4 settled, 5 being revoked, 6 revoked, 7 failed. */
  status: number
  associatedContractNumber: string
  associatedDeliveryNumber?: string
  storageLocation?: string
  grainAttribute?: string
  pricingQuantity: number
  pricingPrice: number
  pricingTime?: string
  /** How the price is fixed: 1 by the seller, 2 automatically. */
  pricingMethod?: number
  /** 1: the seller can neither change nor revoke this order. */
  valueType?: number
  modificationCount?: number
  /** Reason of the failure. The misspelling is the backend's. */
  reson?: string
  settlementType?: string
  type?: string
  contractPrice?: number
  settlementAmount?: number
  /** 1 to be signed, 2 being settled, 3 done, 4 to be settled. */
  signProgress?: number
  trovellList?: {
    id: string
    contractNumber: string
    quantity: number
    basePrice: number
    deliveryPrice: number
    settlementPrice: number
  }[]
}

export interface PricingOrderDetail extends PricingOrder {
  customerName?: string
  signCompany?: string
  pricingRecordList?: {
    pricingTime: string
    pricingQuantity: number
    pricingPrice: number
    /** What happened to the order: 1 ordered, 2 changed, 3 revoked, 4 executed automatically, 5 confirmed. */
    operationAction: number
    currentStatus?: number
  }[]
}

export interface PricingRequest {
  associatedContractNumber?: string
  associatedDeliveryNumber?: string | null
  pricingPrice?: string | number
  pricingQuantity?: string | number
  pricingMethod?: string | number
  codeList?: string[]
  summerFutureReq?: PricingRequest[]
}

/** For each settlement method: the minimum tonnes, and why the method isn't possible for the selected loads. */
export interface SettlementLimits {
  futuresPricingMin?: number
  futuresRepricingMin?: number
  listRepricingMin?: number
  futuresPricingErrorMessage?: string
  futuresRepricingErrorMessage?: string
  listRepricingErrorMessage?: string
}

/** A new or renewed contract, passed to the result page. */
export interface NewContract {
  id: string
}

// ---- contracts ----

/** Returns contracts with one of the given `status` values (empty list: all). `type` 1: contracts that can get price protection. */
export const getFuturesContracts = (body: { status: string[] } | { type: 1 }) =>
  request.read<FuturesContract[]>('order-center/api/order/futures/getContracts', body)

export const getContractDetail = (id: string) => request.read<FuturesContractDetail>(path`order-center/api/order/futures/getContract/${id}`)

export const getContractsByContractNumber = (body: { contractNumber: string }) =>
  request.read<FuturesContract>('order-center/api/order/futures/getContractsByContractNumber', body)

export const viewContractPdf = (id: string) => request.read<ContractFile | null>(path`order-center/api/order/futures/viewContractPdf/${id}`)

/** Prepares the signature and returns the URL where the user signs. */
export const futuresSgin = (id: string) => request.post<string>(path`order-center/api/order/futures/esgin/${id}`)

export const getCarDetail = (id: string) => request.read<WeighedLoad[]>(path`order-center/api/order/futures/getCarDetail/${id}`)

export const queryDeliveryVehicle = (body: { contractNumber: string }) =>
  request.read<WeighedLoad[]>('order-center/api/order/futures/queryVehicle', body)

export const getCarDetailByPriceNumber = (body: { pricingNumber?: string; associatedContractNumber?: string; statusList?: number[] }) =>
  request.read<WeighedLoad[]>('order-center/api/order/futures/getCarDetailByPriceNumber', body)

export const getSettlementReceiptByContractId = (contractId: string) =>
  request.read<SettlementSheet[]>(path`order-center/api/order/futures/settlementReceipt/${contractId}`)

export const checkSettlement = (id: string) => request.read(path`order-center/api/order/futures/checkSettlement/${id}`)

export const judgeExistEffectOrderContract = () => request.read<boolean>('order-center/api/order/judgeExistEffectOrderContract')

// ---- orders to fix the price of a contract's grain ----

export const getPriceListByContractNo = (body: { contractNumber: string; statusList: number | number[] }) =>
  request.read<PricingOrder[]>('order-center/api/order/pricing/getPriceListByContractNo', body)

/** Returns the pricing orders whose grain isn't settled yet. */
export const getPriceList = (body: { contractNumber?: string }) =>
  request.read<PricingOrder[]>('order-center/api/order/pricing/getPriceListByStatus', body)

/** Returns a list. Its first entry is the pricing order with this `pricingNumber`. */
export const getPriceDetailByContractNo = (body: { pricingNumber: string; contractNumber: string }) =>
  request.read<PricingOrderDetail[]>('order-center/api/order/pricing/getPriceDetailByContractNo', body)

export const getPricingRecordByPricingNumber = (pricingNumber: string) =>
  request.read<{
    associatedDeliveryNumber?: string
    associatedContractNumber: string
    pricingPrice: number
    pricingQuantity: number
    basePrice?: number
  }>(path`order-center/api/order/pricing/getPricingRecordByPricingNumber/${pricingNumber}`)

/** Returns a single record, although the endpoint is called a list. */
export const getPricingRecordListByContractNo = (contractNumber: string) =>
  request.read<{ pricingTime: string; pricingUnitPrice: number; pricingStatusName: string } | null>(
    path`order-center/api/order/pricing/getPricingRecordListByContractNo/${contractNumber}`,
  )

/** Returns the tonnes without a fixed price, and the seconds left to fix it (`remainingPricingPeriod`). */
export const queryPricingParameter = (contractNumber: string) =>
  request.read<{
    remainingPricingPeriod?: number
    unPricedQuantity?: number
    trovellQuantity?: number
    /** true: loads without price protection can only be priced all together. */
    checkAllOfThem?: boolean
  }>(path`order-center/api/order/pricing/queryPricingParameter/${contractNumber}`)

/** Submits a pricing order. `pricingMethod` is 1 (manual) unless the caller sets it. */
export const applyFuturesPricing = (order: PricingRequest) =>
  request.post<{ pricingNumber: string; associatedContractNumber?: string }[]>('order-center/api/order/pricing/applyFuturesPricing', {
    pricingMethod: 1,
    ...order,
  })

export const updateFuturesPricing = (body: { pricingPrice: string | number; pricingNumber: string }) =>
  request.post('order-center/api/order/pricing/updateFuturesPricing', body)

export const cancelFuturesPricing = (body: { pricingNumber: string }) =>
  request.post('order-center/api/order/pricing/cancelFuturesPricing', body)

/** `associatedDeliveryNumber` is the contract number here. */
export const confirmFuturesPricing = (body: { associatedDeliveryNumber: string; pricingNumber: string }) =>
  request.post('order-center/api/order/pricing/confirmFuturesPricing', body)

/** Estimates how much the price protections in `codeList` pay if the price reaches `targetPrice`. */
export const getByContractNoList = (body: { codeList: string[]; targetPrice: string | number }) =>
  request.read<{ basePrice: number; deliveryPrice: number; quantity: number; settlementPrice: number }[]>(
    'order-center/api/order/pricing/getByContractNoList',
    body,
  )

export const getSettlementListByPricingNumber = (body: { pricingNumber: string }) =>
  request.read<SettlementSheet[]>('order-center/api/order/pricing/getSettlementListByPricingNumber', body)

export const getSettlementListByContractNo = (contractNumber: string) =>
  request.read<SettlementSheet[]>('order-center/api/order/pricing/getSettlementListByContractNo', { contractNumber })

export const checkFuturesPriceSettlement = (body: { pricingNumber: string }) =>
  request.read('order-center/api/order/pricing/CheckFuturesPriceSettlement', body)

// ---- requests to postpone a contract's delivery ----

export const applyDelay = (body: { applicantType: 0; contractNumber: string }) =>
  request.post('order-center/api/basisDelayApply/saveOrUpdate', body)

/** Returns the URL where the user signs the request to postpone the delivery. */
export const delayApplySign = (id: string) => request.post<string>(path`order-center/api/basisDelayApply/esign/${id}`)

export const getBasisDelayApply = (id: string) =>
  request.read<{ applyTime: string; changeContractNumber: string; contractOssId?: string }[]>(
    path`order-center/api/basisDelayApply/getBasisDelayApply/${id}`,
  )

// ---- autumn orders: settlement method, and fixing a price a second time ----

export const settleCheck = (body: { codeList: string[]; grainCategory: string }) =>
  request.read<SettlementLimits>('order-center/api/autumnOrder/settlementMethod/submitCheck', body)

export const configSettlement = (id: string) => request.post(path`order-center/api/autumnOrder/settlementMethod/configSettlement/${id}`)

export const futuresRepricingApply = (body: { codeList: string[]; contractNumber: string; grainCategory: string }) =>
  request.post('order-center/api/autumnOrder/settlementMethod/futuresRepricingApply', body)

export const futuresRepricingSettlementMethod = (body: AcceptedQuote & { codeList: string[]; id: string }) =>
  request.post<NewContract>('order-center/api/autumnOrder/settlementMethod/futuresRepricingSettlementMethod', body)

export const getSecondStickerPriceConfig = (body: { companyName: string; grainCategory: 5 | 9 }) =>
  request.read<{ id: string; futuresTarget: string }[]>('order-center/api/autumnOrder/settlementMethod/getSecondStickerPriceConfig', body)

export const submitStickerPrice = (body: {
  deliveryId: string
  deliveryPrice: number
  endDate: string
  contractCode: string
  volumeVersion: string
  underlyingCode: string
  codeList: string[]
  grainCategory: string
  secondBargainingLimitConfigId: string
}) => request.post<NewContract>('order-center/api/autumnOrder/settlementMethod/stickerPrice', body)

/** Returns loads for which the seller can postpone the deadline of the second price fixing. */
export const getFuturesSecondPointVehicle = (body: { contractNumber: string }) =>
  request.read<(WeighedLoad & { settlementPrice: number; storageLocation: string; grainAttribute: string })[]>(
    'order-center/api/autumnOrder/futuresSecondPoint/renewal/getVehicle',
    body,
  )

export const renewalContract = (body: AcceptedQuote & { codeList: string[] }) =>
  request.post<NewContract>('order-center/api/autumnOrder/futuresSecondPoint/renewalContract', body)

// ---- endpoints that no page uses yet ----

export const submitFuturesSecondPoint = (body: object) =>
  request.post('order-center/api/autumnOrder/settlementMethod/futuresSecondPoint', body)
