// Going back with the phone's own controls: Android's back key, and on an iPhone a swipe from the left edge of the screen.
import { closeOverlay, hasOverlay } from './overlays'
import { isTabRoute } from './pageConfig'
import { navigateBack, stack, topPage } from './stack'

/** Closes the dialog or sheet on top, otherwise the page; on a tab page leaves the app. */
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
  const previous = stack.at(-2)
  const page = document.querySelector<HTMLElement>('.page--top')
  const [{ clientX: startX, clientY: startY }] = touches
  if (!previous || !page || touches.length > 1 || startX > EDGE_WIDTH) return
  if (topPage()?.style.popGesture === 'none' || hasOverlay()) return
  const startTime = Date.now()
  /** In px. */
  let distance = 0

  function move(event: TouchEvent): void {
    const [touch] = event.touches
    // A vertical movement scrolls the page.
    if (!distance && Math.abs(touch.clientY - startY) > touch.clientX - startX) return end()
    event.preventDefault()
    distance = Math.max(1, touch.clientX - startX)
    previous!.phase.value = 'under'
    page!.style.transform = `translateX(${distance}px)`
  }

  function end(): void {
    document.removeEventListener('touchmove', move)
    document.removeEventListener('touchend', end)
    document.removeEventListener('touchcancel', end)
    const isFast = distance / (Date.now() - startTime) > 0.5
    const shouldGoBack = isFast || distance > page!.clientWidth / 3
    const backHandler = topPage()?.backHandler
    if (distance && (!shouldGoBack || backHandler)) slideToStart()
    if (shouldGoBack) (backHandler ?? navigateBack)()
  }

  function slideToStart(): void {
    const from = page!.style.transform
    page!.style.transform = ''
    page!.animate({ transform: [from, 'none'] }, 200).onfinish = () => {
      if (previous!.phase.value === 'under') previous!.phase.value = 'hidden'
    }
  }

  document.addEventListener('touchmove', move, { passive: false })
  document.addEventListener('touchend', end)
  document.addEventListener('touchcancel', end)
}
