// Explains line by line how the unit price of a settlement was calculated. Each kind of contract has its own lines.
import type { SettlementSheet } from '@/api/settlement'
import { div, roundToText, mul, sub } from '@/utils/decimal'
import { SettlementMethod } from '@/utils/enums'
import { amount, number } from '@/utils/format'

export interface PriceLine {
  name: string
  value: string | number
  /** Shown highlighted after `value`. */
  finalPrice?: string | number
}

type ToPriceLines = (sheet: SettlementSheet) => PriceLine[]

const formatPerTonne = (price?: number) => `${mul(price ?? 0, 1000)}(元/吨) =`

const toPerKilogram = (price?: number) => roundToText(div(price ?? 0, 1000), 5)

const createFinalPriceLine = ({ settlementPriceFinal: final }: SettlementSheet, displayedPrice = amount(final ?? 0)): PriceLine => ({
  name: '最终结算单价',
  value: formatPerTonne(final),
  finalPrice: `${displayedPrice}(元/公斤)`,
})

/** Returns a contract's basis, the difference to the futures price, in yuan per tonne; 0 if it is unknown or already included. */
export function basisPrice({ settlementPriceFinal: final, trovellSettlementPrice: gain }: SettlementSheet, fixedPrice?: number): number {
  return final && fixedPrice ? Number(roundToText(sub(mul(final, 1000), fixedPrice, gain), 2)) : 0
}

/** Creates the line with the base price of a second pricing, or with the basis of any other pricing. */
const createBaseLines = (sheet: SettlementSheet): PriceLine[] => {
  const isSecondPricing = Number(sheet.settlementMethod) === SettlementMethod.futuresSecondPricing
  const base = isSecondPricing ? sheet.basePrice : basisPrice(sheet, mul(sheet.settlementPriceSecond, 1000))
  return base ? [{ name: isSecondPricing ? '基础价(元/吨)' : '基差价格(元/吨)', value: amount(base) }] : []
}

export const createFuturesPriceLines: ToPriceLines = (sheet) => [
  { name: '期货点价价格(元/吨)', value: mul(sheet.settlementPriceSecond ?? 0, 1000) },
  ...createBaseLines(sheet),
  { name: 'Trovell收益(元/吨)', value: amount(sheet.trovellSettlementPrice) },
  createFinalPriceLine(sheet),
]

export const createSummerPriceLines: ToPriceLines = (sheet) => [
  { name: '夏季一口价(元/吨)', value: number(sheet.summerSpotPrice) },
  { name: 'Plumyr收益(元/吨)', value: amount(sheet.trovellSettlementPrice) },
  createFinalPriceLine(sheet),
]

export const createFuturesSecondPriceLines: ToPriceLines = (sheet) => [
  { name: '基础价(元/吨)', value: sheet.basePrice || '-' },
  { name: '点价收益(元/吨)', value: sheet.trovellSettlementPrice || '-' },
  createFinalPriceLine(sheet, sheet.settlementPriceFinal ?? ''),
]

/** Creates lines in which every price is per kilogram. */
export const createListedSecondPriceLines: ToPriceLines = ({ basePrice, settlementPriceSecond, deliveryPrice, settlementPriceFinal }) => [
  { name: '基础价(元/公斤)', value: toPerKilogram(basePrice) },
  { name: '点价价格(元/公斤)', value: settlementPriceSecond ?? '' },
  { name: '定价成本(元/公斤)', value: `-${toPerKilogram(deliveryPrice)}` },
  { name: '最终结算单价(元/公斤)', value: '', finalPrice: settlementPriceFinal },
]
