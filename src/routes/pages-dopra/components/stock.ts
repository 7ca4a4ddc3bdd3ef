// Sums of stored grain, by variety and depot.
import type { IntakeProgress, StockRow } from '@/api/dopra'
import { add, roundToText } from '@/utils/decimal'

/** Whether a name contains the filter text. An empty filter matches every name, but not a missing name. */
export const matchesFilter = (name: string | undefined, filter: string): boolean => !!name && name.includes(filter)

/** Returns an option that selects all, followed by one option for each different name. */
export function toFilterOptions(allText: string, names: (string | undefined)[]): { text: string; value: string }[] {
  const uniqueNames = [...new Set(names)].filter((name) => name !== undefined && name !== '')
  return [{ text: allText, value: '' }, ...uniqueNames.map((name) => ({ text: name!, value: name! }))]
}

const matchesFilters = ({ productCategoriesName, siteName }: StockRow, variety: string, warehouse: string) =>
  matchesFilter(productCategoriesName, variety) && matchesFilter(siteName, warehouse)

/** Returns the stored tonnes of a variety in a depot. Without filters, of all varieties in all depots. */
export const getStoredTonnes = (stock: StockRow[], variety = '', warehouse = ''): number =>
  add(0, ...stock.filter((row) => matchesFilters(row, variety, warehouse)).map(({ inventoryCount }) => inventoryCount))

/** Returns the tonnes of each variety in all depots together. */
export function sumByVariety(stock: StockRow[]): { name: string; tonnes: number }[] {
  const names = [...new Set(stock.map(({ productCategoriesName }) => productCategoriesName ?? ''))]
  return names.map((name) => ({
    name,
    tonnes: add(0, ...stock.filter((row) => (row.productCategoriesName ?? '') === name).map(({ inventoryCount }) => inventoryCount)),
  }))
}

export interface StockTotal extends StockRow {
  /** Tonnes with three decimals. */
  storedTonnes: string
  pledgedTonnes: string
}

/** Returns one row for each variety in each depot. */
export function sumByDepot(stock: StockRow[], variety = '', warehouse = ''): StockTotal[] {
  const groups = new Map<string, StockRow[]>()
  for (const row of stock.filter((stockRow) => matchesFilters(stockRow, variety, warehouse))) {
    const key = JSON.stringify([row.productCategoriesName, row.siteName])
    groups.set(key, [...(groups.get(key) ?? []), row])
  }
  return [...groups.values()].map((rows) => ({
    ...rows[0],
    storedTonnes: roundToText(add(0, ...rows.map(({ inventoryCount }) => inventoryCount)), 3),
    pledgedTonnes: roundToText(add(0, ...rows.map(({ pledgeStockNum }) => pledgeStockNum)), 3),
  }))
}

/** The steps of a delivery at the depot: registration, unloading, storage. */
export const deliverySteps = ['开卡', '卸车', '入库'] as const

export const countSteps = (trucks: IntakeProgress[], variety = '', warehouse = ''): number[] =>
  deliverySteps.map(
    (step) =>
      trucks.filter(
        (truck) => truck.worklink === step && matchesFilter(truck.graincategoryName, variety) && matchesFilter(truck.siteName, warehouse),
      ).length,
  )
