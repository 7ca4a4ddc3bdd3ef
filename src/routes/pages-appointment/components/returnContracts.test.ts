/*
 * Checks the names, numbers, green status and usage of contracts, and how the lists by kind are
 * merged into one. Much of the input has gaps or mixed types, as the functions must still return
 * something that can be shown.
 */
import { expect, test } from 'vitest'
import {
  buildAppointmentContracts,
  formatPercent,
  getContractDisplayName,
  getContractDisplayNo,
  isGreenContract,
  usageOf,
} from './returnContracts'

test.each([
  [0, '0'],
  [-5, '0'],
  [33.333, '33.3'],
  [50, '50'],
  [99.96, '100'],
  [150, '100'],
])('%d percent reads %s', (value, text) => expect(formatPercent(value)).toBe(text))

test('nothing is complete without a limit, and nothing more than complete', () => {
  // With 30 delivered, a limit of 0 skips the division, 20 gives 150 capped at 100, and 40 gives
  // 75.
  expect([0, 20, 40].map((limit) => usageOf(30, limit, 0).percent)).toEqual([0, 100, 75])
})

test('a contract has a name and a number, whatever the backend leaves out', () => {
  const name = getContractDisplayName
  expect(name({ orderModeName: '', orderMode: '一口价' }, 'summerOrders')).toBe('夏季订单')
  expect(name({ orderMode: '一口价' }, 'others')).toBe('一口价')
  expect(name({}, 'others')).toBe('合同')
  expect([getContractDisplayNo({ orderNo: 'D7' }), getContractDisplayNo({})]).toEqual(['D7', '--'])
})

test('green are the fast lane and all farm-input orders', () => {
  expect([1, '1', '0', ''].map((fastTrack) => isGreenContract({ fastTrack }, 'autumnOrders'))).toEqual([true, true, false, false])
  expect(isGreenContract({}, 'farmerOders')).toBe(true)
})

test('the lists that are there become one', () => {
  // A null list and the kinds that are absent must both be skipped.
  const init = { autumnOrders: [{ id: '1' }, { id: '2' }], farmerOders: null as never, loanProtocols: [{ id: '3' }] }
  const cards = buildAppointmentContracts(init, ({ id }, kind) => kind + id)
  expect(cards.sort()).toEqual(['autumnOrders1', 'autumnOrders2', 'loanProtocols3'])
  expect(buildAppointmentContracts(undefined, Object)).toEqual([])
})
