/*
 * Keeps each plug-in request open until the test answers it, so the length of `respond` tells how
 * many requests were sent.
 */
import { expect, test, vi } from 'vitest'
import { requestPermissions } from './permissions'

const request = vi.hoisted(() => vi.fn())
vi.mock('./platform', () => ({ getNativePlugin: () => ({ request }) }))

test('sends one permission request at a time, and equal requests share the response', async () => {
  const respond: (() => void)[] = []
  request.mockImplementation(({ permissions }) => new Promise((resolve) => respond.push(() => resolve({ granted: permissions }))))
  const results = [['CAMERA'], ['CAMERA'], ['CALL_PHONE']].map(requestPermissions)
  // Three calls lead to one request: the second shares the first one's promise, and the third
  // waits for it.
  await vi.waitFor(() => expect(respond).toHaveLength(1))
  respond[0]()
  expect(await Promise.all(results.slice(0, 2))).toEqual([{ granted: ['CAMERA'] }, { granted: ['CAMERA'] }])
  await vi.waitFor(() => expect(respond).toHaveLength(2))
  respond[1]()
  expect(await results[2]).toEqual({ granted: ['CALL_PHONE'] })

  // The answered request has left the map, so an equal one is sent again.
  requestPermissions(['CAMERA'])
  await vi.waitFor(() => expect(respond).toHaveLength(3))
})
