// Identifies the user in requests to the warehouse platform.
import { getQualityConfirmations } from '@/api/dopra'
import type { GrainCustomer, GrainOwner } from '@/api/dopra'
import { useUserStore } from '@/store/user.store'

/** Returns the owner of the stored grain for requests: the enterprise if the user acts for one, otherwise the user. */
export async function getGrainOwner(): Promise<GrainOwner> {
  const user = useUserStore()
  const { socialCreditCode = '', companyName = '', idCardNum = '', realName = '', mobile = '' } = await user.awaitUserInfo()
  return user.hasCrop
    ? { licenseNum: socialCreditCode, name: companyName, phone: mobile }
    : { licenseNum: idCardNum, name: realName, phone: mobile }
}

/** Returns the customer for bookings and quality reports: the user or, if the user's id number is missing, the enterprise. */
export async function getGrainCustomer(): Promise<GrainCustomer> {
  const { idCardNum, realName = '', mobile = '' } = await useUserStore().awaitUserInfo()
  const { licenseNum, name, phone } = idCardNum ? { licenseNum: idCardNum, name: realName, phone: mobile } : await getGrainOwner()
  return { customerId: licenseNum, customerName: name, customerPhone: phone }
}

/**
 * Counts the quality reports that the customer still has to sign (status 5): none if the customer hasn't been verified and so has no id.
 * Undefined if the list is missing.
 */
export async function countUnsignedQualityReports(): Promise<number | undefined> {
  const customer = await getGrainCustomer()
  if (!customer.customerId) return 0
  const { data } = await getQualityConfirmations({ ...customer, warehouseReceipt: '' })
  return data?.filter(({ status }) => Number(status) === 5).length
}
