// The loads that the user has selected for a settlement mode or a renewal. Each page passes them on in the query value `params`.
import type { Numeric } from '@/utils/decimal'
import { parseJson } from '@/utils/parseJson'
import { getTotalWeight } from '@/components/settlement/loadTotals'

export interface ChosenLoad {
  /** The load's number. Lists of deliveries have it in `code`, lists of a contract's loads in `entryRegistrationNumber`. */
  code?: string
  entryRegistrationNumber?: string
  pureWeight?: Numeric
  /** The truck's licence plate. */
  salePersonnelCph?: string
  /** The day on which the empty truck was weighed. */
  datePjrq?: string
  /** The price in yuan per kilogram. */
  moneyDjje?: number
  orderContractNumber?: string
}

export interface SettlementChoice {
  /** The selected loads. */
  cars: ChosenLoad[]
  warehouse?: string
  goodsType?: string
  contractNumber?: string
  /** These fields are used instead of `cars` if the loads already have a contract. */
  id?: string
  codeList?: string[]
  pricingWeight?: Numeric
  /** Yuan per tonne. */
  avgListPrice?: Numeric
}

/** Returns an empty choice if the text is missing or isn't valid JSON. */
export function readChoice(params?: string): SettlementChoice {
  const choice = Object(parseJson<unknown>(params, {})) as Partial<SettlementChoice>
  return { ...choice, cars: Array.isArray(choice.cars) ? choice.cars : [] }
}

export const getLoadCodes = ({ cars, codeList = [] }: SettlementChoice): string[] =>
  cars.length ? cars.map(({ code, entryRegistrationNumber }) => code ?? entryRegistrationNumber ?? '0') : codeList

export const getTotalTonnes = ({ cars, pricingWeight }: SettlementChoice): number =>
  cars.length ? getTotalWeight(cars) : Number(pricingWeight) || 0

/** Titles of the steps in which the seller buys a futures second pricing. */
export const SECOND_PRICING_STEPS = ['先确认结算方式', '后确认合约及基准价']
