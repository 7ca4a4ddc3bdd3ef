// Grain that is to be brought: what each seller may still return, the trucks that are booked for it, and their way to the gate.
import type { Appointment, AppointmentChange, GreenLimit, NewBooking, PlantingEntry, ReturnContract, ReturnContractKind } from '@/api/grainControl'
import { add, sub } from '../../src/utils/decimal'
import { accountOf } from '../account'
import { day, later, moment, newId, ok, refuse, worldOf } from '../core'
import type { Call, World } from '../core'
import { companies } from '../data/depots'
import type { Grain } from '../data/depots'
import { storeFile } from '../files'
import { qrPicture } from '../qrCode'
import { contractOf, isInForce, notFound, tradeOf } from './model'
import type { Trade, TradeContract } from './model'
import { deliver } from './seed'
import { contractRow } from './views'

export interface Seller {
  name: string
  phone: string
  idNumber: string
}

/** What a seller has registered with one of the group's companies for the season. Weights in tonnes. */
export interface Planting extends Seller {
  /** The season delivery code; empty until the depot has checked the papers. */
  code: string
  companyId: string
  variety: string
  certified: boolean
  limit: number
  /** Without a contract, before the bookings. */
  returned: number
  /** The special right to the green channel, in tonnes or in trips. */
  right?: { number: string; trips: boolean; amount: number; used: number }
}

/** What can be delivered under, besides the orders of the trade. */
export interface Protocol {
  id: string
  kind: ReturnContractKind
  number: string
  seller: Seller
  companyId: string
  green: boolean
  /** Tonnes of grain; of farm inputs the tonnes of right that they carry. */
  quantity: number
  used: number
}

export interface Booking extends Appointment {
  id: string
  bookId: string
  status: string
  mobile: string
  mount: number
  grainSaleBookDo: NonNullable<Appointment['grainSaleBookDo']>
  /** What the truck really brought. */
  weighed?: number
}

export interface Returns {
  plantings: Planting[]
  protocols: Protocol[]
  bookings: Booking[]
}

/** Credit codes begin so, identity numbers never do. */
export const isEnterprise = (idNumber: string) => idNumber.startsWith('91')

export const SEASON = day().slice(0, 4)
export const companyOf = (id: string) => companies.find((company) => company.id === id) ?? companies[0]

// ---- what is held, and what is used up: always added up from the bookings ----

const isUnderWay = ({ status }: Booking) => ['1', '2', '3'].includes(status)

/** Tonnes on their way, and tonnes that were weighed. */
const amounts = (bookings: Booking[]) => ({
  held: add(0, ...bookings.filter(isUnderWay).map(({ mount }) => mount)),
  weighed: add(0, ...bookings.map(({ weighed }) => weighed)),
})

const rest = (whole: number, ...parts: number[]) => Math.max(0, sub(whole, ...parts))

const under = (trade: Trade, number: string) =>
  trade.returns.bookings.filter(({ grainSaleBookDo }) => grainSaleBookDo.contractNo === number)

function rightLeft(trade: Trade, { right, idNumber, companyId }: Planting): number {
  if (!right) return 0
  const bookings = trade.returns.bookings.filter(
    (booking) => booking.grainSaleBookDo.grainType === '9' && booking.idCard === idNumber && booking.companyId === companyId && booking.status !== '5',
  )
  return right.trips ? rest(right.amount, right.used, bookings.length) : rest(right.amount, right.used, ...bookings.map(({ weighed, mount }) => weighed ?? mount))
}

/** What a truck takes is held back until it has been weighed: from the limit, unless it comes under a contract or on a right. */
function limitOf({ returns }: Trade, { code, ...planting }: Planting) {
  const { held, weighed } = amounts(
    returns.bookings.filter(({ seasonDeliveryCode, grainSaleBookDo }) => code && seasonDeliveryCode === code && grainSaleBookDo.grainType === '1'),
  )
  return { limit: sub(planting.limit, held), returned: add(planting.returned, weighed) }
}

export function plantingEntry(trade: Trade, planting: Planting): PlantingEntry {
  const { right, companyId } = planting
  const { limit, returned } = limitOf(trade, planting)
  return {
    seasonDeliveryCode: planting.code,
    grainCollectionTime: SEASON,
    companyName: companyOf(companyId).name,
    companyId,
    platformId: companyId,
    farmerName: planting.name,
    mobile: planting.phone,
    partnersLicenseNum: planting.idNumber,
    licenseNum: planting.idNumber,
    farmerType: isEnterprise(planting.idNumber) ? 2 : 1,
    variety: planting.variety,
    isHadrell: planting.certified ? 1 : 0,
    recycleLimit: limit,
    recycledTonnage: returned,
    remainingGreenLimit: rightLeft(trade, planting),
    greenLimitType: right?.trips ? 2 : 1,
    hasGreenPassConfig: right ? 1 : 0,
    greenEffectiveStartTime: right ? day(-30) : '',
    greenEffectiveEndTime: right ? day(60) : '',
    hasContract: contractsOf(trade, planting.idNumber).length > 0 ? 1 : 0,
  }
}

/** Now as text, now as a record: whoever reads it has to take both. */
export function greenLimit(trade: Trade, idCard: string, companyId: string): GreenLimit | string | null {
  const planting = trade.returns.plantings.find((one) => one.right && one.idNumber === idCard && (!companyId || one.companyId === companyId))
  if (!planting?.right) return null
  const { trips, amount, number } = planting.right
  const left = rightLeft(trade, planting)
  const period = { contractNo: number, greenEffectiveStartTime: day(-30), greenEffectiveEndTime: day(60) }
  if (trips) return JSON.stringify({ greenLimitType: 2, greenTimes: amount, remainingGreenTimes: left, ...period } satisfies GreenLimit)
  return { greenLimitType: 1, greenTonnage: amount, remainingGreenTonnage: left, ...period }
}

type Listed = [kind: ReturnContractKind, contract: ReturnContract]

function ofOrder(trade: Trade, contract: TradeContract): Listed {
  const { contractedQuantity, deliveredQuantity = 0 } = contractRow(trade, contract)
  const { held } = amounts(under(trade, contract.number))
  const company = companies.find(({ name }) => name === contract.company) ?? companies[0]
  return [
    contract.kind === 4 ? 'autumnOrders' : 'summerOrders',
    {
      id: contract.id,
      contractNumber: contract.number,
      orderNo: contract.number,
      fastTrack: contract.kind === 9 ? '0' : '1',
      contractedQuantity,
      deliveredQuantity,
      undeliveredQuantity: rest(contract.quantity, Number(deliveredQuantity), held),
      customerName: trade.seller,
      companyId: company.id,
      companyName: company.name,
      grainCollectionTime: SEASON,
      seasonDeliveryCode: trade.returns.plantings.find(({ companyId }) => companyId === company.id)?.code ?? '',
    },
  ]
}

function ofProtocol(trade: Trade, protocol: Protocol): Listed {
  const { kind, id, number, quantity, used, green, companyId, seller } = protocol
  const bookings = under(trade, number)
  const isRight = kind === 'farmerOders'
  const { held, weighed } = amounts(isRight ? bookings.map(asRight) : bookings)
  const [delivered, undelivered] = [add(used, weighed), rest(quantity, used, weighed, held)]
  return [
    kind,
    {
      id,
      contractNumber: number,
      orderNo: number,
      fastTrack: green ? '1' : '0',
      ...(isRight
        ? { quantity, cerealPointUsed: delivered, cerealPointUnused: undelivered }
        : { contractedQuantity: quantity, deliveredQuantity: delivered, undeliveredQuantity: undelivered }),
      customerName: seller.name,
      companyId,
      companyName: companyOf(companyId).name,
      grainCollectionTime: SEASON,
      seasonDeliveryCode: trade.returns.plantings.find((one) => one.companyId === companyId && one.idNumber === seller.idNumber)?.code ?? '',
    },
  ]
}

/** The tonnes of farm-input right that a booking takes. */
function asRight(booking: Booking): Booking {
  const right = Number(booking.grainWeightForNf ?? 0)
  return { ...booking, mount: right, ...(booking.weighed && { weighed: right }) }
}

export function contractsOf(trade: Trade, idNumber: string): Listed[] {
  const orders = idNumber === trade.idNumber ? trade.contracts.filter((contract) => isInForce(contract) && [1, 4, 9].includes(contract.kind)) : []
  const protocols = trade.returns.protocols.filter(({ seller }) => seller.idNumber === idNumber)
  return [...orders.map((contract) => ofOrder(trade, contract)), ...protocols.map((protocol) => ofProtocol(trade, protocol))]
}

// ---- bookings ----

interface Trip {
  trade: Trade
  world: World
  booking: Booking
}

/** Everybody's: a driver sees them on another phone than the seller's. */
const trips: Trip[] = []

/** Who has only a phone, and drives for the farmer 199… with the same last digits. */
export const DRIVER = '188'

/** Of whoever is signed in: as the seller, for the sellers in their care, or as the driver of somebody's truck. */
export function tripsOf(call: Pick<Call, 'world' | 'session'>): Trip[] {
  const { phone } = call.world
  if (phone.startsWith(DRIVER)) tradeOf({ world: worldOf(phone.replace(DRIVER, '199')), session: undefined })
  const trade = tradeOf(call)
  return trips.filter((trip) => trip.trade === trade || trip.booking.mobile === phone)
}

/** The driver agrees, unless it is somebody who can do so in the app. */
function awaitDriver({ world, booking }: Trip): void {
  const { mobile } = booking
  later(world, 15, () => {
    const plays = mobile !== booking.mobile || mobile === world.phone || accountOf(worldOf(mobile)).registered
    if (booking.status === '1' && !plays) Object.assign(booking, { status: '2', cardNo: `黑L${mobile.slice(-5)}`, sendDate: day() })
  })
}

const grains: Record<string, Grain> = { 大豆: '黄大豆', 水稻: '水稻' }

/** At the gate the truck is weighed, and what it brought is a load like any other. */
function enter({ trade, world, booking }: Trip): void {
  if (booking.status !== '3') return
  const weighed = sub(booking.mount, 0.36)
  Object.assign(booking, { status: '4', weighed })
  if (booking.idCard !== trade.idNumber) return
  const order = contractOf(trade, booking.grainSaleBookDo.contractNo)
  const [tare, deduction] = [14.2, 0.1]
  const load = deliver(trade, 0, {
    depot: companyOf(booking.companyId ?? '').depots[0].name,
    grain: grains[booking.variety ?? ''] ?? '玉米',
    plate: booking.cardNo,
    driver: booking.name,
    arrivedAt: moment(),
    gross: add(tare, deduction, weighed),
    tare,
    deduction,
    ...(order && { orderNumber: order.number }),
    method: order ? ({ 1: 4, 9: 5 } as const)[order.kind as 1 | 9] ?? 0 : 1,
  })
  const price = order?.kind === 1 ? order.price / 1000 : load.listPrice
  if (load.method === 1 || load.method === 4) later(world, 10, () => Object.assign(load, { price, pricedAt: moment(), state: 'ready' }))
}

function setOut(trip: Trip): void {
  trip.booking.sendQrCode ||= storeFile(qrPicture(trip.booking.id))
  later(trip.world, 60, () => enter(trip))
}

/** Why so much can't be booked; nothing when it can. */
function objection(trade: Trade, { grainSaleBook: book, grainSaleBookDetailList: trucks }: NewBooking): string {
  const total = add(0, ...trucks.map(({ mount }) => mount))
  if (!trucks.length || trucks.some(({ mount }) => !(Number(mount) > 0))) return '预估送粮吨数有误，请核实后重新提交'
  const { plantings } = trade.returns
  const planting = plantings.find(({ code }) => code && code === trucks[0].seasonDeliveryCode)
  if (planting && book.grainType === '1' && book.farmerType !== 2) {
    const { limit, returned } = limitOf(trade, planting)
    if (total > sub(limit, returned)) return '可回粮数量不足，请核实送粮吨数后重新提交'
  }
  if (book.grainType === '9') {
    const owner = plantings.find(({ right }) => right && right.number === book.contractNo)
    if (!owner || rightLeft(trade, owner) < (owner.right?.trips ? trucks.length : total)) return '绿通权限不足，请核实后重新提交'
  }
  const [kind, contract] = contractsOf(trade, book.idCardNum ?? '').find(([, { orderNo }]) => orderNo === book.contractNo) ?? []
  const isUnlimited = kind === 'autumnOrders' && contract?.fastTrack === '1'
  const wanted = kind === 'farmerOders' ? Number(book.grainWeightForNf) : total
  const left = Number(contract?.cerealPointUnused ?? contract?.undeliveredQuantity)
  return contract && !isUnlimited && wanted > left ? '该合同的可回粮数量不足，请核实后重新提交' : ''
}

export function book(trade: Trade, world: World, fields: Partial<Booking>): Trip {
  const booking: Booking = { id: newId(), bookId: newId(), status: '1', mobile: '', mount: 0, gmtCreate: moment(), cardNo: '', sendDate: '', sendQrCode: '', grainSaleBookDo: {}, ...fields }
  const trip = { trade, world, booking }
  trade.returns.bookings.unshift(booking)
  trips.unshift(trip)
  return trip
}

export function save({ world, session, body }: Call<NewBooking>) {
  const trade = tradeOf({ world, session })
  const message = objection(trade, body)
  if (message) return refuse(message)
  const { grainSaleBook: appointment, grainSaleBookDetailList: trucks } = body
  const bookId = newId()
  for (const truck of trucks) {
    const trip = book(trade, world, {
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
    awaitDriver(trip)
  }
  return ok({ id: bookId })
}

export function change(call: Call<AppointmentChange>) {
  const trip = tripsOf(call).find(({ booking }) => booking.id === call.body.id)
  if (!trip) return notFound()
  const { booking } = trip
  if (!isUnderWay(booking)) return refuse('该预约单已结束，请刷新后再试')
  const before = { ...booking }
  Object.assign(booking, call.body, { status: String(call.body.status ?? before.status) })
  if (booking.mobile !== before.mobile) awaitDriver(trip)
  if (booking.status === '3' && before.status !== '3') setOut(trip)
  return ok()
}
