// The bookings that concern whoever is signed in: as seller, for their sellers, or as a driver.
import { computed } from 'vue'
import {
  getGrainControlDetailList,
  getGrainControlDetailListByMobile,
  getGrainControlInit,
  getGrainControlInitCompany,
} from '@/api/grainControl'
import type { Appointment, AppointmentQuery, ListReply } from '@/api/grainControl'
import type { Reply } from '@/api/common/request'
import { getCompanyInfo } from '@/api/order'
import { usePagedList } from '@/composables/usePagedList'
import { onPullDownRefresh } from '@/navigation'
import { onResetAccount } from '@/store/resetAccount'
import { useUserStore } from '@/store/user.store'
import { recordToShow } from '@/utils/replies'
import { showFailure } from '@/utils/showFailure'
import { toTrimmedText } from '@/utils/toTrimmedText'
import { bookingsIn, rowsOf, told, toldRecord } from './replies'
import { farmersOf } from './seasons'

/** On their way to the depot, in any of the three states before its gate. */
export const NOT_ENTERED = '100'

export const passes = (status: unknown, wanted: string): boolean =>
  !wanted || (wanted === NOT_ENTERED ? ['1', '2', '3'] : [wanted]).includes(toTrimmedText(status))

async function askSellers(isEnterprise: boolean) {
  const init = await (isEnterprise ? getGrainControlInitCompany() : getGrainControlInit())
  const { plantingInfo } = toldRecord(init, '初始化数据加载失败')
  return [plantingInfo?.consultantIdCardNum, ...farmersOf({ plantingInfo }).map(({ partnersLicenseNum }) => partnersLicenseNum)]
}
const askCompany = async () => [recordToShow(await getCompanyInfo())?.companyDTO?.socialCreditCode]

interface Known {
  token: string
  idNumbers: string[]
  /** Why some of them may be missing. */
  trouble?: unknown
}

async function askIdNumbers({ token, hasCrop }: { token: string; hasCrop: boolean }): Promise<Known> {
  const answers = await Promise.allSettled([askSellers(hasCrop), ...(hasCrop ? [askCompany()] : [])])
  const numbers = answers.flatMap((answer) => (answer.status === 'fulfilled' ? answer.value : [])).map(toTrimmedText)
  const trouble = answers.find((answer) => answer.status === 'rejected')?.reason
  return { token, idNumbers: [...new Set(numbers)].filter(Boolean), trouble }
}

/** Kept for all lists: only who begins a new booking may have other sellers by then. */
let known: Known | undefined
export const forgetIdNumbers = () => void (known = undefined)
onResetAccount(forgetIdNumbers)

/** A driver may have nothing but the phone to which the link came: then it alone finds the bookings. */
export function useBookingList(status: string, fromLink: boolean) {
  const user = useUserStore()
  const ownPhone = computed(() => toTrimmedText(user.authorizedInfo.phone))
  // A seller may have been registered elsewhere.
  onPullDownRefresh(forgetIdNumbers)

  async function idNumbers(): Promise<Known> {
    if (known?.token !== user.token || known.trouble) known = await askIdNumbers(user)
    return known
  }

  async function ask({ page, status }: AppointmentQuery, idCard: string[]): Promise<Reply<ListReply<Appointment>>> {
    const mobile = ownPhone.value
    if (!fromLink || idCard.length || !mobile) return getGrainControlDetailList({ page, status, idCard, mobile })
    const reply = await getGrainControlDetailListByMobile(mobile)
    const rows = rowsOf(reply.data).filter((booking) => passes(booking.status, status))
    return { ...reply, data: rows.slice((page.pageNo - 1) * page.pageSize, page.pageNo * page.pageSize) }
  }

  const list = usePagedList({
    queryFunc: async (query: AppointmentQuery) => {
      const { idNumbers: idCard, trouble } = await idNumbers()
      const reply = await ask(query, idCard)
      told(reply, '预约记录加载失败')
      if (trouble && !(fromLink && ownPhone.value)) {
        // What is known finds some of them. That there are none can't be said.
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
