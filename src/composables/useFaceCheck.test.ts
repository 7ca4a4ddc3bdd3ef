/*
 * Runs `useFaceCheck` with a fake plug-in and checks at which stage the check ends. The table's
 * cases share one test body, which also compares the calls of the camera and of the request for
 * the result. The last test sets `page.isLeft` and nothing resets it, so a test added after it
 * would start on a page that the user has left.
 */
import { expect, it, vi } from 'vitest'
import { getVendorPlugin } from '@/device/vendorPlugins'
import { Cancelled } from '@/utils/cancelled'
import { useFaceCheck } from './useFaceCheck'

/**
 * Vitest moves `vi.mock` calls to the top of the file, so the object that the mocked navigation
 * reads must be hoisted too.
 */
const page = vi.hoisted(() => ({ isLeft: false }))
vi.mock('@/device/vendorPlugins')
vi.mock('@/navigation', async (original) => ({ ...(await original<object>()), useIsCurrentPage: () => () => !page.isLeft }))

const passed = { code: '10000', message: '', data: { certifyId: 'C1' } }
const refused = { code: '0035', message: '身份证已被占用', data: null }
const resultReply = { code: '202', message: '比对不一致', data: null }

it.each([
  ['asks for the backend’s result after a passed check', passed, 1000, { stage: 'checked', reply: resultReply }],
  ['asks for the result after a failed check too, because the backend decides', passed, 2006, { stage: 'checked', reply: resultReply }],
  ['doesn’t ask for the result if the user cancelled the check', passed, 1003, { stage: 'failedOnPhone', code: 1003 }],
  ['doesn’t open the camera after a refusal', refused, undefined, { stage: 'refused', reply: refused }],
  ['doesn’t open the camera if the check’s id is missing', { ...passed, data: null }, undefined, { stage: 'refused' }],
])('%s', async (_case, startReply, code, outcome) => {
  const verify = vi.fn(async () => ({ code: code! }))
  vi.mocked(getVendorPlugin).mockReturnValue({ getMetaInfo: async () => ({ metaInfo: '{}' }), verify } as never)
  const fetchResult = vi.fn(async () => resultReply)
  expect(await useFaceCheck({ startCheck: async () => startReply, fetchResult })()).toMatchObject(outcome)
  // A case without a code expects no call of the camera. With 1003, one call with the id from the
  // start reply is expected.
  expect(verify.mock.calls).toEqual(code ? [[{ certifyId: 'C1' }]] : [])
  expect(fetchResult.mock.calls).toEqual(outcome.stage === 'checked' ? [['{}', 'C1']] : [])
})

it('doesn’t open the camera after the user has left the page', async () => {
  const verify = vi.fn()
  vi.mocked(getVendorPlugin).mockReturnValue({ getMetaInfo: async () => ({ metaInfo: '{}' }), verify } as never)
  const startCheck = async () => {
    page.isLeft = true
    return passed
  }
  await expect(useFaceCheck({ startCheck, fetchResult: async () => resultReply })()).rejects.toEqual(new Cancelled())
  expect(verify).not.toHaveBeenCalled()
})
