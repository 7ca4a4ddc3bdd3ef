import { expect, it } from 'vitest'
import { inWan, isGranted, loanState } from './portal'

it('shows ten thousands, cut and not rounded', () => {
  expect([inWan(1_234_567, 2), inWan(0, 2), inWan(5_000_000, 0), inWan(undefined, 2), inWan(5999, 2)]).toEqual([
    '123.45',
    '0',
    '500',
    '--',
    '0.59',
  ])
})

it.each([
  ['EFFECTIVE', '审批中', false],
  ['REFUSED', '已拒绝', false],
  ['CLOSEOFF', '已结清', true],
  ['REJECT', '驳回，待修改', false],
  ['GIVEUP', '已放弃', false],
  ['NEW', '--', true],
])('%s reads %s', (status, text, granted) => expect([loanState(status).text, isGranted(status)]).toEqual([text, granted]))
