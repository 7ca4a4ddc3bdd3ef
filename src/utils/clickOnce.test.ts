/*
 * Checks when `clickOnce` drops a tap: while the action is still pending, or while another page
 * lies on top of the button's own page.
 */
import { expect, test, vi } from 'vitest'
import { createApp, h } from 'vue'
import { navigateBack, navigateTo, topPage } from '@/navigation'
import { providePage } from '@/navigation/events'
import { clickOnce } from './clickOnce'

test('ignores taps while the action runs, and accepts the next tap after a failure', async () => {
  let fail!: (reason: Error) => void
  const send = vi.fn<(id: string) => Promise<void>>(() => new Promise((_, reject) => (fail = reject)))
  const submit = clickOnce(send)
  const first = submit('7')
  submit('7')
  submit('7')
  expect(send).toHaveBeenCalledExactlyOnceWith('7')

  // The rejection has to be awaited before the next tap, because the page stays marked as busy
  // until the wrapper's `finally` has run.
  fail(new Error('offline'))
  await expect(first).rejects.toThrow('offline')
  submit('8')
  expect(send).toHaveBeenLastCalledWith('8')
})

test('ignores taps while another page covers the page of the button', async () => {
  navigateTo('/pages-my/bank/index')
  const page = topPage()!
  const submit = vi.fn(() => void navigateTo('/pages-agreement/qualify-info'))
  let tap!: () => Promise<void>
  const Button = {
    setup() {
      tap = clickOnce(submit)
      return () => null
    },
  }
  createApp({
    setup() {
      providePage(page)
      return () => h(Button)
    },
  }).mount(document.createElement('div'))

  // The action returns at once, so the second tap isn't dropped for being busy; it is ignored only
  // because the newly opened page is now on top.
  await tap()
  await tap()
  expect(submit).toHaveBeenCalledTimes(1)
  navigateBack()
  await tap()
  expect(submit).toHaveBeenCalledTimes(2)
})
