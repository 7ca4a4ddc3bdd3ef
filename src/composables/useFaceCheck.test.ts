import { expect, it, vi } from 'vitest'
import { vendorPlugin } from '@/device/vendorPlugins'
import { Cancelled } from '@/utils/cancelled'
import { useFaceCheck } from './useFaceCheck'

const page = vi.hoisted(() => ({ left: false }))
vi.mock('@/device/vendorPlugins')
vi.mock('@/navigation', async (original) => ({ ...(await original<object>()), useIsOnTop: () => () => !page.left }))

const passed = { code: '10000', message: '', data: { certifyId: 'C1' } }
const refused = { code: '0035', message: '身份证已被占用', data: null }
const verdict = { code: '202', message: '比对不一致', data: null }

it.each([
  ['a passed check is judged', passed, 1000, { stage: 'checked', reply: verdict }],
  ['so is a failed one, as the backend has the last word', passed, 2006, { stage: 'checked', reply: verdict }],
  ['a check that was left is not', passed, 1003, { stage: 'failedOnPhone', code: 1003 }],
  ['whoever is refused need not show their face', refused, undefined, { stage: 'refused', reply: refused }],
  ['nor is there a check without its id', { ...passed, data: null }, undefined, { stage: 'refused' }],
])('%s', async (_case, certified, code, outcome) => {
  const verify = vi.fn(async () => ({ code: code! }))
  vi.mocked(vendorPlugin).mockReturnValue({ getMetaInfo: async () => ({ metaInfo: '{}' }), verify } as never)
  const judge = vi.fn(async () => verdict)
  expect(await useFaceCheck({ startCheck: async () => certified, fetchResult: judge })()).toMatchObject(outcome)
  expect(verify.mock.calls).toEqual(code ? [[{ certifyId: 'C1' }]] : [])
  expect(judge.mock.calls).toEqual(outcome.stage === 'checked' ? [['{}', 'C1']] : [])
})

it('doesn’t begin once the user has left the page', async () => {
  const verify = vi.fn()
  vi.mocked(vendorPlugin).mockReturnValue({ getMetaInfo: async () => ({ metaInfo: '{}' }), verify } as never)
  const certify = async () => {
    page.left = true
    return passed
  }
  await expect(useFaceCheck({ startCheck: certify, fetchResult: async () => verdict })()).rejects.toEqual(new Cancelled())
  expect(verify).not.toHaveBeenCalled()
})
