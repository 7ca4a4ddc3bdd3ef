// Who asks the warehouse platform: the enterprise where one is signed in, and never the person behind it.
import type { GrainCustomer, GrainOwner } from '@/api/dopra'
import { useUserStore } from '@/store/user.store'

export async function asOwner(): Promise<GrainOwner> {
  const user = useUserStore()
  const { socialCreditCode = '', companyName = '', idCardNum = '', realName = '', mobile = '' } = await user.awaitUserInfo()
  return user.hasCrop
    ? { licenseNum: socialCreditCode, name: companyName, phone: mobile }
    : { licenseNum: idCardNum, name: realName, phone: mobile }
}

export async function asCustomer(): Promise<GrainCustomer> {
  const { licenseNum: customerId, name: customerName, phone: customerPhone } = await asOwner()
  return { customerId, customerName, customerPhone }
}
