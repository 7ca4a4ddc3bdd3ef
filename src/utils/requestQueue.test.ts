/*
 * Runs queues with the real feedback functions and checks what each step receives, which texts the
 * user sees and how a failure ends the queue. The feedback module is only spied on, so its
 * spinners really appear in the document, and the recorded calls are cleared before each test.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { Cancelled } from './cancelled'
import * as feedback from './feedback'
import { dealCode, requestQueue } from './requestQueue'
import { checkForm } from './validate'

vi.mock('./feedback', { spy: true })
const spinnerTexts = () => vi.mocked(feedback.withSpinner).mock.calls.map(([, text]) => text)
beforeEach(() => void vi.clearAllMocks())

test('passes the result of each step to the next one', async () => {
  const saved = { code: '10000', data: { id: '7' } }
  const sign = vi.fn((reply: typeof saved) => [reply.data.id])
  const middlewareArguments: unknown[] = []
  const result = await requestQueue<string[]>([
    { req: () => checkForm([]), title: '正在校验表单' },
    { req: async () => saved, middleware: [() => 'first', (reply, previous) => middlewareArguments.push(reply, previous)] },
    { req: sign, title: '正在签署中...' },
  ])
  expect(result).toEqual(['7'])
  // The second step has no title, so it gets the default of a step, not the one of a single
  // function.
  expect(spinnerTexts()).toEqual(['正在校验表单', '正在请求中...', '正在签署中...'])
  expect(middlewareArguments).toEqual([saved, 'first'])
  await vi.waitFor(() => expect(document.querySelector('.spinner')).toBeNull())
})

// A refusal ends the queue whether it is returned or thrown. The number 200 isn't the success code
// and comes without a message, so the general text appears.
test.each([
  ['an incomplete form', () => checkForm([{ passFlag: '', msg: '请输入手机号' }]), '请输入手机号'],
  ['a refusal', async () => ({ code: '10001', message: '验证码错误' }), '验证码错误'],
  ['a success code of the finance platform', async () => ({ code: 200 }), '出了点问题，请再试一次'],
  ['a refusal that the request layer throws', () => Promise.reject({ code: 403, message: '没有权限' }), '没有权限'],
])('%s ends the queue and opens one dialog', async (_, req, message) => {
  const next = vi.fn()
  // The app's error handler shows nothing for `Cancelled`.
  await expect(requestQueue([{ req }, { req: next }])).rejects.toBeInstanceOf(Cancelled)
  expect(next).not.toHaveBeenCalled()
  expect(feedback.alert).toHaveBeenCalledExactlyOnceWith({ title: '错误', content: message })
  await vi.waitFor(() => expect(document.querySelector('.spinner')).toBeNull())
})

test('accepts a single function or an empty list', async () => {
  expect(await requestQueue(() => 1)).toBe(1)
  expect(await requestQueue([])).toBeUndefined()
  // The empty list runs no step, so the only spinner is that of the single function.
  expect(spinnerTexts()).toEqual(['正在加载...'])
})

test('dealCode shows success or refusal by the reply’s code', async () => {
  await dealCode({ code: '10000' }, '已提交')
  expect(feedback.alert).toHaveBeenCalledWith({ title: '操作成功', content: '已提交' })
  // Codes are compared strictly: the number 10000 counts as a refusal, unlike the text '10000'.
  await expect(dealCode({ code: 10000 })).rejects.toBeInstanceOf(Cancelled)
  expect(feedback.confirm).toHaveBeenCalledWith({ content: '系统异常' })
})
