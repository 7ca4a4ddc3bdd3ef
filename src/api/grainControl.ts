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

/** How much grain a seller may deliver in one season. */
export interface SeasonQuota {
  seasonDeliveryCode: string
  /** The year of the season. */
  grainCollectionTime: string
  companyName: string
  companyId: string
  platformId: string
  farmerName: string
  mobile: string
  partnersLicenseNum: string
  licenseNum: string
  /** 2: the seller is an enterprise. */
  farmerType: number
  variety: string
  /** 1: certified by Hadrell. Bookings of these sellers expire if the truck doesn't arrive within 24 hours. */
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
export interface DeliveryContract {
  id?: string
  contractNumber?: string
  orderNo?: string
  contractNo?: string
  orderModeName?: string
  orderMode?: string
  /** Missing if the contract allows any grain. */
  grainCategoryName?: string
  /** "1": the grain may use the green channel (fast lane) of the depot. */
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

export type DeliveryContractKind = 'summerOrders' | 'autumnOrders' | 'farmerOders' | 'cooperationProtocols' | 'loanProtocols'

export interface SellerQuotas extends Partial<Record<DeliveryContractKind, DeliveryContract[]>> {
  plantingInfo?: {
    /** 1: the user is an intermediary; 0 or null: a seller; missing: unknown. */
    isConsultant?: number | string | null
    consultantName?: string
    consultantIdCardNum?: string
    farmerInfoList?: SeasonQuota[]
  }
}

/** An enterprise's quotas and contact data. */
export interface EnterpriseQuotas extends SellerQuotas {
  customerName?: string
  /** The enterprise's credit code is in one of the next four fields. */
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
  /** Unit of the limit. 2: trips; any other: tonnes. */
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

/** One truck of a booking, with its driver. Every field may be missing. */
export interface Appointment {
  id?: string
  bookId?: string
  /** "1" the driver has to accept, "2" accepted but not departed, "3" on the way, "4" arrived at the depot, "5" closed. */
  status?: string | number

  /** The next fields describe the seller. */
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

  /** The next fields describe the company that owns the depot, and the grain. `mount` is the quantity in tonnes. */
  companyId?: string
  companyName?: string
  grainCollectionTime?: string
  variety?: string
  mount?: string | number
  /** "1": the truck may use the green channel (fast lane) of the depot. */
  isGreen?: string | number
  greenChannelType?: string
  /** Tonnes that are deducted from the green-channel quota that the seller got for buying farm inputs. */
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
    /** "1" grain without a contract, "4" to "8" kinds of contract, "9" grain for a special green-channel quota. */
    grainType?: string | number
    contractNo?: string
    contractNumber?: string
    orderNo?: string
  }
}

/** The fields of an appointment to update. Fields that are missing here stay unchanged. */
export type AppointmentChange = { [Field in keyof Appointment]?: Appointment[Field] | null }

export interface NewBooking {
  grainSaleBook: {
    farmerType: number
    grainType: string
    contractNo: string | null
    /** The seller's phone; the next two fields are also the seller's. */
    mobile: string
    idCardNum: string | null
    realName: string
    /** The intermediary who books for the seller. */
    cosultantIdCardNum: string | null
    cosultantName: string
    warehouseId: string | null
    warehouseName: string
    grainCategoryDesc: string
    greenChannel: boolean
    /** Total tonnes of all trucks. */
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

/** Some endpoints return a list, others an object with the list in `records` or `list`. */
export type ListOrPage<Row> = Row[] | { records?: Row[]; list?: Row[] }

/** An appointment from `getGrainControlDetailListByMobile`, which uses other names for the driver and the number plate. */
export type DriverAppointment = Appointment & { driverMobile?: string; driverName?: string; plateNo?: string }

export interface CrmCustomer {
  username?: string
}

export const getGrainControlInit = (body?: object) => request.read<SellerQuotas>('order-center/api/grain/control/init', body)

export const getGrainControlInitCompany = (body?: { companyName?: string }) =>
  request.read<EnterpriseQuotas>('order-center/api/grain/control/initCompany', body)

export const getGrainControlInitInfo = (body?: { idCard: string; companyId: string; companyName?: string }) =>
  request.read<SellerQuotas>('order-center/api/grain/control/initInfo', body)

/** Returns the seller's green-channel limit as an object or as JSON text, usually in `data.data`. */
export const getDopraLimitMount = (body?: { idCard: string; companyId: string }) =>
  request.read<{ data?: GreenLimit | string } & Partial<GreenLimit>>('order-center/api/grain/control/getLimitMount', body)

export const getGrainControlDetailList = (body?: AppointmentQuery) =>
  request.read<ListOrPage<Appointment>>('order-center/api/grain/control/detail/list', body)

export const getGrainControlDetailListByMobile = (mobile?: string) =>
  request.get<ListOrPage<DriverAppointment>>(path`order-center/api/grain/control/detail/listByMobile?mobile=${mobile}`)

export const queryCustomerByCrm = (body?: { page: { pageNo: number; pageSize: number }; phone: string }) =>
  request.read<ListOrPage<CrmCustomer>>('user-center/admin/web/customer/query/crm', body)

export const saveGrainControl = (booking?: NewBooking) => request.post('order-center/api/grain/control/save', booking)

export const updateGrainControlDetail = (appointment?: AppointmentChange) =>
  request.post('order-center/api/grain/control/detail/update', appointment)

/** Sends the drivers a text message. */
export const sendGrainControlMessageSk = (body?: { farmerName: string; mobiles: string[] }) =>
  request.post('order-center/api/grain/control/sendMessageSk', body)
