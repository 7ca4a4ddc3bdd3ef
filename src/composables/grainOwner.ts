// Who asks the warehouse platform for what is in store.
import { getQualityConfirmations } from '@/api/dopra'
import type { GrainCustomer, GrainOwner } from '@/api/dopra'
import { useUserStore } from '@/store/user.store'
import { isOk, listIfAny } from '@/utils/isOk'

/** Grain and its letters belong to the enterprise where one is signed in. */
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

/** How many findings about stored grain wait for its owner's word; nothing while nobody tells. */
export async function countFindings(): Promise<number | undefined> {
  const customer = await asCustomer()
  if (!customer.customerId) return undefined
  const reply = await getQualityConfirmations({ ...customer, warehouseReceipt: '' })
  return isOk(reply) ? listIfAny(reply).filter(({ status }) => Number(status) === 5).length : undefined
}
