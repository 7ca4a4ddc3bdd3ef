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
  /** The name of the list on the screen. */
  place: string
  /** The order that it is booked for. */
  about: (form: Form) => unknown
  chosen?: (form: Form) => unknown
  waiting: string
  /** The title over a refusal, which stays until it is read. */
  notice?: string
  next: (booking: { id: string }, form: Form) => unknown
}

/** The same grain may be booked for several trucks, so only one that wasn't there before counts as the lost one. */
export const useBookSale = <Form extends Wish>({ next, ...options }: BookSale<Form>) =>
  useCommitment({
    key: 'bookSale',
    ...options,
    deed: '预约',
    // A booking that is only said to have gone through has no number yet.
    next: (booking: { id: string } | null, form) => next(booking ?? { id: '' }, form),
    known: async () => (await newest(OPEN)).map(({ id }) => id),
    find: async ({ grainCategoryDesc, grainWeight, warehouseName }: Form, known: string[]) =>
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
    deed: '关闭预约',
    done: '预约已关闭',
    place: '已关闭',
    about: (id) => id,
    send: (id: string) => delDetail(id),
    find: async (id: string) => (await newest(CLOSED)).some((booking) => sameId(booking.id, id)),
    next: () => toast('预约已关闭', undefined, 'success'),
    refresh,
  })
