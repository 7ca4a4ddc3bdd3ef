/*
 * Drives the prompt through its buttons against a mocked backend, and watches which requests it
 * sends and whether `onFinish` is called. Each test starts with the purchase P1 and a usable
 * subsidy of 900. That offer is the standing answer, so a test that needs another one sets it
 * before the step that triggers the request.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createApp, h, nextTick, ref } from 'vue'
import type { App } from 'vue'
import * as api from '@/api/optionQuote'
import { closeOverlay } from '@/navigation/overlays'
import { confirm } from '@/utils/feedback'
import { NoResponse } from '@/utils/noResponse'
import SubsidyPrompt from './SubsidyPrompt.vue'

vi.mock('@/api/optionQuote')
// Only `confirm` is replaced, so that a test can give the user's answer. The rest of the module
// stays real.
vi.mock('@/utils/feedback', async (original) => ({ ...(await original<object>()), confirm: vi.fn() }))
/**
 * The success code is a text. One of the cases below sends it as a number, and then no offer is
 * shown.
 */
const reply = <T>(data: T, code: string | number = '10000', message = '') => ({ code, message, data })
const offer = { id: 'S1', remainScore: 1280, deliveryPrice: 1482, canUseScore: 900 }
const flushPromises = () => new Promise((resolve) => setTimeout(resolve))

const onFinish = vi.fn()
const params = ref<{ id?: string; type?: number }>({})
/**
 * A closed dialog can stay in the document with `display: none`, so finding the element doesn't
 * prove that it is open.
 */
const dialog = () => {
  const element = document.querySelector<HTMLElement>('.van-dialog')
  return element && element.style.display !== 'none' ? element : null
}
const tap = async (text: string) => {
  ;[...document.querySelectorAll('button')].find((button) => button.textContent?.includes(text))!.click()
  await flushPromises()
}

let app: App
beforeEach(() => {
  // Also removes one-time answers that an earlier test left unused, so the standing offer has to
  // be set after this.
  vi.resetAllMocks()
  document.body.innerHTML = '<main></main>'
  params.value = { id: 'P1', type: 3 }
  vi.mocked(api.judgeOrderScoreConfirm).mockResolvedValue(reply(offer))
})
afterEach(() => app.unmount())

const show = async () => {
  // The parameters are read while rendering, so assigning `params.value` later passes a new
  // purchase to the mounted prompt.
  app = createApp(() => h(SubsidyPrompt, { params: params.value, onFinish }))
  app.mount('main')
  await flushPromises()
}

it('offers the subsidy, and finishes when the choice is recorded', async () => {
  await show()
  expect(api.judgeOrderScoreConfirm).toHaveBeenCalledWith({ id: 'P1', type: 3 })
  expect(dialog()?.textContent).toContain('可使用定价成本补贴900元')

  // After a refusal the dialog stays open, so the other button can still be tapped below.
  vi.mocked(api.confirmOrderScore).mockResolvedValueOnce(reply(null, '10001', '请稍后再试'))
  await tap('确认使用')
  expect(onFinish).not.toHaveBeenCalled()
  expect(document.querySelector('.toast')?.textContent).toBe('请稍后再试')

  vi.mocked(api.cancelOrderScore).mockResolvedValueOnce(reply(null))
  await tap('暂不使用')
  expect(api.cancelOrderScore).toHaveBeenCalledWith('S1')
  expect(onFinish).toHaveBeenCalledOnce()
})

it('shows the new amount if another purchase has used a part of the subsidy', async () => {
  await show()
  // The offer is requested again before the choice is recorded. It is now 305 instead of 900, so
  // the first tap only shows the new amount, and the second one confirms it.
  vi.mocked(api.judgeOrderScoreConfirm).mockResolvedValue(reply({ ...offer, canUseScore: 305 }))
  await tap('确认使用')
  expect(api.confirmOrderScore).not.toHaveBeenCalled()
  await vi.waitFor(() => expect(dialog()?.textContent).toMatch(/刚刚有变化.*可使用定价成本补贴305元/s))
  vi.mocked(api.confirmOrderScore).mockResolvedValueOnce(reply(null))
  await tap('确认使用')
  expect(onFinish).toHaveBeenCalledOnce()
})

it('finishes if the choice was recorded but the response was lost', async () => {
  await show()
  vi.mocked(api.confirmOrderScore).mockRejectedValueOnce(new Error('offline'))
  // The first answer belongs to the check before the choice, the second to the check after the
  // lost response. If no offer is left by then, the choice counts as recorded.
  vi.mocked(api.judgeOrderScoreConfirm).mockResolvedValueOnce(reply(offer)).mockResolvedValueOnce(reply(null))
  await tap('确认使用')
  await vi.waitFor(() => expect(dialog()).toBeNull())
  expect(onFinish).toHaveBeenCalledOnce()
})

it('decides nothing when the user goes back, even after a refusal, and asks again next time', async () => {
  await show()
  vi.mocked(api.cancelOrderScore).mockResolvedValueOnce(reply(null, '10001', '请稍后再试'))
  await tap('暂不使用')
  closeOverlay()
  await vi.waitFor(() => expect(dialog()).toBeNull())
  expect(api.confirmOrderScore).not.toHaveBeenCalled()
  // The one request is the refused tap; going back sends none.
  expect(api.cancelOrderScore).toHaveBeenCalledOnce()
  expect(onFinish).not.toHaveBeenCalled()

  // A new object with the same values is enough to ask again after the dialog was closed.
  params.value = { id: 'P1', type: 3 }
  await flushPromises()
  expect(dialog()?.textContent).toContain('可使用定价成本补贴900元')
})

it('ignores the other button while a choice is being recorded', async () => {
  await show()
  let respond = () => {}
  // The response is held back until `respond` is called, so the second tap falls into the time of
  // the request.
  vi.mocked(api.confirmOrderScore).mockReturnValue(new Promise((resolve) => (respond = () => resolve(reply(null)))))
  await tap('确认使用')
  await tap('暂不使用')
  respond()
  await flushPromises()
  expect(api.cancelOrderScore).not.toHaveBeenCalled()
  expect(onFinish).toHaveBeenCalledOnce()
})

it.each([
  ['there is nothing to use', reply(null)],
  ['the response has its code as a number', reply(offer, 10000)],
])('finishes at once when %s', async (_case, response) => {
  vi.mocked(api.judgeOrderScoreConfirm).mockResolvedValue(response)
  await show()
  expect(dialog()).toBeNull()
  expect(onFinish).toHaveBeenCalledOnce()
})

it('asks again for a purchase if the response was lost', async () => {
  vi.mocked(api.judgeOrderScoreConfirm).mockRejectedValueOnce(new Error('offline'))
  app = createApp(() => h(SubsidyPrompt, { params: params.value, onFinish }))
  // Without a handler, Vue would rethrow the expected error and disturb the test run.
  app.config.errorHandler = () => {}
  app.mount('main')
  await flushPromises()
  params.value = { id: 'P1', type: 3 }
  await flushPromises()
  expect(dialog()?.textContent).toContain('可使用定价成本补贴900元')
})

it('lets the seller sign without the subsidy after two taps without a response', async () => {
  // Every request fails here, not just the first, so the prompt never learns whether there is a
  // subsidy.
  vi.mocked(api.judgeOrderScoreConfirm).mockRejectedValue(new NoResponse('backendFailed'))
  const prompt = ref<{ askForDecision: () => Promise<boolean> }>()
  app = createApp(() => h(SubsidyPrompt, { ref: prompt, params: params.value, onFinish }))
  app.config.errorHandler = () => {}
  app.mount('main')
  await flushPromises()
  // When the page opened, the subsidy request failed without a message. Now it fails after a tap, so the seller gets a message.
  await expect(prompt.value!.askForDecision()).rejects.toThrow('系统繁忙')
  // From the second tap on, the seller is asked whether to go on. Declining returns false and
  // finishes nothing, and the next tap asks once more. Agreeing returns true and calls `onFinish`.
  for (const isConfirmed of [false, true]) {
    vi.mocked(confirm).mockResolvedValueOnce(isConfirmed)
    expect(await prompt.value!.askForDecision()).toBe(isConfirmed)
    expect(onFinish).toHaveBeenCalledTimes(isConfirmed ? 1 : 0)
  }
})

it('asks once for each purchase, and again if the purchase was cleared in between', async () => {
  await show()
  for (const next of [{ id: 'P1', type: 3 }, {}, { id: 'P1', type: 3 }]) {
    params.value = next
    // Without this pause Vue would combine the three changes, and the prompt would never see the
    // cleared purchase.
    await nextTick()
  }
  // One request comes from `show` and one from the last purchase. The first in the loop only
  // repeats the current one, and the empty one has nothing to ask for.
  expect(api.judgeOrderScoreConfirm).toHaveBeenCalledTimes(2)
})
