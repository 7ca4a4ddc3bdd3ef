// Sums of stored grain, by variety and depot.
import type { IntakeProgress, StockRow } from '@/api/dopra'
import { add, fixed } from '@/utils/decimal'

/** The filter can be a part of the name. An empty filter matches every name, but not a missing one. */
export const matchesFilter = (name: string | undefined, filter: string): boolean => !!name && name.includes(filter)

/** The option for all, then each name once in the order of its first appearance. */
export function toFilterOptions(allText: string, names: (string | undefined)[]): { text: string; value: string }[] {
  const uniqueNames = [...new Set(names)].filter((name) => name !== undefined && name !== '')
  return [{ text: allText, value: '' }, ...uniqueNames.map((name) => ({ text: name!, value: name! }))]
}

const matchesFilters = ({ productCategoriesName, siteName }: StockRow, variety: string, warehouse: string) =>
  matchesFilter(productCategoriesName, variety) && matchesFilter(siteName, warehouse)

/** Tonnes. */
export const storedTonnes = (stock: StockRow[], variety = '', warehouse = ''): number =>
  add(0, ...stock.filter((row) => matchesFilters(row, variety, warehouse)).map(({ inventoryCount }) => inventoryCount))

/** Tonnes of each variety in all depots together. */
export function sumByVariety(stock: StockRow[]): { name: string; tonnes: number }[] {
  const names = [...new Set(stock.map(({ productCategoriesName }) => productCategoriesName ?? ''))]
  return names.map((name) => ({
    name,
    tonnes: add(0, ...stock.filter((row) => (row.productCategoriesName ?? '') === name).map(({ inventoryCount }) => inventoryCount)),
  }))
}

export interface ReceiptSum extends StockRow {
  /** Tonnes with three decimals, as in `pledged`. */
  stored: string
  pledged: string
}

/** One row for each variety in each depot. */
export function sumByDepot(stock: StockRow[], variety = '', warehouse = ''): ReceiptSum[] {
  const groups = new Map<string, StockRow[]>()
  for (const row of stock.filter((stockRow) => matchesFilters(stockRow, variety, warehouse))) {
    const key = JSON.stringify([row.productCategoriesName, row.siteName])
    groups.set(key, [...(groups.get(key) ?? []), row])
  }
  return [...groups.values()].map((rows) => ({
    ...rows[0],
    stored: fixed(add(0, ...rows.map(({ inventoryCount }) => inventoryCount)), 3),
    pledged: fixed(add(0, ...rows.map(({ pledgeStockNum }) => pledgeStockNum)), 3),
  }))
}

/** The steps of a delivery at the depot: registration, unloading, storage. */
export const steps = ['开卡', '卸车', '入库'] as const

/** The number of trucks at each step. */
export const countSteps = (trucks: IntakeProgress[], variety = '', warehouse = ''): number[] =>
  steps.map(
    (step) =>
      trucks.filter(
        (truck) => truck.worklink === step && matchesFilter(truck.graincategoryName, variety) && matchesFilter(truck.siteName, warehouse),
      ).length,
  )
