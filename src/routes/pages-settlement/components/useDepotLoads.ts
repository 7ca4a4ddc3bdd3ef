import { ref } from 'vue'
import { getSettlementInfo } from '@/api/settlement'
import type { Load } from '@/api/settlement'
import { useLoad } from '@/composables/useLoad'
import { keepSelectable } from '@/components/settlement/loadChoice'
import { recordToShow } from '@/utils/replies'
import { depotGroups } from './depotGroups'

/** Loads of one way of settlement, of which the seller chooses some: `LoadChoice` shows them. */
export function useDepotLoads(wanted: { settlementType: number; status: number }, isOpen?: (car: Load) => boolean) {
  /** Codes, in the order of choosing. */
  const chosen = ref<string[]>([])
  const {
    result: groups,
    error,
    load: ask,
  } = useLoad(async () => depotGroups(recordToShow(await getSettlementInfo(wanted))?.storeLocation, isOpen))

  /** What was chosen stays chosen as far as it is still offered. */
  async function load(): Promise<void> {
    await ask()
    chosen.value = keepSelectable(groups.value ?? [], chosen.value)
  }

  function onRefresh(): Promise<void> {
    chosen.value = []
    return load()
  }

  return { groups, chosen, error, load, onRefresh }
}
