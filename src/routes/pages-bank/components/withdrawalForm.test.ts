/*
 * These tests follow an application from the selection of receipts to its summary text and its
 * errors. `selectReceipts` changes the form it is given and recalculates `applyOutCount`, which
 * `getWithdrawalErrors` then reads, so the tests select first and check afterwards.
 */
import { expect, it } from 'vitest'
import type { WithdrawalApplication } from '@/api/grainBank'
import { selectReceipts, getWithdrawalErrors, formatSummary } from './withdrawalForm'

/**
 * Receipts start as available ('2') unless a test passes another status.
 */
const receipt = (warehouseId: string, warehouseAmount: string | number, status = '2') => ({
  warehouseId,
  warehouseOrderNumber: warehouseId,
  warehouseAmount,
  status,
})
/**
 * Builds a new form on each call, because the tests change it. The far deadline keeps the date
 * check from failing.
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

it('adds the weights of the selected receipts without rounding errors', () => {
  const form = application()
  expect(getWithdrawalErrors(form)).toEqual({ receipts: '请选择出库仓单', deadline: false })
  selectReceipts(form, form.list[0], ['a1', 'a2'])
  expect([form.applyOutCount, formatSummary(form.list[0])]).toEqual(['3000.75', '总共 3000.75 KG,已选择 3000.75 KG'])
})

it('shows the selected weight of a processed application only if its receipts are still marked as selected', () => {
  const [point] = application().list
  expect(formatSummary(point, true)).toBe('总共 3000.75 KG')
  // Status '4' marks the receipt as selected, so the selection counts as known again and the
  // second part of the text returns.
  point.warehouseReceiptDTOList[0].status = '4'
  expect(formatSummary(point, true)).toBe('总共 3000.75 KG,已选择 1000.50 KG')
})

it('rejects a deadline in the past', () => {
  expect(getWithdrawalErrors({ ...application(), applyOutTime: '2026-01-01' }).deadline).toContain('已过')
})

it('changes only the receipts that were selected or deselected', () => {
  const form = application()
  // Status '3' is neither selected nor available, so it must survive both calls below.
  form.list[0].warehouseReceiptDTOList.push(receipt('a3', 5, '3'))
  selectReceipts(form, form.list[0], ['a1'])
  expect(form.list[0].warehouseReceiptDTOList.map(({ status }) => status)).toEqual(['4', '2', '3'])
  selectReceipts(form, form.list[0], [])
  expect(form.list[0].warehouseReceiptDTOList.map(({ status }) => status)).toEqual(['2', '2', '3'])
})

it('allows only one storage point with a partial selection', () => {
  const form = application()
  // With a1 selected and a2 still available, storage point A is partly selected, which is allowed
  // once. Selecting only b1 makes B the second such point.
  selectReceipts(form, form.list[0], ['a1'])
  expect(getWithdrawalErrors(form).receipts).toBe(false)
  selectReceipts(form, form.list[1], ['b1'])
  expect(getWithdrawalErrors(form).receipts).toBe('只能有一个存储货位勾选部分仓单')
  // The check ignores b2, because the user can't select it.
  expect(getWithdrawalErrors(form, (id) => id !== 'b2').receipts).toBe(false)
})
