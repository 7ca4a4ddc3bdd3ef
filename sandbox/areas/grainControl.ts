// Appointments (预约回粮): delivery quotas and booked trucks.
import type { AppointmentQuery, SellerQuotas } from '@/api/grainControl'
import { getAccount, DRIVER_PREFIX, isExistingCustomer } from '../account'
import { ok, okPage, sendSms, requireSignIn, getUser } from '../core'
import type { Caller, RouteTable, ApiRequest } from '../core'
import { listDeliverableContracts, calculateGreenLimit, toSeasonQuota } from '../trade/quotas'
import { changeBooking, bookTrucks, findTrips } from '../trade/appointments'
import type { Trip } from '../trade/appointments'
import { getSellerKind } from '../trade/seedDeliveries'
import type { Booking } from '../trade/records'
import { getSalesData } from '../trade/salesData'

/** Returns the registrations and contracts for the booking form. Without `idCard`, it includes all sellers for whom the user books. */
function createBookingFormData(request: ApiRequest, idCard?: string, companyId = ''): SellerQuotas {
  const salesData = getSalesData(request)
  const isConsultant = getSellerKind(salesData) === 'intermediary'
  // An empty idCard lets each registration through. companyId is compared only together with an
  // idCard, and without a companyId all registrations of that person stay in, whatever their
  // company.
  const registrations = salesData.deliveries.registrations.filter(
    (registration) => !idCard || (registration.idNumber === idCard && (!companyId || registration.companyId === companyId)),
  )
  const reply: SellerQuotas = {
    plantingInfo: {
      isConsultant: isConsultant ? 1 : 0,
      consultantName: isConsultant ? salesData.sellerName : '',
      consultantIdCardNum: isConsultant ? salesData.idNumber : '',
      farmerInfoList: registrations.map((registration) => toSeasonQuota(salesData, registration)),
    },
    summerOrders: [],
    autumnOrders: [],
    farmerOders: [],
    cooperationProtocols: [],
    loanProtocols: [],
  }
  // Each contract goes into the list of the reply that is named by its kind, so the lists above
  // must exist as empty arrays before this loop runs. The registrations can cover several sellers,
  // but the contracts are looked up for one person: the given idCard or, without one, the user's
  // own number.
  for (const [kind, contract] of listDeliverableContracts(salesData, idCard ?? salesData.idNumber)) reply[kind]!.push(contract)
  return reply
}

/** Lists the trips that the user can see. For a driver, it first creates the farmer's sales data, in case the farmer never signed in. */
function listVisibleTrips(caller: Caller): Trip[] {
  const { phone } = caller.user
  // The driver's number turns into the farmer's when 199 replaces the driver prefix; the remaining
  // digits stay the same. The call matters for its side effect, so its result is dropped, and it
  // has to run before findTrips searches.
  if (phone.startsWith(DRIVER_PREFIX)) getSalesData({ user: getUser(phone.replace(DRIVER_PREFIX, '199')), session: undefined })
  // Session type 2, which gets the enterprise menu on the home page, searches without a phone
  // number.
  return findTrips(getSalesData(caller), caller.session?.type === 2 ? '' : phone)
}

/** Creates a filter for the bookings whose driver or seller has this phone number. */
function createPhoneFilter(caller: Caller, mobile = ''): (booking: Booking) => boolean {
  const { idNumber, phone } = getSalesData(caller)
  // The user's own phone counts only for bookings under the user's own idNumber. For other
  // bookings that entry is false, which can't equal a text. The check of mobile comes first
  // because an empty search number would otherwise match a booking with an empty phone field.
  return (booking) => !!mobile && [booking.mobile, booking.grainSaleBookDo.custPhone, booking.idCard === idNumber && phone].includes(mobile)
}

/**
 * No wanted status lets everything through. '100' stands for a group, the statuses with a number
 * below 4, so '3' passes and '4' does not. Other values must match exactly, as text.
 */
const matchesStatus = (status: string, wantedStatus = '') =>
  !wantedStatus || (wantedStatus === '100' ? Number(status) < 4 : status === wantedStatus)

export default requireSignIn({
  'POST order-center/api/grain/control/init': (request) => ok(createBookingFormData(request)),
  'POST order-center/api/grain/control/initCompany': (request) => {
    const { sellerName, idNumber, phone } = getSalesData(request)
    // The idNumber fills both the licence number and the credit code, on top of the same form data
    // that init returns.
    return ok({
      ...createBookingFormData(request),
      customerName: sellerName,
      partnersLicenseNum: idNumber,
      socialCreditCode: idNumber,
      mobile: phone,
    })
  },
  'POST order-center/api/grain/control/initInfo': (request) =>
    ok(createBookingFormData(request, request.body.idCard, request.body.companyId)),
  'POST order-center/api/grain/control/getLimitMount': (request) =>
    ok({ data: calculateGreenLimit(getSalesData(request), request.body.idCard, request.body.companyId) }),

  'POST order-center/api/grain/control/detail/list': (request: ApiRequest<AppointmentQuery>) => {
    const { page, status, idCard = [], mobile } = request.body
    const bookings = listVisibleTrips(request).map(({ booking }) => booking)
    const isOwn = createPhoneFilter(request, mobile)
    // A booking needs to match just one of the two criteria, the idCard list or the phone number.
    // If the request has neither, the result is empty.
    const ownBookings = bookings.filter((booking) => idCard.includes(booking.idCard ?? '') || isOwn(booking))
    // The status filter runs before okPage, so paging works on the bookings that match and not on
    // the full list.
    return okPage(
      ownBookings.filter((booking) => matchesStatus(booking.status, status)),
      { page },
    )
  },
  'GET order-center/api/grain/control/detail/listByMobile': (request) =>
    ok(
      listVisibleTrips(request)
        .map(({ booking }) => booking)
        .filter(createPhoneFilter(request, request.query.mobile)),
    ),
  'POST order-center/api/grain/control/detail/update': (request) => changeBooking(listVisibleTrips(request), request.body),
  'POST order-center/api/grain/control/save': (request) => bookTrucks(getSalesData(request), request.user, request.body),
  'POST order-center/api/grain/control/sendMessageSk': ({ body }) => {
    // Sends one message per list entry, so a number that is listed twice gets two.
    for (const mobile of body.mobiles) sendSms(mobile, `${body.farmerName}为您预约了送粮，请登录Tillmora填报车牌号。`)
    return ok()
  },

  'POST user-center/admin/web/customer/query/crm': ({ body }) => {
    const user = getUser(body.phone)
    const { isRegistered, identityCard } = getAccount(user)
    const isCustomer = isRegistered || isExistingCustomer(user) || body.phone.startsWith(DRIVER_PREFIX)
    // The reply has one record or none, and total must agree with it.
    return ok({ records: isCustomer ? [{ username: identityCard.name }] : [], total: isCustomer ? 1 : 0 })
  },
}) satisfies RouteTable
