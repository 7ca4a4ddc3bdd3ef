/*
 * Runs a submission against a mocked API and checks where the user ends up. A status in the
 * response goes to the callback and leaves the page alone; a response without one, or with no data
 * at all, leads to the list of applications.
 */
import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { applyHistory, creditApply } from '@/api/plantingLoan'
import type { CreditForm, ApplicationState } from '@/api/plantingLoan'
import { reLaunch, topPage } from '@/navigation'
import { toast } from '@/utils/feedback'
import { useCreditApply } from './useCreditApply'

vi.mock('@/api/plantingLoan')
vi.mock('@/utils/feedback', async (original) => ({ ...(await original<object>()), toast: vi.fn() }))

test.each([
  [{ dataStatus: 'FIRSTAUDITING', dataId: '5' }, '/pages-message/index'],
  [{}, '/pages-finance/plantingLoan/applyRecord/index'],
  [null, '/pages-finance/plantingLoan/applyRecord/index'],
])('treats an accepted application with the data %o as a success', async (data, route) => {
  setActivePinia(createPinia())
  localStorage.clear()
  reLaunch('/pages-message/index')
  // The cases share one mock, and the first call is checked below, so calls from earlier cases
  // must go.
  vi.mocked(toast).mockClear()
  // With no earlier applications, there are no existing ids to exclude.
  vi.mocked(applyHistory).mockResolvedValue({ code: 200, data: [] })
  vi.mocked(creditApply).mockResolvedValue({ code: 200, data: data as ApplicationState })
  const onStatus = vi.fn()
  await useCreditApply(onStatus)({ customerId: '1', productId: '2', creditLimit: '60000.00' } as CreditForm, '3')
  expect(vi.mocked(toast).mock.calls[0][0]).toBe('提交成功')
  expect(onStatus).toHaveBeenCalledTimes(route === '/pages-message/index' ? 1 : 0)
  expect(topPage()!.route).toBe(route)
})
