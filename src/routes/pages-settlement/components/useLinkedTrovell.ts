/*
 * Keeps a list of fetched records and a load state in step with the request that `getRequest`
 * builds. A change of the request, or a direct call, starts a numbered run. A run that a later one
 * has overtaken stops without touching the shared refs, so a slow old reply can't replace a newer
 * one.
 */
import { ref, shallowRef, watch } from 'vue'
import { getByContractNoList } from '@/api/futures'
import { listToShow } from '@/utils/replies'
import { delay } from '@/utils/delay'
import { showFailure } from '@/utils/showFailure'

type LinkedTrovellRequest = Parameters<typeof getByContractNoList>[0]
export type LinkedTrovell = NonNullable<Awaited<ReturnType<typeof getByContractNoList>>['data']>[number]

/** Fetches what the loads' price protections yield at the typed price. `getRequest` returns undefined while input is missing. */
export function useLinkedTrovell(getRequest: () => LinkedTrovellRequest | undefined) {
  const linkDelivery = shallowRef<LinkedTrovell[]>([])
  const state = ref<'loaded' | 'loading' | 'failed'>('loaded')
  let latestRequestNumber = 0

  async function queryDeliveryByContractNo(): Promise<void> {
    const requestNumber = ++latestRequestNumber
    const request = getRequest()
    state.value = request ? 'loading' : 'loaded'
    // Missing input empties the list at once, before the delay. With a request, the old records
    // stay until the new ones arrive.
    if (!request) linkDelivery.value = []
    // Debounce: the seller may still be typing the price.
    await delay(300)
    if (!request || requestNumber !== latestRequestNumber) return
    try {
      const records = listToShow(await getByContractNoList(request))
      // Another run may have started during the request, so the number is compared again.
      if (requestNumber !== latestRequestNumber) return
      linkDelivery.value = records
      state.value = 'loaded'
    } catch (failure) {
      if (requestNumber !== latestRequestNumber) return
      state.value = 'failed'
      showFailure(failure)
    }
  }
  watch(getRequest, queryDeliveryByContractNo)

  return { linkDelivery, state, queryDeliveryByContractNo }
}
