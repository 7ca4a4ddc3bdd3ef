// @vitest-environment node
import { expect, it } from 'vitest'
import { contractTodos } from '../home/components/contractTodos'
import { dueSoon } from './dueSoon'
import { timeLimitText } from './timeLimitText'

it.each([
  [
    'days, hours for a part of a day, and the same day',
    [{ daysLimit: 3 }, { daysLimit: 0.5, hoursLimit: 12 }, {}],
    '粮3天,粮12小时,粮当天',
  ],
  ['nothing that can’t be read', 'x', ''],
])('the time to choose: %s', (_case, limits, text) => {
  const remark = Array.isArray(limits) ? JSON.stringify(limits.map((limit) => ({ grainCategoryName: '粮', ...limit }))) : limits
  expect(timeLimitText(remark)).toBe(text)
})

it('loads are due soon within ten days to the minute, by the backend’s clock', () => {
  const car = (pricingDeadlineTime?: string) => ({ code: '', salePersonnelCph: '', datePjrq: '', pureWeight: 0.1, pricingDeadlineTime })
  const cars = [car('2024-11-20 14:00:00'), car('2024-11-20 16:00:00'), car(), { ...car('2024-11-11'), pureWeight: 0.2 }]
  expect(dueSoon(cars, '2024-11-10 15:00:00')).toEqual({ count: 2, total: 0.3 })
})

it('contracts to sign: the most frequent first, equal ones in their order, two on a page', () => {
  const pages = contractTodos({ orderNum: 3, futuresContractNum: 5, trovellNum: 5, futuresContractChangeNum: 0 })
  expect(pages.map((page) => page.map(({ name }) => name))).toEqual([['期货点价合同', 'Trovell合同'], ['订单签约合同']])
  expect(contractTodos({})).toEqual([])
})
