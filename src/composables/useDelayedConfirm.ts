import { computed, ref, watch } from 'vue'
import { announce } from '@/utils/feedback'
import { useCountdown } from './useCountdown'

/**
 * For the confirmation dialog of an action that can't be undone: "确认" stays disabled for some seconds after the dialog has opened.
 *   <CommonModal v-model:show="isDialogOpen" :confirm-suffix="countdownText" :confirm-disabled="isConfirmDisabled" :confirm-action="submit">
 * `countsToZero`: the button is enabled as soon as the countdown shows 0, and the 0 stays for a second.
 */
export function useDelayedConfirm({ countsToZero = true, seconds = 5, formatSeconds = (secondsLeft: number) => `(${secondsLeft})` } = {}) {
  const isDialogOpen = ref(false)
  const secondsWhenEnabled = countsToZero ? 1 : 0
  const { secondsLeft, countDownTo, stop } = useCountdown()
  watch(isDialogOpen, (isOpen) => (isOpen ? countDownTo(Date.now() + (seconds + secondsWhenEnabled) * 1000) : stop()), { flush: 'sync' })

  const isConfirmDisabled = computed(() => secondsLeft.value > secondsWhenEnabled)
  // Tell screen reader users, who may have found the button disabled, that it works now.
  watch(isConfirmDisabled, (isDisabled) => !isDisabled && isDialogOpen.value && announce('可以确认了'))
  const countdownText = computed(() => (secondsLeft.value ? formatSeconds(secondsLeft.value - secondsWhenEnabled) : ''))
  return { isDialogOpen, isConfirmDisabled, countdownText }
}
