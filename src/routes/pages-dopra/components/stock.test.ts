/*
 * Checks the stock sums, the filter options and the step counts. The first two tests share one
 * small table, whose rows include a repeated pair of variety and depot, a missing depot and a
 * missing quantity, so changing a row alters several expected sums.
 */
import { expect, test } from 'vitest'
import { sumByDepot, sumByVariety, toFilterOptions, countSteps, getStoredTonnes } from './stock'

const row = (
  productCategoriesName: string | undefined,
  siteName: string | undefined,
  inventoryCount?: number,
  pledgeStockNum?: number,
) => ({
  productCategoriesName,
  siteName,
  inventoryCount,
  pledgeStockNum,
})
const stock = [
  row('玉米', '北林库', 0.1, 0.1),
  row('黄大豆', '北林库', 12.5),
  row('玉米', '北林库', 0.2),
  row('玉米', '望奎库', 30),
  row('玉米', undefined, 5),
  row('水稻', '望奎库'),
]

test('sums stored grain exactly, filters by parts of names, and skips rows without a depot', () => {
  // 0.1 + 12.5 + 0.2 + 30 = 42.8. The 5 tonnes without a depot don't count, as even an empty
  // filter rejects a missing name.
  expect(getStoredTonnes(stock)).toBe(42.8)
  expect(getStoredTonnes(stock, '大豆')).toBe(12.5)
  // Ordinary floating-point addition of 0.1 and 0.2 would give 0.30000000000000004 and fail here.
  expect(getStoredTonnes(stock, '玉米', '北林')).toBe(0.3)
  expect(getStoredTonnes([])).toBe(0)
})

test('sums by variety, and by variety and depot', () => {
  // This sum ignores depots, so corn includes the 5 tonnes skipped above: 0.1 + 0.2 + 30 + 5 =
  // 35.3.
  expect(sumByVariety(stock)).toEqual([
    { name: '玉米', tonnes: 35.3 },
    { name: '黄大豆', tonnes: 12.5 },
    { name: '水稻', tonnes: 0 },
  ])
  expect(
    sumByDepot(stock, '', '北林').map(({ productCategoriesName, storedTonnes, pledgedTonnes }) => [
      productCategoriesName,
      storedTonnes,
      pledgedTonnes,
    ]),
  ).toEqual([
    ['玉米', '0.300', '0.100'],
    ['黄大豆', '12.500', '0.000'],
  ])
})

test('lists each filter option once, in the order of its first appearance', () => {
  expect(toFilterOptions('全部库点', ['北林库', undefined, '望奎库', '北林库']).map(({ text, value }) => [text, value])).toEqual([
    ['全部库点', ''],
    ['北林库', '北林库'],
    ['望奎库', '望奎库'],
  ])
})

test('counts the trucks at each step', () => {
  const truck = (worklink: '开卡' | '卸车' | '入库', siteName: string) => ({
    worklink,
    siteName,
    graincategoryName: '玉米',
    worktime: '',
    entryregistrationno: '',
  })
  const trucks = [truck('开卡', '北林库'), truck('入库', '北林库'), truck('入库', '望奎库')]
  // Positions follow `deliverySteps`, and a step without trucks keeps its place with 0.
  expect(countSteps(trucks)).toEqual([1, 0, 2])
  expect(countSteps(trucks, '玉米', '北林库')).toEqual([1, 0, 1])
  expect(countSteps(trucks, '水稻')).toEqual([0, 0, 0])
})
