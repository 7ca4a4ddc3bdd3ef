// The group's warehouse platform. Most of it is reached through one call that forwards numbered operations.
import request, { path } from './common/request'
import type { PageOf, PageRequest } from './common/page'

/**
 * Runs an operation of the warehouse platform. What it answers comes as JSON text in `data`, to be read with `readJson`;
 * only the weighing sheet's is a plain address.
 */
export const dopraForward = (operation: number, parameters: object) =>
  request.post<string | null>('order-center/admin/grainBank/dopra/forward', {
    url: operation,
    data: JSON.stringify(parameters),
  })

// ---- bringing grain in ----

/** A protocol under which grain may be brought in. */
export interface IntakeProtocol {
  protocolCode: string
  grainSub: string
  /** Tonnes. */
  planAmount: number
  secondParty: string
  platformId: string
}

export const queryCooperationProtocolForDopra = (query: PageRequest & { idCardNo: string }) =>
  request.post<PageOf<IntakeProtocol> & { empty?: boolean }>(
    'order-center/api/grainBank/cooperationProtocol/queryCooperationProtocolForDopra',
    query,
  )

export interface PlatformDepot {
  id: string
  name: string
  simpleName?: string
  detailAddress?: string
  companyName?: string
}

export const dopraWarehouses = (query: PageRequest & { platformId: string }) =>
  request.post<PageOf<PlatformDepot>>('product-center/admin/grain/vq-warehouse/dopraWarehouses', query)

/** Kilograms already delivered under a protocol. */
export const getWeightJz = (protocolCode: string) =>
  request.post<number | null>(path`order-center/api/grainBank/cooperationProtocol/getWeightJz/${protocolCode}`)

export interface StoredLoad {
  code: string
  /** 1: pledged. */
  status: number
  /** Kilograms. */
  weightJz: number
}

/** The loads behind a receipt, in titled groups. */
export const getWarehouseReceiptWeightJz = (receipt: { idCard: string; warehouseName: string; stockName: string }) =>
  request.post<Record<string, StoredLoad[]> | null>('order-center/api/grainBank/warehouseReceipt/getWeightJz', receipt)

export interface IntakeRegistration {
  code: string
  /** Number plate. */
  salePersonnelCph?: string
  goodstypename?: string
  goodsname?: string
  /** Kilograms. */
  weightCz?: number
  datePjrq?: string
  companypurchaseplacename?: string
  stockhouselocationname?: string
  /** What was measured depends on the grain. */
  [quality: string]: string | number | undefined
}

export const getIntoRegistDetail = (code: string) =>
  request.post<IntakeRegistration | null>(path`order-center/api/grainBank/warehouseReceipt/getIntoRegistDetail/${code}`)

// ---- stored grain that changes hands ----

export interface GrainTransfer {
  id: string
  transferNo: string
  fileId?: string
  signUrl?: string
  status: number
  signStatus: number
}

/** How many letters wait for this party's signature. */
export const getSigndCountByCardNum = (party: { firstPartyNumber: string }) =>
  request.post<number | null>('order-center/admin/goodsOwnershipTransfer/getSigndCountByCardNum', party)

/** `status` and `signStatus` are lists of numbers, joined by commas. */
export const getSigndByCardNumList = (query: {
  firstPartyNumber: string
  signStatus: string
  status: string
  orderSc?: number
}) => request.post<GrainTransfer[] | null>('order-center/admin/goodsOwnershipTransfer/getSigndByCardNumList', query)

/** Gives the signing address. */
export const firstSigndByid = (letter: { customerType: 'enterprise' | 'farmer'; firstPartyNumber: string; id: string }) =>
  request.post<string | null>('order-center/admin/goodsOwnershipTransfer/firstSigndByid', letter)

// ---- taking grain out ----

/** Gives the signing address of the confirmation; `ossId` is the weighing sheet's file id. */
export const launchOutboundConfirmOrder = (order: {
  ossId: string
  checkWeighingCode: string
  applyName: string
  phone: string
  companyName: string
}) => request.post<string | null>('order-center/api/dopra/outboundConfirm/launchOutboundConfirmOrder', order)
