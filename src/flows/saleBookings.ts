// Bookings of grain sales, whichever form they are made with: sent once, and closed once.
import type { Reply } from '@/api/common/request'
import { getGrainList } from '@/api/saleBook'
import type { SaleBooking } from '@/api/saleBook'
import { delDetail } from '@/api/reservation'
import { useCommitment } from '@/composables/useCommitment'
import { toast } from '@/utils/feedback'
import { okRecord } from '@/utils/replies'
import { sameAmount } from '@/utils/sameAmount'
import { sameId } from '@/utils/sameId'

const OPEN = 1
const CLOSED = 3

async function newest(completeFlag: number): Promise<SaleBooking[]> {
  const page = { pageNo: 1, pageSize: 100 }
  return okRecord(await getGrainList({ completeFlag, rangeType: 0, roleType: 1, page }))?.books ?? []
}

/** What tells one booking from another to its seller. */
interface Wish {
  grainCategoryDesc: string
  grainWeight: number | string
  warehouseName: string
}

interface BookSale<Form extends Wish> {
  send: (form: Form) => Promise<Reply<{ id: string }>>
  resultPage: string
  /** The order that it is booked for. */
  subjectId: (form: Form) => unknown
  compareBy?: (form: Form) => unknown
  spinnerText: string
  onSuccess: (booking: { id: string }, form: Form) => unknown
}

/** The same grain may be booked for several trucks, so only one that wasn't there before counts as the lost one. */
export const useBookSale = <Form extends Wish>({ onSuccess, ...options }: BookSale<Form>) =>
  useCommitment({
    key: 'bookSale',
    ...options,
    action: '预约',
    // A booking that is only said to have gone through has no number yet.
    onSuccess: (booking: { id: string } | null, form) => onSuccess(booking ?? { id: '' }, form),
    existing: async () => (await newest(OPEN)).map(({ id }) => id),
    findResult: async ({ grainCategoryDesc, grainWeight, warehouseName }: Form, known: string[]) =>
      (await newest(OPEN)).find(
        (booking) =>
          !known.some((id) => sameId(id, booking.id)) &&
          booking.grainCategoryDesc === grainCategoryDesc &&
          sameAmount(booking.grainWeight, grainWeight) &&
          booking.warehouseName === warehouseName,
      ),
  })

export const useCloseSale = (refresh: () => unknown) =>
  useCommitment({
    key: 'closeSale',
    action: '关闭预约',
    resultPage: '已关闭',
    subjectId: (id) => id,
    send: (id: string) => delDetail(id),
    findResult: async (id: string) => (await newest(CLOSED)).some((booking) => sameId(booking.id, id)),
    onSuccess: () => toast('预约已关闭', undefined, 'success'),
    refresh,
  })
