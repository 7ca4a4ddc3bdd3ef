// Operations of the warehouse platform. The gateway forwards requests to them by number.
import type { ArrivedTruck, AssetEvent, IntakeBooking, RegisteredTruck, StockRow } from '@/api/dopra'
import { accountOf } from '../account'
import { ok, refuse } from '../core'
import type { World } from '../core'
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
type Operation = (world: World, parameters: any) => unknown

function toPage<Row>(rows: Row[], { pageNum = 1, pageSize = 10 }: { pageNum?: number; pageSize?: number }) {
  return { records: rows.slice((pageNum - 1) * pageSize, pageNum * pageSize), total: rows.length }
}

const toResponse = (refusal: string | undefined, message: string) => (refusal ? refuse(refusal) : ok('true', message))

// ---- grain into store ----

const findOwnIntake = (world: World, code: unknown) => findIntake(world, code, accountOf(world).person.idCardNum ?? '')

function toBookingRow(world: World, intake: Intake): IntakeBooking {
  return {
    appointCode: intake.code,
    grainCategory: findProtocol(getWarehouse(world), intake.protocolCode)?.grain ?? '',
    deliveryDate: intake.deliveryDate,
    siteName: intake.site.name,
    deliveryQuantity: toTonnes(intake.kilograms),
    actualQuantity: deliveredTonnes(world, intake),
    returnCarNum: intake.trucks.filter(({ returnReason }) => returnReason).length,
    cancelType: intake.cancelReason ? 2 : 1,
    rejectReason: intake.cancelReason,
    customerId: intake.owner,
    customerName: accountOf(world).person.realName ?? '',
    customerPhone: world.phone,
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

const listStoredTrucks = (world: World, intake: Intake): ArrivedTruck[] =>
  intakeLoads(world, intake).map(({ plate, kilograms, arrivedAt }) => ({
    licensePlateNumber: plate,
    netWeight: toTonnes(kilograms),
    entryTime: arrivedAt,
  }))

const intakeOperations: Record<number, Operation> = {
  1: (world, booking) => {
    const result = bookIntake(world, booking.customerId, booking)
    return typeof result === 'string' ? refuse(result) : { appointCode: result.code }
  },
  2: (world, { customerId, status, ...page }) =>
    toPage(
      getIntakes(world)
        .filter((intake) => intake.owner === customerId && intake.status === Number(status))
        .map((intake) => toBookingRow(world, intake)),
      page,
    ),
  3: (world, { appointCode, queryScenario, isReturn, contactsPhone }) => {
    const intake = findOwnIntake(world, appointCode)
    if (!intake) return []
    if (Number(queryScenario) === 1) return listRegisteredTrucks(intake, contactsPhone)
    return Number(isReturn) === 1 ? listReturnedTrucks(intake) : listStoredTrucks(world, intake)
  },
  4: (world, { appointCode }) => {
    const intake = findOwnIntake(world, appointCode)
    return { canCancle: intake && cancelIntake(intake) ? 1 : 0 }
  },
  5: (world, { appointCode, contactsInformationReqs }) => {
    const intake = findOwnIntake(world, appointCode)
    return toResponse(intake ? addContacts(world, intake, contactsInformationReqs) : '没有找到这张预约单，请刷新后再试', '保存成功')
  },
  13: (world, { appointCode, ...contact }) => {
    const intake = findOwnIntake(world, appointCode)
    return toResponse(intake && removeContact(intake, contact) ? undefined : '联系人已填写车辆信息，不能删除', '删除成功')
  },
  9: (world, { licenseNum, queryDate }) => listTruckSteps(world, licenseNum, queryDate),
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

function listEvents(world: World, { idCardNum, dynamicsType, startDate, endDate }: Record<string, string>): AssetEvent[] {
  return getWarehouse(world)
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
  11: (world, { licenseNum }): StockRow[] =>
    currentReceipts(getWarehouse(world), licenseNum).map((receipt) => ({
      productCategoriesName: receipt.grain,
      siteName: receipt.site.name,
      inventoryCount: toTonnes(receipt.kilograms),
      pledgeStockNum: hasHold(receipt, 'pledge') ? toTonnes(receipt.kilograms) : 0,
      cellCode: receipt.bin,
    })),
  6: (world, { licenseNum, productCategoriesName, siteName, type }) =>
    currentReceipts(getWarehouse(world), licenseNum)
      .filter(({ grain, site }) => grain === productCategoriesName && site.name === siteName)
      .filter(({ state }) => (state === 'storing') === (Number(type) === 2))
      .map(({ bin, number, kilograms }) => ({ siteName, cellName: bin, receiptCode: number, receiptCount: toTonnes(kilograms) })),
  8: (world, query) => toPage(listEvents(world, query), query),

  7: (world, { customerId, warehouseReceipt }) => listConfirmations(world, customerId, warehouseReceipt),
  12: (world, { customerId, code }) => (getSigningUrl(world, code, customerId) ? ok('true') : refuse('该确认单已签署，请返回后刷新')),
  14: (world, { customerId, code }) => getSigningUrl(world, code, customerId) ?? refuse('签署链接还没有生成，请留意短信'),
}

// ---- grain out of store ----

/** How loads are signed for, by the platform's key: 0 the consignee chooses, 1 the storage site decides. */
const signingMethods = ['101', '102', '111', '112', '121', '122', '131', '132'].map((key) => ({ key, value: Number(key === '122') }))

// eslint-disable-next-line @typescript-eslint/no-explicit-any
type OrderOperation = (world: World, order: OutboundOrderRecord, parameters: any) => unknown

/** Calls the operation with the order that the request names, and refuses an unknown order. */
const withOrder =
  (operation: OrderOperation): Operation =>
  (world, parameters) => {
    const order = findOutboundOrder(world, parameters.warehouseOrderConsigneeId)
    return order ? operation(world, order, parameters) : refuse('没有找到这张出库单，请刷新后再试')
  }

const outboundOperations: Record<number, Operation> = {
  15: (world, { consigneeIdentityCardNo, status, ...page }) =>
    toPage(
      getOutboundOrders(world)
        .filter((order) => order.owner === consigneeIdentityCardNo && (status === '' || order.status === Number(status)))
        .map((order) => toOrderRow(world, order)),
      page,
    ),
  16: withOrder(toOrderSummary),
  17: withOrder((_, order, { inHouseStatus }) => toDriverRows(order, inHouseStatus)),
  18: withOrder((world, order, driver) => toResponse(addTruck(world, order, driver), '新增成功')),
  19: withOrder((world, order, { id, outboundConfirmMethod }) =>
    toResponse(setSigningMethod(world, order, id, Number(outboundConfirmMethod) === 1), '切换成功'),
  ),
  20: withOrder((_, order, { id }) => toResponse(removeTruck(order, id), '删除成功')),
  21: (_, { dictKeys: [key] }) => [{ dictValue: JSON.stringify(key === 'vehicle_type' ? vehicleTypes : signingMethods) }],
  22: (world, { checkWeighingCode }) => {
    const file = getWeighingSheet(world, checkWeighingCode)
    return file ? ok(`/weighing-sheets/${file}`) : refuse('检斤单还没有生成，请稍后再试')
  },
}

export const operations: Record<number, Operation> = { ...intakeOperations, ...storeOperations, ...outboundOperations }
