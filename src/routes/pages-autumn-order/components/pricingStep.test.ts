import { expect, test } from 'vitest'
import type { ProtectionDetail } from '@/api/optionQuote'
import { pricingStep } from './pricingStep'

const done = (...actions: number[]) => actions.map((action) => ({ action }))

test.each([
  ['3', undefined, [], '去点价'],
  [5, 1, done(1, 4), '修改申请'],
  ['5', undefined, done(1), '修改申请'],
  [5, 2, done(1), undefined],
  [5, 1, done(4), undefined],
  [5, 0, [], undefined],
  [6, 0, done(1), undefined],
])('status %s, changed %s times, after %j: %s', (status, modificationCount, records, step) => {
  const record = { status, modificationCount, orderFuturesTrovellRecordBargainingDetailDTOList: records }
  expect(pricingStep(record as ProtectionDetail)).toBe(step)
})
