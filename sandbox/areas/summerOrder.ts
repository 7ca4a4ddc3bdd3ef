// Summer orders, and what all the seller's orders ask for. The income add-on can be bought at a quote.
import { hasSold, papersToSign } from '../contracts'
import { day, emptyList, emptyRecord, nothing, ok, signedIn } from '../core'
import { purchase } from './optionQuote'
import type { Area, Call, World } from '../core'
import type { OrderContract, OrderTodo } from '@/api/summerOrder'

function todo({ world, session }: Call): OrderTodo | null {
  if (!hasSold(world)) return null
  const delivery = { undeliveredQuantity: 35.6, undeliveredWarehouse: '双城库', deliveryDeadline: `${day(39)} 23:59:59` }
  if (session?.type === 2) return { toDoNum: 0, ...delivery }
  const papers = papersToSign(world)
  const { id, kind, contractNumber } = papers[0] ?? {}
  return {
    toDoNum: papers.length,
    ...(kind === 'settlement' && { type: 10, settlementSignWorkFlowId: id }),
    ...(kind === 'futures' && { type: 5, id, contractNumber }),
    signDeadline: `${day(2)}T18:00:00`,
    ...delivery,
    settlementId: '1',
    settlementCarNum: 2,
    settlementWeight: 61.2,
    remainSettlementTime: `${day(1)} 17:30:00`,
  }
}

const futuresContracts = (world: World): OrderContract[] =>
  papersToSign(world)
    .filter(({ kind }) => kind === 'futures')
    .map(({ id, contractNumber }) => ({
      id,
      contractNumber,
      type: 5,
      status: '1',
      showStatus: 1,
      grainAttribute: '玉米',
      contractedQuantity: 60,
      deliveredQuantity: 24.4,
      undeliveredQuantity: 35.6,
      deliveryDeadline: day(39),
    }))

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

  'POST order-center/api/summerorder/todo': (call) => ok(todo(call)),
  'POST order-center/api/summerorder/querySummerOrderList': ({ world }) => {
    const list = futuresContracts(world)
    return ok({ list, empty: !list.length })
  },
  'POST order-center/api/summerorder/orderIndexHead': emptyRecord,
  'POST order-center/api/order/AgriculturalOrderTradeDate/getTodayLastTradeTime': () => ok(`${day()}T23:59`),

  'POST order-center/api/order/futures/increases/queryQuantity': ok({ limitMin: 0, limitMax: 0 }),
  'POST order-center/api/order/futures/increases/inquiry/add': purchase(({ id }) => id),
  'POST order-center/api/order/pricing/income/queryCountdown/:contractNumber': emptyRecord,
} satisfies Area)
