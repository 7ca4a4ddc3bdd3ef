/*
 * Checks the prices that are calculated from the date, first for plausible values and then for
 * agreement between the places that show them. The listed price, the price tables and the market
 * functions must all give the same amount for the same moisture. Apart from the test with a fixed
 * clock, the tests use today's date, so they cover different prices from day to day.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { depots } from './depots'
import { getListedPrice, calculateMoistureDiscount } from '../trade/market'
import { getDryPrice, grainSpecs, listPlatformPrices, findPostedPriceDetail, listPostedPrices } from './prices'
import type { Grain } from './depots'

// Otherwise the fixed clock of one test would remain in the next.
afterEach(() => {
  vi.useRealTimers()
})

it.each([
  ['玉米', 2.1, 2.4],
  ['黄大豆', 4.6, 5.2],
  ['水稻', 2.7, 3.0],
] as [Grain, number, number][])(
  'the price of %s stays within its limits all year, and changes little from day to day',
  (grain, lowest, highest) => {
    for (const depot of depots) {
      for (let daysAgo = 0; daysAgo < 365; daysAgo++) {
        const price = getDryPrice(depot, grain, daysAgo)
        expect(price).toBeGreaterThanOrEqual(lowest)
        expect(price).toBeLessThanOrEqual(highest)
        // For corn the limit is 2.25 × 0.015 = 0.03375. Prices move in steps of 0.005, so a change
        // of 0.03 passes and 0.035 fails.
        expect(Math.abs(price - getDryPrice(depot, grain, daysAgo + 1))).toBeLessThanOrEqual(grainSpecs[grain].averagePrice * 0.015)
      }
    }
  },
)

// One minute after midnight, the morning's posting time is still ahead and must be limited to now.
it.each(['2027-01-01T00:01:00', '2027-06-30T12:00:00'])(
  'lists each price once at %s, newest first, including today’s and none from the future',
  (now) => {
    vi.useFakeTimers({ now: new Date(now) })
    const times = listPostedPrices(depots[0], '玉米').map((price) => price.activeTime)
    expect(times[0].slice(0, 10)).toBe(now.slice(0, 10))
    expect(new Date(times[0].replace(' ', 'T')).getTime()).toBeLessThanOrEqual(Date.now())
    expect(times).toEqual([...new Set(times)].sort().reverse())
  },
)

it('contains the listed price in its price table', () => {
  // Index 3 is the morning price of the day with two changes, so its id must differ from the
  // afternoon's.
  const posted = listPostedPrices(depots[0], '玉米')[3]
  const row = findPostedPriceDetail(posted.id)?.list.find((entry) => entry.waterPercent === grainSpecs['玉米'].listedMoisture)
  expect(row?.calcPrice).toBe(posted.thirtyPrice)

  const { grainPrice, firstInitValue, secondInitValue, doubleIndexDetail } = listPlatformPrices(depots[0], '黄大豆')[0]
  const table: string[][] = JSON.parse(doubleIndexDetail!)
  // The header's first cell is a label, so a position in the header is also the column in each
  // row. Protein 40 is column 3.
  const cell = table.find(([moisture]) => moisture === String(firstInitValue))![table[0].indexOf(String(secondInitValue))]
  expect(Number(cell)).toBe(grainPrice)
})

it.each<Grain>(['玉米', '黄大豆'])('pays the listed price for %s, and calculates the deduction for moisture', (grain) => {
  const [depot] = depots
  const [{ singleIndexDetail, doubleIndexDetail }] = listPlatformPrices(depot, grain)
  const [[, ...columns], ...rows]: string[][] = JSON.parse((singleIndexDetail ?? doubleIndexDetail)!)
  // Corn has no quality measure, so `indexOf` gives -1 and column 1 is used, its only price
  // column. Soy finds '40' at 2 and uses column 3.
  const column = 1 + Math.max(0, columns.indexOf(String(grainSpecs[grain].qualityMeasure?.value)))
  for (const row of rows) {
    const paid = getListedPrice(depot.name, grain, Number(row[0]))
    // The moisture is on both sides so that a failure shows which row is wrong.
    expect([row[0], paid]).toEqual([row[0], Number(row[column])])
    expect(paid + calculateMoistureDiscount(paid, grain, Number(row[0]))).toBeCloseTo(getDryPrice(depot, grain), 6)
  }
})
