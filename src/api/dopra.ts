// The group's warehouse platform: deliveries, stored grain, and transfers of ownership. dopraOutbound.ts has the functions for grain
// that leaves the warehouse. The gateway forwards most of these requests. A number in them tells the platform which operation to run.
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

/** Runs an operation of the warehouse platform, given by its number. `data` of the response is a text, usually JSON. */
export const dopraForward = (operation: number, parameters: object, options: RequestOptions = {}) =>
  request.post<string | null>('order-center/admin/grainBank/dopra/forward', { url: operation, data: JSON.stringify(parameters) }, options)

/** Parses the JSON text. null fields become undefined, and null entries of lists (deleted records) are removed. */
function parseData<T>(text: string): T | null {
  try {
    return JSON.parse(text, (_, value) => (Array.isArray(value) ? value.filter(() => true) : (value ?? undefined))) ?? null
  } catch {
    return throwUnexpectedReply()
  }
}

/** Like `dopraForward`, but parses `data`. If the platform refuses, `data` is null. */
async function runDopra<T>(operation: number, parameters: object, options?: RequestOptions): Promise<Reply<T>> {
  const reply = await dopraForward(operation, parameters, options)
  return { ...reply, data: isOk(reply) && reply.data ? parseData<T>(reply.data) : null }
}

/** Like `runDopra`, but for operations that only read, which are retried if the response is lost. */
export const readDopra = <T>(operation: number, parameters: object) => runDopra<T>(operation, parameters, { isWrite: false })

/** Owner of stored grain. `licenseNum` is an identity-card number, or the credit code of an enterprise. */
export interface GrainOwner {
  licenseNum: string
  name: string
  phone: string
}

export interface GrainCustomer {
  customerId: string
  customerName: string
  customerPhone: string
}

// ---- bookings of deliveries ----

/** A cooperation agreement under which the customer can deliver grain to be stored. */
export interface IntakeAgreement {
  protocolCode: string
  grainSub: string
  /** Tonnes. */
  planAmount: number
  secondParty?: string
  platformId: string
}

export const queryCooperationProtocolForDopra = (query: PageRequest & { idCardNo: string }) =>
  request.read<PagedList<IntakeAgreement> & { empty?: boolean }>(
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

/** Returns how many kilograms were delivered under a cooperation agreement. */
export const getWeightJz = (protocolCode: string) =>
  request.read<number | null>(path`order-center/api/grainBank/cooperationProtocol/getWeightJz/${protocolCode}`)

/** A booking of grain to be stored. Quantities in tonnes, `deliveryDate` as "YYYY-MM-DD". */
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

/** Status of a booking: 1 to be confirmed, 2 confirmed, 3 done, 4 cancelled. */
export type IntakeStatus = 1 | 2 | 3 | 4

/** A person who registers trucks for a booking. */
export interface IntakeContact {
  name: string
  phone: string
  licenseNum: string
}

export interface ListedContact extends IntakeContact {
  /** 1: the contact can be deleted; 2: it can't, because it has registered trucks. */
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
  /** How many trucks the depot sent back. */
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

/** Cancels a booking. It worked if `canCancle` is 1. */
export const cancelIntake = (appointCode: string) => runDopra<{ canCancle?: number }>(4, { appointCode })

/** Saves the contacts of a booking. `data` is true if the contacts were saved. */
export const saveIntakeContacts = (appointCode: string, contactsInformationReqs: IntakeContact[]) =>
  runDopra<boolean>(5, { appointCode, contactsInformationReqs })

export const deleteIntakeContact = (appointCode: string, { licenseNum, name, phone }: IntakeContact) =>
  runDopra<boolean>(13, { appointCode, licenseNum, name, phone })

export interface RegisteredTruck {
  licensePlateNumber: string
  isOfficialLicense?: number
  driverName?: string
  vehicleModelName?: string
  loadingMethodName?: string
  standardTonnage?: number
}

const toBookingFields = ({ appointCode, customerId, customerName, customerPhone }: IntakeBooking) => ({
  appointCode,
  customerId,
  customerName,
  customerPhone,
})

/** Returns the trucks that a contact has registered for a booking. */
export const getContactTrucks = (booking: IntakeBooking, { licenseNum, name, phone }: IntakeContact) =>
  readDopra<RegisteredTruck[]>(3, {
    contactsLicenseNum: licenseNum,
    contactsName: name,
    contactsPhone: phone,
    queryScenario: 1,
    ...toBookingFields(booking),
  })

/** Quantities in tonnes. */
export interface ArrivedTruck {
  licensePlateNumber: string
  netWeight?: number
  entryTime?: string
  returnReason?: string
}

/** Returns the trucks of a booking that have arrived. `isReturn` selects them: 1 sent back, 2 admitted. */
export const getArrivedTrucks = (booking: IntakeBooking, isReturn: 1 | 2) =>
  readDopra<ArrivedTruck[]>(3, { isReturn, queryScenario: 2, ...toBookingFields(booking) })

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

/** Returns the current steps of the owner's trucks. An empty `queryDate` selects all days. */
export const getIntakeProgress = (query: GrainOwner & { queryDate: string }) => readDopra<IntakeProgress[]>(9, query)

// ---- stored grain ----

/** Stored grain of one kind in one depot. Quantities in tonnes. */
export interface StockRow {
  productCategoriesName?: string
  siteName?: string
  inventoryCount?: number
  pledgeStockNum?: number
  cellCode?: string
}

export const getStock = (owner: GrainOwner) => readDopra<StockRow[]>(11, owner)

/** Grain in one cell of a depot, with its warehouse receipt. Quantities in tonnes. */
export interface ReceiptRow {
  siteName: string
  cellName: string
  /** Missing while trucks are still delivering. */
  receiptCode?: string
  receiptCount?: number
}

/** Returns warehouse receipts. `type` 1: for grain that is stored, 2: for grain that is still being delivered. */
export const getReceipts = (query: GrainOwner & { productCategoriesName: string; siteName: string; type: 1 | 2 }) =>
  readDopra<ReceiptRow[]>(6, query)

export interface StoredLoad {
  code: string
  /** 1: the load is pledged for a loan. */
  status: number
  /** Kilograms. */
  weightJz: number
}

/** Returns the loads in a cell of a depot. Each key of `data` is a heading for the user, each value the loads below it. */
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

export interface StoredGrainEvent {
  createTime: string
  /** What happened to the grain: 1 pledged, 2 released from the pledge, 3 delivered, 4 withdrawn. */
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
}) => readDopra<RecordList<StoredGrainEvent>>(8, query)

// ---- quality confirmations ----

/** Document with the quality of stored grain, which the owner signs. */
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

/** `status` of a confirmation that isn't signed yet. */
export const TO_SIGN = 5

/** `warehouseReceipt` is the number of a receipt. If it is empty, the confirmations of all receipts are returned. */
export const getQualityConfirmations = (query: GrainCustomer & { warehouseReceipt: string }) => readDopra<QualityConfirmation[]>(7, query)

type SigningRequest = GrainCustomer & { code: string; type: number | string }

/** Turns the reply into a refusal unless `success` is true. For these operations, a successful code isn't enough. */
const requireSuccess = <T>(reply: Reply<T>): Reply<T> => (reply.success ? reply : { ...reply, code: isOk(reply) ? '' : reply.code })

export const startQualitySignature = async (request: SigningRequest) => requireSuccess(await dopraForward(12, request))
export const getQualitySigningUrl = async (request: SigningRequest) => requireSuccess(await readDopra<string>(14, request))

// ---- transfers of ownership ----

/** A transfer of stored grain to another owner. The parties sign a letter about it. */
export interface GrainTransfer {
  id: string
  transferNo?: string
  fileId?: string
  signUrl?: string
  status: number
  signStatus: number
  /** 1: the user is the new owner. */
  transferType?: number
  signDate?: string
  signVariety?: string
  /** Tonnes. */
  quantity?: number
  /** Yuan. */
  includeTaxAmount?: number
  /** Previous owner of the grain. */
  secondPartyName?: string
  /** Company that stores the grain. */
  thirdPartyName?: string
}

/** Returns how many transfer letters this party has to sign. */
export const getSigndCountByCardNum = (party: { firstPartyNumber: string }) =>
  request.read<number | null>('order-center/admin/goodsOwnershipTransfer/getSigndCountByCardNum', party)

/** Returns the transfers of a party. `status` and `signStatus` are codes joined by commas. */
export const getSigndByCardNumList = (query: { firstPartyNumber: string; signStatus: string; status: string; orderSc?: number }) =>
  request.read<GrainTransfer[] | null>('order-center/admin/goodsOwnershipTransfer/getSigndByCardNumList', query)

/** Returns the URL where the user signs a transfer letter. */
export const firstSigndByid = (letter: { customerType: 'enterprise' | 'farmer'; firstPartyNumber: string; id: string }) =>
  request.post<string | null>('order-center/admin/goodsOwnershipTransfer/firstSigndByid', letter)
