// Finds out whether the backend has carried out a submission whose response was lost.
import { NoResponse } from '@/utils/noResponse'
import { Cancelled } from '@/utils/cancelled'
import { delay } from '@/utils/delay'
import { monotonicNow } from '@/utils/monotonicNow'
import { removeSubmission, storeSubmission } from './submissions'
import type { Submission } from './submissions'

/** Milliseconds that a request may take to reach the backend. After that, the gateway has dropped it. */
export const MAX_REQUEST_DELAY = 90_000
/** Milliseconds that a request may still take to reach the backend after the connection broke. */
const MAX_REQUEST_DELAY_AFTER_DISCONNECT = 30_000

/** Why a request has no response. "unsent": the phone was offline, so the request never left it. */
export type NoResponseReason = NoResponse['reason']

/** Returns why a request got no response. Undefined if the backend refused it, or if the app cancelled it before sending it. */
export function getNoResponseReason(failure: unknown): NoResponseReason | undefined {
  if (failure instanceof NoResponse) return failure.reason
  // The session ended while the request was running, so the backend may have carried it out.
  return failure instanceof Cancelled && failure.mayHaveSucceeded ? 'timeout' : undefined
}

/** Returns the time after which the request can't reach the backend any more. Call it as soon as the response is lost. */
export function getRequestExpiry({ sentAt, expiresAt }: Submission, reason: NoResponseReason, timeout: number): number {
  // A busy gateway rejects the request and doesn't pass it on.
  if (reason === 'busy') return monotonicNow()
  return Math.max(monotonicNow() + MAX_REQUEST_DELAY_AFTER_DISCONNECT, reason === 'timeout' ? expiresAt : sentAt + timeout)
}

export type Outcome<Result> = { state: 'succeeded'; result: Result } | { state: 'failed' | 'unknown' }

/**
 * Calls `findResult` every two seconds. If `findResult` finds nothing until the request can't reach the backend any more, the submission
 * has failed. If `findResult` is missing, or its last call threw an error, the outcome stays unknown.
 */
export async function findOutcome<Result>(
  submissionKey: number,
  submission: Submission,
  findResult?: () => Promise<Result | false | null | undefined>,
): Promise<Outcome<Result>> {
  for (;;) {
    // Check the time before the call: if the request reaches the backend only during the call, `findResult` has to be called again.
    const canStillArrive = monotonicNow() >= submission.sentAt && monotonicNow() < submission.expiresAt
    let state: 'failed' | 'unknown' = findResult ? 'failed' : 'unknown'
    try {
      const result = await findResult?.()
      if (result) {
        storeSubmission(submissionKey, { ...submission, succeededAt: monotonicNow() })
        return { state: 'succeeded', result }
      }
    } catch (failure) {
      // The lookup was cancelled, because the session has ended or the user has left the page.
      if (failure instanceof Cancelled) return { state: 'unknown' }
      state = 'unknown'
    }
    if (!canStillArrive) {
      if (state === 'failed') removeSubmission(submissionKey)
      return { state }
    }
    await delay(2000)
  }
}
