import { computed, onScopeDispose, ref } from 'vue'
import { onHide, onShow, onUnload } from '@/navigation'
import { readMoment } from '@/utils/format'
import type { Moment } from '@/utils/format'
import { monotonicNow } from '@/utils/monotonicNow'

/**
 * Counts down to an end time. The remaining time is computed from the clock, so it is correct after the phone slept. The countdown
 * pauses while the page is hidden, and stops when it closes.
 */
export function useCountdown(onEnd?: () => void) {
  const millisecondsLeft = ref(0)
  let end = 0
  let isPageClosed = false
  let timer: ReturnType<typeof setTimeout> | undefined

  function tick(): void {
    clearTimeout(timer)
    if (!end) return
    millisecondsLeft.value = Math.max(0, end - monotonicNow())
    if (millisecondsLeft.value) {
      timer = setTimeout(tick, millisecondsLeft.value % 1000 || 1000)
    } else {
      end = 0
      onEnd?.()
    }
  }

  /**
   * Both times can be texts from the backend or milliseconds. If `endTime` comes from the server, pass the server's current time as `now`,
   * because the phone's clock may differ. Without `endTime`, the countdown doesn't run.
   */
  function countDownTo(endTime: Moment | null | undefined, now: Moment = Date.now()): void {
    if (isPageClosed) return
    end = monotonicNow() + readMoment(endTime).getTime() - readMoment(now).getTime()
    tick()
  }

  /** Stops the countdown. The remaining time stays visible. */
  function stop(): void {
    end = 0
    clearTimeout(timer)
  }

  function close(): void {
    isPageClosed = true
    stop()
  }

  onShow(tick)
  onHide(() => clearTimeout(timer))
  onUnload(close)
  onScopeDispose(close)

  const secondsLeft = computed(() => Math.ceil(millisecondsLeft.value / 1000))
  const timeLeft = computed(() => ({
    days: Math.floor(secondsLeft.value / 86_400),
    hours: Math.floor(secondsLeft.value / 3600) % 24,
    minutes: Math.floor(secondsLeft.value / 60) % 60,
    seconds: secondsLeft.value % 60,
  }))

  return { secondsLeft, timeLeft, countDownTo, stop }
}
