// The seller's bookings of deliveries to a depot.
import { getGrainSellList } from '@/api/reservation'
import { formatDate } from '@/utils/format'
import { getImgSrc } from '@/utils/grain'
import { createPageStore } from './createPageStore'

/**
 * The two stores below differ only in their id and in the `completeFlag` sent with the query.
 */
const createBookingStore = (id: string, completeFlag: number) =>
  createPageStore({
    id,
    queryFunc: getGrainSellList,
    queryParam: { completeFlag, roleType: 1 },
    dataMap: ({ books }) => books,
    // `getImgSrc` gets the booking as the backend sent it, not the copy with the formatted date.
    mapFunc: (booking) => ({ ...booking, pickupStartDate: formatDate(booking.pickupStartDate), imgSrc: getImgSrc(booking) }),
  })

export const useGrainSellDealStore = createBookingStore('grainSellDealStore', 1)
export const useGrainSellFinishStore = createBookingStore('grainSellFinishStore', 2)
