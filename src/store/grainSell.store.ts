// The seller's bookings of deliveries to a depot.
import { getGrainSellList } from '@/api/reservation'
import { formatDate } from '@/utils/format'
import { getImgSrc } from '@/utils/grain'
import { createPageStore } from './createPageStore'

const bookings = (id: string, completeFlag: number) =>
  createPageStore({
    id,
    queryFunc: getGrainSellList,
    queryParam: { completeFlag, roleType: 1 },
    dataMap: ({ books }) => books,
    mapFunc: (booking) => ({ ...booking, pickupStartDate: formatDate(booking.pickupStartDate), imgSrc: getImgSrc(booking) }),
  })

export const useGrainSellDealStore = bookings('grainSellDealStore', 1)
export const useGrainSellFinishStore = bookings('grainSellFinishStore', 2)
