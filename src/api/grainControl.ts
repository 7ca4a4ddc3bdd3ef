// Grain-return control: how much a seller may still deliver, and the appointments with their drivers and cars.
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

/** One seller in one season. */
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
  /** Tonnes that may be returned, and that were. */
  recycleLimit: number
  recycledTonnage: number
  remainingGreenLimit: number
  /** 2: the green-channel right counts trips, otherwise tonnes. */
  greenLimitType: number
  hasGreenPassConfig: number
  greenEffectiveStartTime: string
  greenEffectiveEndTime: string
  hasContract: boolean | number
}

/** A contract that grain can be returned against. Quantities are tonnes, as numbers or numeric text. */
export interface ReturnContract {
  id?: string
  contractNumber?: string
  orderNo?: string
  contractNo?: string
  orderModeName?: string
  orderMode?: string
  /** The grain that it is about, where it names one. */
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
    /** 1: the user is an intermediary. 0, like null: a seller. Left out: nobody knows. */
    isConsultant?: number | string | null
    consultantName?: string
    consultantIdCardNum?: string
    farmerInfoList?: SeasonEntry[]
  }
}

/** An enterprise is also told who it is; its number stands under one of the four names. */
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

/** A seller's right to the green channel. The same value comes under several names; the first that is filled counts. */
export interface GreenLimit extends Partial<Record<GreenTonnes | OtherTonnes, string | number | null>> {
  /** 2: trips count, otherwise tonnes. */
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
  /** The booking it belongs to. */
  bookId?: string
  /** "1" waits for the driver, "2" for its departure, "3" is on its way, "4" has entered the depot, "5" is closed. */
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

  /** What goes where. `mount` is in tonnes. */
  companyId?: string
  companyName?: string
  grainCollectionTime?: string
  variety?: string
  mount?: string | number
  /** "1" green channel, "0" not. */
  isGreen?: string | number
  greenChannelType?: string
  /** Tonnes of the farm-input right that it takes. */
  grainWeightForNf?: string | number

  /** The driver: phone, name, car, day of arrival. */
  mobile?: string
  name?: string
  cardNo?: string
  sendDate?: string
  /** The picture of the code that opens the gate. */
  sendQrCode?: string
  /** When it was booked: milliseconds, or a date with its time. */
  gmtCreate?: string | number

  grainSaleBookDo?: {
    grainCategoryName?: string
    /** The seller's phone. */
    custPhone?: string
    /** "1" without a contract, "4" to "8" by its kind, "9" on a special right. */
    grainType?: string | number
    contractNo?: string
    contractNumber?: string
    orderNo?: string
  }
}

/** Only the fields that are sent are overwritten. */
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

/** Rows as they are, or in one of two fields. */
export type ListReply<Row> = Row[] | { records?: Row[]; list?: Row[] }

/** Under a phone, drivers and cars also come by their other names. */
export type DriverRecord = Appointment & { driverMobile?: string; driverName?: string; plateNo?: string }

export interface CrmCustomer {
  username?: string
}

export const getGrainControlInit = (body?: object) => request.read<GrainControlInit>('order-center/api/grain/control/init', body)

export const getGrainControlInitCompany = (body?: { companyName?: string }) =>
  request.read<CompanyInit>('order-center/api/grain/control/initCompany', body)

export const getGrainControlInitInfo = (body?: { idCard: string; companyId: string; companyName?: string }) =>
  request.read<GrainControlInit>('order-center/api/grain/control/initInfo', body)

/** The limit arrives as an object or as its JSON text, mostly one level down in `data.data`. */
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

/** Tells the drivers by text message. */
export const sendGrainControlMessageSk = (body?: { farmerName: string; mobiles: string[] }) =>
  request.post('order-center/api/grain/control/sendMessageSk', body)
