// Who asks the warehouse platform. Some lists are an enterprise's where one is signed in, all others the person's.
import type { GrainCustomer, GrainOwner } from '@/api/dopra'
import { useUserStore } from '@/store/user.store'

export async function asPerson(): Promise<GrainOwner> {
  const { idCardNum = '', realName = '', mobile = '' } = await useUserStore().awaitUserInfo()
  return { licenseNum: idCardNum, name: realName, phone: mobile }
}

export async function asOwner(): Promise<GrainOwner> {
  const user = useUserStore()
  const { socialCreditCode = '', companyName = '', mobile = '' } = await user.awaitUserInfo()
  return user.hasCrop ? { licenseNum: socialCreditCode, name: companyName, phone: mobile } : asPerson()
}

export async function asCustomer(): Promise<GrainCustomer> {
  const { licenseNum: customerId, name: customerName, phone: customerPhone } = await asPerson()
  return { customerId, customerName, customerPhone }
}
