import { expect, it } from 'vitest'
import { inWan, isGranted, isOverdue, loanState } from './portal'

it('shows ten thousands, cut and not rounded', () => {
  expect([inWan(1_234_567, 2), inWan(0, 2), inWan(5_000_000, 0), inWan(undefined, 0), inWan(5999, 2)]).toEqual(['123.45', '0', '500', '--', '0.59'])
})

it('a loan is overdue in the list the day after, and in its details a day later', () => {
  const loan = { loanStatus: 'SUCCESS', expireDate: '2026-05-01', nowDate: '2026-05-02' }
  expect([isOverdue(loan), isOverdue({ ...loan, nowDate: '2026-05-01' }), isOverdue({ ...loan, loanStatus: 'CLOSEOFF' })]).toEqual([true, false, false])
  const at = (text: string) => new Date(`${text}T12:00:00`).getTime()
  expect([isOverdue(loan, at('2026-05-01')), isOverdue(loan, at('2026-05-02'))]).toEqual([false, true])
})

it.each([['EFFECTIVE', '审批中', false], ['REFUSED', '已拒绝', false], ['CLOSEOFF', '已结清', true], ['REJECT', '审批中', false], ['GIVEUP', '已放弃', false], ['NEW', '--', true]])(
  '%s reads %s',
  (status, text, granted) => expect([loanState(status).text, isGranted(status)]).toEqual([text, granted]),
)
