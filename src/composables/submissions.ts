// The submissions whose outcome isn't known yet, and those that succeeded in the last ten minutes. All tabs share them, and they
// survive a restart. They also stay on the phone after a sign-out, so what the user entered is stored as a hash only.
import { getStorage, setStorage } from '@/device/storage'
import { monotonicNow } from '@/utils/monotonicNow'

export interface Submission {
  /** Hash of what was submitted. */
  content: number
  sentAt: number
  /** From this time on the backend can't carry it out any more. */
  expiresAt: number
  /** Missing while the outcome is unknown. A submission that failed is removed. */
  succeededAt?: number
  /** The ids of the records that were there before. */
  existing?: unknown
}

const TEN_MINUTES = 600_000

export const hashOf = (value: unknown) =>
  [...JSON.stringify([value])].reduce((hash, character) => Math.imul(hash ^ character.codePointAt(0)!, 16_777_619), 1)

/** A time in the future was written by a clock that has been corrected since, so it says nothing. */
export const isRecent = (time: number) => monotonicNow() >= time && monotonicNow() - time < TEN_MINUTES

/** By subject: the hash of the account, the action and the record that it concerns. */
function readAll(): Record<string, Submission> {
  const all = Object.entries(getStorage<Record<string, Submission>>('submissions'))
  return Object.fromEntries(all.filter(([, { succeededAt }]) => !succeededAt || isRecent(succeededAt)))
}

export const findSubmission = (subject: number): Submission | undefined => readAll()[subject]

export const isUnresolved = (submission?: Submission): submission is Submission => !!submission && !submission.succeededAt

/** Whether the user has completed no other submission since. */
export const isLastCompleted = ({ succeededAt = 0 }: Submission) =>
  Object.values(readAll()).every((other) => (other.succeededAt ?? 0) <= succeededAt)

/** A reload aborts the requests of its page. That says nothing about their outcome, so nothing is stored then. */
let isPageClosing = false
for (const event of ['pagehide', 'pageshow']) window.addEventListener(event, () => (isPageClosing = event === 'pagehide'))

/** Without `submission` the stored one is removed. */
export function storeSubmission(subject: number, submission?: Submission): void {
  if (!isPageClosing) setStorage('submissions', { ...readAll(), [subject]: submission })
}

/**
 * Waits until no other page or tab is submitting for the same subject, and keeps the next one waiting until the returned function
 * is called.
 */
export function takeTurn(subject: number): Promise<() => void> {
  return new Promise((resolve) => {
    const hold = () => new Promise<void>((release) => resolve(release))
    // Browsers offer locks only to pages that came over https.
    const locks = navigator.locks as LockManager | undefined
    void (locks ? locks.request(`submission ${subject}`, hold) : hold())
  })
}
