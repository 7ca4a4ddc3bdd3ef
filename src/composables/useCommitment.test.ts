import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createApp, h } from 'vue'
import { navigateBack, navigateTo, topPage } from '@/navigation'
import { providePage } from '@/navigation/events'
import { useUserStore } from '@/store/user.store'
import { Cancelled } from '@/utils/cancelled'
import { openDialog } from '@/utils/dialog'
import { NoAnswer } from '@/utils/noAnswer'
import { delay } from '@/utils/delay'
import { noteTap } from '@/utils/userIntent'
import { useCommitment } from './useCommitment'

vi.mock('@/utils/dialog', () => ({ openDialog: vi.fn() }))

interface Order {
  contract: string
  price: number
}
type Options = Parameters<typeof useCommitment<Order, unknown, unknown, unknown>>[0]

// The backend: the orders that it has carried out, and its responses to the next requests.
const orders: Order[] = []
const prices = () => orders.map(({ price }) => price)
const carryOut = (order: Order) => ({ code: '10000', message: '', data: { id: orders.push(order) } })
const lose = (reason: NoAnswer['reason'] = 'offline') => Promise.reject(new NoAnswer(reason))
const send = vi.fn()
const onSuccess = vi.fn()

const questions = () => vi.mocked(openDialog).mock.calls.map(([{ content }]) => content)
const message = () => document.querySelector('.toast')?.textContent
const seconds = (count: number) => vi.advanceTimersByTimeAsync(count * 1000)

/** Each order is a new record. */
const newRecord: Partial<Options> = {
  existing: async () => orders.length,
  findResult: async ({ price }, count) => orders.slice(Number(count)).find((order) => order.price === price),
}
/** There is one order for each contract, and a submission changes it. */
const change: Partial<Options> = { findResult: async ({ price }) => orders.find((order) => order.price === price) }

/** Opens a page with a form. Only the storage connects it with the forms before: another tab and a restarted app begin like this too. */
function openForm(options = newRecord) {
  navigateTo('/pages-my/bank/index')
  const page = topPage()!
  let order!: (order: Order) => Promise<void>
  const form = {
    setup() {
      const subjectId = ({ contract }: Order) => contract
      order = useCommitment({ key: 'placeOrder', action: '提交点价', resultPage: '点价记录', subjectId, send, onSuccess, ...options })
      return () => null
    },
  }
  createApp({ setup: () => (providePage(page), () => h(form)) }).mount(document.createElement('div'))
  return async (price: number, contract = 'A'): Promise<string> => {
    noteTap()
    try {
      await order({ contract, price })
      return 'done'
    } catch (failure) {
      return failure instanceof Cancelled ? 'cancelled' : Object(failure).message
    }
  }
}

/** The app is closed before the response arrives: its page never hears of it, and its lock is free. */
async function closeAppDuring(options: Partial<Options>, price: number, whatArrives = carryOut): Promise<void> {
  send.mockImplementationOnce((order: Order) => (whatArrives(order), new Promise(() => {})))
  void openForm(options)(price)
  await seconds(1)
  locks.clear()
}

const locks = new Map<string, Promise<unknown>>()
const request = (name: string, task: () => Promise<unknown>) => {
  const turn = (locks.get(name) ?? Promise.resolve()).then(task)
  locks.set(name, turn)
  return turn
}

beforeEach(() => {
  vi.useFakeTimers({ now: new Date(2050, 0, 5, 12) })
  Object.defineProperty(navigator, 'locks', { value: { request }, configurable: true })
  locks.clear()
  localStorage.clear()
  setActivePinia(createPinia())
  orders.length = 0
  vi.resetAllMocks()
  vi.mocked(openDialog).mockResolvedValue(false)
  send.mockImplementation(async (order: Order) => carryOut(order))
})
afterEach(() => {
  document.querySelector('.toast')?.remove()
  vi.useRealTimers()
})

test('a double tap sends one request, and after the success the button is free while the page reloads its data', async () => {
  const order = openForm({ ...change, refresh: () => new Promise(() => {}) })
  expect(await Promise.all([order(2300), order(2300)])).toEqual(['done', 'done'])
  expect(onSuccess).toHaveBeenCalledExactlyOnceWith({ id: 1 }, { contract: 'A', price: 2300 })
  await order(2400, 'B')
  expect(prices()).toEqual([2300, 2400])
})

test('a refusal is thrown, the page reloads its data, and the next try is sent', async () => {
  const refresh = vi.fn()
  const order = openForm({ ...newRecord, refresh })
  const refusal = { code: '10001', message: '额度不足', data: {} }
  send.mockResolvedValueOnce(refusal)
  expect(await order(2300)).toBe('额度不足')
  expect(refresh).toHaveBeenCalledExactlyOnceWith(refusal)
  expect([await order(2300), prices(), questions()]).toEqual(['done', [2300], []])
})

test.each<[NoAnswer['reason'], number, string, number[]]>([
  ['offline', 12, 'done', [2300]],
  ['offline', 40, '提交点价失败，请重试', []],
  ['timeout', 80, 'done', [2300]],
  ['timeout', 100, '提交点价失败，请重试', []],
  ['busy', 0, 'done', [2300]],
  ['busy', 5, '提交点价失败，请重试', []],
  ['unsent', 40, '网络连接不上，还没有提交点价，请检查信号后再试', []],
])('lost response (%s), order carried out after %i seconds: %s', async (reason, after, outcome, carriedOut) => {
  send.mockImplementationOnce((order: Order) => {
    if (after) setTimeout(() => carryOut(order), after * 1000)
    else carryOut(order)
    return lose(reason)
  })
  const submitted = openForm()(2300).then((text) => [text, prices()])
  await seconds(100)
  expect(await submitted).toEqual([outcome, carriedOut])
  expect([send.mock.calls.length, onSuccess.mock.calls.length]).toEqual([1, carriedOut.length])
})

const SAME = '您刚刚提交过同样的点价，确定再提交一次吗？'
const DIFFERENT = '您刚刚提交的点价已经成功，内容与这一次不同。确定再提交一次吗？'

test.each<[string, Partial<Options>, () => unknown, number, string[], number[]]>([
  ['the same new record again', newRecord, () => {}, 2300, [SAME], [2300]],
  ['a different one', newRecord, () => {}, 2400, [], [2300, 2400]],
  ['the same after another submission', newRecord, () => seconds(1).then(() => openForm()(0, 'B')), 2300, [], [2300, 0, 2300]],
  ['the same after a refusal', newRecord, () => (send.mockResolvedValueOnce({ code: '1' }), openForm()(2400)), 2300, [SAME], [2300]],
  ['the same after ten minutes', newRecord, () => seconds(601), 2300, [], [2300, 2300]],
  ['the same change, which is in place', change, () => {}, 2300, [], [2300]],
  ['the same change, which was undone', change, () => (orders.length = 0), 2300, [], [2300]],
  ['the same without any way to find the result', {}, () => {}, 2300, [SAME], [2300]],
])('after a success: %s', async (_case, options, meanwhile, price, asked, carriedOut) => {
  await openForm(options)(2300)
  await meanwhile()
  await openForm(options)(price)
  expect([questions(), prices()]).toEqual([asked, carriedOut])
})

test('who confirms the question submits a second record', async () => {
  const order = openForm()
  await order(2300)
  vi.mocked(openDialog).mockResolvedValueOnce(true)
  expect([await order(2300), prices()]).toEqual(['done', [2300, 2300]])
})

test.each([
  [2300, SAME, 'done', 1],
  [2400, DIFFERENT, 'cancelled', 0],
])('back during a slow response, then %i: it waits, and the app asks', async (price, question, outcome, shown) => {
  send.mockImplementationOnce((order: Order) => delay(10_000).then(() => carryOut(order)))
  const first = openForm()(2300)
  await seconds(2)
  navigateBack()
  const second = openForm()(price)
  await seconds(2)
  expect(questions()).toEqual([])
  await seconds(10)
  expect([await first, await second, prices(), questions()]).toEqual(['done', outcome, [2300], [question]])
  expect([message(), onSuccess.mock.calls.length]).toEqual(['提交点价成功，请到“点价记录”查看', shown])
})

test('a change waits for the one before it, and other records don’t', async () => {
  send.mockImplementationOnce((order: Order) => {
    setTimeout(() => carryOut(order), 10_000)
    return lose()
  })
  const first = openForm(change)(2410)
  await seconds(1)
  await openForm(change)(2500, 'B')
  const second = openForm(change)(2450)
  await seconds(15)
  await Promise.all([first, second])
  expect([prices(), questions()]).toEqual([[2500, 2410, 2450], []])
})

test.each<[string, Partial<Options>, number, string[], string, number[]]>([
  ['the same new record', newRecord, 2300, [SAME], 'done', [2300]],
  ['a different new record', newRecord, 2400, ['您刚刚提交的点价没有收到结果'], 'cancelled', [2300]],
  ['the same change', change, 2300, [], 'done', [2300]],
  ['a different change', change, 2400, [], 'done', [2300, 2400]],
])('the app was closed before the response; after the restart, %s', async (_case, options, price, asked, outcome, carriedOut) => {
  await closeAppDuring(options, 2300)
  // Nothing that the user has entered can be read on the phone.
  expect(JSON.stringify(localStorage)).not.toMatch(/\b2300\b/)
  const submitted = openForm(options)(price)
  await seconds(95)
  expect([await submitted, prices(), questions()]).toEqual([outcome, carriedOut, asked.map((text) => expect.stringContaining(text))])
})

test('a submission of another day is named by its day', async () => {
  await closeAppDuring(newRecord, 2300)
  vi.setSystemTime(new Date(2050, 0, 6, 12))
  expect([await openForm()(2300), questions()]).toEqual(['done', ['您1月5日提交过同样的点价，确定再提交一次吗？']])
})

test('a reload aborts the request, but doesn’t shorten the time in which the order may still arrive', async () => {
  send.mockImplementationOnce(async (order: Order) => {
    setTimeout(() => carryOut(order), 65_000)
    await delay(20_000)
    window.dispatchEvent(new Event('pagehide'))
    return lose()
  })
  void openForm()(2300)
  await seconds(21)
  window.dispatchEvent(new Event('pageshow'))
  locks.clear()
  const again = openForm()(2300)
  await seconds(50)
  expect([await again, prices()]).toEqual(['done', [2300]])
})

test('while the outcome can’t be found out, the app says so, and asks before it sends again', async () => {
  const order = openForm({ ...newRecord, findResult: () => lose() })
  send.mockImplementationOnce(() => lose())
  const first = order(2300)
  await seconds(35)
  expect([await first, questions()]).toEqual(['cancelled', [expect.stringContaining('请先到“点价记录”查看')]])
  expect([await order(2300), questions()[1]]).toEqual(['cancelled', expect.stringContaining('可能已经成功')])
  vi.mocked(openDialog).mockResolvedValueOnce(true)
  expect([await order(2300), prices()]).toEqual(['done', [2300]])
})

test('without any way to find the result, the user is told once and decides', async () => {
  const order = openForm({})
  send.mockImplementationOnce(() => lose())
  expect([await order(2300), await order(2300)]).toEqual(['cancelled', 'done'])
  expect([prices(), questions().length]).toEqual([[2300], 1])
})

test.each<[string, () => unknown, string, string | undefined]>([
  ['the user leaves the page', navigateBack, 'cancelled', '您已离开页面，这一次没有提交点价'],
  ['the phone sleeps', () => vi.setSystemTime(Date.now() + 660_000), '等的时间太长，这一次没有提交点价，请再试一次', undefined],
])('nothing is sent when %s before', async (_case, interrupt, outcome, shown) => {
  const submitted = openForm({ ...newRecord, existing: () => delay(3000) })(2300)
  await seconds(1)
  interrupt()
  expect(message()).toBe(shown)
  await seconds(5)
  expect([await submitted, prices()]).toEqual([outcome, []])
})

test('a phone that slept during the response finds the result', async () => {
  send.mockImplementationOnce(async (order: Order) => {
    carryOut(order)
    vi.setSystemTime(Date.now() + 660_000)
    throw new NoAnswer('timeout')
  })
  expect([await openForm()(2300), prices()]).toEqual(['done', [2300]])
})

test('a clock that is put back locks nothing', async () => {
  await closeAppDuring(newRecord, 2300, () => carryOut({ contract: 'B', price: 0 }))
  vi.setSystemTime(Date.now() - 3_600_000)
  vi.resetModules()
  const { findOutcome } = await import('./findOutcome')
  const [[subject, submission]] = Object.entries(JSON.parse(localStorage.submissions))
  expect(await findOutcome(Number(subject), submission as never, async () => null)).toEqual({ state: 'failed' })
})

test('the session ends during the request: its user finds the result after signing in, and nobody else does', async () => {
  const user = useUserStore()
  Object.assign(user, { token: 'first', actingAs: '7' })
  send.mockImplementationOnce(async (order: Order) => {
    carryOut(order)
    Object.assign(user, { token: 'second', actingAs: '8' })
    throw new Cancelled(true)
  })
  expect([await openForm()(2300), questions()]).toEqual(['cancelled', []])
  expect([await openForm()(2300), questions()]).toEqual(['done', []])
  Object.assign(user, { token: 'third', actingAs: '7' })
  expect([await openForm()(2300), questions()]).toEqual(['done', [SAME]])
  expect(prices()).toEqual([2300, 2300])
})
