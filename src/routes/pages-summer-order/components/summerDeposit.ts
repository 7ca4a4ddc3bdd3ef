// What a seller pays in advance for a summer order: a share of its worth.
import { getConfigByKey } from '@/api/user'
import { CORN } from '@/components/contract/order-form/quantity'
import { mul } from '@/utils/decimal'
import type { Operand } from '@/utils/decimal'
import { recordOf } from '@/utils/isOk'
import { readJson } from '@/utils/readJson'

/** At a fixed price, or at one that follows the futures. */
export type SummerKind = 'fixed' | 'futures'

export interface DepositRates {
  corn?: number
  bean?: number
}

const settings: Record<SummerKind, string> = { fixed: 'depositAmountRate', futures: 'depositAmountRateSummerFutures' }

export async function getDepositRates(kind: SummerKind): Promise<DepositRates> {
  const setting = recordOf(await getConfigByKey(settings[kind]))
  return readJson<DepositRates>(setting?.remark, {})
}

export const rateOf = ({ corn = 0, bean = 0 }: DepositRates, grain?: string): number => (grain === CORN ? corn : bean)

/** Yuan, for tonnes at yuan per tonne. */
export const summerDeposit = (quantity: Operand, price: Operand, rate: number): number => mul(quantity, price, rate)
