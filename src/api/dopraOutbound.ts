// Outbound orders (grain that leaves the group's warehouses), their trucks, and the confirmations that the consignee signs.
import { readDopra, dopraForward } from './dopra'
import type { RecordList } from './dopra'
import request from './common/request'

/** Quantities in kilograms. */
interface OrderAmounts {
  planQuantity?: number
  realQuantity?: number
  shouldQuantity?: number
  unsignedQuantity?: number
}

export interface OutboundOrder extends OrderAmounts {
  /** 0 waiting, 1 in progress, 2 done, 6 paused. */
  status?: number | string
  statusText?: string
  siteName?: string
  customerName?: string
  /** Order number. */
  commandId?: string
  /** Id of the part of the order that this consignee receives. Most requests in this file need it. */
  warehouseOrderConsigneeId?: string
}

/** Returns outbound orders. `data` is a list, or an object with the list in `records`. */
export const getOutboundOrders = (query: { consigneeIdentityCardNo: string; status: '' | number; pageNum: number; pageSize: number }) =>
  readDopra<RecordList<OutboundOrder> | OutboundOrder[]>(15, query)

export interface Consignee {
  consigneePhone?: string
  phone?: string
  consigneeInfoId?: string
  id?: string
  name?: string
}

export interface OutboundSummary extends OutboundOrder {
  siteId?: string | number
  productCategoriesName?: string
  warehouseDate?: string
  /** 1: loaded in containers. */
  outboundContainer?: number | string
  consigneeDTOList?: Consignee[]
}

/** The warehouse platform requires a field named `token`, but it must be empty. */
const token = ''

export const getOutboundSummary = (warehouseOrderConsigneeId: string) =>
  readDopra<OutboundSummary>(16, { warehouseOrderConsigneeId, token })

/** Weights of one load, in kilograms. */
export interface OutboundWeighing {
  tare?: number
  grossWeight?: number
  netWeight?: number
  /** 2: the consignee has signed. */
  signStatus?: number
  checkWeighingCode?: string
  weighingPdfOssId?: string
}

/** Numbers of up to two containers and of their seals. */
export interface ContainerNumbers {
  containerNo?: string
  sealNo?: string
  containerNo2?: string
  sealNo2?: string
}

export interface OutboundDriver extends ContainerNumbers {
  id?: string
  consigneeInfoId?: string
  entryRegistrationId?: string
  warehouseOrderConsigneeId?: string
  commandId?: string
  /** How the consignee confirms the received grain: 1 with an electronic signature, 0 on paper. */
  outboundConfirmMethod?: number | string
  outboundContainer?: number | string
  /** The next four fields can contain the truck's state, as a text or a number. The first one with a value counts. */
  inHouseStatus?: string | number | null
  status?: string | number | null
  entranceStatus?: string | number | null
  consigneeStatus?: string | number | null
  driver?: string
  carType?: string | number
  carNumber?: string
  predictStartDate?: string
  predictEndDate?: string
  highlight?: boolean
  outboundConfirmOrderList?: OutboundWeighing[]
}

export const getOutboundDrivers = (order: { warehouseOrderConsigneeId: string; commandId: string; inHouseStatus: string }) =>
  readDopra<OutboundDriver[]>(17, { ...order, token })

export interface NewDriver extends ContainerNumbers {
  warehouseOrderConsigneeId: string
  driver: string
  carType: string
  carNumber: string
  predictStartDate: string
  predictEndDate: string
  outboundConfirmMethod: 1
  outboundContainer?: number | string
}

export const addOutboundDriver = (driver: NewDriver) => dopraForward(18, { ...driver, token })
export const switchConfirmMethod = (driver: OutboundDriver) => dopraForward(19, driver)
export const deleteOutboundDriver = (driver: { id: string; warehouseOrderConsigneeId: string }) => dopraForward(20, { ...driver, token })

export type DopraDictionaryEntry = { key: string | number; value: string | number }

/** Returns the entries of a dictionary. The response has them as JSON text in `dictValue`. */
export async function getDopraDictionary(key: 'vehicle_type' | 'consignee_outbound_confirm_way'): Promise<DopraDictionaryEntry[]> {
  const { data } = await readDopra<{ dictValue?: string }[]>(21, { dictKeys: [key] })
  return JSON.parse(data?.[0]?.dictValue || '[]')
}

/** The reply's `data` is the URL of the weighing sheet (the document with the weights), not JSON. */
export const getWeighingSheet = (checkWeighingCode: string) =>
  dopraForward(22, { checkWeighingCode, signStatus: '', token }, { isWrite: false })

/** Uploads the PDF of a weighing sheet. `file` is a Blob or a local URL. */
export const uploadPDF = (file: string | Blob, name: string) =>
  request.uploadFile<{ id: string }>('user-center/api/common/upload/file/name', file, {
    fileName: name,
    otherFields: { file: 'pdf', name },
  })

/** Returns the URL where the consignee signs the weighing sheet; `ossId` is the sheet's file id. */
export const launchOutboundConfirmOrder = (order: {
  ossId: string
  checkWeighingCode: string
  applyName: string
  phone: string
  companyName: string
}) => request.post<string | null>('order-center/api/dopra/outboundConfirm/launchOutboundConfirmOrder', order)
