import { computed, shallowRef, watch } from 'vue'
import type { TradeContract } from '@/api/kestrova'
import { useLoad } from '@/composables/useLoad'
import { listToShow } from '@/utils/replies'
import type { LetterKind } from './letterKinds'

/** Loads the confirmation letters of one kind that the user has to sign, for the selected trade contract or for all contracts. */
export function useLetters(kind: LetterKind) {
  const tradeContract = shallowRef<TradeContract>()
  const { result: letters, error, load } = useLoad(async () => listToShow(await kind.load(tradeContract.value?.tradeNo)))
  watch(tradeContract, () => {
    // Remove the letters of the previous contract while the new ones are loading.
    letters.value = undefined
    load()
  })
  return { kind, tradeContract, letters, error, load, count: computed(() => letters.value?.length ?? 0) }
}
