/*
 * Checks the texts that explain a unit price, for four kinds of pricing. Each row names a function
 * that creates lines, the price fields of a sheet and the expected texts. The comparison covers
 * the number and order of the lines too, so a base line that appears or disappears fails a row.
 */
import { expect, test } from 'vitest'
import type { SettlementSheet } from '@/api/settlement'
import { createFuturesPriceLines, createFuturesSecondPriceLines, createListedSecondPriceLines, createSummerPriceLines } from './priceLines'

/**
 * Joins the value and the highlighted price as they are read on the page; `trim` removes the space
 * left by a line without a final price.
 */
const toTexts = (lines: { value: unknown; finalPrice?: unknown }[]) =>
  lines.map(({ value, finalPrice }) => `${value} ${finalPrice ?? ''}`.trim())

// The basis is what remains of the final price per tonne: 2292 - 2280 - 12 = 0 leaves the line
// out, 2232 - 2280 - 12 = -60 shows it. Method 6 shows `basePrice` instead, and 2206 + 25.5 =
// 2231.5.
test.each([
  [
    'futures',
    createFuturesPriceLines,
    { settlementPriceSecond: 2.28, trovellSettlementPrice: 12, settlementPriceFinal: 2.292 },
    ['2280', '12.00', '2292(元/吨) = 2.292(元/公斤)'],
  ],
  [
    'futures with a difference to the exchange',
    createFuturesPriceLines,
    { settlementPriceSecond: 2.28, trovellSettlementPrice: 12, settlementPriceFinal: 2.232 },
    ['2280', '-60.00', '12.00', '2232(元/吨) = 2.232(元/公斤)'],
  ],
  [
    'futures, of a second pricing',
    createFuturesPriceLines,
    { settlementMethod: 6, settlementPriceSecond: 2.338, basePrice: 2206, trovellSettlementPrice: 25.5, settlementPriceFinal: 2.2315 },
    ['2338', '2,206.00', '25.50', '2231.5(元/吨) = 2.2315(元/公斤)'],
  ],
  ['futures without a price', createFuturesPriceLines, {}, ['0', '0', '0(元/吨) = 0(元/公斤)']],
  [
    'summer',
    createSummerPriceLines,
    { summerSpotPrice: 2260, trovellSettlementPrice: 46.5, settlementPriceFinal: 0.5 },
    ['2,260', '46.50', '500(元/吨) = 0.50(元/公斤)'],
  ],
  [
    'futures second pricing',
    createFuturesSecondPriceLines,
    { trovellSettlementPrice: 58, settlementPriceFinal: 2.3 },
    ['-', '58', '2300(元/吨) = 2.3(元/公斤)'],
  ],
  [
    'futures second pricing, where binary fractions go wrong',
    createFuturesSecondPriceLines,
    { basePrice: 2235, settlementPriceFinal: 2.293 },
    ['2235', '-', '2293(元/吨) = 2.293(元/公斤)'],
  ],
  [
    'listed second pricing',
    createListedSecondPriceLines,
    { basePrice: 2650, settlementPriceSecond: 2.8, deliveryPrice: 60, settlementPriceFinal: 2.74 },
    ['2.65000', '2.8', '-0.06000', '2.74'],
  ],
  ['listed second pricing, halves up', createListedSecondPriceLines, { deliveryPrice: 1.005 }, ['0.00000', '', '-0.00101', '']],
])('explains the unit price: %s', (_case, lines, sheet, expected) => {
  expect(toTexts(lines(sheet as SettlementSheet))).toEqual(expected)
})
