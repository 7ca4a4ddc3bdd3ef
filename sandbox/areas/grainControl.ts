// Appointments (预约回粮): delivery quotas and booked trucks.
import type { AppointmentQuery, GrainControlInit } from '@/api/grainControl'
import { accountOf, DRIVER_PREFIX, isExistingCustomer } from '../account'
import { ok, paged, sendSms, requireSignIn, getWorld } from '../core'
import type { RouteTable, Call } from '../core'
import { deliverableContracts, greenLimit, plantingEntry } from '../trade/returns'
import { changeBooking, bookTrucks, findTrips } from '../trade/appointments'
import type { Trip } from '../trade/appointments'
import { sellerKind } from '../trade/seedReturns'
import type { Booking } from '../trade/records'
import { tradeOf } from '../trade/trade'

/** The registrations and contracts for the booking form: of all sellers for whom the user books, or of the one with `idCard`. */
function createInit(call: Call, idCard?: string, companyId = ''): GrainControlInit {
  const trade = tradeOf(call)
  const isConsultant = sellerKind(trade) === 'intermediary'
  const plantings = trade.returns.plantings.filter(
    (planting) => !idCard || (planting.idNumber === idCard && (!companyId || planting.companyId === companyId)),
  )
  const reply: GrainControlInit = {
    plantingInfo: {
      isConsultant: isConsultant ? 1 : 0,
      consultantName: isConsultant ? trade.seller : '',
      consultantIdCardNum: isConsultant ? trade.idNumber : '',
      farmerInfoList: plantings.map((planting) => plantingEntry(trade, planting)),
    },
    summerOrders: [],
    autumnOrders: [],
    farmerOders: [],
    cooperationProtocols: [],
    loanProtocols: [],
  }
  for (const [kind, contract] of deliverableContracts(trade, idCard ?? trade.idNumber)) reply[kind]!.push(contract)
  return reply
}

/** The trips that the user can see. For a driver, first create the farmer's trade, in case the farmer hasn't signed in yet. */
function visibleTrips(call: Pick<Call, 'world' | 'session'>): Trip[] {
  const { phone } = call.world
  if (phone.startsWith(DRIVER_PREFIX)) tradeOf({ world: getWorld(phone.replace(DRIVER_PREFIX, '199')), session: undefined })
  return findTrips(tradeOf(call), call.session?.type === 2 ? '' : phone)
}

/** Matches bookings whose driver or seller has this phone number. An enterprise's own number can differ from the user's. */
function belongsToPhone(call: Pick<Call, 'world' | 'session'>, mobile = ''): (booking: Booking) => boolean {
  const { idNumber, phone } = tradeOf(call)
  return (booking) => !!mobile && [booking.mobile, booking.grainSaleBookDo.custPhone, booking.idCard === idNumber && phone].includes(mobile)
}

const matchesStatus = (status: string, wantedStatus = '') =>
  !wantedStatus || (wantedStatus === '100' ? Number(status) < 4 : status === wantedStatus)

export default requireSignIn({
  'POST order-center/api/grain/control/init': (call) => ok(createInit(call)),
  'POST order-center/api/grain/control/initCompany': (call) => {
    const { seller, idNumber, phone } = tradeOf(call)
    return ok({ ...createInit(call), customerName: seller, partnersLicenseNum: idNumber, socialCreditCode: idNumber, mobile: phone })
  },
  'POST order-center/api/grain/control/initInfo': (call) => ok(createInit(call, call.body.idCard, call.body.companyId)),
  'POST order-center/api/grain/control/getLimitMount': (call) =>
    ok({ data: greenLimit(tradeOf(call), call.body.idCard, call.body.companyId) }),

  'POST order-center/api/grain/control/detail/list': (call: Call<AppointmentQuery>) => {
    const { page, status, idCard = [], mobile } = call.body
    const bookings = visibleTrips(call).map(({ booking }) => booking)
    const isOwn = belongsToPhone(call, mobile)
    const ownBookings = bookings.filter((booking) => idCard.includes(booking.idCard ?? '') || isOwn(booking))
    return paged(
      ownBookings.filter((booking) => matchesStatus(booking.status, status)),
      { page },
    )
  },
  'GET order-center/api/grain/control/detail/listByMobile': (call) =>
    ok(
      visibleTrips(call)
        .map(({ booking }) => booking)
        .filter(belongsToPhone(call, call.query.mobile)),
    ),
  'POST order-center/api/grain/control/detail/update': (call) => changeBooking(visibleTrips(call), call.body),
  'POST order-center/api/grain/control/save': (call) => bookTrucks(tradeOf(call), call.world, call.body),
  'POST order-center/api/grain/control/sendMessageSk': ({ body }) => {
    for (const mobile of body.mobiles) sendSms(mobile, `${body.farmerName}为您预约了送粮，请登录Tillmora填报车牌号。`)
    return ok()
  },

  'POST user-center/admin/web/customer/query/crm': ({ body }) => {
    const { registered, identityCard } = accountOf(getWorld(body.phone))
    const isKnown = registered || isExistingCustomer(body.phone) || body.phone.startsWith(DRIVER_PREFIX)
    return ok({ records: isKnown ? [{ username: identityCard.name }] : [], total: isKnown ? 1 : 0 })
  },
}) satisfies RouteTable
