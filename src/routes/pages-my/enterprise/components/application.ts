import { ref } from 'vue'
import type { AccountIdentity, CompanyApplication } from '@/api/user'
import { isOk } from '@/utils/isOk'
import { toast, underLoading } from '@/utils/feedback'
import type { Reply } from '@/api/common/request'

/** What the three steps of an application share. */
export interface Application extends CompanyApplication {
  /** It was sent back and is being mended. */
  rejected: boolean
  reasons: NonNullable<AccountIdentity['companyAuditStatusListDTOList']>
}

/** A step shows why it was sent back, until it has been saved again. */
export function useStep({ rejected, reasons }: Application, auditType: number) {
  const reason = ref((rejected && reasons.find((one) => one.auditType === auditType)?.auditReason) || '')

  /** True when the step is saved; a refusal has been told. */
  async function save(send: () => Promise<Reply>, duration = 1500): Promise<boolean> {
    const reply = await underLoading(send)
    if (isOk(reply)) reason.value = ''
    else toast(reply.message, duration)
    return isOk(reply)
  }

  return { reason, save }
}
