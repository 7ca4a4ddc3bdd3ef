// Creates and closes the bookings of grain sales, for all booking forms.
import type { Reply } from '@/api/common/request'
import { getGrainList } from '@/api/saleBook'
import type { SaleBooking } from '@/api/saleBook'
import { delDetail } from '@/api/reservation'
import { useCommitment } from '@/composables/useCommitment'
import { toast } from '@/utils/feedback'
import { okRecord } from '@/utils/replies'
import { sameAmount } from '@/utils/sameAmount'
import { sameId } from '@/utils/sameId'

// Values of a booking's `completeFlag`.
const OPEN = 1
const CLOSED = 3

async function fetchNewestBookings(completeFlag: number): Promise<SaleBooking[]> {
  const page = { pageNo: 1, pageSize: 100 }
  return okRecord(await getGrainList({ completeFlag, rangeType: 0, roleType: 1, page }))?.books ?? []
}

/** The fields by which a booking is found in the list if the response to its submission was lost. */
interface BookingInput {
  grainCategoryDesc: string
  grainWeight: number | string
  warehouseName: string
}

/** The options of `useCommitment` that depend on the form. */
interface BookSaleOptions<Form extends BookingInput> {
  send: (form: Form) => Promise<Reply<{ id: string }>>
  resultPageTitle: string
  /** Returns the id of the order for which the delivery is booked. */
  subjectId: (form: Form) => unknown
  getInputToCompare?: (form: Form) => unknown
  spinnerText: string
  onSuccess: (booking: { id: string }, form: Form) => unknown
}

/**
 * Submits a booking. If the response is lost, the booking is looked for in the list. The seller may book the same grain for several
 * trucks, so only a booking that didn't exist before the request counts.
 */
export const useBookSale = <Form extends BookingInput>({ onSuccess, ...options }: BookSaleOptions<Form>) =>
  useCommitment({
    key: 'bookSale',
    ...options,
    action: '预约',
    // A successful response may contain no booking, so its id is unknown.
    onSuccess: (booking: { id: string } | null, form) => onSuccess(booking ?? { id: '' }, form),
    fetchExisting: async () => (await fetchNewestBookings(OPEN)).map(({ id }) => id),
    findResult: async ({ grainCategoryDesc, grainWeight, warehouseName }: Form, existingIds: string[]) =>
      (await fetchNewestBookings(OPEN)).find(
        (booking) =>
          !existingIds.some((id) => sameId(id, booking.id)) &&
          booking.grainCategoryDesc === grainCategoryDesc &&
          sameAmount(booking.grainWeight, grainWeight) &&
          booking.warehouseName === warehouseName,
      ),
  })

export const useCloseSale = (refresh: () => unknown) =>
  useCommitment({
    key: 'closeSale',
    action: '关闭预约',
    resultPageTitle: '已关闭',
    subjectId: (id) => id,
    send: (id: string) => delDetail(id),
    findResult: async (id: string) => (await fetchNewestBookings(CLOSED)).some((booking) => sameId(booking.id, id)),
    onSuccess: () => toast('预约已关闭', undefined, 'success'),
    refresh,
  })
