// Bookings of grain into store (预约入粮): the contacts who register trucks, and each truck's steps from the gate to the bin.
import type { IntakeContact, IntakeStatus, IntakeProgress, NewIntake } from '@/api/dopra'
import { mul } from '@/utils/decimal'
import { getAccount, createIdentityNumber } from '../account'
import { getDateFromToday, schedule, getTimestamp, createDataAtSignIn, getUser } from '../core'
import type { User } from '../core'
import { addStoredGrainSource, calculateBookableTonnes } from '../trade/quotas'
import { getSalesData } from '../trade/salesData'
import { getWarehouse } from './index'
import { findSite } from './sites'
import type { StorageSite } from './sites'
import {
  createConfirmation,
  isInForce,
  createDocumentNumber,
  findAgreement,
  findReceipt,
  listCurrentReceipts,
  receiveTruck,
  toTonnes,
  sumKilograms,
} from './store'
import type { Load, StorageAgreement } from './store'
import { getDriverName, createPlate } from './trucks'

export interface Truck {
  /** The number under which the depot registered the truck when it arrived. The stored load gets the same number. */
  code: string
  plate: string
  driver: string
  phone: string
  kilograms: number
  /** The truck's part of the booked kilograms. */
  bookedKilograms: number
  /** Registered at the gate, unloading, or stored. Not set before the truck arrives. */
  step?: '开卡' | '卸车' | '入库'
  stepChangedAt: string
  bin?: string
  /** Set if the depot sent the truck back. */
  returnReason?: string
}

export interface Intake {
  code: string
  ownerId: string
  protocolCode: string
  site: StorageSite
  kilograms: number
  deliveryDate: string
  status: IntakeStatus
  /** The depot's reason for cancelling. Not set if the customer cancelled. */
  cancelReason?: string
  contacts: IntakeContact[]
  trucks: Truck[]
}

/** Kilograms that one truck carries. */
const TRUCK_CAPACITY = 36_000

/** Booked kilograms for which no truck is registered yet. Trucks that the depot sent back don't count. */
const calculateUnregisteredKilograms = ({ kilograms, trucks }: Intake) =>
  kilograms - trucks.reduce((sum, { bookedKilograms, returnReason }) => sum + (returnReason ? 0 : bookedKilograms), 0)

/** Registers as many trucks as the kilograms need, and distributes them among the contacts. */
function registerTrucks(intake: Intake, contacts: IntakeContact[], kilograms = calculateUnregisteredKilograms(intake)): Truck[] {
  const count = Math.ceil(kilograms / TRUCK_CAPACITY)
  const kilogramsPerTruck = Math.ceil(kilograms / count)
  const newTrucks = Array.from({ length: count }, (_, index): Truck => {
    const { phone } = contacts[index % contacts.length]
    const bookedKilograms = Math.min(kilogramsPerTruck, kilograms - index * kilogramsPerTruck)
    const plate = createPlate(intake.trucks.length + index + Number(intake.code.slice(-3)))
    // Real loads weigh a little less than planned.
    const weight = Math.max(Math.min(bookedKilograms, 20), Math.floor(bookedKilograms / 20) * 20 - 140)
    return {
      code: createDocumentNumber('RK'),
      plate,
      driver: getDriverName(plate),
      phone,
      kilograms: weight,
      bookedKilograms,
      stepChangedAt: getTimestamp(),
    }
  })
  intake.trucks.push(...newTrucks)
  return newTrucks
}

/** Simulates the contacts: they register their trucks after some seconds, and the trucks set off. */
const scheduleRegistration = (user: User, intake: Intake, contacts: IntakeContact[], seconds = 15) =>
  schedule(user, seconds, () => {
    const currentContacts = contacts.filter((contact) => intake.contacts.includes(contact))
    if (intake.status === 2 && currentContacts.length) startTrucks(user, intake, registerTrucks(intake, currentContacts))
  })

const hasFinished = ({ step, returnReason }: Truck) => step === '入库' || !!returnReason

/** Moves the truck to its next step, and schedules the step after that. */
function advanceTruck(user: User, intake: Intake, truck: Truck): void {
  if (hasFinished(truck)) return
  const nextStep = truck.step === '开卡' ? '卸车' : truck.step === '卸车' ? '入库' : '开卡'
  Object.assign(truck, { step: nextStep, stepChangedAt: getTimestamp() })
  const warehouse = getWarehouse(user)
  const agreement = findAgreement(warehouse, intake.protocolCode)
  if (!agreement) return
  // All trucks of a booking unload into the same bin.
  if (nextStep === '卸车') truck.bin = intake.trucks.find(({ bin }) => bin)?.bin ?? `${(Number(intake.code.slice(-2)) % 9) + 1}号仓`
  if (nextStep !== '入库') return void schedule(user, 12, () => advanceTruck(user, intake, truck))

  const { code, plate, kilograms, bin } = truck
  receiveTruck(warehouse, agreement, {
    code,
    plate,
    kilograms,
    bin,
    site: intake.site,
    arrivedAt: getTimestamp(),
    bookingCode: intake.code,
  })
  if (!calculateUnregisteredKilograms(intake) && intake.trucks.every(hasFinished)) completeIntake(user, intake)
}

/** Completes the booking after its last truck, and creates the quality confirmations. */
function completeIntake(user: User, intake: Intake): void {
  const warehouse = getWarehouse(user)
  intake.status = 3
  const receiptIds = new Set(listIntakeLoads(user, intake).map(({ receiptId }) => receiptId))
  for (const id of receiptIds) {
    const receipt = findReceipt(warehouse, id)
    const isExamined = warehouse.confirmations.some(({ receiptId }) => receiptId === id)
    if (receipt?.state === 'storing' && !isExamined) createConfirmation(warehouse, receipt, 'in')
  }
}

const startTrucks = (user: User, intake: Intake, trucks: Truck[]) =>
  trucks.forEach((truck, index) => schedule(user, 15 + index * 4, () => advanceTruck(user, intake, truck)))

/** Simulates the warehouse's staff, who confirm a booking after some seconds. */
function scheduleConfirmation(user: User, intake: Intake, seconds = 15): Intake {
  schedule(user, seconds, () => {
    if (intake.status === 1) intake.status = 2
  })
  return intake
}

// ---- sample bookings of existing customers ----

function createSampleIntakes(user: User): Intake[] {
  const warehouse = getWarehouse(user)
  const ownerId = getAccount(user).person.idCardNum ?? ''
  const activeAgreements = warehouse.agreements.filter((agreement) => agreement.ownerId === ownerId && isInForce(agreement))
  if (!activeAgreements.length) return []
  const [corn, , rice] = activeAgreements
  const createContact = (name: string, number: number): IntakeContact => ({
    name,
    phone: `1394${number}${user.phone.slice(-6)}`.slice(0, 11),
    licenseNum: createIdentityNumber('231202', `19${70 + number}-03-1${number}`, number * 41),
  })
  const createIntake = (
    status: IntakeStatus,
    agreement: typeof corn,
    siteName: string,
    tonnes: number,
    daysUntilDelivery: number,
    fields: Partial<Intake> = {},
  ): Intake => ({
    code: createDocumentNumber('YY'),
    ownerId,
    protocolCode: agreement.code,
    site: findSite(siteName)!,
    kilograms: tonnes * 1000,
    deliveryDate: getDateFromToday(daysUntilDelivery),
    status,
    contacts: [],
    trucks: [],
    ...fields,
  })

  /** Adds the loads of a warehouse receipt to the booking, each with its truck. */
  const assignLoads = (intake: Intake, receiptId?: string) => {
    for (const load of warehouse.loads.filter((candidate) => candidate.receiptId === receiptId)) {
      load.bookingCode = intake.code
      const { code, plate, kilograms, arrivedAt } = load
      intake.trucks.push({
        code,
        plate,
        driver: getDriverName(plate),
        phone: intake.contacts[0].phone,
        kilograms,
        bookedKilograms: kilograms,
        step: '入库',
        stepChangedAt: arrivedAt,
      })
    }
  }

  const activeIntake = createIntake(2, corn, '北林库', 140, 0, { contacts: [createContact('赵永贵', 1), createContact('刘树林', 2)] })
  const [registeredContact, newContact] = activeIntake.contacts
  const [first, second] = registerTrucks(activeIntake, [registeredContact], 2 * TRUCK_CAPACITY)
  const openReceipt = listCurrentReceipts(warehouse, ownerId).find(({ state, site }) => state === 'storing' && site.name === '北林库')
  assignLoads(activeIntake, openReceipt?.id)
  Object.assign(first, { step: '卸车', bin: '1号仓', stepChangedAt: getTimestamp(-12) })
  Object.assign(second, { step: '开卡', stepChangedAt: getTimestamp(-5) })
  const returnedTruck = { ...second, code: createDocumentNumber('RK'), plate: '黑M20117', driver: getDriverName('黑M20117') }
  activeIntake.trucks.push({ ...returnedTruck, step: undefined, stepChangedAt: getTimestamp(-70), returnReason: '水分超过收储标准' })
  startTrucks(user, activeIntake, [first, second])
  scheduleRegistration(user, activeIntake, [newContact], 300)

  const completedIntake = createIntake(3, corn, '北林库', 70, -7, { contacts: [createContact('高德福', 3)] })
  const storedReceipts = listCurrentReceipts(warehouse, ownerId).filter(
    ({ site, bin, state }) => site.name === '北林库' && bin === '3号仓' && state === 'stored',
  )
  assignLoads(completedIntake, storedReceipts[1]?.id)

  return [
    scheduleConfirmation(user, createIntake(1, corn, '望奎库', 72.5, 2), 600),
    scheduleConfirmation(user, createIntake(1, rice, '桦川库', 30, 3), 100),
    createIntake(2, rice, '富锦库', 64, 1),
    activeIntake,
    completedIntake,
    createIntake(4, corn, '北林库', 40, -9),
    createIntake(4, rice, '富锦库', 55, -15, { cancelReason: '库点检修，暂停收粮' }),
  ]
}

export const getIntakes = createDataAtSignIn((user) => createSampleIntakes(user))

// ---- finding bookings and trucks ----

export const listIntakeLoads = (user: User, { code }: Intake): Load[] =>
  getWarehouse(user).loads.filter(({ bookingCode }) => bookingCode === code)
export const calculateDeliveredTonnes = (user: User, intake: Intake): number => toTonnes(sumKilograms(listIntakeLoads(user, intake)))
export const findIntake = (user: User, code: unknown, ownerId: string) =>
  getIntakes(user).find((intake) => intake.code === String(code) && intake.ownerId === ownerId)

/** Lists each truck with its latest step, newest first. */
export function listTruckSteps(user: User, ownerId: string, onDay = ''): IntakeProgress[] {
  const warehouse = getWarehouse(user)
  const arrivingTrucks = getIntakes(user)
    .filter((intake) => intake.ownerId === ownerId)
    .flatMap((intake) =>
      intake.trucks.flatMap(({ step, stepChangedAt, returnReason, plate, bin, code }): IntakeProgress[] => {
        if (!step || step === '入库' || returnReason) return []
        return [
          {
            worklink: step,
            worktime: stepChangedAt,
            graincategoryName: findAgreement(warehouse, intake.protocolCode)?.grain,
            siteName: intake.site.name,
            licenseplatenumber: plate,
            unloadcellname: bin,
            entryregistrationno: code,
          },
        ]
      }),
    )
  const storedTrucks = warehouse.loads.flatMap(({ receiptId, plate, kilograms, arrivedAt, code }): IntakeProgress[] => {
    const receipt = findReceipt(warehouse, receiptId)
    if (!receipt || findAgreement(warehouse, receipt.protocolCode)?.ownerId !== ownerId) return []
    return [
      {
        worklink: '入库',
        worktime: arrivedAt,
        graincategoryName: receipt.grain,
        siteName: receipt.site.name,
        licenseplatenumber: plate,
        netweight: toTonnes(kilograms),
        unloadcellname: receipt.bin,
        entryregistrationno: code,
      },
    ]
  })
  return [...arrivingTrucks, ...storedTrucks]
    .filter(({ worktime }) => worktime.startsWith(onDay))
    .sort((first, second) => second.worktime.localeCompare(first.worktime))
}

// ---- booking deliveries to the warehouse, and the contact persons of a booking ----

/** Kilograms that the booking's trucks still have to bring. */
const calculateExpectedKilograms = (user: User, intake: Intake) =>
  intake.status === 1 || intake.status === 2 ? Math.max(0, intake.kilograms - sumKilograms(listIntakeLoads(user, intake))) : 0

addStoredGrainSource(({ phone }, code) => {
  const user = getUser(phone)
  const warehouse = getWarehouse(user)
  return {
    booked: toTonnes(
      getIntakes(user)
        .filter(({ protocolCode }) => protocolCode === code)
        .reduce((sum, intake) => sum + calculateExpectedKilograms(user, intake), 0),
    ),
    delivered: toTonnes(sumKilograms(warehouse.loads.filter(({ receiptId }) => findReceipt(warehouse, receiptId)?.protocolCode === code))),
  }
})

/** Tonnes that can still be booked under a cooperation agreement. Trucks that were booked in the sales data count too. */
function calculateRemainingTonnes(user: User, { code, plannedTonnes }: StorageAgreement): number {
  const salesData = getSalesData({ user, session: undefined })
  const deliveryAgreement = salesData.deliveries.agreements.find(({ number }) => number === code)
  return calculateBookableTonnes(
    salesData,
    deliveryAgreement ?? { kind: 'cooperationProtocols', number: code, quantity: plannedTonnes, used: 0 },
  )
}

/** Returns the booking, or the reason for refusing it. */
export function bookIntake(
  user: User,
  ownerId: string,
  { protocolCode, siteName, deliveryQuantity, deliveryDate }: NewIntake,
): Intake | string {
  const agreement = findAgreement(getWarehouse(user), protocolCode)
  const site = findSite(siteName)
  const kilograms = Math.round(mul(deliveryQuantity, 1000))
  if (agreement?.ownerId !== ownerId || !isInForce(agreement) || site?.platformId !== agreement.platformId || !(kilograms > 0)) {
    return '预约信息有误，请核实后重新提交'
  }
  const remaining = calculateRemainingTonnes(user, agreement)
  if (toTonnes(kilograms) > remaining) return `超过协议的剩余数量，最多还可以预约${remaining}吨`
  const intake: Intake = {
    code: createDocumentNumber('YY'),
    ownerId,
    protocolCode,
    site,
    kilograms,
    deliveryDate,
    status: 1,
    contacts: [],
    trucks: [],
  }
  getIntakes(user).unshift(intake)
  return scheduleConfirmation(user, intake)
}

export function cancelIntake(intake: Intake): boolean {
  if (intake.status !== 1) return false
  intake.status = 4
  return true
}

export function addContacts(user: User, intake: Intake, contacts: IntakeContact[]): string | undefined {
  if (intake.status !== 2) return '当前预约单状态不能添加联系人'
  const duplicate = contacts.find(({ phone }) => intake.contacts.some((existing) => existing.phone === phone))
  if (duplicate) return `联系人${duplicate.name}的手机号已添加`
  intake.contacts.push(...contacts)
  scheduleRegistration(user, intake, contacts)
  return undefined
}

export const hasRegisteredTrucks = ({ trucks }: Intake, { phone }: IntakeContact) => trucks.some((truck) => truck.phone === phone)

/** Removes a contact. Returns false if the contact has already registered trucks. */
export function removeContact(intake: Intake, { phone, licenseNum }: IntakeContact): boolean {
  const contact = intake.contacts.find((candidate) => candidate.phone === phone && candidate.licenseNum === licenseNum)
  if (!contact || hasRegisteredTrucks(intake, contact)) return false
  intake.contacts.splice(intake.contacts.indexOf(contact), 1)
  return true
}
