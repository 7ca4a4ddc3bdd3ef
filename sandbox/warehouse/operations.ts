// Operations of the warehouse platform. The gateway forwards requests to them by number.
import type { ArrivedTruck, StoredGrainEvent, IntakeBooking, RegisteredTruck, StockRow } from '@/api/dopra'
import { getAccount } from '../account'
import { ok, refuse } from '../core'
import type { User } from '../core'
import { getWarehouse } from './index'
import {
  addContacts,
  bookIntake,
  calculateDeliveredTonnes,
  cancelIntake,
  hasRegisteredTrucks,
  findIntake,
  getIntakes,
  listIntakeLoads,
  removeContact,
  listTruckSteps,
} from './intake'
import type { Intake } from './intake'
import {
  addTruck,
  toDriverRows,
  findOutboundOrder,
  toOrderRow,
  getOutboundOrders,
  toOrderSummary,
  removeTruck,
  getWeighingSheet,
  setSigningMethod,
  vehicleTypes,
} from './outbound'
import type { OutboundOrderRecord } from './outbound'
import { listConfirmations, getSigningUrl } from './qualityConfirmations'
import { isReservedFor, findAgreement, listCurrentReceipts, toTonnes } from './store'

/** Returns the data of a successful response, or a complete response, such as a refusal. Each operation has its own parameters. */
// eslint-disable-next-line @typescript-eslint/no-explicit-any
type Operation = (user: User, parameters: any) => unknown

/**
 * Pages count from 1: page 2 with a size of 10 takes rows 10 to 19, counted from 0. `total` is the
 * number of rows before the cut, and a page past the end has no records.
 */
function toPage<Row>(rows: Row[], { pageNum = 1, pageSize = 10 }: { pageNum?: number; pageSize?: number }) {
  return { records: rows.slice((pageNum - 1) * pageSize, pageNum * pageSize), total: rows.length }
}

/**
 * For functions that return a refusal text, or undefined on success. The success data is the
 * string 'true', not a boolean.
 */
const toResponse = (refusal: string | undefined, message: string) => (refusal ? refuse(refusal) : ok('true', message))

// ---- bookings of grain into store ----

const findOwnIntake = (user: User, code: unknown) => findIntake(user, code, getAccount(user).person.idCardNum ?? '')

/**
 * The planned quantity comes from the booking, the actual one from the loads delivered so far. A
 * cancellation is recognised by its reason, so a booking cancelled without a reason text would
 * show as type 1. A contact gets `textStatus` 2 once trucks are registered for it, and an unknown
 * agreement leaves the grain empty.
 */
function toBookingRow(user: User, intake: Intake): IntakeBooking {
  return {
    appointCode: intake.code,
    grainCategory: findAgreement(getWarehouse(user), intake.protocolCode)?.grain ?? '',
    deliveryDate: intake.deliveryDate,
    siteName: intake.site.name,
    deliveryQuantity: toTonnes(intake.kilograms),
    actualQuantity: calculateDeliveredTonnes(user, intake),
    returnCarNum: intake.trucks.filter(({ returnReason }) => returnReason).length,
    cancelType: intake.cancelReason ? 2 : 1,
    rejectReason: intake.cancelReason,
    customerId: intake.ownerId,
    customerName: getAccount(user).person.realName ?? '',
    customerPhone: user.phone,
    contactsInformation: intake.contacts.map((contact) => ({ ...contact, textStatus: hasRegisteredTrucks(intake, contact) ? 2 : 1 })),
  }
}

/**
 * Lists the trucks that one contact registered, without those sent back. The index counts after
 * the filter, so every third truck in the contact's own list (index 2, 5 and so on) is shown
 * without an official licence.
 */
const listRegisteredTrucks = ({ trucks }: Intake, contactPhone: string): RegisteredTruck[] =>
  trucks
    .filter(({ phone, returnReason }) => phone === contactPhone && !returnReason)
    .map(({ plate, driver }, index) => ({
      licensePlateNumber: plate,
      isOfficialLicense: index % 3 === 2 ? 0 : 1,
      driverName: driver,
      vehicleModelName: '半挂车',
      loadingMethodName: '散装',
      standardTonnage: 36,
    }))

/**
 * A truck counts as returned as soon as it has a `returnReason`. Its entry time is the time of its
 * last step change.
 */
const listReturnedTrucks = ({ trucks }: Intake): ArrivedTruck[] =>
  trucks
    .filter(({ returnReason }) => returnReason)
    .map(({ plate, stepChangedAt, returnReason }) => ({ licensePlateNumber: plate, entryTime: stepChangedAt, returnReason }))

/**
 * Reads the recorded loads instead of the booking's trucks, because the net weight is known there.
 */
const listStoredTrucks = (user: User, intake: Intake): ArrivedTruck[] =>
  listIntakeLoads(user, intake).map(({ plate, kilograms, arrivedAt }) => ({
    licensePlateNumber: plate,
    netWeight: toTonnes(kilograms),
    entryTime: arrivedAt,
  }))

/**
 * `satisfies` checks the signature of each operation but keeps the exact key names, from which
 * `OperationName` is derived below.
 */
const intakeOperations = {
  // `bookIntake` returns a string for a refusal and the new booking otherwise, so the type of the
  // result decides the response.
  bookIntake: (user, booking) => {
    const result = bookIntake(user, booking.customerId, booking)
    return typeof result === 'string' ? refuse(result) : { appointCode: result.code }
  },
  // The parameters left over after `customerId` and `status` go to `toPage`. `status` is converted
  // because it is compared with a number. If it is missing it becomes NaN and matches no booking.
  listBookings: (user, { customerId, status, ...page }) =>
    toPage(
      getIntakes(user)
        .filter((intake) => intake.ownerId === customerId && intake.status === Number(status))
        .map((intake) => toBookingRow(user, intake)),
      page,
    ),
  // Scenario 1 asks for the registered trucks of one contact. Otherwise `isReturn` chooses between
  // trucks sent back and loads in store. An unknown booking gives an empty list, not a refusal.
  listTrucks: (user, { appointCode, queryScenario, isReturn, contactsPhone }) => {
    const intake = findOwnIntake(user, appointCode)
    if (!intake) return []
    if (Number(queryScenario) === 1) return listRegisteredTrucks(intake, contactsPhone)
    return Number(isReturn) === 1 ? listReturnedTrucks(intake) : listStoredTrucks(user, intake)
  },
  // The answer 0 covers both an unknown booking and one that `cancelIntake` doesn't cancel.
  cancelBooking: (user, { appointCode }) => {
    const intake = findOwnIntake(user, appointCode)
    return { canCancle: intake && cancelIntake(intake) ? 1 : 0 }
  },
  // `addContacts` returns a refusal text or undefined, which `toResponse` can take directly.
  addContacts: (user, { appointCode, contactsInformationReqs }) => {
    const intake = findOwnIntake(user, appointCode)
    return toResponse(intake ? addContacts(user, intake, contactsInformationReqs) : '没有找到这张预约单，请刷新后再试', '保存成功')
  },
  // Here a truthy result means success, the opposite of `addContacts`, so it is turned into
  // undefined before `toResponse`. An unknown booking gets the same refusal as a contact with
  // trucks.
  removeContact: (user, { appointCode, ...contact }) => {
    const intake = findOwnIntake(user, appointCode)
    return toResponse(intake && removeContact(intake, contact) ? undefined : '联系人已填写车辆信息，不能删除', '删除成功')
  },
  listProgress: (user, { licenseNum, queryDate }) => listTruckSteps(user, licenseNum, queryDate),
} satisfies Record<string, Operation>

// ---- grain in store ----

/**
 * Type and text of each event in the owner's list. Types: 1 pledged, 2 released, 3 into store, 4 out of store. A sale is "out" for the
 * seller and "in" for the buyer, although the grain isn't moved.
 */
const eventTypes = {
  pledge: [1, '质押'],
  release: [2, '解押'],
  in: [3, '入库'],
  bought: [3, '受让'],
  out: [4, '出库'],
  sold: [4, '转让'],
  exercised: [4, '行权'],
  settled: [4, '结算'],
} as const

/**
 * Filters by the owner noted in each event, not by the receipt's present owner, so a seller still
 * sees a sale after the receipt has passed to the buyer. An empty type or date means no limit.
 * Dates are compared as text with both ends included, so they need the same format as the event
 * times. The newest event comes first.
 */
function listEvents(user: User, { idCardNum, dynamicsType, startDate, endDate }: Record<string, string>): StoredGrainEvent[] {
  return getWarehouse(user)
    .receipts.flatMap(({ history, grain, site }) =>
      history
        .filter(({ ownerId }) => ownerId === idCardNum)
        .map(({ kind, at, kilograms }): StoredGrainEvent => {
          // A `bought` event, for example, gives type 3 with the text 受让. A new kind of event
          // needs an entry in `eventTypes`, or this destructuring fails.
          const [type, name] = eventTypes[kind]
          return { createTime: at, dynamicsType: type, message: `${site.name}${grain}${toTonnes(kilograms)}吨已${name}` }
        }),
    )
    .filter(({ dynamicsType: type }) => !dynamicsType || type === Number(dynamicsType))
    .filter(({ createTime }) => (!startDate || createTime >= startDate) && (!endDate || createTime <= endDate))
    .sort((first, second) => second.createTime.localeCompare(first.createTime))
}

const storeOperations = {
  // A receipt counts as pledged with its full weight or not at all, so `pledgeStockNum` equals
  // either `inventoryCount` or 0.
  listStock: (user, { licenseNum }): StockRow[] =>
    listCurrentReceipts(getWarehouse(user), licenseNum).map((receipt) => ({
      productCategoriesName: receipt.grain,
      siteName: receipt.site.name,
      inventoryCount: toTonnes(receipt.kilograms),
      pledgeStockNum: isReservedFor(receipt, 'pledge') ? toTonnes(receipt.kilograms) : 0,
      cellCode: receipt.bin,
    })),
  // The state filter compares two booleans: type 2 keeps the receipts in state `storing`, and any
  // other type keeps those in other states.
  listReceipts: (user, { licenseNum, productCategoriesName, siteName, type }) =>
    listCurrentReceipts(getWarehouse(user), licenseNum)
      .filter(({ grain, site }) => grain === productCategoriesName && site.name === siteName)
      .filter(({ state }) => (state === 'storing') === (Number(type) === 2))
      .map(({ bin, number, kilograms }) => ({ siteName, cellName: bin, receiptCode: number, receiptCount: toTonnes(kilograms) })),
  // The same query supplies the filters and the page. `toPage` reads only `pageNum` and `pageSize`
  // from it.
  listEvents: (user, query) => toPage(listEvents(user, query), query),

  listQualityConfirmations: (user, { customerId, warehouseReceipt }) => listConfirmations(user, customerId, warehouseReceipt),
  // Reports only whether a signing URL exists. The app gets the URL itself through
  // `getQualitySigningUrl`.
  startQualitySignature: (user, { customerId, code }) =>
    getSigningUrl(user, code, customerId) ? ok('true') : refuse('该确认单已签署，请返回后刷新'),
  getQualitySigningUrl: (user, { customerId, code }) => getSigningUrl(user, code, customerId) ?? refuse('签署链接还没有生成，请留意短信'),
} satisfies Record<string, Operation>

// ---- outbound orders ----

/** For each storage site, who decides whether loads are signed for in the app or on paper: 0 the consignee, 1 the site. */
const signingMethodChoosers = ['101', '102', '111', '112', '121', '122', '131', '132'].map((key) => ({ key, value: Number(key === '122') }))

// eslint-disable-next-line @typescript-eslint/no-explicit-any
type OrderOperation = (user: User, order: OutboundOrderRecord, parameters: any) => unknown

/** Creates an operation that first finds the outbound order of the request, and refuses an unknown order. */
const createOrderOperation =
  (operation: OrderOperation): Operation =>
  (user, parameters) => {
    // The lookup uses the order's id, which `toOrderRow` sends as `warehouseOrderConsigneeId`, and
    // not the order number.
    const order = findOutboundOrder(user, parameters.warehouseOrderConsigneeId)
    return order ? operation(user, order, parameters) : refuse('没有找到这张出库单，请刷新后再试')
  }

const outboundOperations = {
  // An empty `status` lists the orders in every state. It has to be tested before the conversion,
  // because `Number('')` is 0, which is a valid status of its own.
  listOutboundOrders: (user, { consigneeIdentityCardNo, status, ...page }) =>
    toPage(
      getOutboundOrders(user)
        .filter((order) => order.ownerId === consigneeIdentityCardNo && (status === '' || order.status === Number(status)))
        .map((order) => toOrderRow(user, order)),
      page,
    ),
  getOutboundOrder: createOrderOperation(toOrderSummary),
  listDrivers: createOrderOperation((_, order, { inHouseStatus }) => toDriverRows(order, inHouseStatus)),
  addDriver: createOrderOperation((user, order, driver) => toResponse(addTruck(user, order, driver), '新增成功')),
  setSigningMethod: createOrderOperation((user, order, { id, outboundConfirmMethod }) =>
    toResponse(setSigningMethod(user, order, id, Number(outboundConfirmMethod) === 1), '切换成功'),
  ),
  removeDriver: createOrderOperation((_, order, { id }) => toResponse(removeTruck(order, id), '删除成功')),
  // Only the first requested key is read. Any key other than `vehicle_type` returns the signing
  // method choosers, and the value is sent as a JSON string.
  getDictionary: (_, { dictKeys: [key] }) => [{ dictValue: JSON.stringify(key === 'vehicle_type' ? vehicleTypes : signingMethodChoosers) }],
  // Looks up by the number of the weighing sheet, not by order, so it isn't wrapped in
  // `createOrderOperation`.
  getWeighingSheet: (user, { checkWeighingCode }) => {
    const file = getWeighingSheet(user, checkWeighingCode)
    return file ? ok(`/weighing-sheets/${file}`) : refuse('检斤单还没有生成，请稍后再试')
  },
} satisfies Record<string, Operation>

/**
 * Names must differ across the three tables, since a later spread would silently replace an
 * operation of the same name.
 */
const operationsByName = { ...intakeOperations, ...storeOperations, ...outboundOperations }
/**
 * `operationNumbers` is a record over this type, so an operation added without a number doesn't
 * compile.
 */
export type OperationName = keyof typeof operationsByName

/** The number by which the gateway calls each operation. */
export const operationNumbers: Record<OperationName, number> = {
  bookIntake: 1,
  listBookings: 2,
  listTrucks: 3,
  cancelBooking: 4,
  addContacts: 5,
  listReceipts: 6,
  listQualityConfirmations: 7,
  listEvents: 8,
  listProgress: 9,
  listStock: 11,
  startQualitySignature: 12,
  removeContact: 13,
  getQualitySigningUrl: 14,
  listOutboundOrders: 15,
  getOutboundOrder: 16,
  listDrivers: 17,
  addDriver: 18,
  setSigningMethod: 19,
  removeDriver: 20,
  getDictionary: 21,
  getWeighingSheet: 22,
}

/**
 * Turns the table round, so that 3 leads to `listTrucks`. Numbers must be unique, because the
 * later entry would win. A number without an entry, such as 10, gives undefined, which the type
 * makes callers handle.
 */
export const operations: Record<number, Operation | undefined> = Object.fromEntries(
  Object.entries(operationNumbers).map(([name, number]) => [number, operationsByName[name as OperationName]]),
)
