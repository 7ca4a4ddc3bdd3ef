// Status names and quality fields of warehouse receipts.
import { warehouseReceiptQueryById } from '@/api/grainBank'
import type { WarehouseReceipt } from '@/api/grainBank'
import type { CardLine } from '@/components/CardItems.vue'
import { requireFound, recordToShow } from '@/utils/replies'

/** Names by status code. The backend writes "出库中 " with a space at the end too. */
export const receiptStatusNames: Record<number, string | undefined> = { 1: '待处置', 2: '未质押', 3: '质押中', 4: '出库中 ', 5: '关闭' }

/**
 * The return type excludes undefined, so callers don't have to handle a missing record themselves.
 */
export const loadReceipt = async (id: string): Promise<WarehouseReceipt> => requireFound(recordToShow(await warehouseReceiptQueryById(id)))

/**
 * Codes 1 and 5 have no colour, so a lookup can give undefined.
 */
export const receiptBadgeColors: Record<number, 'green' | 'gold' | 'blue' | undefined> = { 2: 'green', 3: 'gold', 4: 'blue' }

/**
 * The field names are plain strings, so the compiler doesn't notice a misspelt one. It would only
 * show as an empty value.
 */
type LabelledFields = [label: string, field: string][]

/** Quality fields for each `grainType`: 1 corn, 2 rice, 3 soybeans. */
const measuredFields: Record<number, LabelledFields | undefined> = {
  1: [
    ['容重(g/l)', 'capacity'],
    ['生霉(%)', 'mildew'],
    ['热损伤粒(%)', 'hotDamage'],
    ['不完善粒(%)', 'uncompleteGrain'],
    ['霉变(%)', 'mildewChange'],
    ['破碎粒(%)', 'brokenGrain'],
  ],
  2: [
    ['谷外糙米(%)', 'brownRice'],
    ['黄粒米(%)', 'yellowGrainRice'],
    ['出糙率(%)', 'roughnessRatio'],
    ['出米率(%)', 'riceYield'],
  ],
  3: [
    ['破碎粒(%)', 'fracture'],
    ['霉变(%)', 'soybeanMildew'],
    ['热损伤粒(%)', 'thermalDamage'],
    ['蛋白(%)', 'protein'],
    ['损伤粒(%)', 'damage'],
    ['未热(%)', 'immature'],
    ['完整粒率(%)', 'grainRateComplete'],
  ],
}

/**
 * Only null and undefined become an empty text, so a measured 0 stays visible. The cast changes
 * the type alone: a number remains a number at run time.
 */
export const createLines = (record: Record<string, unknown>, fields: LabelledFields): CardLine[] =>
  fields.map(([name, field]) => ({ name, value: (record[field] ?? '') as string }))

/**
 * Water content and impurities come first for every grain, followed by the fields of its type, so
 * rice (2) gets six lines. `Number` lets the type be a number or numeric text. An unknown or
 * missing type finds no list and leaves just the two common lines.
 */
export const getQualityLines = (receipt: WarehouseReceipt): CardLine[] =>
  createLines(receipt, [['水分(%)', 'waterContent'], ['杂质(%)', 'impurities'], ...(measuredFields[Number(receipt.grainType)] ?? [])])
