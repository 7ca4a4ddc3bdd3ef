/*
 * Checks the order store against a mocked quote API: how replies become the remaining subsidy and
 * its two tips, which data counts as no subsidy, and that a failure leaves the state alone. A new
 * Pinia for each test keeps one test's subsidy out of the next.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import * as api from '@/api/optionQuote'
import { useOrderStore } from './order.store'

vi.mock('@/api/optionQuote')
const reply = <T>(data: T) => ({ code: '10000', message: '', data })

beforeEach(() => setActivePinia(createPinia()))

it('stores the remaining subsidy, and the tips for purchases and for trial quotes', async () => {
  const store = useOrderStore()
  vi.mocked(api.getOrderScore).mockResolvedValue(reply({ remainScore: 1280 }))
  await expect(store.getOrderScore()).resolves.toEqual({ remainScore: 1280 })
  expect(store.$state).toEqual({
    remainScore: 1280,
    remainScoreTips: '您有1,280元定价成本补贴，可用于定价成本抵扣，最终抵扣金额以申购后弹窗确认为准;',
    calculatorScoreTips: '',
  })

  vi.mocked(api.getOrderScorePromptForTrial).mockResolvedValue(reply({ remainScore: 900, quantity: 25 }))
  await store.getOrderScorePromptForTrial(36)
  expect(store.remainScore).toBe(900)
  expect(store.calculatorScoreTips).toBe('提示：定价成本补贴最高可抵扣900元，按照当前报价预估，其中25吨可以全额抵扣')
  // The trial quote replaces `remainScore` and its own tip only, so this tip still names the 1,280
  // of the first reply while the store holds 900.
  expect(store.remainScoreTips).toContain('1,280')
})

it.each([{ remainScore: 0 }, {}, null])('treats the data %o as no remaining subsidy', async (data) => {
  vi.mocked(api.getOrderScore).mockResolvedValue(reply(data))
  const store = useOrderStore()
  await store.getOrderScore()
  expect(store.remainScore).toBe('')
})

it('throws a failure and keeps the previous data', async () => {
  const store = useOrderStore()
  store.remainScore = 300
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const lost = new Error('lost')
  vi.mocked(api.getOrderScore).mockRejectedValue(lost)
  // `toBe` requires the same error object: it is logged and rethrown before `remainScore` is
  // assigned, so the 300 survives.
  await expect(store.getOrderScore()).rejects.toBe(lost)
  expect(store.remainScore).toBe(300)
})
