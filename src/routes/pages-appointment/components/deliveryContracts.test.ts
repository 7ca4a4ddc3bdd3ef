/*
 * Checks the names, numbers, green flag, usage figures and joined lists of delivery contracts with
 * small literal inputs that no two tests share.
 */
import { expect, test } from 'vitest'
import {
  buildAppointmentContracts,
  formatPercent,
  getContractDisplayName,
  getContractDisplayNo,
  isGreenContract,
  createUsage,
} from './deliveryContracts'

test.each([
  [0, '0'],
  [-5, '0'],
  [33.333, '33.3'],
  [50, '50'],
  [99.96, '100'],
  [150, '100'],
])('formats %d percent as %s', (value, text) => expect(formatPercent(value)).toBe(text))

test('usage is 0 percent without a limit, and never more than 100 percent', () => {
  // 30 of 0 skips the division, 30 of 20 would be 150 and is capped, and 30 of 40 is 75.
  expect([0, 20, 40].map((limit) => createUsage(30, limit, 0).percent)).toEqual([0, 100, 75])
})

test('a contract has a name and a number, even if the backend sends none', () => {
  const name = getContractDisplayName
  // An empty mode name counts as missing, and the name of the kind goes before orderMode.
  expect(name({ orderModeName: '', orderMode: '一口价' }, 'summerOrders')).toBe('夏季订单')
  expect(name({ orderMode: '一口价' }, 'others')).toBe('一口价')
  expect(name({}, 'others')).toBe('合同')
  expect([getContractDisplayNo({ orderNo: 'D7' }), getContractDisplayNo({})]).toEqual(['D7', '--'])
})

test('contracts with the fast track and all farm-input orders are green', () => {
  expect([1, '1', '0', ''].map((fastTrack) => isGreenContract({ fastTrack }, 'autumnOrders'))).toEqual([true, true, false, false])
  expect(isGreenContract({}, 'farmerOders')).toBe(true)
})

test('joins the lists that exist', () => {
  const sellerData = { autumnOrders: [{ id: '1' }, { id: '2' }], farmerOders: null as never, loanProtocols: [{ id: '3' }] }
  const cards = buildAppointmentContracts(sellerData, ({ id }, kind) => kind + id)
  // Sorted because the order of the kinds isn't under test; the null list is skipped.
  expect(cards.sort()).toEqual(['autumnOrders1', 'autumnOrders2', 'loanProtocols3'])
  expect(buildAppointmentContracts(undefined, Object)).toEqual([])
})
