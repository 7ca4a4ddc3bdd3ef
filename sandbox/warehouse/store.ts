// All grain that people and companies store in the group's warehouses, and the rules that always hold:
//
//   - Weights in this folder are whole kilograms; responses convert them with `toTonnes`.
//   - Trucks bring grain (`receiveTruck`). It becomes a warehouse receipt (仓单) when the owner signs its quality
//     (`signConfirmation`), and leaves by truck (`dispatchTruck`). A receipt has one storage site and one owner.
//   - Receipts are reserved for loans, price protections, transfer letters and outbound orders (`reserveReceipts`), and released
//     later (`releaseReceipts`). Some reservations exclude each other: a pledged receipt can't be sold, and a receipt that is being
//     sold can't be pledged. `getReservationRefusal` decides this, also for lists that offer grain. To reserve only a part of a
//     receipt, call `splitReceipt` first.
//
// Read the data with `getWarehouse(user)` from ./index. Other files of this folder keep further records: intake.ts (bookings),
// transfers.ts (transfer letters), outbound.ts (outbound orders), bank/ (agreements and costs), finance/ (credit lines and loans) and
// kestrova/ (price protections). Tests call `findBrokenRules` of ./invariants to check the rules.
//
// Some receipts of the sample data are reserved. The folder for that kind of reservation creates the matching loan, transfer letter or
// order, and finds the receipts with `listReservedReceipts`.
import { div } from '@/utils/decimal'
import { getDateFromToday, getTimestamp, createId } from '../core'
import type { Grain } from '../data/depots'
import type { StorageSite } from './sites'
import { createLaboratoryResults } from './quality'
import type { LaboratoryResults } from './quality'

/** A cooperation agreement (合作协议) about storing grain. While its status is below 7, it is only an application. */
export interface StorageAgreement {
  id: string
  /** A prefix, the year and a serial number, such as "CC-2027-00101". */
  code: string
  /** Identity number or company credit code of the grain's owner. */
  ownerId: string
  platformId: string
  grain: Grain
  plannedTonnes: number
  /**
   * 0 sent, 1 to be approved, 2 refused, 3 withdrawn, 4 completed, 5 to be processed, 6 in approval, 7 to be signed,
   * 8 being signed, 9 being sealed, 10 in force, 11 void, 12 expired.
   */
  status: number
  appliedAt: string
  signedOn?: string
  /** Last day for signing. Set when the agreement is ready to be signed. */
  signDeadline?: string
  /** Last day of storage. */
  endsOn: string
}

/** The grain that one truck brought into store. */
export interface Load {
  /** The number under which the depot registered the truck when it arrived. */
  code: string
  receiptId: string
  bookingCode?: string
  plate: string
  kilograms: number
  arrivedAt: string
}

export type ReservationKind = 'pledge' | 'subscription' | 'transfer' | 'outbound'

interface Reservation {
  kind: ReservationKind
  /** Number of the loan, credit line, price protection, transfer letter or outbound order for which the receipt is reserved. */
  documentNumber: string
}

/** Why stored grain got a new owner: a signed transfer letter, or a price protection that was exercised or settled. */
export type OwnerChange = 'sold' | 'exercised' | 'settled'

/** Something that happened to a warehouse receipt. The app lists these events for the grain's owner. */
interface ReceiptEvent {
  kind: 'in' | 'out' | 'pledge' | 'release' | 'bought' | OwnerChange
  at: string
  ownerId: string
  kilograms: number
  /** Only for a release: the loan or credit line for which the receipt was pledged. */
  documentNumber?: string
}

export interface Receipt {
  id: string
  /** Empty until the owner has signed the quality confirmation. */
  number: string
  /** Set for a receipt that was split off: the id of the original receipt. */
  originalReceiptId?: string
  ownerId: string
  protocolCode: string
  site: StorageSite
  bin: string
  grain: Grain
  kilograms: number
  /** "storing": trucks are still bringing grain, or its quality isn't signed. "gone": all grain has left. */
  state: 'storing' | 'stored' | 'gone'
  openedAt: string
  issuedAt?: string
  laboratoryResults: LaboratoryResults
  reservations: Reservation[]
  history: ReceiptEvent[]
}

/** A quality confirmation (质量确认单): the laboratory's results for grain that arrived or will leave. The owner signs it. */
export interface Confirmation {
  id: string
  code: string
  direction: 'in' | 'out'
  receiptId: string
  kilograms: number
  grade: string
  createdOn: string
  signedOn?: string
  /** Signed on paper at the depot, so there is no file. */
  isSignedOnPaper?: boolean
}

/** The grain that one truck took out of one receipt. */
interface Departure {
  orderNumber: string
  receiptId: string
  plate: string
  kilograms: number
  leftAt: string
}

export interface Warehouse {
  agreements: StorageAgreement[]
  loads: Load[]
  receipts: Receipt[]
  confirmations: Confirmation[]
  departures: Departure[]
  /** Numbers of the outbound orders in the sample data; outbound.ts creates these orders. */
  initialOrderNumbers: string[]
}

export const createEmptyWarehouse = (): Warehouse => ({
  agreements: [],
  loads: [],
  receipts: [],
  confirmations: [],
  departures: [],
  initialOrderNumbers: [],
})

let lastSerial = 100
/** Creates a document number from a prefix for the kind of document, the date and a serial number. */
export const createDocumentNumber = (prefix: string) =>
  `${prefix}${getDateFromToday().replaceAll('-', '')}${String((lastSerial += 1)).padStart(4, '0')}`
export const createAgreementCode = () => `CC-${getDateFromToday().slice(0, 4)}-${String((lastSerial += 1)).padStart(5, '0')}`

// ---- finding receipts and agreements ----

export const sumKilograms = (rows: { kilograms: number }[]): number => rows.reduce((sum, { kilograms }) => sum + kilograms, 0)
export const toTonnes = (kilograms: number): number => div(kilograms, 1000)

/** The owner's receipts with grain in store, including receipts that trucks are still filling. */
export const listCurrentReceipts = ({ receipts }: Warehouse, ownerId: string) =>
  receipts.filter((receipt) => receipt.ownerId === ownerId && receipt.state !== 'gone')
export const findReceipt = ({ receipts }: Warehouse, idOrNumber: unknown) =>
  idOrNumber ? receipts.find(({ id, number }) => [id, number].includes(String(idOrNumber))) : undefined
export const listReceiptLoads = ({ loads }: Warehouse, { id }: Receipt) => loads.filter(({ receiptId }) => receiptId === id)
export const listReceiptDepartures = ({ departures }: Warehouse, { id }: Receipt) => departures.filter(({ receiptId }) => receiptId === id)
export const findConfirmation = ({ confirmations }: Warehouse, idOrCode: unknown) =>
  confirmations.find(({ id, code }) => [id, code].includes(String(idOrCode)))
/** Kilograms that arrived under a cooperation agreement, including grain that has left or been sold since. */
export function calculateDeliveredKilograms({ receipts, loads }: Warehouse, code: string): number {
  const receiptIds = new Set(receipts.filter(({ protocolCode }) => protocolCode === code).map(({ id }) => id))
  return sumKilograms(loads.filter(({ receiptId }) => receiptIds.has(receiptId)))
}
export const findAgreement = ({ agreements }: Warehouse, idOrCode: unknown) =>
  agreements.find(({ id, code }) => [id, code].includes(String(idOrCode)))
export const isInForce = ({ status }: StorageAgreement) => status === 10

export const isReservedFor = ({ reservations }: Receipt, kind: ReservationKind) =>
  reservations.some((reservation) => reservation.kind === kind)
export const listReservedReceipts = ({ receipts }: Warehouse, documentNumber: string) =>
  receipts.filter(({ reservations }) => reservations.some((reservation) => reservation.documentNumber === documentNumber))

const addEvent = (
  { history, ownerId, kilograms }: Receipt,
  kind: ReceiptEvent['kind'],
  at: string,
  eventKilograms = kilograms,
  documentNumber?: string,
) => history.push({ kind, at, ownerId, kilograms: eventKilograms, documentNumber })

// ---- reserving and releasing receipts ----

const reservationMessages: Record<ReservationKind, string> = {
  pledge: '已质押，解押后才能办理',
  subscription: '已办理保价，结算后才能办理',
  transfer: '正在办理货权转移，不能重复办理',
  outbound: '正在办理出库，不能重复办理',
}

/**
 * Returns why a warehouse receipt can't be reserved for this purpose, or undefined if it can. A pledge and a price protection are
 * possible together; all other reservations exclude each other. Reservations for `documentNumber` itself are ignored.
 */
export function getReservationRefusal(
  { number, state, reservations }: Receipt,
  kind: ReservationKind,
  documentNumber?: string,
): string | undefined {
  if (state === 'storing') return '粮食正在入库，签署质量确认单后才能办理'
  if (state === 'gone') return `仓单${number}已出库`
  const conflict = reservations.find(
    (reservation) => reservation.documentNumber !== documentNumber && !(kind === 'pledge' && reservation.kind === 'subscription'),
  )
  return conflict && `仓单${number}${reservationMessages[conflict.kind]}`
}

export const listReservableReceipts = (kind: ReservationKind, warehouse: Warehouse, ownerId: string) =>
  listCurrentReceipts(warehouse, ownerId).filter((receipt) => !getReservationRefusal(receipt, kind))

/**
 * Reserves all these receipts for a document. If one of them is unavailable, reserves none and returns the reason. If a receipt is
 * already reserved for this document, only the kind of reservation changes.
 */
export function reserveReceipts(
  receipts: Receipt[],
  kind: ReservationKind,
  documentNumber: string,
  at = getTimestamp(),
): string | undefined {
  if (!receipts.length || new Set(receipts).size < receipts.length) return '请选择仓单'
  const refusal = receipts.map((receipt) => getReservationRefusal(receipt, kind, documentNumber)).find(Boolean)
  if (refusal) return refusal
  for (const receipt of receipts) {
    receipt.reservations = [
      ...receipt.reservations.filter((reservation) => reservation.documentNumber !== documentNumber),
      { kind, documentNumber },
    ]
    if (kind === 'pledge') addEvent(receipt, 'pledge', at)
  }
  return undefined
}

/** Releases the receipts that are reserved for this document. Other receipts stay unchanged. */
export function releaseReceipts(receipts: Receipt[], documentNumber: string, at = getTimestamp()): void {
  for (const receipt of receipts) {
    const wasPledged = receipt.reservations.some(
      (reservation) => reservation.documentNumber === documentNumber && reservation.kind === 'pledge',
    )
    if (wasPledged) addEvent(receipt, 'release', at, receipt.kilograms, documentNumber)
    receipt.reservations = receipt.reservations.filter((reservation) => reservation.documentNumber !== documentNumber)
  }
}

// ---- moving grain ----

/** Moves a part of the grain to a new receipt. Only possible while the receipt isn't reserved. */
export function splitReceipt(warehouse: Warehouse, receipt: Receipt, kilograms: number): Receipt | undefined {
  const isValidPart = Number.isInteger(kilograms) && kilograms > 0 && kilograms < receipt.kilograms
  if (!isValidPart || getReservationRefusal(receipt, 'subscription')) return undefined
  receipt.kilograms -= kilograms
  const newReceipt = {
    ...receipt,
    id: createId(),
    number: createDocumentNumber('CD'),
    originalReceiptId: receipt.originalReceiptId ?? receipt.id,
    kilograms,
    reservations: [],
    history: [],
  }
  warehouse.receipts.push(newReceipt)
  return newReceipt
}

export type TruckArrival = Omit<Load, 'receiptId' | 'code'> & { code?: string; site: StorageSite; bin?: string }

/** Stores a truck's grain. Loads in the same bin share a receipt until its quality confirmation is created. */
export function receiveTruck(
  warehouse: Warehouse,
  { code: protocolCode, ownerId, grain }: StorageAgreement,
  { site, bin, ...truck }: TruckArrival,
): Load {
  const { receipts, loads, confirmations } = warehouse
  let receipt = receipts.find(
    (candidate) =>
      candidate.state === 'storing' &&
      candidate.protocolCode === protocolCode &&
      candidate.site === site &&
      (!bin || candidate.bin === bin) &&
      !confirmations.some(({ receiptId }) => receiptId === candidate.id),
  )
  if (!receipt) {
    receipt = {
      id: createId(),
      number: '',
      ownerId,
      protocolCode,
      site,
      bin: bin ?? `${(receipts.length % 12) + 1}号仓`,
      grain,
      kilograms: 0,
      state: 'storing',
      openedAt: truck.arrivedAt,
      laboratoryResults: createLaboratoryResults(grain, receipts.length),
      reservations: [],
      history: [],
    }
    receipts.push(receipt)
  }
  const load = { code: createDocumentNumber('RK'), ...truck, receiptId: receipt.id }
  loads.push(load)
  receipt.kilograms += load.kilograms
  return load
}

const grades = ['一等', '二等', '三等']

/** Creates the quality confirmation (质量确认单) that the owner has to sign. */
export function createConfirmation(
  warehouse: Warehouse,
  receipt: Receipt,
  direction: Confirmation['direction'],
  createdOn = getDateFromToday(),
): Confirmation {
  const confirmation = {
    id: createId(),
    code: createDocumentNumber(direction === 'in' ? 'RZ' : 'CZ'),
    direction,
    receiptId: receipt.id,
    kilograms: receipt.kilograms,
    grade: grades[warehouse.confirmations.length % grades.length],
    createdOn,
  }
  warehouse.confirmations.push(confirmation)
  return confirmation
}

/** Signs the confirmation and issues the warehouse receipt. A second call changes nothing. */
export function signConfirmation(warehouse: Warehouse, confirmation: Confirmation, at = getTimestamp()): void {
  confirmation.signedOn ??= at.slice(0, 10)
  const receipt = findReceipt(warehouse, confirmation.receiptId)
  if (receipt?.state !== 'storing') return
  Object.assign(receipt, { state: 'stored', number: createDocumentNumber('CD'), issuedAt: at })
  addEvent(receipt, 'in', at)
}

/** Transfers receipts to a new owner. Receipts that aren't reserved for this transfer stay unchanged. */
export function transferOwnership(
  receipts: Receipt[],
  documentNumber: string,
  newOwner: string,
  reason: OwnerChange = 'sold',
  at = getTimestamp(),
): void {
  const reservedReceipts = receipts.filter(({ reservations }) =>
    reservations.some((reservation) => reservation.kind === 'transfer' && reservation.documentNumber === documentNumber),
  )
  for (const receipt of reservedReceipts) {
    releaseReceipts([receipt], documentNumber)
    addEvent(receipt, reason, at)
    receipt.ownerId = newOwner
    addEvent(receipt, 'bought', at)
  }
}

/** Loads a truck with grain of an outbound order. Returns false if the order has less grain left. */
export function dispatchTruck(
  warehouse: Warehouse,
  orderNumber: string,
  truck: { plate: string; kilograms: number; leftAt: string },
): boolean {
  const reservedReceipts = warehouse.receipts.filter(({ reservations }) =>
    reservations.some(({ kind, documentNumber }) => kind === 'outbound' && documentNumber === orderNumber),
  )
  if (!Number.isInteger(truck.kilograms) || truck.kilograms <= 0 || truck.kilograms > sumKilograms(reservedReceipts)) return false
  let remaining = truck.kilograms
  for (const receipt of reservedReceipts) {
    const kilograms = Math.min(remaining, receipt.kilograms)
    if (!kilograms) continue
    remaining -= kilograms
    receipt.kilograms -= kilograms
    warehouse.departures.push({ ...truck, orderNumber, receiptId: receipt.id, kilograms })
    addEvent(receipt, 'out', truck.leftAt, kilograms)
    if (!receipt.kilograms) Object.assign(receipt, { state: 'gone', reservations: [] })
  }
  return true
}
