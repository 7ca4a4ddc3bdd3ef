import { computed, shallowRef, watch } from 'vue'
import type { TradeContract } from '@/api/kestrova'
import { useLoad } from '@/composables/useLoad'
import { listToShow } from '@/utils/replies'
import type { LetterKind } from './letterKinds'

/** The letters of one kind that wait for the signature, of one trade contract or of all. */
export function useLetters(kind: LetterKind) {
  const trade = shallowRef<TradeContract>()
  const { result: letters, error, load } = useLoad(async () => listToShow(await kind.load(trade.value?.tradeNo)))
  watch(trade, () => {
    // Letters of another contract must not stand here meanwhile.
    letters.value = undefined
    load()
  })
  return { kind, trade, letters, error, load, count: computed(() => letters.value?.length ?? 0) }
}
