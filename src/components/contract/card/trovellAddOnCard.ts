// The small card of a price protection or a second pricing: its terms, or its gain after the pricing.
import { isOneOf, createSubsidyRows } from './contractCard'
import type { AddOn, CardValue, AddOnCard } from './contractCard'

export function createTrovellAddOnCard(record: AddOn, tonnes: CardValue, actions: Pick<AddOnCard, 'open' | 'buttons'>): AddOnCard {
  const row = (label: string, value: CardValue, unit = '') => (value ? { label, value, unit } : { label, value: '-' })
  return {
    key: record.id,
    title: record.statusDesc,
    rows: isOneOf(record.status, 6)
      ? [
          row('点价价格', record.pricing, '元/吨'),
          row('定价成本', record.deliveryPrice, '元/吨'),
          row('收益', record.settlementPrice, '元/吨'),
          ...createSubsidyRows(record),
        ]
      : [row('基准价', record.basePrice, '元/吨'), row('数量', tonnes, '吨'), row('截止日', record.deadlineStr)],
    ...actions,
  }
}
