// How much grain a seller may still deliver, bookings of future sales, and page-visit tracking.
import { type Reply } from './common/request'
import { createClient } from './common/createClient'
import type { PageRequest } from './common/page'

const request = createClient({
  // prettier-ignore
  numbers: [
    'grainTotal', 'grainCompleted', 'grainBooking', 'grainSurplus', 'subsidyArea', 'farmerYield', 'plotArea',
    'settlementMethodCode', 'grainRemaining', 'cornSubsidyArea', 'soyaSubsidyArea', 'greenChannelQuantity',
    'bookStatus', 'grainWeight',
  ],
  flags: ['showTransportationDetail', 'greenChannel'],
  lists: ['quotaRatioDTOS', 'orderFarmerDTOS', 'books', 'basisVqWarehouseGrainDTOList', 'vqWarehouseGrainDTOList'],
})

/** Grain that the seller may still deliver, in tonnes. */
export interface DeliverableGrain {
  /** Quantities for each grain variety. */
  quotaRatioDTOS: {
    grainVarietyId: number | string
    grainVarietyName: string
    grainTotal: number
    grainCompleted: number
    grainBooking: number
    grainSurplus: number
    subsidyArea?: number
    farmerYield?: number
  }[]
  /** Quantities for each sale order. */
  orderFarmerDTOS: {
    id: string
    orderNo: string
    /** 1: the grain is processed (生化); any other: it is traded (贸易). */
    orderType?: number | string
    grainCategoryName: string
    plotArea?: number
    settlementMethodCode?: number
    incrementName?: string
    grainRemaining: number
    grainDeliverEndDate?: string
  }[]
}

export interface GreenChannelMessage {
  tip?: string
  /** Maximum tonnes per booking; 0 or missing means no limit. */
  greenChannelQuantity?: number
  /** HTML that the seller must confirm before booking. */
  checkInMsg?: string
}

export interface SaleDepot {
  id: number
  name: string
  simpleName?: string
  detailAddress: string
  greenChannel?: boolean
  basisTypeName?: string
  basisMessage?: string
}

/** What `getWarehouse` returns if the query has neither a grain type nor an order. */
export interface GroupedSaleDepots {
  /** Depots where the seller has contracts with undelivered grain. */
  basisVqWarehouseGrainDTOList?: SaleDepot[]
  vqWarehouseGrainDTOList: SaleDepot[]
}

interface SaleDepotQuery {
  farmerId: string
  longitude?: number | string
  latitude?: number | string
}

export interface SaleBookingRequest {
  grainType: number | string
  step: 0
  grainCategoryId: number | string
  grainCategoryDesc: string
  /** Tonnes. */
  grainWeight: number | string
  pickupDate: string
  warehouseId: number | string
  warehouseName: string
  orderNo: string
}

export interface SaleBooking {
  id: string
  /** 1: the depot hasn't confirmed the booking yet; 2 and 5: it expects the delivery. */
  bookStatus?: number
  /** The depot's name for the variety. If it is missing, use `grainCategoryDesc`, the name in the booking. */
  grainCategoryName?: string | null
  grainCategoryDesc: string
  grainCategoryParentId?: string | number | null
  /** Tonnes. */
  grainWeight: number
  farmerName: string
  pickupStartDate: string
  detailAddress: string
  warehouseName: string
  showTransportationDetail?: boolean
}

export interface BookingListQuery extends PageRequest {
  /** Which bookings to return: 1 in progress, 2 completed, 3 closed, 4 all earlier bookings. */
  completeFlag: number
  roleType: 1
  rangeType?: number | string
}

/** A visit to a page of the app, or a tap on the page. */
export interface PageVisit {
  farmerId: string | null
  longitude: null
  latitude: null
  currentPageName?: string
  currentPageUrl: string
  visitDate: string
  visitChannel: string
  device: string
  lastPageName?: string
  lastPageUrl?: string
  exitDate?: string
  /** The tapped element. The misspelling is the backend's. */
  opertorType?: string
}

export const getFarmerGrainReturn = () => request.read<DeliverableGrain>('order-center/api/grain/saleBook/getFarmerGrainReturn')

export const getApprovedCropSubsidyArea = () =>
  request.read<{ cornSubsidyArea: number; soyaSubsidyArea: number }>('order-center/api/grain/saleBook/getApprovedCropSubsidyArea')

export const getGreenChannelMsg = (delivery: { grainCategoryDesc: string; warehouseName: string; grainWeight?: number | string }) =>
  request.read<GreenChannelMessage>('order-center/api/grain/saleBook/getGreenChannelMsg', delivery)

/** Returns depots that buy the grain: a list if the query has a grain type or an order, otherwise `GroupedSaleDepots`. */
export function getWarehouse(
  query: SaleDepotQuery & ({ grainTypeCode: number | string; grainCategoryCode: number | string } | { orderNo: string }),
): Promise<Reply<SaleDepot[]>>
export function getWarehouse(query: SaleDepotQuery & { grainCategoryCode: number | string }): Promise<Reply<GroupedSaleDepots>>
export function getWarehouse(query: SaleDepotQuery): Promise<Reply<SaleDepot[] | GroupedSaleDepots>> {
  return request.read('order-center/admin/grain/saleWarehouse/getWarehouse', query)
}

export interface GrainVariety {
  grainCategoryId: number
  grainCategoryName: string
}

export const getGrainVarietyName = () => request.read<GrainVariety[]>('order-center/api/grain/saleBook/getGrainVarietyName')

export const savePreGrainSaleBook = (booking: SaleBookingRequest) =>
  request.post<{ id: string }>('order-center/api/grain/saleBook/savePreGrainSaleBook', booking)

export const getGrainList = (query: BookingListQuery) =>
  request.read<{ books: SaleBooking[] }>('order-center/api/grain/saleBook/grainList', query)

export const getunionidopenid = (query: object) => request.post('bff-farmer/weChat/mini/getunionidopenid', query)

export const pageTracking = (visit: PageVisit) => request.post('report-center/api/dataTracking/pageTracking', visit)

// ---- endpoints that no page uses yet ----

export const getPreGrainSaleBook = () => request.read('order-center/api/grain/saleBook/queryPreGrainSaleBook')
export const getOrderInfo = (query?: object) => request.read('order-center/api/order/queryOrderInfo', query)
