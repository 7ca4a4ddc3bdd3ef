// What is in store, by grain and place.
import type { IntakeProgress, StockRow } from '@/api/dopra'
import { add, fixed } from '@/utils/decimal'

/** A filter by name: empty for all, and a part of a name is enough. Who has no name is never meant. */
export const fits = (name: string | undefined, wanted: string): boolean => !!name && name.includes(wanted)

/** What can be chosen, in the order in which it came up. */
export function choices(all: string, names: (string | undefined)[]): { text: string; value: string }[] {
  const known = [...new Set(names)].filter((name) => name !== undefined && name !== '')
  return [{ text: all, value: '' }, ...known.map((name) => ({ text: name!, value: name! }))]
}

const isMeant = ({ productCategoriesName, siteName }: StockRow, variety: string, warehouse: string) =>
  fits(productCategoriesName, variety) && fits(siteName, warehouse)

/** Tonnes. */
export const storedTonnes = (stock: StockRow[], variety = '', warehouse = ''): number =>
  add(0, ...stock.filter((row) => isMeant(row, variety, warehouse)).map(({ inventoryCount }) => inventoryCount))

/** Tonnes of each grain, wherever it lies. */
export function byVariety(stock: StockRow[]): { name: string; tonnes: number }[] {
  const names = [...new Set(stock.map(({ productCategoriesName }) => productCategoriesName ?? ''))]
  return names.map((name) => ({
    name,
    tonnes: add(0, ...stock.filter((row) => (row.productCategoriesName ?? '') === name).map(({ inventoryCount }) => inventoryCount)),
  }))
}

export interface ReceiptSum extends StockRow {
  /** Tonnes with three decimals. */
  stored: string
  pledged: string
}

/** One row for each grain in each place. */
export function byPlace(stock: StockRow[], variety = '', warehouse = ''): ReceiptSum[] {
  const groups = new Map<string, StockRow[]>()
  for (const row of stock.filter((one) => isMeant(one, variety, warehouse))) {
    const key = JSON.stringify([row.productCategoriesName, row.siteName])
    groups.set(key, [...(groups.get(key) ?? []), row])
  }
  return [...groups.values()].map((rows) => ({
    ...rows[0],
    stored: fixed(add(0, ...rows.map(({ inventoryCount }) => inventoryCount)), 3),
    pledged: fixed(add(0, ...rows.map(({ pledgeStockNum }) => pledgeStockNum)), 3),
  }))
}

/** From the gate to the bin. */
export const steps = ['开卡', '卸车', '入库'] as const

/** How many trucks have come to each step. */
export const countSteps = (work: IntakeProgress[], variety = '', warehouse = ''): number[] =>
  steps.map(
    (step) => work.filter((one) => one.worklink === step && fits(one.graincategoryName, variety) && fits(one.siteName, warehouse)).length,
  )
