// Cards that show the collateral of credit lines and loans.
import type { CollateralReceipt, CreditReceipt, PlantingOrder, PledgedReceipt } from '@/api/finance'
import type { CardLine } from '@/components/CardItems.vue'
import { mul } from '@/utils/decimal'
import { date, withUnit, formatYuan } from '@/utils/format'
import { getPledgeValue } from './release'

/** A card that shows only its title until the user taps it. */
export interface FoldedCard {
  /**
   * Credit receipts use their serial number here, the other cards the id of their record.
   */
  id: string | number
  title: string
  /** Shown while the card is closed. */
  summary?: string
  lines: CardLine[]
}

/**
 * The product name falls back to the specification even if the variety name is an empty text,
 * because of `||`. The summary formats the value with the default precision, while the rows ask
 * for 4 as the second argument.
 */
export const createReceiptCard = (receipt: CollateralReceipt): FoldedCard => ({
  id: receipt.id,
  title: `编号：${receipt.sn ?? receipt.orderNo ?? ''}`,
  summary: `${receipt.grainVarietyName || receipt.specificationName || ''}${withUnit(receipt.amount, receipt.amountUnit ?? '')}，${formatYuan(receipt.actualEstimateValue)}`,
  lines: [
    { name: '品名', value: receipt.grainVarietyName || receipt.specificationName },
    { name: '开单日期', value: date(receipt.billingDate) || '--' },
    { name: '数量(净重)', value: [receipt.amount, receipt.amountUnit].filter(Boolean).join('') },
    { name: '参考单价', value: formatYuan(receipt.actualReferenceValue, 4) },
    { name: '评估价值', value: formatYuan(receipt.actualEstimateValue, 4) },
  ],
})

/** Creates the card of a warehouse receipt that secures a credit line and all loans under that line. */
export const createCreditReceiptCard = (receipt: CreditReceipt): FoldedCard => {
  // Used in both the summary and the quantity row, so the closed and the open card show the same
  // text.
  const tonnes = withUnit(receipt.amount, receipt.amountUnit ?? '')
  // This card calculates the value instead of reading it from the receipt: a price of 2,500 and an
  // amount of 12.5 give 31,250. The summary and the last row share the result.
  const value = formatYuan(mul(receipt.referencePrice, receipt.amount))
  return {
    id: receipt.sn,
    title: `编号：${receipt.sn}`,
    summary: `${receipt.varietyName ?? ''}${tonnes}，${value}`,
    lines: [
      { name: '开单日期', value: receipt.billingDate },
      { name: '品种', value: receipt.varietyPropertyName },
      { name: '品名', value: receipt.varietyName },
      { name: '数量(净重)', value: tonnes },
      { name: '参考单价', value: formatYuan(receipt.referencePrice) },
      { name: '评估价值', value, bold: true },
    ],
  }
}

/**
 * The summary shows the pledge value together with its rate, whereas the last row shows the
 * appraisal price, so the two amounts can differ. `getPledgeValue` takes a list, hence the array
 * around the single receipt.
 */
export const createPledgedReceiptCard = (receipt: PledgedReceipt): FoldedCard => ({
  id: receipt.id,
  title: receipt.sn,
  summary: `${receipt.grainVarietyName ?? ''}${withUnit(receipt.amount, receipt.amountUnit ?? '')}，按${withUnit(receipt.pledgeRate, '%')}计${formatYuan(getPledgeValue([receipt]))}`,
  lines: [
    { name: '品种', value: receipt.grainVarietyName || '--' },
    { name: '品名', value: receipt.grainCommName || '--' },
    { name: '存储期', value: receipt.storageStart || '--' },
    { name: '数量(净重)', value: `${receipt.amount ?? ''}${receipt.amountUnit ? `(${receipt.amountUnit})` : ''}` },
    { name: '参考单价', value: formatYuan(receipt.pledgePrice) },
    { name: '评估价值', value: formatYuan(receipt.appraisalPrice) },
  ],
})

/**
 * Orders carry no price here, so the card describes them by area and yield. The row labels already
 * name the units, so those values stay bare; only the summary appends the unit to the area.
 */
export const createPlantingOrderCard = (order: PlantingOrder): FoldedCard => ({
  id: order.id,
  title: `订单编号：${order.orderNo}`,
  summary: `${order.grainCategoryName ?? ''}${withUnit(order.totalGroundArea, '亩')}`,
  lines: [
    { name: '粮食品类', value: order.grainCategoryName },
    { name: '签订日期', value: date(order.ownerSignTime) || '--' },
    { name: '总面积(亩)', value: order.totalGroundArea },
    { name: '总产量(吨)', value: order.totalGroundYield },
  ],
})
