import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createApp, h } from 'vue'
import { NoAnswer } from '@/api/common/request'
import { navigateBack, navigateTo, topPage } from '@/navigation'
import type { PageQuery } from '@/navigation'
import { providePage } from '@/navigation/events'
import { useUserStore } from '@/store/user.store'
import { Cancelled } from '@/utils/cancelled'
import { openDialog } from '@/utils/dialog'
import { useCommitment } from './useCommitment'

vi.mock('@/utils/dialog', () => ({ openDialog: vi.fn() }))

const ok = (data: unknown = null) => ({ code: '10000', message: '', data })
const lost = () => Promise.reject(new NoAnswer('offline'))

/** The backend: what it has carried out, and how it answers the next calls. */
const orders: number[] = []
const carryOut = (price: number) => ok({ id: orders.push(price) })
const send = vi.fn()
const find = vi.fn()
const next = vi.fn()
const refresh = vi.fn()
const told = () => vi.mocked(openDialog).mock.calls.map(([{ content }]) => content)

type Order = (price: number) => Promise<void>

/** On a page of its own, as the app has it. */
function onPage(
  changes: Partial<Parameters<typeof useCommitment<number, unknown, unknown, unknown>>[0]> = {},
  about: PageQuery = {},
  use = useCommitment,
): Order {
  navigateTo('/pages-my/bank/index', about)
  const page = topPage()!
  let order!: Order
  const content = {
    setup() {
      order = use({ deed: '点价', place: '点价记录', send, find, next, refresh, ...changes })
      return () => null
    },
  }
  createApp({ setup: () => (providePage(page), () => h(content)) }).mount(document.createElement('div'))
  return order
}

beforeEach(() => {
  localStorage.clear()
  setActivePinia(createPinia())
  orders.length = 0
  vi.resetAllMocks()
  send.mockImplementation(async (price: number) => carryOut(price))
  find.mockImplementation(async (price: number) => orders.includes(price) && { id: orders.indexOf(price) + 1 })
})
afterEach(() => document.querySelector('.toast')?.remove())

test('an accepted wish leads on, once however often it is tapped, also before the page has gone', async () => {
  let leave!: () => void
  next.mockReturnValue(new Promise<void>((resolve) => (leave = resolve)))
  const order = onPage()
  const first = order(2300)
  order(2300)
  await vi.waitFor(() => expect(next).toHaveBeenCalledExactlyOnceWith({ id: 1 }, 2300))
  order(2300)
  leave()
  await first
  expect(orders).toEqual([2300])
})

test.each([
  [false, '额度不足', []],
  [true, undefined, ['额度不足']],
])('a refusal is told, and the next try is sent at once (to be read: %s)', async (notice, thrown, read) => {
  const order = onPage({ notice })
  send.mockResolvedValueOnce({ code: '10001', message: '额度不足', data: null })
  expect(await order(2300).catch(({ message }) => message)).toBe(thrown)
  expect(told()).toEqual(read)
  expect(refresh).toHaveBeenCalledOnce()
  await order(2300)
  expect([orders, find.mock.calls]).toEqual([[2300], []])
})

test('a lost answer to what was carried out counts as success', async () => {
  const order = onPage()
  send.mockImplementationOnce((price: number) => (carryOut(price), lost()))
  await order(2300)
  expect(next).toHaveBeenCalledExactlyOnceWith({ id: 1 }, 2300)
})

test('what never arrived is told, and sent again; what arrived late is found', async () => {
  const order = onPage()
  send.mockImplementationOnce(lost).mockImplementationOnce(lost)
  await expect(order(2300)).rejects.toThrow('点价失败，请重试')
  await expect(order(2300)).rejects.toThrow('点价失败，请重试')
  expect([send.mock.calls.length, next.mock.calls]).toEqual([2, []])
  carryOut(2300)
  await order(2300)
  expect([send.mock.calls.length, next.mock.calls]).toEqual([2, [[{ id: 1 }, 2300]]])
})

test('as long as nobody can tell what became of it, nothing is sent', async () => {
  const order = onPage()
  send.mockImplementationOnce((price: number) => (carryOut(price), lost()))
  find.mockImplementationOnce(lost).mockImplementationOnce(lost)
  await order(2300).catch(() => {})
  await order(2300).catch(() => {})
  expect(told()).toEqual(Array(2).fill(expect.stringContaining('没有收到点价的结果，可能已经成功。请先到“点价记录”查看')))
  expect(next).not.toHaveBeenCalled()
  await order(2300)
  expect([orders, next.mock.calls]).toEqual([[2300], [[{ id: 1 }, 2300]]])
})

test.each([
  ['was carried out, is sent after the seller has read so', true, [2300, 2400], 1],
  ['never arrived, is sent at once', false, [2400], 0],
])('another wish after one that %s', async (_case, arrived, all, notes) => {
  const order = onPage()
  send.mockImplementationOnce((price: number) => (arrived && carryOut(price), lost()))
  find.mockImplementationOnce(lost)
  await order(2300).catch(() => {})
  vi.mocked(openDialog).mockClear()
  await order(2400)
  expect(told()).toEqual(Array(notes).fill(expect.stringContaining('上一次点价已经成功')))
  if (arrived) await order(2400)
  expect(orders).toEqual(all)
  expect(next).toHaveBeenCalledExactlyOnceWith({ id: all.length }, 2400)
})

test.each([
  ['the same again waits for the first', 2300, [2300], [], 1],
  ['something else is sent after the seller has read of the first', 2400, [2300], [expect.stringContaining('上一次点价已经成功')], 0],
  ['so is the same for another record', 2300, [2300], [expect.stringContaining('上一次点价已经成功')], 0, { id: '2' }],
])('whoever goes back while the answer is slow: %s', async (_case, price, all, notes, led, about?: PageQuery) => {
  let answer!: () => void
  const slow = new Promise<void>((resolve) => (answer = resolve))
  send.mockImplementationOnce(async (sent: number) => (await slow, carryOut(sent)))
  const first = onPage()(2300)
  navigateBack()
  const second = onPage({}, about)(price)
  await new Promise((resolve) => setTimeout(resolve))
  answer()
  await Promise.all([first, second])
  expect([orders, told(), next.mock.calls.length]).toEqual([all, notes, led])
  expect(document.querySelector('.toast')).toBeNull()
})

test('a refusal of the first is the answer to the same wish, and not to another one', async () => {
  const refusal = { code: '10001', message: '额度不足', data: null }
  for (const [price, outcome, all] of [
    [2300, refusal, []],
    [2400, undefined, [2400]],
  ] as const) {
    send.mockResolvedValueOnce(refusal)
    const first = onPage()(2300).catch(() => {})
    navigateBack()
    expect(await onPage()(price).catch((failure) => failure)).toEqual(outcome)
    await first
    expect(orders).toEqual(all)
  }
})

test('what may still arrive after a long wait isn’t sent again before that time is over', async () => {
  vi.useFakeTimers()
  const order = onPage()
  send.mockRejectedValueOnce(new NoAnswer('timeout'))
  await order(2300).catch(() => {})
  await order(2300).catch(() => {})
  expect([orders, told()]).toEqual([[], Array(2).fill(expect.stringContaining('可能过一两分钟才到'))])
  vi.advanceTimersByTime(91_000)
  await order(2300)
  expect(orders).toEqual([2300])
  vi.useRealTimers()
})

test.each([
  ['its answer and then the session were lost', () => lost()],
  ['the session ended while it was under way', () => Promise.reject(new Cancelled(true))],
])('whoever signs in anew, after %s, does it once', async (_case, answer) => {
  const user = useUserStore()
  Object.assign(user, { token: 'first', userInfo: { userId: '1', customerId: '7' } })
  const order = onPage()
  send.mockImplementationOnce((price: number) => (carryOut(price), answer()))
  find.mockRejectedValueOnce(new Cancelled())
  await expect(order(2300)).rejects.toMatchObject({ mayBeDone: true })
  find.mockReset().mockResolvedValue({ id: 1 })

  user.token = 'second'
  await order(2300)
  expect([orders, next.mock.calls]).toEqual([[2300], [[{ id: 1 }, 2300]]])

  // Somebody else's is another one.
  Object.assign(user, { token: 'third', userInfo: { userId: '2', customerId: '8' } })
  await order(2300)
  expect(orders).toEqual([2300, 2300])
})

test('whoever has signed in anew before the answer came is told of it', async () => {
  send.mockImplementationOnce((price: number) => (carryOut(price), Promise.reject(new Cancelled(true))))
  await onPage()(2300)
  expect(next).toHaveBeenCalledExactlyOnceWith({ id: 1 }, 2300)
})

test.each([
  ['', find],
  [' where nothing can tell', undefined],
])('whoever signs in while the answer is awaited hears nothing of it%s', async (_case, found) => {
  const user = useUserStore()
  Object.assign(user, { token: 'first', actingAs: '7' })
  const order = onPage({ find: found })
  send.mockImplementationOnce(async (price: number) => {
    carryOut(price)
    Object.assign(user, { token: 'second', actingAs: '8' })
    throw new NoAnswer('timeout')
  })
  await expect(order(2300)).rejects.toMatchObject({ mayBeDone: true })
  expect([find.mock.calls, told()]).toEqual([[], []])

  if (!found) return
  Object.assign(user, { token: 'third', actingAs: '7' })
  await order(2300)
  expect([orders, next.mock.calls]).toEqual([[2300], [[{ id: 1 }, 2300]]])
})

const wasDone = '上一次点价已经成功'
const mayBeDone = '上一次点价没有收到结果，可能已经成功'
test.each([
  ['the same again is found', 2300, true, wasDone, false, [2300], 1],
  ['the same is sent if it is meant a second time', 2300, true, wasDone, true, [2300, 2300], 1],
  ['something else waits until the seller has looked for the first', 2400, true, mayBeDone, false, [2300], 0],
  ['something else is sent if the seller says so', 2400, true, mayBeDone, true, [2300, 2400], 1],
  ['what changes a record is done without a question', 2400, false, undefined, true, [2300, 2400], 1],
])('whoever has closed the app before the answer came: %s', async (_case, price, makesNew, question, answer, all, led) => {
  let answerFirst!: () => void
  const closed = new Promise<void>((resolve) => (answerFirst = resolve))
  send.mockImplementationOnce((sent: number) => (carryOut(sent), closed))
  vi.mocked(openDialog).mockResolvedValue(answer)
  const changes = makesNew && {
    known: async () => orders.length,
    find: async (sent: number, before: unknown) => orders.slice(Number(before)).includes(sent),
  }
  const first = onPage({ ...changes })(2300).catch(() => {})
  await vi.waitFor(() => expect(orders).toEqual([2300]))
  expect(JSON.stringify(localStorage)).not.toContain('2300')

  const anew = `./useCommitment?${_case}`
  const { useCommitment: use } = (await import(anew)) as typeof import('./useCommitment')
  await onPage({ ...changes }, {}, use)(price).catch(() => {})
  expect([orders, next.mock.calls.length]).toEqual([all, led])
  expect(told()).toEqual(question ? [expect.stringContaining(question)] : [])
  answerFirst()
  await first
})

test('what has never left the phone is told as that, and looked for nowhere', async () => {
  const known = vi.fn().mockImplementationOnce(lost)
  const order = onPage({ known, look: () => ['/pages-my/address/index', {}] })
  const page = topPage()
  send.mockRejectedValueOnce(new NoAnswer('unsent'))
  await expect(order(2300)).rejects.toThrow('还没有点价')
  expect(send).not.toHaveBeenCalled()
  await expect(order(2300)).rejects.toThrow('还没有点价')
  expect([find.mock.calls, topPage()]).toEqual([[], page])
})

test('a new record is told from one that was there before', async () => {
  orders.push(2300)
  const known = async () => orders.length
  const order = onPage({ known, find: async (_price, before) => orders.length > Number(before) })
  send.mockImplementationOnce(lost)
  await expect(order(2300)).rejects.toThrow('点价失败，请重试')
  expect(next).not.toHaveBeenCalled()
})

test('where nothing can tell, the seller is led to where it would stand', async () => {
  const order = onPage({ find: undefined, look: () => ['/pages-my/address/index', {}] })
  send.mockImplementationOnce(lost)
  await order(2300)
  expect(told()).toEqual([expect.stringContaining('可能已经成功')])
  expect(topPage()?.route).toBe('/pages-my/address/index')
})

test.each([
  ['in time', async (price: number) => carryOut(price)],
  ['by looking', (price: number) => (carryOut(price), lost())],
])('whoever has left the page is told of a success known %s, and stays where they are', async (_case, answer) => {
  const order = onPage({ todo: '签署合同' })
  const shownAnew = vi.fn()
  send.mockImplementationOnce((price: number) => {
    navigateBack()
    topPage()!.on('show', shownAnew)
    return answer(price)
  })
  await order(2300)
  expect(shownAnew).toHaveBeenCalledOnce()
  expect(document.querySelector('.toast')?.textContent).toBe('点价成功，请到“点价记录”签署合同')
  expect([next.mock.calls, refresh.mock.calls]).toEqual([[], []])
})

test.each([
  [{ deed: '重新申购' }, '重新申购成功'],
  [{ deed: '关闭预约', done: '预约已关闭' }, '预约已关闭'],
  [{ deed: '申购' }, '申购成功', '成功'],
  [{ deed: '申购' }, '申购成功，请于今日内付款', '申购成功，请于今日内付款'],
])('%j reads as "%s" when it is done', async (words, text, message = '') => {
  send.mockResolvedValueOnce({ ...ok(), message })
  await onPage({ ...words, next: undefined })(2300)
  expect(document.querySelector('.toast')?.textContent).toBe(text)
})
