// How much grain an order may be signed for, in tonnes.
import { div, mul } from '@/utils/decimal'
import type { Operand } from '@/utils/decimal'

export const CORN = '玉米'
export const BEAN = '黄大豆'

const MOST = 10_000
const STEP = 10

export const minimumTonnes = (grain?: string): number => (grain === CORN ? 200 : 100)

interface Wish {
  grain?: string
  /** As typed. */
  quantity: string
  /** What the chosen depot, or futures contract, still takes; nothing while none is chosen. */
  room?: number
}

/** Why a summer order can't be signed for so much; empty when it can, and as long as no quantity is typed. */
export function quantityWarning({ grain = '', quantity, room = MOST }: Wish, leastWord = '最少'): string {
  const tonnes = Number(quantity)
  if (!(tonnes > 0)) return ''
  const least = minimumTonnes(grain)
  const most = Math.min(room, MOST)
  if (tonnes % STEP) return `${grain}签约数量需为10的整数倍，且不能小于${least}吨`
  if (most < least) return '当前签约库点已达签约上限，请联系相关服务人员'
  if (tonnes > most || tonnes < least) return `${grain}最多可签约${most}吨，${leastWord}签约数量为${least}吨`
  return ''
}

/**
 * The wet corn that dries to a quantity, with four decimals; 0 where there is none to show. `dryShare` is a setting, and nothing
 * until somebody tells it.
 */
export function wetTonnes(quantity: string, dryShare: Operand): string | number {
  if (!(Number(quantity) > 0) || dryShare === undefined) return 0
  const tenThousandths = Math.round(mul(div(quantity, Number(dryShare) || 1), 10_000))
  return div(tenThousandths, 10_000).toFixed(4)
}
