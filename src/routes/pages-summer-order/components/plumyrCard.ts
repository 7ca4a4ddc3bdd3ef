// What the pages about income add-ons show alike.
import type { StatusCode } from '@/components/contract/contractStatus'
import { picUrl } from '@/utils/environment'
import { amount, number } from '@/utils/format'

export const pictures = `${picUrl}/static/summer-order`

export const NONE = '——'
type Figure = string | number | null | undefined

/** A figure; none and zero say that there is nothing yet. */
export const amountOrNone = (value: Figure) => (Number(value) ? amount(value) : NONE)
export const tonnes = (value: Figure) => (Number(value) ? number(value) : NONE)

/** How a status looks: the seller's turn, in force, at work, or over. */
export const markOf = (status: StatusCode): string =>
  ({ 1: 'mark--waits', 3: 'mark--good', 5: 'mark--now', 6: 'mark--good' })[Number(status)] ?? ''
