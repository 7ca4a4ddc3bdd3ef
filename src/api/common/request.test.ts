import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { uploadPDF } from '@/api/dopraOutbound'
import { uploadFinanceFile } from '@/api/finance'
import { setStorage } from '@/device/storage'
// Ends the session when the backend says so.
import '@/store/global.store'
import { useUserStore } from '@/store/user.store'
import { Cancelled } from '@/utils/cancelled'
import { promptSignIn } from '@/utils/promptSignIn'
import { NoAnswer } from '@/utils/noAnswer'
import request from './request'

vi.mock('@/utils/promptSignIn')

const fetch = vi.fn<(url: string, init: RequestInit) => Promise<Response>>()
const answer = (body: BodyInit, status = 200) => fetch.mockImplementation(async () => new Response(body, { status }))
const sent = () => {
  const [url, { method, headers, body }] = fetch.mock.lastCall!
  return { url, method, headers: headers as Record<string, string>, body }
}

beforeEach(() => {
  localStorage.clear()
  setActivePinia(createPinia())
  vi.stubGlobal('fetch', fetch)
  answer('{"code":"10000"}')
})

test('values go into the query of a GET, and beside the body of the others', async () => {
  await request.get('a/list', { page: 1, word: '玉米&豆' }, { params: { ignored: 1 } })
  expect(sent()).toMatchObject({ url: '/gw/a/list?page=1&word=%E7%8E%89%E7%B1%B3%26%E8%B1%86', body: undefined })
  await request.post('a/bind', null, { params: { openId: 'o+1' }, operFrom: 1 })
  expect(sent()).toMatchObject({ url: '/gw/a/bind?openId=o%2B1', method: 'POST', body: undefined, headers: { operFrom: '1' } })
})

test('the finance platform knows the app by its credential until there is a token', async () => {
  const ask = async (path: string) => {
    await request.get(path, {}, { type: 'finance' })
    return sent().headers.Authorization
  }
  expect(await ask('oauth/token')).toMatch(/^Basic ./)
  setStorage('auth', 'Bearer 12.ab')
  expect(await ask('api/customer')).toBe('Bearer 12.ab')
  expect(sent().url).toBe('/gw/finance-platform/api/customer')
  expect(await ask('api/dictionaries/system/APP_OPEN')).toBeUndefined()
  expect(await ask('api/warehouseReceipt/pledgeCount/81')).toBeUndefined()
})

test.each([
  ['a success, whatever the status says', '{"code":"10000"}', 500, { code: '10000' }],
  ['a refusal', '{"code":"403","message":"…"}', 200, { code: '403', message: '…' }],
  ['no word that could be taken for a reason', '{"code":"10001","message":"请求成功"}', 200, { code: '10001' }],
  ['a reason that speaks of success', '{"code":"10001","message":"没有成功"}', 200, { code: '10001', message: '没有成功' }],
  ['a text', '1.10.0', 200, '1.10.0'],
])('%s is handed on', async (_, body, status, reply) => {
  answer(body, status)
  expect(await request.post('a/b')).toEqual(reply)
})

test.each([
  ['what isn’t allowed', '{"code":403}', 200, { code: 403 }],
  ['the error page of a gateway', '<h1>502 Bad Gateway</h1>', 502, new NoAnswer('dropped')],
  ['an error that has no code', '{"status":500,"error":"Internal Server Error"}', 500, new NoAnswer('broken')],
  ['the sign-in page of a wireless network', '\n<!doctype html><title>Wi-Fi</title>', 200, new NoAnswer('busy')],
  ['nothing at all', '', 200, new NoAnswer('busy')],
  ['an answer that says nothing', 'null', 200, new NoAnswer('broken')],
  ['a limit of calls, though it looks like an expired session', '{"code":"401"}', 429, new NoAnswer('busy')],
  ['a gateway’s error in JSON', '{"status":503,"error":"Service Unavailable"}', 503, new NoAnswer('busy')],
])('%s is a failure', async (_, body, status, failure) => {
  answer(body, status)
  await expect(request.post('a/b')).rejects.toEqual(failure)
})

test('pictures travel with the session and nothing else', async () => {
  useUserStore().authorizedToken = 'first'
  answer('not JSON')
  expect(await request.upload('blob:card', true)).toBe('not JSON')
  const { url, headers, body } = sent()
  expect([url, headers]).toEqual(['/gw/user-center/api/common/upload', { 'X-access-token': 'first' }])
  expect([...(body as FormData).keys()]).toEqual(['secretFlag', 'image'])

  fetch.mockClear()
  expect(await request.showImg()).toBe('')
  expect(fetch).not.toHaveBeenCalled()
  answer('bytes')
  expect(await request.showImg('7', false)).toBe('data:image/jpg;base64, Ynl0ZXM=')
})

test('every place gets its files in its own way', async () => {
  useUserStore().token = 'session'
  setStorage('auth', 'Bearer finance')
  const upload = async (file: Promise<unknown>) => {
    await file
    const { url, headers, body } = sent()
    return [url, headers, [...(body as FormData)].map(([key, value]) => [key, typeof value === 'string' ? value : 'bytes'])]
  }
  expect(await upload(uploadFinanceFile('blob:contract', '合同.jpg'))).toEqual([
    '/gw/finance-platform/api/file/upload',
    {},
    [['file', 'bytes']],
  ])
  expect(await upload(uploadPDF(new Blob(['%PDF']), 'J1.pdf'))).toEqual([
    '/gw/user-center/api/common/upload/file/name',
    { 'X-access-token': 'session' },
    [
      ['file', 'pdf'],
      ['name', 'J1.pdf'],
      ['file', 'bytes'],
    ],
  ])
})

test('a call that takes longer than others is waited for as long as it says', async () => {
  vi.useFakeTimers()
  fetch.mockImplementation(
    (_, { signal }) => new Promise((_, reject) => signal!.addEventListener('abort', () => reject(new Error('aborted')))),
  )
  const outcomes: string[] = []
  request.post('a/quick').catch(() => outcomes.push('quick'))
  request.post('a/slow', {}, { timeout: 180_000 }).catch((error) => outcomes.push(error.message))
  await vi.advanceTimersByTimeAsync(179_000)
  expect(outcomes).toEqual(['quick'])
  await vi.advanceTimersByTimeAsync(2_000)
  expect(outcomes).toEqual(['quick', new NoAnswer('timeout').message])
  vi.useRealTimers()
})

test('what is no picture isn’t taken for one', async () => {
  answer('{"code":"10001","message":"图片不存在"}')
  expect(await request.showImg('7')).toBe('')
  answer('<h1>500 Internal Server Error</h1>', 500)
  await expect(request.showImg('7')).rejects.toEqual(new NoAnswer('broken'))
  vi.useFakeTimers()
  answer('<!doctype html><title>Wi-Fi</title>')
  const end = expect(request.showImg('7')).rejects.toEqual(new NoAnswer('busy'))
  await vi.runAllTimersAsync()
  await end
  vi.useRealTimers()
})

const cut = () => Promise.reject(new TypeError('Failed to fetch'))
const errorPage = (status: number) => async () => new Response('<h1>Error</h1>', { status })

test.each<[string, () => Promise<unknown>, (() => Promise<Response>)[], number, number]>([
  ['a question is asked again after a second', () => request.get('a'), [cut], 1, 2],
  ['and once more after three', () => request.read('a'), [errorPage(502), errorPage(500)], 4, 3],
  ['then it has failed', () => request.read('a'), [cut, cut, cut], 4, 3],
  ['a deed never is', () => request.post('a'), [cut], 9, 1],
  ['nor what does something by a GET', () => request.get('a', {}, { isWrite: true }), [cut], 9, 1],
  ['nor after a wait that was too long', () => request.get('a'), [errorPage(504)], 9, 1],
])('where an answer got lost, %s', async (_, call, answers, seconds, times) => {
  vi.useFakeTimers()
  fetch.mockClear()
  for (const one of answers) fetch.mockImplementationOnce(one)
  const end = call().then(
    () => 'answered',
    () => 'failed',
  )
  await vi.advanceTimersByTimeAsync(seconds * 1000)
  expect([await end, fetch.mock.calls.length]).toEqual([answers.length < times ? 'answered' : 'failed', times])
  vi.useRealTimers()
})

test('nobody is asked again without a connection, or for a session that has ended', async () => {
  vi.useFakeTimers()
  fetch.mockClear()
  const connection = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  fetch.mockImplementation(cut)
  await expect(request.get('a')).rejects.toThrow(NoAnswer)
  connection.mockRestore()
  const user = useUserStore()
  user.token = 'old'
  const end = expect(request.get('a')).rejects.toThrow(NoAnswer)
  user.token = 'new'
  await vi.runAllTimersAsync()
  await end
  expect(fetch).toHaveBeenCalledTimes(2)
  vi.useRealTimers()
})

test('a form that begins with a picture finds out, too, that the session has run out', async () => {
  const user = useUserStore()
  user.token = 'old'
  answer('{"code":"401"}')
  await expect(request.upload('blob:card')).rejects.toEqual(new Cancelled())
  expect(promptSignIn).toHaveBeenCalledOnce()
  expect(user.token).toBe('')
  await expect(request.upload('blob:card')).rejects.toEqual({ code: '401' })
})

test('a file that is refused isn’t taken for the file', async () => {
  const file = (body: string, type: string) =>
    fetch.mockImplementation(async () => new Response(body, { headers: { 'content-type': type } }))
  file('%PDF', 'application/pdf')
  expect((await request.download('/contract')).size).toBe(4)
  file('{"code":"401"}', 'application/json')
  await expect(request.download('/contract')).rejects.toThrow(NoAnswer)
})
