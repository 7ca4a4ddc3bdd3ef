import { afterEach, beforeEach, expect, it } from 'vitest'
import { createApp, h, nextTick, ref } from 'vue'
import type { App } from 'vue'
import AppointmentConfirmDialog from './AppointmentConfirmDialog.vue'
import type { AppointmentQuestion } from './AppointmentConfirmDialog.vue'

const dialog = ref<{ open: (question?: AppointmentQuestion) => Promise<boolean> }>()
let app: App
beforeEach(() => {
  document.body.innerHTML = '<main></main>'
  app = createApp(() => h(AppointmentConfirmDialog, { ref: dialog }))
  app.mount('main')
})
afterEach(() => app.unmount())

const find = (selector: string) => document.querySelector<HTMLElement>(selector)!
async function ask(question?: AppointmentQuestion) {
  const answer = dialog.value!.open(question)
  await nextTick()
  return { answer }
}

it.each([
  ['.van-dialog__confirm', true],
  ['.van-dialog__cancel', false],
  ['.van-overlay', false],
])('a tap on %s answers %s', async (target, expected) => {
  const { answer } = await ask()
  expect(find('.van-dialog').textContent).toBe('确认提示取消确认')
  find(target).click()
  expect(await answer).toBe(expected)
})

it('shows pieces in place of the message, and a notice with one button', async () => {
  const contentParts = [{ text: '您的预约单' }, { text: '取消失败', className: 'is-danger' }]
  await ask({ title: '短信通知', content: '别的', contentParts, confirmText: '我已知晓', showCancel: false })
  expect(find('.van-dialog').textContent).toBe('短信通知您的预约单取消失败我已知晓')
  expect(find('.is-danger').textContent).toBe('取消失败')
})

it('nobody waits for an answer that can no longer come', async () => {
  const first = await ask()
  const second = await ask()
  expect(await first.answer).toBe(false)
  app.unmount()
  expect(await second.answer).toBe(false)
})
