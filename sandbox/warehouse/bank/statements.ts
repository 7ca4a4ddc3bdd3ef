// Statements of storage costs (结算单), and the customer's proof of a bank transfer.
import type { CostDetail, CostStatement, OfflinePayment } from '@/api/grainBank'
import { add, div, mul } from '@/utils/decimal'
import { getBankAccountNumber, getAccount, findOwner } from '../../account'
import { getDateFromToday, schedule, createDataAtSignIn } from '../../core'
import type { User } from '../../core'
import { sampleFiles } from '../../files'
import { roundToCents } from '../../trade/amounts'
import { getWarehouse } from '..'
import { findPlatform } from '../sites'
import { listApprovedOrders } from './outboundApplications'
import { isInForce, createDocumentNumber, findAgreement, toTonnes, sumKilograms } from '../store'
import type { StorageAgreement } from '../store'

/**
 * Produces statements of storage costs and takes them through payment. Monthly bills are samples,
 * calculated once from the loads and departures in the warehouse. Prepayments are added by
 * `getStatements` whenever it meets an approved outbound order without one, so both lookups and
 * lists go through it. A submitted proof of payment moves a statement from 待支付 to 已提交凭证, and a
 * timed review then sets 已支付 or 已驳回. After a rejection the customer can submit again.
 */
type State = '待支付' | '已提交凭证' | '已支付' | '已驳回' | '已关闭'

/**
 * `detail.aggregateAmount` is the amount due, against which the review compares the payment. The
 * agreement supplies both the customer and the platform to be paid.
 */
interface Statement {
  id: string
  /** Kind of statement: 1 monthly bill, 2 prepayment before grain leaves. */
  type: 1 | 2
  agreement: StorageAgreement
  state: State
  date: string
  detail: CostDetail
  payment?: OfflinePayment
  /** Only for a prepayment: number of the outbound order. */
  orderNumber?: string
}

/** Fees of every platform in yuan per tonne. `storeCost` is charged for each day. */
export const storageFees = { laborCost: 12, storeCost: 0.3, sievePrice: 8, checkoutCost: 1.5 }

/**
 * Serves as the length of a bill's period, the divisor for the average and the days charged, so
 * these three agree.
 */
const PERIOD_DAYS = 30
type Fee = NonNullable<CostDetail['list']>[number]
/**
 * Storing 100 tonnes for 30 days at 0.3 yuan costs 900 yuan. A fee that isn't charged by day
 * leaves `days` at 1.
 */
const createFee = (expenseCategoryName: string, count: number, price: number, days = 1): Fee => ({
  expenseCategoryName,
  count,
  price,
  amount: roundToCents(mul(count, price, days)),
})

/**
 * Without `from`, the period is the single day in `fields.date`, as for a prepayment.
 */
function createStatement(
  agreement: StorageAgreement,
  list: Fee[],
  fields: Pick<Statement, 'type' | 'state' | 'date'> & Partial<Statement>,
  from = fields.date,
  adjustList: CostDetail['adjustList'] = [],
): Statement {
  // Adjustments carry their own sign and are simply added: fees of 1,200 and 900 with an
  // adjustment of -120 give 1,980.
  const aggregateAmount = roundToCents(add(0, ...list.map(({ amount }) => amount), ...adjustList.map(({ adjustAmount }) => adjustAmount)))
  return {
    id: createDocumentNumber('JS'),
    agreement,
    ...fields,
    detail: { aggregateAmount, expenseStartTime: from, expenseEndTime: fields.date, protocolNumber: agreement.code, list, adjustList },
  }
}

/** Tonnes that arrived in a period, and the average tonnes in store. */
function calculateStorage(user: User, { code, ownerId }: StorageAgreement, from: string, to: string) {
  const { receipts, loads, departures } = getWarehouse(user)
  // Limits the calculation to receipts under this agreement that still belong to its holder.
  const receiptIds = new Set(receipts.filter((receipt) => receipt.protocolCode === code && receipt.ownerId === ownerId).map(({ id }) => id))
  const arrivedLoads = loads.filter(({ receiptId }) => receiptIds.has(receiptId))
  const departedLoads = departures.filter(({ receiptId }) => receiptIds.has(receiptId))
  // Counts the days from a date to the end of the period, both included. In a period from the 1st
  // to the 30th, an arrival on the 21st gives 10 days, one before the 1st gives 30, and one after
  // the 30th gives 0. The time of day is cut off so that the result is a whole number.
  const countDaysSince = (time: string) =>
    Math.max(0, (Date.parse(to) - Math.max(Date.parse(from), Date.parse(time.slice(0, 10)))) / 86_400_000 + 1)
  // Each load counts from its arrival to the end of the period, and each departure takes back the
  // days after the grain left. With 60,000 kg there from the 1st and 30,000 kg leaving on the
  // 21st, this is 1,800,000 - 300,000 = 1,500,000 kilogram days, an average of 50 tonnes.
  const kilogramDays = add(
    0,
    ...arrivedLoads.map((load) => load.kilograms * countDaysSince(load.arrivedAt)),
    ...departedLoads.map((departure) => -departure.kilograms * countDaysSince(departure.leftAt)),
  )
  const isArrivalInPeriod = ({ arrivedAt }: { arrivedAt: string }) => arrivedAt.slice(0, 10) >= from && arrivedAt.slice(0, 10) <= to
  return {
    averageTonnes: roundToCents(div(kilogramDays, PERIOD_DAYS, 1000)),
    arrivedTonnes: toTonnes(sumKilograms(arrivedLoads.filter(isArrivalInPeriod))),
  }
}

/** Sample bills: the last two months of each agreement. The earlier month is paid. */
const createMonthlyBills = (user: User): Statement[] =>
  getWarehouse(user)
    .agreements.filter(isInForce)
    .flatMap((agreement, index) =>
      [0, 1].flatMap((monthsAgo) => {
        // The later bill runs from 31 to 2 days ago and the earlier one from 61 to 32 days ago.
        // The + 1 makes each exactly 30 days with both ends counted, so the two meet without
        // overlapping.
        const [from, to] = [getDateFromToday(-2 - PERIOD_DAYS * (monthsAgo + 1) + 1), getDateFromToday(-2 - PERIOD_DAYS * monthsAgo)]
        const { averageTonnes, arrivedTonnes } = calculateStorage(user, agreement, from, to)
        // With no grain in store during the period, the agreement gets no bill for it.
        if (!averageTonnes) return []
        // The position of the agreement picks the state, so that several agreements show different
        // ones: the later bill rotates through three states, the earlier through two.
        const state = (monthsAgo ? ['已支付', '已关闭'] : ['待支付', '已驳回', '已提交凭证'])[index % (monthsAgo ? 2 : 3)] as State
        const fees = [
          ...(arrivedTonnes ? [createFee('代收费', arrivedTonnes, storageFees.laborCost)] : []),
          createFee(`代储费（${PERIOD_DAYS}天）`, averageTonnes, storageFees.storeCost, PERIOD_DAYS),
        ]
        // Just the earlier bill can have an adjustment, and only if it contains the fee for
        // arrivals that the adjustment reduces.
        const adjustments =
          monthsAgo && arrivedTonnes
            ? [{ expenseCategoryName: '代收费', adjustUserName: '张国强', adjustReason: '自带装卸设备', adjustAmount: -120 }]
            : []
        return createStatement(agreement, fees, { type: 1, state, date: to }, from, adjustments)
      }),
    )

const getBills = createDataAtSignIn<Statement[]>((user) => {
  const sampleBills = createMonthlyBills(user)
  for (const statement of sampleBills) {
    // Each state except 待支付 implies that the customer has already sent a proof, so those bills
    // need a payment. It must be there before the review below runs, which reads its amount.
    if (statement.state !== '待支付') statement.payment = createSamplePayment(user, statement)
    if (statement.state === '已提交凭证') schedulePaymentReview(user, statement, 600)
  }
  return sampleBills
})

/** Returns all statements. First adds the missing prepayment statements for outbound orders. */
function getStatements(user: User): Statement[] {
  // This is the stored list itself, not a copy. Prepayments added below therefore stay in it and
  // keep their state between calls.
  const allStatements = getBills(user)
  for (const { number, receipts, kilograms, status, appliedOn: date } of listApprovedOrders(user)) {
    const agreement = findAgreement(getWarehouse(user), receipts[0]?.protocolCode)
    // Skips orders that have a statement already, so repeated calls create no duplicates. An order
    // without receipts leads to no agreement and is skipped too.
    if (!agreement || allStatements.some(({ orderNumber }) => orderNumber === number)) continue
    // Orders from the initial data that have moved past status 0 count as paid. Those that the
    // user applied for start unpaid.
    const state = status && getWarehouse(user).initialOrderNumbers.includes(number) ? '已支付' : '待支付'
    // Taking out 40 tonnes costs 40 × 1.5 = 60 yuan.
    const statement = createStatement(agreement, [createFee('出库费', toTonnes(kilograms), storageFees.checkoutCost)], {
      type: 2,
      state,
      date,
      orderNumber: number,
    })
    if (state === '已支付') statement.payment = createSamplePayment(user, statement)
    allStatements.unshift(statement)
  }
  return allStatements
}

/**
 * Settles exactly the amount due, so a sample that is still under review will be accepted.
 */
const createSamplePayment = (user: User, statement: Statement): OfflinePayment => ({
  ...createPayment(user, statement),
  settledAmount: statement.detail.aggregateAmount,
  balanceDate: statement.date,
  transferImageList: [sampleFiles.transferSlip],
  ...(statement.state === '已驳回' && { approveReason: '凭证不清晰，请重新上传' }),
})

/**
 * Derives the account from the platform, so the same platform gets the same details each time: id
 * 3 gives 30,000 + 3 × 137 = 30,411 as the last digits. An unknown platform gives undefined.
 */
export const getBankAccount = (platformId?: string) => {
  const platform = findPlatform(platformId)
  return (
    platform && {
      platformId: platform.id,
      platformName: platform.name,
      accountName: platform.name,
      bankDetailInfo: `中国农业银行股份有限公司${platform.name.replace(/^Varrow|公司$/g, '')}分行营业部`,
      accountNumber: `08 150 101 040 0${String(30_000 + Number(platformId) * 137)}`,
    }
  )
}

/**
 * The agreement's platform must exist, since its account is read without a check. The result has
 * no `settledAmount` yet, and `createSamplePayment` adds it.
 */
function createPayment(user: User, { id, agreement, detail }: Statement): OfflinePayment {
  const account = getBankAccount(agreement.platformId)!
  // The signed-in person also pays for their company.
  const { realName } = getAccount(user).person
  return {
    grainBankSettlementId: id,
    grainBankContractNumber: agreement.code,
    customerName: findOwner(user, agreement.ownerId).name,
    amount: detail.aggregateAmount,
    platformId: account.platformId,
    platformName: account.platformName,
    paymentName: account.accountName,
    paymentBankName: account.bankDetailInfo,
    paymentAccount: account.accountNumber,
    paymentType: '银行转账',
    transferorName: realName,
    transferorBankName: '中国农业银行',
    transferorBankAddress: '黑龙江省绥化市',
    transferorAccount: getBankAccountNumber({ type: 1, phone: user.phone }),
    transferorAccountName: realName,
    transferImageList: [],
  }
}

export const findStatement = (user: User, id: unknown) => getStatements(user).find((statement) => statement.id === String(id))

/**
 * An empty or zero `type` lists both kinds. Sorting works on the new array that `filter` returns,
 * so the stored list keeps its order.
 */
export const listStatements = (user: User, ownerId: string, type?: string | number): CostStatement[] =>
  getStatements(user)
    .filter((statement) => statement.agreement.ownerId === ownerId && (!type || statement.type === Number(type)))
    .sort((first, second) => (first.date < second.date ? 1 : -1))
    .map(({ id, type: kind, agreement, state, date, detail }) => ({
      id,
      settlementRecordId: id,
      settlementRecordName: kind === 1 ? `${date.slice(0, 7)}月度账单` : '出库预缴费单',
      settlementRecordStsName: state,
      protocolNumber: agreement.code,
      companyId: agreement.platformId,
      companyName: findPlatform(agreement.platformId)?.name,
      customerName: findOwner(user, agreement.ownerId).name,
      balanceTime: date,
      aggregateAmount: detail.aggregateAmount,
    }))

/** Simulates the platform's staff, who reject a payment with another amount than the statement's. */
function schedulePaymentReview(user: User, statement: Statement, seconds = 10): void {
  schedule(user, seconds, () => {
    // The form can send the amount as text, so it is converted before the strict comparison.
    const isAmountCorrect = Number(statement.payment?.settledAmount) === statement.detail.aggregateAmount
    statement.state = isAmountCorrect ? '已支付' : '已驳回'
    if (!isAmountCorrect) statement.payment!.approveReason = '付款金额与结算单金额不一致'
  })
}

/**
 * Returns the reason for a refusal, or undefined once the proof is accepted for review.
 */
export function submitPayment(user: User, payment: OfflinePayment): string | undefined {
  const statement = findStatement(user, payment.grainBankSettlementId)
  if (!statement) return '没有找到该结算单'
  // While a proof is under review, another one is refused, so one statement doesn't get two
  // reviews at once.
  if (!['待支付', '已驳回'].includes(statement.state)) return '该结算单已提交付款凭证'
  if (!payment.transferImageList?.length) return '请上传付款凭证'
  // Stores a copy without the reason for an earlier rejection, which would otherwise remain
  // visible on the new proof.
  Object.assign(statement, { payment: { ...payment, approveReason: undefined }, state: '已提交凭证' })
  schedulePaymentReview(user, statement)
  return undefined
}
