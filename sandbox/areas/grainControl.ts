// Grain-return control: how much a seller may still bring, and the trucks that are booked for it.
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

/** Of everybody whom the account books for, or of one of them. */
function init(call: Call, idCard?: string, companyId = ''): GrainControlInit {
  const trade = tradeOf(call)
  const isConsultant = sellerKind(trade) === 'intermediary'
  const plantings = trade.returns.plantings.filter(
    (one) => !idCard || (one.idNumber === idCard && (!companyId || one.companyId === companyId)),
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

/** A driver sees the trucks of the farmer for whom they drive, who may not have signed in yet; acting for an enterprise only its own. */
function trips(call: Pick<Call, 'world' | 'session'>): Trip[] {
  const { phone } = call.world
  if (phone.startsWith(DRIVER_PREFIX)) tradeOf({ world: getWorld(phone.replace(DRIVER_PREFIX, '199')), session: undefined })
  return findTrips(tradeOf(call), call.session?.type === 2 ? '' : phone)
}

/** Whoever drives, or whose grain it is; of an enterprise the office has another phone than whoever books. */
function ofPhone(call: Pick<Call, 'world' | 'session'>, mobile = ''): (booking: Booking) => boolean {
  const { idNumber, phone } = tradeOf(call)
  return (booking) => !!mobile && [booking.mobile, booking.grainSaleBookDo.custPhone, booking.idCard === idNumber && phone].includes(mobile)
}

const fits = (status: string, wanted = '') => !wanted || (wanted === '100' ? Number(status) < 4 : status === wanted)

export default requireSignIn({
  'POST order-center/api/grain/control/init': (call) => ok(init(call)),
  'POST order-center/api/grain/control/initCompany': (call) => {
    const { seller, idNumber, phone } = tradeOf(call)
    return ok({ ...init(call), customerName: seller, partnersLicenseNum: idNumber, socialCreditCode: idNumber, mobile: phone })
  },
  'POST order-center/api/grain/control/initInfo': (call) => ok(init(call, call.body.idCard, call.body.companyId)),
  'POST order-center/api/grain/control/getLimitMount': (call) =>
    ok({ data: greenLimit(tradeOf(call), call.body.idCard, call.body.companyId) }),

  'POST order-center/api/grain/control/detail/list': (call: Call<AppointmentQuery>) => {
    const { page, status, idCard = [], mobile } = call.body
    const bookings = trips(call).map(({ booking }) => booking)
    const isOwn = ofPhone(call, mobile)
    const own = bookings.filter((booking) => idCard.includes(booking.idCard ?? '') || isOwn(booking))
    return paged(
      own.filter((booking) => fits(booking.status, status)),
      { page },
    )
  },
  'GET order-center/api/grain/control/detail/listByMobile': (call) =>
    ok(
      trips(call)
        .map(({ booking }) => booking)
        .filter(ofPhone(call, call.query.mobile)),
    ),
  'POST order-center/api/grain/control/detail/update': (call) => changeBooking(trips(call), call.body),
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
