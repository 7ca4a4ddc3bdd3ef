import { expect, test, vi } from 'vitest'
import { navigateBack, navigateTo } from '@/navigation'
import { NoAnswer } from '@/utils/noAnswer'
import { openDialog } from './dialog'
import { confirm, toast, withSpinner, UNTIL_NEXT_TAP } from './feedback'
import { showFailure } from './showFailure'
import { UserError } from './userError'

vi.mock('./dialog', () => ({ openDialog: vi.fn() }))

const shown = () => document.querySelector('.toast')?.textContent

test('a refusal without a word of its own is told all the same', () => {
  toast('')
  expect(shown()).toBeUndefined()
  // What the backend leaves out isn't there, whatever the types say.
  toast((JSON.parse('{"code":"500"}') as { message: string }).message)
  expect(shown()).toBe('没有成功，请稍后再试')
})

test('a lost connection is told, but not over what wasn’t done for want of one', () => {
  vi.spyOn(console, 'error').mockReturnValue()
  document.querySelector('.toast')?.remove()
  showFailure(new NoAnswer('offline'))
  expect(shown()).toBe('网络连接不上，请检查信号后再试')
  toast('网络连接不上，还没有确认结算')
  showFailure(new NoAnswer('offline'))
  expect(shown()).toBe('网络连接不上，还没有确认结算')
  showFailure({ code: '10001', message: '该车已结算' })
  expect(shown()).toBe('该车已结算')
})

test('what went wrong is still told after a while, until somebody goes on', () => {
  vi.spyOn(console, 'error').mockReturnValue()
  vi.useFakeTimers()
  showFailure(new UserError('预约失败，请重试'))
  vi.advanceTimersByTime(60_000)
  expect(shown()).toBe('预约失败，请重试')
  document.body.click()
  expect(shown()).toBeUndefined()
  vi.useRealTimers()
})

test('a success that comes while the user is tapping or typing can still be read', () => {
  vi.useFakeTimers()
  toast('预约成功', UNTIL_NEXT_TAP, 'success')
  vi.advanceTimersByTime(1000)
  document.body.dispatchEvent(new Event('input', { bubbles: true }))
  expect(shown()).toBe('预约成功')
  vi.advanceTimersByTime(60_000)
  expect(shown()).toBe('预约成功')
  document.body.click()
  expect(shown()).toBeUndefined()
  vi.useRealTimers()
})

test('a question that is tapped for twice is asked once', async () => {
  const question = { content: '确定要解押吗？' }
  vi.mocked(openDialog).mockResolvedValue(true)
  expect(await Promise.all([confirm(question), confirm(question)])).toEqual([true, false])
  expect(await confirm(question)).toBe(true)
})

test('a question goes with its page', async () => {
  navigateTo('/pages-my/bank/index')
  await confirm({ content: '确定要删除吗？' })
  const matters = vi.mocked(openDialog).mock.lastCall![1]!
  expect(matters()).toBe(true)
  navigateBack()
  expect(matters()).toBe(false)
})

test('where the file of the questions can’t be had, the browser asks', async () => {
  vi.resetModules()
  vi.doMock('./dialog', () => Promise.reject(new TypeError('Failed to fetch dynamically imported module')))
  const feedback = await import('./feedback')
  const [ask, tell] = [vi.fn(() => true), vi.fn()]
  Object.assign(window, { confirm: ask, alert: tell })
  expect(await feedback.confirm({ title: '退出', content: '确定要退出吗？' })).toBe(true)
  await feedback.alert('没有收到结果')
  expect([ask.mock.calls, tell.mock.calls]).toEqual([[['退出\n\n确定要退出吗？']], [['没有收到结果']]])
})

test('the steps of one deed wait under one mark, which is read out once', async () => {
  const changes: string[] = []
  new MutationObserver((records) =>
    changes.push(...records.flatMap(({ addedNodes }) => [...addedNodes].map((node) => node.textContent!))),
  ).observe(document.body, { childList: true, subtree: true })
  for (const step of [1, 2, 3]) await withSpinner(async () => step, '提交中...')
  await vi.waitFor(() => expect(document.querySelector('.loading-mark')).toBeNull())
  expect(new Set(changes)).toEqual(new Set(['提交中...']))
  expect(changes.length).toBeLessThan(3)
})
