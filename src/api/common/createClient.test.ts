/*
 * Checks which response fields a client converts and which it leaves alone. A spy on
 * `request.post` supplies the raw reply, and the client calls that method by name, so nothing
 * reaches the network. Table rows go through `read`, which returns the converted `data`.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import request from './request'
import { createClient } from './createClient'

const post = vi.spyOn(request, 'post')
beforeEach(() => post.mockReset())

/**
 * Fields outside these lists stay as received: `code` "007" keeps its zeros, and `list` stays
 * null.
 */
const client = createClient({ numbers: ['total', 'seconds'], flags: ['open'], lists: ['cars', 'rows'] })

async function read(data: unknown) {
  post.mockResolvedValue({ code: '10000', message: '成功', data })
  return (await client.post('some/call')).data
}

test.each([
  ['a number as text', { seconds: '15', rows: [{ total: '3.50' }] }, { seconds: 15, rows: [{ total: 3.5 }] }],
  ['zero', { total: '0', seconds: 0 }, { total: 0, seconds: 0 }],
  ['a missing number', { total: null, seconds: '' }, { total: undefined, seconds: undefined }],
  ['a text instead of a number', { total: '计算中' }, { total: '计算中' }],
  [
    'flags',
    ['true', '1', 1, 'false', '0', 0, null].map((open) => ({ open })),
    [true, true, true, false, false, false, undefined].map((open) => ({ open })),
  ],
  [
    'lists that are null or contain null, at any depth',
    { rows: [{ cars: null }, null, { cars: ['黑A1'] }] },
    { rows: [{ cars: [] }, { cars: ['黑A1'] }] },
  ],
  [
    'ids and codes stay texts',
    { id: '1400000000000000468', code: '007', list: null },
    { id: '1400000000000000468', code: '007', list: null },
  ],
  ['null', null, null],
])('%s', async (_, received, converted) => expect(await read(received)).toEqual(converted))

test('converts a plain array, and leaves a refusal without data unchanged', async () => {
  // This reply has no `data`, so the client converts the array itself.
  post.mockResolvedValue([{ total: '7' }] as never)
  expect(await client.post('some/call')).toEqual([{ total: 7 }])
  const refusal = { code: '10001', message: '没有权限', data: null }
  post.mockResolvedValue(refusal)
  // `toBe` compares identity: the client converts in place and returns the object it received.
  expect(await client.post('some/call')).toBe(refusal)
})
