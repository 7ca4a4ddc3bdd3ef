// Finds out what became of a submission whose response was lost.
import { NoAnswer } from '@/utils/noAnswer'
import { Cancelled } from '@/utils/cancelled'
import { delay } from '@/utils/delay'
import { monotonicNow } from '@/utils/monotonicNow'
import { storeSubmission } from './submissions'
import type { Submission } from './submissions'

/** A gateway delivers a request within this time or never, in milliseconds. */
export const DELIVERY_TIME = 90_000
/** The same, counted from the moment when the connection broke. */
const DELIVERY_TIME_AFTER_BREAK = 30_000

export type Loss = NoAnswer['reason']

/** Why there is no response. Nothing for any other failure: then the backend has refused, or nothing was sent. */
export function lossOf(failure: unknown): Loss | undefined {
  if (failure instanceof NoAnswer) return failure.reason
  // The session ended while the request was under way.
  return failure instanceof Cancelled && failure.mayBeDone ? 'timeout' : undefined
}

/** When a submission whose response was lost just now can't be carried out any more. */
export function expiryAfterLoss({ sentAt, expiresAt }: Submission, reason: Loss, timeout: number): number {
  // A busy gateway has passed nothing on.
  if (reason === 'busy') return monotonicNow()
  return Math.max(monotonicNow() + DELIVERY_TIME_AFTER_BREAK, reason === 'timeout' ? expiresAt : sentAt + timeout)
}

export type Outcome<Result> = { state: 'succeeded'; result: Result } | { state: 'failed' | 'unknown' }

/**
 * Looks for the result of the subject's submission until it is there, or can't come any more, and stores the outcome. `findResult`
 * resolves with nothing while there is no result. If it is missing or fails, the outcome stays unknown.
 */
export async function findOutcome<Result>(
  subject: number,
  submission: Submission,
  findResult?: () => Promise<Result | false | null | undefined>,
): Promise<Outcome<Result>> {
  for (;;) {
    // Checked before the request, which doesn't see what the backend carries out after it.
    const canArrive = monotonicNow() >= submission.sentAt && monotonicNow() < submission.expiresAt
    let state: 'failed' | 'unknown' = findResult ? 'failed' : 'unknown'
    try {
      const result = await findResult?.()
      if (result) {
        storeSubmission(subject, { ...submission, succeededAt: monotonicNow() })
        return { state: 'succeeded', result }
      }
    } catch (failure) {
      // The session has ended.
      if (failure instanceof Cancelled) throw new Cancelled(true)
      state = 'unknown'
    }
    if (!canArrive) {
      if (state === 'failed') storeSubmission(subject)
      return { state }
    }
    await delay(2000)
  }
}
