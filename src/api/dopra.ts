// The group's warehouse platform: grain in store, how it comes in, how it changes hands. Most of it is reached through one
// call that forwards numbered operations. How it leaves stands in dopraOutbound.ts.
import { throwUnexpectedReply } from '@/utils/replies'
import { isOk } from '@/utils/isOk'
import { path } from './common/request'
import { createClient } from './common/createClient'
import type { Reply, RequestOptions } from './common/request'
import type { PagedList, PageRequest } from './common/page'

const request = createClient({
  // prettier-ignore
  numbers: [
    'weightJz', 'planAmount', 'total', 'weightCz', 'status', 'signStatus', 'transferType', 'quantity',
    'includeTaxAmount',
  ],
  flags: ['empty'],
  lists: ['list'],
})

/** Runs an operation of the warehouse platform. What it answers comes as text in `data`, mostly as that of a record. */
export const dopraForward = (operation: number, parameters: object, options: RequestOptions = {}) =>
  request.post<string | null>('order-center/admin/grainBank/dopra/forward', { url: operation, data: JSON.stringify(parameters) }, options)

/** The platform writes null for what it doesn't have, also in the place of a record that is gone. */
function read<T>(text: string): T | null {
  try {
    return JSON.parse(text, (_, value) => (Array.isArray(value) ? value.filter(() => true) : (value ?? undefined))) ?? null
  } catch {
    return throwUnexpectedReply()
  }
}

/** `dopraForward` with the answer read, which is empty where the platform has nothing to say. */
async function runDopra<T>(operation: number, parameters: object, options?: RequestOptions): Promise<Reply<T>> {
  const reply = await dopraForward(operation, parameters, options)
  return { ...reply, data: isOk(reply) && reply.data ? read<T>(reply.data) : null }
}

/** An operation that only tells something. */
export const readDopra = <T>(operation: number, parameters: object) => runDopra<T>(operation, parameters, { isWrite: false })

/** Who asks, as most lists want to know it; for an enterprise its credit code and name. */
export interface GrainOwner {
  licenseNum: string
  name: string
  phone: string
}

/** Whoever brings grain in, as the platform knows them. */
export interface GrainCustomer {
  customerId: string
  customerName: string
  customerPhone: string
}

// ---- booking what comes in ----

/** A protocol under which grain may be brought in. */
export interface IntakeProtocol {
  protocolCode: string
  grainSub: string
  /** Tonnes. */
  planAmount: number
  secondParty?: string
  platformId: string
}

export const queryCooperationProtocolForDopra = (query: PageRequest & { idCardNo: string }) =>
  request.read<PagedList<IntakeProtocol> & { empty?: boolean }>(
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
  request.read<PagedList<PlatformDepot>>('product-center/admin/grain/vq-warehouse/dopraWarehouses', query)

/** Kilograms already delivered under a protocol. */
export const getWeightJz = (protocolCode: string) =>
  request.read<number | null>(path`order-center/api/grainBank/cooperationProtocol/getWeightJz/${protocolCode}`)

/** Tonnes; the day as "YYYY-MM-DD". */
export interface NewIntake extends GrainCustomer {
  grainCategory: string
  protocolCode: string
  planAmount: number
  platformId: string
  deliveryQuantity: string | number
  deliveryDate: string
  customerType: 1
  companyName?: string
  siteName: string
}

export const bookIntake = (booking: NewIntake) => runDopra<unknown>(1, booking)

/** 1 to be confirmed, 2 booked, 3 done, 4 cancelled. */
export type IntakeStatus = 1 | 2 | 3 | 4

export interface IntakeContact {
  name: string
  phone: string
  licenseNum: string
}

export interface ListedContact extends IntakeContact {
  /** 1 may still be deleted; 2 has registered trucks. */
  textStatus: number
}

/** Tonnes. */
export interface IntakeBooking extends GrainCustomer {
  appointCode: string
  grainCategory: string
  deliveryDate: string
  siteName: string
  deliveryQuantity: number
  actualQuantity?: number
  /** Trucks that were sent back. */
  returnCarNum?: number
  /** 1: by the customer. */
  cancelType?: number
  rejectReason?: string
  contactsInformation?: ListedContact[]
}

export interface RecordList<Row> {
  records: Row[]
}

export const getIntakeBookings = (query: GrainCustomer & { status: IntakeStatus; pageNum: number; pageSize: number }) =>
  readDopra<RecordList<IntakeBooking>>(2, query)

/** 1 in the answer: it is cancelled. */
export const cancelIntake = (appointCode: string) => runDopra<{ canCancle?: number }>(4, { appointCode })

/** `data` is true once they are saved. */
export const saveIntakeContacts = (appointCode: string, contactsInformationReqs: IntakeContact[]) =>
  runDopra<boolean>(5, { appointCode, contactsInformationReqs })

export const deleteIntakeContact = (appointCode: string, { licenseNum, name, phone }: IntakeContact) =>
  runDopra<boolean>(13, { appointCode, licenseNum, name, phone })

/** Tonnes. */
export interface RegisteredTruck {
  licensePlateNumber: string
  isOfficialLicense?: number
  driverName?: string
  vehicleModelName?: string
  loadingMethodName?: string
  standardTonnage?: number
}

const bookingKey = ({ appointCode, customerId, customerName, customerPhone }: IntakeBooking) => ({
  appointCode,
  customerId,
  customerName,
  customerPhone,
})

/** The trucks that a contact has registered for a booking. */
export const getContactTrucks = (booking: IntakeBooking, { licenseNum, name, phone }: IntakeContact) =>
  readDopra<RegisteredTruck[]>(3, {
    contactsLicenseNum: licenseNum,
    contactsName: name,
    contactsPhone: phone,
    queryScenario: 1,
    ...bookingKey(booking),
  })

/** Tonnes. */
export interface ArrivedTruck {
  licensePlateNumber: string
  netWeight?: number
  entryTime?: string
  returnReason?: string
}

/** The trucks of a booking that were let in (2) or sent back (1). */
export const getArrivedTrucks = (booking: IntakeBooking, isReturn: 1 | 2) =>
  readDopra<ArrivedTruck[]>(3, { isReturn, queryScenario: 2, ...bookingKey(booking) })

/** A truck that is being taken in, at the step that it has come to. Tonnes. */
export interface IntakeProgress {
  worklink: '开卡' | '卸车' | '入库'
  worktime: string
  graincategoryName?: string
  siteName?: string
  licenseplatenumber?: string
  /** While it isn't weighed there is none. */
  netweight?: number
  unloadcellname?: string
  entryregistrationno: string
}

/** Of one day, or of all without one. */
export const getIntakeProgress = (query: GrainOwner & { queryDate: string }) => readDopra<IntakeProgress[]>(9, query)

// ---- what is in store ----

/** Tonnes. */
export interface StockRow {
  productCategoriesName?: string
  siteName?: string
  inventoryCount?: number
  pledgeStockNum?: number
  cellCode?: string
}

export const getStock = (owner: GrainOwner) => readDopra<StockRow[]>(11, owner)

/** Tonnes. */
export interface ReceiptRow {
  siteName: string
  cellName: string
  /** There is none while trucks are still coming. */
  receiptCode?: string
  receiptCount?: number
}

/** `type` 1: in store, 2: still coming in. */
export const getReceipts = (query: GrainOwner & { productCategoriesName: string; siteName: string; type: 1 | 2 }) =>
  readDopra<ReceiptRow[]>(6, query)

export interface StoredLoad {
  code: string
  /** 1: pledged. */
  status: number
  /** Kilograms. */
  weightJz: number
}

/** The loads in a cell, in titled groups. */
export const getWarehouseReceiptWeightJz = (receipt: { idCard: string; warehouseName: string; stockName: string }) =>
  request.read<Record<string, StoredLoad[]> | null>('order-center/api/grainBank/warehouseReceipt/getWeightJz', receipt)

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
  request.read<IntakeRegistration | null>(path`order-center/api/grainBank/warehouseReceipt/getIntoRegistDetail/${code}`)

export interface AssetEvent {
  createTime: string
  /** 1 pledged, 2 released, 3 came in, 4 went out. */
  dynamicsType: number | string
  message: string
}

export const getAssetEvents = (query: {
  dynamicsType: string
  idCardNum: string
  pageNum: number
  pageSize: number
  startDate: string
  endDate: string
}) => readDopra<RecordList<AssetEvent>>(8, query)

// ---- its quality ----

export interface QualityConfirmation {
  code: string
  /** 1 of grain that came in, 2 of grain that is to leave. */
  type: number
  /** 5 waits for the owner's signature, 3 is signed. */
  status: number
  productCategoriesName?: string
  productName?: string
  grainQuality?: string
  grainLevelName?: string
  /** Where its document is kept. */
  ossPath?: string
}

/** All, or those of one receipt. */
export const getQualityConfirmations = (query: GrainCustomer & { warehouseReceipt: string }) => readDopra<QualityConfirmation[]>(7, query)

type SigningRequest = GrainCustomer & { code: string; type: number | string }

/** Here the platform's own yes counts beside the gateway's. */
const agreed = <T>(reply: Reply<T>): Reply<T> => (reply.success ? reply : { ...reply, code: isOk(reply) ? '' : reply.code })

export const startQualitySignature = async (request: SigningRequest) => agreed(await dopraForward(12, request))
export const getQualitySigningUrl = async (request: SigningRequest) => agreed(await readDopra<string>(14, request))

// ---- stored grain that changes hands ----

export interface GrainTransfer {
  id: string
  transferNo?: string
  fileId?: string
  signUrl?: string
  status: number
  signStatus: number
  /** 1: the grain comes to whoever asks. */
  transferType?: number
  signDate?: string
  signVariety?: string
  /** Tonnes. */
  quantity?: number
  /** Yuan. */
  includeTaxAmount?: number
  /** Who gives the grain away. */
  secondPartyName?: string
  /** Who keeps it. */
  thirdPartyName?: string
}

/** How many letters wait for this party's signature. */
export const getSigndCountByCardNum = (party: { firstPartyNumber: string }) =>
  request.read<number | null>('order-center/admin/goodsOwnershipTransfer/getSigndCountByCardNum', party)

/** `status` and `signStatus` are lists of numbers, joined by commas. */
export const getSigndByCardNumList = (query: { firstPartyNumber: string; signStatus: string; status: string; orderSc?: number }) =>
  request.read<GrainTransfer[] | null>('order-center/admin/goodsOwnershipTransfer/getSigndByCardNumList', query)

/** Gives the signing address. */
export const firstSigndByid = (letter: { customerType: 'enterprise' | 'farmer'; firstPartyNumber: string; id: string }) =>
  request.post<string | null>('order-center/admin/goodsOwnershipTransfer/firstSigndByid', letter)
