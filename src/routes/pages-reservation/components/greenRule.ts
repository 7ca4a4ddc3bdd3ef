import type { GreenChannelTips } from '@/api/basics'

const NONE = '0003'
const USED_UP = '0002'

/**
 * What a depot's tips say about the green channel for so many jin: yes, no, or nothing new. `allowed` tells whether the
 * seller may use it there at all. Where nobody tells how much it still takes, nothing is too much.
 */
export function greenByTips(tips: GreenChannelTips, allowed: boolean, jin: number): boolean | undefined {
  if (tips.code === NONE || !allowed) return false
  if (tips.ruleQuotaContrast === false) return true
  if (tips.code === USED_UP) return false
  return tips.greenQuotaRatio ? jin <= (tips.greenInCompleted ?? Infinity) : undefined
}
