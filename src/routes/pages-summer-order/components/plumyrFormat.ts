// Texts and formats that the pages about income add-ons (Plumyr) share.
import type { StatusCode } from '@/components/contract/contractStatus'
import { picUrl } from '@/utils/environment'
import { amount, number } from '@/utils/format'

export const pictures = `${picUrl}/static/summer-order`

export const NO_VALUE = '——'
type Figure = string | number | null | undefined

/** Formats an amount. Zero and missing values are shown as "——", because there is nothing to show yet. */
export const formatAmountOrDash = (value: Figure) => (Number(value) ? amount(value) : NO_VALUE)
export const formatTonnesOrDash = (value: Figure) => (Number(value) ? number(value) : NO_VALUE)

/** CSS class for a status: waiting for the seller's signature (1), active (3), being priced (5), or priced (6). */
export const getStatusClass = (status: StatusCode): string =>
  ({ 1: 'badge--gold', 3: 'badge--green', 5: 'badge--blue', 6: 'badge--green' })[Number(status)] ?? ''
