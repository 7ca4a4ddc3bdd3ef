import type { GreenChannelQuota } from '@/api/basics'

const NO_GREEN_CHANNEL = '0003'
const QUOTA_USED_UP = '0002'

/**
 * Whether grain of this weight can use the green channel (绿通) at a depot; undefined if the backend's `tips` contain no rule.
 * A missing quota means unlimited.
 */
export function canUseGreenChannel(tips: GreenChannelQuota, hasPermission: boolean, weightInJin: number): boolean | undefined {
  if (tips.code === NO_GREEN_CHANNEL || !hasPermission) return false
  if (tips.ruleQuotaContrast === false) return true
  if (tips.code === QUOTA_USED_UP) return false
  return tips.greenQuotaRatio ? weightInJin <= (tips.greenInCompleted ?? Infinity) : undefined
}
