import { ref, shallowRef, watch } from 'vue'
import { getByContractNoList } from '@/api/futures'
import { listToShow } from '@/utils/replies'
import { delay } from '@/utils/delay'
import { showFailure } from '@/utils/showFailure'

type Question = Parameters<typeof getByContractNoList>[0]
export type LinkedTrovell = NonNullable<Awaited<ReturnType<typeof getByContractNoList>>['data']>[number]

/** What the protections of the chosen cars bring at the typed price; `question` is nothing while there is none to ask. */
export function useLinkedTrovell(question: () => Question | undefined) {
  const linkDelivery = shallowRef<LinkedTrovell[]>([])
  const state = ref<'known' | 'asked' | 'failed'>('known')
  let latest = 0

  async function queryDeliveryByContractNo(): Promise<void> {
    const turn = ++latest
    const asked = question()
    state.value = asked ? 'asked' : 'known'
    if (!asked) linkDelivery.value = []
    // A price is typed digit by digit.
    await delay(300)
    if (!asked || turn !== latest) return
    try {
      const records = listToShow(await getByContractNoList(asked))
      if (turn !== latest) return
      linkDelivery.value = records
      state.value = 'known'
    } catch (failure) {
      if (turn !== latest) return
      state.value = 'failed'
      showFailure(failure)
    }
  }
  watch(question, queryDeliveryByContractNo)

  return { linkDelivery, state, queryDeliveryByContractNo }
}
