// Groups delivered loads by depot and grain, so that the seller can choose from them.
import type { DepotLoads, Load } from '@/api/settlement'
import type { LoadGroup, SelectableLoad } from '@/components/settlement/loadChoice'

export interface DepotLoad extends SelectableLoad {
  /** The load as the backend returned it. */
  record: Load
}

export interface DepotGroup extends LoadGroup<DepotLoad> {
  storeLocation: string
  grainType: string
}

export const canBeSettled = ({ settlementConfirmStatus }: Load) => settlementConfirmStatus === 1

/**
 * Gives one group per depot and grain, so a depot with two grains appears twice. Loads that
 * `isSelectable` rejects stay in the group with `isDisabled` set; without a predicate, none are
 * disabled.
 */
export function groupByDepot(depots: DepotLoads[] | null | undefined, isSelectable: (record: Load) => boolean = () => true): DepotGroup[] {
  // A depot without `grainResult` adds no group, while a grain without `detail` still gives a
  // group with no loads.
  return (depots ?? []).flatMap(({ storeLocation, grainResult }) =>
    (grainResult ?? []).map(({ grainType, detail }) => ({
      title: [storeLocation, grainType].filter(Boolean).join('-'),
      storeLocation,
      grainType,
      loads: (detail ?? []).map((record) => ({
        code: record.code,
        plate: record.salePersonnelCph,
        pureWeight: record.pureWeight ?? 0,
        price: record.moneyDjje,
        deliveryDate: record.datePjrq,
        isDisabled: !isSelectable(record),
        record,
      })),
    })),
  )
}
