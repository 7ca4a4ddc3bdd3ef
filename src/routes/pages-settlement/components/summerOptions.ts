// What of a summer futures contract can be priced: the tonnes under each price protection, and those under none.
import type { getSummerFuturesPricingList } from '@/api/optionQuote'
import { add } from '@/utils/decimal'
import type { Operand } from '@/utils/decimal'
import { sameId } from '@/utils/sameId'
import { isPositiveNumber } from './pricingRules'

type Offered = NonNullable<Awaited<ReturnType<typeof getSummerFuturesPricingList>>['data']>[number]

export interface PricingOption extends Omit<Offered, 'quantity'> {
  key: string
  /** Tonnes; text where the seller typed them. */
  quantity?: Operand
}

export const isTrovell = ({ type }: { type: string }): boolean => String(type) === '1'
export const isTyped = ({ type }: { type: string }): boolean => String(type) === '3'

export const withKeys = (offered: Offered[]): PricingOption[] =>
  offered.map((option, index) => ({ ...option, key: `${option.type}-${option.deliveryNo || index}` }))

interface Wanted {
  operationType?: string
  type?: string
  /** The number of one protection. */
  deliveryNumber?: string
}

/** The options that the page was opened for. */
export function optionsFor(options: PricingOption[], { operationType, type, deliveryNumber }: Wanted): PricingOption[] {
  if (operationType === '2') return options
  if (operationType === '1' && type === '1' && !deliveryNumber) return options.filter((option) => !isTrovell(option))
  return deliveryNumber ? options.filter(({ deliveryNo }) => sameId(deliveryNo, deliveryNumber)) : options
}

/** Tonnes in all; nothing as long as one of the quantities is missing or is none. */
export function pricingQuantity(chosen: PricingOption[]): number | undefined {
  const complete = chosen.length && chosen.every(({ quantity }) => isPositiveNumber(String(quantity ?? '')))
  return complete ? add(...chosen.map(({ quantity }) => quantity)) : undefined
}

export function nameOf(option: PricingOption, options: PricingOption[]): string {
  return isTrovell(option) ? `Trovell-${options.filter(isTrovell).indexOf(option) + 1}` : '不含Trovell点价'
}
