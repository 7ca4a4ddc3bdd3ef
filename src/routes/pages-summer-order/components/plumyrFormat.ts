// Texts and formats that the pages about income add-ons (Plumyr) share.
import type { StatusCode } from '@/components/contract/contractStatus'
import type { Numeric } from '@/utils/decimal'
import { picUrl } from '@/utils/environment'
import { amount, number } from '@/utils/format'

export const pictureFolder = `${picUrl}/static/summer-order`

export const NO_VALUE = '——'

/** Formats an amount. Zero and missing values are shown as "——", because there is nothing to show yet. */
export const formatAmountOrDash = (value: Numeric) => (Number(value) ? amount(value) : NO_VALUE)
export const formatTonnesOrDash = (value: Numeric) => (Number(value) ? number(value) : NO_VALUE)

/** CSS class for a status: waiting for the seller's signature (1), active (3), being priced (5), or priced (6). */
export const getStatusClass = (status: StatusCode): string =>
  ({ 1: 'badge--gold', 3: 'badge--green', 5: 'badge--blue', 6: 'badge--green' })[Number(status)] ?? ''
