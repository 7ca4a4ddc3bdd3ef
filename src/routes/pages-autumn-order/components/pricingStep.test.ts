/*
 * Checks which price button an order gets from its status, its number of changes and its first
 * record. Only that first record's action counts: 1 followed by 4 still allows a change, while 4
 * alone doesn't.
 */
import { expect, test } from 'vitest'
import type { ProtectionDetail } from '@/api/optionQuote'
import { getPricingStep } from './pricingStep'

/**
 * Records carry nothing but `action`, the one field of theirs that getPricingStep reads.
 */
const createRecords = (...actions: number[]) => actions.map((action) => ({ action }))

test.each([
  ['3', undefined, [], '去点价'],
  [5, 1, createRecords(1, 4), '修改申请'],
  ['5', undefined, createRecords(1), '修改申请'],
  [5, 2, createRecords(1), undefined],
  [5, 1, createRecords(4), undefined],
  [5, 0, [], undefined],
  [6, 0, createRecords(1), undefined],
])('status %s, changed %s times, records %j: the button is %s', (status, modificationCount, records, expected) => {
  const record = { status, modificationCount, orderFuturesTrovellRecordBargainingDetailDTOList: records }
  expect(getPricingStep(record as ProtectionDetail)).toBe(expected)
})
