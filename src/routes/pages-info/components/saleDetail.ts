// All data about one load, combined from several requests.
import type { PagedList } from '@/api/common/page'
import type { Reply } from '@/api/common/request'
import { getOrderBillingApplicationStatements } from '@/api/order'
import { getAssayInfo, getCheckWeight, getOpenCardInfo, getSaleStep, getSettleFirst, getSettleSecond, quertSaleList } from '@/api/sellInfo'
import type { FirstSettlement, SaleRecord, SecondSettlement } from '@/api/sellInfo'
import type { CardLine } from '@/components/CardItems.vue'
import { ignoreFailure } from '@/utils/cancelled'
import { formatAmount } from '@/utils/format'
import { filledFields } from '@/utils/hasValue'
import { dataToShow, optionalList } from '@/utils/replies'
import { getGradeName, getQualityResults } from './assay'
import { isCorvyn, ORDER_SALE, getSettlementStage } from './saleRecords'

export interface SaleQuery {
  code: string
  seasonId?: string
  /** "0" if the sale must be looked up among the billing statements. */
  lastPage?: string
}

type ReadReply = (reply: Reply<PagedList<SaleRecord>>) => { list: SaleRecord[] } | null

/** Pass `okData` as `read` to accept only successful responses. */
export async function fetchRecord({ code, seasonId, lastPage }: SaleQuery, read: ReadReply = dataToShow): Promise<SaleRecord | undefined> {
  const page = { pageNo: 1, pageSize: 1 }
  const request = lastPage === '0' ? getOrderBillingApplicationStatements({ code, page }) : quertSaleList({ code, seasonId, page })
  return read(await request)?.list?.[0]
}

/** Returns no rows if the request fails, because the page works without them. */
const rowsOrEmpty = async <Row>(rows: Promise<Row[]>): Promise<Row[]> => (await rows.catch(ignoreFailure)) ?? []

export async function fetchPayment(query: SaleQuery, read?: ReadReply) {
  const record = await fetchRecord(query, read)
  if (!record) return null
  const codeQuery = { code: query.code }
  // For orders, the seller can get an advance first, and the rest after the price is fixed.
  const isPricedAfterDelivery = String(record.purchasetypecode) === ORDER_SALE && !!record.settlementtypeDate
  const [firstSettlements, secondSettlements] = await Promise.all([
    getSettleFirst(codeQuery).catch(ignoreFailure),
    isPricedAfterDelivery ? getSettleSecond(codeQuery).catch(ignoreFailure) : [],
  ])
  const settlement = firstSettlements?.[0]
  const dueSettlement = isPricedAfterDelivery && record.settlementtype ? secondSettlements?.[0] : settlement
  const lacksSettlement = !dueSettlement && Number(record.moneySfkje) > 0 && !isCorvyn(record)
  return {
    record,
    /** The settlement of a sale that is settled once. Corvyn sales have none, because they are settled with the bank. */
    singleSettlement: isPricedAfterDelivery || isCorvyn(record) ? undefined : (settlement ?? { moneySfkje: record.moneySfkje }),
    advanceSettlement: isPricedAfterDelivery && Number(settlement?.moneySfkje) ? settlement : undefined,
    finalSettlement: isPricedAfterDelivery ? secondSettlements?.[0] : undefined,
    /** Whether a settlement may be missing: its request failed, or the record has an amount without a settlement. */
    isIncomplete: !firstSettlements || !secondSettlements || lacksSettlement,
  }
}

export type Sale = NonNullable<Awaited<ReturnType<typeof fetchSale>>>

export async function fetchSale(query: SaleQuery) {
  const codeQuery = { code: query.code }
  const [payment, [card], [weighing], assays, steps] = await Promise.all([
    fetchPayment(query),
    rowsOrEmpty(getOpenCardInfo(codeQuery)),
    rowsOrEmpty(getCheckWeight(codeQuery)),
    getAssayInfo(codeQuery).catch(ignoreFailure),
    optionalList(getSaleStep(codeQuery)),
  ])
  return (
    payment && {
      ...payment,
      /** Whether the request for the quality results failed, so that there may be some. */
      lacksQualities: !assays,
      // Leaves out missing details, so that a reload keeps those on the page.
      ...filledFields({
        card,
        weighing,
        grade: getGradeName(assays?.[0]),
        qualities: assays?.[0] && getQualityResults(assays[0]),
        // Sales that are settled once have fewer steps: theirs end with the payment.
        steps: steps[0] && (steps[0].settlementType ? steps : steps.slice(0, 5)),
      }),
    }
  )
}

/** What the seller can do with the sale: confirm the settlement, or apply for a price. */
export function getPossibleAction(mode: string | undefined, record: SaleRecord): 'none' | 'price' | 'settle' {
  const { awaitsConfirmation, canApplyForPrice, isSecondSettlementOpen } = getSettlementStage(record)
  if (mode === 'price' && canApplyForPrice) return 'price'
  return (mode === 'settle' && awaitsConfirmation) || (mode === 'price' && isSecondSettlementOpen) ? 'settle' : 'none'
}

type SalePayment = Omit<NonNullable<Awaited<ReturnType<typeof fetchPayment>>>, 'isIncomplete'>

/** The amount that the seller accepts by confirming; 0 if unknown. The settlement may contain it before the sale's record does. */
export function getAmountDue({ record, singleSettlement, advanceSettlement, finalSettlement }: SalePayment): number {
  if (![singleSettlement, advanceSettlement, finalSettlement].some((settlement) => Number(settlement?.moneySfkje))) return 0
  const settlement = singleSettlement ?? (record.settlementtype ? finalSettlement : advanceSettlement)
  return Number(record.moneySfkje) || Number(settlement?.moneySfkje) || 0
}

// ---- the cards that show how a payment is calculated; the last line is the amount that is paid ----

const formatSum = (value?: number | string | null, sign = '') => `${sign}${formatAmount(value, 2, '￥', '￥')}`
const createAmountDueLine = (amount?: number | string): CardLine =>
  Number(amount)
    ? { name: '实付款金额', value: formatSum(amount), bold: true, color: 'var(--brand)' }
    : { name: '实付款金额', value: '金额正在计算中...', color: 'var(--ink-3)' }

export const createPriceLines = (settlement: Partial<FirstSettlement>): CardLine[] =>
  Object.keys(settlement).length > 1
    ? [
        { name: '净重单价（元/公斤）', value: formatAmount(settlement.moneyJzdjje, 4, '￥', '￥') },
        { name: '扣烘干费', value: formatSum(settlement.moneyDryje, '-') },
        { name: '副品金额', value: formatSum(settlement.moneyByproductje, '-') },
        { name: '结算金额', value: formatSum(settlement.moneySfkje) },
        { name: '扣装卸费', value: formatSum(settlement.moneyUnload, '-') },
        createAmountDueLine(settlement.moneySfkje),
      ]
    : [createAmountDueLine(settlement.moneySfkje)]

export const createAdvanceLines = (settlement: FirstSettlement): CardLine[] => [
  { name: '预付比例', value: `${settlement.prepaymentrate ?? ''}%` },
  { name: '预付金额', value: formatSum(settlement.prepaymentamount) },
  { name: '预收利率', value: `${settlement.estimateinterestrate ?? ''}%` },
  { name: '预收利息', value: formatSum(settlement.estimateinterest, '-') },
  { name: '扣装卸费', value: formatSum(settlement.moneyUnload, '-') },
  createAmountDueLine(settlement.moneySfkje),
]

const priceSources = ['', '政策单价', '手工单价', '保底单价']

export const createFinalPriceLines = (settlement: SecondSettlement): CardLine[] => [
  { name: '点价单价（元/公斤）', value: settlement.moneyJzprice },
  { name: '单价来源', value: priceSources[settlement.pricesource] },
  { name: '点价应付', value: formatSum(settlement.moneyYfkje) },
  { name: '点价利息', value: formatSum(settlement.moneyInterest) },
  { name: '扣装卸费', value: formatSum(settlement.moneyUnload, '-') },
  createAmountDueLine(settlement.moneySfkje),
]
