/*
 * Sends requests through the real request layer and user store while `fetch` is a mock, then
 * compares what was sent with what the caller gets. Unless a test sets another answer, `fetch`
 * returns a success. Where a wait is tested, the request starts under fake timers and its promise
 * gets its handlers before the clock advances, so that no rejection goes unhandled. Tests that
 * count requests clear the earlier calls first.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { uploadPDF } from '@/api/dopraOutbound'
import { uploadFinanceFile } from '@/api/finance'
import { setStorage } from '@/device/storage'
// Imported for its side effect: it connects the session to the request layer.
import '@/store/global.store'
import { useUserStore } from '@/store/user.store'
import { Cancelled } from '@/utils/cancelled'
import { promptSignIn } from '@/utils/promptSignIn'
import { NoResponse } from '@/utils/noResponse'
import request from './request'

vi.mock('@/utils/promptSignIn')

const fetch = vi.fn<(url: string, init: RequestInit) => Promise<Response>>()
/**
 * Creates a new Response for each call, because a body can be read only once, and uploads and
 * retries call `fetch` repeatedly.
 */
const mockResponse = (body: BodyInit, status = 200) => fetch.mockImplementation(async () => new Response(body, { status }))
const lastRequest = () => {
  const [url, { method, headers, body }] = fetch.mock.lastCall!
  return { url, method, headers: headers as Record<string, string>, body }
}

beforeEach(() => {
  localStorage.clear()
  setActivePinia(createPinia())
  vi.stubGlobal('fetch', fetch)
  mockResponse('{"code":"10000"}')
})

test('sends values in the query of a GET, and `params` in the query of other methods', async () => {
  // The & in the word must become %26, or it would start another parameter. `params` has no effect
  // on a GET.
  await request.get('a/list', { page: 1, word: '玉米&豆' }, { params: { ignored: 1 } })
  expect(lastRequest()).toMatchObject({ url: '/gw/a/list?page=1&word=%E7%8E%89%E7%B1%B3%26%E8%B1%86', body: undefined })
  // An unencoded + in a query is commonly read as a space, so it is sent as %2B. The data null
  // means no body.
  await request.post('a/bind', null, { params: { openId: 'o+1' }, operFrom: 1 })
  expect(lastRequest()).toMatchObject({ url: '/gw/a/bind?openId=o%2B1', method: 'POST', body: undefined, headers: { operFrom: '1' } })
})

test('finance requests use the app’s credential until there is a token', async () => {
  const ask = async (path: string) => {
    await request.get(path, {}, { type: 'finance' })
    return lastRequest().headers.Authorization
  }
  expect(await ask('oauth/token')).toMatch(/^Basic ./)
  setStorage('auth', 'Bearer 12.ab')
  expect(await ask('api/customer')).toBe('Bearer 12.ab')
  expect(lastRequest().url).toBe('/gw/finance-platform/api/customer')
  // These two paths get no Authorization header, although a token is stored by now.
  expect(await ask('api/dictionaries/system/APP_OPEN')).toBeUndefined()
  expect(await ask('api/warehouseReceipt/pledgeCount/81')).toBeUndefined()
})

// A JSON body with a code counts as the backend's reply even with status 500. '请求成功' has two
// characters before '成功' and matches `SUCCESS_TEXT`, so it is deleted; '没有成功' contains '没', which
// the pattern excludes, so it stays.
test.each([
  ['a success, whatever the HTTP status', '{"code":"10000"}', 500, { code: '10000' }],
  ['a refusal', '{"code":"403","message":"…"}', 200, { code: '403', message: '…' }],
  ['a failure without its misleading success message', '{"code":"10001","message":"请求成功"}', 200, { code: '10001' }],
  ['a reason that contains the word success', '{"code":"10001","message":"没有成功"}', 200, { code: '10001', message: '没有成功' }],
  ['a text', '1.10.0', 200, '1.10.0'],
])('returns %s', async (_, body, status, reply) => {
  mockResponse(body, status)
  expect(await request.post('a/b')).toEqual(reply)
})

// The statuses 429, 502 and 503 are judged before the body is read, so the code 401 in a 429
// doesn't end the session. The number 403 is thrown as the reply itself, while the text '403'
// above is returned.
test.each([
  ['a missing permission', '{"code":403}', 200, { code: 403 }],
  ['the error page of a gateway', '<h1>502 Bad Gateway</h1>', 502, new NoResponse('lostByGateway')],
  ['an error without a code', '{"status":500,"error":"Internal Server Error"}', 500, new NoResponse('backendFailed')],
  ['the sign-in page of a wireless network', '\n<!doctype html><title>Wi-Fi</title>', 200, new NoResponse('busy')],
  ['an empty response', '', 200, new NoResponse('busy')],
  ['the response null', 'null', 200, new NoResponse('backendFailed')],
  ['a rate limit that looks like an expired session', '{"code":"401"}', 429, new NoResponse('busy')],
  ['a gateway’s error in JSON', '{"status":503,"error":"Service Unavailable"}', 503, new NoResponse('busy')],
])('rejects on %s', async (_, body, status, failure) => {
  mockResponse(body, status)
  // A POST is sent once, so these failures arrive without the waits between retries. The checks
  // for HTML and an empty body also don't apply to a plain GET.
  await expect(request.post('a/b')).rejects.toEqual(failure)
})

test('sends pictures with the session token and no other header', async () => {
  useUserStore().authorizedToken = 'first'
  // `uploadFile` first fetches the local URL with the same mock, so this text is both the content
  // of the picture and the answer to the upload.
  mockResponse('not JSON')
  expect(await request.upload('blob:card', true)).toBe('not JSON')
  const { url, headers, body } = lastRequest()
  expect([url, headers]).toEqual(['/gw/user-center/api/common/upload', { 'X-access-token': 'first' }])
  expect([...(body as FormData).keys()]).toEqual(['secretFlag', 'image'])

  fetch.mockClear()
  expect(await request.showImg()).toBe('')
  expect(fetch).not.toHaveBeenCalled()
  mockResponse('bytes')
  // The first byte is neither { nor <, so the response counts as a picture. `readAsDataUrl` adds
  // the space after the comma.
  expect(await request.showImg('7', false)).toBe('data:image/jpg;base64, Ynl0ZXM=')
})

test('sends files with the form fields that each endpoint expects', async () => {
  useUserStore().token = 'session'
  setStorage('auth', 'Bearer finance')
  const upload = async (file: Promise<unknown>) => {
    await file
    const { url, headers, body } = lastRequest()
    // A list of entries keeps the order and repeated names; an object would lose the first of the
    // two `file` fields of `uploadPDF`.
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

test('uses the timeout of the request if it has one', async () => {
  vi.useFakeTimers()
  // Never answers, and rejects only when the timeout aborts the request. The aborted signal then
  // gives the reason `timeout`.
  fetch.mockImplementation(
    (_, { signal }) => new Promise((_, reject) => signal!.addEventListener('abort', () => reject(new Error('aborted')))),
  )
  const outcomes: string[] = []
  request.post('a/quick').catch(() => outcomes.push('quick'))
  request.post('a/slow', {}, { timeout: 180_000 }).catch((error) => outcomes.push(error.message))
  await vi.advanceTimersByTimeAsync(179_000)
  expect(outcomes).toEqual(['quick'])
  await vi.advanceTimersByTimeAsync(2_000)
  expect(outcomes).toEqual(['quick', new NoResponse('timeout').message])
  vi.useRealTimers()
})

test('returns an empty text if a picture is refused, and rejects on an HTML page', async () => {
  mockResponse('{"code":"10001","message":"图片不存在"}')
  expect(await request.showImg('7')).toBe('')
  mockResponse('<h1>500 Internal Server Error</h1>', 500)
  // `backendFailed` is retryable and the timers are real here, so the rejection comes after waits
  // of 1 and 3 seconds.
  await expect(request.showImg('7')).rejects.toEqual(new NoResponse('backendFailed'))
  vi.useFakeTimers()
  mockResponse('<!doctype html><title>Wi-Fi</title>')
  const end = expect(request.showImg('7')).rejects.toEqual(new NoResponse('busy'))
  await vi.runAllTimersAsync()
  await end
  vi.useRealTimers()
})

const failToConnect = () => Promise.reject(new TypeError('Failed to fetch'))
const errorPage = (status: number) => async () => new Response('<h1>Error</h1>', { status })

// The columns after the call are the lost answers, the seconds to advance and the expected number
// of requests. Once the lost answers are used up, the default success follows. The second row
// fails at 0 and 1 seconds and succeeds at 1 + 3 = 4 seconds, with three requests. 9 seconds
// exceed both waits together, so a retry would be noticed.
test.each<[string, () => Promise<unknown>, (() => Promise<Response>)[], number, number]>([
  ['a read request is retried after one second', () => request.get('a'), [failToConnect], 1, 2],
  ['it is retried again after three more seconds', () => request.read('a'), [errorPage(502), errorPage(500)], 4, 3],
  ['a read request fails after the third attempt', () => request.read('a'), [failToConnect, failToConnect, failToConnect], 4, 3],
  ['a write request is never retried', () => request.post('a'), [failToConnect], 9, 1],
  ['a GET that writes is never retried', () => request.get('a', {}, { isWrite: true }), [failToConnect], 9, 1],
  ['a read request isn’t retried after a gateway timeout', () => request.get('a'), [errorPage(504)], 9, 1],
])('if the response is lost, %s', async (_, call, answers, seconds, times) => {
  vi.useFakeTimers()
  fetch.mockClear()
  for (const response of answers) fetch.mockImplementationOnce(response)
  const end = call().then(
    () => 'answered',
    () => 'failed',
  )
  await vi.advanceTimersByTimeAsync(seconds * 1000)
  // The call succeeds only if more requests were sent than answers were lost: 1 < 2 is answered, 3
  // < 3 fails.
  expect([await end, fetch.mock.calls.length]).toEqual([answers.length < times ? 'answered' : 'failed', times])
  vi.useRealTimers()
})

test('doesn’t retry offline, or after the session has ended', async () => {
  vi.useFakeTimers()
  fetch.mockClear()
  const connection = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  fetch.mockImplementation(failToConnect)
  // Being offline before and after the attempt gives the reason `unsent`, which isn't retried, so
  // no timer has to advance.
  await expect(request.get('a')).rejects.toThrow(NoResponse)
  connection.mockRestore()
  const user = useUserStore()
  user.token = 'old'
  const end = expect(request.get('a')).rejects.toThrow(NoResponse)
  // The request has already noted the old token, because it runs synchronously up to `fetch`.
  // After the first wait the tokens differ, so no second attempt follows.
  user.token = 'new'
  await vi.runAllTimersAsync()
  await end
  expect(fetch).toHaveBeenCalledTimes(2)
  vi.useRealTimers()
})

test('an expired session also ends when a picture is uploaded', async () => {
  const user = useUserStore()
  user.token = 'old'
  mockResponse('{"code":"401"}')
  await expect(request.upload('blob:card')).rejects.toEqual(new Cancelled())
  expect(promptSignIn).toHaveBeenCalledOnce()
  expect(user.token).toBe('')
  // The first upload cleared the token. Without one there is no session to cancel, so the caller
  // gets the refusal itself.
  await expect(request.upload('blob:card')).rejects.toEqual({ code: '401' })
})

test('rejects a download if the response is a refusal instead of a file', async () => {
  // The content type matters, because `download` checks the type of the Blob and never parses the
  // body. So the code 401 below doesn't end the session.
  const file = (body: string, type: string) =>
    fetch.mockImplementation(async () => new Response(body, { headers: { 'content-type': type } }))
  file('%PDF', 'application/pdf')
  expect((await request.download('/contract')).size).toBe(4)
  file('{"code":"401"}', 'application/json')
  await expect(request.download('/contract')).rejects.toThrow(NoResponse)
})
