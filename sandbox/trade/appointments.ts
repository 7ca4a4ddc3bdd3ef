// The trucks that are booked, and their way to the gate.
import type { AppointmentChange, NewBooking } from '@/api/grainControl'
import { add, sub } from '@/utils/decimal'
import { accountOf } from '../account'
import { recordCardAtDepot } from '../bankCards'
import { day, schedule, timestamp, newId, ok, refuse, getWorld } from '../core'
import type { World } from '../core'
import { storeFile } from '../files'
import { qrPicture } from '../qrCode'
import type { Booking, SettlementMethod, Trade, TradeContract, TradeLoad } from './records'
import { parseGrain } from './market'
import { findContract, isAwaitingDepotPrice, isInForce, isBookingOpen, notFound, pureWeight, totalTonnes, undeliveredTonnes } from './find'
import { createLoads } from './createRecords'
import { findCompany, deliverableContracts, isEnterpriseNumber, plantingLimit, remainingGreenRight } from './returns'

export interface Trip {
  trade: Trade
  world: World
  booking: Booking
}

/** Everybody's: a driver sees them on another phone than the seller's. */
const trips: Trip[] = []

/** Of a seller, for the sellers in their care, or of the driver of somebody's truck. */
export const findTrips = (trade: Trade, phone: string): Trip[] =>
  trips.filter((trip) => trip.trade === trade || trip.booking.mobile === phone)

// ---- the gate ----

/** A truck that has been weighed. */
export interface Arrival extends Trip {
  load: TradeLoad
}

/** Takes what isn't sold, and says so. */
type Keeper = (arrival: Arrival) => boolean

const keepers: Keeper[] = []

/** The gate asks them in turn before a load is sold: what comes under a storage protocol is kept for its owner. */
export const registerStorageHandler = (keeper: Keeper) => keepers.push(keeper)

/** A driver has one truck, whoever books it. */
const plateOf = (mobile: string) =>
  trips.find(({ booking }) => booking.mobile === mobile && booking.cardNo)?.booking.cardNo ?? `黑L${mobile.slice(-5)}`

/** The driver agrees, unless it is somebody who can do so in the app. */
export function scheduleDriverConsent({ world, booking }: Trip, seconds = 15): void {
  const { mobile } = booking
  schedule(world, seconds, () => {
    const account = accountOf(getWorld(mobile))
    const plays = mobile !== booking.mobile || mobile === world.phone || account.registered
    if (booking.status === '1' && !plays)
      Object.assign(booking, { status: '2', name: account.identityCard.name, cardNo: plateOf(mobile), sendDate: day() })
  })
}

/** Grain that comes under an order goes first to the futures contract for which it was promised. */
const promised = (trade: Trade, load: TradeLoad) =>
  trade.contracts.find(
    (contract) =>
      load.orderNumber &&
      contract.kind === 5 &&
      contract.orderNumber === load.orderNumber &&
      contract.depot === load.depot &&
      isInForce(contract) &&
      undeliveredTonnes(trade, contract) >= pureWeight(load),
  )

export function scheduleDepotPrice(trade: Trade, world: World, load: TradeLoad, seconds = 10): void {
  const order = findContract(trade, load.orderNumber)
  const price = order?.kind === 1 ? order.price / 1000 : load.listPrice
  schedule(world, seconds, () => isAwaitingDepotPrice(load) && Object.assign(load, { price, pricedAt: timestamp(), state: 'ready' }))
}

/** The depot takes a load that was weighed. */
export function acceptLoad(trade: Trade, world: World, load: TradeLoad): void {
  const futures = promised(trade, load)
  if (futures) Object.assign(load, { method: 3, contractNumber: futures.number })
  trade.loads.unshift(load)
  recordCardAtDepot(world, trade.idNumber)
  if (isAwaitingDepotPrice(load)) scheduleDepotPrice(trade, world, load)
}

/** Under an autumn order the seller has the choice; enterprises have none, they get the price of the day. */
export const defaultMethod = ({ idNumber }: Trade, order?: TradeContract): SettlementMethod =>
  order?.kind === 1 ? 4 : order?.kind === 9 ? 5 : order && !isEnterpriseNumber(idNumber) ? 0 : 1

/** What grain belongs to that comes for an order, under a protocol, or on a right. */
export function deliverySource(trade: Trade, number?: string): Pick<TradeLoad, 'orderNumber' | 'protocol' | 'paysLoan'> {
  if (!number) return {}
  if (findContract(trade, number)) return { orderNumber: number }
  return { protocol: number, paysLoan: trade.returns.protocols.some((one) => one.kind === 'loanProtocols' && one.number === number) }
}

/** At the gate the truck is weighed, and what it brought is a load like any other. */
function enter(trip: Trip): void {
  const { trade, world, booking } = trip
  if (booking.status !== '3') return
  const { contractNo } = booking.grainSaleBookDo
  const order = findContract(trade, contractNo)
  const loads = createLoads(Math.max(0.02, sub(booking.mount, 0.36)), {
    depot: order?.depot ?? findCompany(booking.companyId ?? '').depots[0].name,
    grain: order?.grain ?? parseGrain(booking.variety),
    plate: booking.cardNo,
    driver: booking.name,
    ...deliverySource(trade, contractNo),
    method: defaultMethod(trade, order),
  })
  Object.assign(booking, { status: '4', sendDate: day(), weighed: totalTonnes(loads) })
  if (booking.idCard !== trade.idNumber) return
  for (const load of loads) {
    if (keepers.some((keeps) => keeps({ ...trip, load }))) continue
    acceptLoad(trade, world, load)
  }
}

export function scheduleArrival(trip: Trip, seconds = 60): void {
  trip.booking.sendQrCode ||= storeFile(qrPicture(trip.booking.id))
  schedule(trip.world, seconds, () => enter(trip))
}

/** Tonnes that a depot takes at once, also where no contract sets an end. */
export const MAX_TONNES = 5000

/** Why so much can't be booked; nothing when it can. */
function objection(trade: Trade, { grainSaleBook: book, grainSaleBookDetailList: trucks }: NewBooking): string {
  const total = add(0, ...trucks.map(({ mount }) => mount))
  if (!trucks.length || trucks.some(({ mount }) => !(Number(mount) > 0))) return '预估送粮吨数有误，请核实后重新提交'
  if (total > MAX_TONNES) return `库点一次最多接收${MAX_TONNES}吨，请核实后重新提交`
  const { plantings } = trade.returns
  const planting = plantings.find(({ code }) => code && code === trucks[0].seasonDeliveryCode)
  if (planting && book.grainType === '1' && !isEnterpriseNumber(planting.idNumber)) {
    const { limit, returned } = plantingLimit(trade, planting)
    if (total > sub(limit, returned)) return '可回粮数量不足，请核实送粮吨数后重新提交'
  }
  if (book.grainType === '9') {
    const owner = plantings.find(({ right }) => right && right.number === book.contractNo)
    if (!owner || remainingGreenRight(trade, owner) < (owner.right?.trips ? trucks.length : total)) return '绿通权限不足，请核实后重新提交'
  }
  const [kind, contract] = deliverableContracts(trade, book.idCardNum ?? '').find(([, { orderNo }]) => orderNo === book.contractNo) ?? []
  if (book.contractNo && book.grainType !== '9' && !contract) return '该合同当前不可送粮，请刷新后再试'
  const isUnlimited = kind === 'autumnOrders' && contract?.fastTrack === '1'
  const wanted = kind === 'farmerOders' ? Number(book.grainWeightForNf) : total
  const left = Number(contract?.cerealPointUnused ?? contract?.undeliveredQuantity)
  return contract && !isUnlimited && wanted > left ? '该合同的可回粮数量不足，请核实后重新提交' : ''
}

export function createBooking(trade: Trade, world: World, fields: Partial<Booking>): Trip {
  const booking: Booking = {
    id: newId(),
    bookId: newId(),
    status: '1',
    mobile: '',
    mount: 0,
    gmtCreate: timestamp(),
    cardNo: '',
    sendDate: '',
    sendQrCode: '',
    grainSaleBookDo: {},
    ...fields,
  }
  const trip = { trade, world, booking }
  trade.returns.bookings.unshift(booking)
  trips.unshift(trip)
  return trip
}

export function bookTrucks(trade: Trade, world: World, body: NewBooking) {
  const message = objection(trade, body)
  if (message) return refuse(message)
  const { grainSaleBook: appointment, grainSaleBookDetailList: trucks } = body
  const bookId = newId()
  for (const truck of trucks) {
    const trip = createBooking(trade, world, {
      ...(truck as Partial<Booking>),
      bookId,
      userId: world.phone,
      idCard: appointment.idCardNum ?? '',
      grainSaleBookDo: {
        grainCategoryName: appointment.grainCategoryDesc,
        custPhone: appointment.mobile,
        grainType: appointment.grainType,
        contractNo: appointment.contractNo ?? '',
      },
    })
    scheduleDriverConsent(trip)
  }
  return ok({ id: bookId })
}

export function changeBooking(trips: Trip[], body: AppointmentChange) {
  const trip = trips.find(({ booking }) => booking.id === body.id)
  if (!trip) return notFound()
  const { booking } = trip
  if (!isBookingOpen(booking)) return refuse('该预约单已结束，请刷新后再试')
  const before = { ...booking }
  Object.assign(booking, body, { status: String(body.status ?? before.status) })
  if (booking.mobile !== before.mobile && isBookingOpen(booking)) {
    // Who drives now has neither agreed nor named a truck.
    Object.assign(booking, { status: '1', cardNo: '', sendDate: '', sendQrCode: '' })
    scheduleDriverConsent(trip)
  }
  if (booking.status === '3' && before.status !== '3') scheduleArrival(trip)
  return ok()
}
