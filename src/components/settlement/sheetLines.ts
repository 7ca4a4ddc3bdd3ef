// Creates the lines of a load's settlement sheet: the value of the grain, deductions, additions, and the amount still to be paid.
import type { SettlementSheet } from '@/api/settlement'
import type { CardLine } from '@/components/CardItems.vue'
import { add, mul } from '@/utils/decimal'
import { SettlementMethod } from '@/utils/enums'
import { basisPrice } from './priceLines'

const hasListedPrice = ({ settlementMethod }: SettlementSheet) => Number(settlementMethod) === SettlementMethod.listedPriceAtDelivery

/** `price` is the unit price from which the settlement amount was calculated. Some sheets also contain the price of the delivery day. */
const createQuantityAndPriceLines = (sheet: SettlementSheet, price = sheet.settlementPriceFinal ?? sheet.settlementPrice): CardLine[] => [
  { name: '结算数量(吨)', value: sheet.pureWeight, type: 'number' },
  { name: '结算单价(元/公斤)', value: price, type: 'amount' },
]
const createGrainValueLine = ({ settlementAmount: value }: SettlementSheet): CardLine => ({
  name: '结算金额(元)',
  value,
  type: 'amount',
  role: 'sum',
})

/** Leaves out a line whose value is 0 or missing, as it is for most loads. */
const omitIfZero = (line: CardLine): CardLine[] => (Number(line.value) ? [line] : [])

const createRewardLine = ({ agriculturalRewardPoints: value }: SettlementSheet): CardLine => ({
  name: '农资溢价(元)',
  value,
  type: 'amount',
  role: 'plus',
})
const createSubsidyLine = ({ orderScoreDeduction: value }: SettlementSheet): CardLine => ({
  name: '定价成本补贴(元)',
  value,
  type: 'amount',
  role: 'plus',
})
const createPenaltyLine = ({ penaltyAmount: value }: SettlementSheet): CardLine => ({
  name: '违约金(元)',
  value,
  type: 'amount',
  role: 'minus',
})
const createAdvanceLine = ({ advancePaymentAmount, advancePayment }: SettlementSheet): CardLine => ({
  name: '预付款(元)',
  value: advancePaymentAmount ?? advancePayment,
  type: 'amount',
  role: 'minus',
})
const createPayableLine = (name: string, { remainingPayableAmount: value }: SettlementSheet): CardLine => ({
  name,
  value,
  type: 'amount',
  role: 'due',
})

/** Yuan still to be paid for all sheets; undefined if a sheet has no amount. */
export const getTotalPayable = (sheets: SettlementSheet[]): number | undefined =>
  sheets.length && sheets.every(({ remainingPayableAmount }) => String(remainingPayableAmount ?? ''))
    ? add(...sheets.map(({ remainingPayableAmount }) => remainingPayableAmount))
    : undefined

/** Creates the lines of a load that is settled at the listed price of its delivery day. */
const createListedPriceLines = (sheet: SettlementSheet): CardLine[] => [
  ...createQuantityAndPriceLines(sheet, sheet.settlementPrice ?? sheet.settlementPriceFinal),
  createGrainValueLine(sheet),
  createPenaltyLine(sheet),
  { name: '绿通费(元)', value: sheet.greenChannelFee, type: 'amount', role: 'minus' },
  ...omitIfZero(createRewardLine(sheet)),
  createPayableLine('结算总金额(元)', sheet),
]

/** Creates the lines of a sheet that the seller has to confirm. `explain` shows how the unit price was calculated. */
export function createConfirmationLines(sheet: SettlementSheet, explain?: () => unknown): CardLine[] {
  if (hasListedPrice(sheet)) return createListedPriceLines(sheet)
  const [weight, price] = createQuantityAndPriceLines(sheet)
  return [
    weight,
    explain ? { ...price, buttonText: '查看明细', open: explain } : price,
    { name: '服务费(元)', value: sheet.pricingServiceFee, type: 'amount', role: 'minus' },
    createAdvanceLine(sheet),
    createPenaltyLine(sheet),
    createRewardLine(sheet),
    ...omitIfZero(createSubsidyLine(sheet)),
    createPayableLine('剩余结算金额(元)', sheet),
  ]
}

/** Creates the lines of a settlement sheet for a list in which all sheets have the settlement method `method`. */
export function createLinesForSheetList(sheet: SettlementSheet, method: number): CardLine[] {
  if (method === SettlementMethod.listedPriceAtDelivery) return createListedPriceLines(sheet)
  return [
    ...createQuantityAndPriceLines(sheet),
    createGrainValueLine(sheet),
    { name: '点价服务费(元)', value: sheet.pricingServiceFee, type: 'amount', role: 'minus' },
    ...(method === SettlementMethod.futuresPricing ? [createPenaltyLine(sheet)] : omitIfZero(createPenaltyLine(sheet))),
    createAdvanceLine(sheet),
    ...omitIfZero(createRewardLine(sheet)),
    ...omitIfZero(createSubsidyLine(sheet)),
    createPayableLine('剩余结算金额(元)', sheet),
  ]
}

// ---- the page of one settlement sheet ----

type Row = [name: string, field: keyof SettlementSheet, role?: CardLine['role']]

const grainValueRow: Row = ['粮款结算金额(元)', 'settlementAmount', 'sum']
const commonRows: Row[] = [
  ['已预付粮款金额(元)', 'advancePaymentAmount', 'minus'],
  ['违约金金额(元)', 'penaltyAmount', 'minus'],
  ['点价服务费(元)', 'pricingServiceFee', 'minus'],
  ['农资溢价(元)', 'agriculturalRewardPoints', 'plus'],
  ['定价成本补贴(元)', 'orderScoreDeduction', 'plus'],
  ['剩余应支付金额(元)', 'remainingPayableAmount', 'due'],
]
const listedPriceRows: Row[] = [
  ['结算单价(元/公斤)', 'settlementPrice'],
  ['违约金金额(元)', 'penaltyAmount', 'minus'],
  ['绿通费(元)', 'greenChannelFee', 'minus'],
  ['农资溢价(元)', 'agriculturalRewardPoints', 'plus'],
  ['结算总金额(元)', 'remainingPayableAmount', 'due'],
]
const rowsPerTonne: Row[] = [
  ['期货点价单价(元/吨)', 'futuresPricingPrice'],
  ['点价收益(元/吨)', 'trovellSettlementPrice'],
  ['结算单价(元/吨)', 'settlementPriceFinal'],
  grainValueRow,
  ...commonRows,
]
const rowsPerKilogram: Row[] = [
  ['回粮日结算单价(元/公斤)', 'settlementPrice'],
  ['点价日结算单价(元/公斤)', 'settlementPriceSecond'],
  ['定价成本(元/公斤)', 'deliveryPrice'],
  ['最结算单价(元/公斤)', 'settlementPriceFinal'],
  grainValueRow,
  ...commonRows,
]

const rowsByMethod: Record<string, Row[] | undefined> = {
  [SettlementMethod.listedPriceAtDelivery]: listedPriceRows,
  [SettlementMethod.listedPriceLater]: rowsPerKilogram,
  [SettlementMethod.futuresPricing]: rowsPerTonne,
  [SettlementMethod.summerFixedPrice]: rowsPerTonne,
  [SettlementMethod.futuresSecondPricing]: rowsPerTonne,
  [SettlementMethod.listedSecondPricing]: rowsPerKilogram,
}

/** Creates the line with the contract's basis, or with the base price of a second pricing. */
function createBasisLines(sheet: SettlementSheet): CardLine[] {
  const { settlementMethod: method, basePrice = 0, futuresPricingPrice } = sheet
  const basisByMethod: Record<number, [name: string, value: number] | undefined> = {
    [SettlementMethod.futuresPricing]: ['基差价格(元/吨)', basisPrice(sheet, futuresPricingPrice)],
    [SettlementMethod.futuresSecondPricing]: ['基础价(元/吨)', basePrice],
  }
  const [name = '', value] = basisByMethod[Number(method)] ?? []
  return value ? [{ name, value, type: 'amount' }] : []
}

/** Creates the lines that explain how the amount was calculated. Leaves out unknown figures. */
export function createSheetPriceLines(sheet: SettlementSheet): CardLine[] {
  const rows = rowsByMethod[String(sheet.settlementMethod)] ?? []
  const [firstLine, ...otherLines] = rows
    .filter(([, field]) => sheet[field] !== undefined && sheet[field] !== null)
    .map(([name, field, role]): CardLine => {
      const value = sheet[field] as number
      return { name, value: rows === rowsPerTonne && field === 'settlementPriceFinal' ? mul(value, 1000) : value, type: 'amount', role }
    })
  return firstLine ? [firstLine, ...createBasisLines(sheet), ...otherLines] : []
}
