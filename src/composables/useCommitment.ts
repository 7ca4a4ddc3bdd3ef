import { watch } from 'vue'
import { assertObjectReply } from '@/api/common/request'
import type { Reply } from '@/api/common/request'
import { topPage, useIsOnTop } from '@/navigation'
import { useUserStore } from '@/store/user.store'
import { Cancelled, ignoreFailure } from '@/utils/cancelled'
import { clickOnce } from '@/utils/clickOnce'
import { alert, confirm, toast, withSpinner, UNTIL_NEXT_TAP } from '@/utils/feedback'
import { isOk } from '@/utils/isOk'
import { monotonicNow } from '@/utils/monotonicNow'
import { isLastTapOld, watchConfirmation } from '@/utils/userIntent'
import { UserError } from '@/utils/userError'
import { DELIVERY_TIME, expiryAfterLoss, findOutcome, lossOf } from './findOutcome'
import type { Loss } from './findOutcome'
import { findSubmission, hashOf, isLastCompleted, isUnresolved, storeSubmission, takeTurn } from './submissions'
import type { Submission } from './submissions'
import { submissionTexts } from './submissionTexts'

interface Commitment<Input, Sent, Found, Existing> {
  /** The name of the action in the code, the same on every page that offers it. */
  key: string
  /** What the user does, as they read it: "申购", "取消预约". */
  action: string
  /** The name of the page that shows the result: "我要卖粮". */
  resultPage: string
  /** The ids of the record that it concerns. Without it the whole account is the subject. */
  subjectId?: (input: Input) => unknown
  /** What makes two inputs the same. For an input with something that changes by itself: a price, the id of an uploaded file. */
  compareBy?: (input: Input) => unknown
  send: (input: Input) => Promise<Reply<Sent>>
  /** Whether a response means success, if its code doesn't say so. */
  accepts?: (response: Reply<Sent>) => boolean
  /** Finds the result of a submission whose response was lost: what is known of it, or just true. Nothing while there is none. */
  findResult?: (input: Input, existing: Existing) => Promise<Found | false | null | undefined>
  /** For an action that creates a record: the ids of those that exist before. `findResult` recognises the new one by them. */
  existing?: (input: Input) => Promise<Existing>
  /** Called after a success, unless the user has left the page. Without it a message is shown. */
  onSuccess?: (result: Sent | Found, input: Input) => unknown
  /** Reloads the data of the page. Called after every submission, after a failure with its reason. */
  refresh?: (failure?: unknown) => unknown
  /** False where the page itself shows that it waits. */
  spinnerText?: string | false
  /** How long the backend may take, if that is longer than usual, in milliseconds. */
  timeout?: number
  /** Shown when the outcome stays unknown, if there is more to say than to look at `resultPage`. */
  unknownText?: string
}

/** One submission by the user. */
interface Attempt<Input> {
  input: Input
  account: string
  /** Hash of the account, the action and the record that it concerns. */
  subject: number
  /** Hash of what is submitted. */
  content: number
  formOpenedAt: number
}

/** A successful response, or what was found instead of a lost one. */
interface Success<Result> {
  data: Result
  message?: string
}

/**
 * Submits what must happen exactly once: to buy, price, pledge, confirm, cancel, or change the account.
 *
 *   const order = useCommitment({
 *     key: 'placeOrder',
 *     action: '提交点价',
 *     resultPage: '点价记录',
 *     subjectId: ({ contractNumber }) => contractNumber,
 *     send: (input: { contractNumber: string; price: string }) => placeOrder(input),
 *     findResult: async ({ contractNumber, price }) => (await ordersOf(contractNumber)).find((order) => order.price === price),
 *     onSuccess: ({ id }) => redirectTo('/pages-…/apply-result', { id }),
 *   })
 *   <van-button @click="order({ contractNumber, price })">
 *
 * The rule:
 *
 * 1. Submissions for the same subject (the same account, `key` and `subjectId`) wait for each other, on all pages and tabs.
 * 2. A request is never repeated automatically. When its response is lost, `findResult` finds out whether it succeeded. If the app is
 *    closed before that, the next submission for the subject finds it out first. If the outcome stays unknown, the app says so.
 * 3. If the user submits the same new record again within ten minutes of its success, and has completed nothing else since, the app
 *    asks whether they mean it. The same change again isn't sent if it is already in place.
 * 4. If the previous submission succeeded while the user was filling in the form for a different new record, the app asks as well.
 * 5. Nothing is sent after the user has left the page, or more than ten minutes after their last tap.
 *
 * A refusal is thrown as the response, any other failure as an error. Unless the page catches it, the app shows it.
 */
export function useCommitment<Input = void, Sent = unknown, Found = never, Existing = undefined>({
  key,
  action,
  resultPage,
  subjectId,
  compareBy = (input) => input,
  send,
  accepts = isOk,
  findResult,
  existing,
  onSuccess,
  refresh,
  spinnerText,
  timeout = 0,
  unknownText,
}: Commitment<Input, Sent, Found, Existing>) {
  const isOnTop = useIsOnTop()
  const texts = submissionTexts(action, resultPage)
  /** Without `findResult` nothing shows whether the same again makes a second record, so it counts as one. */
  const createsRecord = !!existing || !findResult

  /** When the user came to the page, or saw the last success on it. They know of every success before that. */
  let formOpenedAt = monotonicNow()
  watch(isOnTop, () => (formOpenedAt = monotonicNow()), { flush: 'sync' })

  async function submit(input: Input): Promise<Success<Sent | Found>> {
    const account = useUserStore().accountKey
    const subject = hashOf([account, key, subjectId?.(input)])
    const attempt: Attempt<Input> = { input, account, subject, content: hashOf(compareBy(input)), formOpenedAt }
    const isWithdrawn = watchConfirmation()
    // Until the request is sent, leaving the page cancels it.
    const stopWatching = watch(isOnTop, () => toast(texts.left, UNTIL_NEXT_TAP), { once: true, flush: 'sync' })
    const isWaiting = isUnresolved(findSubmission(subject))
    const endTurn = await showSpinner(() => takeTurn(subject), isWaiting ? texts.checking : undefined)
    try {
      await resolvePrevious(attempt)
      const earlierResult = await findEarlierResult(attempt)
      if (earlierResult) return { data: earlierResult }
      const existingBefore = existing && (await showSpinner(() => existing(input)).catch(ignoreFailure))

      if (!isOnTop()) throw new Cancelled()
      if (isWithdrawn()) throw new UserError(texts.closed)
      if (isLastTapOld()) throw new UserError(texts.tooLate)
      stopWatching()
      return await sendOnce(attempt, existingBefore)
    } finally {
      stopWatching()
      endTurn()
    }
  }

  /** The previous submission for the subject may have no outcome yet, because the app was closed or nothing could tell. */
  async function resolvePrevious(attempt: Attempt<Input>): Promise<void> {
    const previous = findSubmission(attempt.subject)
    if (!isUnresolved(previous)) return
    const { state } = await outcomeOf(attempt, previous)
    // Another change of the same record can simply follow.
    if (state !== 'unknown' || !(createsRecord || previous.content === attempt.content)) return
    if (!(await ask(texts.askUnknown(previous), '提交', '先不提交'))) throw new Cancelled(true)
  }

  /** The result of an earlier submission, if that makes this one unnecessary. */
  async function findEarlierResult(attempt: Attempt<Input>): Promise<Found | undefined> {
    const previous = findSubmission(attempt.subject)
    if (!previous?.succeededAt) return undefined
    const isSame = previous.content === attempt.content
    // It succeeded while the user was filling in this form.
    const isNews = previous.succeededAt > attempt.formOpenedAt
    if (!isNews && !(isSame && isLastCompleted(previous))) return undefined

    const question = isSame ? texts.askSame(previous) : texts.askDifferent(previous)
    if (createsRecord && (await ask(question, '再提交一次', '不用了'))) return undefined
    const result = await showSpinner(async () => finderFor(attempt, previous)?.())
    if (result) return result
    if (createsRecord) throw new Cancelled(isSame)
    return undefined
  }

  async function sendOnce(attempt: Attempt<Input>, existingBefore?: Existing): Promise<Success<Sent | Found>> {
    const { input, subject, content } = attempt
    const previous = findSubmission(subject)
    const sentAt = monotonicNow()
    const submission = { content, sentAt, expiresAt: sentAt + Math.max(DELIVERY_TIME, timeout), existing: existingBefore }
    storeSubmission(subject, submission)
    try {
      const response = await showSpinner(() => send(input))
      assertObjectReply(response)
      if (!accepts(response)) throw response
      storeSubmission(subject, { ...submission, succeededAt: monotonicNow() })
      return response as Success<Sent>
    } catch (failure) {
      const loss = lossOf(failure)
      if (loss && loss !== 'unsent') return { data: await findLost(attempt, submission, loss) }
      // Nothing was done, so the next submission is compared with the one before.
      storeSubmission(subject, previous)
      throw loss ? new UserError(texts.offline, { cause: failure }) : failure
    }
  }

  /** The result of a submission whose response was lost. */
  async function findLost(attempt: Attempt<Input>, submission: Submission, loss: Loss): Promise<Found> {
    // Where nothing can tell, waiting is no use.
    const expiresAt = finderFor(attempt, submission) ? expiryAfterLoss(submission, loss, timeout) : monotonicNow()
    storeSubmission(attempt.subject, { ...submission, expiresAt })
    const outcome = await outcomeOf(attempt, { ...submission, expiresAt })
    if (outcome.state === 'succeeded') return outcome.result
    if (outcome.state === 'failed') throw new UserError(texts.failed)
    // Without `findResult` the next submission can't find out more. The user has read this and decides.
    if (!findResult) storeSubmission(attempt.subject)
    await alert(unknownText ?? texts.unknown)
    throw new Cancelled(true)
  }

  const outcomeOf = (attempt: Attempt<Input>, submission: Submission) =>
    showSpinner(() => findOutcome(attempt.subject, submission, finderFor(attempt, submission)), texts.checking)

  /** `findResult` for an earlier submission. It needs the same input, and for a new record the ids of those that existed before. */
  function finderFor({ account, content, input }: Attempt<Input>, submission: Submission) {
    if (!findResult || submission.content !== content || (existing && submission.existing === undefined)) return undefined
    return async () => {
      // Somebody else has signed in.
      if (account !== useUserStore().accountKey) throw new Cancelled(true)
      return findResult(input, submission.existing as Existing)
    }
  }

  async function showSuccess({ data, message }: Success<Sent | Found>, input: Input): Promise<void> {
    if (isOnTop()) {
      formOpenedAt = monotonicNow()
      return void (await (onSuccess ? onSuccess(data, input) : toast(message || texts.succeeded, undefined, 'success')))
    }
    toast(texts.succeededAfterLeaving, UNTIL_NEXT_TAP, 'success')
    // The page that is open now may have loaded its data before the success.
    topPage()?.emit('show')
  }

  const ask = async (content: string, confirmText: string, cancelText: string) =>
    isOnTop() && (await confirm({ content, confirmText, cancelText, highlightCancel: true }))

  /** The spinner blocks taps on the page. A user who has left isn't blocked. */
  const showSpinner = <Result>(task: () => Promise<Result>, text = spinnerText || undefined) =>
    spinnerText === false || !isOnTop() ? task() : withSpinner(task, text)

  /** Nothing waits for it: the user can go on while the data are loading. */
  const refreshPage = (failure?: unknown) => void (isOnTop() && refresh?.(failure))

  return clickOnce(async (input: Input) => {
    try {
      await showSuccess(await submit(input), input)
    } catch (failure) {
      refreshPage(failure)
      throw failure
    }
    refreshPage()
  })
}
