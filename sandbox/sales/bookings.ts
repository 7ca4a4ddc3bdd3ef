// Sale bookings (预约售粮). When the truck has arrived at the depot, a booking becomes one or more loads in the seller's sales data.
import type { BookingForm } from '@/api/reservation'
import type { SaleBookingRequest } from '@/api/saleBook'
import { mul, sub } from '@/utils/decimal'
import { getDateFromToday, schedule, createId, ok, refuse, getTimestamp } from '../core'
import type { Caller, ApiRequest, User } from '../core'
import { depots } from '../data/depots'
import type { Grain } from '../data/depots'
import { acceptLoad, getOrderFields, getDefaultMethod } from '../trade/appointments'
import { findContract, isInForce, listOpenSaleBookings, getPureWeight, calculateUndeliveredTonnes, isEnterpriseNumber } from '../trade/find'
import { parseGrain } from '../trade/market'
import { countsForQuota, getDeliveryQuota, calculateBookableTonnes } from '../trade/quotas'
import { drivers, createLoads } from '../trade/createRecords'
import type { BookedSale, SalesData, SalesContract, Truck } from '../trade/records'
import { getSalesData, salesDataCreatedListeners } from '../trade/salesData'
import { FIRST_STEP_DELAY } from '../trade/seedSteps'

/** Values of `bookStatus` before the delivery: not confirmed by the depot yet, confirmed, truck arrived. */
const [WAITING, EXPECTED, ARRIVED] = [1, 5, 6]

const JIN_PER_TONNE = 2000

/** An order of the seller that isn't completely delivered yet. */
export interface OpenOrder {
  contract: SalesContract
  undeliveredTonnes: number
  /** Undelivered tonnes that aren't booked yet. */
  bookableTonnes: number
}

export const listOpenOrders = (salesData: SalesData): OpenOrder[] =>
  salesData.contracts
    .filter((contract) => countsForQuota(contract) && isInForce(contract) && calculateUndeliveredTonnes(salesData, contract) > 0)
    .map((contract) => ({
      contract,
      undeliveredTonnes: calculateUndeliveredTonnes(salesData, contract),
      bookableTonnes: calculateBookableTonnes(salesData, contract),
    }))

export const listOpenOrdersAt = (salesData: SalesData, depot: string, grain?: string) =>
  listOpenOrders(salesData).filter(({ contract }) => contract.depot === depot && (!grain || contract.grain === grain))

/** Divides a sale's tonnes among the open orders for this grain and depot, unless the seller chose an order or agreement. */
function divideAmongOrders(
  salesData: SalesData,
  { booknum, graintype, grainWeight, warehouseName, grainCategoryDesc }: BookedSale,
): BookedSale['tonnesByOrder'] {
  if (booknum) return [{ number: booknum, tonnes: grainWeight }]
  let remainingTonnes = grainWeight
  const orderTonnes = (graintype === 3 ? [] : listOpenOrdersAt(salesData, warehouseName, grainCategoryDesc)).map((order) => {
    const tonnes = Math.min(order.bookableTonnes, remainingTonnes)
    remainingTonnes = sub(remainingTonnes, tonnes)
    return { number: order.contract.number, tonnes }
  })
  return [...orderTonnes, { tonnes: remainingTonnes }].filter(({ tonnes }) => tonnes > 0)
}

// ---- delivery ----

/** Weighs the trucks of a booking, and adds their loads to the sales data. */
function deliverSale(salesData: SalesData, user: User, booking: BookedSale): void {
  if (booking.completeFlag !== 1) return
  Object.assign(booking, { completeFlag: 2, bookStatus: 2 })
  const { tonnesByOrder, warehouseName: depot, grainCategoryDesc, truck } = booking
  for (const { number, tonnes } of tonnesByOrder) {
    // A truck always delivers a little less than the booked quantity.
    const loads = createLoads(mul(tonnes, 0.99), {
      depot,
      grain: parseGrain(grainCategoryDesc),
      ...getOrderFields(salesData, number),
      method: getDefaultMethod(salesData, findContract(salesData, number)),
      ...(truck && { plate: truck.plate, driver: truck.driver }),
    })
    for (const load of loads) acceptLoad(salesData, user, load)
  }
}

/** Schedules the simulated steps of a booked sale: the depot confirms it, the truck arrives, and the depot buys the grain. */
function scheduleDelivery(salesData: SalesData, user: User, booking: BookedSale, startSeconds = 0): void {
  const isOpen = () => booking.completeFlag === 1
  schedule(user, startSeconds + 8, () => isOpen() && booking.bookStatus === WAITING && (booking.bookStatus = EXPECTED))
  schedule(user, startSeconds + 60, () => {
    if (!isOpen()) return
    booking.bookStatus = ARRIVED
    // The sandbox doesn't wait for the booked day, so the booking moves to today.
    if (booking.pickupStartDate > getTimestamp()) booking.pickupStartDate = `${getDateFromToday()} 00:00:00`
  })
  schedule(user, startSeconds + 75, () => deliverSale(salesData, user, booking))
}

// ---- lists of booked sales ----

/** Sample bookings in each state, and completed ones for loads that were delivered. */
function createSampleBookings({ sellerName: farmerName, phone: mobile, loads }: SalesData): BookedSale[] {
  const createBooking = (grain: Grain, grainWeight: number, depot: string, date: string, fields: Partial<BookedSale>): BookedSale => ({
    id: createId(),
    bookStatus: 2,
    completeFlag: 2,
    grainCategoryName: grain,
    grainCategoryDesc: grain,
    grainCategoryParentId: { 玉米: 1, 水稻: 2, 黄大豆: 3 }[grain],
    grainWeight,
    farmerName,
    pickupStartDate: `${date} 08:00:00`,
    detailAddress: '黑龙江省哈尔滨市双城区周家街道东跃村',
    warehouseName: depot,
    showTransportationDetail: false,
    mobile,
    tonnesByOrder: [],
    ...fields,
  })
  const createTruckFields = (plate = drivers[0].plate) => ({
    showTransportationDetail: true,
    truck: drivers.find((driver) => driver.plate === plate),
  })
  const deliveredLoads = loads
    .filter(({ orderNumber, method }) => orderNumber && method !== 1)
    .sort((first, second) => second.deliveredAt.localeCompare(first.deliveredAt))
  return [
    createBooking('黄大豆', 32, '巴彦库', getDateFromToday(2), { completeFlag: 1, bookStatus: WAITING }),
    createBooking('玉米', 36.5, '双城库', getDateFromToday(1), { completeFlag: 1, bookStatus: EXPECTED, ...createTruckFields() }),
    createBooking('水稻', 96.223, '巴彦库', getDateFromToday(1), {
      completeFlag: 1,
      bookStatus: EXPECTED,
      graintype: 1,
      greenChannel: 'true',
      deliveryTimeRange: 4,
      helpCategory: ['4'],
    }),
    createBooking('玉米', 34, '双城库', getDateFromToday(), { completeFlag: 1, bookStatus: ARRIVED, ...createTruckFields() }),
    ...deliveredLoads
      .slice(0, 13)
      .map((load, index) =>
        createBooking(
          load.grain,
          Math.ceil(getPureWeight(load)),
          load.depot,
          load.deliveredAt.slice(0, 10),
          index % 3 ? createTruckFields(load.plate) : {},
        ),
      ),
    createBooking('玉米', 40, '双城库', getDateFromToday(-5), { completeFlag: 3 }),
    ...Array.from({ length: 4 }, (_, index) =>
      createBooking('玉米', 33 + index, '双城库', getDateFromToday(-300 - index * 9), { isPast: true }),
    ),
  ]
}

/** All users' bookings by id. The freight site finds them without a session. */
const bookingsById = new Map<string, BookedSale>()
export const findSaleBooking = (id = '') => bookingsById.get(id)

/** The seller's sale bookings, newest first. */
export const getSaleBookings = ({ deliveries }: SalesData): BookedSale[] => deliveries.sales

/** Creates sample bookings for existing sellers, except for enterprises, which can't open sale bookings in the app. */
salesDataCreatedListeners.push((salesData, user) => {
  const bookings = salesData.loads.length && !isEnterpriseNumber(salesData.idNumber) ? createSampleBookings(salesData) : []
  salesData.deliveries.sales = bookings
  for (const booking of bookings) bookingsById.set(booking.id, booking)
  listOpenSaleBookings(salesData).forEach((booking, index) => {
    booking.tonnesByOrder = divideAmongOrders(salesData, booking)
    scheduleDelivery(salesData, user, booking, FIRST_STEP_DELAY + index * 60)
  })
})

export function listSaleBookings(request: ApiRequest): BookedSale[] {
  const { completeFlag } = request.body
  const matchesFilter = ({ isPast = false, completeFlag: flag }: BookedSale) =>
    completeFlag === 4 ? isPast : !isPast && flag === completeFlag
  return getSaleBookings(getSalesData(request)).filter(matchesFilter)
}

// ---- creating and closing bookings ----

const findDepotById = (id: unknown) => depots.find((depot) => depot.id === Number(id))

function createSale(caller: Caller, fields: Partial<BookedSale>, depotId: unknown) {
  const depot = findDepotById(depotId)
  const grain = parseGrain(fields.grainCategoryDesc)
  if (!depot) return refuse('请选择送粮库点')
  if (!depot.grains.includes(grain)) return refuse(`${depot.name}暂不收购${grain}，请选择其他库点`)
  if (!(Number(fields.grainWeight) > 0)) return refuse('预约吨数有误，请核实后重新提交')
  const salesData = getSalesData(caller)
  const { graintype, booknum } = fields
  const order = findContract(salesData, booknum)
  if (order && order.depot !== depot.name) return refuse(`该订单的粮食请送到${order.depot}`)
  if (Number(fields.grainWeight) > calculateBookableQuantity(salesData, grain, graintype, booknum).surplus) {
    return refuse(`${booknum ? (graintype === 3 ? '该协议的' : '该订单的') : ''}可回粮数量不足，请核实后重新提交`)
  }
  const booking: BookedSale = {
    detailAddress: '',
    pickupStartDate: '',
    ...fields,
    id: createId(),
    bookStatus: WAITING,
    completeFlag: 1,
    grainCategoryName: grain,
    grainCategoryDesc: grain,
    grainWeight: Number(fields.grainWeight),
    grainCategoryParentId: { 玉米: 1, 水稻: 2, 黄大豆: 3 }[grain],
    farmerName: salesData.sellerName,
    warehouseName: depot.name,
    showTransportationDetail: false,
    tonnesByOrder: [],
  }
  booking.tonnesByOrder = divideAmongOrders(salesData, booking)
  getSaleBookings(salesData).unshift(booking)
  bookingsById.set(booking.id, booking)
  scheduleDelivery(salesData, caller.user, booking)
  return ok({ id: booking.id })
}

export function bookSale(request: ApiRequest<SaleBookingRequest>) {
  const { body } = request
  const { grainCategoryDesc, grainWeight, pickupDate, orderNo } = body
  return createSale(
    request,
    { grainCategoryDesc, grainWeight: Number(grainWeight), pickupStartDate: `${pickupDate} 00:00:00`, booknum: orderNo },
    body.warehouseId,
  )
}

export const bookReservation = (request: ApiRequest<BookingForm>) =>
  createSale(request, { ...request.body, grainWeight: Number(request.body.grainWeight) }, request.body.warehouseId)

export function closeSaleBooking(request: ApiRequest) {
  const booking = getSaleBookings(getSalesData(request)).find(({ id }) => id === request.params.id)
  if (!booking) return refuse('没有找到该预约单')
  if (booking.completeFlag !== 1 || booking.bookStatus === ARRIVED) return refuse('该预约单已不能关闭，请刷新后再试')
  booking.completeFlag = 3
  return ok()
}

export function assignTruck(booking: BookedSale | undefined, { plate = '', driver = '', phone = '' }: Partial<Truck>) {
  if (booking?.completeFlag !== 1) return refuse('该预约单已不能用车')
  if (!plate.trim() || !driver.trim() || !/^1\d{10}$/.test(phone)) return refuse('请填写车牌号、司机姓名和正确的手机号')
  Object.assign(booking, { truck: { plate: plate.trim().toUpperCase(), driver: driver.trim(), phone }, showTransportationDetail: true })
  return ok()
}

// ---- tonnes that the seller can still book ----

/** Total and remaining tonnes of an order or loan agreement (kind 3), or of the grain's delivery quota if there is no `number`. */
export function calculateBookableQuantity(
  salesData: SalesData,
  grain: Grain,
  kind: unknown,
  number?: string,
): { total: number; surplus: number } {
  if (!number) return getDeliveryQuota(salesData, grain)
  const agreement =
    Number(kind) === 3
      ? salesData.deliveries.agreements.find((agreement) => agreement.kind === 'loanProtocols' && agreement.number === number)
      : listOpenOrders(salesData).find(({ contract }) => contract.number === number)?.contract
  return agreement ? { total: agreement.quantity, surplus: calculateBookableTonnes(salesData, agreement) } : { total: 0, surplus: 0 }
}

export const convertTonnesToJin = (weight: number) => mul(weight, JIN_PER_TONNE)
