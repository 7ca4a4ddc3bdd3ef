/*
 * Runs `useCommitment` against a simulated backend and checks that an order is neither lost nor
 * carried out twice. A test opens a form with `openForm`, submits a price through the function it
 * returns, moves the fake clock or the navigation, and compares the outcome text with the stored
 * prices, the dialogs and the toasts. Forms within a test meet through `localStorage`, the `locks`
 * map and `orders`, which `beforeEach` empties. Time passes only when a test advances it, so a
 * submission that has to wait must be started without `await` before the clock is moved.
 */
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createApp, h } from 'vue'
import { navigateBack, navigateTo, topPage } from '@/navigation'
import { providePage } from '@/navigation/events'
import { useUserStore } from '@/store/user.store'
import { Cancelled } from '@/utils/cancelled'
import { openDialog } from '@/utils/dialog'
import { NoResponse } from '@/utils/noResponse'
import { delay } from '@/utils/delay'
import { recordDialogClosed, recordTap } from '@/utils/userIntent'
import { useCommitment } from './useCommitment'

// Vitest hoists this above the imports, so the real dialog is never opened. The messages of
// `alert` arrive here as well as the questions of `confirm`, so `questions` returns both.
vi.mock('@/utils/dialog', () => ({ openDialog: vi.fn() }))

/**
 * `contract` serves as the `subjectId`, so orders with the same contract share one lock and one
 * stored submission. The hash of the input covers both fields.
 */
interface Order {
  contract: string
  price: number
}
type Options = Parameters<typeof useCommitment<Order, unknown, unknown, unknown>>[0]

// The simulated backend: the orders that it has carried out, and its responses.
const orders: Order[] = []
/**
 * The prices are in the order in which the backend carried the orders out, which can differ from
 * the order of submission.
 */
const storedPrices = () => orders.map(({ price }) => price)
/**
 * `push` returns the new length, so the first order gets the id 1.
 */
const carryOut = (order: Order) => ({ code: '10000', message: '', data: { id: orders.push(order) } })
/**
 * Leaves `orders` alone: each test decides separately whether and when the backend carries out the
 * order whose response is lost.
 */
const loseResponse = (reason: NoResponse['reason'] = 'offline') => Promise.reject(new NoResponse(reason))
const send = vi.fn()
const onSuccess = vi.fn()

const questions = () => vi.mocked(openDialog).mock.calls.map(([{ content }]) => content)
const toasts = () => [...document.querySelectorAll('.toast')].map(({ textContent }) => textContent)
const refusal = { code: '10001', message: '额度不足', data: {} }
/**
 * The async variant also lets promise callbacks run between the timers. A submission is a long
 * chain of awaits, which would otherwise stay behind the clock.
 */
const advanceSeconds = (count: number) => vi.advanceTimersByTimeAsync(count * 1000)

/** Options for an action that creates a record. */
const newRecordOptions: Partial<Options> = {
  // The stored "existing records" are just a count here. If one order existed before the request,
  // `findResult` skips it with `slice(1)`, so an older order at the same price isn't mistaken for
  // the new one.
  fetchExisting: async () => orders.length,
  findResult: async ({ price }, count) => orders.slice(Number(count)).find((order) => order.price === price),
}
/** Options for an action that changes an existing record. */
const changeOptions: Partial<Options> = { findResult: async ({ price }) => orders.find((order) => order.price === price) }

/** For actions whose result can't be looked up. */
const withoutResultOptions: Partial<Options> = { unknownOutcomeText: '可能已经成功' }

/** Opens a page with a form. It shares only the phone's storage with earlier forms, like another tab or the restarted app. */
function openForm(options = newRecordOptions) {
  navigateTo('/pages-my/bank/index')
  // Keep the form's own page now, because `topPage` returns another one as soon as a test opens a
  // second form.
  const page = topPage()!
  let submitOrder!: (order: Order) => Promise<void>
  const form = {
    setup() {
      const subjectId = ({ contract }: Order) => contract
      const texts = { action: '提交点价', resultPageTitle: '点价记录' }
      // `options` comes last so that a test can replace the defaults, even with `undefined`, as
      // for `resultPageTitle`.
      submitOrder = useCommitment({ key: 'placeOrder', ...texts, subjectId, send, onSuccess, ...options } as Options)
      return () => null
    },
  }
  // The page is provided by a parent component, because Vue's `inject` looks only at ancestors.
  // Mounting runs `setup` synchronously, so `submitOrder` is assigned before the function below
  // can be called.
  createApp({ setup: () => (providePage(page), () => h(form)) }).mount(document.createElement('div'))
  return async (price: number, contract = 'A'): Promise<string> => {
    // Stands for the tap on the button, from which the ten minutes of rule 5 count.
    recordTap()
    try {
      await submitOrder({ contract, price })
      return 'done'
    } catch (failure) {
      // Turns a rejection into a text that can be compared. A refusal is thrown as the plain
      // reply, not as an `Error`, so only its `message` is read; `Object` keeps that from throwing
      // if the failure is null or undefined.
      return failure instanceof Cancelled ? 'cancelled' : Object(failure).message
    }
  }
}

/** Submits an order and closes the app before the response arrives. Closing the app also releases its lock. */
async function closeAppDuring(options: Partial<Options>, price: number, runBackend: (order: Order) => unknown = carryOut): Promise<void> {
  // The backend acts first, then the response stays out forever. As this applies to one call only,
  // the next request is answered normally.
  send.mockImplementationOnce((order: Order) => (runBackend(order), new Promise(() => {})))
  void openForm(options)(price)
  await advanceSeconds(1)
  // Without this, the next submission for the contract would wait forever, because the unfinished
  // request never releases its turn.
  locks.clear()
}

/**
 * Holds the last turn in the queue for each lock name.
 */
const locks = new Map<string, Promise<unknown>>()
/**
 * Imitates `navigator.locks.request`: a task starts when the turn before it has ended, and its own
 * turn ends when its promise resolves, which is when `lockSubmissions` unlocks. Turns with
 * different names don't wait for each other.
 */
const requestLock = (name: string, task: () => Promise<unknown>) => {
  const turn = (locks.get(name) ?? Promise.resolve()).then(task)
  locks.set(name, turn)
  return turn
}

beforeEach(() => {
  vi.useFakeTimers({ now: new Date(2050, 0, 5, 12) })
  // Must be configurable, because one test replaces it with locks that are refused.
  Object.defineProperty(navigator, 'locks', { value: { request: requestLock }, configurable: true })
  locks.clear()
  localStorage.clear()
  setActivePinia(createPinia())
  orders.length = 0
  // Also removes one-time implementations that a test has left unused. The defaults have to be set
  // after it, or they would be removed too.
  vi.resetAllMocks()
  // By default the user declines each question, so a test that wants a second order must confirm
  // explicitly.
  vi.mocked(openDialog).mockResolvedValue(false)
  send.mockImplementation(async (order: Order) => carryOut(order))
})
afterEach(() => {
  // The document outlives a test, so a remaining toast would show up in the `toasts` of the next
  // one.
  for (const toast of document.querySelectorAll('.toast')) toast.remove()
  vi.useRealTimers()
})

test('a double tap sends one request, and the button works again while the page is still reloading its data', async () => {
  // A `refresh` that never ends proves that the page's reload isn't awaited: otherwise neither the
  // two taps nor the order for contract B could finish.
  const submitOrder = openForm({ ...changeOptions, refresh: () => new Promise(() => {}) })
  expect(await Promise.all([submitOrder(2300), submitOrder(2300)])).toEqual(['done', 'done'])
  expect(onSuccess).toHaveBeenCalledExactlyOnceWith({ id: 1 }, { contract: 'A', price: 2300 })
  await submitOrder(2400, 'B')
  expect(storedPrices()).toEqual([2300, 2400])
})

test('after a refusal the page reloads its data, and the next order is sent without a question', async () => {
  const refresh = vi.fn()
  const submitOrder = openForm({ ...newRecordOptions, refresh })
  send.mockResolvedValueOnce(refusal)
  expect(await submitOrder(2300)).toBe('额度不足')
  expect(refresh).toHaveBeenCalledExactlyOnceWith(refusal)
  // `sendOnce` puts back the submission from before the refused one, here none, so there is
  // nothing to ask about. The array is evaluated from left to right, so the prices and questions
  // are read after the order has ended; later tests rely on this too.
  expect([await submitOrder(2300), storedPrices(), questions()]).toEqual(['done', [2300], []])
})

// The number is the delay in seconds until the backend carries out the order; 0 means before the
// response is lost. The pairs of rows enclose the moment when the app stops looking: for "offline"
// it still finds an order after 12 seconds but has given up before 40. After "unsent" it doesn't
// look at all.
test.each<[NoResponse['reason'], number, string, number[]]>([
  ['offline', 12, 'done', [2300]],
  ['offline', 40, '提交点价失败，请重试', []],
  ['timeout', 80, 'done', [2300]],
  ['timeout', 100, '提交点价失败，请重试', []],
  ['busy', 0, 'done', [2300]],
  ['busy', 5, '提交点价失败，请重试', []],
  ['unsent', 40, '还没有提交点价。网络连接不上，请检查信号后再试', []],
])('lost response (%s), order carried out after %i seconds: %s', async (reason, after, outcome, expectedPrices) => {
  send.mockImplementationOnce((order: Order) => {
    if (after) setTimeout(() => carryOut(order), after * 1000)
    else carryOut(order)
    return loseResponse(reason)
  })
  // Reads the prices at the moment the submission ends. An order that arrives after the app has
  // given up is therefore missing from the expected prices, although the backend carries it out
  // later.
  const submitted = openForm()(2300).then((text) => [text, storedPrices()])
  await advanceSeconds(100)
  expect(await submitted).toEqual([outcome, expectedPrices])
  // `send` is called once in every row: a lost response leads to a lookup, not to another request.
  expect([send.mock.calls.length, onSuccess.mock.calls.length]).toEqual([1, expectedPrices.length])
})

/**
 * The question contains "提交" itself, so `submissionTexts` removes that verb from the action "提交点价"
 * and inserts "点价". "刚刚" appears because the submission is less than ten minutes old.
 */
const SAME = '您刚刚提交过同样的点价，确定再提交一次吗？'
const DIFFERENT = '您刚刚提交的点价已经成功，内容与这一次不同。确定再提交一次吗？'
/**
 * Serves for two messages: alone it is the toast after leaving the page, and between "这一次没有提交点价。"
 * and "。" it is the text for a declined submission.
 */
const FIRST_SUCCEEDED = '先前的提交点价已经成功，请到“点价记录”查看'
const NOT_SUBMITTED = '您已离开页面，这一次没有提交点价'

// The columns after the options are what happens in between, the second price, the expected
// questions and the expected prices. The order for contract B comes one second later because
// `hasSucceededSince` needs a strictly later time; then the first order is no longer the latest
// success and isn't asked about. 601 seconds exceed the 600 for which a success is remembered. A
// refused order restores the success before it, so the question returns. An undone change is sent
// again because `findResult` finds nothing.
test.each<[string, Partial<Options>, () => unknown, number, string[], number[]]>([
  ['the same new record again', newRecordOptions, () => {}, 2300, [SAME], [2300]],
  ['a different new record', newRecordOptions, () => {}, 2400, [], [2300, 2400]],
  [
    'the same new record after a submission for another contract',
    newRecordOptions,
    () => advanceSeconds(1).then(() => openForm()(0, 'B')),
    2300,
    [],
    [2300, 0, 2300],
  ],
  [
    'the same new record after a refusal',
    newRecordOptions,
    () => (send.mockResolvedValueOnce({ code: '1' }), openForm()(2400)),
    2300,
    [SAME],
    [2300],
  ],
  ['the same new record after ten minutes', newRecordOptions, () => advanceSeconds(601), 2300, [], [2300, 2300]],
  ['the same change, which is still in place', changeOptions, () => {}, 2300, [], [2300]],
  ['the same change, which was undone since', changeOptions, () => (orders.length = 0), 2300, [], [2300]],
  ['the same order without findResult', withoutResultOptions, () => {}, 2300, [SAME], [2300]],
])('after a success: %s', async (_case, options, betweenSubmissions, price, expectedQuestions, expectedPrices) => {
  await openForm(options)(2300)
  await betweenSubmissions()
  await openForm(options)(price)
  expect([questions(), storedPrices()]).toEqual([expectedQuestions, expectedPrices])
})

test('a second record is created if the user confirms the question', async () => {
  const submitOrder = openForm()
  await submitOrder(2300)
  vi.mocked(openDialog).mockResolvedValueOnce(true)
  expect([await submitOrder(2300), storedPrices()]).toEqual(['done', [2300, 2300]])
})

test.each([
  [2300, SAME, 'done', 1, [FIRST_SUCCEEDED]],
  [2400, DIFFERENT, 'cancelled', 0, [FIRST_SUCCEEDED, `这一次没有提交点价。${FIRST_SUCCEEDED}。`]],
])(
  'if the user goes back during a slow request and submits %i, the second order waits for the first, then the app asks',
  async (price, question, outcome, shown, messages) => {
    // The first order is sent at 0 seconds and succeeds at 10. The second form opens at 2 and
    // waits for the lock, so no question has appeared at 4. Since 10 is later than 2, the app asks
    // even about a different price. After declining, the same price yields the first order's
    // result and calls `onSuccess`; for 2400 the hash differs, so nothing can be looked up and the
    // submission is cancelled.
    send.mockImplementationOnce((order: Order) => delay(10_000).then(() => carryOut(order)))
    const first = openForm()(2300)
    await advanceSeconds(2)
    navigateBack()
    const second = openForm()(price)
    await advanceSeconds(2)
    expect(questions()).toEqual([])
    await advanceSeconds(10)
    expect([await first, await second, storedPrices(), questions()]).toEqual(['done', outcome, [2300], [question]])
    expect([toasts(), onSuccess.mock.calls.length]).toEqual([messages, shown])
  },
)

test('a change waits for the previous change of the same record, but not for changes of other records', async () => {
  // The backend carries out 2410 after 10 seconds, although its response is lost at once. If 2450
  // didn't wait, 2410 would arrive after it and overwrite it. The order for B has another lock and
  // is stored first, hence 2500, 2410, 2450.
  send.mockImplementationOnce((order: Order) => {
    setTimeout(() => carryOut(order), 10_000)
    return loseResponse()
  })
  const first = openForm(changeOptions)(2410)
  await advanceSeconds(1)
  await openForm(changeOptions)(2500, 'B')
  const second = openForm(changeOptions)(2450)
  await advanceSeconds(15)
  await Promise.all([first, second])
  expect([storedPrices(), questions()]).toEqual([[2500, 2410, 2450], []])
})

test.each<[string, Partial<Options>, number, string[], string, number[]]>([
  ['the same new record', newRecordOptions, 2300, [SAME], 'done', [2300]],
  ['a different new record', newRecordOptions, 2400, ['您刚刚提交的点价没有收到结果'], 'cancelled', [2300]],
  ['the same change', changeOptions, 2300, [], 'done', [2300]],
  ['a different change', changeOptions, 2400, [], 'done', [2300, 2400]],
])(
  'the app closes before the response; after the restart, %s',
  async (_case, options, price, expectedQuestions, outcome, expectedPrices) => {
    await closeAppDuring(options, 2300)
    // The stored submission must not reveal the price.
    expect(JSON.stringify(localStorage)).not.toMatch(/\b2300\b/)
    const submitted = openForm(options)(price)
    // Long enough for the old request to expire. With a different price the stored hash doesn't
    // match, so no lookup is possible and the app can only wait: then it asks before creating a
    // new record, but sends a change without asking.
    await advanceSeconds(95)
    expect([await submitted, storedPrices(), questions()]).toEqual([
      outcome,
      expectedPrices,
      expectedQuestions.map((text) => expect.stringContaining(text)),
    ])
  },
)

test('the question names the day of a submission from another day', async () => {
  await closeAppDuring(newRecordOptions, 2300)
  // Moves the clock without running timers. The sending time is now a day old, so the question
  // shows its date instead of "刚刚".
  vi.setSystemTime(new Date(2050, 0, 6, 12))
  expect([await openForm()(2300), questions()]).toEqual(['done', ['您1月5日提交过同样的点价，确定再提交一次吗？']])
})

test('after a reload aborted the request, the app still waits until the order can’t arrive any more', async () => {
  send.mockImplementationOnce(async (order: Order) => {
    setTimeout(() => carryOut(order), 65_000)
    await delay(20_000)
    // From here on `storeSubmission` ignores changes, so the stored entry keeps the full expiry
    // from before the request instead of the one that follows from the aborted response.
    window.dispatchEvent(new Event('pagehide'))
    return loseResponse()
  })
  void openForm()(2300)
  await advanceSeconds(21)
  // Both forms share the module and its flag, so this stands for the freshly loaded page. The
  // second order then looks from second 21 to at most 71, and the first one arrives at 65.
  window.dispatchEvent(new Event('pageshow'))
  locks.clear()
  const again = openForm()(2300)
  await advanceSeconds(50)
  expect([await again, storedPrices()]).toEqual(['done', [2300]])
})

test('if the outcome can’t be found out, the app says so, and asks before it sends the next order', async () => {
  const submitOrder = openForm({ ...newRecordOptions, findResult: () => loseResponse() })
  send.mockImplementationOnce(() => loseResponse())
  const first = submitOrder(2300)
  await advanceSeconds(35)
  expect([await first, questions()]).toEqual(['cancelled', [expect.stringContaining('请先到“点价记录”查看')]])
  // With `findResult`, the submission stays stored as unresolved after the message, so the next
  // attempt asks first. The first request never reached `orders`, which is why one price remains
  // after the confirmation below.
  expect([await submitOrder(2300), questions()[1]]).toEqual(['cancelled', expect.stringContaining('可能已经成功')])
  vi.mocked(openDialog).mockResolvedValueOnce(true)
  expect([await submitOrder(2300), storedPrices()]).toEqual(['done', [2300]])
})

test('without findResult, the app says once that the order may have succeeded, and sends the next one without asking', async () => {
  const submitOrder = openForm(withoutResultOptions)
  send.mockImplementationOnce(() => loseResponse())
  // Without `findResult` there is no waiting, so the clock needn't move. Once the message is
  // closed, the submission is forgotten and the second order goes out; the single dialog counted
  // below is that message.
  expect([await submitOrder(2300), await submitOrder(2300)]).toEqual(['cancelled', 'done'])
  expect([storedPrices(), questions().length]).toEqual([[2300], 1])
})

// Returning to the page doesn't revive the submission: leaving it once is enough. 660 seconds of
// sleep exceed the ten minutes since the last tap; as the page is still open then, the reason is
// thrown instead of shown as a toast.
test.each<[string, () => unknown, string, string[]]>([
  ['the user leaves the page', navigateBack, 'cancelled', [NOT_SUBMITTED]],
  ['the user leaves the page and returns', () => (navigateTo('/pages-my/bank/index'), navigateBack()), 'cancelled', [NOT_SUBMITTED]],
  ['the user closes the confirmation dialog', recordDialogClosed, 'cancelled', ['您已返回，这一次没有提交点价']],
  ['the phone sleeps', () => vi.setSystemTime(Date.now() + 660_000), '等的时间太长，这一次没有提交点价，请再试一次', []],
])('nothing is sent if %s before the request starts', async (_case, interrupt, outcome, shown) => {
  // The lookup before the request lasts three seconds, so the interruption after one second falls
  // between the tap and the sending.
  const submitted = openForm({ ...newRecordOptions, fetchExisting: () => delay(3000) })(2300)
  await advanceSeconds(1)
  interrupt()
  expect(toasts()).toEqual(shown)
  await advanceSeconds(5)
  expect([await submitted, storedPrices()]).toEqual([outcome, []])
})

test('if the user leaves during a check of the page, the submission after the check says that nothing was sent', async () => {
  const submitOrder = openForm()
  navigateBack()
  expect([await submitOrder(2300), storedPrices(), toasts()]).toEqual(['cancelled', [], [NOT_SUBMITTED]])
})

test('a submission that the user left during an upload doesn’t delay the next one', async () => {
  // The clock isn't moved after the user leaves, so both orders can end only if leaving stops the
  // wait for the upload and releases the lock at once.
  const first = openForm({ ...newRecordOptions, prepare: () => delay(60_000) as never })(2300)
  await advanceSeconds(1)
  navigateBack()
  expect([await first, await openForm()(2400), storedPrices()]).toEqual(['cancelled', 'done', [2400]])
})

test('after the user has left, a refusal stays visible beside the success of the next submission', async () => {
  send.mockImplementationOnce(() => delay(5000).then(() => refusal))
  const first = openForm({ ...newRecordOptions, subjectName: ({ price }: Order) => `${price}元` })(2300)
  await advanceSeconds(1)
  navigateBack()
  // Without `onSuccess` the app shows its own success toast. `showSuccess` hides the previous
  // toast first, but the one for the page that was left must survive that.
  const second = openForm({ ...newRecordOptions, onSuccess: undefined })(2400)
  await advanceSeconds(5)
  expect([await first, await second]).toEqual(['cancelled', 'done'])
  expect(toasts()).toEqual(['先前的提交点价（2300元）没有成功：额度不足', '提交点价成功'])
})

test.each([
  ['a new record', newRecordOptions],
  ['a change', changeOptions],
])('%s that has succeeded isn’t reported as missing if its lookup fails', async (_case, options) => {
  await openForm(options)(2300)
  // The failed lookup must not lead to a new request, since the stored `succeededAt` already
  // proves the success. The new record is asked about and declined, the change isn't asked about,
  // and both end with the same message.
  expect(await openForm({ ...options, findResult: () => loseResponse() })(2300)).toBe('cancelled')
  expect([storedPrices(), toasts()]).toEqual([[2300], [`这一次没有提交点价。${FIRST_SUCCEEDED}。`]])
})

test('a user who leaves while the app looks for the previous result reads where to find it, and can submit again at once', async () => {
  // The order arrives 5 seconds after sending, the app closes at 1, and the user leaves the second
  // form at 2. The third form starts its own lookup at once and finds the order before 8 seconds
  // have passed.
  await closeAppDuring(newRecordOptions, 2300, (order) => setTimeout(carryOut, 5000, order))
  const submitted = openForm()(2300)
  await advanceSeconds(1)
  navigateBack()
  const mayHaveSucceeded = '先前的提交没有收到结果，可能已经成功，请到“点价记录”查看'
  expect([await submitted, toasts()]).toEqual(['cancelled', [NOT_SUBMITTED, mayHaveSucceeded]])
  const again = openForm()(2300)
  await advanceSeconds(6)
  expect([await again, storedPrices(), questions()]).toEqual(['done', [2300], [SAME]])
})

test('if no page shows the result, the message about a success after the user has left doesn’t name one', async () => {
  send.mockImplementationOnce((order: Order) => delay(2000).then(() => carryOut(order)))
  const submitted = openForm({ ...withoutResultOptions, resultPageTitle: undefined })(2300)
  await advanceSeconds(1)
  navigateBack()
  await advanceSeconds(1)
  expect([await submitted, toasts()]).toEqual(['done', ['先前的提交点价已经成功']])
})

test('an error after a success isn’t reported as a failed submission, even if the user has left', async () => {
  // Fails after `submit` has returned. Only failures of `submit` pass through `handleFailure`, so
  // this one is thrown unchanged, although it looks like a refusal and the user has left.
  onSuccess.mockImplementationOnce(() => delay(5000).then(() => Promise.reject({ code: '10001', message: '列表加载失败' })))
  const submitted = openForm()(2300)
  await advanceSeconds(1)
  navigateBack()
  await advanceSeconds(5)
  expect([await submitted, storedPrices()]).toEqual(['列表加载失败', [2300]])
})

test('a submission that the user leaves while it waits for the previous one is neither prepared nor sent', async () => {
  send.mockImplementationOnce((order: Order) => delay(10_000).then(() => carryOut(order)))
  const first = openForm()(2300)
  await advanceSeconds(2)
  navigateBack()
  const prepare = vi.fn()
  const second = openForm({ ...newRecordOptions, prepare })(2400)
  await advanceSeconds(2)
  expect(document.querySelector('.spinner')?.textContent).toBe('正在核对上一次提交的结果，这一次还没有提交点价，请稍等。')
  // Leaves at 4 seconds, while the first order holds the lock until 10. The toast about this
  // submission therefore comes before the one about the first order's success.
  navigateBack()
  await advanceSeconds(10)
  expect([await first, await second, prepare.mock.calls, storedPrices()]).toEqual(['done', 'cancelled', [], [2300]])
  expect(toasts()).toEqual([NOT_SUBMITTED, FIRST_SUCCEEDED])
})

test('the request gets the result of the preparation, and isn’t sent if the preparation gets no response', async () => {
  const prepare = vi.fn(async () => 'picture')
  const submitOrder = openForm({ ...newRecordOptions, prepare } as never)
  // Nothing has been sent at this point, so the lost response leads to the "not yet submitted"
  // text instead of a lookup, and `send` has a single call at the end.
  prepare.mockRejectedValueOnce(new NoResponse('offline'))
  expect(await submitOrder(2300)).toBe('还没有提交点价。网络连接不上，请检查信号后再试')
  expect([await submitOrder(2300), send.mock.calls]).toEqual(['done', [[{ contract: 'A', price: 2300 }, 'picture']]])
})

test('orders are sent without a lock if the browser refuses locks', async () => {
  Object.defineProperty(navigator, 'locks', { value: { request: () => Promise.reject(new Error('SecurityError')) }, configurable: true })
  expect([await openForm()(2300), storedPrices()]).toEqual(['done', [2300]])
})

test('finds the result if the phone slept during the request', async () => {
  send.mockImplementationOnce(async (order: Order) => {
    carryOut(order)
    // Both the request's expiry and the ten minutes since the tap have passed when the failure
    // arrives. The result is still looked up, and the tap no longer matters because the intent
    // ends before the request.
    vi.setSystemTime(Date.now() + 660_000)
    throw new NoResponse('timeout')
  })
  expect([await openForm()(2300), storedPrices()]).toEqual(['done', [2300]])
})

test('a stored submission counts as expired if the clock was set back', async () => {
  await closeAppDuring(newRecordOptions, 2300, () => carryOut({ contract: 'B', price: 0 }))
  // An hour back puts the sending time in the future and the expiry over an hour away. The clock
  // isn't advanced afterwards, so the call below must end without waiting for that expiry.
  vi.setSystemTime(Date.now() - 3_600_000)
  // Loads the modules again, so that no state in memory from before the clock change remains, as
  // after a restart.
  vi.resetModules()
  const { findOutcome } = await import('./findOutcome')
  // Object keys are strings, so the hash that serves as the key has to be turned back into a
  // number.
  const [[subject, submission]] = Object.entries(JSON.parse(localStorage.submissions))
  expect(await findOutcome(Number(subject), submission as never, async () => null)).toEqual({ state: 'failed' })
})

test('if the session ends during the request, only the same user finds the result after signing in again', async () => {
  const user = useUserStore()
  Object.assign(user, { token: 'first', actingAs: '7' })
  send.mockImplementationOnce(async (order: Order) => {
    carryOut(order)
    // The account differs from the one that sent the order, so the lookup refuses to search, and a
    // toast replaces the dialog. User 8 gets another submission key and orders without a question,
    // which adds the second price.
    Object.assign(user, { token: 'second', actingAs: '8' })
    throw new Cancelled({ mayHaveSucceeded: true })
  })
  expect([await openForm()(2300), questions()]).toEqual(['cancelled', []])
  expect(toasts()).toEqual([expect.stringContaining('可能已经成功')])
  expect([await openForm()(2300), questions()]).toEqual(['done', []])
  // User 7 finds the first order despite the new token. The question about it is declined, so no
  // third order is sent.
  Object.assign(user, { token: 'third', actingAs: '7' })
  expect([await openForm()(2300), questions()]).toEqual(['done', [SAME]])
  expect(storedPrices()).toEqual([2300, 2300])
})
