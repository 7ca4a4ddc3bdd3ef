// A load's settlement sheet as a reckoning: what the grain brings, what goes off, what comes on top, what is left to be paid.
import type { SettlementSheet } from '@/api/settlement'
import type { CardLine } from '@/components/CardItems.vue'
import { add, mul } from '@/utils/decimal'
import { SettlementMethod } from '@/utils/enums'
import { basisPrice } from './priceLines'

const isDayPrice = ({ settlementMethod }: SettlementSheet) => Number(settlementMethod) === SettlementMethod.listedPrice

/** `price` is the one that the amount is made with: in some replies the price of the day of return stands beside it. */
const head = (sheet: SettlementSheet, price = sheet.settlementPriceFinal ?? sheet.settlementPrice): CardLine[] => [
  { name: '结算数量(吨)', value: sheet.pureWeight, type: 'number' },
  { name: '结算单价(元/公斤)', value: price, type: 'amount' },
]
const gross = ({ settlementAmount: value }: SettlementSheet): CardLine => ({ name: '结算金额(元)', value, type: 'amount', part: 'sum' })

/** Most loads have none; then it takes no line. */
const rare = (line: CardLine): CardLine[] => (Number(line.value) ? [line] : [])

const reward = ({ agriculturalRewardPoints: value }: SettlementSheet): CardLine => ({
  name: '农资溢价(元)',
  value,
  type: 'amount',
  part: 'plus',
})
const subsidy = ({ orderScoreDeduction: value }: SettlementSheet): CardLine => ({
  name: '定价成本补贴(元)',
  value,
  type: 'amount',
  part: 'plus',
})
const penalty = ({ penaltyAmount: value }: SettlementSheet): CardLine => ({ name: '违约金(元)', value, type: 'amount', part: 'minus' })
const advance = ({ advancePaymentAmount, advancePayment }: SettlementSheet): CardLine => ({
  name: '预付款(元)',
  value: advancePaymentAmount ?? advancePayment,
  type: 'amount',
  part: 'minus',
})
const due = (name: string, { remainingPayableAmount: value }: SettlementSheet): CardLine => ({ name, value, type: 'amount', part: 'due' })

/** Yuan that are still paid for all of them; nothing where a sheet doesn't tell. */
export const totalPayable = (sheets: SettlementSheet[]): number | undefined =>
  sheets.length && sheets.every(({ remainingPayableAmount }) => String(remainingPayableAmount ?? ''))
    ? add(...sheets.map(({ remainingPayableAmount }) => remainingPayableAmount))
    : undefined

/** Settled at the listed price of the day of return. */
const dayPriceLines = (sheet: SettlementSheet): CardLine[] => [
  ...head(sheet, sheet.settlementPrice ?? sheet.settlementPriceFinal),
  gross(sheet),
  penalty(sheet),
  { name: '绿通费(元)', value: sheet.greenChannelFee, type: 'amount', part: 'minus' },
  ...rare(reward(sheet)),
  due('结算总金额(元)', sheet),
]

/** Before the seller confirms. `explain` tells how the unit price came about. */
export function confirmationLines(sheet: SettlementSheet, explain?: () => unknown): CardLine[] {
  if (isDayPrice(sheet)) return dayPriceLines(sheet)
  const [weight, price] = head(sheet)
  return [
    weight,
    explain ? { ...price, link: '查看明细', open: explain } : price,
    { name: '服务费(元)', value: sheet.pricingServiceFee, type: 'amount', part: 'minus' },
    advance(sheet),
    penalty(sheet),
    reward(sheet),
    ...rare(subsidy(sheet)),
    due('剩余结算金额(元)', sheet),
  ]
}

/** In the list of one way of settlement. */
export function listLines(sheet: SettlementSheet, method: number): CardLine[] {
  if (method === SettlementMethod.listedPrice) return dayPriceLines(sheet)
  return [
    ...head(sheet),
    gross(sheet),
    { name: '点价服务费(元)', value: sheet.pricingServiceFee, type: 'amount', part: 'minus' },
    ...(method === SettlementMethod.futuresPricing ? [penalty(sheet)] : rare(penalty(sheet))),
    advance(sheet),
    ...rare(reward(sheet)),
    ...rare(subsidy(sheet)),
    due('剩余结算金额(元)', sheet),
  ]
}

// ---- the sheet by itself ----

type Row = [name: string, field: keyof SettlementSheet, part?: CardLine['part']]

const grain: Row = ['粮款结算金额(元)', 'settlementAmount', 'sum']
const rest: Row[] = [
  ['已预付粮款金额(元)', 'advancePaymentAmount', 'minus'],
  ['违约金金额(元)', 'penaltyAmount', 'minus'],
  ['点价服务费(元)', 'pricingServiceFee', 'minus'],
  ['农资溢价(元)', 'agriculturalRewardPoints', 'plus'],
  ['定价成本补贴(元)', 'orderScoreDeduction', 'plus'],
  ['剩余应支付金额(元)', 'remainingPayableAmount', 'due'],
]
const dayPrice: Row[] = [
  ['结算单价(元/公斤)', 'settlementPrice'],
  ['违约金金额(元)', 'penaltyAmount', 'minus'],
  ['绿通费(元)', 'greenChannelFee', 'minus'],
  ['农资溢价(元)', 'agriculturalRewardPoints', 'plus'],
  ['结算总金额(元)', 'remainingPayableAmount', 'due'],
]
const perTonne: Row[] = [
  ['期货点价单价(元/吨)', 'futuresPricingPrice'],
  ['点价收益(元/吨)', 'trovellSettlementPrice'],
  ['结算单价(元/吨)', 'settlementPriceFinal'],
  grain,
  ...rest,
]
const perKilogram: Row[] = [
  ['回粮日结算单价(元/公斤)', 'settlementPrice'],
  ['点价日结算单价(元/公斤)', 'settlementPriceSecond'],
  ['定价成本(元/公斤)', 'deliveryPrice'],
  ['最结算单价(元/公斤)', 'settlementPriceFinal'],
  grain,
  ...rest,
]

const rowsOf: Record<string, Row[] | undefined> = {
  [SettlementMethod.listedPrice]: dayPrice,
  [SettlementMethod.listedPricing]: perKilogram,
  [SettlementMethod.futuresPricing]: perTonne,
  [SettlementMethod.summerFixedPrice]: perTonne,
  [SettlementMethod.futuresSecondPricing]: perTonne,
  [SettlementMethod.listedSecondPricing]: perKilogram,
}

/** What a fixed price lacks to the unit price: the contract's difference to it, or the base price of which it has fixed a gain. */
function missing(sheet: SettlementSheet): CardLine[] {
  const { settlementMethod: method, basePrice = 0, futuresPricingPrice } = sheet
  const known: Record<number, [name: string, value: number] | undefined> = {
    [SettlementMethod.futuresPricing]: ['基差价格(元/吨)', basisPrice(sheet, futuresPricingPrice)],
    [SettlementMethod.futuresSecondPricing]: ['基础价(元/吨)', basePrice],
  }
  const [name = '', value] = known[Number(method)] ?? []
  return value ? [{ name, value, type: 'amount' }] : []
}

/** How the amount came about, as far as it is known. */
export function priceLines(sheet: SettlementSheet): CardLine[] {
  const rows = rowsOf[String(sheet.settlementMethod)] ?? []
  const [first, ...others] = rows
    .filter(([, field]) => sheet[field] !== undefined && sheet[field] !== null)
    .map(([name, field, part]): CardLine => {
      const value = sheet[field] as number
      return { name, value: rows === perTonne && field === 'settlementPriceFinal' ? mul(value, 1000) : value, type: 'amount', part }
    })
  return first ? [first, ...missing(sheet), ...others] : []
}
