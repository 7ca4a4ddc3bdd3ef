import { expect, it } from 'vitest'
import type { SettlementSheet } from '@/api/settlement'
import { confirmationLines, listLines, priceLines, totalPayable } from './sheetLines'
import { totalValue } from './weights'

const load = {
  entryRegistrationNumber: 'RC1',
  licensePlateNumber: '黑A',
  storageLocation: '双城库',
  grainAttribute: '玉米',
  pureWeight: 30,
}

const byDay: SettlementSheet = {
  ...load,
  settlementMethod: '1',
  settlementPrice: 2.2,
  settlementPriceFinal: 2.2,
  settlementAmount: 66_000,
  penaltyAmount: 100,
  remainingPayableAmount: 65_900,
}
const listed: SettlementSheet = {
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

const figure = (lines: { name: string; value?: unknown }[], name: string) => lines.find((line) => line.name.startsWith(name))?.value

it.each([
  ['at the price of the day of return', byDay],
  ['at a later price', listed],
])('a load settled %s has one price and one sum on every card, and they add up', (_way, sheet) => {
  for (const lines of [confirmationLines(sheet), listLines(sheet, Number(sheet.settlementMethod))]) {
    expect(figure(lines, '结算单价')).toBe(2.2)
    const due = lines.find(({ part }) => part === 'due')!
    expect(due.value).toBe(sheet.remainingPayableAmount)
    const sum = (part: string) => lines.filter((line) => line.part === part).reduce((all, { value }) => all + Number(value ?? 0), 0)
    expect(Number(sheet.settlementAmount) + sum('plus') - sum('minus')).toBe(due.value)
  }
})

it.each([
  ['leaves out what isn’t known', byDay, ['结算单价(元/公斤)', '违约金金额(元)', '结算总金额(元)']],
  [
    'names both prices of a listed load',
    { ...load, settlementMethod: 2, settlementPrice: 2.1, settlementPriceSecond: 2.2 },
    ['回粮日结算单价(元/公斤)', '点价日结算单价(元/公斤)'],
  ],
  ['has nothing to say of a load without a way of settlement', { ...listed, settlementMethod: '0' }, []],
])('the sheet %s', (_case, sheet, names) => {
  expect(priceLines(sheet).map(({ name }) => name)).toEqual(names)
})

it('lists the same of every load that was settled in one way, whatever its sheet says of that', () => {
  const names = (sheet: SettlementSheet, method: number) => listLines(sheet, method).map(({ name }) => name)
  expect(names(load, 1)).toEqual(names(byDay, 1))
  expect(figure(listLines(byDay, 1), '结算金额')).toBe(66_000)
  expect(names(load, 3)).toContain('违约金(元)')
})

it('gives the final price of a futures load for a tonne, exactly', () => {
  expect(figure(priceLines({ ...load, settlementMethod: '3', settlementPriceFinal: 2.01 }), '结算单价(元/吨)')).toBe(2010)
})

it.each([
  [
    'the difference to the exchange',
    '3',
    { futuresPricingPrice: 2280, trovellSettlementPrice: 12, settlementPriceFinal: 2.232 },
    '基差价格',
    -60,
  ],
  [
    'the base price of a second pricing',
    '6',
    { futuresPricingPrice: 2338, trovellSettlementPrice: 25.5, settlementPriceFinal: 2.2355, basePrice: 2210 },
    '基础价',
    2210,
  ],
])('names %s, without which its prices don’t add up', (_what, settlementMethod, prices, name, value) => {
  expect(figure(priceLines({ ...load, settlementMethod, ...prices }), name)).toBe(value)
})

it('tells a sum only where every load has its part in it', () => {
  expect(totalPayable([byDay, listed])).toBe(82_050)
  expect([totalPayable([byDay, load]), totalPayable([])]).toEqual([undefined, undefined])
  expect(
    totalValue([
      { pureWeight: 31.68, price: 5.02 },
      { pureWeight: 0.1, price: 2.207 },
    ]),
  ).toBe(159_254.3)
  for (const open of [{ pureWeight: 30 }, { price: 2.2 }]) expect(totalValue([{ pureWeight: 31.68, price: 5.02 }, open])).toBeUndefined()
})
