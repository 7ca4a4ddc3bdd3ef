// What a seller pays in advance for a summer order: a share of its worth.
import { getConfigByKey } from '@/api/user'
import { CORN } from '@/components/contract/order-form/quantity'
import { mul } from '@/utils/decimal'
import type { Operand } from '@/utils/decimal'
import { amount } from '@/utils/format'
import { recordOrNull } from '@/utils/replies'
import { parseJson } from '@/utils/parseJson'
import { hasValue } from '@/utils/hasValue'

/** At a fixed price, or at one that follows the futures. */
export type SummerKind = 'fixed' | 'futures'

export interface DepositRates {
  corn?: number
  bean?: number
}

const settings: Record<SummerKind, string> = { fixed: 'depositAmountRate', futures: 'depositAmountRateSummerFutures' }

export async function getDepositRates(kind: SummerKind): Promise<DepositRates> {
  const setting = recordOrNull(await getConfigByKey(settings[kind]))
  return parseJson<DepositRates>(setting?.remark, {})
}

export const rateOf = ({ corn, bean }: DepositRates, grain?: string): number | undefined => (grain === CORN ? corn : bean)

/** Yuan for the screen: what isn't known isn't told as nothing. */
export const yuanOf = (value?: string | number | null) => (hasValue(value) ? amount(value) : '——')

/** Yuan, for tonnes at yuan per tonne; nothing where the price or the share isn't known: the backend asks for its own. */
export const summerDeposit = (quantity: Operand, price: Operand, rate?: number): number | undefined =>
  Number(price) && rate !== undefined ? mul(quantity, price, rate) : undefined
