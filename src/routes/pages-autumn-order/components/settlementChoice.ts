// The loads that the pages of a settlement mode or a renewal hand on, in their `params`.
import type { Operand } from '@/utils/decimal'
import { parseJson } from '@/utils/parseJson'
import { totalWeight } from '@/components/settlement/loadTotals'

export interface ChosenCar {
  /** The load's number: one name of it in the list of deliveries, the other in a contract's. */
  code?: string
  entryRegistrationNumber?: string
  pureWeight?: Operand
  salePersonnelCph?: string
  datePjrq?: string
  /** Yuan per kilogram. */
  moneyDjje?: number
  orderContractNumber?: string
}

export interface SettlementChoice {
  cars: ChosenCar[]
  warehouse?: string
  goodsType?: string
  contractNumber?: string
  /** A contract that is there already has its loads and tonnes in these, instead of in `cars`. */
  id?: string
  codeList?: string[]
  pricingWeight?: Operand
  /** Yuan per tonne. */
  avgListPrice?: Operand
}

/** Nothing chosen when the text is missing or broken. */
export function readChoice(params?: string): SettlementChoice {
  const choice = Object(parseJson<unknown>(params, {})) as Partial<SettlementChoice>
  return { ...choice, cars: Array.isArray(choice.cars) ? choice.cars : [] }
}

export const codesOf = ({ cars, codeList = [] }: SettlementChoice): string[] =>
  cars.length ? cars.map(({ code, entryRegistrationNumber }) => code ?? entryRegistrationNumber ?? '0') : codeList

export const weightOf = ({ cars, pricingWeight }: SettlementChoice): number =>
  cars.length ? totalWeight(cars) : Number(pricingWeight) || 0

/** To a futures second pricing. */
export const MODE_STEPS = ['先确认结算方式', '后确认合约及基准价']
