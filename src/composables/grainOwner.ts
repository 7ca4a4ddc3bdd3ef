// Who asks the warehouse platform for what is in store.
import { getQualityConfirmations } from '@/api/dopra'
import type { GrainCustomer, GrainOwner } from '@/api/dopra'
import { useUserStore } from '@/store/user.store'

/** Grain and its letters belong to the enterprise where one is signed in. */
export async function getGrainOwner(): Promise<GrainOwner> {
  const user = useUserStore()
  const { socialCreditCode = '', companyName = '', idCardNum = '', realName = '', mobile = '' } = await user.awaitUserInfo()
  return user.hasCrop
    ? { licenseNum: socialCreditCode, name: companyName, phone: mobile }
    : { licenseNum: idCardNum, name: realName, phone: mobile }
}

/** Bookings and quality papers are kept under the person who sees to them, also an enterprise's; without one, under the enterprise. */
export async function getGrainCustomer(): Promise<GrainCustomer> {
  const { idCardNum, realName = '', mobile = '' } = await useUserStore().awaitUserInfo()
  const { licenseNum, name, phone } = idCardNum ? { licenseNum: idCardNum, name: realName, phone: mobile } : await getGrainOwner()
  return { customerId: licenseNum, customerName: name, customerPhone: phone }
}

/** How many findings about stored grain wait for its owner's word; nothing while nobody tells. */
export async function countUnsignedQualityReports(): Promise<number | undefined> {
  const customer = await getGrainCustomer()
  if (!customer.customerId) return undefined
  const { data } = await getQualityConfirmations({ ...customer, warehouseReceipt: '' })
  return data?.filter(({ status }) => Number(status) === 5).length
}
