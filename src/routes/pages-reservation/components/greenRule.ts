import type { GreenChannelTips } from '@/api/basics'

const NO_GREEN_CHANNEL = '0003'
const QUOTA_USED_UP = '0002'

/**
 * Whether this many jin can use the green channel (绿通), by the depot's tips; undefined if they don't decide it. `allowed`: the
 * seller has the right to use it there. An unknown quota is treated as unlimited.
 */
export function canUseGreenChannel(tips: GreenChannelTips, allowed: boolean, jin: number): boolean | undefined {
  if (tips.code === NO_GREEN_CHANNEL || !allowed) return false
  if (tips.ruleQuotaContrast === false) return true
  if (tips.code === QUOTA_USED_UP) return false
  return tips.greenQuotaRatio ? jin <= (tips.greenInCompleted ?? Infinity) : undefined
}
