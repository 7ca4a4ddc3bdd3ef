import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createApp, h } from 'vue'
import { navigateBack, navigateTo, redirectTo, reLaunch, topPage } from '@/navigation'
import { providePage } from '@/navigation/events'
import { useUserStore } from '@/store/user.store'
import { Cancelled } from '@/utils/cancelled'
import { openDialog } from '@/utils/dialog'
import { NoAnswer } from '@/utils/noAnswer'
import { delay } from '@/utils/delay'
import { monotonicNow } from '@/utils/monotonicNow'
import { look, noteTap } from '@/utils/stillMeant'
import { keepDeed, sumOf } from './sentDeeds'
import { useCommitment } from './useCommitment'
import { useLeaveAfter } from './useLeaveAfter'

vi.mock('@/utils/dialog', () => ({ openDialog: vi.fn() }))

interface Order {
  contract: string
  price: number
}

const ok = (data: unknown = null) => ({ code: '10000', message: '', data })
const lost = (reason: ConstructorParameters<typeof NoAnswer>[0] = 'offline') => Promise.reject(new NoAnswer(reason))

/** The backend: what it has carried out, and how it answers the next calls. */
const orders: Order[] = []
const prices = () => orders.map(({ price }) => price)
const carryOut = (order: Order) => ok({ id: orders.push(order) })
const send = vi.fn()
const find = vi.fn()
const next = vi.fn()
const refresh = vi.fn()
const questions = () => vi.mocked(openDialog).mock.calls.map(([{ content }]) => content)

type Options = Parameters<typeof useCommitment<Order, unknown, unknown, unknown>>[0]

/** On a page of its own. What is kept of a deed is in the phone: another tab and a new start of the app begin like this too. */
function onPage(changes: Partial<Options> = {}) {
  navigateTo('/pages-my/bank/index')
  const page = topPage()!
  let order!: (order: Order) => Promise<void>
  const content = {
    setup() {
      const about = ({ contract }: Order) => contract
      order = useCommitment({ key: 'placeOrder', deed: '点价', place: '点价记录', about, send, find, next, refresh, ...changes })
      return () => null
    },
  }
  createApp({ setup: () => (providePage(page), () => h(content)) }).mount(document.createElement('div'))
  return (price: number, contract = 'A') => {
    noteTap()
    const end = order({ contract, price }).then(
      () => 'done',
      (failure: unknown) => (failure instanceof Cancelled ? 'stayed' : Object(failure).message),
    )
    return end as Promise<string>
  }
}

/** Each order is a new one. */
const makesNew: Partial<Options> = {
  known: async () => orders.length,
  find: async ({ price }, before) => orders.slice(Number(before)).find((one) => one.price === price),
}

const seconds = (count: number) => vi.advanceTimersByTimeAsync(count * 1000)

beforeEach(() => {
  // Far from midnight.
  vi.useFakeTimers({ now: new Date(2050, 0, 5, 12) })
  setInterval(look, 10_000)
  localStorage.clear()
  setActivePinia(createPinia())
  orders.length = 0
  vi.resetAllMocks()
  send.mockImplementation(async (order: Order) => carryOut(order))
  find.mockImplementation(async ({ price }: Order) => orders.find((one) => one.price === price))
})
afterEach(() => {
  document.querySelector('.toast')?.remove()
  vi.useRealTimers()
})

test('an accepted wish leads on, once however often it is tapped, also before the page has gone', async () => {
  let leave!: () => void
  next.mockReturnValue(new Promise<void>((resolve) => (leave = resolve)))
  const order = onPage()
  const first = order(2300)
  order(2300)
  await seconds(1)
  expect(next).toHaveBeenCalledExactlyOnceWith({ id: 1 }, { contract: 'A', price: 2300 })
  order(2300)
  leave()
  await first
  expect(prices()).toEqual([2300])
})

test.each([
  [false, '额度不足', []],
  [true, 'done', ['额度不足']],
])('a refusal is told, and the next try is sent at once (to be read: %s)', async (notice, thrown, read) => {
  const order = onPage({ notice })
  send.mockResolvedValueOnce({ code: '10001', message: '额度不足', data: {} })
  expect(await order(2300)).toBe(thrown)
  expect(questions()).toEqual(read)
  expect(refresh).toHaveBeenCalledOnce()
  await order(2300)
  expect([prices(), find.mock.calls]).toEqual([[2300], []])
})

test.each([
  ['offline', 12, 'done'],
  ['offline', 40, '点价失败，请重试'],
  ['broken', 12, 'done'],
  ['timeout', 80, 'done'],
  ['timeout', 100, '点价失败，请重试'],
] as const)('after %s, an order that arrives %i seconds later: %s', async (reason, late, end) => {
  send.mockImplementationOnce((order: Order) => {
    setTimeout(() => carryOut(order), late * 1000)
    return lost(reason)
  })
  const outcome = onPage()(2300)
  await seconds(95)
  expect([await outcome, send.mock.calls.length, next.mock.calls.length]).toEqual([end, 1, end === 'done' ? 1 : 0])
})

test('what never arrived is told after half a minute, and the next tap sends it', async () => {
  const order = onPage(makesNew)
  send.mockImplementationOnce(() => lost())
  const first = order(2300)
  await seconds(32)
  expect([await first, await order(2300), prices(), questions()]).toEqual(['点价失败，请重试', 'done', [2300], []])
})

test('what was done though a gateway’s own page came back is found at once', async () => {
  send.mockImplementationOnce((order: Order) => (carryOut(order), lost('busy')))
  expect([await onPage(makesNew)(2300), prices(), questions()]).toEqual(['done', [2300], []])
})

test('another price of the same contract waits until the first can’t come any more; other contracts are free', async () => {
  send.mockImplementationOnce((order: Order) => {
    setTimeout(() => carryOut(order), 10_000)
    return lost()
  })
  const first = onPage()(2410)
  await seconds(1)
  navigateBack()
  expect([await onPage()(2500, 'B'), prices()]).toEqual(['done', [2500]])
  const second = onPage()(2450)
  await seconds(15)
  expect([await first, await second, prices()]).toEqual(['done', 'done', [2500, 2410, 2450]])
  expect(questions()).toEqual([])
})

test('whoever has read how the last one ended means the next, also where it is the same', async () => {
  const form = onPage(makesNew)
  for (const price of [2300, 2300, 2300]) await form(price)
  await seconds(2)
  expect(await onPage(makesNew)(2300)).toBe('done')
  expect([prices(), questions(), next.mock.calls.length]).toEqual([[2300, 2300, 2300, 2300], [], 4])
})

test.each<[string, () => unknown, () => unknown]>([
  [
    'the phone was in a pocket',
    () => vi.spyOn(document, 'hidden', 'get').mockReturnValue(true),
    () => (vi.restoreAllMocks(), topPage()!.emit('show')),
  ],
  [
    'the page of success didn’t come',
    () => next.mockImplementationOnce(() => void (topPage()!.component.value = undefined)),
    () => ((topPage()!.component.value = {}), topPage()!.emit('show')),
  ],
  ['they had left, and haven’t tapped yet', () => navigateBack(), () => seconds(2).then(() => document.body.click())],
])('nobody knows of a success while %s: the same again is asked', async (_case, hide, read) => {
  vi.mocked(openDialog).mockResolvedValue(false)
  const order = onPage(makesNew)
  send.mockImplementationOnce(async (one: Order) => (hide(), carryOut(one)))
  await order(2300)
  const kept = localStorage.getItem('sentDeeds')!
  await seconds(1)
  await read()
  await seconds(2)
  await onPage(makesNew)(2300)
  expect([prices(), questions()]).toEqual([[2300, 2300], []])

  // The app was closed before.
  localStorage.setItem('sentDeeds', kept)
  await onPage(makesNew)(2300)
  expect([prices(), questions()]).toEqual([[2300, 2300], [expect.stringContaining('上一次点价已经成功')]])
  await onPage(makesNew)(2300)
  expect([prices(), questions().length]).toEqual([[2300, 2300, 2300], 1])
})

test('whoever is back on the form when the last one is told is asked once, though it was read', async () => {
  vi.mocked(openDialog).mockResolvedValue(false)
  send.mockImplementationOnce((order: Order) => delay(5000).then(() => carryOut(order)))
  void onPage(makesNew)(2300)
  await seconds(1)
  navigateBack()
  const form = onPage(makesNew)
  await seconds(8)
  document.body.click()
  await form(2400)
  expect([prices(), questions()]).toEqual([[2300], [expect.stringContaining('内容与这一次不同')]])
  await form(2400)
  expect([prices(), questions().length]).toEqual([[2300, 2400], 1])
})

test.each<[string, number, () => unknown, string[]]>([
  ['goes back in the instant of the success has read nothing of it', 1, navigateBack, [expect.stringContaining('上一次点价已经成功')]],
  ['goes back from it later has read it', 3, navigateBack, []],
  [
    'is led back to a new page in that instant hasn’t either',
    1,
    () => reLaunch('/pages-my/bank/index'),
    [expect.stringContaining('上一次点价已经成功')],
  ],
  ['taps a button there has read it, however quickly', 1, () => (document.body.click(), navigateBack()), []],
])('whoever %s', async (_case, after, leave, asked) => {
  vi.mocked(openDialog).mockResolvedValue(false)
  const next = () => {
    redirectTo('/pages-my/bank/bank-card-detail')
    topPage()!.component.value = {}
  }
  await onPage({ ...makesNew, next })(2300)
  await seconds(after)
  leave()
  await seconds(5)
  await onPage(makesNew)(2300)
  expect([prices().length, questions()]).toEqual([asked.length ? 1 : 2, asked])
})

test.each([
  ['its page has said so and gone: the next isn’t asked about, however soon it comes', 900, []],
  ['they have gone back before: it is asked', 100, [expect.stringContaining('上一次点价已经成功')]],
])('a success is told for a moment, and %s', async (_case, after, asked) => {
  vi.mocked(openDialog).mockResolvedValue(true)
  const form = () =>
    onPage({
      ...makesNew,
      // Read while the page is set up.
      get next() {
        const leaveAfter = useLeaveAfter()
        return () => leaveAfter('点价成功', 800, navigateBack)
      },
    })
  const first = form()(2300)
  await vi.advanceTimersByTimeAsync(after)
  if (after < 800) navigateBack()
  document.body.click()
  const second = form()
  await seconds(1)
  void second(2310)
  await seconds(1)
  expect([await first, prices(), questions()]).toEqual(['done', [2300, 2310], asked])
})

/** The system stops the app, and everything in it. */
const sleep = (minutes: number) => vi.setSystemTime(Date.now() + minutes * 60_000)

test.each([
  ['a new order', makesNew, [], 'done'],
  ['a change', {}, [], 'done'],
  ['what nobody can tell', { find: undefined }, [expect.stringContaining('可能已经成功')], 'stayed'],
])('a phone that slept over the answer, for %s: it is looked for, and not sent twice', async (_case, options, asked, end) => {
  const order = onPage(options)
  send.mockImplementationOnce(async (one: Order) => {
    carryOut(one)
    sleep(11)
    throw new NoAnswer('timeout')
  })
  expect([await order(2300), prices(), questions()]).toEqual([end, [2300], asked])
})

test.each<[string, Partial<Options>]>([
  ['between the tap and the deed', { about: () => sleep(14 * 60) }],
  ['over its last question', { known: async () => (sleep(14 * 60), 0) }],
])('what was about to be sent when the phone fell asleep isn’t sent hours later: %s', async (_case, slept) => {
  const order = onPage({ ...makesNew, ...slept })
  expect([await order(2300), prices()]).toEqual(['等的时间太长，这一次没有点价，请再试一次', []])
})

test('another tab that was quicker is told of, and asked about', async () => {
  vi.mocked(openDialog).mockResolvedValue(false)
  const inAnotherTab = () => {
    const wish = sumOf({ contract: 'A', price: 2300 })
    keepDeed(sumOf(['', 'placeOrder', 'A']), { wish, at: monotonicNow(), patience: 0, isDone: true, known: 0 })
    orders.push({ contract: 'A', price: 2300 })
  }
  const known = vi.fn(makesNew.known!).mockImplementationOnce(async () => (inAnotherTab(), 0))
  expect([await onPage({ ...makesNew, known })(2300), prices()]).toEqual(['done', [2300]])
  expect(questions()).toEqual([expect.stringContaining('上一次点价已经成功')])
})

test('whoever leaves while another order is waited for has sent nothing', async () => {
  send.mockImplementationOnce(() => new Promise(() => {}))
  void onPage()(2400)
  await seconds(1)
  const other = onPage()(2360)
  await seconds(1)
  navigateBack()
  await seconds(2)
  expect([await other, prices()]).toEqual(['您已离开页面，这一次没有点价', []])
})

test('whoever has left is told as well that nobody can tell', async () => {
  send.mockImplementationOnce(() => new Promise(() => {}))
  void onPage({ find: undefined })(2300)
  await seconds(1)
  const again = onPage({ find: undefined })(2300)
  await seconds(1)
  navigateBack()
  await seconds(95)
  expect([await again, prices(), questions()]).toEqual(['stayed', [], [expect.stringContaining('请先到“点价记录”查看')]])
})

test('where nothing ever tells, whoever has read so and taps again means it', async () => {
  const order = onPage({ find: undefined })
  send.mockImplementationOnce(() => lost())
  expect([await order(2300), await order(2300)]).toEqual(['stayed', 'done'])
  expect([prices(), questions()]).toEqual([[2300], [expect.stringContaining('请先到“点价记录”查看')]])
})

test.each([
  ['', makesNew, 1],
  [', a change without a question', {}, 0],
])('what had no answer when the app was closed is found, and not done twice%s', async (_case, options, asked) => {
  send.mockImplementationOnce((order: Order) => (carryOut(order), new Promise(() => {})))
  void onPage(options)(2300)
  await seconds(1)
  expect(JSON.stringify(localStorage)).not.toMatch(/\b2300\b/)
  vi.mocked(openDialog).mockResolvedValue(false)
  expect(await onPage(options)(2300)).toBe('done')
  expect([prices(), next.mock.calls.length, questions().length]).toEqual([[2300], 1, asked])
})

test.each([
  [2300, /^您1月\d日的点价已经成功.+内容与这一次相同/],
  [2400, /^您1月\d日的点价没有收到结果/],
])('what had no answer on another day is called by that day before %i is sent', async (price, text) => {
  vi.mocked(openDialog).mockResolvedValue(true)
  send.mockImplementationOnce((order: Order) => (carryOut(order), new Promise(() => {})))
  void onPage(makesNew)(2300)
  await seconds(1)
  sleep(24 * 60)
  expect([await onPage(makesNew)(price), prices(), questions()]).toEqual(['done', [2300, price], [expect.stringMatching(text)]])
})

test('a reload ends the call, and tells nothing of how long the order may still come', async () => {
  const onWindow = (event: string) => window.dispatchEvent(new Event(event))
  send.mockImplementationOnce(async (order: Order) => {
    setTimeout(() => carryOut(order), 65_000)
    await delay(20_000)
    onWindow('pagehide')
    return lost()
  })
  void onPage(makesNew)(2300)
  await seconds(21)
  onWindow('pageshow')
  vi.mocked(openDialog).mockResolvedValue(false)
  const again = onPage(makesNew)(2300)
  await seconds(50)
  expect([await again, prices()]).toEqual(['done', [2300]])
})

test.each([
  ['sent as well if it is meant', true, 'done', [2400, 2360]],
  ['not sent if it was to replace it', false, 'stayed', [2400]],
])('whoever mends an order that is under way is told that it went through; the new one is %s', async (_case, isMeant, end, all) => {
  vi.mocked(openDialog).mockResolvedValue(isMeant)
  send.mockImplementationOnce(async (order: Order) => (await delay(10_000), carryOut(order)))
  void onPage(makesNew)(2400)
  await seconds(2)
  navigateBack()
  const mended = onPage(makesNew)(2360)
  await seconds(12)
  expect([await mended, prices(), questions()]).toEqual([end, all, [expect.stringContaining('内容与这一次不同')]])
  // Whoever has answered that means the next.
  await onPage(makesNew)(2360)
  expect([prices(), questions().length]).toEqual([[...all, 2360], 1])
})

test('a mended order is sent unasked once the first has failed', async () => {
  send.mockImplementationOnce(() => lost())
  const find = (wish: Order, before: unknown) => delay(700).then(() => makesNew.find!(wish, before))
  void onPage({ ...makesNew, find })(2400)
  await seconds(1)
  navigateBack()
  const mended = onPage(makesNew)(2360)
  await seconds(60)
  expect([await mended, prices(), questions()]).toEqual(['done', [2360], []])
})

test('the same is what the seller has chosen, though more of the wish has changed', async () => {
  const find = async (_: Order, before: unknown) => orders[Number(before)]
  const atAnyPrice = { ...makesNew, find, chosen: ({ contract }: Order) => contract }
  vi.mocked(openDialog).mockResolvedValue(false)
  send.mockImplementationOnce((order: Order) => (carryOut(order), new Promise(() => {})))
  void onPage(atAnyPrice)(2300)
  await seconds(1)
  expect([await onPage(atAnyPrice)(2310), prices()]).toEqual(['done', [2300]])
  expect(questions()).toEqual([expect.stringContaining('内容与这一次相同')])
})

test('whoever goes back while the same from before the new start is looked for is told how it ended', async () => {
  send.mockImplementationOnce((one: Order) => {
    setTimeout(() => carryOut(one), 5000)
    return new Promise(() => {})
  })
  void onPage(makesNew)(2300)
  await seconds(1)
  const again = onPage(makesNew)(2300)
  await seconds(1)
  navigateBack()
  await seconds(5)
  expect([await again, prices(), questions()]).toEqual(['done', [2300], []])
  expect(document.querySelector('.toast')?.textContent).toBe('点价成功，请到“点价记录”查看')
})

test('what is only asked beforehand stops nothing by failing; where its answer is lost too, the next try is asked', async () => {
  const order = onPage({ ...makesNew, known: () => lost() })
  expect(await order(2300)).toBe('done')
  send.mockImplementationOnce(() => lost())
  expect(await order(2400)).toBe('stayed')
  expect(questions()).toEqual([expect.stringContaining('请先到“点价记录”查看')])
  vi.mocked(openDialog).mockResolvedValueOnce(false).mockResolvedValueOnce(true)
  expect([await order(2400), await order(2400)]).toEqual(['stayed', 'done'])
  expect([prices(), questions().length]).toEqual([[2300, 2400], 3])
})

test('whose session ends before it was sent has sent nothing', async () => {
  expect(await onPage({ ...makesNew, known: () => Promise.reject(new Cancelled()) })(2300)).toBe('stayed')
  expect(prices()).toEqual([])
})

test('whoever goes back before it was sent has sent nothing', async () => {
  const order = onPage({ ...makesNew, known: () => delay(3000) })(2300)
  await seconds(1)
  navigateBack()
  // At once: whoever tries again meanwhile would take it for the answer to that.
  expect(await order).toBe('您已离开页面，这一次没有点价')
  await seconds(5)
  expect([document.querySelector('.loading-mark--mask'), prices()]).toEqual([null, []])
})

test('a clock that is put right locks nothing', async () => {
  send.mockImplementationOnce(() => new Promise(() => {}))
  void onPage(makesNew)(2300)
  await seconds(1)
  vi.setSystemTime(Date.now() - 3_600_000)
  vi.resetModules()
  const { mayArrive, sentDeed, sumOf } = await import('./sentDeeds')
  expect(mayArrive(sentDeed(sumOf(['', 'placeOrder', 'A']))!)).toBe(false)
})

test('what has never left the phone is told as that, and looked for nowhere', async () => {
  const order = onPage()
  send.mockImplementationOnce(() => lost('unsent'))
  expect(await order(2300)).toContain('还没有点价')
  expect([await order(2300), find.mock.calls]).toEqual(['done', []])
})

test.each([
  ['its answer and then the session were lost', () => lost()],
  ['the session ended while it was under way', () => Promise.reject(new Cancelled(true))],
])('whoever signs in anew, after %s, does it once', async (_case, answer) => {
  const user = useUserStore()
  Object.assign(user, { token: 'first', actingAs: '7' })
  const search = vi.fn(makesNew.find).mockRejectedValueOnce(new Cancelled())
  const order = onPage({ ...makesNew, find: search })
  send.mockImplementationOnce((one: Order) => (carryOut(one), answer()))
  expect(await order(2300)).toBe('stayed')
  user.token = 'second'
  expect([await order(2300), prices(), questions().length]).toEqual(['done', [2300], 1])

  // Somebody else's is another one.
  Object.assign(user, { token: 'third', actingAs: '8' })
  await order(2300)
  expect(prices()).toEqual([2300, 2300])
})

test.each([
  ['', find],
  [' where nothing can tell', undefined],
])('whoever signs in while the answer is awaited hears nothing of it%s', async (_case, found) => {
  const user = useUserStore()
  Object.assign(user, { token: 'first', actingAs: '7' })
  const order = onPage({ find: found })
  send.mockImplementationOnce(async (one: Order) => {
    carryOut(one)
    Object.assign(user, { token: 'second', actingAs: '8' })
    throw new NoAnswer('timeout')
  })
  expect(await order(2300)).toBe('stayed')
  expect([find.mock.calls, questions()]).toEqual([[], []])
})

test.each([
  ['in time', async (order: Order) => carryOut(order)],
  ['by looking', (order: Order) => (carryOut(order), lost())],
])('whoever has left the page is told of a success known %s, and stays where they are', async (_case, answer) => {
  const order = onPage({ todo: '签署合同' })
  const shownAnew = vi.fn()
  send.mockImplementationOnce((one: Order) => {
    navigateBack()
    topPage()!.on('show', shownAnew)
    return answer(one)
  })
  await order(2300)
  expect(shownAnew).toHaveBeenCalledOnce()
  expect(document.querySelector('.toast')?.textContent).toBe('点价成功，请到“点价记录”签署合同')
  expect([next.mock.calls, refresh.mock.calls]).toEqual([[], []])
})

test.each([
  [{ deed: '重新申购' }, '重新申购成功'],
  [{ deed: '关闭预约', done: '预约已关闭' }, '预约已关闭'],
  [{ deed: '申购' }, '申购成功'],
  [{ deed: '申购' }, '申购成功，请于今日内付款', '申购成功，请于今日内付款'],
])('%j reads as "%s" when it is done', async (words, text, message = '') => {
  send.mockResolvedValueOnce({ ...ok(), message })
  await onPage({ ...words, next: undefined })(2300)
  expect(document.querySelector('.toast')?.textContent).toBe(text)
})

test('an empty answer is looked into, and nothing is done twice', async () => {
  send.mockImplementationOnce((order: Order) => (carryOut(order), 'null'))
  const order = onPage()
  expect(await order(2300)).toBe('done')
  expect([prices(), next.mock.calls.length]).toEqual([[2300], 1])
})
