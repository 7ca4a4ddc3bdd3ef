// The bookings of the signed-in user: as a seller, for the sellers that they manage, and as a driver.
import { computed } from 'vue'
import {
  getGrainControlDetailList,
  getGrainControlDetailListByMobile,
  getGrainControlInit,
  getGrainControlInitCompany,
} from '@/api/grainControl'
import type { Appointment, AppointmentQuery, ListOrPage } from '@/api/grainControl'
import type { Reply } from '@/api/common/request'
import { getCompanyInfo } from '@/api/order'
import { usePagedList } from '@/composables/usePagedList'
import { onPullDownRefresh } from '@/navigation'
import { onResetAccount } from '@/store/resetAccount'
import { useUserStore } from '@/store/user.store'
import { recordToShow } from '@/utils/replies'
import { showFailure } from '@/utils/showFailure'
import { toTrimmedText } from '@/utils/toTrimmedText'
import { readBookings, getRows, readData, readRecord } from './replies'
import { getSeasonQuotas } from './seasons'

/** Filter code for all bookings that haven't entered the depot: the states 1, 2 and 3. */
export const NOT_ENTERED = '100'

export const matchesStatus = (status: unknown, filter: string): boolean =>
  !filter || (filter === NOT_ENTERED ? ['1', '2', '3'] : [filter]).includes(toTrimmedText(status))

async function fetchSellerIds(isEnterprise: boolean) {
  const reply = await (isEnterprise ? getGrainControlInitCompany() : getGrainControlInit())
  const { plantingInfo } = readRecord(reply, '初始化数据加载失败')
  return [plantingInfo?.consultantIdCardNum, ...getSeasonQuotas({ plantingInfo }).map(({ partnersLicenseNum }) => partnersLicenseNum)]
}
const fetchCompanyId = async () => [recordToShow(await getCompanyInfo())?.companyDTO?.socialCreditCode]

interface IdNumbers {
  token: string
  idNumbers: string[]
  /** The error of a failed request; some numbers may be missing then. */
  error?: unknown
}

async function fetchIdNumbers({ token, hasCrop }: { token: string; hasCrop: boolean }): Promise<IdNumbers> {
  const results = await Promise.allSettled([fetchSellerIds(hasCrop), ...(hasCrop ? [fetchCompanyId()] : [])])
  const numbers = results.flatMap((result) => (result.status === 'fulfilled' ? result.value : [])).map(toTrimmedText)
  const error = results.find((result) => result.status === 'rejected')?.reason
  return { token, idNumbers: [...new Set(numbers)].filter(Boolean), error }
}

/** The identity numbers, shared by all lists. The start pages clear them, because the next booking may be for a new seller. */
let cachedIdNumbers: IdNumbers | undefined
export const clearIdNumbers = () => void (cachedIdNumbers = undefined)
onResetAccount(clearIdNumbers)

/** `fromLink`: a driver opened the page from a text message. Drivers without an identity number are found by phone number. */
export function useBookingList(status: string, fromLink: boolean) {
  const user = useUserStore()
  const ownPhone = computed(() => toTrimmedText(user.authorizedInfo.phone))
  // Refetch the identity numbers as well: a depot may have registered the user as a seller in the meantime.
  onPullDownRefresh(clearIdNumbers)

  async function getIdNumbers(): Promise<IdNumbers> {
    if (cachedIdNumbers?.token !== user.token || cachedIdNumbers.error) cachedIdNumbers = await fetchIdNumbers(user)
    return cachedIdNumbers
  }

  async function fetchBookings({ page, status }: AppointmentQuery, idCard: string[]): Promise<Reply<ListOrPage<Appointment>>> {
    const mobile = ownPhone.value
    if (!fromLink || idCard.length || !mobile) return getGrainControlDetailList({ page, status, idCard, mobile })
    const reply = await getGrainControlDetailListByMobile(mobile)
    const rows = getRows(reply.data).filter((booking) => matchesStatus(booking.status, status))
    return { ...reply, data: rows.slice((page.pageNo - 1) * page.pageSize, page.pageNo * page.pageSize) }
  }

  const list = usePagedList({
    queryFunc: async (query: AppointmentQuery) => {
      const { idNumbers: idCard, error: idNumbersError } = await getIdNumbers()
      const reply = await fetchBookings(query, idCard)
      readData(reply, '预约记录加载失败')
      if (idNumbersError && !(fromLink && ownPhone.value)) {
        // Some identity numbers are missing, so the list may lack bookings. If the list is empty, show the error instead.
        if (!getRows(reply.data).length) throw idNumbersError
        showFailure(idNumbersError)
      }
      return reply
    },
    queryParam: { status },
    dataMap: readBookings,
  })
  return { list, ownPhone }
}
