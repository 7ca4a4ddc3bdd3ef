/*
 * Checks text and button state together at four moments after a dialog is reopened, with and
 * without the extra second in which 0 is shown.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { useDelayedConfirm } from './useDelayedConfirm'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

it.each([
  [true, ['(5)', '(1)', '(0)', '']],
  [false, ['(5)', '(1)', '', '']],
])('disables the confirm button for five seconds each time the dialog opens (countsToZero: %s)', (countsToZero, texts) => {
  const { isDialogOpen, isConfirmDisabled, countdownText } = effectScope().run(() => useDelayedConfirm({ countsToZero }))!
  isDialogOpen.value = true
  vi.advanceTimersByTime(3000)
  isDialogOpen.value = false
  // Reopening restarts the full wait. Both changes happen synchronously, so a batched watcher
  // would miss them and the old countdown would go on.
  isDialogOpen.value = true
  const seen = [0, 4000, 1000, 1000].map((milliseconds) => {
    vi.advanceTimersByTime(milliseconds)
    return [countdownText.value, isConfirmDisabled.value]
  })
  expect(seen).toEqual(texts.map((text, index) => [text, index < 2]))
})
