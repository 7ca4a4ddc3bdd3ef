import type { GreenChannelTips } from '@/api/basics'

const NO_GREEN_CHANNEL = '0003'
const QUOTA_USED_UP = '0002'

/**
 * Whether a weight can use the green channel (绿通) at a depot; undefined if the backend's `tips` contain no rule. `allowed`: the
 * seller may use the green channel there. A missing quota means unlimited.
 */
export function canUseGreenChannel(tips: GreenChannelTips, allowed: boolean, jin: number): boolean | undefined {
  if (tips.code === NO_GREEN_CHANNEL || !allowed) return false
  if (tips.ruleQuotaContrast === false) return true
  if (tips.code === QUOTA_USED_UP) return false
  return tips.greenQuotaRatio ? jin <= (tips.greenInCompleted ?? Infinity) : undefined
}
