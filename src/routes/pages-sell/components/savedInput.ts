// Stores the seller's input for a variety or an order until it is booked, so that an interrupted booking can be continued.
import { getItem, removeStorage, setItem, storedKeys } from '@/device/storage'

export interface SavedInput {
  /** Id of the chosen variety. If the seller chose a signed order, `id` contains the order's id instead. */
  grainCategoryId?: number | string
  id?: string
  /** Tonnes, as the seller typed them. */
  planSell?: string
  pickupDate?: string
  pointId?: number | string
}

const PREFIX = 'sellIptBack-'

/** Number of the booking page on which the seller entered the input. */
export type Step = 1 | 2 | 3

/** Input expires after 48 hours. `saveInput` adds the step as milliseconds, so that the booking that got furthest expires last. */
const baseExpiry = Date.now() + 172_800_000

export const readSavedInput = (key: string) => getItem<SavedInput>(PREFIX + key)

export const saveInput = (step: Step, key: string, fields: SavedInput): void =>
  setItem(PREFIX + key, { ...readSavedInput(key), ...fields }, baseExpiry + step)

export function deleteSavedInputs(): void {
  for (const key of storedKeys()) if (key.includes(PREFIX)) removeStorage(key)
}
