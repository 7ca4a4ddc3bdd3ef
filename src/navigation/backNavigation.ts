// The phones' own ways back: Android's key, and on an iPhone pulling the page away from the left edge of the screen.
import { closeOverlay, hasOverlay } from './overlays'
import { isTabRoute } from './pageConfig'
import { navigateBack, stack, topPage } from './stack'

/** First what lies over the page, then the page, then the app. */
export function handleBackKey(leaveApp: () => void): void {
  if (closeOverlay()) return
  const page = topPage()
  if (isTabRoute(page?.route ?? '')) leaveApp()
  else (page?.backHandler ?? navigateBack)()
}

/** How near to the edge the finger has to begin, in px. */
const EDGE = 24

export function listenForSwipeBack(): void {
  document.addEventListener('touchstart', beginSwipe, { passive: true })
}

function beginSwipe({ touches }: TouchEvent): void {
  const below = stack.at(-2)
  const page = document.querySelector<HTMLElement>('.page--top')
  const [{ clientX, clientY }] = touches
  if (!below || !page || touches.length > 1 || clientX > EDGE || topPage()?.style.popGesture === 'none' || hasOverlay()) return
  const begun = Date.now()
  let pulled = 0

  function pull(event: TouchEvent): void {
    const [finger] = event.touches
    // A finger that goes up or down scrolls.
    if (!pulled && Math.abs(finger.clientY - clientY) > finger.clientX - clientX) return end()
    event.preventDefault()
    pulled = Math.max(1, finger.clientX - clientX)
    below!.phase.value = 'under'
    page!.style.transform = `translateX(${pulled}px)`
  }

  function end(): void {
    document.removeEventListener('touchmove', pull)
    document.removeEventListener('touchend', end)
    document.removeEventListener('touchcancel', end)
    const quick = pulled / (Date.now() - begun) > 0.5
    const isLeft = quick || pulled > page!.clientWidth / 3
    const backHandler = topPage()?.backHandler
    if (pulled && (!isLeft || backHandler)) letGo()
    if (isLeft) (backHandler ?? navigateBack)()
  }

  function letGo(): void {
    const from = page!.style.transform
    page!.style.transform = ''
    page!.animate({ transform: [from, 'none'] }, 200).onfinish = () => {
      if (below!.phase.value === 'under') below!.phase.value = 'hidden'
    }
  }

  document.addEventListener('touchmove', pull, { passive: false })
  document.addEventListener('touchend', end)
  document.addEventListener('touchcancel', end)
}
