import { computed, ref, watch } from 'vue'
import { useCountdown } from './useCountdown'

/**
 * A question whose "确认" can only be tapped after some seconds, for what can't be undone. Setting `shown` opens it and
 * starts the seconds anew:
 *   <CommonModal show-close v-model:show="shown" :confirm-text="confirmText" :confirm-disabled="held" :action="submit">
 */
export function useHeldConfirm({ countsToZero = true, seconds = 5, text = '确认', count = (left: number) => `(${left})` } = {}) {
  const shown = ref(false)
  // The zero is still read while the button can already be tapped.
  const last = countsToZero ? 1 : 0
  const { secondsLeft, start, stop } = useCountdown()
  watch(shown, (open) => (open ? start(Date.now() + (seconds + last) * 1000) : stop()), { flush: 'sync' })

  const held = computed(() => secondsLeft.value > last)
  const confirmText = computed(() => (secondsLeft.value ? `${text}${count(secondsLeft.value - last)}` : text))
  return { shown, held, confirmText }
}
