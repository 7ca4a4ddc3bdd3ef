// What a receipt says of its grain.
import { warehouseReceiptQueryById } from '@/api/grainBank'
import type { WarehouseReceipt } from '@/api/grainBank'
import type { CardLine } from '@/components/CardItems.vue'
import { requireFound, recordToShow } from '@/utils/replies'

/** The trailing blank belongs to the backend's own word. */
export const receiptStatus: Record<number, string | undefined> = { 1: '待处置', 2: '未质押', 3: '质押中', 4: '出库中 ', 5: '关闭' }

export const loadReceipt = async (id: string): Promise<WarehouseReceipt> => requireFound(recordToShow(await warehouseReceiptQueryById(id)))

/** Free grain and pledged grain are told apart at a glance. */
export const receiptMark: Record<number, 'good' | 'waits' | 'now' | undefined> = { 2: 'good', 3: 'waits', 4: 'now' }

type Rows = [label: string, field: string][]

const measured: Record<number, Rows | undefined> = {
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

export const linesOf = (record: Record<string, unknown>, rows: Rows): CardLine[] =>
  rows.map(([name, field]) => ({ name, value: (record[field] ?? '') as string }))

export const qualityOf = (receipt: WarehouseReceipt): CardLine[] =>
  linesOf(receipt, [['水分(%)', 'waterContent'], ['杂质(%)', 'impurities'], ...(measured[Number(receipt.grainType)] ?? [])])
