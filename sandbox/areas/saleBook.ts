// Booking deliveries from home: what may be brought where, the bookings, and what they are booked against.
import { emptyList, emptyRecord, ok, refuse, requireSignIn } from '../core'
import { companies, sortDepotsByDistance } from '../data/depots'
import { findGrain, grainSpecs } from '../data/prices'
import type { RouteTable, Call } from '../core'
import type { GreenChannelTips } from '@/api/basics'
import type { GreenChannelMessage, SaleDepot } from '@/api/saleBook'
import type { BookingDetail } from '@/api/reservation'
import { add, sub } from '@/utils/decimal'
import {
  openOrders,
  openOrdersAt,
  bookSale,
  bookReservation,
  closeSaleBooking,
  tonnesToJin,
  listSaleBookings,
  bookableQuantity,
  saleBookings,
} from '../sales/bookings'
import { findContract } from '../trade/find'
import { parseGrain } from '../trade/market'
import { tradeOf } from '../trade/trade'
import { findCardNumber } from '../bankCards'

const varieties = Object.entries(grainSpecs).map(([grainCategoryName, { categoryId }]) => ({
  grainCategoryId: categoryId,
  grainCategoryName,
}))

const orderNames: Record<number, string> = { 1: '夏季订单', 4: '秋季订单' }

/** By variety alone the depots come in two groups: where the seller's orders still wait for grain, and all others. */
function saleDepots(call: Call): SaleDepot[] | { basisVqWarehouseGrainDTOList: SaleDepot[]; vqWarehouseGrainDTOList: SaleDepot[] } {
  const { body } = call
  const trade = tradeOf(call)
  const order = findContract(trade, body.orderNo)
  const grain = findGrain(body.grainCategoryCode)
  const accepting: SaleDepot[] = sortDepotsByDistance(body).filter(({ name, grains }) =>
    order ? name === order.depot : !grain || grains.includes(grain),
  )
  const waiting = (name: string) => openOrdersAt(trade, name, grain)
  if (body.grainTypeCode) return accepting.map((depot) => ({ ...depot, greenChannel: !!body.orderNo && waiting(depot.name).length > 0 }))
  const isWaiting = ({ name }: SaleDepot) => waiting(name).length > 0
  return {
    basisVqWarehouseGrainDTOList: accepting.filter(isWaiting).map((depot) => {
      const orders = waiting(depot.name)
      const names = [...new Set(orders.map(({ contract }) => orderNames[contract.kind]))]
      return { ...depot, basisTypeName: names.join('、'), basisMessage: `待回粮${add(0, ...orders.map(({ missing }) => missing))}吨` }
    }),
    vqWarehouseGrainDTOList: accepting.filter((depot) => !isWaiting(depot)),
  }
}

/** Asked with a weight, it is for the seller to confirm. */
function greenChannel(call: Call): GreenChannelMessage {
  const { grainCategoryDesc, warehouseName, grainWeight } = call.body as Record<string, string>
  const orders = openOrdersAt(tradeOf(call), warehouseName, parseGrain(grainCategoryDesc))
  if (!orders.length) return { tip: '', greenChannelQuantity: 0, checkInMsg: '' }
  const missing = add(0, ...orders.map((one) => one.missing))
  const free = add(0, ...orders.map((one) => one.free))
  if (!free) return { tip: `您在${warehouseName}待回粮的${missing}吨已全部预约，再送的粮不走绿通`, greenChannelQuantity: 0, checkInMsg: '' }
  const confirms = `<p>您本次预约<b>${Number(grainWeight)}吨</b>${grainCategoryDesc}，送到${warehouseName}可走绿色通道。</p><p>请在预约当天到达，并带好身份证。过期未到，绿通资格自动取消。</p>`
  return {
    tip: `您在${warehouseName}待回粮${missing}吨${free < missing ? `，其中${sub(missing, free)}吨已预约` : ''}，本次送粮可享绿通`,
    greenChannelQuantity: free,
    checkInMsg: grainWeight ? confirms : '',
  }
}

/** Orders under which grain can be booked. */
const ordersOf = (call: Call) =>
  openOrders(tradeOf(call)).map(({ contract, missing, free }) => {
    const company = companies.find(({ depots }) => depots.some(({ name }) => name === contract.depot))!
    const depot = company.depots.find(({ name }) => name === contract.depot)!
    return { contract, missing, free, company, depot }
  })

/** Grain that pays back a loan. */
const loansOf = (call: Call) => tradeOf(call).returns.protocols.filter(({ kind }) => kind === 'loanProtocols')

const order = (call: Call) => ordersOf(call).find(({ contract }) => contract.number === call.body.orderNo)

function returnedLimit(call: Call) {
  const { grainType, orderNo, grainCategoryName } = call.body as Record<string, string | undefined>
  const { total, surplus } = bookableQuantity(tradeOf(call), parseGrain(grainCategoryName), grainType, orderNo)
  // What is booked counts as brought, so that the three add up.
  return {
    grainReturnedLimit: tonnesToJin(total),
    grainReturnedCompleted: tonnesToJin(sub(total, surplus)),
    grainRemaining: tonnesToJin(surplus),
  }
}

const mayUseGreen = (call: Call) => {
  const depot = sortDepotsByDistance().find(({ id }) => id === Number(call.params.warehouseId))
  // The real one answers with a text.
  return ok(String(!!depot && openOrdersAt(tradeOf(call), depot.name).length > 0))
}

/** How much of a grain the green channel of a depot still takes. */
function greenQuota(call: Call): GreenChannelTips {
  const { grainCategoryId, warehouseId } = call.body
  const depot = sortDepotsByDistance().find(({ id }) => id === Number(warehouseId))
  const free = add(0, ...(depot ? openOrdersAt(tradeOf(call), depot.name, findGrain(grainCategoryId)) : []).map((one) => one.free))
  return free ? { greenQuotaRatio: true, greenInCompleted: tonnesToJin(free) } : { code: '0003' }
}

/** As the depot keeps the form: some things by other names. */
function detail(call: Call): BookingDetail | null {
  const trade = tradeOf(call)
  const booking = saleBookings(trade).find(({ id }) => id === call.query.id)
  if (!booking) return null
  const { graintype, booknum, mobile, cardId, helpCategory = [], ...rest } = booking
  const bankCardNo = findCardNumber(call, cardId)
  // Others may have taken up what the green channel had room for.
  const room = add(0, ...openOrdersAt(trade, booking.warehouseName, booking.grainCategoryDesc).map(({ missing }) => missing))
  const codeColorFlag = String(booking.greenChannel) === 'true' && room < booking.grainWeight ? 1 : 0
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

export default requireSignIn({
  'GET product-center/api/warehouse/canUserGreenChannel/:userId/:warehouseId': mayUseGreen,
  'GET product-center/api/warehouse/canUserGreenChannel/:userId/:warehouseId/:kind': mayUseGreen,
  'POST order-center/api/grain/saleBook/greenQuotaRatio': (call) => ok(greenQuota(call)),
  'POST order-center/admin/grain/saleWarehouse/getWarehouse': (call) => ok(saleDepots(call)),
  'POST order-center/api/grain/saleBook/getGrainVarietyName': ok(varieties),
  'POST order-center/api/grain/saleBook/getGreenChannelMsg': (call) => ok(greenChannel(call)),
  // In this village corn is subsidised, soybeans aren't yet.
  'POST order-center/api/grain/saleBook/getApprovedCropSubsidyArea': (call) =>
    ok({ cornSubsidyArea: tradeOf(call).loads.length ? 96 : 0, soyaSubsidyArea: 0 }),
  'POST order-center/api/grain/saleBook/getReturnedLimit': (call) => ok(returnedLimit(call)),

  'POST order-center/api/order/queryOrderInfo': (call) =>
    ok(
      ordersOf(call).map(({ contract, company, depot }) => ({
        orderNo: contract.number,
        settlementMethodCode: 1,
        warehouseId: String(depot.id),
        platformId: '',
        companyId: company.id,
        totalGroundYield: contract.quantity,
        grainReturn: contract.quantity,
      })),
    ),
  'POST order-center/api/orderGrain/getOrderInfo': (call) => {
    const found = order(call)
    if (!found) return emptyRecord
    const { contract, missing, company, depot } = found
    return ok({
      warehouseId: String(depot.id),
      warehouseName: depot.name,
      companyId: company.id,
      grainReturn: sub(contract.quantity, missing),
      performanceYield: contract.quantity,
      grainCategoryId: String(grainSpecs[contract.grain].categoryId),
      grainCategoryName: contract.grain,
      orderPlantingList: [{ cropCategoryName: { 玉米: '先玉335', 黄大豆: '黑农84', 水稻: '绥粳18' }[contract.grain] }],
    })
  },
  'POST order-center/api/orderGrain/getOrderGrainList': emptyList,
  'POST order-center/api/orderSite/selectCloseTypeFlag': emptyRecord,
  'POST order-center/api/grainBank/cooperationProtocol/queryCooperationProtocol': (call) =>
    ok(loansOf(call).map(({ number, companyId }) => ({ protocolCode: number, warehouseId: '', platformId: companyId, companyId }))),
  'POST order-center/api/grainBank/cooperationProtocol/getProtocolByCode': (call) => {
    const protocol = loansOf(call).find(({ number }) => number === call.body.protocolCode)
    return protocol ? ok({ grainVariety: '玉米', grainThird: '先玉335', platformId: protocol.companyId }) : refuse('没有找到该协议')
  },
  'POST order-center/api/grainBank/cooperationProtocol/getProtocolCodes': emptyList,

  'POST order-center/api/grain/saleBook/insert': bookReservation,
  'POST order-center/api/grain/saleBook/savePreGrainSaleBook': bookSale,
  'POST order-center/api/grain/saleBook/queryPreGrainSaleBook': emptyRecord,
  'POST order-center/api/grain/saleBook/grainList': (call) => {
    const { pageNo = 1, pageSize = 10 } = call.body.page ?? {}
    return ok({ books: listSaleBookings(call).slice((pageNo - 1) * pageSize, pageNo * pageSize) })
  },
  'GET order-center/api/grain/saleBook/getDetail': (call) => ok(detail(call)),
  'GET order-center/api/grain/saleBook/close/:id': closeSaleBooking,
  'GET bff-farmer/weChat/pickUpQrCode': emptyRecord,
  'POST bff-farmer/weChat/mini/getunionidopenid': emptyRecord,
}) satisfies RouteTable
