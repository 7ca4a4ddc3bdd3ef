// The bookings that concern whoever is signed in: as seller, for their sellers, or as a driver.
import { computed } from 'vue'
import {
  getGrainControlDetailList,
  getGrainControlDetailListByMobile,
  getGrainControlInit,
  getGrainControlInitCompany,
} from '@/api/grainControl'
import type { Appointment, AppointmentQuery, Rows } from '@/api/grainControl'
import type { Reply } from '@/api/common/request'
import { getCompanyInfo } from '@/api/order'
import { usePagedList } from '@/composables/usePagedList'
import { onPullDownRefresh } from '@/navigation'
import { onResetAccount } from '@/store/resetAccount'
import { useUserStore } from '@/store/user.store'
import { showFailure } from '@/utils/showFailure'
import { bookingsIn, rowsOf, told, toldRecord } from './replies'
import { textOf } from './textOf'

/** On their way to the depot, in any of the three states before its gate. */
export const NOT_ENTERED = '100'

export const passes = (status: unknown, wanted: string): boolean =>
  !wanted || (wanted === NOT_ENTERED ? ['1', '2', '3'] : [wanted]).includes(textOf(status))

async function askIdNumbers(isEnterprise: boolean): Promise<string[]> {
  const [init, company] = await Promise.all([
    isEnterprise ? getGrainControlInitCompany() : getGrainControlInit(),
    isEnterprise ? getCompanyInfo() : undefined,
  ])
  const { consultantIdCardNum, farmerInfoList } = toldRecord(init, '初始化数据加载失败').plantingInfo ?? {}
  const sellers = Array.isArray(farmerInfoList) ? farmerInfoList.map(({ partnersLicenseNum }) => partnersLicenseNum) : []
  const numbers = [consultantIdCardNum, ...sellers, company?.data?.companyDTO?.socialCreditCode].map(textOf)
  return [...new Set(numbers)].filter(Boolean)
}

/** Kept for all lists: only who begins a new booking may have other sellers by then. */
let known: { token: string; idNumbers: string[] } | undefined
export const forgetIdNumbers = () => void (known = undefined)
onResetAccount(forgetIdNumbers)

/** A driver may have nothing but the phone to which the link came: then it alone finds the bookings. */
export function useBookingList(status: string, fromLink: boolean) {
  const user = useUserStore()
  const ownPhone = computed(() => textOf(user.authorizedInfo.phone))
  // A seller may have been registered elsewhere.
  onPullDownRefresh(forgetIdNumbers)

  async function idNumbers(): Promise<string[]> {
    const { token, hasCrop } = user
    if (known?.token !== token) known = { token, idNumbers: await askIdNumbers(hasCrop) }
    return known.idNumbers
  }

  async function ask({ page, status }: AppointmentQuery, idCard: string[]): Promise<Reply<Rows<Appointment>>> {
    const mobile = ownPhone.value
    if (!fromLink || idCard.length || !mobile) return getGrainControlDetailList({ page, status, idCard, mobile })
    const reply = await getGrainControlDetailListByMobile(mobile)
    const rows = rowsOf(reply.data).filter((booking) => passes(booking.status, status))
    return { ...reply, data: rows.slice((page.pageNo - 1) * page.pageSize, page.pageNo * page.pageSize) }
  }

  const list = usePagedList({
    queryFunc: async (query: AppointmentQuery) => {
      let trouble: unknown
      const idCard = await idNumbers().catch((error) => {
        trouble = error
        return []
      })
      const reply = await ask(query, idCard)
      told(reply, '预约记录加载失败')
      if (trouble && !(fromLink && ownPhone.value)) {
        // The phone alone finds some of them. That there are none can't be said.
        if (!rowsOf(reply.data).length) throw trouble
        showFailure(trouble)
      }
      return reply
    },
    queryParam: { status },
    dataMap: bookingsIn,
  })
  return { list, ownPhone }
}
