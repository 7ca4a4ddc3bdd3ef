// @vitest-environment node
import { expect, it, vi } from 'vitest'
import { getNeedConfirmSettlementReceiptList } from '@/api/settlement'
import { groupContractTodos } from '../home/components/contractTodos'
import { getChosenSettlement } from './chosenSettlement'
import { summarizeDueSoon } from './dueSoon'
import { formatTimeLimits } from './formatTimeLimits'

// Vitest hoists this call above the imports, so the modules under test get the mocked requests
// too.
vi.mock('@/api/settlement')

// Half a day is told as 12 hours, and a limit without days becomes 当天.
it.each([
  [
    'days, hours for a part of a day, and the same day',
    [{ daysLimit: 3 }, { daysLimit: 0.5, hoursLimit: 12 }, {}],
    '粮3天,粮12小时,粮当天',
  ],
  ['an unreadable setting', 'x', ''],
])('time limit for choosing a settlement method: %s', (_case, limits, text) => {
  // Text such as 'x' is passed on as it is, because it must not be valid JSON.
  const remark = Array.isArray(limits) ? JSON.stringify(limits.map((limit) => ({ grainCategoryName: '粮', ...limit }))) : limits
  expect(formatTimeLimits(remark)).toBe(text)
})

// Ten days after the given time is 2024-11-20 15:00, so 14:00 counts and 16:00 doesn't. A load
// without a deadline isn't counted. The weights 0.1 and 0.2 must give exactly 0.3, which plain
// floating-point addition misses.
it('loads are due soon if the deadline is less than ten days after the backend’s time', () => {
  const createLoad = (pricingDeadlineTime?: string) => ({
    code: '',
    salePersonnelCph: '',
    datePjrq: '',
    pureWeight: 0.1,
    pricingDeadlineTime,
  })
  const loads = [
    createLoad('2024-11-20 14:00:00'),
    createLoad('2024-11-20 16:00:00'),
    createLoad(),
    { ...createLoad('2024-11-11'), pureWeight: 0.2 },
  ]
  expect(summarizeDueSoon(loads, '2024-11-10 15:00:00')).toEqual({ count: 2, tonnes: 0.3 })
})

it('contracts to sign are sorted by number, equal ones in their usual order, two on a page', () => {
  // The two fives come first and fill a page, the three follows on the next, and the zero is left
  // out.
  const pages = groupContractTodos({ orderNum: 3, futuresContractNum: 5, trovellNum: 5, futuresContractChangeNum: 0 })
  expect(pages.map((page) => page.map(({ name }) => name))).toEqual([['期货点价合同', 'Trovell合同'], ['订单签约合同']])
  expect(groupContractTodos({})).toEqual([])
})

/** Creates a sheet with `settlementStatus` 3 (in settlement), which must not count as a confirmation. */
const sheet = (entryRegistrationNumber: string, settlementConfirmStatus = 1) => ({
  entryRegistrationNumber,
  settlementConfirmStatus,
  settlementStatus: 3,
})

// If all sheets are confirmed, both codes stay in the result, and only `canConfirm` turns false.
it.each([
  ['none is confirmed', [sheet('A'), sheet('B')], ['A', 'B'], true],
  ['one is confirmed already', [sheet('A', 2), sheet('B')], ['B'], true],
  ['the request is refused', null, ['A', 'B'], true],
  ['all are confirmed', [sheet('A', 2), sheet('B', 2)], ['A', 'B'], false],
])('only loads that aren’t confirmed yet can be confirmed: %s', async (_case, data, loadCodes, canConfirm) => {
  // Null data stands for a refusal: the promise still resolves, but with code 10001. A failed
  // connection rejects instead, as in the last test.
  vi.mocked(getNeedConfirmSettlementReceiptList).mockResolvedValue({ code: data ? '10000' : '10001', message: '', data } as never)
  expect(await getChosenSettlement(['A', 'B'])).toMatchObject({ loadCodes, canConfirm })
})

it('a failed request is thrown, not treated as "no sheets"', async () => {
  vi.mocked(getNeedConfirmSettlementReceiptList).mockRejectedValue(new Error('offline'))
  // Without `await`, the test could end before the rejection is checked.
  await expect(getChosenSettlement(['A'])).rejects.toThrow('offline')
})
