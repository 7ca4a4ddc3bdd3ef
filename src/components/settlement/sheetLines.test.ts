/*
 * Checks that the different cards for a settlement sheet agree with each other and that their
 * figures add up. Two complete sheets, one settled at the delivery day's price and one at a later
 * price, run through the confirmation, the list and the single-sheet lines. They also serve the
 * totals over several loads, where one missing amount makes the whole total unknown.
 */
import { expect, it } from 'vitest'
import type { SettlementSheet } from '@/api/settlement'
import { createConfirmationLines, createLinesForSheetList, createSheetPriceLines, getTotalPayable } from './sheetLines'
import { getTotalValue } from './loadTotals'

/**
 * Has no settlement method and no amounts, so it also stands for a sheet that isn't settled yet.
 */
const load = {
  entryRegistrationNumber: 'RC1',
  licensePlateNumber: '黑A',
  storageLocation: '双城库',
  grainAttribute: '玉米',
  pureWeight: 30,
}

const dayPriceSheet: SettlementSheet = {
  ...load,
  settlementMethod: '1',
  settlementPrice: 2.2,
  settlementPriceFinal: 2.2,
  settlementAmount: 66_000,
  penaltyAmount: 100,
  remainingPayableAmount: 65_900,
}
/**
 * The amounts must stay consistent: 66,000 - 50,000 - 150 + 300 = 16,150. The two earlier prices
 * differ, so a card that takes `settlementPrice` shows 2.1 and fails.
 */
const listedPricingSheet: SettlementSheet = {
  ...load,
  settlementMethod: '2',
  settlementPrice: 2.1,
  settlementPriceSecond: 2.2,
  settlementPriceFinal: 2.2,
  settlementAmount: 66_000,
  advancePayment: 50_000,
  pricingServiceFee: 150,
  orderScoreDeduction: 300,
  remainingPayableAmount: 16_150,
}

/**
 * Compares the start of the name, so that callers can leave out the unit; the first match counts.
 */
const getValue = (lines: { name: string; value?: unknown }[], name: string) => lines.find((line) => line.name.startsWith(name))?.value

it.each([
  ['at the price of the delivery day', dayPriceSheet],
  ['at a later price', listedPricingSheet],
])('a load settled %s has the same price and total on every card, and its lines add up', (_way, sheet) => {
  for (const lines of [createConfirmationLines(sheet), createLinesForSheetList(sheet, Number(sheet.settlementMethod))]) {
    expect(getValue(lines, '结算单价')).toBe(2.2)
    const due = lines.find(({ role }) => role === 'due')!
    expect(due.value).toBe(sheet.remainingPayableAmount)
    // Lines without a figure stay on some cards with an undefined value, which has to count as 0
    // here.
    const sumLines = (role: string) => lines.filter((line) => line.role === role).reduce((all, { value }) => all + Number(value ?? 0), 0)
    // Starts from the sheet's amount, because the confirmation of a later price has no line with
    // the role `sum`.
    expect(Number(sheet.settlementAmount) + sumLines('plus') - sumLines('minus')).toBe(due.value)
  }
})

it.each([
  ['leaves out unknown figures', dayPriceSheet, ['结算单价(元/公斤)', '违约金金额(元)', '结算总金额(元)']],
  [
    'shows both prices of a load with a listed price',
    { ...load, settlementMethod: 2, settlementPrice: 2.1, settlementPriceSecond: 2.2 },
    ['回粮日结算单价(元/公斤)', '点价日结算单价(元/公斤)'],
  ],
  ['is empty for a load without a settlement method', { ...listedPricingSheet, settlementMethod: '0' }, []],
])('the sheet %s', (_case, sheet, names) => {
  expect(createSheetPriceLines(sheet).map(({ name }) => name)).toEqual(names)
})

it('lists the same lines for all loads of a settlement method, whatever their sheets contain', () => {
  const getNames = (sheet: SettlementSheet, method: number) => createLinesForSheetList(sheet, method).map(({ name }) => name)
  // The method comes from the argument, as `load` has none. Rewards and subsidies are left out
  // when zero, so the names match because neither sheet has one.
  expect(getNames(load, 1)).toEqual(getNames(dayPriceSheet, 1))
  expect(getValue(createLinesForSheetList(dayPriceSheet, 1), '结算金额')).toBe(66_000)
  expect(getNames(load, 3)).toContain('违约金(元)')
})

it('shows the exact final price per tonne of a futures load', () => {
  // With plain floating-point numbers, 2.01 * 1000 is 2009.9999999999998, which `toBe` would
  // reject.
  expect(getValue(createSheetPriceLines({ ...load, settlementMethod: '3', settlementPriceFinal: 2.01 }), '结算单价(元/吨)')).toBe(2010)
})

// Here the futures price is already per tonne: 2280 - 60 + 12 = 2232, and 2210 + 25.5 = 2235.5.
it.each([
  ['the basis', '3', { futuresPricingPrice: 2280, trovellSettlementPrice: 12, settlementPriceFinal: 2.232 }, '基差价格', -60],
  [
    'the base price of a second pricing',
    '6',
    { futuresPricingPrice: 2338, trovellSettlementPrice: 25.5, settlementPriceFinal: 2.2355, basePrice: 2210 },
    '基础价',
    2210,
  ],
])('shows %s, so that the prices add up', (_what, settlementMethod, prices, name, value) => {
  expect(getValue(createSheetPriceLines({ ...load, settlementMethod, ...prices }), name)).toBe(value)
})

it('returns a total only if every load has an amount', () => {
  expect(getTotalPayable([dayPriceSheet, listedPricingSheet])).toBe(82_050)
  // An empty list has no total either, rather than 0.
  expect([getTotalPayable([dayPriceSheet, load]), getTotalPayable([])]).toEqual([undefined, undefined])
  // 159,033.60 + 220.70 = 159,254.30.
  expect(
    getTotalValue([
      { pureWeight: 31.68, price: 5.02 },
      { pureWeight: 0.1, price: 2.207 },
    ]),
  ).toBe(159_254.3)
  for (const open of [{ pureWeight: 30 }, { price: 2.2 }]) expect(getTotalValue([{ pureWeight: 31.68, price: 5.02 }, open])).toBeUndefined()
})
