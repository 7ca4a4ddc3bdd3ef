import { computed } from 'vue'
import { getEnterpriseList } from '@/api/user'
import type { AccountIdentity, CompanyApplication } from '@/api/user'
import { isOk } from '@/utils/isOk'
import type { SuccessfulReply } from '@/utils/isOk'
import { toast, withSpinner } from '@/utils/feedback'
import type { Reply } from '@/api/common/request'
import { useUserStore } from '@/store/user.store'

/** What the three steps of an application share. */
export interface Application extends CompanyApplication {
  /** Sent back, and being mended. */
  rejected: boolean
  reasons: NonNullable<AccountIdentity['companyAuditStatusListDTOList']>
}

/** The enterprises of whoever is signed in, with how far each application is. */
export const enterprises = () => getEnterpriseList(useUserStore().authorizedInfo)

/** A step shows why it was sent back, until it has been saved again. */
export function useStep(application: Application, auditType: number) {
  const reason = computed(() => application.reasons.find((one) => one.auditType === auditType)?.auditReason)

  /** The reply when the step is saved; a refusal has been told. */
  async function save<T>(send: () => Promise<Reply<T>>, duration = 1500): Promise<SuccessfulReply<T> | undefined> {
    const reply = await withSpinner(send)
    if (!isOk(reply)) return void toast(reply.message, duration)
    settle()
    return reply
  }

  function settle(): void {
    application.reasons = application.reasons.filter((one) => one.auditType !== auditType)
  }

  return { reason, save, settle }
}
