// What may be priced together, and at which price.
import type { WeighedLoad } from '@/api/settlement'
import { hasValue } from '@/utils/hasValue'

/** A typed price or quantity goes to the market as it stands. */
export const isPositiveNumber = (text: string): boolean => /^\d+(\.\d+)?$/.test(text) && Number(text) > 0

/** When the time to price is over, on the phone's clock; nothing while nobody tells it. */
export const endOf = ({ remainingPricingPeriod: seconds }: { remainingPricingPeriod?: string | number | null }): number | undefined =>
  hasValue(seconds) ? Date.now() + Number(seconds) * 1000 : undefined

type Car = Pick<WeighedLoad, 'entryRegistrationNumber' | 'trovellApplicationNumber' | 'trovellIndicator'>

const codesOf = (cars: Car[]) => cars.map(({ entryRegistrationNumber }) => entryRegistrationNumber)
export const isCovered = ({ trovellApplicationNumber }: Car): boolean => !!trovellApplicationNumber
/** A protection may have reasons against it. */
export const isOpen = (car: Car): boolean => !isCovered(car) || String(car.trovellIndicator) === '2'

/**
 * A tap on a car. Those under one price protection go together, and with `allOfThem` all without any. `chosen` holds the
 * cars' codes.
 */
export function carTapped(cars: Car[], chosen: string[], car: Car, allOfThem = false): string[] {
  if (!isOpen(car)) return chosen
  const alone = !isCovered(car) && !allOfThem
  const together = alone ? [car] : cars.filter((one) => (one.trovellApplicationNumber || '') === (car.trovellApplicationNumber || ''))
  const codes = codesOf(together)
  const others = chosen.filter((code) => !codes.includes(code))
  return others.length < chosen.length ? others : [...chosen, ...codes]
}

export function allTapped(cars: Car[], chosen: string[]): string[] {
  const open = cars.filter(isOpen)
  return chosen.length === open.length ? [] : codesOf(open)
}
