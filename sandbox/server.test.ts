// @vitest-environment node
import { expect, test, vi } from 'vitest'
import { post } from './testClient'

test('the sandbox reports requests to unknown endpoints, but not those of pages that were opened without an id', async () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue()
  // Still answered with 404, but adding an id after the slash would match a route, so nothing is
  // logged.
  expect(await post('order-center/api/order/futures/detail/')).toMatchObject({ code: '404' })
  expect(warn).not.toHaveBeenCalled()
  // The first matches no route even with an id added; the second lacks the trailing slash.
  for (const path of ['order-center/api/unknown/', 'order-center/api/order/futures/detail']) {
    await post(path)
    expect(warn).toHaveBeenLastCalledWith(`sandbox: nothing answers POST ${path.replace(/\/$/, '')}`)
  }
})
