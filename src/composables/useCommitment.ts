import { watch } from 'vue'
import { assertObjectReply } from '@/api/common/request'
import type { Reply } from '@/api/common/request'
import { topPage, useIsCurrentPage } from '@/navigation'
import { useUserStore } from '@/store/user.store'
import { Cancelled, ignoreFailure } from '@/utils/cancelled'
import { clickOnce } from '@/utils/clickOnce'
import { alert, confirm, hideToast, toast, toastForLeftPage, withSpinner, UNTIL_NEXT_TAP } from '@/utils/feedback'
import { isOk } from '@/utils/isOk'
import { monotonicNow } from '@/utils/monotonicNow'
import { NoResponse } from '@/utils/noResponse'
import { failureText } from '@/utils/showFailure'
import { UserError } from '@/utils/userError'
import { reportLeaving, trackIntent } from '@/utils/userIntent'
import type { Intent } from '@/utils/userIntent'
import { findOutcome, getNoResponseReason, getRequestExpiry, MAX_REQUEST_DELAY } from './findOutcome'
import type { NoResponseReason } from './findOutcome'
import { findSubmission, hashOf, isLatestSuccess, isUnresolved, lockSubmissions, removeSubmission, storeSubmission } from './submissions'
import type { Submission } from './submissions'
import { submissionTexts } from './submissionTexts'

interface SubmissionOptions<Input, ReplyData, FoundResult, ExistingRecords, Prepared> {
  /** The name of the action in the code, the same on every page that offers it. */
  key: string
  /** The name of the action on the screen: "申购", "取消预约". */
  action: string
  /** Returns what the user must do next on the page `resultPageTitle`: "签署合同". Shown after a success if they have left the form. */
  nextStep?: (input: Input) => string
  /** Returns the id of the record that the action concerns, or several ids that identify it. If missing, it concerns the whole account. */
  subjectId?: (input: Input) => unknown
  /** Returns the name of the record for messages: "黑A12345". Without it, users can't tell which of several cancellations has failed. */
  subjectName?: (input: Input) => string
  /** Returns the part of the input by which a repetition is recognised. Leave out changing prices and the ids of uploaded files. */
  getInputToCompare?: (input: Input) => unknown
  /** Lookups, uploads and checks that must end before the request. If it throws, nothing is sent. */
  prepare?: (input: Input) => Prepared | Promise<Prepared>
  /** Sends the request, without waiting for anything else before. `prepared` is the result of `prepare`. */
  send: (input: Input, prepared: Prepared) => Promise<Reply<ReplyData>>
  /** Whether a response means success. By default, its code decides. */
  isAccepted?: (response: Reply<ReplyData>) => boolean
  /** For an action that creates a record: returns the ids of the existing records, so that `findResult` recognises the new one. */
  fetchExisting?: (input: Input) => Promise<ExistingRecords>
  /** Called after a success, unless the user has left the page. Without it, the app shows a message. */
  onSuccess?: (result: ReplyData | FoundResult, input: Input) => unknown
  /** Reloads the page's data after every submission, unless the user has left the page. `failure` is missing after a success. */
  refresh?: (failure?: unknown) => unknown
  /** The text below the spinner. False if the page shows its own spinner. */
  spinnerText?: string | false
  /** The timeout that `send` uses for its request, in milliseconds, if that is longer than usual. */
  timeout?: number
}

/**
 * After a lost response, the app looks for the result. If no page shows the result of the action, a text must tell the user what to do
 * instead.
 */
type OutcomeOptions<Input, FoundResult, ExistingRecords> =
  | {
      /** Returns the result or just `true` if the action succeeded, nothing if it didn't. Throws if that is unknown. */
      findResult: (input: Input, existingRecords: ExistingRecords) => Promise<FoundResult | false | null | undefined>
      /** Shown if the outcome stays unknown. By default, the user is asked to check the page `resultPageTitle`. */
      unknownOutcomeText?: string
      /** The title of the page that shows the result: "我要卖粮". */
      resultPageTitle: string
    }
  | { findResult?: undefined; unknownOutcomeText: string; resultPageTitle?: string }

/** One call of the function that `useCommitment` returns. */
interface Attempt<Input> {
  input: Input
  account: string
  /** Hash of the account, `key` and `subjectId`. */
  submissionKey: number
  /** Hash of the input, or of the part that `getInputToCompare` returns. */
  inputHash: number
  formShownAt: number
  intent: Intent
}

/** What `prepare` and `fetchExisting` returned before the request. */
interface Preparation<Prepared, ExistingRecords> {
  prepared: Prepared
  existingRecords?: ExistingRecords
}

/** The outcome of a successful submission. If the response was lost, `data` is the result that `findResult` has found. */
interface Success<Result> {
  data: Result
  message?: string
}

/**
 * Submits a commitment: an action that must happen exactly once, such as buying, pricing, pledging, cancelling or changing the account.
 *
 *   const order = useCommitment({
 *     key: 'placeOrder',
 *     action: '提交点价',
 *     resultPageTitle: '点价记录',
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
 * 3. An action that creates a record (it has `fetchExisting`, or no `findResult`) must not create a second one by accident. The app asks
 *    the user first in two cases: they submit the same input again within ten minutes of its success, and no other submission succeeded
 *    since; or the previous submission, whatever its input, succeeded while they were filling in this form, so they may not have noticed.
 *    If the user declines, the app shows the result of the previous submission.
 * 4. Any other action is a change. In the same two cases, a change that is already in place isn't sent again. The app doesn't ask.
 * 5. Nothing is sent once the user has left the page or closed the confirmation dialog, or if their last tap was over ten minutes ago.
 *    The app says so, even if the user left during the page's own checks, before the page called the returned function.
 * 6. If the user leaves the page during the request, the app shows the outcome in a toast that begins with "先前的" (the earlier).
 *    Otherwise, users who have started another submission since would think that the toast is about that one.
 *
 * After a refusal, the returned function throws the reply, after any other failure an error. The app shows what the page doesn't catch.
 * If the user has left the page, it throws only `Cancelled`.
 */
export function useCommitment<Input = void, ReplyData = unknown, FoundResult = never, ExistingRecords = undefined, Prepared = undefined>({
  key,
  action,
  resultPageTitle,
  nextStep,
  subjectId,
  subjectName,
  getInputToCompare = (input) => input,
  prepare,
  send,
  isAccepted = isOk,
  findResult,
  fetchExisting,
  onSuccess,
  refresh,
  spinnerText,
  timeout = 0,
  unknownOutcomeText,
}: SubmissionOptions<Input, ReplyData, FoundResult, ExistingRecords, Prepared> & OutcomeOptions<Input, FoundResult, ExistingRecords>) {
  const isCurrentPage = useIsCurrentPage()
  const texts = submissionTexts(action, resultPageTitle)
  /** Without `findResult` the app can't see whether a change has been made, so it treats the action like one that creates a record. */
  const createsRecord = !!fetchExisting || !findResult

  /** The last time the user opened the page, returned to it or saw a success on it. They already know about all earlier successes. */
  let formShownAt = monotonicNow()
  watch(isCurrentPage, () => (formShownAt = monotonicNow()), { flush: 'sync' })

  async function submit(input: Input): Promise<Success<ReplyData | FoundResult>> {
    const account = useUserStore().accountKey
    const submissionKey = hashOf([account, key, subjectId?.(input)])
    const intent = trackIntent(action)
    const attempt: Attempt<Input> = { input, account, submissionKey, inputHash: hashOf(getInputToCompare(input)), formShownAt, intent }
    const isPreviousUnresolved = isUnresolved(findSubmission(submissionKey))
    const lock = lockSubmissions(submissionKey)
    try {
      await runWithSpinner(() => intent.run(() => lock), isPreviousUnresolved ? texts.checkingPrevious : undefined)
      await resolvePrevious(attempt)
      const earlierResult = await findEarlierResult(attempt)
      if (earlierResult) return { data: earlierResult }
      const preparation = await runPreparation(attempt)
      intent.require()
      intent.end()
      return await sendOnce(attempt, preparation)
    } finally {
      intent.end()
      // If the user left the page while this submission was waiting for the lock, release the lock as soon as it is acquired.
      void lock.then((unlock) => unlock())
    }
  }

  /** Gets everything that the request needs. A failure never counts as a lost submission, because nothing has been sent yet. */
  async function runPreparation({ input, intent }: Attempt<Input>): Promise<Preparation<Prepared, ExistingRecords>> {
    const prepared = await runWithSpinner(() => intent.run(() => prepare?.(input) as Prepared))
    const existingRecords = fetchExisting && (await runWithSpinner(() => intent.run(() => fetchExisting(input))).catch(ignoreFailure))
    return { prepared, existingRecords }
  }

  /** If it is unknown whether the previous submission succeeded, finds that out or asks the user whether to submit again. */
  async function resolvePrevious(attempt: Attempt<Input>): Promise<void> {
    const previous = findSubmission(attempt.submissionKey)
    if (!isUnresolved(previous)) return
    const { intent, submissionKey } = attempt
    const findPrevious = getResultFinder(attempt, previous)
    // Without `findPrevious`, the outcome stays unknown, so a new record needn't wait for it. A change must wait until the previous
    // request can't reach the backend any more, because that request would overwrite the change.
    const expiresAt = findPrevious || !createsRecord ? previous.expiresAt : 0
    // The inner `intent.run` stops the lookup when the user leaves the page. Otherwise, the lookup could later overwrite the stored data
    // of a newer submission.
    const lookUp = () => findOutcome(submissionKey, { ...previous, expiresAt }, findPrevious && (() => intent.run(findPrevious)))
    const { state } = await runWithSpinner(() => intent.run(lookUp), texts.checkingPrevious).catch((withdrawal) => {
      toastForLeftPage(texts.previousUnknown)
      throw withdrawal
    })
    // If this submission changes the record in another way, it overwrites the previous change anyway, so don't ask.
    if (state !== 'unknown' || !(createsRecord || previous.inputHash === attempt.inputHash)) return
    if (!(await askUser(texts.unknownOutcomeQuestion(previous), '提交', '先不提交'))) throw new Cancelled({ mayHaveSucceeded: true })
  }

  /** Returns the result of the previous submission if this one needn't be sent. Points 3 and 4 of the rule above explain when. */
  async function findEarlierResult(attempt: Attempt<Input>): Promise<FoundResult | undefined> {
    const previous = findSubmission(attempt.submissionKey)
    if (!previous?.succeededAt) return undefined
    const isSameInput = previous.inputHash === attempt.inputHash
    const succeededWhileFormWasOpen = previous.succeededAt > attempt.formShownAt
    if (!succeededWhileFormWasOpen && !(isSameInput && isLatestSuccess(previous))) return undefined

    const question = isSameInput ? texts.sameInputQuestion(previous) : texts.differentInputQuestion(previous)
    if (createsRecord && (await askUser(question, '再提交一次', '不用了'))) return undefined
    try {
      const result = await runWithSpinner(() => attempt.intent.run(async () => getResultFinder(attempt, previous)?.()))
      if (result || !createsRecord) return result || undefined
    } catch (failure) {
      // Ignore a failed lookup: the previous submission is known to have succeeded.
      ignoreFailure(failure)
    }
    toast(texts.declined(nextStep?.(attempt.input)), UNTIL_NEXT_TAP)
    throw new Cancelled({ mayHaveSucceeded: isSameInput })
  }

  async function sendOnce(
    attempt: Attempt<Input>,
    { prepared, existingRecords }: Preparation<Prepared, ExistingRecords>,
  ): Promise<Success<ReplyData | FoundResult>> {
    const { input, submissionKey, inputHash } = attempt
    const previous = findSubmission(submissionKey)
    const sentAt = monotonicNow()
    const submission = { inputHash, sentAt, expiresAt: sentAt + Math.max(MAX_REQUEST_DELAY, timeout), existingRecords }
    storeSubmission(submissionKey, submission)
    try {
      const response = await runWithSpinner(() => send(input, prepared))
      assertObjectReply(response)
      if (!isAccepted(response)) throw response
      storeSubmission(submissionKey, { ...submission, succeededAt: monotonicNow() })
      return response as Success<ReplyData>
    } catch (failure) {
      const reason = getNoResponseReason(failure)
      if (reason && reason !== 'unsent') return { data: await recoverLostResult(attempt, submission, reason) }
      // The backend has done nothing, so forget this submission and restore the one before it.
      storeSubmission(submissionKey, previous)
      throw failure
    }
  }

  /** Returns the result of a submission whose response was lost. Throws if it has failed, or if its outcome stays unknown. */
  async function recoverLostResult(attempt: Attempt<Input>, submission: Submission, reason: NoResponseReason): Promise<FoundResult> {
    const findThis = getResultFinder(attempt, submission)
    // If the result can't be looked up, don't let the user wait until the request has expired.
    const expiresAt = findThis ? getRequestExpiry(submission, reason, timeout) : monotonicNow()
    storeSubmission(attempt.submissionKey, { ...submission, expiresAt })
    const outcome = await runWithSpinner(() => findOutcome(attempt.submissionKey, { ...submission, expiresAt }, findThis), texts.checking)
    if (outcome.state === 'succeeded') return outcome.result
    if (outcome.state === 'failed') throw new UserError(texts.failed)
    const advice = unknownOutcomeText ?? texts.unknownOutcome
    // If the session has ended, another dialog is already asking the user to sign in, so show a toast.
    if (isCurrentPage() && attempt.account === useUserStore().accountKey) {
      await alert(advice)
      // The user has now read that the outcome is unknown. Without `findResult`, the next submission could only tell them the same again.
      if (!findResult) removeSubmission(attempt.submissionKey)
    } else toastForLeftPage(texts.earlierUnknown(advice, subjectName?.(attempt.input)))
    throw new Cancelled({ mayHaveSucceeded: true })
  }

  /**
   * Returns a function that looks for the result of the submission. Returns nothing if that is impossible: only the input's hash is
   * stored, so the current input must be the same; and a new record can't be recognised without the ids of the older ones.
   */
  function getResultFinder({ account, inputHash, input }: Attempt<Input>, submission: Submission) {
    if (!findResult || submission.inputHash !== inputHash || (fetchExisting && submission.existingRecords === undefined)) return undefined
    return async () => {
      // If another account has signed in since the submission, `findResult` would search the wrong records.
      if (account !== useUserStore().accountKey) throw new Cancelled({ mayHaveSucceeded: true })
      return findResult(input, submission.existingRecords as ExistingRecords)
    }
  }

  async function showSuccess({ data, message }: Success<ReplyData | FoundResult>, input: Input): Promise<void> {
    if (isCurrentPage()) {
      formShownAt = monotonicNow()
      // The toast may still show why the user's first try failed, which would look like the outcome of this submission.
      hideToast()
      return void (await (onSuccess ? onSuccess(data, input) : toast(message || texts.succeeded, undefined, 'success')))
    }
    toastForLeftPage(texts.earlierSucceeded(subjectName?.(input), nextStep?.(input)), 'success')
    // The page that is open now may have loaded its data before the success, so let it reload them.
    topPage()?.emit('show')
  }

  const askUser = async (content: string, confirmText: string, cancelText: string): Promise<boolean> =>
    isCurrentPage() && confirm({ content, confirmText, cancelText, highlightCancel: true })

  /** Runs a task while a spinner blocks taps on the page. Shows no spinner if the user has already left the page. */
  const runWithSpinner = <Result>(task: () => Promise<Result>, text = spinnerText || undefined) =>
    spinnerText === false || !isCurrentPage() ? task() : withSpinner(task, text)

  /** Throws the failure for the page to handle. If the user has left the page, shows the failure in a toast and throws `Cancelled`. */
  function handleFailure(failure: unknown, input: Input): never {
    const reason = failureText(failure)
    const isRefusal = !(failure instanceof Error) || failure instanceof UserError || failure instanceof NoResponse
    if (!isCurrentPage() && isRefusal && reason) {
      toastForLeftPage(texts.earlierFailed(reason, subjectName?.(input)))
      throw new Cancelled()
    }
    // `submit` handles a lost response itself, so it throws `NoResponse` only if nothing was sent.
    throw failure instanceof NoResponse ? new UserError(texts.unsent(failure), { cause: failure }) : failure
  }

  /** Doesn't wait for `refresh`, so that the user can go on while the data are loading. */
  const refreshPage = (failure?: unknown) => void (isCurrentPage() && refresh?.(failure))

  return clickOnce(
    async (input: Input) => {
      try {
        await showSuccess(await submit(input).catch((failure) => handleFailure(failure, input)), input)
      } catch (failure) {
        refreshPage(failure)
        throw failure
      }
      refreshPage()
    },
    function onPageLeft() {
      reportLeaving(action)
      throw new Cancelled()
    },
  )
}
