import { computed, onScopeDispose, ref, shallowRef, watch } from 'vue'
import { getSubscribePowerInfo } from '@/api/kestrova'
import type { SettlementEstimate } from '@/api/kestrova'
import { useLatestRequest } from '@/composables/useLatestRequest'
import { Cancelled } from '@/utils/cancelled'
import { showFailure } from '@/utils/showFailure'
import { okRecord } from '@/utils/replies'
import type { ExerciseMode } from './settlementRows'

export interface ExercisePrices {
  /** As typed. */
  futures: string
  spot?: number
}

/** Futures prices below it are still being typed. */
const LEAST = 1000
const TYPING = 500

/** Whether the prices are there that an exercise needs. */
export function hasPrices(mode: ExerciseMode, { futures, spot }: ExercisePrices): boolean {
  const needsFutures = mode === 1 || mode === 3
  return !!mode && (!needsFutures || Number(futures) >= LEAST) && (mode === 1 || !!spot)
}

/** What an exercise would bring at these prices. The last estimate stays in sight until there is another. */
export function useExerciseEstimate(subscribeNo: string, mode: () => ExerciseMode, prices: () => ExercisePrices) {
  const estimate = shallowRef<SettlementEstimate>()
  const loading = ref(false)
  const error = shallowRef<unknown>()
  /** The prices that the estimate is for. */
  const estimatedFor = ref('')
  const latest = useLatestRequest()
  const key = computed(() => JSON.stringify([prices().futures, prices().spot]))

  async function querySettleAmount(): Promise<void> {
    const asked = key.value
    const { futures, spot } = prices()
    const needsFutures = mode() === 1 || mode() === 3
    loading.value = true
    error.value = undefined
    try {
      const question = getSubscribePowerInfo({ subscribeNo, pointPrice: spot ?? '', futuresPointPrice: needsFutures ? futures : '' })
      estimate.value = okRecord(await latest(question)) ?? undefined
      estimatedFor.value = asked
      loading.value = false
    } catch (failure) {
      if (failure instanceof Cancelled) return
      loading.value = false
      error.value = failure
      showFailure(failure)
    }
  }

  let timer: ReturnType<typeof setTimeout> | undefined
  function ask(wait: number): void {
    clearTimeout(timer)
    // What was asked for other prices counts no more.
    latest(Promise.resolve()).catch(() => {})
    loading.value = false
    error.value = undefined
    if (hasPrices(mode(), prices())) timer = setTimeout(querySettleAmount, wait)
    else estimate.value = undefined
  }
  watch(
    () => prices().futures,
    () => ask(TYPING),
  )
  watch(
    () => prices().spot,
    () => ask(0),
  )
  onScopeDispose(() => clearTimeout(timer))

  /** Whether the estimate belongs to the prices on the screen. */
  const isCurrent = computed(() => !!estimate.value?.estimatedSettlementPrice && estimatedFor.value === key.value)
  return { estimate, loading, error, isCurrent, querySettleAmount }
}
