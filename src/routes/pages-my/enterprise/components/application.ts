import { computed } from 'vue'
import { getEnterpriseList } from '@/api/user'
import type { AccountIdentity, CompanyApplication } from '@/api/user'
import { isOk } from '@/utils/isOk'
import type { SuccessfulReply } from '@/utils/isOk'
import { toast, withSpinner } from '@/utils/feedback'
import type { Reply } from '@/api/common/request'
import { useUserStore } from '@/store/user.store'

/** The state that the three steps of an application share. */
export interface Application extends CompanyApplication {
  /** The application was refused and is being corrected. */
  rejected: boolean
  reasons: NonNullable<AccountIdentity['companyAuditStatusListDTOList']>
}

/** The user's enterprises with the state of their applications. */
export const fetchEnterprises = () => getEnterpriseList(useUserStore().authorizedInfo)

/** Shows why a step was refused until the step is saved again. */
export function useStep(application: Application, auditType: number) {
  const reason = computed(() => application.reasons.find((entry) => entry.auditType === auditType)?.auditReason)

  /** Returns the reply if the step was saved. A refusal is shown to the user and returns undefined. */
  async function save<T>(send: () => Promise<Reply<T>>, duration = 1500): Promise<SuccessfulReply<T> | undefined> {
    const reply = await withSpinner(send)
    if (!isOk(reply)) return void toast(reply.message, duration)
    clearReason()
    return reply
  }

  function clearReason(): void {
    application.reasons = application.reasons.filter((entry) => entry.auditType !== auditType)
  }

  return { reason, save, clearReason }
}
