/*
 * Checks the messages, dialogs and spinner of the feedback functions by reading the toast and
 * spinner elements from the document. Dialogs are mocked, so the tests see only what is passed to
 * `openDialog` and what `confirm` makes of its answer. Toasts stay in the document from one step
 * to the next, and some expectations depend on that.
 */
import { expect, test, vi } from 'vitest'
import { navigateBack, navigateTo } from '@/navigation'
import { NoResponse } from '@/utils/noResponse'
import { openDialog } from './dialog'
import { confirm, toast, withSpinner, UNTIL_NEXT_TAP } from './feedback'
import { showFailure } from './showFailure'
import { UserError } from './userError'

vi.mock('./dialog', () => ({ openDialog: vi.fn() }))

const toastText = () => document.querySelector('.toast')?.textContent

// An empty text shows no toast at all, whereas an undefined one gets the general text.
test('shows a general text for a refusal without a message', () => {
  toast('')
  expect(toastText()).toBeUndefined()
  // The type says that every reply has a message, but some have none.
  toast((JSON.parse('{"code":"500"}') as { message: string }).message)
  expect(toastText()).toBe('没有成功，请稍后再试')
})

test('shows that the connection is lost, unless a toast already says what failed because of it', () => {
  vi.spyOn(console, 'error').mockReturnValue()
  // A toast left over from the previous test could keep the general connection message from
  // appearing.
  document.querySelector('.toast')?.remove()
  showFailure(new NoResponse('offline'))
  expect(toastText()).toBe('网络连接不上，请检查信号后再试')
  toast('网络连接不上，还没有确认结算')
  showFailure(new NoResponse('offline'))
  expect(toastText()).toBe('网络连接不上，还没有确认结算')
  // A refusal by the backend is news of its own, so it replaces the toast that is showing.
  showFailure({ code: '10001', message: '该车已结算' })
  expect(toastText()).toBe('该车已结算')
})

test('shows an error until the next tap', () => {
  vi.spyOn(console, 'error').mockReturnValue()
  vi.useFakeTimers()
  showFailure(new UserError('预约失败，请重试'))
  vi.advanceTimersByTime(60_000)
  expect(toastText()).toBe('预约失败，请重试')
  document.body.click()
  expect(toastText()).toBeUndefined()
  vi.useRealTimers()
})

test('keeps showing a success that appears while the user is typing', () => {
  vi.useFakeTimers()
  toast('预约成功', UNTIL_NEXT_TAP, 'success')
  vi.advanceTimersByTime(1000)
  // Typing doesn't count as the next tap; only the click further down removes the toast.
  document.body.dispatchEvent(new Event('input', { bubbles: true }))
  expect(toastText()).toBe('预约成功')
  vi.advanceTimersByTime(60_000)
  expect(toastText()).toBe('预约成功')
  document.body.click()
  expect(toastText()).toBeUndefined()
  vi.useRealTimers()
})

test('an error disappears after two seconds if the user goes on earlier', () => {
  vi.useFakeTimers()
  toast('请填写手机号', UNTIL_NEXT_TAP)
  vi.advanceTimersByTime(1000)
  // This tap comes after one second, too early to have read the text, so the toast stays until two
  // seconds have passed.
  document.body.click()
  expect(toastText()).toBe('请填写手机号')
  vi.advanceTimersByTime(1000)
  expect(toastText()).toBeUndefined()
  vi.useRealTimers()
})

// The mocked dialog always answers true, so the false comes from `confirm` itself, which turns
// down the second call while the first is open. Once that one is answered, a new call works again.
test('opens a dialog only once after a double tap', async () => {
  const texts = { content: '确定要解押吗？' }
  vi.mocked(openDialog).mockResolvedValue(true)
  expect(await Promise.all([confirm(texts), confirm(texts)])).toEqual([true, false])
  expect(await confirm(texts)).toBe(true)
})

test('closes a dialog together with its page', async () => {
  navigateTo('/pages-my/bank/index')
  await confirm({ content: '确定要删除吗？' })
  // The second argument is the check that `openDialog` watches; when it turns false, the dialog
  // closes and answers false.
  const isRelevant = vi.mocked(openDialog).mock.lastCall![1]!
  expect(isRelevant()).toBe(true)
  navigateBack()
  expect(isRelevant()).toBe(false)
})

test('uses the browser’s dialogs if the dialog’s chunk can’t be loaded', async () => {
  // The `feedback` module imported at the top is already bound to the working mock, so it must be
  // loaded afresh after the failing one is registered.
  vi.resetModules()
  vi.doMock('./dialog', () => Promise.reject(new TypeError('Failed to fetch dynamically imported module')))
  const feedback = await import('./feedback')
  const [browserConfirm, browserAlert] = [vi.fn(() => true), vi.fn()]
  Object.assign(window, { confirm: browserConfirm, alert: browserAlert })
  expect(await feedback.confirm({ title: '退出', content: '确定要退出吗？' })).toBe(true)
  await feedback.alert('没有收到结果')
  expect([browserConfirm.mock.calls, browserAlert.mock.calls]).toEqual([[['退出\n\n确定要退出吗？']], [['没有收到结果']]])
})

test('shows one spinner for successive tasks, so that it is read out once', async () => {
  const addedTexts: string[] = []
  new MutationObserver((records) =>
    addedTexts.push(...records.flatMap(({ addedNodes }) => [...addedNodes].map((node) => node.textContent!))),
  ).observe(document.body, { childList: true, subtree: true })
  // A spinner that was removed and added again for each of the three tasks would add its text at
  // least three times, hence the limit below.
  for (const step of [1, 2, 3]) await withSpinner(async () => step, '提交中...')
  await vi.waitFor(() => expect(document.querySelector('.spinner')).toBeNull())
  expect(new Set(addedTexts)).toEqual(new Set(['提交中...']))
  expect(addedTexts.length).toBeLessThan(3)
})
