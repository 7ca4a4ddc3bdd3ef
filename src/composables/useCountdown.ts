import { computed, onScopeDispose, ref } from 'vue'
import { onHide, onShow, onUnload } from '@/navigation'
import { readMoment } from '@/utils/format'
import type { Moment } from '@/utils/format'
import { monotonicNow } from '@/utils/monotonicNow'

/**
 * Counts down to an end time. It reads the clock, so it is right again after the phone slept; it rests while the page
 * is out of sight and ends with it.
 */
export function useCountdown(onEnd?: () => void) {
  const left = ref(0)
  let end = 0
  let gone = false
  let timer: ReturnType<typeof setTimeout> | undefined

  function tick(): void {
    clearTimeout(timer)
    if (!end) return
    left.value = Math.max(0, end - monotonicNow())
    if (left.value) {
      timer = setTimeout(tick, left.value % 1000 || 1000)
    } else {
      end = 0
      onEnd?.()
    }
  }

  /**
   * Times as the backend's texts or in milliseconds. For an end in the server's time, give the server's present time too.
   * Without a time it stands still.
   */
  function start(until: Moment | null | undefined, now: Moment = Date.now()): void {
    if (gone) return
    end = monotonicNow() + readMoment(until).getTime() - readMoment(now).getTime()
    tick()
  }

  /** Leaves the time where it stands. */
  function stop(): void {
    end = 0
    clearTimeout(timer)
  }

  function leave(): void {
    gone = true
    stop()
  }

  onShow(tick)
  onHide(() => clearTimeout(timer))
  onUnload(leave)
  onScopeDispose(leave)

  const secondsLeft = computed(() => Math.ceil(left.value / 1000))
  const parts = computed(() => ({
    days: Math.floor(secondsLeft.value / 86_400),
    hours: Math.floor(secondsLeft.value / 3600) % 24,
    minutes: Math.floor(secondsLeft.value / 60) % 60,
    seconds: secondsLeft.value % 60,
  }))

  return { secondsLeft, parts, start, stop }
}
