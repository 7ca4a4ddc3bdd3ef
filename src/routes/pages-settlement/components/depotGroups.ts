// Delivered loads as the backend groups them, ready to be chosen from.
import type { DepotLoads, Load } from '@/api/settlement'
import type { LoadGroup, SelectableLoad } from '@/components/settlement/loadChoice'

export interface DepotLoad extends SelectableLoad {
  car: Load
}

export interface DepotGroup extends LoadGroup<DepotLoad> {
  storeLocation: string
  grainType: string
}

export const mayBeSettled = ({ settlementConfirmStatus }: Load) => settlementConfirmStatus === 1

export function depotGroups(depots: DepotLoads[] | null | undefined, isOpen: (car: Load) => boolean = () => true): DepotGroup[] {
  return (depots ?? []).flatMap(({ storeLocation, grainResult }) =>
    (grainResult ?? []).map(({ grainType, detail }) => ({
      title: [storeLocation, grainType].filter(Boolean).join('-'),
      storeLocation,
      grainType,
      loads: (detail ?? []).map((car) => ({
        code: car.code,
        plate: car.salePersonnelCph,
        pureWeight: car.pureWeight ?? 0,
        price: car.moneyDjje,
        date: car.datePjrq,
        isDisabled: !isOpen(car),
        car,
      })),
    })),
  )
}
