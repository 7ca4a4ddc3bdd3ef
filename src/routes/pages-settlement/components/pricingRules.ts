// Which loads can be priced together, and which typed prices are valid.
import type { WeighedLoad } from '@/api/settlement'
import { hasValue } from '@/utils/hasValue'

/** A typed price or quantity is sent unchanged, so its format must be valid. */
export const isPositiveNumber = (text: string): boolean => /^\d+(\.\d+)?$/.test(text) && Number(text) > 0

interface PricingTime {
  /** Remaining time to fix the price, in seconds. */
  remainingPricingPeriod?: string | number | null
}

/** Pricing deadline on the phone's clock, in milliseconds; undefined if unknown. */
export const pricingDeadline = ({ remainingPricingPeriod: seconds }: PricingTime): number | undefined =>
  hasValue(seconds) ? Date.now() + Number(seconds) * 1000 : undefined

type PriceableLoad = Pick<WeighedLoad, 'entryRegistrationNumber' | 'trovellApplicationNumber' | 'trovellIndicator'>

const getLoadCodes = (loads: PriceableLoad[]) => loads.map(({ entryRegistrationNumber }) => entryRegistrationNumber)
export const hasProtection = ({ trovellApplicationNumber }: PriceableLoad): boolean => !!trovellApplicationNumber
/** A protected load can be priced only if the backend allows it: `trovellIndicator` is 2. */
export const canBePriced = (load: PriceableLoad): boolean => !hasProtection(load) || String(load.trovellIndicator) === '2'

/**
 * Selects or deselects a load. Loads under the same price protection change together. Loads without protection change together only
 * if `mustPriceAllTogether` is set. `chosen` holds load codes.
 */
export function toggleLoad(loads: PriceableLoad[], chosen: string[], load: PriceableLoad, mustPriceAllTogether = false): string[] {
  if (!canBePriced(load)) return chosen
  const changesAlone = !hasProtection(load) && !mustPriceAllTogether
  const changedLoads = changesAlone
    ? [load]
    : loads.filter((other) => (other.trovellApplicationNumber || '') === (load.trovellApplicationNumber || ''))
  const codes = getLoadCodes(changedLoads)
  const otherCodes = chosen.filter((code) => !codes.includes(code))
  return otherCodes.length < chosen.length ? otherCodes : [...chosen, ...codes]
}

export function toggleAllLoads(loads: PriceableLoad[], chosen: string[]): string[] {
  const priceableLoads = loads.filter(canBePriced)
  return chosen.length === priceableLoads.length ? [] : getLoadCodes(priceableLoads)
}
