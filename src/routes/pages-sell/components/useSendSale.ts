import { savePreGrainSaleBook } from '@/api/saleBook'
import type { SaleBookingRequest } from '@/api/saleBook'
import { useBookSale } from '@/flows/saleBookings'
import { reLaunch, redirectTo, stack } from '@/navigation'
import type { PageQuery } from '@/navigation'
import { assertNotPast } from '@/utils/assertNotPast'
import { isOk } from '@/utils/isOk'
import type { Flow } from './bookingFlows'

/** The pages of the booking have done their work: the way back from its result leads to the home tab. */
const showResult = (query: PageQuery) =>
  stack[0].route === '/pages/home/index'
    ? redirectTo('/pages-sell/subscribeSuccess', query, stack.length - 1)
    : reLaunch('/pages-sell/subscribeSuccess', query)

/** Sends a booking and shows how it ended. `isGreen` tells whether its depot has the green channel. */
export const useSendSale = (type: Flow, isGreen: () => boolean = () => false, booked?: () => void) =>
  useBookSale({
    resultPage: '全部预约单',
    subjectId: ({ orderNo }) => orderNo,
    spinnerText: '信息提交中',
    send: async (request: SaleBookingRequest) => {
      assertNotPast(request.pickupDate, type === 3 ? '' : '返回上一步')
      const reply = await savePreGrainSaleBook(request)
      // Also where the seller has left meanwhile.
      if (isOk(reply)) booked?.()
      return reply
    },
    onSuccess: ({ id: customerNo }) => {
      booked?.()
      return showResult({ type, greenChannel: isGreen(), customerNo })
    },
  })
