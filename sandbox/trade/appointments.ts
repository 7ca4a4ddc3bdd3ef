// Booked trucks, from the booking until they are weighed at the depot.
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

/** The trips of all sellers, because a driver signs in with another phone number than the seller. */
const trips: Trip[] = []

/** The trips that a trade's owner booked, and those of the driver with this phone number. */
export const findTrips = (trade: Trade, phone: string): Trip[] =>
  trips.filter((trip) => trip.trade === trade || trip.booking.mobile === phone)

// ---- the gate ----

/** A weighed truck with its load. */
export interface Arrival extends Trip {
  load: TradeLoad
}

/** Stores a load and returns true, or returns false if the load is to be sold. */
type StorageHandler = (arrival: Arrival) => boolean

const storageHandlers: StorageHandler[] = []

/** Registers a handler that is called before a load is sold. The warehouse uses it to store grain that belongs to a storage protocol. */
export const registerStorageHandler = (handler: StorageHandler) => storageHandlers.push(handler)

/** The licence plate from the driver's earlier trips, or a new one. */
const findDriverPlate = (mobile: string) =>
  trips.find(({ booking }) => booking.mobile === mobile && booking.cardNo)?.booking.cardNo ?? `黑L${mobile.slice(-5)}`

/** The driver accepts the booking after some seconds, unless the driver has an account and can accept it in the app. */
export function scheduleDriverConsent({ world, booking }: Trip, seconds = 15): void {
  const { mobile } = booking
  schedule(world, seconds, () => {
    const account = accountOf(getWorld(mobile))
    const answersInApp = mobile !== booking.mobile || mobile === world.phone || account.registered
    if (booking.status === '1' && !answersInApp)
      Object.assign(booking, { status: '2', name: account.identityCard.name, cardNo: findDriverPlate(mobile), sendDate: day() })
  })
}

/** The futures contract that settles a load of its order, if it still expects that much grain. */
const findPromisedContract = (trade: Trade, load: TradeLoad) =>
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

/** The depot buys a weighed load. */
export function acceptLoad(trade: Trade, world: World, load: TradeLoad): void {
  const futures = findPromisedContract(trade, load)
  if (futures) Object.assign(load, { method: 3, contractNumber: futures.number })
  trade.loads.unshift(load)
  recordCardAtDepot(world, trade.idNumber)
  if (isAwaitingDepotPrice(load)) scheduleDepotPrice(trade, world, load)
}

/** The settlement method of a new load. Under an autumn order a person chooses it (0); an enterprise gets the listed price of the day (1). */
export const defaultMethod = ({ idNumber }: Trade, order?: TradeContract): SettlementMethod =>
  order?.kind === 1 ? 4 : order?.kind === 9 ? 5 : order && !isEnterpriseNumber(idNumber) ? 0 : 1

/** A load's fields for the order, protocol or right with this number. */
export function deliverySource(trade: Trade, number?: string): Pick<TradeLoad, 'orderNumber' | 'protocol' | 'paysLoan'> {
  if (!number) return {}
  if (findContract(trade, number)) return { orderNumber: number }
  return {
    protocol: number,
    paysLoan: trade.returns.protocols.some((protocol) => protocol.kind === 'loanProtocols' && protocol.number === number),
  }
}

/** Weighs a truck at the gate, and adds its loads to the trade. */
function weighTruck(trip: Trip): void {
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
    if (storageHandlers.some((storeLoad) => storeLoad({ ...trip, load }))) continue
    acceptLoad(trade, world, load)
  }
}

export function scheduleArrival(trip: Trip, seconds = 60): void {
  trip.booking.sendQrCode ||= storeFile(qrPicture(trip.booking.id))
  schedule(trip.world, seconds, () => weighTruck(trip))
}

/** The most that a depot accepts in one booking. */
export const MAX_TONNES = 5000

/** Why a booking isn't possible; empty if it is. */
function bookingObjection(trade: Trade, { grainSaleBook: book, grainSaleBookDetailList: trucks }: NewBooking): string {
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
  const requestedTonnes = kind === 'farmerOders' ? Number(book.grainWeightForNf) : total
  const availableTonnes = Number(contract?.cerealPointUnused ?? contract?.undeliveredQuantity)
  return contract && !isUnlimited && requestedTonnes > availableTonnes ? '该合同的可回粮数量不足，请核实后重新提交' : ''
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
  const message = bookingObjection(trade, body)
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
  const previous = { ...booking }
  Object.assign(booking, body, { status: String(body.status ?? previous.status) })
  if (booking.mobile !== previous.mobile && isBookingOpen(booking)) {
    // The new driver hasn't accepted the booking yet, and has another truck.
    Object.assign(booking, { status: '1', cardNo: '', sendDate: '', sendQrCode: '' })
    scheduleDriverConsent(trip)
  }
  if (booking.status === '3' && previous.status !== '3') scheduleArrival(trip)
  return ok()
}
