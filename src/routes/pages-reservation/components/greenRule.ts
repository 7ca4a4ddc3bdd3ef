import type { GreenChannelQuota } from '@/api/basics'

const NO_GREEN_CHANNEL = '0003'
const QUOTA_USED_UP = '0002'

/**
 * Whether grain of this weight can use the green channel (绿通) at a depot; undefined if `quota` contains no rule.
 * A missing quota means unlimited.
 */
export function canUseGreenChannel(quota: GreenChannelQuota, hasPermission: boolean, weightInJin: number): boolean | undefined {
  if (quota.code === NO_GREEN_CHANNEL || !hasPermission) return false
  if (quota.ruleQuotaContrast === false) return true
  if (quota.code === QUOTA_USED_UP) return false
  return quota.greenQuotaRatio ? weightInJin <= (quota.greenInCompleted ?? Infinity) : undefined
}
