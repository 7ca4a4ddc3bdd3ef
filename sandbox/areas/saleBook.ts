// Sale bookings (预约售粮): depots, quotas, green channel, and the bookings.
import { isExistingCustomer } from '../account'
import { emptyList, emptyRecord, ok, refuse, requireSignIn } from '../core'
import { companies, sortDepotsByDistance } from '../data/depots'
import { findGrain, grainSpecs } from '../data/prices'
import type { RouteTable, ApiRequest } from '../core'
import type { GreenChannelQuota } from '@/api/basics'
import type { GreenChannelMessage, SaleDepot } from '@/api/saleBook'
import type { BookingDetail } from '@/api/reservation'
import { add, sub } from '@/utils/decimal'
import {
  listOpenOrders,
  listOpenOrdersAt,
  bookSale,
  bookReservation,
  closeSaleBooking,
  convertTonnesToJin,
  listSaleBookings,
  calculateBookableQuantity,
  getSaleBookings,
} from '../sales/bookings'
import { findContract } from '../trade/find'
import { parseGrain } from '../trade/market'
import { getSalesData } from '../trade/salesData'
import { findMaskedCardNumber } from '../bankCards'

/**
 * Built once from `grainSpecs`, whose keys are the grain names, so a grain added there shows up in
 * this list too.
 */
const varieties = Object.entries(grainSpecs).map(([grainCategoryName, { categoryId }]) => ({
  grainCategoryId: categoryId,
  grainCategoryName,
}))

/**
 * Keyed by a contract's `kind`. The names label the depots for which the seller has open orders.
 */
const orderNames: Record<number, string> = { 1: '夏季订单', 4: '秋季订单' }

/** Lists the depots that accept the grain. Without `grainTypeCode`, it separates those for which the seller has open orders. */
function listSaleDepots(
  request: ApiRequest,
): SaleDepot[] | { basisVqWarehouseGrainDTOList: SaleDepot[]; vqWarehouseGrainDTOList: SaleDepot[] } {
  const { body } = request
  const salesData = getSalesData(request)
  // If the request belongs to an order, that order alone decides the depot below.
  const order = findContract(salesData, body.orderNo)
  const grain = findGrain(body.grainCategoryCode)
  // Three cases: an order leaves only its own depot, whatever grain was asked for; without an
  // order or a known grain all depots stay; otherwise those that take the grain stay. Filtering
  // keeps the order that `sortDepotsByDistance` set.
  const acceptingDepots: SaleDepot[] = sortDepotsByDistance(body).filter(({ name, grains }) =>
    order ? name === order.depot : !grain || grains.includes(grain),
  )
  const listOpenOrdersOfDepot = (name: string) => listOpenOrdersAt(salesData, name, grain)
  // With a grain type the reply is one flat list. A depot gets the green channel only if the
  // request names an order and the seller has open orders at that depot, so a booking without an
  // order never shows it.
  if (body.grainTypeCode)
    return acceptingDepots.map((depot) => ({ ...depot, greenChannel: !!body.orderNo && listOpenOrdersOfDepot(depot.name).length > 0 }))
  // The same test fills both lists below, once as it is and once negated, so each depot lands in
  // exactly one of them.
  const hasOpenOrders = ({ name }: SaleDepot) => listOpenOrdersOfDepot(name).length > 0
  return {
    basisVqWarehouseGrainDTOList: acceptingDepots.filter(hasOpenOrders).map((depot) => {
      const orders = listOpenOrdersOfDepot(depot.name)
      // The set removes repeated names. Two summer orders and one autumn order are shown as
      // "夏季订单、秋季订单".
      const names = [...new Set(orders.map(({ contract }) => orderNames[contract.kind]))]
      return {
        ...depot,
        basisTypeName: names.join('、'),
        basisMessage: `待回粮${add(0, ...orders.map(({ undeliveredTonnes }) => undeliveredTonnes))}吨`,
      }
    }),
    vqWarehouseGrainDTOList: acceptingDepots.filter((depot) => !hasOpenOrders(depot)),
  }
}

/** Describes how much grain can use the depot's green channel. If the request has a weight, it adds the confirmation dialog's text. */
function describeGreenChannel(request: ApiRequest): GreenChannelMessage {
  // The cast is only for convenience: `grainWeight` can be missing, and the end of this function
  // depends on that.
  const { grainCategoryDesc, warehouseName, grainWeight } = request.body as Record<string, string>
  const orders = listOpenOrdersAt(getSalesData(request), warehouseName, parseGrain(grainCategoryDesc))
  // Without open orders there is nothing to promise, so the tip stays empty.
  if (!orders.length) return { tip: '', greenChannelQuantity: 0, checkInMsg: '' }
  // Two sums over the same orders: what is still to be delivered, and the part of it that has no
  // booking yet. The tips are worded from the difference between them.
  const undeliveredTonnes = add(0, ...orders.map((openOrder) => openOrder.undeliveredTonnes))
  const bookableTonnes = add(0, ...orders.map((openOrder) => openOrder.bookableTonnes))
  // Grain is still due, but bookings already cover all of it. The user gets a tip that says so,
  // with a quantity of 0.
  if (!bookableTonnes)
    return {
      tip: `您在${warehouseName}待回粮的${undeliveredTonnes}吨已全部预约，再送的粮不走绿通`,
      greenChannelQuantity: 0,
      checkInMsg: '',
    }
  // This is markup for the dialog. Without a weight the text would contain "NaN", so it may be
  // used only behind the check of `grainWeight` below.
  const confirmationText = `<p>您本次预约<b>${Number(grainWeight)}吨</b>${grainCategoryDesc}，送到${warehouseName}可走绿色通道。</p><p>请在预约当天到达，并带好身份证。过期未到，绿通资格自动取消。</p>`
  // With 50 tonnes undelivered and 30 bookable, the tip says that 50 are due and 20 of them are
  // booked. If both are equal, the part about bookings is left out.
  return {
    tip: `您在${warehouseName}待回粮${undeliveredTonnes}吨${bookableTonnes < undeliveredTonnes ? `，其中${sub(undeliveredTonnes, bookableTonnes)}吨已预约` : ''}，本次送粮可享绿通`,
    greenChannelQuantity: bookableTonnes,
    checkInMsg: grainWeight ? confirmationText : '',
  }
}

/** Lists the orders for which the seller can book deliveries, with their depot and company. */
const listOrdersWithDepot = (request: ApiRequest) =>
  listOpenOrders(getSalesData(request)).map(({ contract, undeliveredTonnes }) => {
    // Both `!` rely on a rule of the sample data: the depot name of an open order must exist in
    // `companies`. An order for any other depot would make the next line throw.
    const company = companies.find(({ depots }) => depots.some(({ name }) => name === contract.depot))!
    const depot = company.depots.find(({ name }) => name === contract.depot)!
    return { contract, undeliveredTonnes, company, depot }
  })

/** Lists the seller's loan agreements. The payment for grain that is delivered under them repays a loan. */
const listLoanAgreements = (request: ApiRequest) =>
  getSalesData(request).deliveries.agreements.filter(({ kind }) => kind === 'loanProtocols')

/**
 * Searches open orders only, so a contract that takes no more deliveries counts as not found.
 */
const findRequestedOrder = (request: ApiRequest) =>
  listOrdersWithDepot(request).find(({ contract }) => contract.number === request.body.orderNo)

function getDeliveryQuota(request: ApiRequest) {
  const { grainType, orderNo, grainCategoryName } = request.body as Record<string, string | undefined>
  // Both quantities are in tonnes, while the reply is in jin. With a total of 50 and a surplus of
  // 30 tonnes, the limit is 100000 jin, of which 40000 count as completed and 60000 remain.
  const { total, surplus } = calculateBookableQuantity(getSalesData(request), parseGrain(grainCategoryName), grainType, orderNo)
  // Count booked grain as delivered, so that the delivered and the remaining quantity add up to the limit.
  return {
    grainReturnedLimit: convertTonnesToJin(total),
    grainReturnedCompleted: convertTonnesToJin(sub(total, surplus)),
    grainRemaining: convertTonnesToJin(surplus),
  }
}

/**
 * Serves both addresses of this check. The optional `:kind` is not read, so it makes no difference
 * to the answer.
 */
const canUseGreenChannel = (request: ApiRequest) => {
  // Called without a position, because the distance doesn't matter when looking up one id. The id
  // from the address is text and has to become a number first.
  const depot = sortDepotsByDistance().find(({ id }) => id === Number(request.params.warehouseId))
  // The real backend sends "true" or "false" as text.
  return ok(String(!!depot && listOpenOrdersAt(getSalesData(request), depot.name).length > 0))
}

/** Returns how much of a grain the depot still accepts through its green channel, in jin (0.5 kg). */
function getGreenQuota(request: ApiRequest): GreenChannelQuota {
  const { grainCategoryId, warehouseId } = request.body
  const depot = sortDepotsByDistance().find(({ id }) => id === Number(warehouseId))
  // An unknown depot is treated like one without open orders: the list is empty and the sum is 0.
  const bookableTonnes = add(
    0,
    ...(depot ? listOpenOrdersAt(getSalesData(request), depot.name, findGrain(grainCategoryId)) : []).map(
      (openOrder) => openOrder.bookableTonnes,
    ),
  )
  // If nothing can be booked, the reply is a code in place of a quantity. Otherwise 1.5 bookable
  // tonnes, for example, become 3000 jin.
  return bookableTonnes ? { greenQuotaRatio: true, greenInCompleted: convertTonnesToJin(bookableTonnes) } : { code: '0003' }
}

/** Returns a booking's details. Some fields have other names than in the request that creates a booking. */
function getBookingDetail(request: ApiRequest): BookingDetail | null {
  const salesData = getSalesData(request)
  // Searches only the bookings in this request's sales data. An unknown id gives `null`, which the
  // route returns as a normal reply without data.
  const booking = getSaleBookings(salesData).find(({ id }) => id === request.query.id)
  if (!booking) return null
  // The renamed fields are taken out here so that `rest` doesn't repeat them under their old
  // names. `helpCategory` defaults to an empty list, because it is turned into JSON text below and
  // would otherwise be `undefined`.
  const { graintype, booknum, mobile, cardId, helpCategory = [], ...rest } = booking
  // `cardId` is left out of `rest` as well, so the reply shows the card by its masked number only.
  const bankCardNo = findMaskedCardNumber(request, cardId)
  // Less grain may fit into the green channel now than when the user booked it, so check again.
  const undeliveredTotal = add(
    0,
    ...listOpenOrdersAt(salesData, booking.warehouseName, booking.grainCategoryDesc).map(({ undeliveredTonnes }) => undeliveredTonnes),
  )
  // `String` accepts the flag both as a boolean and as the text "true". A green channel booking of
  // 20 tonnes gets 1 if only 15 are still undelivered, and 0 if 20 or more are.
  const codeColorFlag = String(booking.greenChannel) === 'true' && undeliveredTotal < booking.grainWeight ? 1 : 0
  return {
    ...rest,
    grainType: graintype,
    bookNum: booknum,
    phone: mobile,
    bankCardNo,
    codeColorFlag,
    helpCategory: JSON.stringify(helpCategory),
  }
}

/**
 * Functions that return plain data are wrapped in `ok` here. `canUseGreenChannel` and the
 * functions that create or close bookings are entered directly and build their replies themselves.
 */
export default requireSignIn({
  'GET product-center/api/warehouse/canUserGreenChannel/:userId/:warehouseId': canUseGreenChannel,
  'GET product-center/api/warehouse/canUserGreenChannel/:userId/:warehouseId/:kind': canUseGreenChannel,
  'POST order-center/api/grain/saleBook/greenQuotaRatio': (request) => ok(getGreenQuota(request)),
  'POST order-center/admin/grain/saleWarehouse/getWarehouse': (request) => ok(listSaleDepots(request)),
  'POST order-center/api/grain/saleBook/getGrainVarietyName': ok(varieties),
  'POST order-center/api/grain/saleBook/getGreenChannelMsg': (request) => ok(describeGreenChannel(request)),
  // Sample areas in mu: subsidised corn, but no subsidised soy.
  'POST order-center/api/grain/saleBook/getApprovedCropSubsidyArea': (request) =>
    ok({ cornSubsidyArea: isExistingCustomer(request.user) ? 96 : 0, soyaSubsidyArea: 0 }),
  'POST order-center/api/grain/saleBook/getReturnedLimit': (request) => ok(getDeliveryQuota(request)),

  'POST order-center/api/order/queryOrderInfo': (request) =>
    ok(
      listOrdersWithDepot(request).map(({ contract, company, depot }) => ({
        orderNo: contract.number,
        settlementMethodCode: 1,
        warehouseId: String(depot.id),
        platformId: '',
        companyId: company.id,
        totalGroundYield: contract.quantity,
        grainReturn: contract.quantity,
      })),
    ),
  'POST order-center/api/orderGrain/getOrderInfo': (request) => {
    const requestedOrder = findRequestedOrder(request)
    // An order that isn't open gets an empty record and no refusal.
    if (!requestedOrder) return emptyRecord
    const { contract, undeliveredTonnes, company, depot } = requestedOrder
    // The delivered quantity is derived: a contract over 100 tonnes with 40 undelivered has 60
    // returned. The seed variety comes from a small table that needs an entry for each grain a
    // contract can have.
    return ok({
      warehouseId: String(depot.id),
      warehouseName: depot.name,
      companyId: company.id,
      grainReturn: sub(contract.quantity, undeliveredTonnes),
      performanceYield: contract.quantity,
      grainCategoryId: String(grainSpecs[contract.grain].categoryId),
      grainCategoryName: contract.grain,
      orderPlantingList: [{ cropCategoryName: { 玉米: '先玉335', 黄大豆: '黑农84', 水稻: '绥粳18' }[contract.grain] }],
    })
  },
  'POST order-center/api/orderGrain/getOrderGrainList': emptyList,
  'POST order-center/api/orderSite/selectCloseTypeFlag': emptyRecord,
  'POST order-center/api/grainBank/cooperationProtocol/queryCooperationProtocol': (request) =>
    ok(
      listLoanAgreements(request).map(({ number, companyId }) => ({
        protocolCode: number,
        warehouseId: '',
        platformId: companyId,
        companyId,
      })),
    ),
  'POST order-center/api/grainBank/cooperationProtocol/getProtocolByCode': (request) => {
    const agreement = listLoanAgreements(request).find(({ number }) => number === request.body.protocolCode)
    // The grain and its variety are the same for every agreement. Only `platformId` depends on the
    // one that was found.
    return agreement ? ok({ grainVariety: '玉米', grainThird: '先玉335', platformId: agreement.companyId }) : refuse('没有找到该协议')
  },
  'POST order-center/api/grainBank/cooperationProtocol/getProtocolCodes': emptyList,

  'POST order-center/api/grain/saleBook/insert': bookReservation,
  'POST order-center/api/grain/saleBook/savePreGrainSaleBook': bookSale,
  'POST order-center/api/grain/saleBook/queryPreGrainSaleBook': emptyRecord,
  'POST order-center/api/grain/saleBook/grainList': (request) => {
    // Pages count from 1, so page 2 with 10 per page takes the bookings at index 10 to 19. A page
    // past the end is empty, and a request without `page` gets the first ten.
    const { pageNo = 1, pageSize = 10 } = request.body.page ?? {}
    return ok({ books: listSaleBookings(request).slice((pageNo - 1) * pageSize, pageNo * pageSize) })
  },
  'GET order-center/api/grain/saleBook/getDetail': (request) => ok(getBookingDetail(request)),
  'GET order-center/api/grain/saleBook/close/:id': closeSaleBooking,
  'GET bff-farmer/weChat/pickUpQrCode': emptyRecord,
  'POST bff-farmer/weChat/mini/getunionidopenid': emptyRecord,
}) satisfies RouteTable
