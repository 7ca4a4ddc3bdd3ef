// Summer orders before the first one is signed. The income add-on can be bought at a quote.
import { day, emptyList, emptyRecord, nothing, ok, signedIn } from '../core'
import { purchase } from './optionQuote'
import type { Area } from '../core'

export default signedIn({
  'POST order-center/admin/orderRule/find': emptyRecord,
  'POST order-center/api/order/summerStock/signWarehouse': emptyList,
  'POST order-center/admin/order/summer/getWarehouseByCompanyId': emptyList,
  'POST order-center/admin/order/summer/getEffectiveBasisDiff': emptyList,
  'POST order-center/api/order/summerStock/getWarehouse/:city': emptyList,
  'POST order-center/api/order/summerStock/checkIsTradeDateOrHasNightTime': nothing,
  'POST order-center/api/order/orderSubmit': nothing,
  'POST order-center/api/order/progress/:orderId': emptyRecord,
  'POST order-center/api/order/alreadyPaid/:contractId': nothing,
  'POST order-center/api/orderUser/queryOrderDetail': emptyRecord,
  'POST order-center/api/orderUser/confirmContract': nothing,

  'POST order-center/api/summerorder/todo': nothing,
  'POST order-center/api/summerorder/querySummerOrderList': ok({ list: [], empty: true }),
  'POST order-center/api/summerorder/orderIndexHead': emptyRecord,
  'POST order-center/api/order/AgriculturalOrderTradeDate/getTodayLastTradeTime': () => ok(`${day()}T23:59`),

  'POST order-center/api/order/futures/increases/queryQuantity': ok({ limitMin: 0, limitMax: 0 }),
  'POST order-center/api/order/futures/increases/inquiry/add': purchase(({ id }) => id),
  'POST order-center/api/order/pricing/income/queryCountdown/:contractNumber': emptyRecord,
} satisfies Area)
