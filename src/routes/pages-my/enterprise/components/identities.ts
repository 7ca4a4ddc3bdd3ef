// What the two lists of identities have in common: how far an enterprise is, its application, its deletion.
import type { Reply } from '@/api/common/request'
import { deleteCompany } from '@/api/user'
import type { AccountIdentity } from '@/api/user'
import { useCommitment } from '@/composables/useCommitment'
import { useLoad } from '@/composables/useLoad'
import { navigateTo, redirectTo } from '@/navigation'
import { useUserStore } from '@/store/user.store'
import { confirm, toast } from '@/utils/feedback'
import { listToShow, okList } from '@/utils/replies'
import { sameId } from '@/utils/sameId'

export type IdentityState = 'stopped' | 'inReview' | 'inForce' | 'refused' | 'incomplete'

const reviewed: Record<number, IdentityState> = { 1: 'inReview', 2: 'inForce', 3: 'refused' }

/** Nothing for an application that has only just begun. */
export function stateOf({ status, auditStatus = -1, step }: AccountIdentity): IdentityState | undefined {
  if (status === 0) return 'stopped'
  if (status !== 1) return undefined
  return auditStatus === 0 && step !== 0 ? 'incomplete' : reviewed[auditStatus]
}

export const canDelete = (identity: AccountIdentity) => !['stopped', 'inForce'].includes(stateOf(identity) ?? '')

export function useIdentities(ask: () => Promise<Reply<AccountIdentity[] | null>>) {
  const user = useUserStore()
  const { result: identities, error, load } = useLoad(async () => listToShow(await ask()))

  /** The session may have run out on the way here. */
  async function open(): Promise<void> {
    if (user.token || user.authorizedToken) await load()
    else await redirectTo('/platforms/app-plus/login')
  }

  const removeById = useCommitment({
    key: 'removeEnterprise',
    action: '删除',
    resultPage: '切换账号',
    subjectId: (customerId) => customerId,
    send: (customerId: string) => deleteCompany(customerId),
    findResult: async (customerId) => !okList(await ask()).some((one) => sameId(one.customerId, customerId)),
    onSuccess: () => toast('删除成功'),
    refresh: open,
  })

  async function remove({ customerId, companyName }: AccountIdentity): Promise<void> {
    const agreed = await confirm({
      content: `确认要删除【${companyName}】 的相关数据吗？`,
      confirmText: '删除',
    })
    if (agreed) await removeById(customerId)
  }

  return { identities, error, open, remove }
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
