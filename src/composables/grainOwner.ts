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

/** Bookings and quality papers are kept under the person who sees to them, also those of an enterprise. */
export async function asCustomer(): Promise<GrainCustomer> {
  const { idCardNum: customerId = '', realName: customerName = '', mobile: customerPhone = '' } = await useUserStore().awaitUserInfo()
  return { customerId, customerName, customerPhone }
}
