import { steadyNow } from './steadyNow'

let at: number | undefined
let takenBackAt = -Infinity

/** For what is tapped where the page doesn't see it, as in the face check of the phone. */
export const noteTap = (): void => void (at = steadyNow())

// What lands on the loading mark does nothing, and means nothing.
document.addEventListener('click', ({ target }) => (target as Element).closest('.loading-mark') || noteTap(), true)

/** When somebody has last tapped something. A phone that slept goes on by itself with what was meant hours ago. */
export const tappedAt = (): number => at ?? steadyNow()

/** Whoever closes a question while their yes is still being carried out wants it no longer. */
export const takeBack = (): void => void (takenBackAt = steadyNow())
export const isTakenBack = (): boolean => takenBackAt >= tappedAt()
