// A game with simulated sale orders: players sign an order, buy price protection, fix the price, and compare their profits.
import { createClient } from './common/createClient'

const request = createClient({
  // prettier-ignore
  numbers: [
    'quantity', 'settlementPrice', 'basePrice', 'marginPerTon', 'closePrice', 'pricingProfit', 'finalSettlementPrice',
    'profit', 'rank',
  ],
  lists: ['list'],
})

// Simulated orders use real price quotes. These are the functions for real orders, under other names.
export {
  getUnderlyingCodeListByGrainTypeName as getMockContractList,
  getFuturesConfigs as getDeadlineList,
  sendFixPriceRequestForTrial,
  queryFixPrice as getFixPrice,
} from './optionQuote'

export const ORDER_STATUS = {
  PENDING_PURCHASE: 'pending_purchase',
  PENDING_PRICE: 'pending_price',
  SETTLED: 'settled',
} as const

export type MockOrderStatus = (typeof ORDER_STATUS)[keyof typeof ORDER_STATUS]

export interface MockOrder {
  id: string
  status: MockOrderStatus
  contractNo: string
  createTime: string
  variety: string
  quantity: number
  settlementPrice: number
  /** Code of the futures contract. */
  contract: string
  endDate: string
  basePrice: number
  marginPerTon: number
  closePrice: number
  pricingProfit: number
  finalSettlementPrice: number
  profit: number
}

export interface RankedPlayer {
  rank: number
  name: string
  pricingProfit: number
}

export const signOrder = (body: { quantity: string | number; variety: string; settlementPrice: number }) =>
  request.post('order-center/api/order/agriculture/sign', body)

export const purchaseOrder = (body: {
  orderId: string
  basePrice: number
  contract: string
  endDate: string
  quantity: number
  deliveryPrice: string | number
}) => request.post('order-center/api/order/agriculture/purchase', body)

export const closePosition = (body: { orderId: string; pricingPrice: number }) =>
  request.post('order-center/api/order/agriculture/closePosition', body)

export const getOrderList = (filter: { status?: MockOrderStatus } = {}) =>
  request.read<MockOrder[]>('order-center/api/order/agriculture/list', filter)

export const getLeaderboard = () =>
  request.read<{ list: RankedPlayer[]; currentUser?: RankedPlayer }>('order-center/api/order/agriculture/leaderboard')
