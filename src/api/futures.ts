// Contracts that settle grain against futures prices: their cars, files, price fixing, delays and second pricing.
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
  /** 0 and 1 to be signed, 2 to 7 under review, 8 in force, 9 to be confirmed, 10 done, 11 and 12 failed. */
  status: number
  /** The futures contract that the price follows. */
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
  /** "1", "3" and "4" allow an advance. */
  grainReturnStatus?: string
  /** Status 4: the agreement on a later delivery waits for the signature. */
  basisDelayApplyDTO?: { id: string; status: number; contractOssId?: string }
}

export interface FuturesContractDetail extends FuturesContract {
  customerName?: string
  /** The group's company that signed. */
  signCompany?: string
  futuresConfirmationTime?: string
  grainDeliverEndDate?: string
  /** File id of the contract. */
  contractLink?: string
  unpricedQuantity?: number
  /** 1 may be settled, 2 is being settled. */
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
    /** 1 by hand, 2 by itself. */
    pricingMethod: number
    /** 0: waits for the seller's word. */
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
    /** 9 not priced yet, 14 waits for the seller's word. */
    status: number
  }[]
}

/** An order to price a quantity at a futures price. */
export interface Pricing {
  pricingNumber: string
  /** 1 running, 2 done, 3 being settled, 4 settled, 5 being revoked, 6 revoked, 7 failed. */
  status: number
  associatedContractNumber: string
  associatedDeliveryNumber?: string
  storageLocation?: string
  grainAttribute?: string
  pricingQuantity: number
  pricingPrice: number
  pricingTime?: string
  /** 1 by hand, 2 by itself. */
  pricingMethod?: number
  /** 1: may be neither changed nor revoked. */
  valueType?: number
  modificationCount?: number
  /** Why it failed. */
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

export interface PricingDetail extends Pricing {
  customerName?: string
  signCompany?: string
  pricingRecordList?: {
    pricingTime: string
    pricingQuantity: number
    pricingPrice: number
    /** 1 ordered, 2 changed, 3 revoked, 4 by the system, 5 confirmed. */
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

/** Which ways of settlement the chosen cars allow: least tonnes, and reasons against each, joined by commas. */
export interface SettlementModes {
  futuresPricingMin?: number
  futuresRepricingMin?: number
  listRepricingMin?: number
  futuresPricingErrorMessage?: string
  futuresRepricingErrorMessage?: string
  listRepricingErrorMessage?: string
}

/** A new or renewed contract; the result page takes it whole. */
export interface NewContract {
  id: string
}

// ---- contracts ----

/** All contracts by their `status` (an empty list for all), or with `type` 1 those that may take price protection. */
export const getFuturesContracts = (body: { status: string[] } | { type: 1 }) =>
  request.read<FuturesContract[]>('order-center/api/order/futures/getContracts', body)

export const getContractDetail = (id: string) => request.read<FuturesContractDetail>(path`order-center/api/order/futures/getContract/${id}`)

export const getContractsByContractNumber = (body: { contractNumber: string }) =>
  request.read<FuturesContract>('order-center/api/order/futures/getContractsByContractNumber', body)

export const viewContractPdf = (id: string) => request.read<ContractFile | null>(path`order-center/api/order/futures/viewContractPdf/${id}`)

/** Starts the signing and gives its address. */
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

// ---- price fixing ----

export const getPriceListByContractNo = (body: { contractNumber: string; statusList: number | number[] }) =>
  request.read<Pricing[]>('order-center/api/order/pricing/getPriceListByContractNo', body)

/** Pricings that wait to be settled. */
export const getPriceList = (body: { contractNumber?: string }) =>
  request.read<Pricing[]>('order-center/api/order/pricing/getPriceListByStatus', body)

/** The first entry is the pricing asked for. */
export const getPriceDetailByContractNo = (body: { pricingNumber: string; contractNumber: string }) =>
  request.read<PricingDetail[]>('order-center/api/order/pricing/getPriceDetailByContractNo', body)

export const getPricingRecordByPricingNumber = (pricingNumber: string) =>
  request.read<{
    associatedDeliveryNumber?: string
    associatedContractNumber: string
    pricingPrice: number
    pricingQuantity: number
    basePrice?: number
  }>(path`order-center/api/order/pricing/getPricingRecordByPricingNumber/${pricingNumber}`)

/** One record, despite the name. */
export const getPricingRecordListByContractNo = (contractNumber: string) =>
  request.read<{ pricingTime: string; pricingUnitPrice: number; pricingStatusName: string } | null>(
    path`order-center/api/order/pricing/getPricingRecordListByContractNo/${contractNumber}`,
  )

/** `remainingPricingPeriod` in seconds. */
export const queryPricingParameter = (contractNumber: string) =>
  request.read<{
    remainingPricingPeriod?: number
    unPricedQuantity?: number
    trovellQuantity?: number
    /** Loads without price protection can only be priced all together. */
    checkAllOfThem?: boolean
  }>(path`order-center/api/order/pricing/queryPricingParameter/${contractNumber}`)

/** Priced by hand unless the order says otherwise. */
export const applyFuturesPricing = (order: PricingRequest) =>
  request.post<{ pricingNumber: string; associatedContractNumber?: string }[]>('order-center/api/order/pricing/applyFuturesPricing', {
    pricingMethod: 1,
    ...order,
  })

export const updateFuturesPricing = (body: { pricingPrice: string | number; pricingNumber: string }) =>
  request.post('order-center/api/order/pricing/updateFuturesPricing', body)

export const cancelFuturesPricing = (body: { pricingNumber: string }) =>
  request.post('order-center/api/order/pricing/cancelFuturesPricing', body)

/** `associatedDeliveryNumber` carries the contract number. */
export const confirmFuturesPricing = (body: { associatedDeliveryNumber: string; pricingNumber: string }) =>
  request.post('order-center/api/order/pricing/confirmFuturesPricing', body)

/** What the price protections in `codeList` give at a target price. */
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

// ---- later delivery ----

export const applyDelay = (body: { applicantType: 0; contractNumber: string }) =>
  request.post('order-center/api/basisDelayApply/saveOrUpdate', body)

/** Gives the signing address. */
export const delayApplySign = (id: string) => request.post<string>(path`order-center/api/basisDelayApply/esign/${id}`)

export const getBasisDelayApply = (id: string) =>
  request.read<{ applyTime: string; changeContractNumber: string; contractOssId?: string }[]>(
    path`order-center/api/basisDelayApply/getBasisDelayApply/${id}`,
  )

// ---- autumn orders: way of settlement and second pricing ----

export const settleCheck = (body: { codeList: string[]; grainCategory: string }) =>
  request.read<SettlementModes>('order-center/api/autumnOrder/settlementMethod/submitCheck', body)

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

/** The cars whose second pricing may be prolonged. */
export const getFuturesSecondPointVehicle = (body: { contractNumber: string }) =>
  request.read<(WeighedLoad & { settlementPrice: number; storageLocation: string; grainAttribute: string })[]>(
    'order-center/api/autumnOrder/futuresSecondPoint/renewal/getVehicle',
    body,
  )

export const renewalContract = (body: AcceptedQuote & { codeList: string[] }) =>
  request.post<NewContract>('order-center/api/autumnOrder/futuresSecondPoint/renewalContract', body)

// ---- offered by the backend as well; no page asks for them yet ----

export const submitFuturesSecondPoint = (body: object) =>
  request.post('order-center/api/autumnOrder/settlementMethod/futuresSecondPoint', body)
