// Booked trucks, from the booking until they are weighed at the depot.
import encodeQR from 'qr'
import type { AppointmentChange, NewBooking } from '@/api/grainControl'
import { add, sub } from '@/utils/decimal'
import { getAccount } from '../account'
import { recordBankCardAtDepot } from '../bankCards'
import { getDateFromToday, schedule, getTimestamp, createId, ok, refuse, getUser } from '../core'
import type { User } from '../core'
import { storeFile } from '../files'
import type { Booking, SettlementMethod, SalesData, SalesContract, DeliveredLoad } from './records'
import { parseGrain } from './market'
import {
  findContract,
  isAwaitingDepotPrice,
  isInForce,
  isBookingOpen,
  refuseUnknownRecord,
  getPureWeight,
  sumTonnes,
  calculateUndeliveredTonnes,
  isEnterpriseNumber,
} from './find'
import { createLoads } from './createRecords'
import { findCompany, listDeliverableContracts, calculateRegistrationQuota, calculateRemainingGreenQuota } from './quotas'

export interface Trip {
  salesData: SalesData
  user: User
  booking: Booking
}

/** The booked trips of all sellers in one list, so that a driver's trips can be found by the driver's phone number. */
const trips: Trip[] = []

/** The trips that this seller booked, and those of the driver with this phone number. */
export const findTrips = (salesData: SalesData, phone: string): Trip[] =>
  trips.filter((trip) => trip.salesData === salesData || trip.booking.mobile === phone)

// ---- trucks that arrive at the depot ----

/** A weighed truck with its load. */
export interface Arrival extends Trip {
  load: DeliveredLoad
}

/** Puts the load into store and returns true. Returns false if the owner sells the grain to the depot instead. */
type BeforeSaleHandler = (arrival: Arrival) => boolean

const beforeSaleHandlers: BeforeSaleHandler[] = []

/** Registers a handler that is called before a load is sold. The warehouse stores grain under a cooperation agreement instead. */
export const registerBeforeSaleHandler = (handler: BeforeSaleHandler) => beforeSaleHandlers.push(handler)

/** The plate of the truck that this driver used before, or a made-up plate for a new driver. */
const findDriverPlate = (mobile: string) =>
  trips.find(({ booking }) => booking.mobile === mobile && booking.cardNo)?.booking.cardNo ?? `黑L${mobile.slice(-5)}`

/** The driver accepts the booking after some seconds, unless the driver has an account and can accept it in the app. */
export function scheduleDriverConsent({ user, booking }: Trip, seconds = 15): void {
  const { mobile } = booking
  schedule(user, seconds, () => {
    const account = getAccount(getUser(mobile))
    const answersInApp = mobile !== booking.mobile || mobile === user.phone || account.isRegistered
    if (booking.status === '1' && !answersInApp)
      Object.assign(booking, {
        status: '2',
        name: account.identityCard.name,
        cardNo: findDriverPlate(mobile),
        sendDate: getDateFromToday(),
      })
  })
}

/** Finds the futures contract that settles this load of an autumn order. It must still need at least the load's tonnes. */
const findFuturesContract = (salesData: SalesData, load: DeliveredLoad) =>
  salesData.contracts.find(
    (contract) =>
      load.orderNumber &&
      contract.kind === 5 &&
      contract.orderNumber === load.orderNumber &&
      contract.depot === load.depot &&
      isInForce(contract) &&
      calculateUndeliveredTonnes(salesData, contract) >= getPureWeight(load),
  )

export function scheduleDepotPrice(salesData: SalesData, user: User, load: DeliveredLoad, seconds = 10): void {
  const order = findContract(salesData, load.orderNumber)
  const price = order?.kind === 1 ? order.price / 1000 : load.listPrice
  schedule(user, seconds, () => isAwaitingDepotPrice(load) && Object.assign(load, { price, pricedAt: getTimestamp(), state: 'ready' }))
}

/** Adds a weighed load to the sold loads. If the depot has to set the load's price, it does so some seconds later. */
export function acceptLoad(salesData: SalesData, user: User, load: DeliveredLoad): void {
  const futuresContract = findFuturesContract(salesData, load)
  if (futuresContract) Object.assign(load, { method: 3, contractNumber: futuresContract.number })
  salesData.loads.unshift(load)
  recordBankCardAtDepot(user, salesData.idNumber)
  if (isAwaitingDepotPrice(load)) scheduleDepotPrice(salesData, user, load)
}

/** The settlement method of a new load. With 0 the seller still has to choose it, as persons do under an autumn order. */
export const getDefaultMethod = ({ idNumber }: SalesData, order?: SalesContract): SettlementMethod =>
  order?.kind === 1 ? 4 : order?.kind === 9 ? 5 : order && !isEnterpriseNumber(idNumber) ? 0 : 1

/** The fields that say under which order or agreement a load was delivered. */
export function getOrderFields(salesData: SalesData, number?: string): Pick<DeliveredLoad, 'orderNumber' | 'agreementNumber' | 'paysLoan'> {
  if (!number) return {}
  if (findContract(salesData, number)) return { orderNumber: number }
  return {
    agreementNumber: number,
    paysLoan: salesData.deliveries.agreements.some((agreement) => agreement.kind === 'loanProtocols' && agreement.number === number),
  }
}

/** Weighs a truck at the gate, then stores or sells its loads. */
function weighTruck(trip: Trip): void {
  const { salesData, user, booking } = trip
  if (booking.status !== '3') return
  const { contractNo } = booking.grainSaleBookDo
  const order = findContract(salesData, contractNo)
  const grain = order?.grain ?? parseGrain(booking.variety)
  const { depots } = findCompany(booking.companyId ?? '')
  const buyingDepot = depots.find(({ grains }) => grains.includes(grain)) ?? depots[0]
  const loads = createLoads(Math.max(0.02, sub(booking.mount, 0.36)), {
    depot: order?.depot ?? buyingDepot.name,
    grain,
    plate: booking.cardNo,
    driver: booking.name,
    ...getOrderFields(salesData, contractNo),
    method: getDefaultMethod(salesData, order),
  })
  Object.assign(booking, { status: '4', sendDate: getDateFromToday(), weighed: sumTonnes(loads) })
  if (booking.idCard !== salesData.idNumber) return
  for (const load of loads) {
    if (beforeSaleHandlers.some((storeLoad) => storeLoad({ ...trip, load }))) continue
    acceptLoad(salesData, user, load)
  }
}

/** Creates the QR code that the driver shows at the depot's gate. Returns the picture's file id. */
export const createGateCode = ({ id }: Booking) => storeFile(Buffer.from(encodeQR(id, 'gif', { scale: 8 })))

export function scheduleArrival(trip: Trip, seconds = 60): void {
  trip.booking.sendQrCode ||= createGateCode(trip.booking)
  schedule(trip.user, seconds, () => weighTruck(trip))
}

/** The most tonnes that a seller can book at once. */
export const MAX_BOOKING_TONNES = 5000

/** Returns why the trucks can't be booked, or an empty text if they can. */
function getBookingError(salesData: SalesData, { grainSaleBook: appointment, grainSaleBookDetailList: trucks }: NewBooking): string {
  const totalTonnes = add(0, ...trucks.map(({ mount }) => mount))
  if (!trucks.length || trucks.some(({ mount }) => !(Number(mount) > 0))) return '预估送粮吨数有误，请核实后重新提交'
  if (totalTonnes > MAX_BOOKING_TONNES) return `库点一次最多接收${MAX_BOOKING_TONNES}吨，请核实后重新提交`
  const { registrations } = salesData.deliveries
  const registration = registrations.find(({ code }) => code && code === trucks[0].seasonDeliveryCode)
  if (registration && appointment.grainType === '1' && !isEnterpriseNumber(registration.idNumber)) {
    const { limit, used } = calculateRegistrationQuota(salesData, registration)
    if (totalTonnes > sub(limit, used)) return '可回粮数量不足，请核实送粮吨数后重新提交'
  }
  if (appointment.grainType === '9') {
    const owner = registrations.find(({ greenChannelQuota }) => greenChannelQuota && greenChannelQuota.number === appointment.contractNo)
    if (
      !owner ||
      calculateRemainingGreenQuota(salesData, owner) < (owner.greenChannelQuota?.isCountedInTrips ? trucks.length : totalTonnes)
    )
      return '绿通权限不足，请核实后重新提交'
  }
  const [kind, contract] =
    listDeliverableContracts(salesData, appointment.idCardNum ?? '').find(([, { orderNo }]) => orderNo === appointment.contractNo) ?? []
  if (appointment.contractNo && appointment.grainType !== '9' && !contract) return '该合同当前不可送粮，请刷新后再试'
  const isUnlimited = kind === 'autumnOrders' && contract?.fastTrack === '1'
  const requestedTonnes = kind === 'farmerOders' ? Number(appointment.grainWeightForNf) : totalTonnes
  const availableTonnes = Number(contract?.cerealPointUnused ?? contract?.undeliveredQuantity)
  return contract && !isUnlimited && requestedTonnes > availableTonnes ? '该合同的可回粮数量不足，请核实后重新提交' : ''
}

export function createBooking(salesData: SalesData, user: User, fields: Partial<Booking>): Trip {
  const booking: Booking = {
    id: createId(),
    bookId: createId(),
    status: '1',
    mobile: '',
    mount: 0,
    gmtCreate: getTimestamp(),
    cardNo: '',
    sendDate: '',
    sendQrCode: '',
    grainSaleBookDo: {},
    ...fields,
  }
  const trip = { salesData, user, booking }
  salesData.deliveries.bookings.unshift(booking)
  trips.unshift(trip)
  return trip
}

export function bookTrucks(salesData: SalesData, user: User, body: NewBooking) {
  const message = getBookingError(salesData, body)
  if (message) return refuse(message)
  const { grainSaleBook: appointment, grainSaleBookDetailList: trucks } = body
  const bookId = createId()
  for (const truck of trucks) {
    const trip = createBooking(salesData, user, {
      ...(truck as Partial<Booking>),
      bookId,
      userId: user.phone,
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
  if (!trip) return refuseUnknownRecord()
  const { booking } = trip
  if (!isBookingOpen(booking)) return refuse('该预约单已结束，请刷新后再试')
  const previousBooking = { ...booking }
  Object.assign(booking, body, { status: String(body.status ?? previousBooking.status) })
  if (booking.mobile !== previousBooking.mobile && isBookingOpen(booking)) {
    // The new driver has another truck and must accept the booking first.
    Object.assign(booking, { status: '1', cardNo: '', sendDate: '', sendQrCode: '' })
    scheduleDriverConsent(trip)
  }
  if (booking.status === '3' && previousBooking.status !== '3') scheduleArrival(trip)
  return ok()
}
