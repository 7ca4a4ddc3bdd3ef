// Booking deliveries: the varieties and depots are there, the bookings come with their pages.
import { emptyList, emptyRecord, newId, nothing, ok, signedIn } from '../core'
import { depotsFrom } from '../data/depots'
import { grainOf, grainTrades } from '../data/prices'
import type { Area } from '../core'

/**
 * The same list for every request, so it is built once when the module loads.
 */
const varieties = Object.entries(grainTrades).map(([grainCategoryName, { categoryId }]) => ({
  grainCategoryId: categoryId,
  grainCategoryName,
}))

/**
 * This has to be a function. As a ready reply like its neighbours it would be built once, and
 * every new booking would get the same id.
 */
const newRecord = () => ok({ id: newId() })

/**
 * Most entries are fixed replies. Creating a booking only hands out an id and stores nothing, so
 * the list of bookings stays empty afterwards. Quotas and subsidised areas are 0, and the green
 * channel answers "false" as text, not as a boolean.
 */
export default signedIn({
  'GET product-center/api/warehouse/canUserGreenChannel/:userId/:warehouseId': ok('false'),
  'GET product-center/api/warehouse/canUserGreenChannel/:userId/:warehouseId/:kind': ok('false'),
  'POST order-center/admin/grain/saleWarehouse/getWarehouse': ({ body }) => {
    // The shape of the reply depends on the request: with an order or a grain type it is a flat
    // list of depots, otherwise an object with two lists.
    if (body.orderNo || body.grainTypeCode) return ok(depotsFrom(body))
    const grain = grainOf(body.grainCategoryCode)
    // A grain code that `grainOf` can't resolve matches no depot, so the list is empty and doesn't
    // fall back to all depots.
    const accepting = depotsFrom(body).filter((depot) => grain && depot.grains.includes(grain))
    // Both keys are present even though the first list has no depots, so a caller can read either
    // one without a check.
    return ok({ basisVqWarehouseGrainDTOList: [], vqWarehouseGrainDTOList: accepting })
  },
  'POST order-center/api/grain/saleBook/getGrainVarietyName': ok(varieties),
  'POST order-center/api/grain/saleBook/getGreenChannelMsg': ok({ tip: '', greenChannelQuantity: 0, checkInMsg: '' }),
  'POST order-center/api/grain/saleBook/getApprovedCropSubsidyArea': ok({ cornSubsidyArea: 0, soyaSubsidyArea: 0 }),
  'POST order-center/api/grain/saleBook/getReturnedLimit': ok({
    grainReturnedLimit: 0,
    grainReturnedCompleted: 0,
    grainRemaining: 0,
  }),

  'POST order-center/api/order/queryOrderInfo': emptyList,
  'POST order-center/api/orderGrain/getOrderInfo': emptyRecord,
  'POST order-center/api/orderGrain/getOrderGrainList': emptyList,
  'POST order-center/api/orderSite/selectCloseTypeFlag': emptyRecord,
  'POST order-center/api/grainBank/cooperationProtocol/queryCooperationProtocol': emptyList,
  'POST order-center/api/grainBank/cooperationProtocol/getProtocolByCode': emptyRecord,
  'POST order-center/api/grainBank/cooperationProtocol/getProtocolCodes': emptyList,

  'POST order-center/api/grain/saleBook/insert': newRecord,
  'POST order-center/api/grain/saleBook/savePreGrainSaleBook': newRecord,
  'POST order-center/api/grain/saleBook/queryPreGrainSaleBook': emptyRecord,
  'POST order-center/api/grain/saleBook/grainList': ok({ books: [] }),
  'GET order-center/api/grain/saleBook/getDetail': emptyRecord,
  'GET order-center/api/grain/saleBook/close/:id': nothing,
  'GET bff-farmer/weChat/pickUpQrCode': emptyRecord,
  'POST bff-farmer/weChat/mini/getunionidopenid': emptyRecord,
}) satisfies Area
