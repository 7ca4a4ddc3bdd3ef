import { expect, test } from 'vitest'
import { sumDue } from './saleDetail'

const paying = (moneySfkje?: number) => ({ moneySfkje }) as never

test.each([
  ['the record', { record: { moneySfkje: 800 }, price: paying(800) }, 800],
  ['its settlement, where the record doesn’t tell it yet', { record: { moneySfkje: 0 }, price: paying(800) }, 800],
  [
    'the pricing, not the advance that was paid before',
    { record: { settlementtype: '1' }, advance: paying(600), pricing: paying(200) },
    200,
  ],
  ['nobody, while the pricing is worked out', { record: { settlementtype: '1' }, advance: paying(600), pricing: paying() }, 0],
  ['nobody here, where it is settled with the bank', { record: { moneySfkje: 800 } }, 0],
])('what a seller agrees to is told by %s', (_, sale, due) => expect(sumDue(sale as never)).toBe(due))
