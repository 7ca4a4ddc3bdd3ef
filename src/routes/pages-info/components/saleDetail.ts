// Everything that the backend knows of one load, from several of its books.
import type { PagedList } from '@/api/common/page'
import type { Reply } from '@/api/common/request'
import { getOrderBillingApplicationStatements } from '@/api/order'
import { getAssayInfo, getCheckWeight, getOpenCardInfo, getSaleStep, getSettleFirst, getSettleSecond, quertSaleList } from '@/api/sellInfo'
import type { FirstSettlement, SaleRecord, SecondSettlement } from '@/api/sellInfo'
import type { CardLine } from '@/components/CardItems.vue'
import { ignoreFailure } from '@/utils/cancelled'
import { formatAmount } from '@/utils/format'
import { dataToShow, optionalList } from '@/utils/replies'
import { gradeOf, qualitiesOf } from './assay'
import { isCorvyn, ORDER_SALE, settlementStage } from './saleRecords'

export interface SaleQuery {
  code: string
  seasonId?: string
  /** "0": it is found among the billing statements. */
  lastPage?: string
}

/** An order sale that gets an advance and its price later. */
const isPricedLater = ({ purchasetypecode, settlementtypeDate }: SaleRecord) =>
  String(purchasetypecode) === ORDER_SALE && !!settlementtypeDate

type ReadRecords = (reply: Reply<PagedList<SaleRecord>>) => { list: SaleRecord[] } | null

/** `read` with `okData` where something is concluded from it. */
export async function askRecord({ code, seasonId, lastPage }: SaleQuery, read: ReadRecords = dataToShow): Promise<SaleRecord | undefined> {
  const page = { pageNo: 1, pageSize: 1 }
  const found = lastPage === '0' ? getOrderBillingApplicationStatements({ code, page }) : quertSaleList({ code, seasonId, page })
  return read(await found)?.list?.[0]
}

/** A book that can't be read stops nobody from agreeing to what the record says. */
const rowsIfAny = async <Row>(rows: Promise<Row[]>): Promise<Row[]> => (await rows.catch(ignoreFailure)) ?? []

/** The record with what is paid for it. */
export async function askPayment(query: SaleQuery, read?: ReadRecords) {
  const record = await askRecord(query, read)
  if (!record) return null
  const sale = { code: query.code }
  const later = isPricedLater(record)
  const [first, second] = await Promise.all([
    getSettleFirst(sale).catch(ignoreFailure),
    later ? getSettleSecond(sale).catch(ignoreFailure) : [],
  ])
  const settlement = first?.[0]
  return {
    record,
    // A Corvyn sale is settled with the bank. Any other has its price card from the start.
    price: later || isCorvyn(record) ? undefined : (settlement ?? { moneySfkje: record.moneySfkje }),
    advance: later && Number(settlement?.moneySfkje) ? settlement : undefined,
    pricing: later ? second?.[0] : undefined,
    /** A settlement got no answer, and may tell the sum. */
    isUnread: !first || !second,
  }
}

export async function askSale(query: SaleQuery) {
  const sale = { code: query.code }
  const [payment, [card], [weighing], [assay], steps] = await Promise.all([
    askPayment(query),
    rowsIfAny(getOpenCardInfo(sale)),
    rowsIfAny(getCheckWeight(sale)),
    rowsIfAny(getAssayInfo(sale)),
    optionalList(getSaleStep(sale)),
  ])
  return (
    payment && {
      ...payment,
      card,
      weighing,
      grade: gradeOf(assay),
      qualities: qualitiesOf(assay),
      // Who isn't priced later has no second settlement, and its steps end with the payment.
      steps: steps[0]?.settlementType ? steps : steps.slice(0, 5),
    }
  )
}

/** What the seller can do about the sale: confirm the settlement, or apply for a price. */
export function taskOf(mode: string | undefined, record: SaleRecord): 'none' | 'price' | 'settle' {
  const { awaitsConfirmation, canApplyForPrice, isSecondOpen } = settlementStage(record)
  if (mode === 'price' && canApplyForPrice) return 'price'
  return (mode === 'settle' && awaitsConfirmation) || (mode === 'price' && isSecondOpen) ? 'settle' : 'none'
}

type Settled = Pick<NonNullable<Awaited<ReturnType<typeof askPayment>>>, 'record' | 'price' | 'advance' | 'pricing'>

/** What the seller agrees to; 0 while nobody tells it. The settlement may tell it before the record does. */
export function sumDue({ record, price, advance, pricing }: Settled): number {
  if (![price, advance, pricing].some((settlement) => Number(settlement?.moneySfkje))) return 0
  const settlement = price ?? (record.settlementtype ? pricing : advance)
  return Number(record.moneySfkje) || Number(settlement?.moneySfkje) || 0
}

// ---- amounts, line by line; the last one is what is paid ----

const sum = (value?: number | string | null, sign = '') => `${sign}${formatAmount(value, 2, '￥', '￥')}`
const due = (amount?: number | string): CardLine =>
  Number(amount)
    ? { name: '实付款金额', value: sum(amount), bold: true, color: 'var(--brand)' }
    : { name: '实付款金额', value: '金额正在计算中...', color: 'var(--ink-3)' }

export const priceLines = (settlement: Partial<FirstSettlement>): CardLine[] =>
  Object.keys(settlement).length > 1
    ? [
        { name: '净重单价（元/公斤）', value: formatAmount(settlement.moneyJzdjje, 4, '￥', '￥') },
        { name: '扣烘干费', value: sum(settlement.moneyDryje, '-') },
        { name: '副品金额', value: sum(settlement.moneyByproductje, '-') },
        { name: '结算金额', value: sum(settlement.moneySfkje) },
        { name: '扣装卸费', value: sum(settlement.moneyUnload, '-') },
        due(settlement.moneySfkje),
      ]
    : [due(settlement.moneySfkje)]

export const advanceLines = (settlement: FirstSettlement): CardLine[] => [
  { name: '预付比例', value: `${settlement.prepaymentrate ?? ''}%` },
  { name: '预付金额', value: sum(settlement.prepaymentamount) },
  { name: '预收利率', value: `${settlement.estimateinterestrate ?? ''}%` },
  { name: '预收利息', value: sum(settlement.estimateinterest, '-') },
  { name: '扣装卸费', value: sum(settlement.moneyUnload, '-') },
  due(settlement.moneySfkje),
]

const sources = ['', '政策单价', '手工单价', '保底单价']

export const pricingLines = (settlement: SecondSettlement): CardLine[] => [
  { name: '点价单价（元/公斤）', value: settlement.moneyJzprice },
  { name: '单价来源', value: sources[settlement.pricesource] },
  { name: '点价应付', value: sum(settlement.moneyYfkje) },
  { name: '点价利息', value: sum(settlement.moneyInterest) },
  { name: '扣装卸费', value: sum(settlement.moneyUnload, '-') },
  due(settlement.moneySfkje),
]
