// What was sent and has no end yet, for when the app is closed meanwhile. It outlives a sign-out, so it tells nobody who
// wanted what: of both only a sum of the letters is kept.
import { getStorage, setStorage } from '@/device/storage'
import { steadyNow } from '@/utils/steadyNow'

interface Sent {
  /** A sum too. */
  wish: number
  sentAt: number
  /** What was there before. */
  known: unknown
}

/** After that the same wish on another page is a new one. */
export const MEMORY = 600_000

export const sumOf = (text: string) => [...text].reduce((sum, letter) => Math.imul(sum ^ letter.codePointAt(0)!, 16_777_619), 1)

function recent(): Record<string, Sent> {
  const all = Object.entries(getStorage<Record<string, Sent>>('sentDeeds'))
  return Object.fromEntries(all.filter(([, { sentAt }]) => steadyNow() - sentAt < MEMORY))
}

export const sentBefore = (deed: string): Sent | undefined => recent()[sumOf(deed)]

/** Without `sent` it is forgotten. */
export const keepSent = (deed: string, sent?: Sent): void => setStorage('sentDeeds', { ...recent(), [sumOf(deed)]: sent })
