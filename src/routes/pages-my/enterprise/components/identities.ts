// What the two lists of identities have in common: how far an enterprise is, its application, its deletion.
import { deleteCompany } from '@/api/user'
import type { AccountIdentity } from '@/api/user'
import { navigateTo } from '@/navigation'
import { confirm, toast, underLoading } from '@/utils/feedback'
import { isOk } from '@/utils/isOk'

export type IdentityState = 'stopped' | 'inReview' | 'inForce' | 'refused' | 'incomplete'

const reviewed: Record<number, IdentityState> = { 1: 'inReview', 2: 'inForce', 3: 'refused' }

/** Nothing for an application that has only just begun. */
export function stateOf({ status, auditStatus = -1, step }: AccountIdentity): IdentityState | undefined {
  if (status === 0) return 'stopped'
  if (status !== 1) return undefined
  return auditStatus === 0 && step !== 0 ? 'incomplete' : reviewed[auditStatus]
}

export const canDelete = (identity: AccountIdentity) => !['stopped', 'inForce'].includes(stateOf(identity) ?? '')

/** Asks first; true when the list has to be loaded again. */
export async function deleteIdentity({ customerId, companyName }: AccountIdentity): Promise<boolean> {
  const agreed = await confirm({
    content: `确认要删除【${companyName}】 的相关数据吗？`,
    confirmText: '删除',
    confirmColor: 'var(--brand)',
  })
  if (!agreed) return false
  const reply = await underLoading(() => deleteCompany(customerId))
  toast(isOk(reply) ? '删除成功' : reply.message)
  return true
}

export const applyAnew = () => navigateTo('/pages-my/enterprise/addEnterprise/index')

/** Opens an application that was refused or never sent; false when there is nothing to do on it. */
export function continueApplication({ customerId, status, auditStatus, step, companyApplyInfoId }: AccountIdentity): boolean {
  const refused = status === 1 && auditStatus === 3
  if (!refused && auditStatus !== 0) return false
  const place = refused ? { step: 1, companyStatus: 3 } : { step, companyApplyInfoId }
  navigateTo('/pages-my/enterprise/addEnterprise/index', { customerId, ...place })
  return true
}
