// The group's warehouse platform: deliveries, stored grain, and transfers of ownership. Most requests go through `dopraForward`,
// which forwards numbered operations to the platform. For grain that leaves the warehouse see dopraOutbound.ts.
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

/** Runs a numbered operation of the warehouse platform. `data` of the response is a text, usually JSON. */
export const dopraForward = (operation: number, parameters: object, options: RequestOptions = {}) =>
  request.post<string | null>('order-center/admin/grainBank/dopra/forward', { url: operation, data: JSON.stringify(parameters) }, options)

/** Parses the JSON text. null fields become undefined, and null entries of lists (deleted records) are removed. */
function read<T>(text: string): T | null {
  try {
    return JSON.parse(text, (_, value) => (Array.isArray(value) ? value.filter(() => true) : (value ?? undefined))) ?? null
  } catch {
    return throwUnexpectedReply()
  }
}

/** Like `dopraForward`, but parses `data`. It is null for a refusal or an empty response. */
async function runDopra<T>(operation: number, parameters: object, options?: RequestOptions): Promise<Reply<T>> {
  const reply = await dopraForward(operation, parameters, options)
  return { ...reply, data: isOk(reply) && reply.data ? read<T>(reply.data) : null }
}

/** Runs an operation that only reads. */
export const readDopra = <T>(operation: number, parameters: object) => runDopra<T>(operation, parameters, { isWrite: false })

/** The owner whose grain is requested. An enterprise sends its credit code as `licenseNum`, and its name. */
export interface GrainOwner {
  licenseNum: string
  name: string
  phone: string
}

/** The customer who delivers grain, with the platform's field names. */
export interface GrainCustomer {
  customerId: string
  customerName: string
  customerPhone: string
}

// ---- bookings of deliveries ----

/** A cooperation protocol under which grain can be delivered. */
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

/** Quantities in tonnes; `deliveryDate` as "YYYY-MM-DD". */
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

/** 1 to be confirmed, 2 confirmed, 3 done, 4 cancelled. */
export type IntakeStatus = 1 | 2 | 3 | 4

export interface IntakeContact {
  name: string
  phone: string
  licenseNum: string
}

export interface ListedContact extends IntakeContact {
  /** 1: the contact can be deleted; 2: it has registered trucks. */
  textStatus: number
}

/** Quantities in tonnes. */
export interface IntakeBooking extends GrainCustomer {
  appointCode: string
  grainCategory: string
  deliveryDate: string
  siteName: string
  deliveryQuantity: number
  actualQuantity?: number
  /** Trucks that were sent back. */
  returnCarNum?: number
  /** 1: cancelled by the customer. */
  cancelType?: number
  rejectReason?: string
  contactsInformation?: ListedContact[]
}

export interface RecordList<Row> {
  records: Row[]
}

export const getIntakeBookings = (query: GrainCustomer & { status: IntakeStatus; pageNum: number; pageSize: number }) =>
  readDopra<RecordList<IntakeBooking>>(2, query)

/** `canCancle` 1: the booking is cancelled now. */
export const cancelIntake = (appointCode: string) => runDopra<{ canCancle?: number }>(4, { appointCode })

/** `data` is true if the contacts were saved. */
export const saveIntakeContacts = (appointCode: string, contactsInformationReqs: IntakeContact[]) =>
  runDopra<boolean>(5, { appointCode, contactsInformationReqs })

export const deleteIntakeContact = (appointCode: string, { licenseNum, name, phone }: IntakeContact) =>
  runDopra<boolean>(13, { appointCode, licenseNum, name, phone })

/** Quantities in tonnes. */
export interface RegisteredTruck {
  licensePlateNumber: string
  isOfficialLicense?: number
  driverName?: string
  vehicleModelName?: string
  loadingMethodName?: string
  standardTonnage?: number
}

const bookingFields = ({ appointCode, customerId, customerName, customerPhone }: IntakeBooking) => ({
  appointCode,
  customerId,
  customerName,
  customerPhone,
})

/** Trucks that a contact has registered for a booking. */
export const getContactTrucks = (booking: IntakeBooking, { licenseNum, name, phone }: IntakeContact) =>
  readDopra<RegisteredTruck[]>(3, {
    contactsLicenseNum: licenseNum,
    contactsName: name,
    contactsPhone: phone,
    queryScenario: 1,
    ...bookingFields(booking),
  })

/** Quantities in tonnes. */
export interface ArrivedTruck {
  licensePlateNumber: string
  netWeight?: number
  entryTime?: string
  returnReason?: string
}

/** Trucks of a booking that have arrived. `isReturn`: 1 sent back, 2 admitted. */
export const getArrivedTrucks = (booking: IntakeBooking, isReturn: 1 | 2) =>
  readDopra<ArrivedTruck[]>(3, { isReturn, queryScenario: 2, ...bookingFields(booking) })

/** Current step of a truck at the depot: 开卡 registration, 卸车 unloading, 入库 storage. Weights in tonnes. */
export interface IntakeProgress {
  worklink: '开卡' | '卸车' | '入库'
  worktime: string
  graincategoryName?: string
  siteName?: string
  licenseplatenumber?: string
  /** Missing until the truck is weighed. */
  netweight?: number
  unloadcellname?: string
  entryregistrationno: string
}

/** An empty `queryDate` selects all days. */
export const getIntakeProgress = (query: GrainOwner & { queryDate: string }) => readDopra<IntakeProgress[]>(9, query)

// ---- stored grain ----

/** Quantities in tonnes. */
export interface StockRow {
  productCategoriesName?: string
  siteName?: string
  inventoryCount?: number
  pledgeStockNum?: number
  cellCode?: string
}

export const getStock = (owner: GrainOwner) => readDopra<StockRow[]>(11, owner)

/** Quantities in tonnes. */
export interface ReceiptRow {
  siteName: string
  cellName: string
  /** Missing while trucks are still delivering. */
  receiptCode?: string
  receiptCount?: number
}

/** `type` 1: stored, 2: still being delivered. */
export const getReceipts = (query: GrainOwner & { productCategoriesName: string; siteName: string; type: 1 | 2 }) =>
  readDopra<ReceiptRow[]>(6, query)

export interface StoredLoad {
  code: string
  /** 1: pledged. */
  status: number
  /** Kilograms. */
  weightJz: number
}

/** Loads in a storage cell, grouped by a title. */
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
  /** Measured quality values; they depend on the grain. */
  [quality: string]: string | number | undefined
}

export const getIntoRegistDetail = (code: string) =>
  request.read<IntakeRegistration | null>(path`order-center/api/grainBank/warehouseReceipt/getIntoRegistDetail/${code}`)

export interface AssetEvent {
  createTime: string
  /** 1 pledged, 2 released, 3 delivered, 4 withdrawn. */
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

// ---- quality confirmations ----

export interface QualityConfirmation {
  code: string
  /** 1 for delivered grain, 2 for grain that will be withdrawn. */
  type: number
  /** 5: the owner has to sign; 3: signed. */
  status: number
  productCategoriesName?: string
  productName?: string
  grainQuality?: string
  grainLevelName?: string
  /** Path of the document. */
  ossPath?: string
}

/** An empty `warehouseReceipt` selects all receipts. */
export const getQualityConfirmations = (query: GrainCustomer & { warehouseReceipt: string }) => readDopra<QualityConfirmation[]>(7, query)

type SigningRequest = GrainCustomer & { code: string; type: number | string }

/** For these operations, the platform's `success` must be true too, not only the gateway's code. */
const requireSuccess = <T>(reply: Reply<T>): Reply<T> => (reply.success ? reply : { ...reply, code: isOk(reply) ? '' : reply.code })

export const startQualitySignature = async (request: SigningRequest) => requireSuccess(await dopraForward(12, request))
export const getQualitySigningUrl = async (request: SigningRequest) => requireSuccess(await readDopra<string>(14, request))

// ---- transfers of ownership ----

export interface GrainTransfer {
  id: string
  transferNo?: string
  fileId?: string
  signUrl?: string
  status: number
  signStatus: number
  /** 1: the user receives the grain. */
  transferType?: number
  signDate?: string
  signVariety?: string
  /** Tonnes. */
  quantity?: number
  /** Yuan. */
  includeTaxAmount?: number
  /** The party that gives the grain away. */
  secondPartyName?: string
  /** The party that stores the grain. */
  thirdPartyName?: string
}

/** Number of letters that this party has to sign. */
export const getSigndCountByCardNum = (party: { firstPartyNumber: string }) =>
  request.read<number | null>('order-center/admin/goodsOwnershipTransfer/getSigndCountByCardNum', party)

/** `status` and `signStatus` are numbers joined by commas. */
export const getSigndByCardNumList = (query: { firstPartyNumber: string; signStatus: string; status: string; orderSc?: number }) =>
  request.read<GrainTransfer[] | null>('order-center/admin/goodsOwnershipTransfer/getSigndByCardNumList', query)

/** Returns the URL where the user signs. */
export const firstSigndByid = (letter: { customerType: 'enterprise' | 'farmer'; firstPartyNumber: string; id: string }) =>
  request.post<string | null>('order-center/admin/goodsOwnershipTransfer/firstSigndByid', letter)
