// Creates the texts that explain how the backend calculated the estimated settlement of a price protection.
import type { TradeDirection, PriceMode, SettlementEstimate } from '@/api/kestrova'
import type { CardLine } from '@/components/CardItems.vue'
import { mul } from '@/utils/decimal'

/**
 * The prices that are needed to exercise a price protection. 0: it can't be exercised.
 * Purchases: 1 futures price, 2 spot price. Sales: 3 both prices, 4 spot price.
 */
export type ExerciseMode = 0 | 1 | 2 | 3 | 4
export const getExerciseMode = (direction?: TradeDirection, mode?: PriceMode): ExerciseMode =>
  (({ '2,1': 1, '2,2': 2, '1,1': 3, '1,2': 4 }) as const)[[Number(direction), Number(mode)].join()] ?? 0

/** Returns the total in yuan, or undefined if the price or the tonnes are missing. */
export const getSettlementTotal = ({ estimatedSettlementPrice: price, openPositionQuantity: tonnes }: SettlementEstimate = {}) =>
  price && tonnes ? mul(price, tonnes) : undefined

interface Settlement {
  estimate: SettlementEstimate
  /** Yuan. */
  settlementAmount?: number
  spotPrice?: string | number
  direction?: TradeDirection
  /** Whether the settlement uses the agreed price instead of the price difference. */
  usesAgreedPrice?: boolean
}

export function createSettlementRows({ estimate, settlementAmount, spotPrice, direction, usesAgreedPrice }: Settlement): CardLine[] {
  const { openPositionQuantity, tentativePrice, margin, cumulativeSpreads, historySpreadsAll, currentSpreadsAll, agreedPrice } = estimate
  return [
    { name: '结算数量(吨)', value: openPositionQuantity, type: 'number' },
    Number(direction) === 2
      ? { name: '期初暂定价格(元/吨)', value: tentativePrice, type: 'amount' }
      : { name: '当期现货价格(元/吨)', value: spotPrice, type: 'amount' },
    { name: '当笔保证金(元/吨)', value: margin, type: 'amount' },
    { name: '历史累计价差(元/吨)', value: cumulativeSpreads ?? historySpreadsAll, type: 'amount' },
    usesAgreedPrice
      ? { name: '当笔约定现货价格(元/吨)', value: agreedPrice, type: 'amount' }
      : { name: '当笔价差(元/吨)', value: currentSpreadsAll, type: 'amount' },
    { name: '预计结算总金额(元)', value: settlementAmount, type: 'amount', bold: true },
  ]
}

export interface SettlementRule {
  formulas: [string, string]
  /** Whether the higher (取大) or the lower (取小) of the two results is paid. */
  comparison: '取大' | '取小'
}

export const getSettlementRule = ({ direction, usesAgreedPrice }: Pick<Settlement, 'direction' | 'usesAgreedPrice'>): SettlementRule =>
  Number(direction) === 2
    ? {
        formulas: ['结算数量 × (期初暂定价格 + 当笔保证金 - 历史累计价差)', '结算数量 × (期初暂定价格 - 当笔价差 - 历史累计价差)'],
        comparison: '取小',
      }
    : {
        formulas: [
          '结算数量 × (当期现货价格 - 当笔保证金 + 历史累计价差)',
          usesAgreedPrice ? '结算数量 × (当笔约定现货价格 + 历史累计价差)' : '结算数量 × (当期现货价格 + 当笔价差 + 历史累计价差)',
        ],
        comparison: '取大',
      }
