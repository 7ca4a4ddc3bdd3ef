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
import { isLastTapOld, trackWithdrawals } from '@/utils/userIntent'
import { UserError } from '@/utils/userError'
import { findOutcome, getExpiryAfterLoss, getLossReason, MAX_DELIVERY_TIME } from './findOutcome'
import type { LossReason } from './findOutcome'
import { findSubmission, hashOf, isLatestSuccess, isUnresolved, lockSubject, storeSubmission } from './submissions'
import type { Submission } from './submissions'
import { submissionTexts } from './submissionTexts'

interface CommitmentOptions<Input, Sent, Found, Existing> {
  /** The name of the action in the code, the same on every page that offers it. */
  key: string
  /** The name of the action on the screen: "申购", "取消预约". */
  action: string
  /** The name of the page that shows the result: "我要卖粮". */
  resultPage: string
  /** The ids of the record that the action concerns. Without it, the action concerns the whole account. */
  subjectId?: (input: Input) => unknown
  /** The part of the input that makes two submissions the same, if the rest changes by itself: a price, the id of an uploaded file. */
  compareBy?: (input: Input) => unknown
  send: (input: Input) => Promise<Reply<Sent>>
  /** Whether a response means success, if its code doesn't say so. */
  isAccepted?: (response: Reply<Sent>) => boolean
  /** After a lost response: returns the result (or just true) if there is one, nothing if there isn't, and throws if it can't tell. */
  findResult?: (input: Input, existing: Existing) => Promise<Found | false | null | undefined>
  /** For an action that creates a record: returns the ids of the existing records, so that `findResult` recognises the new one. */
  fetchExisting?: (input: Input) => Promise<Existing>
  /** Called after a success, unless the user has left the page. Without it, the app shows a message. */
  onSuccess?: (result: Sent | Found, input: Input) => unknown
  /** Reloads the page's data. Called after every submission, unless the user has left the page; after a failure, with the error. */
  refresh?: (failure?: unknown) => unknown
  /** The text below the spinner. False if the page shows its own spinner. */
  spinnerText?: string | false
  /** The timeout that `send` uses for its request, in milliseconds, if that is longer than usual. */
  timeout?: number
  /** Shown if the outcome stays unknown. By default the app asks the user to look at `resultPage`. */
  unknownText?: string
}

/** One call of the function that `useCommitment` returns. */
interface Attempt<Input> {
  input: Input
  account: string
  /** Hash of the account, `key` and `subjectId`. */
  subject: number
  /** Hash of the input, or of the part that `compareBy` returns. */
  content: number
  formOpenedAt: number
}

/** A successful response. If the response was lost, `data` is the result that `findResult` has found. */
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
 *     fetchExisting: async ({ contractNumber }) => (await fetchOrders(contractNumber)).map(({ id }) => id),
 *     findResult: async ({ contractNumber, price }, existingIds) =>
 *       (await fetchOrders(contractNumber)).find((order) => order.price === price && !existingIds.includes(order.id)),
 *     onSuccess: ({ id }) => redirectTo('/pages-…/apply-result', { id }),
 *   })
 *   <van-button @click="order({ contractNumber, price })">
 *
 * The rule:
 *
 * 1. One at a time: a submission waits until the previous one for the same subject has ended, even if that runs on another page or in
 *    another tab. The subject is the account, the action (`key`) and the record that it concerns (`subjectId`).
 * 2. A request is never repeated automatically. If its response is lost, `findResult` finds out whether the backend has carried it out.
 *    If the app is closed before that is known, the next submission for the subject finds it out first. If it can't be found out, the
 *    app tells the user that the request may have succeeded, and asks before it sends the same input or creates another record.
 * 3. An action that creates a record (it has `fetchExisting`, or no `findResult`) must not create a second one by accident. The app asks the user
 *    first in two cases: they submit the same input again within ten minutes of its success, and no other submission succeeded since; or the
 *    previous submission, whatever its input, succeeded while they were filling in this form, so they may not have noticed. If the user
 *    declines, the app shows the result of the previous submission.
 * 4. Any other action is a change. In the same two cases, a change that is already in place isn't sent again. The app doesn't ask.
 * 5. Nothing is sent once the user has left the page or closed the confirmation dialog, or if their last tap was over ten minutes ago.
 *
 * If the backend refuses, the returned function throws its reply; after any other failure, an error. The app shows what nothing catches.
 */
export function useCommitment<Input = void, Sent = unknown, Found = never, Existing = undefined>({
  key,
  action,
  resultPage,
  subjectId,
  compareBy = (input) => input,
  send,
  isAccepted = isOk,
  findResult,
  fetchExisting,
  onSuccess,
  refresh,
  spinnerText,
  timeout = 0,
  unknownText,
}: CommitmentOptions<Input, Sent, Found, Existing>) {
  const isOnTop = useIsOnTop()
  const texts = submissionTexts(action, resultPage)
  /** Without `findResult`, nothing shows whether a change is already in place, so the action counts as one that creates a record. */
  const createsRecord = !!fetchExisting || !findResult

  /** When the user came to the page, or last saw a success on it. They know of everything that succeeded before. */
  let formOpenedAt = monotonicNow()
  watch(isOnTop, () => (formOpenedAt = monotonicNow()), { flush: 'sync' })

  async function submit(input: Input): Promise<Success<Sent | Found>> {
    const account = useUserStore().accountKey
    const subject = hashOf([account, key, subjectId?.(input)])
    const attempt: Attempt<Input> = { input, account, subject, content: hashOf(compareBy(input)), formOpenedAt }
    const isDialogClosed = trackWithdrawals()
    // Until the request is sent, leaving the page cancels the submission, even if the user returns at once.
    let hasLeftPage = !isOnTop()
    function cancel(): void {
      hasLeftPage = true
      toast(texts.pageLeft, UNTIL_NEXT_TAP)
    }
    const stopWatchingPage = watch(isOnTop, cancel, { once: true, flush: 'sync' })
    const isPreviousUnresolved = isUnresolved(findSubmission(subject))
    const unlockSubject = await showSpinner(() => lockSubject(subject), isPreviousUnresolved ? texts.checking : undefined)
    try {
      await resolvePrevious(attempt)
      const earlierResult = await findEarlierResult(attempt)
      if (earlierResult) return { data: earlierResult }
      const existingBefore = fetchExisting && (await showSpinner(() => fetchExisting(input)).catch(ignoreFailure))

      if (hasLeftPage) throw new Cancelled()
      if (isDialogClosed()) throw new UserError(texts.dialogClosed)
      if (isLastTapOld()) throw new UserError(texts.tapTooOld)
      stopWatchingPage()
      return await sendOnce(attempt, existingBefore)
    } finally {
      stopWatchingPage()
      unlockSubject()
    }
  }

  /** Finds out the outcome of the previous submission for the subject, if it is still unknown. Asks the user if it stays unknown. */
  async function resolvePrevious(attempt: Attempt<Input>): Promise<void> {
    const previous = findSubmission(attempt.subject)
    if (!isUnresolved(previous)) return
    const { state } = await awaitOutcome(attempt, previous)
    // A different change of the same record replaces the previous one, so it doesn't matter whether that succeeded.
    if (state !== 'unknown' || !(createsRecord || previous.content === attempt.content)) return
    if (!(await askUser(texts.askUnknown(previous), '提交', '先不提交'))) throw new Cancelled({ mayBeDone: true })
  }

  /** Returns the result of the previous submission if that makes this one unnecessary. Applies points 3 and 4 of the rule above. */
  async function findEarlierResult(attempt: Attempt<Input>): Promise<Found | undefined> {
    const previous = findSubmission(attempt.subject)
    if (!previous?.succeededAt) return undefined
    const isSame = previous.content === attempt.content
    const succeededWhileFormWasOpen = previous.succeededAt > attempt.formOpenedAt
    if (!succeededWhileFormWasOpen && !(isSame && isLatestSuccess(previous))) return undefined

    const question = isSame ? texts.askSame(previous) : texts.askDifferent(previous)
    if (createsRecord && (await askUser(question, '再提交一次', '不用了'))) return undefined
    const result = await showSpinner(async () => getResultFinder(attempt, previous)?.())
    if (result) return result
    if (createsRecord) throw new Cancelled({ mayBeDone: isSame })
    return undefined
  }

  async function sendOnce(attempt: Attempt<Input>, existingBefore?: Existing): Promise<Success<Sent | Found>> {
    const { input, subject, content } = attempt
    const previous = findSubmission(subject)
    const sentAt = monotonicNow()
    const submission = { content, sentAt, expiresAt: sentAt + Math.max(MAX_DELIVERY_TIME, timeout), existing: existingBefore }
    storeSubmission(subject, submission)
    try {
      const response = await showSpinner(() => send(input))
      assertObjectReply(response)
      if (!isAccepted(response)) throw response
      storeSubmission(subject, { ...submission, succeededAt: monotonicNow() })
      return response as Success<Sent>
    } catch (failure) {
      const reason = getLossReason(failure)
      if (reason && reason !== 'unsent') return { data: await recoverLostResult(attempt, submission, reason) }
      // The backend has done nothing, so the submission before this one is the previous one again.
      storeSubmission(subject, previous)
      throw reason ? new UserError(texts.offline, { cause: failure }) : failure
    }
  }

  /** Returns the result of a submission whose response was lost. Throws if it has failed, or if its outcome stays unknown. */
  async function recoverLostResult(attempt: Attempt<Input>, submission: Submission, reason: LossReason): Promise<Found> {
    // If the result can't be looked up, don't let the user wait until the request has expired.
    const expiresAt = getResultFinder(attempt, submission) ? getExpiryAfterLoss(submission, reason, timeout) : monotonicNow()
    storeSubmission(attempt.subject, { ...submission, expiresAt })
    const outcome = await awaitOutcome(attempt, { ...submission, expiresAt })
    if (outcome.state === 'succeeded') return outcome.result
    if (outcome.state === 'failed') throw new UserError(texts.failed)
    await alert(unknownText ?? texts.unknown)
    // Without `findResult` the next submission can't find out more. The user has now read the message, so don't ask them again then.
    if (!findResult) storeSubmission(attempt.subject)
    throw new Cancelled({ mayBeDone: true })
  }

  const awaitOutcome = (attempt: Attempt<Input>, submission: Submission) =>
    showSpinner(() => findOutcome(attempt.subject, submission, getResultFinder(attempt, submission)), texts.checking)

  /**
   * Returns a function that looks for the result of the submission. Returns nothing if that is impossible: only the input's hash is
   * stored, so the current input must be the same; and a new record can't be recognised without the ids of the older ones.
   */
  function getResultFinder({ account, content, input }: Attempt<Input>, submission: Submission) {
    if (!findResult || submission.content !== content || (fetchExisting && submission.existing === undefined)) return undefined
    return async () => {
      // Another account has signed in since, and `findResult` would search its records.
      if (account !== useUserStore().accountKey) throw new Cancelled({ mayBeDone: true })
      return findResult(input, submission.existing as Existing)
    }
  }

  async function showSuccess({ data, message }: Success<Sent | Found>, input: Input): Promise<void> {
    if (isOnTop()) {
      formOpenedAt = monotonicNow()
      return void (await (onSuccess ? onSuccess(data, input) : toast(message || texts.succeeded, undefined, 'success')))
    }
    toast(texts.succeededAfterLeaving, UNTIL_NEXT_TAP, 'success')
    // The page that is open now may have loaded its data before the success, so let it reload them.
    topPage()?.emit('show')
  }

  const askUser = async (content: string, confirmText: string, cancelText: string) =>
    isOnTop() && (await confirm({ content, confirmText, cancelText, highlightCancel: true }))

  /** Runs a task while a spinner blocks taps on the page. Shows no spinner if the user has already left the page. */
  const showSpinner = <Result>(task: () => Promise<Result>, text = spinnerText || undefined) =>
    spinnerText === false || !isOnTop() ? task() : withSpinner(task, text)

  /** Doesn't wait for `refresh`, so that the user can go on while the data are loading. */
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
