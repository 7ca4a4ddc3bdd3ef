// Delivery appointments: how much a seller may still deliver, and the appointments with their drivers and trucks.
import { path } from './common/request'
import { createClient } from './common/createClient'

const request = createClient({
  numbers: ['farmerType', 'recycleLimit', 'recycledTonnage', 'remainingGreenLimit', 'greenLimitType', 'hasGreenPassConfig'],
  // prettier-ignore
  lists: [
    'farmerInfoList', 'records', 'list', 'summerOrders', 'autumnOrders', 'farmerOders', 'cooperationProtocols',
    'loanProtocols',
  ],
  // prettier-ignore
  texts: [
    'mobile', 'name', 'cardNo', 'farmerName', 'custPhone', 'farmerPhone', 'sellerPhone', 'farmerMobile', 'phone', 'idCard',
    'seasonDeliveryCode', 'grainCollectionTime', 'companyName', 'companyId', 'platformId', 'variety', 'partnersLicenseNum',
    'licenseNum', 'hadrellNumber', 'consultantName', 'consultantIdCardNum', 'customerName', 'contractNo', 'driverMobile',
  ],
})

/** A seller's limits in one season. */
export interface SeasonEntry {
  seasonDeliveryCode: string
  /** The season, a year. */
  grainCollectionTime: string
  companyName: string
  companyId: string
  platformId: string
  farmerName: string
  mobile: string
  partnersLicenseNum: string
  licenseNum: string
  /** 2: an enterprise. */
  farmerType: number
  variety: string
  isHadrell: string | number | boolean | null
  /** Tonnes that the seller may deliver; `recycledTonnage` is delivered already. */
  recycleLimit: number
  recycledTonnage: number
  remainingGreenLimit: number
  /** 2: the green-channel limit is a number of trips; any other: tonnes. */
  greenLimitType: number
  hasGreenPassConfig: number
  greenEffectiveStartTime: string
  greenEffectiveEndTime: string
  hasContract: boolean | number
}

/** A contract for which grain can be delivered. Quantities are in tonnes, as numbers or numeric texts. */
export interface ReturnContract {
  id?: string
  contractNumber?: string
  orderNo?: string
  contractNo?: string
  orderModeName?: string
  orderMode?: string
  /** Grain of the contract, if it names one. */
  grainCategoryName?: string
  /** "1": green channel. */
  fastTrack?: string | number
  contractedQuantity?: string | number
  deliveredQuantity?: string | number
  undeliveredQuantity?: string | number | null
  remainingQuantity?: string | number
  remainingTonnage?: string | number
  quantity?: string | number
  cerealPointUsed?: string | number | null
  cerealPointUnused?: string | number | null
  customerName?: string
  companyId?: string
  platformId?: string
  companyName?: string
  grainCollectionTime?: string
  seasonDeliveryCode?: string
}

export type ReturnContractKind = 'summerOrders' | 'autumnOrders' | 'farmerOders' | 'cooperationProtocols' | 'loanProtocols'

export interface GrainControlInit extends Partial<Record<ReturnContractKind, ReturnContract[]>> {
  plantingInfo?: {
    /** 1: the user is an intermediary; 0 or null: a seller; missing: unknown. */
    isConsultant?: number | string | null
    consultantName?: string
    consultantIdCardNum?: string
    farmerInfoList?: SeasonEntry[]
  }
}

/** Adds the enterprise's own data. Its credit code is in one of four fields, `partnersLicenseNum` to `creditCode`. */
export interface CompanyInit extends GrainControlInit {
  customerName?: string
  partnersLicenseNum?: string
  idCardNum?: string
  socialCreditCode?: string
  creditCode?: string
  mobile?: string
  season?: string
  seasonId?: string
}

type GreenTonnes = 'remainingGreenTonnage' | 'greenTonnage' | 'greenMount' | 'greenQuota'
type OtherTonnes =
  | `${'remainingOrdinary' | 'remainingNormal' | 'remainingCommon'}Tonnage`
  | `${'ordinary' | 'normal' | 'common' | 'alone' | 'single'}Tonnage`

/** A seller's green-channel limit. The backend uses several names for the same value; the first field with a value counts. */
export interface GreenLimit extends Partial<Record<GreenTonnes | OtherTonnes, string | number | null>> {
  /** 2: number of trips; any other: tonnes. */
  greenLimitType: number
  remainingGreenTimes?: string | number | null
  greenTimes?: string | number | null
  contractNo?: string
  greenEffectiveStartTime?: string
  effectiveStartTime?: string
  startTime?: string
  greenEffectiveEndTime?: string
  effectiveEndTime?: string
  endTime?: string
}

/** One driver's truck within a booking. Every field may be missing. */
export interface Appointment {
  id?: string
  /** Id of the booking. */
  bookId?: string
  /** "1" the driver has to accept, "2" accepted but not departed, "3" on its way, "4" arrived at the depot, "5" closed. */
  status?: string | number

  /** The seller. */
  userId?: string
  farmerName?: string
  idCard?: string
  farmerPhone?: string
  sellerPhone?: string
  farmerMobile?: string
  phone?: string
  seasonDeliveryCode?: string
  isHadrell?: string | number | boolean | null
  hadrellNumber?: string

  /** Depot company and grain. `mount` is the quantity in tonnes. */
  companyId?: string
  companyName?: string
  grainCollectionTime?: string
  variety?: string
  mount?: string | number
  /** "1" green channel, "0" not. */
  isGreen?: string | number
  greenChannelType?: string
  /** Tonnes that use the seller's delivery right from farm-input purchases. */
  grainWeightForNf?: string | number

  /** The driver's phone and name, number plate (`cardNo`), and day of arrival. */
  mobile?: string
  name?: string
  cardNo?: string
  sendDate?: string
  /** QR code that opens the depot's gate. */
  sendQrCode?: string
  /** Booking time: milliseconds, or date and time as text. */
  gmtCreate?: string | number

  grainSaleBookDo?: {
    grainCategoryName?: string
    /** The seller's phone. */
    custPhone?: string
    /** "1" without a contract, "4" to "8" kinds of contract, "9" special green-channel right. */
    grainType?: string | number
    contractNo?: string
    contractNumber?: string
    orderNo?: string
  }
}

/** Fields to update; missing ones stay unchanged. */
export type AppointmentChange = { [Field in keyof Appointment]?: Appointment[Field] | null }

export interface NewBooking {
  grainSaleBook: {
    farmerType: number
    grainType: string
    contractNo: string | null
    /** The seller. */
    mobile: string
    idCardNum: string | null
    realName: string
    /** The intermediary. */
    cosultantIdCardNum: string | null
    cosultantName: string
    warehouseId: string | null
    warehouseName: string
    grainCategoryDesc: string
    greenChannel: boolean
    /** Tonnes in all. */
    grainWeight: number
    grainWeightForNf?: number
  }
  grainSaleBookDetailList: AppointmentChange[]
}

export interface AppointmentQuery {
  page: { pageNo: number; pageSize: number }
  status: string
  /** Identity numbers of all sellers of the account. */
  idCard: string[]
  mobile: string
}

/** A list, or an object with the list in `records` or `list`. */
export type ListReply<Row> = Row[] | { records?: Row[]; list?: Row[] }

/** `getGrainControlDetailListByMobile` uses these names for the driver and the number plate. */
export type DriverRecord = Appointment & { driverMobile?: string; driverName?: string; plateNo?: string }

export interface CrmCustomer {
  username?: string
}

export const getGrainControlInit = (body?: object) => request.read<GrainControlInit>('order-center/api/grain/control/init', body)

export const getGrainControlInitCompany = (body?: { companyName?: string }) =>
  request.read<CompanyInit>('order-center/api/grain/control/initCompany', body)

export const getGrainControlInitInfo = (body?: { idCard: string; companyId: string; companyName?: string }) =>
  request.read<GrainControlInit>('order-center/api/grain/control/initInfo', body)

/** The limit is an object or its JSON text, usually nested in `data.data`. */
export const getDopraLimitMount = (body?: { idCard: string; companyId: string }) =>
  request.read<{ data?: GreenLimit | string } & Partial<GreenLimit>>('order-center/api/grain/control/getLimitMount', body)

export const getGrainControlDetailList = (body?: AppointmentQuery) =>
  request.read<ListReply<Appointment>>('order-center/api/grain/control/detail/list', body)

export const getGrainControlDetailListByMobile = (mobile?: string) =>
  request.get<ListReply<DriverRecord>>(path`order-center/api/grain/control/detail/listByMobile?mobile=${mobile}`)

export const queryCustomerByCrm = (body?: { page: { pageNo: number; pageSize: number }; phone: string }) =>
  request.read<ListReply<CrmCustomer>>('user-center/admin/web/customer/query/crm', body)

export const saveGrainControl = (booking?: NewBooking) => request.post('order-center/api/grain/control/save', booking)

export const updateGrainControlDetail = (appointment?: AppointmentChange) =>
  request.post('order-center/api/grain/control/detail/update', appointment)

/** Sends the drivers a text message. */
export const sendGrainControlMessageSk = (body?: { farmerName: string; mobiles: string[] }) =>
  request.post('order-center/api/grain/control/sendMessageSk', body)
