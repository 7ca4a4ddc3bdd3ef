/*
 * Mounts the card in an app with a mocked backend and takes it through one session: signed out, a
 * company, a failed reload, then a person without pledges. The steps share the store and the page,
 * so their order matters.
 */
import { createPinia, setActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { createApp, h, ref } from 'vue'
import { getPledgeCount } from '@/api/finance'
import { getCompanyInfo } from '@/api/order'
import { useUserStore } from '@/store/user.store'
import PledgeInfo from './PledgeInfo.vue'

vi.mock('@/api/finance')
vi.mock('@/api/order')
/**
 * A timer runs after the pending promise callbacks, so the mocked replies have been handled by
 * then.
 */
const flushPromises = () => new Promise((resolve) => setTimeout(resolve))
const corn = { grainName: '玉米', pledged: 120.5, noPledge: 30 }

it('shows the figures of the signed-in user, and keeps them if reloading fails', async () => {
  setActivePinia(createPinia())
  const user = useUserStore()
  const card = ref<{ query(): Promise<void> }>()
  createApp(() => h(PledgeInfo, { ref: card })).mount(document.body)
  expect(document.body.textContent).toBe('')

  vi.mocked(getCompanyInfo).mockResolvedValue({ code: '10000', message: '', data: { companyDTO: { socialCreditCode: '9123' } } } as never)
  vi.mocked(getPledgeCount).mockResolvedValueOnce({ code: 200, message: '', data: [corn] })
  // Changing the store is enough to load the figures. For type code 2 they are requested with the
  // company's credit code, for code 1 below with the user's idCardNum.
  user.$patch({ token: 'company', externalUserTypeCode: 2 })
  await flushPromises()
  expect(getPledgeCount).toHaveBeenCalledWith('9123')
  expect(document.body.textContent).toMatch(/玉米已质押120.50吨.*可质押30.00吨/)

  vi.mocked(getPledgeCount).mockRejectedValueOnce(new Error())
  // Keeps the expected error out of the test output.
  vi.spyOn(console, 'error').mockReturnValueOnce()
  await card.value!.query()
  expect(document.body.textContent).toContain('玉米')

  // Unlike a failed request, an empty list does clear the card.
  vi.mocked(getPledgeCount).mockResolvedValueOnce({ code: 200, message: '', data: [] })
  user.$patch({ token: 'person', externalUserTypeCode: 1, userInfo: { userId: '7', idCardNum: '2301' } })
  await flushPromises()
  expect(getPledgeCount).toHaveBeenLastCalledWith('2301')
  expect(document.body.textContent).toBe('')
})
