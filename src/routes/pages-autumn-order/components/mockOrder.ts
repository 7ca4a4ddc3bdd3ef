// The rules of the game with simulated orders.
import type { MockOrder, MockOrderStatus } from '@/api/mockOrder'
import { add, div, fixed, mul } from '@/utils/decimal'
import { groupDigits, readMoment } from '@/utils/format'
import { pricingProfit } from '@/utils/pricingProfit'

export const GRAIN = '玉米'

export const orderStatuses: Record<MockOrderStatus, { tab: string; badge: string; tone: string }> = {
  pending_purchase: { tab: '待申购', badge: '待申购', tone: 'mark--waits' },
  pending_price: { tab: '待点价', badge: '待点价', tone: 'mark--urgent' },
  settled: { tab: '已结算', badge: '结算完成', tone: '' },
}

const DAY = 86_400_000

/** Days until an order is priced by itself, those begun included. */
export const endDays = (endDate?: string, now = Date.now()): number =>
  Math.max(0, Math.ceil((readMoment(endDate).getTime() - now) / DAY)) || 0

/** What is wrong with a quantity to be signed; nothing while it is empty. */
export const checkSignCount = (typed: string): string => (typed && Number(typed) % 10 !== 0 ? '签约数量需为10的整数倍' : '')

const withSign = (value: number): string => (value < 0 ? '' : '+') + groupDigits(fixed(value, 2))

/** What fixing an order at a price would bring. "--" stands for what can't be said yet. */
export function estimate(order: Partial<MockOrder>, price: string) {
  const { basePrice, marginPerTon, settlementPrice, quantity } = order
  const profit = Number(price) && Number(basePrice) ? pricingProfit(price, basePrice, marginPerTon) : undefined
  const known = profit !== undefined
  const finalPrice = known && Number(settlementPrice) ? fixed(add(settlementPrice, div(profit, 1000)), 4) : '--'
  return {
    priceDiff: known ? withSign(profit) : '--',
    finalSettlementPrice: finalPrice,
    estimatedProfit: finalPrice !== '--' && quantity ? withSign(mul(finalPrice, quantity, 1000)) : '--',
    /** Gains are red, losses green. */
    tone: known ? (profit < 0 ? 'loss' : 'gain') : '',
  }
}

/** To the right to price an order. */
export const PURCHASE_STEPS = ['确认结算方式', '确认合约及基准价']
