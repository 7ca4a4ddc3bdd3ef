// The rules of the simulated orders, with which sellers practise fixing the price of an order a second time (再点价).
import type { MockOrder, MockOrderStatus } from '@/api/mockOrder'
import { add, div, roundToText, mul } from '@/utils/decimal'
import { groupDigits, readMoment } from '@/utils/format'
import { pricingProfit } from '@/utils/pricingProfit'

export const GRAIN = '玉米'

export const orderStatuses: Record<MockOrderStatus, { tab: string; badgeText: string; badgeClass: string }> = {
  pending_purchase: { tab: '待申购', badgeText: '待申购', badgeClass: 'badge--gold' },
  pending_price: { tab: '待点价', badgeText: '待点价', badgeClass: 'badge--urgent' },
  settled: { tab: '已结算', badgeText: '结算完成', badgeClass: '' },
}

const DAY_MILLISECONDS = 86_400_000

/** Days until the system prices an order automatically, rounded up. */
export const endDays = (endDate?: string, now = Date.now()): number =>
  Math.max(0, Math.ceil((readMoment(endDate).getTime() - now) / DAY_MILLISECONDS)) || 0

/** The error message for a typed quantity; empty if the quantity is valid or missing. */
export const checkSignCount = (typed: string): string => (typed && Number(typed) % 10 !== 0 ? '签约数量需为10的整数倍' : '')

const formatWithSign = (value: number): string => (value < 0 ? '' : '+') + groupDigits(roundToText(value, 2))

/** Estimates the result of pricing an order at `price`. "--" means that a value can't be calculated yet. */
export function estimateResult(order: Partial<MockOrder>, price: string) {
  const { basePrice, marginPerTon, settlementPrice, quantity } = order
  const profit = Number(price) && Number(basePrice) ? pricingProfit(price, basePrice, marginPerTon) : undefined
  const hasProfit = profit !== undefined
  const finalPrice = hasProfit && Number(settlementPrice) ? roundToText(add(settlementPrice, div(profit, 1000)), 4) : '--'
  return {
    priceDiff: hasProfit ? formatWithSign(profit) : '--',
    finalSettlementPrice: finalPrice,
    estimatedProfit: finalPrice !== '--' && quantity ? formatWithSign(mul(finalPrice, quantity, 1000)) : '--',
    /** CSS class. Gains are red, losses are green. */
    colorClass: hasProfit ? (profit < 0 ? 'loss' : 'gain') : '',
  }
}

/** Titles of the steps in which the seller buys a second pricing for an order. */
export const PURCHASE_STEPS = ['确认结算方式', '确认合约及基准价']
