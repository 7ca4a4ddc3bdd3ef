// The limits for the quantity of an order, in tonnes.
import { div, mul } from '@/utils/decimal'
import type { Numeric } from '@/utils/decimal'

export const CORN = '玉米'
export const BEAN = '黄大豆'

const MAX_TONNES = 10_000
const TONNES_STEP = 10

export const getMinimumTonnes = (grain?: string): number => (grain === CORN ? 200 : 100)

interface OrderQuantity {
  grain?: string
  /** The text that the user typed. */
  quantity: string
  /** Tonnes that the chosen depot or futures contract still accepts; undefined if none is chosen. */
  remainingTonnes?: number
}

/** Returns why a summer order can't have this quantity; an empty text if it can, or if no quantity is typed. */
export function getQuantityWarning({ grain = '', quantity, remainingTonnes = MAX_TONNES }: OrderQuantity, minimumLabel = '最少'): string {
  const tonnes = Number(quantity)
  if (!(tonnes > 0)) return ''
  const minimum = getMinimumTonnes(grain)
  const maximum = Math.min(remainingTonnes, MAX_TONNES)
  if (tonnes % TONNES_STEP) return `${grain}签约数量需为10的整数倍，且不能小于${minimum}吨`
  if (maximum < minimum) return '当前签约库点已达签约上限，请联系相关服务人员'
  if (tonnes > maximum || tonnes < minimum) return `${grain}最多可签约${maximum}吨，${minimumLabel}签约数量为${minimum}吨`
  return ''
}

/**
 * Returns how many tonnes of wet corn become `quantity` tonnes when they dry, with four decimals; 0 if this is unknown. `dryShare` is a
 * setting of the backend, and undefined until it is loaded.
 */
export function toWetTonnes(quantity: string, dryShare: Numeric): string | number {
  if (!(Number(quantity) > 0) || dryShare === undefined) return 0
  const tenThousandths = Math.round(mul(div(quantity, Number(dryShare) || 1), 10_000))
  return div(tenThousandths, 10_000).toFixed(4)
}
