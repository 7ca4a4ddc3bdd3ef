import { computed } from 'vue'
import { getEnterpriseList } from '@/api/user'
import type { AccountIdentity, CompanyApplication } from '@/api/user'
import { isOk } from '@/utils/isOk'
import type { SuccessfulReply } from '@/utils/isOk'
import { toast, withSpinner } from '@/utils/feedback'
import type { Reply } from '@/api/common/request'
import { useUserStore } from '@/store/user.store'

/** An application for an enterprise account. Its three form steps share this state. */
export interface Application extends CompanyApplication {
  /** True while the user corrects a refused application. */
  isRefused: boolean
  refusalReasons: NonNullable<AccountIdentity['companyAuditStatusListDTOList']>
}

/** Fetches the user's enterprises, each with the state of its application. */
export const fetchEnterprises = () => getEnterpriseList(useUserStore().authorizedInfo)

/** Saves a step of the application. `refusalReason` says why staff refused the step, until it is saved again. */
export function useStep(application: Application, auditType: number) {
  const refusalReason = computed(() => application.refusalReasons.find((entry) => entry.auditType === auditType)?.auditReason)

  /** Returns the reply if the step was saved. Otherwise shows the refusal and returns undefined. */
  async function save<T>(send: () => Promise<Reply<T>>, toastDuration = 1500): Promise<SuccessfulReply<T> | undefined> {
    const reply = await withSpinner(send)
    if (!isOk(reply)) return void toast(reply.message, toastDuration)
    clearRefusalReason()
    return reply
  }

  function clearRefusalReason(): void {
    application.refusalReasons = application.refusalReasons.filter((entry) => entry.auditType !== auditType)
  }

  return { refusalReason, save, clearRefusalReason }
}
