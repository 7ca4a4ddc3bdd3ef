import { expect, test, vi } from 'vitest'
import { requestPermissions } from './permissions'

const request = vi.hoisted(() => vi.fn())
vi.mock('./platform', () => ({ nativePlugin: () => ({ request }) }))

test('the phone gets one question at a time, and everybody an answer', async () => {
  const answers: (() => void)[] = []
  request.mockImplementation(({ permissions }) => new Promise((resolve) => answers.push(() => resolve({ granted: permissions }))))
  const asked = [['CAMERA'], ['CAMERA'], ['CALL_PHONE']].map(requestPermissions)
  await vi.waitFor(() => expect(answers).toHaveLength(1))
  answers[0]()
  expect(await Promise.all(asked.slice(0, 2))).toEqual([{ granted: ['CAMERA'] }, { granted: ['CAMERA'] }])
  await vi.waitFor(() => expect(answers).toHaveLength(2))
  answers[1]()
  expect(await asked[2]).toEqual({ granted: ['CALL_PHONE'] })

  requestPermissions(['CAMERA'])
  await vi.waitFor(() => expect(answers).toHaveLength(3))
})
