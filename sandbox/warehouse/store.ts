// All grain that people and enterprises keep in the group's warehouses, and the rules that always hold:
//
//   - Weights are whole kilograms in here; `toTonnes` is for what leaves.
//   - Grain comes in by the truck (`takeIn`), becomes a receipt when its quality is signed (`signConfirmation`), and leaves
//     by the truck (`takeOut`). A receipt lies in one place and has one owner.
//   - Whatever ties grain asks `claim`, and gives it back with `release`. It refuses what is tied already, all or nothing, so
//     a pledged receipt can't be sold and one that is being sold can't be pledged. Who needs only a part of a receipt, calls
//     `split` first. `objection` alone says whether a receipt is free for something: whoever offers grain asks there.
//
// Read it with `warehouseOf(world)` from ./index. The papers of one area stand beside this file, as a `part()` of the world:
// intake.ts, transfers.ts and outbound.ts of the warehouse platform, bank/, finance/ (credits and loans) and kestrova/ (trade
// contracts, subscriptions, letters). `disorder` of ./check tells their tests whether a step has broken a rule.
//
// Old customers begin with receipts that are tied already: `by` is the number of the paper that holds them. The area that the
// paper belongs to makes it from there, see `heldBy`.
import { div } from '@/utils/decimal'
import { day, timestamp, newId } from '../core'
import type { Grain } from '../data/depots'
import type { Place } from './places'
import { examine } from './quality'
import type { Findings } from './quality'

/** An application for storage, and the protocol that it becomes. */
export interface Protocol {
  id: string
  /** Three parts joined by "-". */
  code: string
  /** The identity number or credit code of whose grain it is. */
  owner: string
  platformId: string
  grain: Grain
  /** Tonnes. */
  planned: number
  /**
   * 0 sent, 1 to be approved, 2 refused, 3 withdrawn, 4 done, 5 to be dealt with, 6 in approval, 7 to be signed, 8 being signed,
   * 9 being sealed, 10 in force, 11 void, 12 expired.
   */
  status: number
  appliedAt: string
  signedOn?: string
  /** Until when it may be signed, once it is ready for that. */
  signBy?: string
  /** The last day of the storage. */
  endsOn: string
}

/** One truck's grain on its way into a store. */
export interface Load {
  /** The entry registration number. */
  code: string
  receiptId: string
  bookingCode?: string
  plate: string
  kilograms: number
  arrivedAt: string
}

export type TieKind = 'pledge' | 'subscription' | 'transfer' | 'outbound'

interface Tie {
  kind: TieKind
  /** The number of the paper that holds the grain: a loan's, a subscription's, a transfer letter's, an outbound order's. */
  by: string
}

/** How grain in store gets a new owner: by a letter, or because the price that protects it was exercised or settled. */
export type Sale = 'sold' | 'exercised' | 'settled'

/** Something that its owner is told about. */
interface Happening {
  kind: 'in' | 'out' | 'pledge' | 'release' | 'bought' | Sale
  at: string
  owner: string
  kilograms: number
  /** Of a release: the paper that held the grain. */
  by?: string
}

export interface Receipt {
  id: string
  /** Empty until the quality is signed. */
  number: string
  /** The receipt that came in, of which this is a part. */
  partOf?: string
  owner: string
  protocolCode: string
  place: Place
  /** The bin or stack. */
  cell: string
  grain: Grain
  kilograms: number
  /** Still coming in; in store; all of it has left. */
  state: 'storing' | 'stored' | 'gone'
  openedAt: string
  issuedAt?: string
  findings: Findings
  ties: Tie[]
  history: Happening[]
}

/** What the laboratory found about grain that came in or is to leave, for its owner to sign. */
export interface Confirmation {
  id: string
  code: string
  direction: 'in' | 'out'
  receiptId: string
  kilograms: number
  level: string
  drawnUpOn: string
  signedOn?: string
  /** Signed at the depot, so there is no file of it. */
  onPaper?: boolean
}

/** One truck's grain that has left. */
interface Departure {
  orderNumber: string
  receiptId: string
  plate: string
  kilograms: number
  leftAt: string
}

export interface Warehouse {
  protocols: Protocol[]
  loads: Load[]
  receipts: Receipt[]
  confirmations: Confirmation[]
  departures: Departure[]
  /** The outbound orders that are there from the beginning, for outbound.ts to make. */
  firstOrders: string[]
}

export const emptyWarehouse = (): Warehouse => ({
  protocols: [],
  loads: [],
  receipts: [],
  confirmations: [],
  departures: [],
  firstOrders: [],
})

let serial = 100
/** Numbers of papers say what they are and of which day. */
export const nextNumber = (prefix: string) => `${prefix}${day().replaceAll('-', '')}${String((serial += 1)).padStart(4, '0')}`
export const protocolCode = () => `CC-${day().slice(0, 4)}-${String((serial += 1)).padStart(5, '0')}`

// ---- finding and adding up ----

export const weigh = (rows: { kilograms: number }[]): number => rows.reduce((sum, { kilograms }) => sum + kilograms, 0)
export const toTonnes = (kilograms: number): number => div(kilograms, 1000)

/** What somebody has in store now, the grain that is still coming in included. */
export const receiptsOf = ({ receipts }: Warehouse, owner: string) => receipts.filter((one) => one.owner === owner && one.state !== 'gone')
/** By its id or its number. */
export const receiptOf = ({ receipts }: Warehouse, key: unknown) =>
  key ? receipts.find(({ id, number }) => [id, number].includes(String(key))) : undefined
export const loadsOf = ({ loads }: Warehouse, { id }: Receipt) => loads.filter(({ receiptId }) => receiptId === id)
/** What has left of a receipt; of one that is gone this is all it ever held. */
export const departuresOf = ({ departures }: Warehouse, { id }: Receipt) => departures.filter(({ receiptId }) => receiptId === id)
export const confirmationOf = ({ confirmations }: Warehouse, key: unknown) =>
  confirmations.find(({ id, code }) => [id, code].includes(String(key)))
/** What has been brought under a protocol, wherever it is now. */
export function broughtUnder({ receipts, loads }: Warehouse, code: string): number {
  const own = new Set(receipts.filter(({ protocolCode }) => protocolCode === code).map(({ id }) => id))
  return weigh(loads.filter(({ receiptId }) => own.has(receiptId)))
}
export const protocolOf = ({ protocols }: Warehouse, key: unknown) => protocols.find(({ id, code }) => [id, code].includes(String(key)))
export const isInForce = ({ status }: Protocol) => status === 10

export const isTied = ({ ties }: Receipt, kind: TieKind) => ties.some((tie) => tie.kind === kind)
export const heldBy = ({ receipts }: Warehouse, by: string) => receipts.filter(({ ties }) => ties.some((tie) => tie.by === by))

const tell = ({ history, owner, kilograms }: Receipt, kind: Happening['kind'], at: string, amount = kilograms, by?: string) =>
  history.push({ kind, at, owner, kilograms: amount, by })

// ---- tying ----

const reasons: Record<TieKind, string> = {
  pledge: '已质押，解押后才能办理',
  subscription: '已办理保价，结算后才能办理',
  transfer: '正在办理货权转移，不能重复办理',
  outbound: '正在办理出库，不能重复办理',
}

/**
 * Why a receipt isn't free for something; nothing when it is. Grain whose price is protected may be pledged, everything else
 * excludes the rest. What the paper `by` holds itself is no hindrance to it.
 */
export function objection({ number, state, ties }: Receipt, kind: TieKind, by?: string): string | undefined {
  if (state === 'storing') return '粮食正在入库，签署质量确认单后才能办理'
  if (state === 'gone') return `仓单${number}已出库`
  const hindrance = ties.find((tie) => tie.by !== by && !(kind === 'pledge' && tie.kind === 'subscription'))
  return hindrance && `仓单${number}${reasons[hindrance.kind]}`
}

/** What somebody may use for something. */
export const freeFor = (kind: TieKind, warehouse: Warehouse, owner: string) =>
  receiptsOf(warehouse, owner).filter((receipt) => !objection(receipt, kind))

/** Ties receipts to a paper, all or none; a paper that holds them already holds them for this from now on. Says why when it can't be. */
export function claim(receipts: Receipt[], kind: TieKind, by: string, at = timestamp()): string | undefined {
  if (!receipts.length || new Set(receipts).size < receipts.length) return '请选择仓单'
  const hindrance = receipts.map((receipt) => objection(receipt, kind, by)).find(Boolean)
  if (hindrance) return hindrance
  for (const receipt of receipts) {
    receipt.ties = [...receipt.ties.filter((tie) => tie.by !== by), { kind, by }]
    if (kind === 'pledge') tell(receipt, 'pledge', at)
  }
  return undefined
}

/** Gives receipts back that a paper held; those that it doesn't hold stay as they are. */
export function release(receipts: Receipt[], by: string, at = timestamp()): void {
  for (const receipt of receipts) {
    if (receipt.ties.some((tie) => tie.by === by && tie.kind === 'pledge')) tell(receipt, 'release', at, receipt.kilograms, by)
    receipt.ties = receipt.ties.filter((tie) => tie.by !== by)
  }
}

// ---- moving ----

/** Makes a receipt of its own of a part of a free one; the rest stays where it was. */
export function split(warehouse: Warehouse, receipt: Receipt, kilograms: number): Receipt | undefined {
  const fits = Number.isInteger(kilograms) && kilograms > 0 && kilograms < receipt.kilograms
  if (!fits || objection(receipt, 'subscription')) return undefined
  receipt.kilograms -= kilograms
  const part = { ...receipt, id: newId(), number: nextNumber('CD'), partOf: receipt.partOf ?? receipt.id, kilograms, ties: [], history: [] }
  warehouse.receipts.push(part)
  return part
}

export type Arrival = Omit<Load, 'receiptId' | 'code'> & { code?: string; place: Place; cell?: string }

/** Stores a truck's grain under a protocol, with what came before it and isn't confirmed yet. */
export function takeIn(warehouse: Warehouse, { code: protocolCode, owner, grain }: Protocol, { place, cell, ...truck }: Arrival): Load {
  const { receipts, loads, confirmations } = warehouse
  let receipt = receipts.find(
    (one) =>
      one.state === 'storing' &&
      one.protocolCode === protocolCode &&
      one.place === place &&
      (!cell || one.cell === cell) &&
      !confirmations.some(({ receiptId }) => receiptId === one.id),
  )
  if (!receipt) {
    receipt = {
      id: newId(),
      number: '',
      owner,
      protocolCode,
      place,
      cell: cell ?? `${(receipts.length % 12) + 1}号仓`,
      grain,
      kilograms: 0,
      state: 'storing',
      openedAt: truck.arrivedAt,
      findings: examine(grain, receipts.length),
      ties: [],
      history: [],
    }
    receipts.push(receipt)
  }
  const load = { code: nextNumber('RK'), ...truck, receiptId: receipt.id }
  loads.push(load)
  receipt.kilograms += load.kilograms
  return load
}

const levels = ['一等', '二等', '三等']

/** Draws up what the owner has to sign about some grain. */
export function examined(warehouse: Warehouse, receipt: Receipt, direction: Confirmation['direction'], drawnUpOn = day()): Confirmation {
  const confirmation = {
    id: newId(),
    code: nextNumber(direction === 'in' ? 'RZ' : 'CZ'),
    direction,
    receiptId: receipt.id,
    kilograms: receipt.kilograms,
    level: levels[warehouse.confirmations.length % levels.length],
    drawnUpOn,
  }
  warehouse.confirmations.push(confirmation)
  return confirmation
}

/** With its quality signed, grain that came in has its receipt. Doing so again changes nothing. */
export function signConfirmation(warehouse: Warehouse, confirmation: Confirmation, at = timestamp()): void {
  confirmation.signedOn ??= at.slice(0, 10)
  const receipt = receiptOf(warehouse, confirmation.receiptId)
  if (receipt?.state !== 'storing') return
  Object.assign(receipt, { state: 'stored', number: nextNumber('CD'), issuedAt: at })
  tell(receipt, 'in', at)
}

/** Gives receipts that a paper holds for it to their new owner. */
export function handOver(receipts: Receipt[], letter: string, owner: string, how: Sale = 'sold', at = timestamp()): void {
  for (const receipt of receipts.filter(({ ties }) => ties.some(({ kind, by }) => kind === 'transfer' && by === letter))) {
    release([receipt], letter)
    tell(receipt, how, at)
    receipt.owner = owner
    tell(receipt, 'bought', at)
  }
}

/** A truck leaves with grain that its outbound order holds. False when there isn't so much. */
export function takeOut(warehouse: Warehouse, orderNumber: string, truck: { plate: string; kilograms: number; leftAt: string }): boolean {
  const held = warehouse.receipts.filter(({ ties }) => ties.some(({ kind, by }) => kind === 'outbound' && by === orderNumber))
  if (!Number.isInteger(truck.kilograms) || truck.kilograms <= 0 || truck.kilograms > weigh(held)) return false
  let left = truck.kilograms
  for (const receipt of held) {
    const kilograms = Math.min(left, receipt.kilograms)
    if (!kilograms) continue
    left -= kilograms
    receipt.kilograms -= kilograms
    warehouse.departures.push({ ...truck, orderNumber, receiptId: receipt.id, kilograms })
    tell(receipt, 'out', truck.leftAt, kilograms)
    if (!receipt.kilograms) Object.assign(receipt, { state: 'gone', ties: [] })
  }
  return true
}
