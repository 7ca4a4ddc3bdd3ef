import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { useUserStore } from '@/store/user.store'
import { Cancelled } from '@/utils/cancelled'
import { useOperation } from './useOperation'

vi.mock('./lostOperation', () => ({ operationsOf: async () => [], newOperation: async () => undefined }))

test.each([
  ['may have gone through when the session ended while it was under way', true, 'unsure'],
  ['hasn’t when the session had ended before', false, 'fail'],
])('a subscription %s', async (_case, mayBeDone, outcome) => {
  localStorage.clear()
  setActivePinia(createPinia())
  const user = useUserStore()
  Object.assign(user, { token: 'first', actingAs: '7' })
  const send = async () => {
    user.token = ''
    throw new Cancelled(mayBeDone)
  }
  const { state, submit } = useOperation({
    key: 'subscribeKestrova',
    action: '申购',
    send,
    place: { tradeContractNo: 'M1' },
    kinds: ['申购'],
  })
  await submit({})
  expect(state.value).toBe(outcome)
})
