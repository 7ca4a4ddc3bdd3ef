/*
 * Checks the arithmetic and the display texts of bonus points, mainly with values that are
 * missing, negative or unknown to the lookup tables.
 */
import { expect, it } from 'vitest'
import { toChanges, formatPoints, getShares, getTotals } from './points'

it('computes the pending points and the percentages, never below zero', () => {
  expect(getTotals({ cerealPointTotal: 100, cerealPointEffective: 30 }).pending).toBe(70)
  expect(getTotals({ cerealPointTotal: 20, cerealPointEffective: 30 }).pending).toBe(0)
  // A negative -5 counts as 0, so the 10 unused points are 100 percent. With no points at all,
  // both shares are 0 instead of a failed division.
  expect([getShares({ used: 40, unused: 60 }), getShares({ used: -5, unused: 10 }), getShares({ used: 0, unused: 0 })]).toEqual([
    { used: 40, unused: 60 },
    { used: 0, unused: 100 },
    { used: 0, unused: 0 },
  ])
  expect([formatPoints(1234.567), formatPoints(), formatPoints(-5)]).toEqual(['1,234.57', '0', '-5'])
})

it('formats changes of known and unknown kinds', () => {
  // `equityType` 9 has no name and `changeDesc` is empty, so both fall back to default texts.
  const change = {
    id: '1',
    equityType: 9,
    changePoint: 5,
    changeDesc: '',
    changeRefDoc: 'NZ1',
    entryRegistrationNumber: 'RC1',
    changeTime: '昨天',
    gmtCreate: '',
  }
  const [refund, unknownChange] = toChanges({
    changeList: [
      { ...change, changeType: 2 },
      { ...change, changeType: 7, changeRefDoc: '', changeTime: '', gmtCreate: '2026-12-24 08:09:10' },
    ],
  })
  expect(refund).toMatchObject({ label: '积分返还', sign: '+', equity: '总积分', text: '积分变更', reference: 'NZ1', time: '昨天' })
  // Without a reference document, the registration number is shown; without `changeTime`,
  // `gmtCreate` is used.
  expect(unknownChange).toMatchObject({ label: '积分变更', sign: '-', reference: '入场登记：RC1', time: '2026-12-24 08:09' })
})
