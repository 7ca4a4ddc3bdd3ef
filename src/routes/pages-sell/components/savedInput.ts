// What a seller has entered for a variety or an order, kept until it is booked: whoever leaves the booking half-way finds it again.
import { getItem, removeStorage, setItem, storedKeys } from '@/device/storage'

export interface SavedInput {
  /** Of the variety or the order that was chosen. */
  grainCategoryId?: number | string
  id?: string
  /** Tonnes, as typed. */
  planSell?: string
  pickupDate?: string
  pointId?: number | string
}

const PREFIX = 'sellIptBack-'

/** The pages on which something is entered, one after the other. */
export type Step = 1 | 2 | 3

/** Each page has one end for all that is entered there while the app runs: what has got further is taken up again. */
const expires = Date.now() + 172_800_000

export const savedInput = (key: string) => getItem<SavedInput>(PREFIX + key)

export const saveInput = (step: Step, key: string, fields: SavedInput): void =>
  setItem(PREFIX + key, { ...savedInput(key), ...fields }, expires + step)

export function forgetInputs(): void {
  for (const key of storedKeys()) if (key.includes(PREFIX)) removeStorage(key)
}
