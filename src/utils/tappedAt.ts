import { steadyNow } from './steadyNow'

let at: number | undefined

// What lands on the loading mark does nothing, and means nothing.
function note({ target }: Event): void {
  if (!(target as Element).closest?.('.loading-mark')) at = steadyNow()
}
document.addEventListener('click', note, true)

/** When somebody has last tapped something. A phone that slept goes on by itself with what was meant hours ago. */
export const tappedAt = (): number => at ?? steadyNow()
