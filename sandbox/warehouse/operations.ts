// Operations of the warehouse platform. The gateway forwards requests to them by number.
import type { ArrivedTruck, AssetEvent, IntakeBooking, RegisteredTruck, StockRow } from '@/api/dopra'
import { accountOf } from '../account'
import { ok, refuse } from '../core'
import type { User } from '../core'
import { getWarehouse } from './index'
import {
  addContacts,
  bookIntake,
  deliveredTonnes,
  cancelIntake,
  hasRegisteredTrucks,
  findIntake,
  getIntakes,
  intakeLoads,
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
import { hasHold, findProtocol, currentReceipts, toTonnes } from './store'

/** Returns the response's data, or a whole response with a code. Parameters differ for each operation. */
// eslint-disable-next-line @typescript-eslint/no-explicit-any
type Operation = (user: User, parameters: any) => unknown

function toPage<Row>(rows: Row[], { pageNum = 1, pageSize = 10 }: { pageNum?: number; pageSize?: number }) {
  return { records: rows.slice((pageNum - 1) * pageSize, pageNum * pageSize), total: rows.length }
}

const toResponse = (refusal: string | undefined, message: string) => (refusal ? refuse(refusal) : ok('true', message))

// ---- grain into store ----

const findOwnIntake = (user: User, code: unknown) => findIntake(user, code, accountOf(user).person.idCardNum ?? '')

function toBookingRow(user: User, intake: Intake): IntakeBooking {
  return {
    appointCode: intake.code,
    grainCategory: findProtocol(getWarehouse(user), intake.protocolCode)?.grain ?? '',
    deliveryDate: intake.deliveryDate,
    siteName: intake.site.name,
    deliveryQuantity: toTonnes(intake.kilograms),
    actualQuantity: deliveredTonnes(user, intake),
    returnCarNum: intake.trucks.filter(({ returnReason }) => returnReason).length,
    cancelType: intake.cancelReason ? 2 : 1,
    rejectReason: intake.cancelReason,
    customerId: intake.owner,
    customerName: accountOf(user).person.realName ?? '',
    customerPhone: user.phone,
    contactsInformation: intake.contacts.map((contact) => ({ ...contact, textStatus: hasRegisteredTrucks(intake, contact) ? 2 : 1 })),
  }
}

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

const listReturnedTrucks = ({ trucks }: Intake): ArrivedTruck[] =>
  trucks
    .filter(({ returnReason }) => returnReason)
    .map(({ plate, stepChangedAt, returnReason }) => ({ licensePlateNumber: plate, entryTime: stepChangedAt, returnReason }))

const listStoredTrucks = (user: User, intake: Intake): ArrivedTruck[] =>
  intakeLoads(user, intake).map(({ plate, kilograms, arrivedAt }) => ({
    licensePlateNumber: plate,
    netWeight: toTonnes(kilograms),
    entryTime: arrivedAt,
  }))

const intakeOperations: Record<number, Operation> = {
  1: (user, booking) => {
    const result = bookIntake(user, booking.customerId, booking)
    return typeof result === 'string' ? refuse(result) : { appointCode: result.code }
  },
  2: (user, { customerId, status, ...page }) =>
    toPage(
      getIntakes(user)
        .filter((intake) => intake.owner === customerId && intake.status === Number(status))
        .map((intake) => toBookingRow(user, intake)),
      page,
    ),
  3: (user, { appointCode, queryScenario, isReturn, contactsPhone }) => {
    const intake = findOwnIntake(user, appointCode)
    if (!intake) return []
    if (Number(queryScenario) === 1) return listRegisteredTrucks(intake, contactsPhone)
    return Number(isReturn) === 1 ? listReturnedTrucks(intake) : listStoredTrucks(user, intake)
  },
  4: (user, { appointCode }) => {
    const intake = findOwnIntake(user, appointCode)
    return { canCancle: intake && cancelIntake(intake) ? 1 : 0 }
  },
  5: (user, { appointCode, contactsInformationReqs }) => {
    const intake = findOwnIntake(user, appointCode)
    return toResponse(intake ? addContacts(user, intake, contactsInformationReqs) : '没有找到这张预约单，请刷新后再试', '保存成功')
  },
  13: (user, { appointCode, ...contact }) => {
    const intake = findOwnIntake(user, appointCode)
    return toResponse(intake && removeContact(intake, contact) ? undefined : '联系人已填写车辆信息，不能删除', '删除成功')
  },
  9: (user, { licenseNum, queryDate }) => listTruckSteps(user, licenseNum, queryDate),
}

// ---- grain in store ----

/**
 * Type (1 pledged, 2 released, 3 in, 4 out) and text of each event. A change of owner is "out" for the seller and "in" for the
 * buyer, although the grain isn't moved.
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

function listEvents(user: User, { idCardNum, dynamicsType, startDate, endDate }: Record<string, string>): AssetEvent[] {
  return getWarehouse(user)
    .receipts.flatMap(({ history, grain, site }) =>
      history
        .filter(({ owner }) => owner === idCardNum)
        .map(({ kind, at, kilograms }): AssetEvent => {
          const [type, name] = eventTypes[kind]
          return { createTime: at, dynamicsType: type, message: `${site.name}${grain}${toTonnes(kilograms)}吨已${name}` }
        }),
    )
    .filter(({ dynamicsType: type }) => !dynamicsType || type === Number(dynamicsType))
    .filter(({ createTime }) => (!startDate || createTime >= startDate) && (!endDate || createTime <= endDate))
    .sort((first, second) => second.createTime.localeCompare(first.createTime))
}

const storeOperations: Record<number, Operation> = {
  11: (user, { licenseNum }): StockRow[] =>
    currentReceipts(getWarehouse(user), licenseNum).map((receipt) => ({
      productCategoriesName: receipt.grain,
      siteName: receipt.site.name,
      inventoryCount: toTonnes(receipt.kilograms),
      pledgeStockNum: hasHold(receipt, 'pledge') ? toTonnes(receipt.kilograms) : 0,
      cellCode: receipt.bin,
    })),
  6: (user, { licenseNum, productCategoriesName, siteName, type }) =>
    currentReceipts(getWarehouse(user), licenseNum)
      .filter(({ grain, site }) => grain === productCategoriesName && site.name === siteName)
      .filter(({ state }) => (state === 'storing') === (Number(type) === 2))
      .map(({ bin, number, kilograms }) => ({ siteName, cellName: bin, receiptCode: number, receiptCount: toTonnes(kilograms) })),
  8: (user, query) => toPage(listEvents(user, query), query),

  7: (user, { customerId, warehouseReceipt }) => listConfirmations(user, customerId, warehouseReceipt),
  12: (user, { customerId, code }) => (getSigningUrl(user, code, customerId) ? ok('true') : refuse('该确认单已签署，请返回后刷新')),
  14: (user, { customerId, code }) => getSigningUrl(user, code, customerId) ?? refuse('签署链接还没有生成，请留意短信'),
}

// ---- grain out of store ----

/** How loads are signed for, by the platform's key: 0 the consignee chooses, 1 the storage site decides. */
const signingMethods = ['101', '102', '111', '112', '121', '122', '131', '132'].map((key) => ({ key, value: Number(key === '122') }))

// eslint-disable-next-line @typescript-eslint/no-explicit-any
type OrderOperation = (user: User, order: OutboundOrderRecord, parameters: any) => unknown

/** Calls the operation with the order that the request names, and refuses an unknown order. */
const withOrder =
  (operation: OrderOperation): Operation =>
  (user, parameters) => {
    const order = findOutboundOrder(user, parameters.warehouseOrderConsigneeId)
    return order ? operation(user, order, parameters) : refuse('没有找到这张出库单，请刷新后再试')
  }

const outboundOperations: Record<number, Operation> = {
  15: (user, { consigneeIdentityCardNo, status, ...page }) =>
    toPage(
      getOutboundOrders(user)
        .filter((order) => order.owner === consigneeIdentityCardNo && (status === '' || order.status === Number(status)))
        .map((order) => toOrderRow(user, order)),
      page,
    ),
  16: withOrder(toOrderSummary),
  17: withOrder((_, order, { inHouseStatus }) => toDriverRows(order, inHouseStatus)),
  18: withOrder((user, order, driver) => toResponse(addTruck(user, order, driver), '新增成功')),
  19: withOrder((user, order, { id, outboundConfirmMethod }) =>
    toResponse(setSigningMethod(user, order, id, Number(outboundConfirmMethod) === 1), '切换成功'),
  ),
  20: withOrder((_, order, { id }) => toResponse(removeTruck(order, id), '删除成功')),
  21: (_, { dictKeys: [key] }) => [{ dictValue: JSON.stringify(key === 'vehicle_type' ? vehicleTypes : signingMethods) }],
  22: (user, { checkWeighingCode }) => {
    const file = getWeighingSheet(user, checkWeighingCode)
    return file ? ok(`/weighing-sheets/${file}`) : refuse('检斤单还没有生成，请稍后再试')
  },
}

export const operations: Record<number, Operation> = { ...intakeOperations, ...storeOperations, ...outboundOperations }
