// The simulated-order game before its first order.
import { emptyList, nothing, ok } from '../core'
import type { Area } from '../core'

export default {
  'POST order-center/api/order/agriculture/sign': nothing,
  'POST order-center/api/order/agriculture/purchase': nothing,
  'POST order-center/api/order/agriculture/closePosition': nothing,
  'POST order-center/api/order/agriculture/list': emptyList,
  'POST order-center/api/order/agriculture/leaderboard': ok({ list: [], currentUser: { rank: 0, name: '', pricingProfit: 0 } }),
} satisfies Area
