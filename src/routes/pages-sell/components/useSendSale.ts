import { savePreGrainSaleBook } from '@/api/saleBook'
import type { SaleBookingRequest } from '@/api/saleBook'
import { useBookSale } from '@/flows/saleBookings'
import { reLaunch, redirectTo, pageStack } from '@/navigation'
import type { PageQuery } from '@/navigation'
import { assertNotPast } from '@/utils/assertNotPast'
import { isOk } from '@/utils/isOk'
import { SALE_WITHOUT_QUOTA } from './saleKinds'
import type { SaleKind } from './saleKinds'

/** Removes the pages of the booking from the history, so that the result page leads back to the home page. */
const showResult = (query: PageQuery) =>
  pageStack[0].route === '/pages/home/index'
    ? redirectTo('/pages-sell/subscribeSuccess', query, pageStack.length - 1)
    : reLaunch('/pages-sell/subscribeSuccess', query)

/** Sends a booking and opens the result page. `hasGreenChannel` returns whether the depot has the green channel (绿通). */
export const useSendSale = (saleKind: SaleKind, hasGreenChannel: () => boolean = () => false, onBooked?: () => void) =>
  useBookSale({
    resultPageTitle: '全部预约单',
    subjectId: ({ orderNo }) => orderNo,
    spinnerText: '信息提交中',
    send: async (request: SaleBookingRequest) => {
      assertNotPast(request.pickupDate, saleKind === SALE_WITHOUT_QUOTA ? '' : '返回上一步')
      const reply = await savePreGrainSaleBook(request)
      // Call `onBooked` here too, because `onSuccess` isn't called if the seller has left the page.
      if (isOk(reply)) onBooked?.()
      return reply
    },
    onSuccess: ({ id: customerNo }) => {
      onBooked?.()
      return showResult({ type: saleKind, greenChannel: hasGreenChannel(), customerNo })
    },
  })
