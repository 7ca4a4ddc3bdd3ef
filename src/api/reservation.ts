// Reservations: the seller books a sale to a depot and can request help, such as a truck. Also: who may use the green channel (fast lane).
import { path } from './common/request'
import { createClient } from './common/createClient'
import type { PageRequest } from './common/page'
import type { Depot } from './home'
import type { SaleBooking } from './saleBook'

const request = createClient({
  // prettier-ignore
  numbers: [
    'dopraFlag', 'settlementMethodCode', 'totalGroundYield', 'grainReturn', 'performanceYield', 'grainReturnedLimit',
    'grainReturnedCompleted', 'grainRemaining', 'grainType', 'codeColorFlag', 'bookStatus', 'grainWeight',
  ],
  flags: ['showTransportationDetail', 'prepay'],
  lists: ['list', 'orderPlantingList', 'grainSaleImageList'],
})

export { postSelectCloseTypeFlag as selectFlag } from './order'
export { getGrainList as getGrainSellList } from './saleBook'

/** What the booked grain belongs to: 1 no contract, 2 a sale order, 3 a cooperation agreement with the grain bank. */
export type BookingKind = 1 | 2 | 3

/** A sale order for which grain still has to be delivered. */
export interface DeliverableOrder {
  orderNo: string
  /** 1: the price of the delivery day applies; 2: the seller fixes the price later. */
  settlementMethodCode: number
  warehouseId: string
  platformId?: string
  companyId?: string
  totalGroundYield?: number
  grainReturn?: number
}

export interface CooperationProtocol {
  protocolCode: string
  warehouseId: string
  platformId?: string
  companyId?: string
}

export interface OrderDelivery {
  warehouseId: string
  warehouseName: string
  companyId: string
  grainReturn: number
  performanceYield: number
  grainCategoryId: string
  grainCategoryName: string
  orderPlantingList?: { cropCategoryName: string }[] | null
}

export interface ProtocolDelivery {
  grainVariety: string
  grainThird: string
  platformId: string
}

/** How much grain the farmer may still deliver, in jin (500 g). */
export interface DeliveryLimit {
  grainReturnedLimit: number
  grainReturnedCompleted: number
  grainRemaining: number
}

export interface BookingForm {
  graintype: BookingKind
  /** The depot's name. The backend expects it here and in `warehouseName`. */
  name: string
  grainCategoryId: number | string
  grainCategoryDesc: string
  grainCategoryName?: string
  seedType?: string
  warehouseId: number | string
  warehouseName: string
  /** Number of the order or cooperation agreement that the grain belongs to. */
  booknum: string
  companyId?: string
  platformId?: string
  grainReturn?: number | string
  performanceYield?: number | string
  payType?: number | string
  prepay: boolean
  /** Booked quantity in tonnes. */
  grainWeight: number | string
  /** Codes of the help that the seller needs: 1 a truck, 2 machines, 3 people on site, 4 none, 5 other. */
  helpCategory: string[]
  helpComment?: string
  pickupStartDate: string
  pickupEndDate: string
  detailAddress: string
  detail_address_longitude: number | string
  detail_address_latitude: number | string
  cardId?: string
  bankCardFront: string
  idCardFront: string
  idCardBack: string
  mobile: string
  verify?: string
  greenChannel: string
  /** When the truck will queue in the green channel: index of the two-hour period, starting at 0. */
  deliveryTimeRange: number | ''
  grainSaleImageList: string[]
}

// ---- depots and the grain that they accept ----

/** Returns all depots. */
export const libraryPoint = () => request.read<Depot[]>('product-center/api/grain/vq-warehouse/list')

/** Returns one page of a company's depots. */
export const libraryPointPing = (query: PageRequest & { companyId: string }) =>
  request.read<{ list: Depot[] }>('/product-center/api/grain/vq-warehouse/pageList', query)

export interface GrainKind {
  id: number
  name: string
}

export const foodTypes = (depot: { id: number | string }) =>
  request.read<GrainKind[]>('product-center/api/grain/grain-category/listCategoryByWarehouse', depot)

interface GreenChannelQuery {
  userId: number | string
  warehouseId: number | string
}

/** Whether the user may bring grain without a contract through the green channel. `data` is a boolean, or the text "true" or "false". */
export const getPassed = ({ userId, warehouseId }: GreenChannelQuery) =>
  request.get<string | boolean>(path`product-center/api/warehouse/canUserGreenChannel/${userId}/${warehouseId}`)

/** Whether the user may bring grain of a sale order through the green channel. */
export const getPassedGrain = ({ userId, warehouseId }: GreenChannelQuery) =>
  request.get<string | boolean>(path`product-center/api/warehouse/canUserGreenChannel/${userId}/${warehouseId}/2`)

/** Whether the user may bring grain of a cooperation agreement with the grain bank through the green channel. */
export const getPassedBankGrain = ({ userId, warehouseId }: GreenChannelQuery) =>
  request.get<string | boolean>(path`product-center/api/warehouse/canUserGreenChannel/${userId}/${warehouseId}/3`)

// ---- orders and cooperation agreements for which grain can be delivered ----

// On the gateway, this path ends with a space. It is written as %20 because browsers remove a space at the end.
export const queryOrderInfo = () => request.read<DeliverableOrder[]>('order-center/api/order/queryOrderInfo%20')

export const queryCooperationProtocol = () =>
  request.read<CooperationProtocol[]>('order-center/api/grainBank/cooperationProtocol/queryCooperationProtocol')

export const getPassData = (order: { orderNo: string }) => request.read<OrderDelivery>('order-center/api/orderGrain/getOrderInfo', order)

export const getPassBankData = (protocol: { protocolCode: string }) =>
  request.read<ProtocolDelivery>('order-center/api/grainBank/cooperationProtocol/getProtocolByCode', protocol)

export const getReturnedLimit = (query: {
  farmerId: string
  warehouseId: number | string
  orderNo: string
  grainType: BookingKind
  grainCategoryId: number | string
  grainCategoryName: string
}) => request.read<DeliveryLimit>('order-center/api/grain/saleBook/getReturnedLimit', query)

// ---- bookings ----

export const submitOrder = (form: BookingForm) => request.post<{ id: string }>('order-center/api/grain/saleBook/insert', form)

/** A saved booking with the fields of `BookingForm`. Some fields are missing if the booking was made in another form. */
export interface BookingDetail extends SaleBooking, Partial<Omit<BookingForm, keyof SaleBooking | 'helpCategory' | 'graintype'>> {
  grainType?: BookingKind
  /** JSON text of the list that `BookingForm` has in this field. */
  helpCategory?: string | null
  bookNum?: string
  bankCardNo?: string
  phone?: string
  /** 1: the green-channel quota for this grain is used up. */
  codeColorFlag?: number
  proviceName?: string
  cityName?: string
  areaName?: string
  streetName?: string
}

export const getDetail = (query: { id: string }) => request.get<BookingDetail | null>('order-center/api/grain/saleBook/getDetail', query)

/** Closes a booking. */
export const delDetail = (id: string) => request.get(path`order-center/api/grain/saleBook/close/${id}`, {}, { isWrite: true })

// ---- endpoints that no page uses yet ----

export const getPassNum = () => request.read('order-center/api/orderGrain/getOrderGrainList')
export const getPassBankNum = () => request.read('order-center/api/grainBank/cooperationProtocol/getProtocolCodes')
export const getCode = (query: object) => request.get('bff-farmer/weChat/pickUpQrCode', query)
