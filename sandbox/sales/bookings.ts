// Sales that are booked from home: until the truck is at the depot they are bookings, then a load of the trade like any other.
import type { BookingForm } from '@/api/reservation'
import type { SaleBookingRequest } from '@/api/saleBook'
import { mul, sub } from '@/utils/decimal'
import { day, later, newId, ok, refuse } from '../core'
import type { Call, World } from '../core'
import { depots } from '../data/depots'
import type { Grain } from '../data/depots'
import { takeIn, under, wayOf } from '../trade/appointments'
import { contractOf, isInForce, openSales, pureWeight, undelivered } from '../trade/find'
import { grainNamed } from '../trade/market'
import { isEnterprise, isFillable, quotaOf, roomUnder } from '../trade/returns'
import { drivers, weighIn } from '../trade/making'
import type { BookedSale, Trade, TradeContract, Truck } from '../trade/records'
import { tradeOf, whenOpened } from '../trade/trade'
import { AT_FIRST } from '../trade/underWay'

const WAITS = 1
const EXPECTED = 5
const ARRIVED = 6

const JIN = 2000

/** An order of the seller that still waits for grain, in tonnes. */
export interface Awaited {
  contract: TradeContract
  missing: number
  /** What of it isn't booked yet. */
  free: number
}

export const awaited = (trade: Trade): Awaited[] =>
  trade.contracts
    .filter((contract) => isFillable(contract) && isInForce(contract) && undelivered(trade, contract) > 0)
    .map((contract) => ({ contract, missing: undelivered(trade, contract), free: roomUnder(trade, contract) }))

export const awaitedAt = (trade: Trade, depot: string, grain?: string) =>
  awaited(trade).filter(({ contract }) => contract.depot === depot && (!grain || contract.grain === grain))

/** For whom a sale comes: what it was booked for, or else the orders that wait for such grain at its depot. */
function partsOf(trade: Trade, { booknum, graintype, grainWeight, warehouseName, grainCategoryDesc }: BookedSale): BookedSale['parts'] {
  if (booknum) return [{ number: booknum, tonnes: grainWeight }]
  let left = grainWeight
  const parts = (graintype === 3 ? [] : awaitedAt(trade, warehouseName, grainCategoryDesc)).map(({ contract, free }) => {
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
    const loads = weighIn(mul(tonnes, 0.99), {
      depot,
      grain: grainNamed(grainCategoryDesc),
      ...under(trade, number),
      method: wayOf(trade, contractOf(trade, number)),
      ...(truck && { plate: truck.plate, driver: truck.driver }),
    })
    for (const load of loads) takeIn(trade, world, load)
  }
}

/** The depot answers, the truck arrives, and its grain is bought. */
function expect(trade: Trade, world: World, booking: BookedSale, from = 0): void {
  const isOpen = () => booking.completeFlag === 1
  later(world, from + 8, () => isOpen() && booking.bookStatus === WAITS && (booking.bookStatus = EXPECTED))
  later(world, from + 60, () => isOpen() && (booking.bookStatus = ARRIVED))
  later(world, from + 75, () => bring(trade, world, booking))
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
export const bookingNamed = (id = '') => numbered.get(id)

/** Newest first. */
export const salesOf = ({ returns }: Trade): BookedSale[] => returns.sales

/** Who has sold before has bookings already. Enterprises book trucks only: what they can't see would hold back their orders. */
whenOpened.push((trade, world) => {
  const own = trade.loads.length && !isEnterprise(trade.idNumber) ? seed(trade) : []
  trade.returns.sales = own
  for (const booking of own) numbered.set(booking.id, booking)
  openSales(trade).forEach((booking, index) => {
    booking.parts = partsOf(trade, booking)
    expect(trade, world, booking, AT_FIRST + index * 60)
  })
})

export function listed(call: Call): BookedSale[] {
  const { completeFlag } = call.body
  const wanted = ({ past = false, completeFlag: flag }: BookedSale) => (completeFlag === 4 ? past : !past && flag === completeFlag)
  return salesOf(tradeOf(call)).filter(wanted)
}

// ---- booking and closing ----

const depotOf = (id: unknown) => depots.find((depot) => depot.id === Number(id))

function book(call: Pick<Call, 'world' | 'session'>, fields: Partial<BookedSale>, depotId: unknown) {
  const depot = depotOf(depotId)
  const grain = grainNamed(fields.grainCategoryDesc)
  if (!depot) return refuse('请选择送粮库点')
  if (!depot.grains.includes(grain)) return refuse(`${depot.name}暂不收购${grain}，请选择其他库点`)
  if (!(Number(fields.grainWeight) > 0)) return refuse('预约吨数有误，请核实后重新提交')
  const trade = tradeOf(call)
  const { graintype, booknum } = fields
  const order = contractOf(trade, booknum)
  if (order && order.depot !== depot.name) return refuse(`该订单的粮食请送到${order.depot}`)
  if (Number(fields.grainWeight) > roomFor(trade, grain, graintype, booknum).surplus) {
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
  salesOf(trade).unshift(booking)
  numbered.set(booking.id, booking)
  expect(trade, call.world, booking)
  return ok({ id: booking.id })
}

export function bookAhead(call: Call<SaleBookingRequest>) {
  const { body } = call
  const { grainCategoryDesc, grainWeight, pickupDate, orderNo } = body
  return book(
    call,
    { grainCategoryDesc, grainWeight: Number(grainWeight), pickupStartDate: `${pickupDate} 00:00:00`, booknum: orderNo },
    body.warehouseId,
  )
}

export const bookForm = (call: Call<BookingForm>) =>
  book(call, { ...call.body, grainWeight: Number(call.body.grainWeight) }, call.body.warehouseId)

export function close(call: Call) {
  const booking = salesOf(tradeOf(call)).find(({ id }) => id === call.params.id)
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
export function roomFor(trade: Trade, grain: Grain, kind: unknown, number?: string): { total: number; surplus: number } {
  if (!number) return quotaOf(trade, grain)
  const one =
    Number(kind) === 3
      ? trade.returns.protocols.find((protocol) => protocol.kind === 'loanProtocols' && protocol.number === number)
      : awaited(trade).find(({ contract }) => contract.number === number)?.contract
  return one ? { total: one.quantity, surplus: roomUnder(trade, one) } : { total: 0, surplus: 0 }
}

export const inJin = (weight: number) => mul(weight, JIN)
