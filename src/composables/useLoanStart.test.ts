/*
 * Runs `openLoan` from a known page with a mocked permit reply and toast, then checks which page
 * is on top and the first toast text. A case without a reason must open the application and show
 * no toast.
 */
import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { loanPermit } from '@/api/finance'
import type { FinanceProduct } from '@/api/finance'
import { reLaunch, topPage } from '@/navigation'
import { toast } from '@/utils/feedback'
import { useLoanStart } from './useLoanStart'

vi.mock('@/api/finance')
vi.mock('@/utils/feedback')
vi.mock('@/utils/delay')
vi.mock('./useFinanceSession', () => ({ useFinanceCustomer: () => ({ awaitCustomer: async () => ({ customerId: '9' }) }) }))

const refused = { code: 500, message: '您有逾期借款，不能申请' }

// With code 200, only data that reads `false` denies: null becomes 'null' and passes. `{}` would
// pass that comparison too, so the last case shows that the code alone refuses.
test.each([
  ['a permission', { code: 200, data: true }, undefined],
  ['a successful reply without data', { code: 200, data: null }, undefined],
  ['a denial', { code: 200, data: 'false' }, '该产品暂时不能申请借款'],
  ['a refusal', { ...refused, data: null }, refused.message],
  ['a refusal with an empty record', { ...refused, data: {} }, refused.message],
])('%s: opens the loan application or shows the reason', async (_case, reply, shownReason) => {
  setActivePinia(createPinia())
  reLaunch('/pages-message/index')
  vi.mocked(toast).mockClear()
  vi.mocked(loanPermit).mockResolvedValue(reply)
  await useLoanStart().openLoan({ productId: '7' } as FinanceProduct)
  expect(topPage()!.route).toBe(shownReason ? '/pages-message/index' : '/pages-finance/applyLoan/index')
  expect(vi.mocked(toast).mock.calls[0]?.[0]).toBe(shownReason)
})
