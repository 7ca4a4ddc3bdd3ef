// @vitest-environment node
import { expect, it, vi } from 'vitest'
import { getNeedConfirmSettlementReceiptList } from '@/api/settlement'
import { contractTodos } from '../home/components/contractTodos'
import { chosenSettlement } from './chosenSettlement'
import { dueSoon } from './dueSoon'
import { timeLimitText } from './timeLimitText'

vi.mock('@/api/settlement')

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

/** All are said to be in settlement. */
const sheet = (entryRegistrationNumber: string, settlementConfirmStatus = 1) => ({
  entryRegistrationNumber,
  settlementConfirmStatus,
  settlementStatus: 3,
})

it.each([
  ['none is confirmed', [sheet('A'), sheet('B')], ['A', 'B'], true],
  ['one is confirmed already', [sheet('A', 2), sheet('B')], ['B'], true],
  ['the sheets are refused', null, ['A', 'B'], true],
  ['all are confirmed', [sheet('A', 2), sheet('B', 2)], ['A', 'B'], false],
])('chosen loads may be settled as far as they aren’t confirmed yet: %s', async (_case, data, loadCodes, canConfirm) => {
  vi.mocked(getNeedConfirmSettlementReceiptList).mockResolvedValue({ code: data ? '10000' : '10001', message: '', data } as never)
  expect(await chosenSettlement(['A', 'B'])).toMatchObject({ loadCodes, canConfirm })
})

it('nothing is said of chosen loads while the answer is missing', async () => {
  vi.mocked(getNeedConfirmSettlementReceiptList).mockRejectedValue(new Error('offline'))
  await expect(chosenSettlement(['A'])).rejects.toThrow('offline')
})
