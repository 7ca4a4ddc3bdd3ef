import { beforeEach, expect, test, vi } from 'vitest'
import { Cancelled } from './cancelled'
import * as feedback from './feedback'
import { dealCode, requestQueue } from './requestQueue'
import { checkForm } from './validate'

vi.mock('./feedback', { spy: true })
const marks = () => vi.mocked(feedback.withSpinner).mock.calls.map(([, text]) => text)
beforeEach(() => void vi.clearAllMocks())

test('each step gets what the one before it gave', async () => {
  const saved = { code: '10000', data: { id: '7' } }
  const sign = vi.fn((reply: typeof saved) => [reply.data.id])
  const noted: unknown[] = []
  const result = await requestQueue<string[]>([
    { req: () => checkForm([]), title: '正在校验表单' },
    { req: async () => saved, middleware: [() => 'first', (reply, previous) => noted.push(reply, previous)] },
    { req: sign, title: '正在签署中...' },
  ])
  expect(result).toEqual(['7'])
  expect(marks()).toEqual(['正在校验表单', '正在请求中...', '正在签署中...'])
  expect(noted).toEqual([saved, 'first'])
  await vi.waitFor(() => expect(document.querySelector('.loading-mark')).toBeNull())
})

test.each([
  ['a form with a gap', () => checkForm([{ passFlag: '', msg: '请输入手机号' }]), '请输入手机号'],
  ['a refusal', async () => ({ code: '10001', message: '验证码错误' }), '验证码错误'],
  ['the finance platform’s code', async () => ({ code: 200 }), '出了点问题，请再试一次'],
  ['a refusal by the request layer', () => Promise.reject({ code: 403, message: '没有权限' }), '没有权限'],
])('%s ends the queue and is told once', async (_, req, message) => {
  const next = vi.fn()
  // The app's net stays silent about `Cancelled`.
  await expect(requestQueue([{ req }, { req: next }])).rejects.toBeInstanceOf(Cancelled)
  expect(next).not.toHaveBeenCalled()
  expect(feedback.alert).toHaveBeenCalledExactlyOnceWith({ title: '错误', content: message })
  await vi.waitFor(() => expect(document.querySelector('.loading-mark')).toBeNull())
})

test('a single function, or nothing at all', async () => {
  expect(await requestQueue(() => 1)).toBe(1)
  expect(await requestQueue([])).toBeUndefined()
  expect(marks()).toEqual(['正在加载...'])
})

test('a reply is told by its code', async () => {
  await dealCode({ code: '10000' }, '已提交')
  expect(feedback.alert).toHaveBeenCalledWith({ title: '操作成功', content: '已提交' })
  await expect(dealCode({ code: 10000 })).rejects.toBeInstanceOf(Cancelled)
  expect(feedback.confirm).toHaveBeenCalledWith({ content: '系统异常' })
})
