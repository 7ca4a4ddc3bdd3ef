// Who asks the warehouse platform. What lies in store is the enterprise's where one is signed in; bookings are always a person's.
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

export async function asCustomer(who = asPerson()): Promise<GrainCustomer> {
  const { licenseNum: customerId, name: customerName, phone: customerPhone } = await who
  return { customerId, customerName, customerPhone }
}
