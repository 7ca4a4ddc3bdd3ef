// How the unit price of a settlement came about, one line after the other. Each kind of contract has its own.
import type { SettlementSheet } from '@/api/settlement'
import { div, fixed, mul, sub } from '@/utils/decimal'
import { SettlementMethod } from '@/utils/enums'
import { amount, number } from '@/utils/format'

export interface PriceLine {
  name: string
  value: string | number
  /** What the sum is made with; it stands out. */
  price?: string | number
}

type PriceLines = (sheet: SettlementSheet) => PriceLine[]

const perTonne = (price?: number) => `${mul(price ?? 0, 1000)}(元/吨) =`

const perKilogram = (price?: number) => fixed(div(price ?? 0, 1000), 5)

const finalPrice = ({ settlementPriceFinal: final }: SettlementSheet, shown = amount(final ?? 0)): PriceLine => ({
  name: '最终结算单价',
  value: perTonne(final),
  price: `${shown}(元/公斤)`,
})

/** What the contract puts on the price of the exchange, where the sheet doesn't have it in that price already; yuan per tonne. */
export function basisPrice({ settlementPriceFinal: final, trovellSettlementPrice: gain }: SettlementSheet, fixedPrice?: number): number {
  return final && fixedPrice ? Number(fixed(sub(mul(final, 1000), fixedPrice, gain), 2)) : 0
}

/** A second pricing only adds its gain to the base price. */
const baseLine = (sheet: SettlementSheet): PriceLine[] => {
  const isSecond = Number(sheet.settlementMethod) === SettlementMethod.futuresSecondPricing
  const base = isSecond ? sheet.basePrice : basisPrice(sheet, mul(sheet.settlementPriceSecond, 1000))
  return base ? [{ name: isSecond ? '基础价(元/吨)' : '基差价格(元/吨)', value: amount(base) }] : []
}

export const futuresPriceLines: PriceLines = (sheet) => [
  { name: '期货点价价格(元/吨)', value: mul(sheet.settlementPriceSecond ?? 0, 1000) },
  ...baseLine(sheet),
  { name: 'Trovell收益(元/吨)', value: amount(sheet.trovellSettlementPrice) },
  finalPrice(sheet),
]

export const summerPriceLines: PriceLines = (sheet) => [
  { name: '夏季一口价(元/吨)', value: number(sheet.summerSpotPrice) },
  { name: 'Plumyr收益(元/吨)', value: amount(sheet.trovellSettlementPrice) },
  finalPrice(sheet),
]

export const futuresSecondPriceLines: PriceLines = (sheet) => [
  { name: '基础价(元/吨)', value: sheet.basePrice || '-' },
  { name: '点价收益(元/吨)', value: sheet.trovellSettlementPrice || '-' },
  finalPrice(sheet, sheet.settlementPriceFinal ?? ''),
]

/** All per kilogram. */
export const listedSecondPriceLines: PriceLines = ({ basePrice, settlementPriceSecond, deliveryPrice, settlementPriceFinal }) => [
  { name: '基础价(元/公斤)', value: perKilogram(basePrice) },
  { name: '点价价格(元/公斤)', value: settlementPriceSecond ?? '' },
  { name: '定价成本(元/公斤)', value: `-${perKilogram(deliveryPrice)}` },
  { name: '最终结算单价(元/公斤)', value: '', price: settlementPriceFinal },
]
