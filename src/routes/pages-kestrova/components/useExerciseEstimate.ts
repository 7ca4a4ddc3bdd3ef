import { computed, onScopeDispose, ref, shallowRef, watch } from 'vue'
import { getSubscribePowerInfo } from '@/api/kestrova'
import type { SettlementEstimate } from '@/api/kestrova'
import { useLatestRequest } from '@/composables/useLatestRequest'
import { Cancelled } from '@/utils/cancelled'
import { showFailure } from '@/utils/showFailure'
import { okRecord } from '@/utils/replies'
import type { ExerciseMode } from './settlementRows'

export interface ExercisePrices {
  /** The futures price as the user typed it. Both prices are in yuan per tonne. */
  futures: string
  spot?: number
}

/** Yuan per tonne. A lower number means that the user hasn't finished typing the price. */
const MIN_FUTURES_PRICE = 1000
/** Milliseconds without typing before the request is sent. */
const TYPING_DELAY = 500

/** Whether all prices that the exercise needs are known. */
export function hasPrices(mode: ExerciseMode, { futures, spot }: ExercisePrices): boolean {
  const needsFutures = mode === 1 || mode === 3
  return !!mode && (!needsFutures || Number(futures) >= MIN_FUTURES_PRICE) && (mode === 1 || !!spot)
}

/** Fetches what the user would get for exercising a protection at these prices. The previous estimate stays until the new one arrives. */
export function useExerciseEstimate(subscribeNo: string, mode: () => ExerciseMode, prices: () => ExercisePrices) {
  const estimate = shallowRef<SettlementEstimate>()
  const loading = ref(false)
  const error = shallowRef<unknown>()
  /** Identifies the prices of the current estimate. */
  const estimatedPricesKey = ref('')
  const ignoreOutdated = useLatestRequest()
  const pricesKey = computed(() => JSON.stringify([prices().futures, prices().spot]))

  async function querySettleAmount(): Promise<void> {
    const requestedPricesKey = pricesKey.value
    const { futures, spot } = prices()
    const needsFutures = mode() === 1 || mode() === 3
    loading.value = true
    error.value = undefined
    try {
      const request = getSubscribePowerInfo({ subscribeNo, pointPrice: spot ?? '', futuresPointPrice: needsFutures ? futures : '' })
      estimate.value = okRecord(await ignoreOutdated(request)) ?? undefined
      estimatedPricesKey.value = requestedPricesKey
      loading.value = false
    } catch (failure) {
      if (failure instanceof Cancelled) return
      loading.value = false
      error.value = failure
      showFailure(failure)
    }
  }

  let timer: ReturnType<typeof setTimeout> | undefined
  function scheduleEstimate(delay: number): void {
    clearTimeout(timer)
    // Cancel the running request: each call of `ignoreOutdated` rejects the promise of the previous call.
    ignoreOutdated(Promise.resolve()).catch(() => {})
    loading.value = false
    error.value = undefined
    if (hasPrices(mode(), prices())) timer = setTimeout(querySettleAmount, delay)
    else estimate.value = undefined
  }
  watch(
    () => prices().futures,
    () => scheduleEstimate(TYPING_DELAY),
  )
  watch(
    () => prices().spot,
    () => scheduleEstimate(0),
  )
  onScopeDispose(() => clearTimeout(timer))

  /** Whether the estimate was calculated with the prices that are on the screen. */
  const isCurrent = computed(() => !!estimate.value?.estimatedSettlementPrice && estimatedPricesKey.value === pricesKey.value)
  return { estimate, loading, error, isCurrent, querySettleAmount }
}
