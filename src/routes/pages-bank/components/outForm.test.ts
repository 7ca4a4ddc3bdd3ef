/*
 * Checks how ticking receipts changes their status, the total weight and the errors of a
 * withdrawal. choose writes to the form it is given, and summaryOf and outErrors then read the
 * statuses and the total that it left there.
 */
import { expect, it } from 'vitest'
import type { WithdrawalApplication } from '@/api/grainBank'
import { choose, outErrors, summaryOf } from './outForm'

/**
 * Status 2 is free and 4 is chosen. Weights come as text or as numbers, and both must add up.
 */
const receipt = (warehouseId: string, warehouseAmount: string | number, status = '2') => ({
  warehouseId,
  warehouseOrderNumber: warehouseId,
  warehouseAmount,
  status,
})
/**
 * Each test builds its own application, because choose changes the form and its points.
 */
const application = () =>
  ({
    applyOutTime: '9999-12-31',
    applyOutCount: 0,
    list: [
      { warehousePoint: 'A', warehouseReceiptDTOList: [receipt('a1', '1000.5'), receipt('a2', 2000.25)] },
      { warehousePoint: 'B', warehouseReceiptDTOList: [receipt('b1', 10), receipt('b2', 20)] },
    ],
  }) as unknown as WithdrawalApplication

it('adds what is chosen, to the gram', () => {
  const form = application()
  expect(outErrors(form)).toEqual({ receipts: '请选择出库仓单', deadline: false })
  choose(form, form.list[0], ['a1', 'a2'])
  expect([form.applyOutCount, summaryOf(form.list[0])]).toEqual(['3000.75', '总共 3000.75 KG,已选择 3000.75 KG'])
})

// Without a receipt of status 4, a decided application can't tell what was chosen, so that part of
// the text is dropped.
it('says of a decided application only what its receipts still tell', () => {
  const [point] = application().list
  expect(summaryOf(point, true)).toBe('总共 3000.75 KG')
  point.warehouseReceiptDTOList[0].status = '4'
  expect(summaryOf(point, true)).toBe('总共 3000.75 KG,已选择 1000.50 KG')
})

it('takes no day that has passed meanwhile', () => {
  expect(outErrors({ ...application(), applyOutTime: '2026-01-01' }).deadline).toContain('已过')
})

// a3 has status 3, neither free nor chosen. It isn't ticked either time, so it must keep that
// status instead of becoming free.
it('changes only receipts whose tick has changed', () => {
  const form = application()
  form.list[0].warehouseReceiptDTOList.push(receipt('a3', 5, '3'))
  choose(form, form.list[0], ['a1'])
  expect(form.list[0].warehouseReceiptDTOList.map(({ status }) => status)).toEqual(['4', '2', '3'])
  choose(form, form.list[0], [])
  expect(form.list[0].warehouseReceiptDTOList.map(({ status }) => status)).toEqual(['2', '2', '3'])
})

// With a1 and b1 chosen, both points are partly chosen, which is one too many. Leaving out b2
// makes B count as fully chosen.
it('leaves at most one point half empty', () => {
  const form = application()
  choose(form, form.list[0], ['a1'])
  expect(outErrors(form).receipts).toBe(false)
  choose(form, form.list[1], ['b1'])
  expect(outErrors(form).receipts).toBe('只能有一个存储货位勾选部分仓单')
  // What never belonged to the application was never to be chosen.
  expect(outErrors(form, (id) => id !== 'b2').receipts).toBe(false)
})
