// Outbound orders (出库单): the trucks that fetch the grain, and the consignee's signature for each load.
import type { Consignee, NewDriver, OutboundDriver, OutboundOrder, OutboundSummary, OutboundWeighing } from '@/api/dopraOutbound'
import { getAccount, findOwner } from '../account'
import { getDateFromToday, schedule, getTimestamp, createId, createDataAtSignIn } from '../core'
import type { User } from '../core'
import { storeDocument } from '../pages/documents'
import { getWarehouse } from './index'
import { reserveReceipts, listReservedReceipts, isReservedFor, releaseReceipts, dispatchTruck, toTonnes, sumKilograms } from './store'
import type { Receipt } from './store'
import { getDriverName } from './trucks'

/**
 * Keeps the outbound orders of a user and moves their trucks from booking to departure. `addTruck`
 * books a truck, a timer runs `loadTruck`, which takes reserved grain from the warehouse and adds
 * an unsigned weighing, and `signLoad` confirms the load and lets the truck leave. An order is
 * completed when no grain is reserved under its number and its loads are all signed. The functions
 * share the order objects from `getOutboundOrders` and change them in place, while the `to…`
 * functions turn them into the rows that the app receives.
 */
const truckStatuses = { 未入场: 3, 已入场: 1, 已离场: 2, 已作废: 4 }

/**
 * A truck goes from 未入场 to 已入场 when it is loaded and to 已离场 when its load is signed. It becomes
 * 已作废 if no grain can be dispatched. `weighings` is empty until the truck is loaded.
 */
interface OutboundTruck {
  id: string
  driver: string
  carType: string
  plate: string
  firstDay: string
  lastDay: string
  state: keyof typeof truckStatuses
  /** The consignee signs for the load in the app. If false, on paper. */
  signsInApp: boolean
  containers: Pick<NewDriver, 'containerNo' | 'sealNo' | 'containerNo2' | 'sealNo2'>
  weighings: Weighing[]
}

/**
 * `fileId` stays unset until someone first asks for the weighing sheet.
 */
interface Weighing extends Required<Omit<OutboundWeighing, 'weighingPdfOssId'>> {
  fileId?: string
}

/**
 * `kilograms` is the planned total, set at creation and not reduced by loading. What remains is
 * calculated from the reservations under `number`, so that number must match the one used in the
 * warehouse.
 */
export interface OutboundOrderRecord {
  id: string
  number: string
  ownerId: string
  /** The warehouse receipts whose grain this order takes out. All are at the same storage site. */
  receipts: Receipt[]
  kilograms: number
  /** 0 no truck loaded yet, 1 in progress, 2 completed, 6 paused. */
  status: 0 | 1 | 2 | 6
  date: string
  inContainers: boolean
  trucks: OutboundTruck[]
}

/** Vehicle types, with their keys in the warehouse platform. */
export const vehicleTypes = [
  { key: '1', value: '板车' },
  { key: '2', value: '自卸车' },
  { key: '3', value: '高栏车' },
  { key: '4', value: '火车' },
  { key: '5', value: '集装箱车' },
  { key: '16', value: '船舶' },
]

const EMPTY_TRUCK_KILOGRAMS = 14_800
/** Kilograms that one truck carries. */
const TRUCK_CAPACITY = 33_500

/**
 * The gross weight is derived, so the three weights agree: a full load of 33,500 gives 48,300.
 * `signStatus` is 1 while the signature is awaited and 2 once it is given.
 */
const createWeighing = (checkWeighingCode: string, netWeight: number, signStatus: number): Weighing => ({
  tare: EMPTY_TRUCK_KILOGRAMS,
  grossWeight: EMPTY_TRUCK_KILOGRAMS + netWeight,
  netWeight,
  signStatus,
  checkWeighingCode,
})

/**
 * Without other `fields`, the truck is expected from today until two days later and is signed for
 * in the app. `fields` comes last and replaces these defaults.
 */
const createTruck = (driver: string, plate: string, state: OutboundTruck['state'], fields: Partial<OutboundTruck> = {}): OutboundTruck => ({
  id: createId(),
  driver,
  carType: '1',
  plate,
  firstDay: getDateFromToday(),
  lastDay: getDateFromToday(2),
  state,
  signsInApp: true,
  containers: {},
  weighings: [],
  ...fields,
})

/**
 * One counter serves all users and doesn't restart with a new day, so sheet numbers don't repeat
 * while the process runs. The first ends in 0001.
 */
let lastSheetNumber = 0
const createSheetNumber = () => `JJ${getDateFromToday().replaceAll('-', '')}${String((lastSheetNumber += 1)).padStart(4, '0')}`

/** Creates the outbound orders that the sample warehouse receipts mention. */
function createSampleOrders(user: User): OutboundOrderRecord[] {
  const warehouse = getWarehouse(user)
  const ownerId = getAccount(user).person.idCardNum ?? ''
  const ownReceipts = warehouse.receipts.filter((receipt) => receipt.ownerId === ownerId)
  // Works on a copy, because `sort` and `reverse` change an array in place. The highest number, in
  // text order, comes first.
  return [...warehouse.initialOrderNumbers]
    .sort()
    .reverse()
    .map((number) => {
      const departures = warehouse.departures.filter(({ orderNumber }) => orderNumber === number)
      // A receipt belongs to the order if grain is still reserved for it or has already left from
      // it. With reservations alone, an order whose grain has gone would lose its receipts.
      const receipts = ownReceipts.filter(
        ({ id, reservations }) =>
          reservations.some(({ documentNumber }) => documentNumber === number) || departures.some(({ receiptId }) => receiptId === id),
      )
      const reservedKilograms = sumKilograms(listReservedReceipts(warehouse, number))
      // No reserved grain means completed, and departures together with reserved grain mean in
      // progress. With one departure and 20,000 kilograms still reserved, the order is in progress
      // and its last truck waits for a signature.
      const isCompleted = !reservedKilograms
      const isInProgress = departures.length > 0 && reservedKilograms > 0
      const inContainers = receipts.some(({ site }) => site.name === '富锦库')
      // If the order is in progress, the consignee hasn't signed for the last load yet.
      const trucks = departures.map(({ plate, kilograms, leftAt }, index) => {
        const isLast = isInProgress && index === departures.length - 1
        const days = { firstDay: leftAt.slice(0, 10), lastDay: leftAt.slice(0, 10) }
        return createTruck(getDriverName(plate), plate, isLast ? '已入场' : '已离场', {
          ...days,
          weighings: [createWeighing(createSheetNumber(), kilograms, isLast ? 1 : 2)],
        })
      })
      const [expectedPlate, cancelledPlate] = ['黑M6A902', '黑M1C377']
      if (isInProgress)
        trucks.push(
          createTruck(getDriverName(expectedPlate), expectedPlate, '未入场'),
          createTruck(getDriverName(cancelledPlate), cancelledPlate, '已作废', { signsInApp: false }),
        )
      // The plan covers both the grain that is left and the grain that has gone: 40,000 reserved
      // plus 33,500 departed gives 73,500. An order without departures starts at 0 if it uses
      // containers and is paused otherwise.
      const order: OutboundOrderRecord = {
        id: createId(),
        number,
        ownerId,
        receipts,
        kilograms: reservedKilograms + sumKilograms(departures),
        status: isCompleted ? 2 : isInProgress ? 1 : inContainers ? 0 : 6,
        date: departures[0]?.leftAt.slice(0, 10) ?? getDateFromToday(1),
        inContainers,
        trucks,
      }
      // `loadTruck` checks the truck again when the timer fires, so removing it in the meantime
      // does no harm.
      for (const truck of trucks) if (truck.state === '未入场') schedule(user, 300, () => loadTruck(user, order, truck))
      // `addTruck` refuses drivers while the order is paused, and this change makes it accept
      // them.
      if (order.status === 6) schedule(user, 600, () => (order.status = 0))
      return order
    })
}

/**
 * `createOutboundOrders` adds to this array in place, so callers depend on getting the same array
 * for the same user each time.
 */
export const getOutboundOrders = createDataAtSignIn((user) => createSampleOrders(user))

/**
 * Creates the outbound orders of an approved application: one for each storage site, because a truck loads at one site only. They belong
 * to the signed-in person, also for a company's grain.
 */
export function createOutboundOrders(user: User, number: string): OutboundOrderRecord[] {
  // The list is made before the loop changes any reservation, so releasing one site's receipts
  // doesn't affect the sites that follow.
  const reservedReceipts = listReservedReceipts(getWarehouse(user), number).filter((receipt) => isReservedFor(receipt, 'outbound'))
  // Sites are told apart by object identity, so receipts of one storage site must share the same
  // site object to end up in one order.
  const orders = [...new Set(reservedReceipts.map(({ site }) => site))].map((site, index): OutboundOrderRecord => {
    const receipts = reservedReceipts.filter((receipt) => receipt.site === site)
    // The first site keeps the application's number and the second gets the suffix -2. An
    // application for a single site therefore keeps its number unchanged.
    const orderNumber = index ? `${number}-${index + 1}` : number
    // The reservation moves from the application's number to the order's own. `loadTruck` and
    // `signLoad` search by the order number and would find no grain for a second site without
    // this.
    releaseReceipts(receipts, number)
    reserveReceipts(receipts, 'outbound', orderNumber)
    return {
      id: createId(),
      number: orderNumber,
      ownerId: getAccount(user).person.idCardNum ?? '',
      receipts,
      kilograms: sumKilograms(receipts),
      status: 0,
      date: getDateFromToday(1),
      inContainers: false,
      trucks: [],
    }
  })
  getOutboundOrders(user).unshift(...orders)
  return orders
}

/**
 * Ids are stored as text, so a numeric id from a request is converted before the comparison.
 */
export const findOutboundOrder = (user: User, id: unknown) => getOutboundOrders(user).find((order) => order.id === String(id))

// ---- orders as the app receives them ----

const listWeighings = ({ trucks }: OutboundOrderRecord) => trucks.flatMap(({ weighings }) => weighings)
const sumNetWeight = (weighings: Weighing[]) => weighings.reduce((sum, { netWeight }) => sum + netWeight, 0)

/**
 * `realQuantity` counts a load as soon as it is weighed, signed or not. With loads of 33,500
 * signed and 20,000 unsigned, it is 53,500 and `unsignedQuantity` is 20,000. The first receipt can
 * stand for the site because an order has only one.
 */
export function toOrderRow(user: User, order: OutboundOrderRecord): OutboundOrder {
  const loads = listWeighings(order)
  return {
    status: order.status,
    siteName: order.receipts[0]?.site.name,
    customerName: findOwner(user, order.receipts[0]?.ownerId).name,
    planQuantity: order.kilograms,
    shouldQuantity: order.kilograms,
    realQuantity: sumNetWeight(loads),
    unsignedQuantity: sumNetWeight(loads.filter(({ signStatus }) => signStatus !== 2)),
    commandId: order.number,
    warehouseOrderConsigneeId: order.id,
  }
}

export function toOrderSummary(user: User, order: OutboundOrderRecord): OutboundSummary {
  const { person, enterprises } = getAccount(user)
  const consignees: Consignee[] = [{ consigneePhone: user.phone, consigneeInfoId: person.userId, name: person.realName }]
  // Takes the first enterprise whose account isn't the user's own phone number, so the same person
  // isn't offered twice as consignee.
  const [company] = enterprises.filter(({ identity }) => identity.account !== user.phone)
  if (company) consignees.push({ phone: company.identity.account, id: company.identity.customerId, name: company.contact.name })
  return {
    ...toOrderRow(user, order),
    siteId: order.receipts[0]?.site.id,
    productCategoriesName: order.receipts[0]?.grain,
    warehouseDate: order.date,
    outboundContainer: order.inContainers ? 1 : 0,
    consigneeDTOList: consignees,
  }
}

/**
 * An empty `state` returns all trucks. Inside `map`, `state` is the truck's own and hides the
 * parameter. The stored days are widened to whole days, from midnight to the last second.
 */
export const toDriverRows = (order: OutboundOrderRecord, state = ''): OutboundDriver[] =>
  order.trucks
    .filter((truck) => !state || truck.state === state)
    .map(({ id, driver, carType, plate, firstDay, lastDay, state, signsInApp, containers, weighings }) => ({
      id,
      driver,
      carType,
      carNumber: plate,
      predictStartDate: `${firstDay} 00:00:00`,
      predictEndDate: `${lastDay} 23:59:59`,
      inHouseStatus: state,
      status: truckStatuses[state],
      warehouseOrderConsigneeId: order.id,
      commandId: order.number,
      outboundConfirmMethod: signsInApp ? 1 : 0,
      outboundContainer: order.inContainers ? 1 : 0,
      ...containers,
      outboundConfirmOrderList: weighings,
    }))

/** Finds a load by the number of its weighing sheet (检斤单). */
function findLoad(user: User, sheetNumber: unknown) {
  // Searches only this user's orders, so a sheet number of another user gives undefined.
  for (const order of getOutboundOrders(user)) {
    for (const truck of order.trucks) {
      const weighing = truck.weighings.find(({ checkWeighingCode }) => checkWeighingCode === sheetNumber)
      if (weighing) return { order, truck, weighing }
    }
  }
  return undefined
}
/**
 * An unknown sheet number gives false, the same as a signed load.
 */
export const isLoadUnsigned = (user: User, sheetNumber: unknown) => findLoad(user, sheetNumber)?.weighing.signStatus === 1

/** Returns the file id of the weighing sheet, and creates the file at the first request. */
export function getWeighingSheet(user: User, sheetNumber: unknown): string | undefined {
  const load = findLoad(user, sheetNumber)
  if (!load) return undefined
  const { order, truck, weighing } = load
  const { grossWeight, tare, netWeight } = weighing
  // Takes site and grain from the first receipt, so an order with a load must have at least one
  // receipt.
  const [{ site, grain }] = order.receipts
  // `??=` keeps the new id in the weighing, so later requests return the same document instead of
  // storing another.
  return (weighing.fileId ??= storeDocument({
    title: '检斤单',
    signer: getAccount(user).person.realName ?? '',
    paragraphs: [
      `检斤单号：${weighing.checkWeighingCode}`,
      `出库单号：${order.number}`,
      `库点：${site.name}　品种：${grain}`,
      `车牌号：${truck.plate}　司机：${truck.driver}`,
      `毛重：${grossWeight}千克　皮重：${tare}千克`,
      `净重：${netWeight}千克（${toTonnes(netWeight)}吨）`,
    ],
  }))
}

// ---- trucks and signatures ----

/** Simulates a signature on paper after some seconds, unless the consignee changes to signing in the app. */
const schedulePaperSignature = (user: User, truck: OutboundTruck) =>
  schedule(user, 20, () => truck.signsInApp || signLoad(user, truck.weighings[0].checkWeighingCode))

/** Loads the truck with the order's remaining grain, up to its capacity. The consignee then has to sign for it. */
function loadTruck(user: User, order: OutboundOrderRecord, truck: OutboundTruck): void {
  // Runs from a timer, so the truck may have been removed or have changed state since it was
  // booked.
  if (!order.trucks.includes(truck) || truck.state !== '未入场') return
  const warehouse = getWarehouse(user)
  // With 50,000 kilograms reserved, the first truck takes 33,500 and the next one 16,500. The
  // amount is read at loading time, because other trucks of the order may have taken grain since
  // the booking.
  const kilograms = Math.min(TRUCK_CAPACITY, sumKilograms(listReservedReceipts(warehouse, order.number)))
  // The warehouse is asked first. If it doesn't dispatch the load, the truck is cancelled without
  // a weighing and the order keeps its status.
  if (!dispatchTruck(warehouse, order.number, { plate: truck.plate, kilograms, leftAt: getTimestamp() })) {
    truck.state = '已作废'
    return
  }
  order.status = 1
  truck.state = '已入场'
  truck.weighings.push(createWeighing(createSheetNumber(), kilograms, 1))
  if (!truck.signsInApp) schedulePaperSignature(user, truck)
}

export function addTruck(user: User, order: OutboundOrderRecord, body: NewDriver): string | undefined {
  if (order.status === 2 || order.status === 6) return '当前出库单状态不能新增司机'
  // A plate can be booked again in the same order once its earlier truck has left or was
  // cancelled. Other orders aren't checked.
  const isBooked = order.trucks.some(({ plate, state }) => plate === body.carNumber && state !== '已离场' && state !== '已作废')
  if (isBooked) return `车牌号${body.carNumber}已预约`
  const { containerNo, sealNo, containerNo2, sealNo2 } = body
  // Only the day of each date is kept, because `toDriverRows` adds the times again.
  const newTruck = createTruck(body.driver, body.carNumber, '未入场', {
    carType: body.carType,
    firstDay: body.predictStartDate.slice(0, 10),
    lastDay: body.predictEndDate.slice(0, 10),
    containers: { containerNo, sealNo, containerNo2, sealNo2 },
  })
  order.trucks.unshift(newTruck)
  schedule(user, 20, () => loadTruck(user, order, newTruck))
  return undefined
}

export function removeTruck(order: OutboundOrderRecord, id: unknown): string | undefined {
  const index = order.trucks.findIndex((truck) => truck.id === id)
  if (index < 0) return '该司机已删除，请刷新'
  // Past this point a truck can have a weighing, and removing it would take its load out of the
  // order's totals.
  if (order.trucks[index].state !== '未入场') return '车辆已入场，不能删除'
  order.trucks.splice(index, 1)
  return undefined
}

export function setSigningMethod(user: User, order: OutboundOrderRecord, id: unknown, signsInApp: boolean): string | undefined {
  const truck = order.trucks.find((candidate) => candidate.id === id)
  // The method can change only between weighing and signature. The check for a weighing also
  // protects `schedulePaperSignature`, which reads the first one.
  if (!truck?.weighings.length || truck.weighings.some(({ signStatus }) => signStatus === 2)) return '当前状态不能切换签字方式'
  truck.signsInApp = signsInApp
  // The timer looks at `signsInApp` again when it fires, so going back to the app in time stops
  // the signature on paper.
  if (!signsInApp) schedulePaperSignature(user, truck)
  return undefined
}

/** Signs for the load, and the truck leaves. The last signature completes the order. */
export function signLoad(user: User, code: string): string | undefined {
  const load = findLoad(user, code)
  // Also ends a paper signature whose timer fires after the consignee has already signed in the
  // app.
  if (!load || load.weighing.signStatus === 2) return '该车粮食已确认，请刷新后查看'
  const { order, truck, weighing } = load
  weighing.signStatus = 2
  truck.state = '已离场'
  const warehouse = getWarehouse(user)
  // Both conditions are needed: grain may still wait for another truck, or a loaded truck for its
  // signature. In either case this signature succeeded and the order stays open.
  if (sumKilograms(listReservedReceipts(warehouse, order.number)) || listWeighings(order).some(({ signStatus }) => signStatus !== 2))
    return undefined
  // Clears what is still noted under the order number before the order is closed.
  releaseReceipts(order.receipts, order.number)
  order.status = 2
  return undefined
}
