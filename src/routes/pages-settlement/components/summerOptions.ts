// What can be priced under a summer futures contract: the tonnes of each price protection, and the tonnes without protection.
import type { getSummerFuturesPricingList } from '@/api/optionQuote'
import { add } from '@/utils/decimal'
import type { Numeric } from '@/utils/decimal'
import { sameId } from '@/utils/sameId'
import { isPositiveNumber } from './pricingRules'

type OfferedQuantity = NonNullable<Awaited<ReturnType<typeof getSummerFuturesPricingList>>['data']>[number]

export interface PricingOption extends Omit<OfferedQuantity, 'quantity'> {
  key: string
  /** Tonnes; a string if the seller typed them. */
  quantity?: Numeric
}

export const isTrovell = ({ type }: { type: string }): boolean => String(type) === '1'
export const hasTypedQuantity = ({ type }: { type: string }): boolean => String(type) === '3'

export const addOptionKeys = (offered: OfferedQuantity[]): PricingOption[] =>
  offered.map((option, index) => ({ ...option, key: `${option.type}-${option.deliveryNo || index}` }))

/** Query values of the pricing page. */
interface PageFilter {
  /** 2: the page offers all quantities. 1: `type` and `deliveryNumber` tell which quantities it offers. */
  operationType?: string
  /** If this is 1 and `deliveryNumber` is missing, the page offers only grain without price protection. */
  type?: string
  /** Number of the price protection for which the page was opened. */
  deliveryNumber?: string
}

/** Selects what the page was opened for: all options, those without price protection, or one price protection. */
export function filterOptions(options: PricingOption[], { operationType, type, deliveryNumber }: PageFilter): PricingOption[] {
  if (operationType === '2') return options
  if (operationType === '1' && type === '1' && !deliveryNumber) return options.filter((option) => !isTrovell(option))
  return deliveryNumber ? options.filter(({ deliveryNo }) => sameId(deliveryNo, deliveryNumber)) : options
}

/** Total tonnes; undefined while a quantity is missing or invalid. */
export function getTotalQuantity(chosen: PricingOption[]): number | undefined {
  const isComplete = chosen.length && chosen.every(({ quantity }) => isPositiveNumber(String(quantity ?? '')))
  return isComplete ? add(...chosen.map(({ quantity }) => quantity)) : undefined
}

export function getOptionName(option: PricingOption, options: PricingOption[]): string {
  return isTrovell(option) ? `Trovell-${options.filter(isTrovell).indexOf(option) + 1}` : '不含Trovell点价'
}
