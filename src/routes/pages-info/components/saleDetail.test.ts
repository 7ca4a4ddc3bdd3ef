import { expect, test } from 'vitest'
import { getAmountDue } from './saleDetail'

const createSettlement = (moneySfkje?: number) => ({ moneySfkje }) as never

test.each([
  ['the record', { record: { moneySfkje: 800 }, singleSettlement: createSettlement(800) }, 800],
  ['the settlement, if the record has no amount yet', { record: { moneySfkje: 0 }, singleSettlement: createSettlement(800) }, 800],
  [
    'the final settlement, not the advance that was paid before',
    { record: { settlementtype: '1' }, advanceSettlement: createSettlement(600), finalSettlement: createSettlement(200) },
    200,
  ],
  [
    'nothing while the final settlement is calculated',
    { record: { settlementtype: '1' }, advanceSettlement: createSettlement(600), finalSettlement: createSettlement() },
    0,
  ],
  ['nothing here if the sale is settled with the bank', { record: { moneySfkje: 800 } }, 0],
])('the amount that the seller agrees to comes from %s', (_, sale, due) => expect(getAmountDue(sale as never)).toBe(due))
