import { expect, it } from 'vitest'
import { changesIn, pointsText, sharesOf, totalsOf } from './points'

it('knows what is not in effect yet, and never less than nothing', () => {
  expect(totalsOf({ cerealPointTotal: 100, cerealPointEffective: 30 }).ineffective).toBe(70)
  expect(totalsOf({ cerealPointTotal: 20, cerealPointEffective: 30 }).ineffective).toBe(0)
  expect([sharesOf({ used: 40, unused: 60 }), sharesOf({ used: -5, unused: 10 }), sharesOf({ used: 0, unused: 0 })]).toEqual([
    { used: 40, unused: 60 },
    { used: 0, unused: 100 },
    { used: 0, unused: 0 },
  ])
  expect([pointsText(1234.567), pointsText(), pointsText(-5)]).toEqual(['1,234.57', '0', '-5'])
})

it('reads changes of every kind', () => {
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
  const [known, other] = changesIn({
    changeList: [
      { ...change, changeType: 2 },
      { ...change, changeType: 7, changeRefDoc: '', changeTime: '', gmtCreate: '2026-12-24 08:09:10' },
    ],
  })
  expect(known).toMatchObject({ label: '积分返还', sign: '+', equity: '总积分', text: '积分变更', reference: 'NZ1', time: '昨天' })
  expect(other).toMatchObject({ label: '积分变更', sign: '-', reference: '入场登记：RC1', time: '2026-12-24 08:09' })
})
