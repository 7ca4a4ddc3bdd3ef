/*
 * Checks the portal's rounding of amounts and the badge and granted flag of loan statuses.
 */
import { expect, it } from 'vitest'
import { formatWan, isGranted, getLoanBadge } from './portal'

it('formats amounts in 万 (10,000 yuan), rounded down', () => {
  // 5999 yuan is 0.5999万, which must become 0.59 and not 0.60.
  expect([formatWan(1_234_567, 2), formatWan(0, 2), formatWan(5_000_000, 0), formatWan(undefined, 2), formatWan(5999, 2)]).toEqual([
    '123.45',
    '0',
    '500',
    '--',
    '0.59',
  ])
})

// `NEW` stands for any unknown status: no text, but granted.
it.each([
  ['EFFECTIVE', '审批中', false],
  ['REFUSED', '已拒绝', false],
  ['CLOSEOFF', '已结清', true],
  ['REJECT', '驳回，待修改', false],
  ['GIVEUP', '已放弃', false],
  ['NEW', '--', true],
])('shows %s as %s', (status, text, granted) => expect([getLoanBadge(status).text, isGranted(status)]).toEqual([text, granted]))
