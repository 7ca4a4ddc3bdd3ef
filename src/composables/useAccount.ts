import { computed } from 'vue'
import { getCompanyInfo } from '@/api/order'
import { useUserStore } from '@/store/user.store'
import { requireFound, recordToShow } from '@/utils/replies'

/** The person or enterprise that buys, sells and signs. */
export interface ContractParty {
  name: string
  /** The identity-card number, or an enterprise's social credit code. */
  idNumber: string
  phone: string
  /** Empty for a person. */
  companyId: string
}

/** Tells whether the user acts as a person or for an enterprise, and fetches the name, id number and phone number for contracts. */
export function useAccount() {
  const user = useUserStore()
  const isEnterprise = computed(() => user.hasCrop)

  async function fetchIdentity(): Promise<ContractParty> {
    if (!isEnterprise.value) {
      const { realName = '', idCardNum = '', mobile = '' } = await user.awaitUserInfo()
      return { name: realName, idNumber: idCardNum, phone: mobile, companyId: '' }
    }
    const { companyDTO: company, companyContactsInfoDTO: contact } = requireFound(
      recordToShow(await getCompanyInfo()),
      '没有找到企业信息，请稍后再试',
    )
    // Without a company record, use the name and code in the user's record.
    const { companyName, socialCreditCode } = company ?? (await user.awaitUserInfo())
    return {
      name: companyName ?? '',
      idNumber: socialCreditCode ?? '',
      phone: contact?.phone ?? '',
      companyId: contact?.companyId ?? company?.id ?? '',
    }
  }

  return { isEnterprise, fetchIdentity }
}
