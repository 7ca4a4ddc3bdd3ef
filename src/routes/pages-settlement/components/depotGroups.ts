// Delivered loads as the backend groups them, ready to be chosen from.
import type { DepotLoads, Load } from '@/api/settlement'
import type { ChoiceGroup, ChoiceLoad } from '@/components/settlement/carChoice'

export interface DepotLoad extends ChoiceLoad {
  car: Load
}

export interface DepotGroup extends ChoiceGroup<DepotLoad> {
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
        held: !isOpen(car),
        car,
      })),
    })),
  )
}
