// Grain on its way into a store: bookings, the people who register trucks for them, and each truck's steps from the gate
// to the bin.
import type { IntakeContact, IntakeStatus, IntakeWork, NewIntake } from '@/api/dopra'
import { mul } from '@/utils/decimal'
import { accountOf, identityNumber } from '../account'
import { day, later, moment, part } from '../core'
import type { World } from '../core'
import { warehouseOf } from './index'
import { placeOf } from './places'
import type { Place } from './places'
import { examined, nextNumber, protocolOf, receiptOf, receiptsOf, takeIn, toTonnes, weigh } from './store'
import type { Load } from './store'

export interface Truck {
  /** The entry registration number, that of its load once it is stored. */
  code: string
  plate: string
  driver: string
  phone: string
  kilograms: number
  /** How far it has come, and since when. On the road it has no step yet. */
  step?: '开卡' | '卸车' | '入库'
  since: string
  cell?: string
  /** Why it was sent back. */
  returned?: string
}

export interface Intake {
  code: string
  owner: string
  protocolCode: string
  place: Place
  kilograms: number
  deliveryDate: string
  status: IntakeStatus
  /** Why it was cancelled, if not by the customer. */
  rejected?: string
  contacts: IntakeContact[]
  trucks: Truck[]
}

const drivers = ['孙立军', '赵永贵', '刘树林', '高德福', '王长海']
const LOAD = 36_000

/** The trucks that a contact registers for their share of a booking. */
function register(intake: Intake, { phone }: IntakeContact): void {
  const share = intake.kilograms / intake.contacts.length
  for (let left = share; left > 0; left -= LOAD) {
    const number = intake.trucks.length + Number(phone.slice(-3))
    intake.trucks.push({
      code: nextNumber('RK'),
      plate: `黑M${String(10_300 + ((number * 1_733) % 89_000))}`,
      driver: drivers[number % drivers.length],
      phone,
      // A load is never just what was meant.
      kilograms: Math.max(20, Math.round(Math.min(left, LOAD) / 20) * 20 - 140),
      since: moment(),
    })
  }
}

const isThere = ({ step, returned }: Truck) => step === '入库' || !!returned

/** One step nearer to the bin, every few seconds. */
function goOn(world: World, intake: Intake, truck: Truck): void {
  if (isThere(truck)) return
  const next = truck.step === '开卡' ? '卸车' : truck.step === '卸车' ? '入库' : '开卡'
  Object.assign(truck, { step: next, since: moment() })
  const warehouse = warehouseOf(world)
  const protocol = protocolOf(warehouse, intake.protocolCode)
  if (!protocol) return
  // All of a booking goes into one bin.
  if (next === '卸车') truck.cell = intake.trucks.find(({ cell }) => cell)?.cell ?? `${(Number(intake.code.slice(-2)) % 9) + 1}号仓`
  if (next !== '入库') return void later(world, 12, () => goOn(world, intake, truck))

  const { code, plate, kilograms, cell } = truck
  takeIn(warehouse, protocol, { code, plate, kilograms, cell, place: intake.place, arrivedAt: moment(), bookingCode: intake.code })
  if (intake.trucks.every(isThere)) finish(world, intake)
}

/** All trucks have been there: the laboratory says what it found. */
function finish(world: World, intake: Intake): void {
  const warehouse = warehouseOf(world)
  intake.status = 3
  const brought = new Set(loadsOf(world, intake).map(({ receiptId }) => receiptId))
  for (const id of brought) {
    const receipt = receiptOf(warehouse, id)
    const isKnown = warehouse.confirmations.some(({ receiptId }) => receiptId === id)
    if (receipt?.state === 'storing' && !isKnown) examined(warehouse, receipt, 'in')
  }
}

const drive = (world: World, intake: Intake, trucks: Truck[]) =>
  trucks.forEach((truck, index) => later(world, 15 + index * 4, () => goOn(world, intake, truck)))

/** The warehouse confirms a booking after a while. */
function awaitConfirmation(world: World, intake: Intake, seconds = 15): Intake {
  later(world, seconds, () => {
    if (intake.status === 1) intake.status = 2
  })
  return intake
}

// ---- what old customers have booked ----

function seed(world: World): Intake[] {
  const warehouse = warehouseOf(world)
  const owner = accountOf(world).person.idCardNum ?? ''
  const inForce = warehouse.protocols.filter((one) => one.owner === owner && one.status === 10)
  if (!inForce.length) return []
  const [corn, , rice] = inForce
  const contact = (name: string, number: number): IntakeContact => ({
    name,
    phone: `1394${number}${world.phone.slice(-6)}`.slice(0, 11),
    licenseNum: identityNumber('231202', `19${70 + number}-03-1${number}`, number * 41),
  })
  const intake = (status: IntakeStatus, protocol: typeof corn, place: string, tonnes: number, inDays: number, fields: Partial<Intake> = {}): Intake => ({
    code: nextNumber('YY'),
    owner,
    protocolCode: protocol.code,
    place: placeOf(place)!,
    kilograms: tonnes * 1000,
    deliveryDate: day(inDays),
    status,
    contacts: [],
    trucks: [],
    ...fields,
  })

  /** What is stored already came with trucks of a contact. */
  const adopt = (intake: Intake, receiptId?: string) => {
    for (const load of warehouse.loads.filter((one) => one.receiptId === receiptId)) {
      load.bookingCode = intake.code
      const { code, plate, kilograms, arrivedAt } = load
      const number = intake.trucks.length
      intake.trucks.push({ code, plate, driver: drivers[number], phone: intake.contacts[0].phone, kilograms, step: '入库', since: arrivedAt })
    }
  }

  const underWay = intake(2, corn, '北林库', 140, 0, { contacts: [contact('赵永贵', 1), contact('刘树林', 2)] })
  register(underWay, underWay.contacts[0])
  const [first, second] = underWay.trucks
  const coming = receiptsOf(warehouse, owner).find(({ state, place }) => state === 'storing' && place.name === '北林库')
  adopt(underWay, coming?.id)
  Object.assign(first, { step: '卸车', cell: '1号仓', since: moment(-12) })
  Object.assign(second, { step: '开卡', since: moment(-5) })
  underWay.trucks.push({ ...second, code: nextNumber('RK'), plate: '黑M20117', step: undefined, since: moment(-70), returned: '水分超过收储标准' })
  drive(world, underWay, [first, second])

  const done = intake(3, corn, '北林库', 70, -7, { contacts: [contact('高德福', 3)] })
  const stored = receiptsOf(warehouse, owner).filter(({ place, cell, state }) => place.name === '北林库' && cell === '3号仓' && state === 'stored')
  adopt(done, stored[1]?.id)

  return [
    intake(1, corn, '望奎库', 72.5, 2),
    awaitConfirmation(world, intake(1, rice, '桦川库', 30, 3), 300),
    intake(2, rice, '富锦库', 64, 1),
    underWay,
    done,
    intake(4, corn, '北林库', 40, -9),
    intake(4, rice, '富锦库', 55, -15, { rejected: '库点检修，暂停收粮' }),
  ]
}

export const intakesOf = part((world) => seed(world))

// ---- what is read ----

/** What a booking has brought. */
export const loadsOf = (world: World, { code }: Intake): Load[] => warehouseOf(world).loads.filter(({ bookingCode }) => bookingCode === code)
export const broughtBy = (world: World, intake: Intake): number => toTonnes(weigh(loadsOf(world, intake)))
export const intakeOf = (world: World, code: unknown, owner: string) =>
  intakesOf(world).find((one) => one.code === String(code) && one.owner === owner)

/** Every truck once, at the step to which it has come; newest first. */
export function workFor(world: World, owner: string, onDay = ''): IntakeWork[] {
  const warehouse = warehouseOf(world)
  const onTheWay = intakesOf(world)
    .filter((intake) => intake.owner === owner)
    .flatMap((intake) => intake.trucks.flatMap(({ step, since, returned, plate, cell, code }): IntakeWork[] => {
      if (!step || step === '入库' || returned) return []
      return [{
        worklink: step,
        worktime: since,
        graincategoryName: protocolOf(warehouse, intake.protocolCode)?.grain,
        siteName: intake.place.name,
        licenseplatenumber: plate,
        unloadcellname: cell,
        entryregistrationno: code,
      }]
    }))
  const stored = warehouse.loads.flatMap(({ receiptId, plate, kilograms, arrivedAt, code }): IntakeWork[] => {
    const receipt = receiptOf(warehouse, receiptId)
    if (!receipt || protocolOf(warehouse, receipt.protocolCode)?.owner !== owner) return []
    return [{
      worklink: '入库',
      worktime: arrivedAt,
      graincategoryName: receipt.grain,
      siteName: receipt.place.name,
      licenseplatenumber: plate,
      netweight: toTonnes(kilograms),
      unloadcellname: receipt.cell,
      entryregistrationno: code,
    }]
  })
  return [...onTheWay, ...stored]
    .filter(({ worktime }) => worktime.startsWith(onDay))
    .sort((one, other) => other.worktime.localeCompare(one.worktime))
}

// ---- what is done ----

export function book(world: World, owner: string, { protocolCode, siteName, deliveryQuantity, deliveryDate }: NewIntake): Intake | undefined {
  const protocol = protocolOf(warehouseOf(world), protocolCode)
  const place = placeOf(siteName)
  const kilograms = Math.round(mul(deliveryQuantity, 1000))
  if (protocol?.owner !== owner || protocol.status !== 10 || place?.platformId !== protocol.platformId || !(kilograms > 0)) return undefined
  const intake: Intake = { code: nextNumber('YY'), owner, protocolCode, place, kilograms, deliveryDate, status: 1, contacts: [], trucks: [] }
  intakesOf(world).unshift(intake)
  return awaitConfirmation(world, intake)
}

export function cancel(intake: Intake): boolean {
  if (intake.status !== 1) return false
  intake.status = 4
  return true
}

/** They register their trucks by themselves, and the trucks come. */
export function addContacts(world: World, intake: Intake, contacts: IntakeContact[]): string | undefined {
  if (intake.status !== 2) return '当前预约单状态不能添加联系人'
  const known = contacts.find(({ phone }) => intake.contacts.some((one) => one.phone === phone))
  if (known) return `联系人${known.name}的手机号已添加`
  intake.contacts.push(...contacts)
  later(world, 15, () => {
    for (const contact of contacts.filter((one) => intake.contacts.includes(one))) {
      register(intake, contact)
      drive(world, intake, intake.trucks.filter(({ phone }) => phone === contact.phone))
    }
  })
  return undefined
}

export const hasTrucks = ({ trucks }: Intake, { phone }: IntakeContact) => trucks.some((truck) => truck.phone === phone)

/** Who has registered trucks stays. */
export function removeContact(intake: Intake, { phone, licenseNum }: IntakeContact): boolean {
  const contact = intake.contacts.find((one) => one.phone === phone && one.licenseNum === licenseNum)
  if (!contact || hasTrucks(intake, contact)) return false
  intake.contacts.splice(intake.contacts.indexOf(contact), 1)
  return true
}
