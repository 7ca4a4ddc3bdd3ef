import { ref } from 'vue'
import { getSettlementInfo } from '@/api/settlement'
import type { Load } from '@/api/settlement'
import { useLoad } from '@/composables/useLoad'
import { keepSelectable } from '@/components/settlement/loadChoice'
import { recordToShow } from '@/utils/replies'
import { groupByDepot } from './depotGroups'

/** Loads of one settlement method, grouped for `LoadChoice`, and the seller's choice. */
export function useDepotLoads(filter: { settlementType: number; status: number }, isSelectable?: (load: Load) => boolean) {
  /** Codes of the chosen loads. */
  const chosenCodes = ref<string[]>([])
  const {
    result: groups,
    error,
    load: loadGroups,
  } = useLoad(async () => groupByDepot(recordToShow(await getSettlementInfo(filter))?.storeLocation, isSelectable))

  /** Reloads the groups. Chosen loads stay chosen if they are still offered. */
  async function load(): Promise<void> {
    await loadGroups()
    chosenCodes.value = keepSelectable(groups.value ?? [], chosenCodes.value)
  }

  function onRefresh(): Promise<void> {
    chosenCodes.value = []
    return load()
  }

  return { groups, chosenCodes, error, load, onRefresh }
}
