// Sales that are booked from home: until the truck is at the depot they are bookings, then a load of the trade like any other.
import type { BookingForm } from '@/api/reservation'
import type { SaleBookingRequest } from '@/api/saleBook'
import { mul, sub } from '@/utils/decimal'
import { day, schedule, newId, ok, refuse } from '../core'
import type { Call, World } from '../core'
import { depots } from '../data/depots'
import type { Grain } from '../data/depots'
import { acceptLoad, deliverySource, defaultMethod } from '../trade/appointments'
import { findContract, isInForce, openSaleBookings, pureWeight, undeliveredTonnes } from '../trade/find'
import { parseGrain } from '../trade/market'
import { isEnterpriseNumber, isDeliverableUnpriced, deliveryQuota, bookableTonnes } from '../trade/returns'
import { drivers, createLoads } from '../trade/createRecords'
import type { BookedSale, Trade, TradeContract, Truck } from '../trade/records'
import { tradeOf, tradeCreatedListeners } from '../trade/trade'
import { FIRST_STEP_DELAY } from '../trade/seedSteps'

const WAITS = 1
const EXPECTED = 5
const ARRIVED = 6

const JIN = 2000

/** An order of the seller that still waits for grain, in tonnes. */
export interface OpenOrder {
  contract: TradeContract
  missing: number
  /** What of it isn't booked yet. */
  free: number
}

export const openOrders = (trade: Trade): OpenOrder[] =>
  trade.contracts
    .filter((contract) => isDeliverableUnpriced(contract) && isInForce(contract) && undeliveredTonnes(trade, contract) > 0)
    .map((contract) => ({ contract, missing: undeliveredTonnes(trade, contract), free: bookableTonnes(trade, contract) }))

export const openOrdersAt = (trade: Trade, depot: string, grain?: string) =>
  openOrders(trade).filter(({ contract }) => contract.depot === depot && (!grain || contract.grain === grain))

/** For whom a sale comes: what it was booked for, or else the orders that wait for such grain at its depot. */
function partsOf(trade: Trade, { booknum, graintype, grainWeight, warehouseName, grainCategoryDesc }: BookedSale): BookedSale['parts'] {
  if (booknum) return [{ number: booknum, tonnes: grainWeight }]
  let left = grainWeight
  const parts = (graintype === 3 ? [] : openOrdersAt(trade, warehouseName, grainCategoryDesc)).map(({ contract, free }) => {
    const tonnes = Math.min(free, left)
    left = sub(left, tonnes)
    return { number: contract.number, tonnes }
  })
  return [...parts, { tonnes: left }].filter(({ tonnes }) => tonnes > 0)
}

// ---- on their way ----

/** At the gate the trucks are weighed, and the depot buys what they have brought. */
function bring(trade: Trade, world: World, booking: BookedSale): void {
  if (booking.completeFlag !== 1) return
  Object.assign(booking, { completeFlag: 2, bookStatus: 2 })
  const { parts, warehouseName: depot, grainCategoryDesc, truck } = booking
  for (const { number, tonnes } of parts) {
    // The scale always shows a little less than was booked.
    const loads = createLoads(mul(tonnes, 0.99), {
      depot,
      grain: parseGrain(grainCategoryDesc),
      ...deliverySource(trade, number),
      method: defaultMethod(trade, findContract(trade, number)),
      ...(truck && { plate: truck.plate, driver: truck.driver }),
    })
    for (const load of loads) acceptLoad(trade, world, load)
  }
}

/** The depot answers, the truck arrives, and its grain is bought. */
function expect(trade: Trade, world: World, booking: BookedSale, from = 0): void {
  const isOpen = () => booking.completeFlag === 1
  schedule(world, from + 8, () => isOpen() && booking.bookStatus === WAITS && (booking.bookStatus = EXPECTED))
  schedule(world, from + 60, () => isOpen() && (booking.bookStatus = ARRIVED))
  schedule(world, from + 75, () => bring(trade, world, booking))
}

// ---- the lists ----

/** A booking in each state, and behind them what has come by one. */
function seed({ seller: farmerName, phone: mobile, loads }: Trade): BookedSale[] {
  const make = (grain: Grain, grainWeight: number, depot: string, date: string, fields: Partial<BookedSale>): BookedSale => ({
    id: newId(),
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
    parts: [],
    ...fields,
  })
  const byTruck = (plate = drivers[0].plate) => ({ showTransportationDetail: true, truck: drivers.find((one) => one.plate === plate) })
  const came = loads
    .filter(({ orderNumber, method }) => orderNumber && method !== 1)
    .sort((one, other) => other.arrivedAt.localeCompare(one.arrivedAt))
  return [
    make('黄大豆', 32, '巴彦库', day(2), { completeFlag: 1, bookStatus: WAITS }),
    make('玉米', 36.5, '双城库', day(1), { completeFlag: 1, bookStatus: EXPECTED, ...byTruck() }),
    make('水稻', 96.223, '巴彦库', day(1), {
      completeFlag: 1,
      bookStatus: EXPECTED,
      graintype: 1,
      greenChannel: 'true',
      deliveryTimeRange: 4,
      helpCategory: ['4'],
    }),
    make('玉米', 34, '双城库', day(), { completeFlag: 1, bookStatus: ARRIVED, ...byTruck() }),
    ...came
      .slice(0, 13)
      .map((load, index) =>
        make(load.grain, Math.ceil(pureWeight(load)), load.depot, load.arrivedAt.slice(0, 10), index % 3 ? byTruck(load.plate) : {}),
      ),
    make('玉米', 40, '双城库', day(-5), { completeFlag: 3 }),
    ...Array.from({ length: 4 }, (_, index) => make('玉米', 33 + index, '双城库', day(-300 - index * 9), { past: true })),
  ]
}

/** All bookings by their number, by which the freight site knows them. */
const numbered = new Map<string, BookedSale>()
export const findSaleBooking = (id = '') => numbered.get(id)

/** Newest first. */
export const saleBookings = ({ returns }: Trade): BookedSale[] => returns.sales

/** Who has sold before has bookings already. Enterprises book trucks only: what they can't see would hold back their orders. */
tradeCreatedListeners.push((trade, world) => {
  const own = trade.loads.length && !isEnterpriseNumber(trade.idNumber) ? seed(trade) : []
  trade.returns.sales = own
  for (const booking of own) numbered.set(booking.id, booking)
  openSaleBookings(trade).forEach((booking, index) => {
    booking.parts = partsOf(trade, booking)
    expect(trade, world, booking, FIRST_STEP_DELAY + index * 60)
  })
})

export function listSaleBookings(call: Call): BookedSale[] {
  const { completeFlag } = call.body
  const wanted = ({ past = false, completeFlag: flag }: BookedSale) => (completeFlag === 4 ? past : !past && flag === completeFlag)
  return saleBookings(tradeOf(call)).filter(wanted)
}

// ---- booking and closing ----

const depotOf = (id: unknown) => depots.find((depot) => depot.id === Number(id))

function book(call: Pick<Call, 'world' | 'session'>, fields: Partial<BookedSale>, depotId: unknown) {
  const depot = depotOf(depotId)
  const grain = parseGrain(fields.grainCategoryDesc)
  if (!depot) return refuse('请选择送粮库点')
  if (!depot.grains.includes(grain)) return refuse(`${depot.name}暂不收购${grain}，请选择其他库点`)
  if (!(Number(fields.grainWeight) > 0)) return refuse('预约吨数有误，请核实后重新提交')
  const trade = tradeOf(call)
  const { graintype, booknum } = fields
  const order = findContract(trade, booknum)
  if (order && order.depot !== depot.name) return refuse(`该订单的粮食请送到${order.depot}`)
  if (Number(fields.grainWeight) > bookableQuantity(trade, grain, graintype, booknum).surplus) {
    return refuse(`${booknum ? (graintype === 3 ? '该协议的' : '该订单的') : ''}可回粮数量不足，请核实后重新提交`)
  }
  const booking: BookedSale = {
    detailAddress: '',
    pickupStartDate: '',
    ...fields,
    id: newId(),
    bookStatus: WAITS,
    completeFlag: 1,
    grainCategoryName: grain,
    grainCategoryDesc: grain,
    grainWeight: Number(fields.grainWeight),
    grainCategoryParentId: { 玉米: 1, 水稻: 2, 黄大豆: 3 }[grain],
    farmerName: trade.seller,
    warehouseName: depot.name,
    showTransportationDetail: false,
    parts: [],
  }
  booking.parts = partsOf(trade, booking)
  saleBookings(trade).unshift(booking)
  numbered.set(booking.id, booking)
  expect(trade, call.world, booking)
  return ok({ id: booking.id })
}

export function bookSale(call: Call<SaleBookingRequest>) {
  const { body } = call
  const { grainCategoryDesc, grainWeight, pickupDate, orderNo } = body
  return book(
    call,
    { grainCategoryDesc, grainWeight: Number(grainWeight), pickupStartDate: `${pickupDate} 00:00:00`, booknum: orderNo },
    body.warehouseId,
  )
}

export const bookReservation = (call: Call<BookingForm>) =>
  book(call, { ...call.body, grainWeight: Number(call.body.grainWeight) }, call.body.warehouseId)

export function closeSaleBooking(call: Call) {
  const booking = saleBookings(tradeOf(call)).find(({ id }) => id === call.params.id)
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

// ---- what may be brought ----

/** What may still be booked of a loan's protocol, of an order, or of a grain. */
export function bookableQuantity(trade: Trade, grain: Grain, kind: unknown, number?: string): { total: number; surplus: number } {
  if (!number) return deliveryQuota(trade, grain)
  const one =
    Number(kind) === 3
      ? trade.returns.protocols.find((protocol) => protocol.kind === 'loanProtocols' && protocol.number === number)
      : openOrders(trade).find(({ contract }) => contract.number === number)?.contract
  return one ? { total: one.quantity, surplus: bookableTonnes(trade, one) } : { total: 0, surplus: 0 }
}

export const tonnesToJin = (weight: number) => mul(weight, JIN)
