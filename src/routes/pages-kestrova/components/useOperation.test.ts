/*
 * Checks which state an operation ends in when its request is cancelled because the session is
 * over: the `mayHaveSucceeded` flag decides between "unknown" and "fail".
 */
import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { useUserStore } from '@/store/user.store'
import { Cancelled } from '@/utils/cancelled'
import { useOperation } from './useOperation'

// The records never show a new operation, so the state can only come from the thrown error.
vi.mock('./findNewOperation', () => ({ getOperationKeys: async () => [], findNewOperation: async () => undefined }))

test.each([
  ['has an unknown outcome if the session ended during the request', true, 'unknown'],
  ['fails if the session had ended before the request', false, 'fail'],
])('a subscription %s', async (_case, mayHaveSucceeded, outcome) => {
  localStorage.clear()
  setActivePinia(createPinia())
  const user = useUserStore()
  Object.assign(user, { token: 'first', actingAs: '7' })
  const send = async () => {
    user.token = ''
    throw new Cancelled({ mayHaveSucceeded })
  }
  const { state, submit } = useOperation({
    key: 'subscribeKestrova',
    action: '申购',
    send,
    recordsQuery: { tradeContractNo: 'M1' },
    kinds: ['申购'],
  })
  // `submit` stores the failure in `state` instead of rejecting.
  await submit({})
  expect(state.value).toBe(outcome)
})
