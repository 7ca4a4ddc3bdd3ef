import { expect, it, vi } from 'vitest'
import { createApp } from 'vue'
import { navigateTo, topPage } from '@/navigation'
import { providePage } from '@/navigation/events'
import { NoAnswer } from '@/utils/noAnswer'
import { useLoad } from './useLoad'

/** On a page of its own, as the app has it. */
function onPage<Result>(ask: () => Promise<Result>, nothing?: string) {
  navigateTo('/pages-my/bank/index')
  const page = topPage()!
  let loaded!: ReturnType<typeof useLoad<Result>>
  createApp({
    setup() {
      providePage(page)
      loaded = useLoad(ask, nothing)
      return () => null
    },
  }).mount(document.createElement('div'))
  return loaded
}

it.each([null, undefined])('an answer of %s isn’t waited for any longer: there is no such record', async (nothing) => {
  const { result, error, loading, load } = onPage(async (): Promise<{ id: string } | null | undefined> => nothing, '没有找到该借款')
  expect(error.value).toBeUndefined()
  await load()
  expect([result.value, loading.value]).toEqual([undefined, false])
  expect(error.value).toMatchObject({ message: '没有找到该借款' })
})

it('a record that has gone meanwhile isn’t shown any longer, one that couldn’t be asked for is', async () => {
  const ask = vi.fn<() => Promise<{ id: string } | null>>().mockResolvedValue({ id: '1' })
  const { result, error, load } = onPage(ask)
  await load()
  const refusal = { code: '10001', message: '系统繁忙' }
  ask.mockRejectedValueOnce(refusal)
  await load()
  expect([result.value, error.value]).toEqual([{ id: '1' }, refusal])
  ask.mockResolvedValueOnce(null)
  await load()
  expect([result.value, error.value]).toEqual([undefined, expect.any(Error)])
})

it('rows that are refused now are shown no longer, those that couldn’t be asked for are', async () => {
  const ask = vi.fn(async () => ['A'])
  const { result, error, load } = onPage(ask)
  await load()
  ask.mockRejectedValueOnce(new NoAnswer('offline'))
  await load()
  expect([result.value, error.value]).toEqual([['A'], expect.any(NoAnswer)])
  ask.mockRejectedValueOnce({ code: '10001', message: '暂无数据' })
  await load()
  expect([result.value, Object(error.value).message]).toEqual([undefined, '暂无数据'])
})

it('nothing of a number or a list is an answer all the same', async () => {
  for (const answer of [0, '', false, []]) {
    const { result, error, load } = onPage(async () => answer)
    await load()
    expect([result.value, error.value]).toEqual([answer, undefined])
  }
})

it('whoever waits for an answer that was overtaken waits for the newest', async () => {
  const answers: ((price: number) => void)[] = []
  const { result, load } = onPage(() => new Promise<number>((resolve) => answers.push(resolve)))
  const read = load().then(() => result.value)
  load()
  answers[0](2253)
  setTimeout(() => answers[1](2243))
  expect(await read).toBe(2243)
})
