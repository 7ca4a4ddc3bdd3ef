// Lines on the card of a futures contract. They depend on the contract's status.
import type { FuturesContract } from '@/api/futures'
import type { CardLine } from '@/components/CardItems.vue'
import { forwardStatus } from '@/components/contract/contractStatus'
import { div, mul } from '@/utils/decimal'

/**
 * Spread into both deadline lines so that they share one format. `as const` keeps `type` the
 * literal 'date' rather than widening it to string.
 */
const dateFormat = { type: 'date', formatter: 'YYYY年MM月DD日' } as const

/**
 * Builds every line for the contract, and the layout then picks some by name. `satisfies` checks
 * each entry against `CardLine` but keeps the exact keys, which `LineName` needs; a plain
 * `Record<string, CardLine>` annotation would lose them. `basis`, `price` and `plainPrice` all
 * show `contractPrice`, with a different label or format.
 */
const createLines = (contract: FuturesContract) =>
  ({
    grain: { name: '品种', value: contract.grainAttribute },
    futures: { name: '期货合约', value: contract.contractCode },
    basis: { name: '基差价格(元/吨)', value: contract.contractPrice, type: 'amount' },
    price: { name: '合约价格(元/吨)', value: contract.contractPrice, type: 'amount' },
    plainPrice: { name: '合约价格(元/吨)', value: contract.contractPrice },
    signed: { name: '签订数量(吨)', value: contract.contractedQuantity, type: 'number', color: 'var(--brand)' },
    delivered: { name: '已交付数量(吨)', value: contract.deliveredQuantity, type: 'number' },
    undelivered: { name: '待交付数量(吨)', value: contract.undeliveredQuantity, type: 'number' },
    deliverBy: { name: '送粮截止日期', value: contract.deliveryDeadline, ...dateFormat },
    priceBy: { name: '点价截止日期', value: contract.pricingDeadline, ...dateFormat },
    priced: { name: '已点价数量(吨)', value: contract.pricedQuantity, type: 'number' },
    settled: { name: '结算数量(吨)', value: contract.settlementNumber, type: 'number' },
    amount: { name: '结算金额(元)', value: contract.settlementAmount, type: 'amount' },
    advance: { name: '预付款(元)', value: contract.advancePaymentAmount, type: 'amount' },
    depot: { name: '库点', value: contract.storageLocation },
    number: { name: '合同号', value: contract.contractNumber },
  }) satisfies Record<string, CardLine>

/**
 * Derived from the keys above, so a layout that names a line which doesn't exist fails the type
 * check.
 */
type LineName = keyof ReturnType<typeof createLines>

/**
 * The array order is the order on the card, here and in the layouts.
 */
const contractLines: LineName[] = ['grain', 'futures', 'basis', 'signed', 'delivered', 'undelivered', 'deliverBy', 'priceBy']
const settlementLines: LineName[] = ['signed', 'price', 'settled', 'amount', 'advance', 'depot', 'number']

/** The lines on a contract's card for each entry of `forwardStatus`. The first entry is the filter 全部, which has no card. */
const layouts: LineName[][] = [
  [],
  [...contractLines, 'depot', 'number'],
  [...contractLines, 'depot', 'number'],
  [...contractLines, 'priced', 'depot', 'number'],
  ['grain', 'futures', ...settlementLines],
  ['grain', ...settlementLines],
  ['grain', 'signed', 'plainPrice', 'depot', 'number'],
]

export function getFuturesLines(contract: FuturesContract): CardLine[] {
  const lines = createLines(contract)
  // The position in `forwardStatus` is used as the index into `layouts`, so an entry added,
  // removed or moved in one must be changed in the other too. The first match wins.
  const group = forwardStatus.findIndex(({ value }) => value.includes(String(contract.status)))
  // A status found in no entry gives -1; `layouts[-1]` is undefined, so the card gets no lines.
  return (layouts[group] ?? []).map((line) => lines[line])
}

/** Share of the delivered grain that has price protection, in whole percent. */
export const deliveryPercent = ({ trovellNum, deliveredQuantity }: Pick<FuturesContract, 'trovellNum' | 'deliveredQuantity'>): number =>
  Math.trunc(mul(div(trovellNum ?? 0, Number(deliveredQuantity) || 1), 100))
