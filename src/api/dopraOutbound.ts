// Taking grain out of the group's warehouses: the orders, their trucks, and what the consignee signs.
import { readDopra, dopraForward } from './dopra'
import type { RecordList } from './dopra'
import request from './common/request'

/** Kilograms. */
interface OrderAmounts {
  planQuantity?: number
  realQuantity?: number
  shouldQuantity?: number
  unsignedQuantity?: number
}

export interface OutboundOrder extends OrderAmounts {
  /** 0 waits, 1 is leaving, 2 done, 6 paused. */
  status?: number | string
  statusText?: string
  siteName?: string
  customerName?: string
  /** The order's number. */
  commandId?: string
  /** The consignee's entry in it, by which everything else is asked. */
  warehouseOrderConsigneeId?: string
}

/** Some answers are the bare rows. */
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
  /** 1: it is loaded in containers. */
  outboundContainer?: number | string
  consigneeDTOList?: Consignee[]
}

/** The platform wants it there, and empty. */
const token = ''

export const getOutboundSummary = (warehouseOrderConsigneeId: string) =>
  readDopra<OutboundSummary>(16, { warehouseOrderConsigneeId, token })

/** One truck's load on the scale. Kilograms. */
export interface OutboundWeighing {
  tare?: number
  grossWeight?: number
  netWeight?: number
  /** 2: the consignee has signed. */
  signStatus?: number
  checkWeighingCode?: string
  weighingPdfOssId?: string
}

/** Up to two containers with their seals. */
export interface Containers {
  containerNo?: string
  sealNo?: string
  containerNo2?: string
  sealNo2?: string
}

export interface OutboundDriver extends Containers {
  id?: string
  consigneeInfoId?: string
  entryRegistrationId?: string
  warehouseOrderConsigneeId?: string
  commandId?: string
  /** 1 signs in the app, 0 on paper. */
  outboundConfirmMethod?: number | string
  outboundContainer?: number | string
  /** How far the truck has come stands in the first of these that is there, as a word or as a number. */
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

export interface NewDriver extends Containers {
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

/** The entries come as a text within the text. */
export async function getDopraDictionary(key: 'vehicle_type' | 'consignee_outbound_confirm_way'): Promise<DopraDictionaryEntry[]> {
  const { data } = await readDopra<{ dictValue?: string }[]>(21, { dictKeys: [key] })
  return JSON.parse(data?.[0]?.dictValue || '[]')
}

/** `data` is the address of the weighing sheet, as it is. */
export const getWeighingSheet = (checkWeighingCode: string) =>
  dopraForward(22, { checkWeighingCode, signStatus: '', token }, { isWrite: false })

/** Keeps a weighing sheet as a file of the gateway; `file` is the sheet or its local address. */
export const uploadPDF = (file: string | Blob, name: string) =>
  request.uploadFile<{ id: string }>('user-center/api/common/upload/file/name', file, { name, fields: { file: 'pdf', name } })

/** Gives the signing address of the confirmation; `ossId` is the weighing sheet's file id. */
export const launchOutboundConfirmOrder = (order: {
  ossId: string
  checkWeighingCode: string
  applyName: string
  phone: string
  companyName: string
}) => request.post<string | null>('order-center/api/dopra/outboundConfirm/launchOutboundConfirmOrder', order)
