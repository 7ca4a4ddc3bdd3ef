// Remembers each submission until its outcome is known, and for ten minutes after a success. All tabs share this list. It stays on the
// phone after a restart and after a sign-out, so it contains only a hash of what the user entered.
import { getStorage, setStorage } from '@/device/storage'
import { monotonicNow } from '@/utils/monotonicNow'

export interface Submission {
  /** Submissions with equal inputs count as the same submission. */
  inputHash: number
  sentAt: number
  /** After this time the request can't reach the backend any more. */
  expiresAt: number
  /** Missing while the outcome is unknown. A failed submission is removed from the list. */
  succeededAt?: number
  /** What `fetchExisting` returned before the request was sent, usually the ids of the existing records. */
  existingRecords?: unknown
}

const TEN_MINUTES = 600_000

export const hashOf = (value: unknown) =>
  [...JSON.stringify([value])].reduce((hash, character) => Math.imul(hash ^ character.codePointAt(0)!, 16_777_619), 1)

/** Whether the time is within the last ten minutes. A time in the future doesn't count: the phone's clock was wrong when it was stored. */
export const isRecent = (time: number) => monotonicNow() >= time && monotonicNow() - time < TEN_MINUTES

/** Returns the submissions by `subjectHash`: the hash of the account, the action and the record that the action concerns. */
function readSubmissions(): Record<string, Submission> {
  const all = Object.entries(getStorage<Record<string, Submission>>('submissions'))
  return Object.fromEntries(all.filter(([, { succeededAt }]) => !succeededAt || isRecent(succeededAt)))
}

export const findSubmission = (subjectHash: number): Submission | undefined => readSubmissions()[subjectHash]

/** Whether there is a submission whose outcome isn't known yet. */
export const isUnresolved = (submission?: Submission): submission is Submission => !!submission && !submission.succeededAt

/** Whether no other submission, for any subject, has succeeded after this one. */
export const isLatestSuccess = ({ succeededAt = 0 }: Submission) =>
  Object.values(readSubmissions()).every((other) => (other.succeededAt ?? 0) <= succeededAt)

/** A reload aborts the page's requests, but the backend may still carry them out. So nothing is stored while the page is closing. */
let isPageClosing = false
for (const event of ['pagehide', 'pageshow']) window.addEventListener(event, () => (isPageClosing = event === 'pagehide'))

/** Replaces the submission that is stored for the subject. */
export function storeSubmission(subjectHash: number, submission: Submission | undefined): void {
  if (!isPageClosing) setStorage('submissions', { ...readSubmissions(), [subjectHash]: submission })
}

export const removeSubmission = (subjectHash: number) => storeSubmission(subjectHash, undefined)

/** Locks the subject for all pages and tabs, after waiting for its current lock to end. Resolves with the function that unlocks it. */
export function lockSubject(subjectHash: number): Promise<() => void> {
  return new Promise((resolve) => {
    const holdLock = () => new Promise<void>((unlock) => resolve(unlock))
    // Browsers offer locks only to pages that were loaded over https. Without them, submissions don't wait for each other.
    const locks = navigator.locks as LockManager | undefined
    void (locks ? locks.request(`submission ${subjectHash}`, holdLock) : holdLock())
  })
}
