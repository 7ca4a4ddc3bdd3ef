// For the two pages that list the user's identities: finds the state of an enterprise, opens its application, and deletes it.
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

/** States of a company's application, keyed by the backend's `auditStatus`. */
const reviewStates: Record<number, IdentityState> = { 1: 'inReview', 2: 'inForce', 3: 'refused' }

/** Returns undefined if no step of the application has been saved yet. */
export function getIdentityState({ status, auditStatus = -1, step }: AccountIdentity): IdentityState | undefined {
  if (status === 0) return 'stopped'
  if (status !== 1) return undefined
  return auditStatus === 0 && step !== 0 ? 'incomplete' : reviewStates[auditStatus]
}

export const canDelete = (identity: AccountIdentity) => !['stopped', 'inForce'].includes(getIdentityState(identity) ?? '')

export function useIdentities(fetchIdentities: () => Promise<Reply<AccountIdentity[] | null>>) {
  const user = useUserStore()
  const { result: identities, error, load } = useLoad(async () => listToShow(await fetchIdentities()))

  /** Reloads the list, or opens the sign-in page if the session has expired. */
  async function reload(): Promise<void> {
    if (user.token || user.authorizedToken) await load()
    else await redirectTo('/platforms/app-plus/login')
  }

  const removeById = useCommitment({
    key: 'removeEnterprise',
    action: '删除',
    resultPageTitle: '切换账号',
    subjectId: (customerId) => customerId,
    send: (customerId: string) => deleteCompany(customerId),
    findResult: async (customerId) => !okList(await fetchIdentities()).some((identity) => sameId(identity.customerId, customerId)),
    onSuccess: () => toast('删除成功'),
    refresh: reload,
  })

  async function remove({ customerId, companyName }: AccountIdentity): Promise<void> {
    const confirmed = await confirm({
      content: `确认要删除【${companyName}】 的相关数据吗？`,
      confirmText: '删除',
    })
    if (confirmed) await removeById(customerId)
  }

  return { identities, error, reload, remove }
}

export const startApplication = () => navigateTo('/pages-my/enterprise/addEnterprise/index')

/** Opens an application that was refused or not submitted yet. Returns false if there is nothing to edit. */
export function continueApplication({ customerId, status, auditStatus, step, companyApplyInfoId }: AccountIdentity): boolean {
  const isRefused = status === 1 && auditStatus === 3
  if (!isRefused && auditStatus !== 0) return false
  const query = isRefused ? { step: 1, companyStatus: 3 } : { step, companyApplyInfoId }
  navigateTo('/pages-my/enterprise/addEnterprise/index', { customerId, ...query })
  return true
}
