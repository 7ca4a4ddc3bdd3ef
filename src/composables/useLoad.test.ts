/*
 * Tests what `useLoad` shows after missing records, refusals, falsy results and overlapping calls.
 * Each test gets its own page and a small app, because the composable has to run in a component's
 * setup, and then calls `load` itself and reads the refs.
 */
import { expect, it, vi } from 'vitest'
import { createApp } from 'vue'
import { navigateTo, topPage } from '@/navigation'
import { providePage } from '@/navigation/events'
import { useLoad } from './useLoad'

/** Calls `useLoad` in the setup of a new page. */
function useLoadOnNewPage<Result>(fetchResult: () => Promise<Result>, notFoundText?: string) {
  navigateTo('/pages-my/bank/index')
  const page = topPage()!
  // `mount` runs the setup synchronously, so the variable is set before the function returns.
  let loaded!: ReturnType<typeof useLoad<Result>>
  createApp({
    setup() {
      providePage(page)
      loaded = useLoad(fetchResult, notFoundText)
      return () => null
    },
  }).mount(document.createElement('div'))
  return loaded
}

it.each([null, undefined])('a result of %s ends the loading with the error that there is no such record', async (missingRecord) => {
  const { result, error, loading, load } = useLoadOnNewPage(
    async (): Promise<{ id: string } | null | undefined> => missingRecord,
    '没有找到该借款',
  )
  expect(error.value).toBeUndefined()
  await load()
  expect([result.value, loading.value]).toEqual([undefined, false])
  expect(error.value).toMatchObject({ message: '没有找到该借款' })
})

it('a result stays after a refused reload, and disappears if it no longer exists', async () => {
  const fetchResult = vi.fn<() => Promise<{ id: string } | null>>().mockResolvedValue({ id: '1' })
  const { result, error, load } = useLoadOnNewPage(fetchResult)
  await load()
  const refusal = { code: '10001', message: '系统繁忙' }
  // Rejects a single call only. The next `load` gets the null that is queued below.
  fetchResult.mockRejectedValueOnce(refusal)
  await load()
  expect([result.value, error.value]).toEqual([{ id: '1' }, refusal])
  fetchResult.mockResolvedValueOnce(null)
  await load()
  expect([result.value, error.value]).toEqual([undefined, expect.any(Error)])
})

// Guards against a check for falsy values, which would report a price of 0 as a missing record.
it('0, an empty text, false and an empty list are results, not missing records', async () => {
  for (const value of [0, '', false, []]) {
    const { result, error, load } = useLoadOnNewPage(async () => value)
    await load()
    expect([result.value, error.value]).toEqual([value, undefined])
  }
})

it('a call of load that was overtaken by another one waits for the newest response', async () => {
  const responses: ((price: number) => void)[] = []
  const { result, load } = useLoadOnNewPage(() => new Promise<number>((resolve) => responses.push(resolve)))
  const shownPrice = load().then(() => result.value)
  load()
  // The older response arrives first, and the newer one only in a later task. If the first call
  // didn't wait, `shownPrice` would be 2253 or undefined instead of 2243. Both functions must
  // already be in `responses` here, so `load` has to call the fetch function synchronously.
  responses[0](2253)
  setTimeout(() => responses[1](2243))
  expect(await shownPrice).toBe(2243)
})
