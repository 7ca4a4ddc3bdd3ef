// Appointments (预约回粮): delivery quotas and booked trucks.
import type { AppointmentQuery, GrainControlInit } from '@/api/grainControl'
import { accountOf, DRIVER_PREFIX, isExistingCustomer } from '../account'
import { ok, okPage, sendSms, requireSignIn, getUser } from '../core'
import type { Caller, RouteTable, ApiRequest } from '../core'
import { deliverableContracts, calculateGreenLimit, plantingEntry } from '../trade/quotas'
import { changeBooking, bookTrucks, findTrips } from '../trade/appointments'
import type { Trip } from '../trade/appointments'
import { getSellerKind } from '../trade/seedDeliveries'
import type { Booking } from '../trade/records'
import { getSalesData } from '../trade/salesData'

/** The registrations and contracts for the booking form: of all sellers for whom the user books, or of the one with `idCard`. */
function createInit(request: ApiRequest, idCard?: string, companyId = ''): GrainControlInit {
  const salesData = getSalesData(request)
  const isConsultant = getSellerKind(salesData) === 'intermediary'
  const plantings = salesData.deliveries.plantings.filter(
    (planting) => !idCard || (planting.idNumber === idCard && (!companyId || planting.companyId === companyId)),
  )
  const reply: GrainControlInit = {
    plantingInfo: {
      isConsultant: isConsultant ? 1 : 0,
      consultantName: isConsultant ? salesData.seller : '',
      consultantIdCardNum: isConsultant ? salesData.idNumber : '',
      farmerInfoList: plantings.map((planting) => plantingEntry(salesData, planting)),
    },
    summerOrders: [],
    autumnOrders: [],
    farmerOders: [],
    cooperationProtocols: [],
    loanProtocols: [],
  }
  for (const [kind, contract] of deliverableContracts(salesData, idCard ?? salesData.idNumber)) reply[kind]!.push(contract)
  return reply
}

/** The trips that the user can see. For a driver, first create the farmer's sales data, in case the farmer hasn't signed in yet. */
function visibleTrips(caller: Caller): Trip[] {
  const { phone } = caller.user
  if (phone.startsWith(DRIVER_PREFIX)) getSalesData({ user: getUser(phone.replace(DRIVER_PREFIX, '199')), session: undefined })
  return findTrips(getSalesData(caller), caller.session?.type === 2 ? '' : phone)
}

/** Matches bookings whose driver or seller has this phone number. The caller's own bookings also match the phone number of their account. */
function belongsToPhone(caller: Caller, mobile = ''): (booking: Booking) => boolean {
  const { idNumber, phone } = getSalesData(caller)
  return (booking) => !!mobile && [booking.mobile, booking.grainSaleBookDo.custPhone, booking.idCard === idNumber && phone].includes(mobile)
}

const matchesStatus = (status: string, wantedStatus = '') =>
  !wantedStatus || (wantedStatus === '100' ? Number(status) < 4 : status === wantedStatus)

export default requireSignIn({
  'POST order-center/api/grain/control/init': (request) => ok(createInit(request)),
  'POST order-center/api/grain/control/initCompany': (request) => {
    const { seller, idNumber, phone } = getSalesData(request)
    return ok({ ...createInit(request), customerName: seller, partnersLicenseNum: idNumber, socialCreditCode: idNumber, mobile: phone })
  },
  'POST order-center/api/grain/control/initInfo': (request) => ok(createInit(request, request.body.idCard, request.body.companyId)),
  'POST order-center/api/grain/control/getLimitMount': (request) =>
    ok({ data: calculateGreenLimit(getSalesData(request), request.body.idCard, request.body.companyId) }),

  'POST order-center/api/grain/control/detail/list': (request: ApiRequest<AppointmentQuery>) => {
    const { page, status, idCard = [], mobile } = request.body
    const bookings = visibleTrips(request).map(({ booking }) => booking)
    const isOwn = belongsToPhone(request, mobile)
    const ownBookings = bookings.filter((booking) => idCard.includes(booking.idCard ?? '') || isOwn(booking))
    return okPage(
      ownBookings.filter((booking) => matchesStatus(booking.status, status)),
      { page },
    )
  },
  'GET order-center/api/grain/control/detail/listByMobile': (request) =>
    ok(
      visibleTrips(request)
        .map(({ booking }) => booking)
        .filter(belongsToPhone(request, request.query.mobile)),
    ),
  'POST order-center/api/grain/control/detail/update': (request) => changeBooking(visibleTrips(request), request.body),
  'POST order-center/api/grain/control/save': (request) => bookTrucks(getSalesData(request), request.user, request.body),
  'POST order-center/api/grain/control/sendMessageSk': ({ body }) => {
    for (const mobile of body.mobiles) sendSms(mobile, `${body.farmerName}为您预约了送粮，请登录Tillmora填报车牌号。`)
    return ok()
  },

  'POST user-center/admin/web/customer/query/crm': ({ body }) => {
    const { isRegistered, identityCard } = accountOf(getUser(body.phone))
    const isKnown = isRegistered || isExistingCustomer(body.phone) || body.phone.startsWith(DRIVER_PREFIX)
    return ok({ records: isKnown ? [{ username: identityCard.name }] : [], total: isKnown ? 1 : 0 })
  },
}) satisfies RouteTable
