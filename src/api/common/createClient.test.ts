import { beforeEach, expect, test, vi } from 'vitest'
import request from './request'
import { createClient } from './createClient'

const ask = vi.spyOn(request, 'post')
beforeEach(() => ask.mockReset())

const area = createClient({ numbers: ['total', 'seconds'], flags: ['open'], lists: ['cars', 'rows'] })

async function read(data: unknown) {
  ask.mockResolvedValue({ code: '10000', message: '成功', data })
  return (await area.post('some/call')).data
}

test.each([
  ['a number that comes as text', { seconds: '15', rows: [{ total: '3.50' }] }, { seconds: 15, rows: [{ total: 3.5 }] }],
  ['zero, which is no less a number', { total: '0', seconds: 0 }, { total: 0, seconds: 0 }],
  ['no number: as if it weren’t there', { total: null, seconds: '' }, { total: undefined, seconds: undefined }],
  ['words where a number should be', { total: '计算中' }, { total: '计算中' }],
  [
    'flags',
    ['true', '1', 1, 'false', '0', 0, null].map((open) => ({ open })),
    [true, true, true, false, false, false, undefined].map((open) => ({ open })),
  ],
  [
    'lists that are null or have gaps, at any depth',
    { rows: [{ cars: null }, null, { cars: ['黑A1'] }] },
    { rows: [{ cars: [] }, { cars: ['黑A1'] }] },
  ],
  [
    'ids and codes, which stay texts',
    { id: '1400000000000000468', code: '007', list: null },
    { id: '1400000000000000468', code: '007', list: null },
  ],
  ['nothing, or a plain value', null, null],
])('%s', async (_, sent, got) => expect(await read(sent)).toEqual(got))

test('a bare list, as some queries give it, and a refusal without data', async () => {
  ask.mockResolvedValue([{ total: '7' }] as never)
  expect(await area.post('some/call')).toEqual([{ total: 7 }])
  const refusal = { code: '10001', message: '没有权限', data: null }
  ask.mockResolvedValue(refusal)
  expect(await area.post('some/call')).toBe(refusal)
})
