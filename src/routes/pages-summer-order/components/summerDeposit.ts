// The deposit that a seller pays for a summer order: a share of the order's value.
import { getConfigByKey } from '@/api/user'
import { CORN } from '@/components/contract/order-form/quantity'
import { mul } from '@/utils/decimal'
import type { Numeric } from '@/utils/decimal'
import { amount } from '@/utils/format'
import { recordOrNull } from '@/utils/replies'
import { parseJson } from '@/utils/parseJson'
import { hasValue } from '@/utils/hasValue'

/** An order with a fixed price, or with a price that follows futures. */
export type SummerKind = 'fixed' | 'futures'

export interface DepositRates {
  corn?: number
  bean?: number
}

const rateSettingKeys: Record<SummerKind, string> = { fixed: 'depositAmountRate', futures: 'depositAmountRateSummerFutures' }

export async function getDepositRates(kind: SummerKind): Promise<DepositRates> {
  const setting = recordOrNull(await getConfigByKey(rateSettingKeys[kind]))
  return parseJson<DepositRates>(setting?.remark, {})
}

export const getRate = ({ corn, bean }: DepositRates, grain?: string): number | undefined => (grain === CORN ? corn : bean)

/** Formats yuan for the screen. An unknown value is shown as "——", not as zero. */
export const formatYuanOrDash = (value?: string | number | null) => (hasValue(value) ? amount(value) : '——')

/** The deposit in yuan, only for display. `quantity`: tonnes; `price`: yuan per tonne. Undefined if the price or the rate is unknown. */
export const calculateDeposit = (quantity: Numeric, price: Numeric, rate?: number): number | undefined =>
  Number(price) && rate !== undefined ? mul(quantity, price, rate) : undefined
