import { computed } from 'vue'
import { getCompanyInfo } from '@/api/order'
import { useUserStore } from '@/store/user.store'
import { UserError } from '@/utils/userError'

/** Who buys, sells and signs. */
export interface ActingIdentity {
  name: string
  /** The identity-card number, or an enterprise's social credit code. */
  idNumber: string
  phone: string
  /** Only an enterprise has one. */
  companyId: string
}

/** Whether a person acts or an enterprise, and under which name. */
export function useAccount() {
  const user = useUserStore()
  const isEnterprise = computed(() => user.hasCrop)

  async function identity(): Promise<ActingIdentity> {
    if (!isEnterprise.value) {
      const { realName = '', idCardNum = '', mobile = '' } = await user.awaitUserInfo()
      return { name: realName, idNumber: idCardNum, phone: mobile, companyId: '' }
    }
    const { data, message } = await getCompanyInfo()
    const { companyDTO: company, companyContactsInfoDTO: contact } = data ?? {}
    if (!company) throw new UserError(message || '没有找到企业信息，请稍后再试')
    return {
      name: company.companyName ?? '',
      idNumber: company.socialCreditCode ?? '',
      phone: contact?.phone ?? '',
      companyId: contact?.companyId ?? company.id,
    }
  }

  return { isEnterprise, identity }
}
