import { computed, ref, watch } from 'vue'
import { announce } from '@/utils/feedback'
import { useCountdown } from './useCountdown'

/**
 * A question whose "确认" can only be tapped after some seconds, for what can't be undone. Setting `shown` opens it and
 * starts the seconds anew:
 *   <CommonModal show-close v-model:show="shown" :confirm-suffix="left" :confirm-disabled="held" :action="submit">
 */
export function useDelayedConfirm({ countsToZero = true, seconds = 5, formatSeconds = (left: number) => `(${left})` } = {}) {
  const shown = ref(false)
  // The zero is still read while the button can already be tapped.
  const last = countsToZero ? 1 : 0
  const { secondsLeft, start, stop } = useCountdown()
  watch(shown, (open) => (open ? start(Date.now() + (seconds + last) * 1000) : stop()), { flush: 'sync' })

  const isConfirmDisabled = computed(() => secondsLeft.value > last)
  // Whoever can't see the seconds may have found the button closed.
  watch(isConfirmDisabled, (now) => !now && shown.value && announce('可以确认了'))
  const countdownText = computed(() => (secondsLeft.value ? formatSeconds(secondsLeft.value - last) : ''))
  return { shown, isConfirmDisabled, countdownText }
}
