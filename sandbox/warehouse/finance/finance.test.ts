// @vitest-environment node
import { expect, test } from 'vitest'
import { createCaller } from '../../account'
import { getDateFromToday, getUser } from '../../core'
import { runPendingSteps, callGateway, post, signIn, useFixedClock } from '../../testClient'
import type { ApiResponse, TestUser } from '../../testClient'
import { payLoads } from '../../trade/progress'
import { calculateAmounts } from '../../trade/amounts'
import { getSalesData } from '../../trade/salesData'
import { add } from '@/utils/decimal'
import { getFinanceRecords } from '.'
import { calculateInterest, calculateRemainingDebt } from './records'
import { repay } from './steps'

// Runs the finance sandbox through its gateway and, where that is simpler, directly on its
// records. Most tests sign in with a phone number of their own, take receipts or loans from the
// sample data, send requests and compare the lists afterwards. Applications move on only when
// runPendingSteps is called, so the number of calls decides which status a test sees. The fixed
// clock comes first because due dates and overdue days depend on today.
useFixedClock()

const get = async (path: string, { token = '' }: TestUser): Promise<ApiResponse> =>
  (await callGateway(`finance-platform/api/${path}`, { headers: { 'x-access-token': token } })).json()

/**
 * Paths may already carry a query, so the paging parameters are joined with & or ?. Tests compare
 * list lengths with counters, which needs a page large enough to hold the whole list.
 */
const fetchRecords = async (path: string, person: TestUser) =>
  (await get(`${path}${path.includes('?') ? '&' : '?'}current=1&size=200`, person)).data.records

/**
 * The form is spread last, so a test can replace any default. The credit line test does this with
 * productId 7002.
 */
async function borrow(person: TestUser, form: object) {
  return post('finance-platform/api/finLoan', { productId: '7001', interestRate: 4.35, loanLife: 12, remark: '买种子', ...form }, person)
}

test('a loan on grain is reviewed, signed, paid out and repaid, and then releases its grain', async () => {
  const person = await signIn('19931000001')
  const [receipt] = await fetchRecords('finCredit/warehouse/list', person)
  const form = { capital: 20_000, warehouseReceiptList: [{ id: receipt.id }] }
  // The refused request must leave the receipt free, because the next request borrows against the
  // same one.
  expect(await borrow(person, { ...form, capital: 10_000_000 })).toMatchObject({ code: 500 })
  expect(await borrow(person, form)).toMatchObject({ code: 200 })
  // The same grain can't secure another loan.
  expect((await borrow(person, form)).message).toContain('已质押')
  expect((await fetchRecords('finCredit/warehouse/list', person)).map(({ id }: { id: string }) => id)).not.toContain(receipt.id)

  // Takes the first record, so it relies on the list putting the newest application on top.
  const fetchNewestLoan = async () => (await fetchRecords('finLoan/getFinLoanPageByStatus', person))[0]
  const statuses = [(await fetchNewestLoan()).loanStatus]
  // The status before the first step is already in the array, so four runs give the five statuses
  // expected below.
  for (let step = 0; step < 4; step += 1) {
    await runPendingSteps(person.phone)
    statuses.push((await fetchNewestLoan()).loanStatus)
  }
  expect(statuses).toEqual(['FIRSTAUDITING', 'SECONDAUDITING', 'NEEDSIGN', 'EFFECTIVE', 'SUCCESS'])
  // The sandbox repays a loan only after its details, with the account number, were requested.
  await runPendingSteps(person.phone)
  // A year at 4.35 percent on 20,000 costs 870, which makes 20,870 to repay.
  expect(await fetchNewestLoan()).toMatchObject({ capital: 20_000, replyInterest: 870, remainNeedPay: 20_870 })

  await get(`finLoan/${(await fetchNewestLoan()).id}`, person)
  await runPendingSteps(person.phone, 5)
  // The first repayment was 10,000, since 20,870 - 10,000 leaves 10,870.
  expect(await fetchNewestLoan()).toMatchObject({ loanStatus: 'PARTCLOSEOFF', remainNeedPay: 10_870 })
  await runPendingSteps(person.phone)
  // Once the loan is closed, remainNeedPay is expected to show the full sum of 20,870 and not
  // zero.
  expect(await fetchNewestLoan()).toMatchObject({ loanStatus: 'CLOSEOFF', remainNeedPay: 20_870, repaymentTotalAmount: 20_870 })
  expect((await fetchRecords('finCredit/warehouse/list', person)).map(({ id }: { id: string }) => id)).toContain(receipt.id)
})

test('an application that was sent back can be changed and is then approved', async () => {
  const person = await signIn('19931000002')
  const [receipt, otherReceipt] = await fetchRecords('finCredit/warehouse/list', person)
  // This remark replaces the default of borrow and is what gets the application sent back after
  // one step. The change below gives a longer purpose and also swaps the receipt.
  await borrow(person, { capital: 20_000, remark: '周转', warehouseReceiptList: [{ id: receipt.id }] })
  await runPendingSteps(person.phone)
  const [loan] = await fetchRecords('finLoan/getFinLoanPageByStatus?loanStatus=REJECT', person)
  const change = await callGateway(`finance-platform/api/finLoan/${loan.id}`, {
    method: 'PUT',
    headers: { 'content-type': 'application/json', 'x-access-token': person.token! },
    body: JSON.stringify({ capital: 20_000, remark: '买种子', warehouseReceiptList: [{ id: otherReceipt.id }] }),
  })
  expect(await change.json()).toMatchObject({ code: 200 })
  const pledgedReceipts = (await get(`finLoan/${loan.id}`, person)).data.warehouseReceiptList
  // Exact equality shows that the new receipt replaced the old one and wasn't just added to it.
  expect(pledgedReceipts.map(({ id }: { id: string }) => id)).toEqual([otherReceipt.id])
  await runPendingSteps(person.phone)
  expect((await get(`finLoan/${loan.id}`, person)).data.loanStatus).toBe('SECONDAUDITING')
})

test('counters match their lists, and a credit line refuses more than its available amount', async () => {
  const person = await signIn('19931000003')
  const counts = (await get('finLoan/myLoan', person)).data
  const countLoans = async (states: string) => (await fetchRecords(`finLoan/getFinLoanPageByStatus?loanStatus=${states}`, person)).length
  // The first counter covers loans that were paid out and aren't fully repaid, so overdue and
  // partly repaid ones belong to it too.
  expect([counts.successNum, counts.closeoffNum, counts.rejectNum]).toEqual([
    await countLoans('SUCCESS,OVERDUE,PARTCLOSEOFF'),
    await countLoans('CLOSEOFF'),
    await countLoans('REFUSED,GIVEUP,FAILED'),
  ])
  const dueCounts = (await get('finRepaymentExpired/statistics', person)).data
  expect([dueCounts.expiredNum, dueCounts.tenDayNum]).toEqual([
    (await fetchRecords('finRepaymentExpired/nearExpiredRecords?nearDay=0', person)).length,
    (await fetchRecords('finRepaymentExpired/nearExpiredRecords?nearDay=10', person)).length,
  ])
  // The product is above zero only if neither count is zero. Without this check, two empty lists
  // would satisfy the comparison above.
  expect(dueCounts.expiredNum * dueCounts.tenDayNum).toBeGreaterThan(0)

  const line = (await fetchRecords('finance/hasCredit/page', person)).find(({ productId }: { productId: string }) => productId === '7002')
  // Available, owed and applied-for amounts must add up to the whole limit, with no tolerance for
  // rounding.
  expect(add(line.canLoanAmount, line.waitRefundAmount, line.applyLoanAmount)).toBe(line.passCreditLimit)
  const requestLoan = (capital: number) => borrow(person, { productId: '7002', creditId: line.id, capital })
  expect(await requestLoan(line.canLoanAmount + 100)).toMatchObject({ code: 500, message: '借款金额超过可用额度' })
  expect(await requestLoan(1000)).toMatchObject({ code: 200 })
})

test('an overdue loan costs more each day, stays overdue until it is repaid, and is repaid from sold grain', async () => {
  const person = await signIn('19931000005')
  const user = getUser(person.phone)
  const caller = createCaller(user, '')
  const { loans } = getFinanceRecords(caller)
  // This is the stored loan itself, so the effect of repay shows up in the same object below.
  const loan = loans.find(({ status }) => status === 'OVERDUE')!
  const { capital, dueOn = '' } = loan
  // A day has 86,400,000 milliseconds. Rounding gives whole days even if the difference isn't an
  // exact multiple.
  const days = Math.round((Date.parse(getDateFromToday()) - Date.parse(dueOn)) / 86_400_000)
  const owed = calculateRemainingDebt(loan)
  // The debt is the capital, one month's interest at 4.35 percent a year and 8.4 percent a year
  // for the days overdue. For 100,000 and 4 days that is 100,000 + 362.50 + 92.05 = 100,454.55.
  expect(owed).toBeCloseTo(capital * (1 + 0.0435 / 12 + (0.084 * days) / 365), 1)
  repay(user, loan, owed / 2)
  expect([loan.status, calculateRemainingDebt(loan)]).toEqual(['OVERDUE', expect.closeTo(owed / 2, 2)])

  const salesData = getSalesData(caller)
  const load = salesData.loads.find(({ paysLoan }) => paysLoan)!
  // Adds up the debt of all loans, because the sale money may go to a loan other than the one
  // repaid above.
  const calculateTotalDebt = () => loans.reduce((sum, entry) => sum + calculateRemainingDebt(entry), 0)
  const debtBefore = calculateTotalDebt()
  // Paying the load runs the payment listener of the finance module, which passes the amount due
  // on to repayLoans. The debt has to fall by that full amount.
  payLoads(salesData, [load])
  expect(debtBefore - calculateTotalDebt()).toBeCloseTo(calculateAmounts(salesData, load).amountDue, 2)
})

test('receipts with price protection allow a larger loan, and others don’t', async () => {
  const person = await signIn('19931000006')
  const receipts = await fetchRecords('finCredit/warehouse/list?productId=7001', person)
  const protections = await post(
    'finance-platform/financeApi/finWarehouseReceipt/getKestrovaInfo',
    { protocol: receipts[0].agreementSn, allAmount: 10 },
    person,
  )
  const { firstNo, ableAmount } = protections.data.ableKestrova[0]
  const protectedReceipts = await fetchRecords(`finCredit/warehouse/list?productId=7001&firstNo=${firstNo}`, person)
  expect(add(...protectedReceipts.map(({ amount }: { amount: number }) => amount))).toBe(ableAmount)
  const getMaxLoan = async (ids: string[]) =>
    (await post('finance-platform/finance/finWarehouseReceipt/buildWarehouseKestrova', { ids, productId: '7001', firstNo }, person)).data
      .expectedLoanAmountAll
  // Both calls below send the same firstNo, so the receipt alone makes the difference: 70 percent
  // of the appraisal price without protection, 80 percent with it.
  const otherReceipt = receipts.find(({ id }: { id: string }) => id !== protectedReceipts[0].id)
  expect(await getMaxLoan([otherReceipt.id])).toBeCloseTo(otherReceipt.appraisalPrice * 0.7, 1)
  expect(await getMaxLoan([protectedReceipts[0].id])).toBeCloseTo(protectedReceipts[0].appraisalPrice * 0.8, 1)
})

// At 4.35 percent, one repayment at the end costs 10,000 x 0.0435 = 435. With equal principal the
// monthly balances add up to 65,000, and 65,000 x 0.003625 = 235.625 rounds to 235.63. Equal
// instalments come to about 853.10 a month, or 10,237.19 in total.
test.each([
  ['ONCE_REPAYMENT', 435],
  ['EQUIVALENT_PRINCIPAL', 235.63],
  ['EQUAL_PRINCIPAL_AND_INTEREST', 237.19],
])('interest on 10,000 over a year by %s', (repaymentType, interest) => {
  expect(calculateInterest({ capital: 10_000, rate: 4.35, months: 12, repaymentType })).toBe(interest)
})
