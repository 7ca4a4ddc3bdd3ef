/*
 * Mounts the dialog with a parent that only listens, then drives it through its button texts and
 * its exposed `open` and `close`. The tests settle when it opens, what `confirm` carries, and when
 * closing it withdraws a running confirmation. `mount` has to come first, as it fills `app` and
 * `modal`, which the later steps and the cleanup use.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { createApp, h, nextTick, reactive, ref } from 'vue'
import type { App } from 'vue'
import { trackDialogClosing } from '@/utils/userIntent'
import CommonModal from './CommonModal.vue'

const modal = ref<{ open: () => void; close: () => void }>()
const onConfirm = vi.fn()
const onCancel = vi.fn()

let app: App
function mount(props: object): void {
  document.body.innerHTML = '<main></main>'
  // `props` is spread inside the render function, so changing a reactive object renders the dialog
  // again.
  app = createApp(() => h(CommonModal, { ref: modal, content: '是否确认', onConfirm, onCancel, ...props }))
  app.mount('main')
}
afterEach(() => {
  app.unmount()
  vi.clearAllMocks()
})

/**
 * A hidden dialog can stay in the document with `display: none`, so finding the element alone
 * proves nothing.
 */
const isShown = () => !!document.querySelector<HTMLElement>('.van-dialog:not([style*="display: none"])')
const tap = async (text: string) => {
  ;[...document.querySelectorAll('button')].find((button) => button.textContent?.includes(text))!.click()
  await nextTick()
}

it('opens when `show` changes, not when it is true from the start', async () => {
  const props = reactive({ show: true })
  mount(props)
  expect(isShown()).toBe(false)
  props.show = false
  // Without this wait, false and true would fall into one update and the dialog would see no
  // change.
  await nextTick()
  props.show = true
  await nextTick()
  expect(isShown()).toBe(true)
  await tap('取消')
  expect(onCancel).toHaveBeenCalledOnce()
  await vi.waitFor(() => expect(isShown()).toBe(false))
})

it('passes `data` on with `confirm`, and stays open with `confirmBack`', async () => {
  mount({ data: { id: '7' }, confirmBack: true, confirmText: '提交' })
  modal.value!.open()
  await nextTick()
  await tap('提交')
  expect(onConfirm).toHaveBeenCalledWith({ id: '7' })
  expect(isShown()).toBe(true)
  modal.value!.close()
  await vi.waitFor(() => expect(isShown()).toBe(false))
})

it('withdraws the running confirmation when the dialog is closed, but not the next one', async () => {
  // The promise stays pending, so the confirmation is still running when the dialog is closed.
  mount({ showClose: true, confirmAction: () => new Promise(() => {}) })
  modal.value!.open()
  await nextTick()
  const isDialogClosed = trackDialogClosing()
  await tap('确认')
  expect(isDialogClosed()).toBe(false)
  document.querySelector<HTMLElement>('[aria-label=关闭]')!.click()
  await nextTick()
  // The tracker started before the tap reports the closing; one started afterwards doesn't.
  expect([isDialogClosed(), trackDialogClosing()()]).toEqual([true, false])
})
