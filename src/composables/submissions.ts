// Remembers each submission until its outcome is known, and for ten minutes after a success. All tabs share this list. It stays on the
// phone after a restart and after a sign-out, so it contains only a hash of what the user entered.
import { getStorage, setStorage } from '@/device/storage'
import { monotonicNow } from '@/utils/monotonicNow'

export interface Submission {
  /** Hash of what the user entered. A submission with the same hash as the previous one counts as a repetition. */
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

/** Returns the submissions by `submissionKey`: the hash of the account, the action and the record that the action concerns. */
function readSubmissions(): Record<string, Submission> {
  const all = Object.entries(getStorage<Record<string, Submission>>('submissions'))
  return Object.fromEntries(all.filter(([, { succeededAt }]) => !succeededAt || isRecent(succeededAt)))
}

export const findSubmission = (submissionKey: number): Submission | undefined => readSubmissions()[submissionKey]

/** Whether there is a submission whose outcome isn't known yet. */
export const isUnresolved = (submission?: Submission): submission is Submission => !!submission && !submission.succeededAt

/** Whether any submission has succeeded after this time. */
export const hasSucceededSince = (time: number) => Object.values(readSubmissions()).some(({ succeededAt = 0 }) => succeededAt > time)

/** Whether this submission is the latest success of all actions and records. */
export const isLatestSuccess = ({ succeededAt = 0 }: Submission) => !hasSucceededSince(succeededAt)

/** While the page is closing, stored submissions must not change: the aborted requests look like failures, but may still succeed. */
let isPageClosing = false
for (const event of ['pagehide', 'pageshow']) window.addEventListener(event, () => (isPageClosing = event === 'pagehide'))

/** Stores the latest submission of an action for a record, or deletes it if `submission` is undefined. */
export function storeSubmission(submissionKey: number, submission: Submission | undefined): void {
  if (!isPageClosing) setStorage('submissions', { ...readSubmissions(), [submissionKey]: submission })
}

export const removeSubmission = (submissionKey: number) => storeSubmission(submissionKey, undefined)

/** Locks an action on a record as soon as no other page or tab has locked it. Resolves with the function that ends the lock. */
export function lockSubmissions(submissionKey: number): Promise<() => void> {
  return new Promise((resolve) => {
    const holdLock = () => new Promise<void>((unlock) => resolve(unlock))
    // Browsers offer locks only to pages that were loaded over https, and refuse them if the user has blocked site data. Without them,
    // submissions don't wait for each other.
    const locks = navigator.locks as LockManager | undefined
    void (locks ? locks.request(`submission ${submissionKey}`, holdLock).catch(holdLock) : holdLock())
  })
}
