import { expect, test } from 'vitest'
import { deliveryDeadline, isUsedUp, mayBeSigned, moreTip, prevSendCount } from './forwardRules'

const limit = { limitMin: 60, limitMax: 360 }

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
])('%s tonnes may be signed: %s', (quantity, allowed) => expect(mayBeSigned(quantity, limit)).toBe(allowed))

test('nothing is signed before the limits are known, nor for no grain', () => {
  expect(mayBeSigned('60')).toBe(false)
  expect(mayBeSigned('0', { limitMin: 0, limitMax: 100 })).toBe(false)
})

test('a contract is used up once it takes less than the least, not where its limits are missing', () => {
  expect(isUsedUp({ limitMin: 60, limitMax: 50 })).toBe(true)
  expect(isUsedUp(limit)).toBe(false)
  expect(isUsedUp({ limitMin: 60 })).toBe(false)
  expect(isUsedUp({})).toBe(false)
})

test.each([
  ['500', '2026-12-28'],
  ['990', '2027-01-02'],
  ['1000', '2026-12-28'],
  ['4990', '2027-01-17'],
  ['5000', '2027-01-05'],
])('%s tonnes are delivered by %s', (quantity, day) => expect(deliveryDeadline('2026-12-23 08:00:00', quantity)).toBe(day))

test('a full contract is the tip that counts, and none is left over for other limits', () => {
  const full = { ...limit, baseConversionTonnageUpperLimit: 360, emainingTradableQuantity: 360 }
  expect(moreTip(full)).toContain('重新选择其他合约')
  expect(moreTip({ ...full, emainingTradableQuantity: 900 })).toContain('种植证明')
  expect(moreTip(limit)).toBe('')
})

test('wet corn is rounded half up, and unknown until its share is told', () => {
  expect(prevSendCount('100', '0.81')).toBe('123.46')
  expect(prevSendCount('100', '')).toBe('100.00')
  expect(prevSendCount('100')).toBe('——')
  expect(prevSendCount('', '0.81')).toBe('')
})
