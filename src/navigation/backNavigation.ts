// Going back with the phone's own controls: Android's back key, and on an iPhone a swipe from the left edge of the screen.
import { closeOverlay, hasOverlay } from './overlays'
import { isTabRoute } from './pageConfig'
import { navigateBack, pageStack, topPage } from './stack'

/** Closes the open dialog or sheet. If there is none, closes the page, or leaves the app on a tab page. */
export function handleBackKey(leaveApp: () => void): void {
  if (closeOverlay()) return
  const page = topPage()
  if (isTabRoute(page?.route ?? '')) leaveApp()
  else (page?.backHandler ?? navigateBack)()
}

/** How near to the edge of the screen a swipe must begin, in px. */
const EDGE_WIDTH = 24

export function listenForSwipeBack(): void {
  document.addEventListener('touchstart', beginSwipe, { passive: true })
}

function beginSwipe({ touches }: TouchEvent): void {
  const previousPage = pageStack.at(-2)
  const page = document.querySelector<HTMLElement>('.page--top')
  const [{ clientX: startX, clientY: startY }] = touches
  if (!previousPage || !page || touches.length > 1 || startX > EDGE_WIDTH) return
  if (topPage()?.style.popGesture === 'none' || hasOverlay()) return
  const startTime = Date.now()
  /** How far the finger has moved to the right, in px. */
  let swipeDistance = 0

  function followFinger(event: TouchEvent): void {
    const [touch] = event.touches
    // A vertical movement scrolls the page and doesn't go back.
    if (!swipeDistance && Math.abs(touch.clientY - startY) > touch.clientX - startX) return endSwipe()
    event.preventDefault()
    swipeDistance = Math.max(1, touch.clientX - startX)
    previousPage!.phase.value = 'under'
    page!.style.transform = `translateX(${swipeDistance}px)`
  }

  function endSwipe(): void {
    document.removeEventListener('touchmove', followFinger)
    document.removeEventListener('touchend', endSwipe)
    document.removeEventListener('touchcancel', endSwipe)
    const isFast = swipeDistance / (Date.now() - startTime) > 0.5
    const shouldGoBack = isFast || swipeDistance > page!.clientWidth / 3
    const backHandler = topPage()?.backHandler
    if (swipeDistance && (!shouldGoBack || backHandler)) slideToStart()
    if (shouldGoBack) (backHandler ?? navigateBack)()
  }

  function slideToStart(): void {
    const from = page!.style.transform
    page!.style.transform = ''
    page!.animate({ transform: [from, 'none'] }, 200).onfinish = () => {
      if (previousPage!.phase.value === 'under') previousPage!.phase.value = 'hidden'
    }
  }

  document.addEventListener('touchmove', followFinger, { passive: false })
  document.addEventListener('touchend', endSwipe)
  document.addEventListener('touchcancel', endSwipe)
}
