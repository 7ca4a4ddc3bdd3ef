// The game with simulated orders (模拟订单). Players are ranked by their best pricing.
import type { MockOrder, RankedPlayer } from '@/api/mockOrder'
import { add, div, roundToText, mul } from '@/utils/decimal'
import { pricingProfit } from '@/utils/pricingProfit'
import { getCurrentIdentity, isExistingCustomer } from '../account'
import { getDateFromToday, getTimestamp, createId, ok, createOncePerUser, refuse, requireSignIn } from '../core'
import type { RouteTable, ApiRequest } from '../core'
import { takeTrialQuote } from './optionQuote'
import { listFuturesCodes } from '../data/prices'
import { getFuturesPrice } from '../trade/market'

type RequiredFields = Pick<MockOrder, 'id' | 'status' | 'contractNo' | 'createTime' | 'variety' | 'quantity' | 'settlementPrice'>
/**
 * Only the fields that createOrder sets are required. The terms and the results stay optional
 * until buyProtection and settleOrder add them to the same object.
 */
type Order = RequiredFields & Partial<MockOrder>

/**
 * Numbers come from the length of the list, so they stay unique only while no order is removed.
 * With two orders in the list, the next contract number ends in 0003.
 */
function createOrder(orders: Order[], quantity: number, settlementPrice: number, daysAgo = 0): Order {
  const order: Order = {
    id: createId(),
    status: 'pending_purchase',
    contractNo: `MN${getDateFromToday(-daysAgo).replaceAll('-', '')}${String(orders.length + 1).padStart(4, '0')}`,
    createTime: getTimestamp(-daysAgo * 1440),
    variety: '玉米',
    quantity,
    settlementPrice,
  }
  // The newest order goes first, and the list request keeps this order.
  orders.unshift(order)
  return order
}

type Terms = Pick<MockOrder, 'contract' | 'endDate' | 'basePrice' | 'marginPerTon'>
/**
 * Changes the order in place and returns it, so that the sample data can pass it straight to
 * settleOrder. The end date is set together with the status, which listCurrentOrders relies on.
 */
const buyProtection = (order: Order, terms: Terms) => Object.assign(order, terms, { status: 'pending_price' })

/**
 * A missing pricing profit counts as 0. The profit per tonne is divided by 1000 before it is added
 * to the settlement price: with a profit of 30 and a price of 2, the final price is 2.03, and 50
 * tonnes give 2.03 × 50 × 1000 = 101500.
 */
function settleOrder(order: Order, closePrice: number): void {
  const profit = pricingProfit(closePrice, order.basePrice, order.marginPerTon) ?? 0
  const finalSettlementPrice = Number(roundToText(add(order.settlementPrice, div(profit, 1000)), 4))
  Object.assign(order, {
    status: 'settled',
    closePrice,
    pricingProfit: profit,
    finalSettlementPrice,
    profit: mul(finalSettlementPrice, order.quantity, 1000),
  })
}

/**
 * Existing customers start with two settled orders, one that waits for pricing and one that waits
 * for purchase. Others start with an empty list. The samples are created from oldest to newest,
 * because createOrder puts each one in front.
 */
const getOrders = createOncePerUser((user) => {
  const orders: Order[] = []
  if (!isExistingCustomer(user)) return orders
  const [contract] = listFuturesCodes('c')
  const addPricedOrder = (quantity: number, daysAgo: number, basePrice: number, marginPerTon: number) =>
    buyProtection(createOrder(orders, quantity, 2, daysAgo), { contract, endDate: getDateFromToday(30 - daysAgo), basePrice, marginPerTon })
  settleOrder(addPricedOrder(50, 24, 2240, 31.2), 2180)
  settleOrder(addPricedOrder(100, 16, 2250, 38.5), 2330)
  // This order was created 5 days ago, so it ends 25 days from today and stays open when the list
  // is first read.
  addPricedOrder(200, 5, 2260, 45.2)
  createOrder(orders, 100, 2, 1)
  return orders
})

/** Returns the player's orders. It first settles those that weren't priced in time, at the market price. */
function listCurrentOrders({ user }: Pick<ApiRequest, 'user'>): Order[] {
  const orders = getOrders(user)
  for (const order of orders) {
    // No timer settles orders, so this check runs whenever they are read. An order whose end date
    // is today is already settled here and can't be priced by the player any more.
    if (order.status === 'pending_price' && order.endDate! <= getDateFromToday()) settleOrder(order, getFuturesPrice(order.contract))
  }
  return orders
}

const otherPlayers: [name: string, pricingProfit: number][] = [
  ['赵*山', 118.6],
  ['李*梅', 104.3],
  ['孙*军', 92.5],
  ['周*', 77.8],
  ['吴*林', 63.4],
  ['徐*凤', 51],
  ['高*伟', 36.9],
  ['马*海', 22.7],
  ['郭*英', 8.2],
  ['宋*', -18.4],
]

function createRanking(request: ApiRequest): { list: RankedPlayer[]; currentUser?: RankedPlayer } {
  // Orders without a pricing profit are dropped, but a profit of 0 counts.
  const profits = listCurrentOrders(request).flatMap(({ pricingProfit: profit }) => profit ?? [])
  const currentPlayer = profits.length ? { name: getCurrentIdentity(request).name, pricingProfit: Math.max(...profits) } : undefined
  const players = [...otherPlayers.map(([name, pricingProfit]) => ({ name, pricingProfit })), ...(currentPlayer ? [currentPlayer] : [])]
  // Sorting must come before the ranks are assigned. The current player was added last and the
  // sort is stable, so a tie places them below the other player. A best profit of 60 gets rank 6,
  // just after 63.4.
  players.sort((first, second) => second.pricingProfit - first.pricingProfit)
  const list = players.map((player, index) => ({ rank: index + 1, ...player }))
  // The list has the same order as the sorted players, so the position of the player object also
  // finds the ranked entry, even if another player has the same name.
  return { list, currentUser: currentPlayer && list[players.indexOf(currentPlayer)] }
}

/**
 * Overdue orders are settled before the search, so they no longer match 'pending_price'. The
 * status check also stops an order from being purchased or priced twice.
 */
const findOrder = (request: ApiRequest, status: MockOrder['status']) =>
  listCurrentOrders(request).find((order) => order.id === request.body.orderId && order.status === status)

/** The largest daily price change that the futures exchange allows, as a share of the price. */
const MAX_DAILY_CHANGE = 0.07

export default requireSignIn({
  'POST order-center/api/order/agriculture/sign': (request) => {
    const quantity = Number(request.body.quantity)
    // The negated comparison also refuses text that isn't a number. A quantity of 30 passes, but
    // 25 doesn't.
    if (!(quantity > 0) || quantity % 10) return refuse('签约数量需大于0，且为10的整数倍')
    createOrder(getOrders(request.user), quantity, Number(request.body.settlementPrice))
    return ok()
  },
  'POST order-center/api/order/agriculture/purchase': (request) => {
    const order = findOrder(request, 'pending_purchase')
    if (!order) return refuse('该订单已申购，请返回查看')
    const { contract, endDate, basePrice, deliveryPrice } = request.body
    // Look up the order first, because a matching quote is used up by this call.
    if (!takeTrialQuote(request, { underlyingCode: contract, endDate, basePrice, deliveryPrice })) return refuse('报价已失效，请重新测算')
    buyProtection(order, { contract, endDate, basePrice, marginPerTon: deliveryPrice })
    return ok()
  },
  'POST order-center/api/order/agriculture/closePosition': (request) => {
    const order = findOrder(request, 'pending_price')
    if (!order) return refuse('该订单已结算，请返回查看')
    const price = Number(request.body.pricingPrice)
    // The limit is rounded down to whole yuan: a market price of 2250 gives 2407.5, so 2407 is the
    // highest accepted price.
    const highestPrice = Math.floor(getFuturesPrice(order.contract) * (1 + MAX_DAILY_CHANGE))
    if (!(price > 0) || price > highestPrice) return refuse(`点价价格超出今日盘面涨停价 ${highestPrice} 元/吨，请重新输入`)
    settleOrder(order, price)
    return ok()
  },
  'POST order-center/api/order/agriculture/list': (request) =>
    ok(listCurrentOrders(request).filter(({ status }) => !request.body.status || status === request.body.status)),
  'POST order-center/api/order/agriculture/leaderboard': (request) => ok(createRanking(request)),
}) satisfies RouteTable
