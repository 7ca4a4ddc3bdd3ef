// What was done in the last ten minutes, or has no end yet: known to all tabs, and after a new start. It stays in the
// phone's storage after a sign-out, where others could read it. So no names or wishes are stored, only numbers worked out from them.
import { getStorage, setStorage } from '@/device/storage'
import { monotonicNow } from '@/utils/monotonicNow'

export interface SentDeed {
  /** A sum of what was wanted. */
  wish: number
  /** Whether it went through. Until then it has no end; what has failed is forgotten. */
  isDone?: boolean
  /** When it was sent, or had its end. */
  at: number
  /** When the seller read that it went through. */
  toldAt?: number
  /** How long after that it may still be carried out, in milliseconds. */
  patience: number
  /** What was there before. */
  known?: unknown
}

const MEMORY = 600_000

export const sumOf = (value: unknown) =>
  [...JSON.stringify([value])].reduce((sum, letter) => Math.imul(sum ^ letter.codePointAt(0)!, 16_777_619), 1)

/** Nothing is younger than now: where it seems so, the phone's clock has been put right, and nobody knows how old it is. */
const isWithin = (at: number, time: number) => monotonicNow() - at >= 0 && monotonicNow() - at < time

/** Only what has had its end is forgotten by itself: of all else nobody knows yet whether it was done. */
function recent(): Record<string, SentDeed | undefined> {
  const all = Object.entries(getStorage<Record<string, SentDeed | null>>('sentDeeds'))
  return Object.fromEntries(
    all.filter((entry): entry is [string, SentDeed] => !!entry[1] && (!entry[1].isDone || isWithin(entry[1].at, MEMORY))),
  )
}

export const sentDeed = (subject: number): SentDeed | undefined => recent()[subject]

export const mayArrive = ({ at, patience }: SentDeed, more = 0): boolean => isWithin(at, patience + more)

/** A page that goes, as for a reload, ends its calls by that. What it makes of them is no news. */
let isGoing = false
for (const event of ['pagehide', 'pageshow']) window.addEventListener(event, () => (isGoing = event === 'pagehide'))

/** Without `deed` it is forgotten. */
export function keepDeed(subject: number, deed?: SentDeed): void {
  if (!isGoing) setStorage('sentDeeds', { ...recent(), [subject]: deed })
}
