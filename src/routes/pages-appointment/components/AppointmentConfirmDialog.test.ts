/*
 * Mounts the dialog in a small Vue app and checks the promise that `open` returns. A tap on a
 * button or on the overlay settles it, and so does a newer question or unmounting. The tests open
 * the dialog through a template ref, wait for it to render, and then tap or read the rendered
 * elements.
 */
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

const findElement = (selector: string) => document.querySelector<HTMLElement>(selector)!
/**
 * The promise is wrapped in an object because an async function that returned it directly would
 * wait for the user's answer, so the test would hang before its tap.
 */
async function openDialog(question?: AppointmentQuestion) {
  const answer = dialog.value!.open(question)
  await nextTick()
  return { answer }
}

it.each([
  ['.van-dialog__confirm', true],
  ['.van-dialog__cancel', false],
  ['.van-overlay', false],
])('a tap on %s resolves with %s', async (target, expected) => {
  const { answer } = await openDialog()
  expect(findElement('.van-dialog').textContent).toBe('确认提示取消确认')
  findElement(target).click()
  expect(await answer).toBe(expected)
})

it('shows a message in parts, and a notice with one button', async () => {
  const contentParts = [{ text: '您的预约单' }, { text: '取消失败', className: 'is-danger' }]
  await openDialog({ title: '短信通知', content: '别的', contentParts, confirmText: '我已知晓', showCancel: false })
  expect(findElement('.van-dialog').textContent).toBe('短信通知您的预约单取消失败我已知晓')
  expect(findElement('.is-danger').textContent).toBe('取消失败')
})

it('resolves a pending question with false when another one opens or the page closes', async () => {
  const first = await openDialog()
  const second = await openDialog()
  expect(await first.answer).toBe(false)
  app.unmount()
  expect(await second.answer).toBe(false)
})
