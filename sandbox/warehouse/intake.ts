// Grain on its way into a store: bookings, the people who register trucks for them, and each truck's steps from the gate
// to the bin.
import type { IntakeContact, IntakeStatus, IntakeProgress, NewIntake } from '@/api/dopra'
import { mul } from '@/utils/decimal'
import { accountOf, createIdentityNumber } from '../account'
import { day, schedule, timestamp, perWorldFromSignIn, getWorld } from '../core'
import type { World } from '../core'
import { registerStoredGrain, bookableTonnes } from '../trade/returns'
import { tradeOf } from '../trade/trade'
import { warehouseOf } from './index'
import { placeOf } from './places'
import type { Place } from './places'
import { examined, isInForce, nextNumber, protocolOf, receiptOf, receiptsOf, takeIn, toTonnes, weigh } from './store'
import type { Load, Protocol } from './store'
import { driverOf, plateOf } from './trucks'

export interface Truck {
  /** The entry registration number, that of its load once it is stored. */
  code: string
  plate: string
  driver: string
  phone: string
  kilograms: number
  /** What of the booking it was to bring. */
  share: number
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

const LOAD = 36_000

/** What no truck has been registered for yet. A truck that was sent back has brought nothing. */
const unregistered = ({ kilograms, trucks }: Intake) =>
  kilograms - trucks.reduce((sum, { share, returned }) => sum + (returned ? 0 : share), 0)

/** The trucks that contacts register for a booking, in turn. */
function register(intake: Intake, contacts: IntakeContact[], kilograms = unregistered(intake)): Truck[] {
  const count = Math.ceil(kilograms / LOAD)
  const usual = Math.ceil(kilograms / count)
  const registered = Array.from({ length: count }, (_, index): Truck => {
    const { phone } = contacts[index % contacts.length]
    const share = Math.min(usual, kilograms - index * usual)
    // Each its own, whoever registers it.
    const plate = plateOf(intake.trucks.length + index + Number(intake.code.slice(-3)))
    // A load is never just what was meant.
    const weight = Math.max(Math.min(share, 20), Math.floor(share / 20) * 20 - 140)
    return { code: nextNumber('RK'), plate, driver: driverOf(plate), phone, kilograms: weight, share, since: timestamp() }
  })
  intake.trucks.push(...registered)
  return registered
}

/** After a while the contacts register their trucks, and these come. */
const awaitTrucks = (world: World, intake: Intake, contacts: IntakeContact[], seconds = 15) =>
  schedule(world, seconds, () => {
    const own = contacts.filter((one) => intake.contacts.includes(one))
    if (intake.status === 2 && own.length) drive(world, intake, register(intake, own))
  })

const isThere = ({ step, returned }: Truck) => step === '入库' || !!returned

/** One step nearer to the bin, every few seconds. */
function goOn(world: World, intake: Intake, truck: Truck): void {
  if (isThere(truck)) return
  const next = truck.step === '开卡' ? '卸车' : truck.step === '卸车' ? '入库' : '开卡'
  Object.assign(truck, { step: next, since: timestamp() })
  const warehouse = warehouseOf(world)
  const protocol = protocolOf(warehouse, intake.protocolCode)
  if (!protocol) return
  // All of a booking goes into one bin.
  if (next === '卸车') truck.cell = intake.trucks.find(({ cell }) => cell)?.cell ?? `${(Number(intake.code.slice(-2)) % 9) + 1}号仓`
  if (next !== '入库') return void schedule(world, 12, () => goOn(world, intake, truck))

  const { code, plate, kilograms, cell } = truck
  takeIn(warehouse, protocol, { code, plate, kilograms, cell, place: intake.place, arrivedAt: timestamp(), bookingCode: intake.code })
  if (!unregistered(intake) && intake.trucks.every(isThere)) finish(world, intake)
}

/** All grain has been brought: the laboratory says what it found. */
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
  trucks.forEach((truck, index) => schedule(world, 15 + index * 4, () => goOn(world, intake, truck)))

/** The warehouse confirms a booking after a while. */
function awaitConfirmation(world: World, intake: Intake, seconds = 15): Intake {
  schedule(world, seconds, () => {
    if (intake.status === 1) intake.status = 2
  })
  return intake
}

// ---- what old customers have booked ----

function seed(world: World): Intake[] {
  const warehouse = warehouseOf(world)
  const owner = accountOf(world).person.idCardNum ?? ''
  const inForce = warehouse.protocols.filter((one) => one.owner === owner && isInForce(one))
  if (!inForce.length) return []
  const [corn, , rice] = inForce
  const contact = (name: string, number: number): IntakeContact => ({
    name,
    phone: `1394${number}${world.phone.slice(-6)}`.slice(0, 11),
    licenseNum: createIdentityNumber('231202', `19${70 + number}-03-1${number}`, number * 41),
  })
  const intake = (
    status: IntakeStatus,
    protocol: typeof corn,
    place: string,
    tonnes: number,
    inDays: number,
    fields: Partial<Intake> = {},
  ): Intake => ({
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
      intake.trucks.push({
        code,
        plate,
        driver: driverOf(plate),
        phone: intake.contacts[0].phone,
        kilograms,
        share: kilograms,
        step: '入库',
        since: arrivedAt,
      })
    }
  }

  const underWay = intake(2, corn, '北林库', 140, 0, { contacts: [contact('赵永贵', 1), contact('刘树林', 2)] })
  const [known, late] = underWay.contacts
  const [first, second] = register(underWay, [known], 2 * LOAD)
  const coming = receiptsOf(warehouse, owner).find(({ state, place }) => state === 'storing' && place.name === '北林库')
  adopt(underWay, coming?.id)
  Object.assign(first, { step: '卸车', cell: '1号仓', since: timestamp(-12) })
  Object.assign(second, { step: '开卡', since: timestamp(-5) })
  const wet = { ...second, code: nextNumber('RK'), plate: '黑M20117', driver: driverOf('黑M20117') }
  underWay.trucks.push({ ...wet, step: undefined, since: timestamp(-70), returned: '水分超过收储标准' })
  drive(world, underWay, [first, second])
  awaitTrucks(world, underWay, [late], 300)

  const done = intake(3, corn, '北林库', 70, -7, { contacts: [contact('高德福', 3)] })
  const stored = receiptsOf(warehouse, owner).filter(
    ({ place, cell, state }) => place.name === '北林库' && cell === '3号仓' && state === 'stored',
  )
  adopt(done, stored[1]?.id)

  return [
    awaitConfirmation(world, intake(1, corn, '望奎库', 72.5, 2), 600),
    awaitConfirmation(world, intake(1, rice, '桦川库', 30, 3), 100),
    intake(2, rice, '富锦库', 64, 1),
    underWay,
    done,
    intake(4, corn, '北林库', 40, -9),
    intake(4, rice, '富锦库', 55, -15, { rejected: '库点检修，暂停收粮' }),
  ]
}

export const intakesOf = perWorldFromSignIn((world) => seed(world))

// ---- what is read ----

/** What a booking has brought. */
export const loadsOf = (world: World, { code }: Intake): Load[] =>
  warehouseOf(world).loads.filter(({ bookingCode }) => bookingCode === code)
export const broughtBy = (world: World, intake: Intake): number => toTonnes(weigh(loadsOf(world, intake)))
export const intakeOf = (world: World, code: unknown, owner: string) =>
  intakesOf(world).find((one) => one.code === String(code) && one.owner === owner)

/** Every truck once, at the step to which it has come; newest first. */
export function workFor(world: World, owner: string, onDay = ''): IntakeProgress[] {
  const warehouse = warehouseOf(world)
  const onTheWay = intakesOf(world)
    .filter((intake) => intake.owner === owner)
    .flatMap((intake) =>
      intake.trucks.flatMap(({ step, since, returned, plate, cell, code }): IntakeProgress[] => {
        if (!step || step === '入库' || returned) return []
        return [
          {
            worklink: step,
            worktime: since,
            graincategoryName: protocolOf(warehouse, intake.protocolCode)?.grain,
            siteName: intake.place.name,
            licenseplatenumber: plate,
            unloadcellname: cell,
            entryregistrationno: code,
          },
        ]
      }),
    )
  const stored = warehouse.loads.flatMap(({ receiptId, plate, kilograms, arrivedAt, code }): IntakeProgress[] => {
    const receipt = receiptOf(warehouse, receiptId)
    if (!receipt || protocolOf(warehouse, receipt.protocolCode)?.owner !== owner) return []
    return [
      {
        worklink: '入库',
        worktime: arrivedAt,
        graincategoryName: receipt.grain,
        siteName: receipt.place.name,
        licenseplatenumber: plate,
        netweight: toTonnes(kilograms),
        unloadcellname: receipt.cell,
        entryregistrationno: code,
      },
    ]
  })
  return [...onTheWay, ...stored]
    .filter(({ worktime }) => worktime.startsWith(onDay))
    .sort((one, other) => other.worktime.localeCompare(one.worktime))
}

// ---- what is done ----

/** In kilograms: what a booking still brings. */
const expected = (world: World, intake: Intake) =>
  intake.status === 1 || intake.status === 2 ? Math.max(0, intake.kilograms - weigh(loadsOf(world, intake))) : 0

registerStoredGrain(({ phone }, code) => {
  const world = getWorld(phone)
  const warehouse = warehouseOf(world)
  return {
    booked: toTonnes(
      intakesOf(world)
        .filter(({ protocolCode }) => protocolCode === code)
        .reduce((sum, intake) => sum + expected(world, intake), 0),
    ),
    brought: toTonnes(weigh(warehouse.loads.filter(({ receiptId }) => receiptOf(warehouse, receiptId)?.protocolCode === code))),
  }
})

/** In tonnes: what may still be booked under a protocol. The trade has some of its own, and books under them as well. */
function leftUnder(world: World, { code, planned }: Protocol): number {
  const trade = tradeOf({ world, session: undefined })
  const agreed = trade.returns.protocols.find(({ number }) => number === code)
  return bookableTonnes(trade, agreed ?? { kind: 'cooperationProtocols', number: code, quantity: planned, used: 0 })
}

/** The booking, or why there is none. */
export function book(world: World, owner: string, { protocolCode, siteName, deliveryQuantity, deliveryDate }: NewIntake): Intake | string {
  const protocol = protocolOf(warehouseOf(world), protocolCode)
  const place = placeOf(siteName)
  const kilograms = Math.round(mul(deliveryQuantity, 1000))
  if (protocol?.owner !== owner || !isInForce(protocol) || place?.platformId !== protocol.platformId || !(kilograms > 0)) {
    return '预约信息有误，请核实后重新提交'
  }
  const left = leftUnder(world, protocol)
  if (toTonnes(kilograms) > left) return `超过协议的剩余数量，最多还可以预约${left}吨`
  const intake: Intake = {
    code: nextNumber('YY'),
    owner,
    protocolCode,
    place,
    kilograms,
    deliveryDate,
    status: 1,
    contacts: [],
    trucks: [],
  }
  intakesOf(world).unshift(intake)
  return awaitConfirmation(world, intake)
}

export function cancel(intake: Intake): boolean {
  if (intake.status !== 1) return false
  intake.status = 4
  return true
}

export function addContacts(world: World, intake: Intake, contacts: IntakeContact[]): string | undefined {
  if (intake.status !== 2) return '当前预约单状态不能添加联系人'
  const known = contacts.find(({ phone }) => intake.contacts.some((one) => one.phone === phone))
  if (known) return `联系人${known.name}的手机号已添加`
  intake.contacts.push(...contacts)
  awaitTrucks(world, intake, contacts)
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
