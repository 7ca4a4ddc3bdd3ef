/*
 * Pins down which quantities can be signed, when they must be delivered, which tip about the
 * limits appears, and how dry corn converts to wet. Quantities go in as text, so the way a number
 * is written matters too.
 */
import { expect, test } from 'vitest'
import { getDeliveryDeadline, isContractFull, isAllowedQuantity, getHigherLimitTip, prevSendCount } from './forwardRules'

const limit = { limitMin: 60, limitMax: 360 }

// Lying between 60 and 360 isn't enough: 65 fails, and so do 1e2 and 60.0, although they equal 100
// and 60.
test.each([
  ['60', true],
  ['360', true],
  ['50', false],
  ['370', false],
  ['65', false],
  ['', false],
  ['1e2', false],
  ['60.0', false],
  ['-60', false],
])('%s tonnes can be signed: %s', (quantity, allowed) => expect(isAllowedQuantity(quantity, limit)).toBe(allowed))

test('no quantity can be signed before the limits are known, and 0 tonnes never', () => {
  expect(isAllowedQuantity('60')).toBe(false)
  expect(isAllowedQuantity('0', { limitMin: 0, limitMax: 100 })).toBe(false)
})

test('a contract is full when its maximum is below its minimum, not when limits are missing', () => {
  expect(isContractFull({ limitMin: 60, limitMax: 50 })).toBe(true)
  expect(isContractFull(limit)).toBe(false)
  expect(isContractFull({ limitMin: 60 })).toBe(false)
  expect(isContractFull({})).toBe(false)
})

// The expected days fit 100 tonnes a day below 1000, 200 from 1000 and 400 from 5000, rounded up.
// So 990 tonnes take 10 days, but 1000 only 5, and the deadline moves forward at each threshold.
test.each([
  ['500', '2026-12-28'],
  ['990', '2027-01-02'],
  ['1000', '2026-12-28'],
  ['4990', '2027-01-17'],
  ['5000', '2027-01-05'],
])('%s tonnes must be delivered by %s', (quantity, day) => expect(getDeliveryDeadline('2026-12-23 08:00:00', quantity)).toBe(day))

test('the tip about a full contract takes precedence, and other limits give no tip', () => {
  const full = { ...limit, baseConversionTonnageUpperLimit: 360, emainingTradableQuantity: 360 }
  expect(getHigherLimitTip(full)).toContain('重新选择其他合约')
  expect(getHigherLimitTip({ ...full, emainingTradableQuantity: 900 })).toContain('种植证明')
  expect(getHigherLimitTip(limit)).toBe('')
})

// The quantity is divided by the dry share: 100 / 0.81 = 123.4567, shown as 123.46.
test('wet corn is rounded half up, and unknown until the dry share is known', () => {
  expect(prevSendCount('100', '0.81')).toBe('123.46')
  expect(prevSendCount('100', '')).toBe('100.00')
  expect(prevSendCount('100')).toBe('——')
  expect(prevSendCount('', '0.81')).toBe('')
})
