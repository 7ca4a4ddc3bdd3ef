// Credit lines and loans of the signed-in person or company. Existing customers start with sample loans in every status.
import { add, div, mul } from '@/utils/decimal'
import { getBankAccountNumber, createCaller, getCurrentIdentity, isExistingCustomer, createOncePerIdentity } from '../../account'
import type { ActingIdentity } from '../../account'
import { getDateFromToday, createId } from '../../core'
import type { Caller, User } from '../../core'
import { paymentListeners } from '../../trade/progress'
import { calculateAmounts } from '../../trade/amounts'
import type { SalesData } from '../../trade/records'
import { salesDataCreatedListeners } from '../../trade/salesData'
import { getWarehouse } from '..'
import { createDocumentNumber, listCurrentReceipts } from '../store'
import type { Receipt } from '../store'
import { calculateTotalValue } from './records'
import type { FinanceRecords, FinanceLoan } from './records'
import { findProduct } from './products'
import { createCreditLine, createLoan, payOut, repay, repayLoans, PURPOSE_TOO_SHORT } from './steps'

/**
 * Holds the credit lines and loans of an identity and lets money from sold grain pay off loans.
 * The builder given to createOncePerIdentity starts with empty lists, and addSamples fills them in
 * place for existing customers. Loading the module also registers two listeners: one remembers
 * which user a set of sales data belongs to, the other looks that user up when loads are paid and
 * repays the loans. Sample loans take their numbers and amounts from pledges already found in the
 * warehouse.
 */
export const getOwnerId = (caller: Caller) => getCurrentIdentity(caller).idNumber

export const getFinanceRecords = createOncePerIdentity((identity, user) => {
  const records: FinanceRecords = { ownerId: identity.idNumber, creditLines: [], loans: [] }
  if (isExistingCustomer(user)) addSamples(user, records, identity)
  return records
})

/**
 * The payment listener gets sales data but no user, so the link is kept here. Weak keys let sales
 * data be released once nothing else uses it.
 */
const usersBySalesData = new WeakMap<SalesData, User>()
// This has to be registered before sales data is created. Without an entry in the map, the payment
// listener returns early and no loan is repaid.
salesDataCreatedListeners.push((salesData, user) => usersBySalesData.set(salesData, user))
paymentListeners.push((salesData, loads) => {
  const user = usersBySalesData.get(salesData)
  if (!user) return
  for (const load of loads.filter(({ paysLoan }) => paysLoan)) {
    // The caller is rebuilt from the idNumber of the sales data, so the money goes to the loans of
    // the identity that sold the grain, whichever identity the user acts for at the moment.
    const records = getFinanceRecords(createCaller(user, salesData.idNumber))
    load.loanRepayment = repayLoans(user, records, calculateAmounts(salesData, load).amountDue)
  }
})

const getTimeAgo = (days: number) => `${getDateFromToday(-days)} 10:24:00`
/**
 * 82,600 becomes 82,000, and anything from 0 to 999 becomes 0.
 */
const roundDownToThousands = (value: number) => Math.floor(value / 1000) * 1000
/**
 * Grain worth 100,000 allows 70,000. The 70 is written out here, so changing pledgeRate in the
 * products doesn't change the samples.
 */
const calculateLoanLimit = (receipts: Receipt[]) => div(mul(calculateTotalValue(receipts), 70), 100)

/**
 * Changes the given records and returns nothing. Loans and lines based on pledged receipts come
 * first, then samples with fixed amounts, and the loans are sorted at the end.
 */
function addSamples(user: User, records: FinanceRecords, identity: ActingIdentity): void {
  const { idNumber: ownerId, name: customerName, type } = identity
  // Sample loans of companies are three times as large.
  const amountFactor = type === 2 ? 3 : 1
  const form = { customerName, accountPayee: getBankAccountNumber(identity), accountName: customerName, accountBank: '中国农业银行' }
  const receiptLoanProduct = findProduct('7001')!
  const stockProduct = findProduct('7002')!

  // Some sample receipts are pledged: create the loans and the credit line that they secure.
  const receiptsByDocumentNumber = new Map<string, Receipt[]>()
  // Groups receipts by the document that pledges them, since one loan can be secured by several
  // receipts. The map keeps insertion order, so the order of the receipts decides which loan gets
  // which of the three patterns below.
  for (const receipt of listCurrentReceipts(getWarehouse(user), ownerId)) {
    for (const { documentNumber } of receipt.reservations.filter(({ kind }) => kind === 'pledge'))
      receiptsByDocumentNumber.set(documentNumber, [...(receiptsByDocumentNumber.get(documentNumber) ?? []), receipt])
  }
  // The number prefix alone separates the pledges of credit lines from those of loans.
  const isCreditLine = ([number]: [string, Receipt[]]) => number.startsWith('SX')
  ;[...receiptsByDocumentNumber]
    .filter((entry) => !isCreditLine(entry))
    .forEach(([number, receipts], index) => {
      // The first loan is due within days, the second is overdue and has too little collateral, the third is repaid.
      const [daysSincePayout, months, loanShare] = [
        [58, 2, 0.8],
        [34, 1, 1.18],
        [50, 3, 0.5],
      ][index % 3]
      const keepsPledge = index % 3 === 2
      // For grain worth 100,000 the limit is 70,000, and the three shares give loans of 56,000,
      // 82,000 and 35,000. The second is above the warningLine of 80 percent. Passing the number
      // of the pledge ties the loan to its receipts.
      const loan = createLoan(receiptLoanProduct, roundDownToThousands(calculateLoanLimit(receipts) * loanShare), {
        number,
        months,
        form,
        appliedAt: getTimeAgo(daysSincePayout + 3),
        keepsPledge,
      })
      payOut(loan, getDateFromToday(-daysSincePayout))
      // The status is read after payOut, so the loan that ran 34 days on a one-month term gets no
      // repayment. Twice the capital is more than capital and interest together, while the other
      // loans get back a quarter, such as 14,000 of 56,000.
      if (loan.status === 'SUCCESS')
        repay(user, loan, keepsPledge ? 2 * loan.capital : roundDownToThousands(loan.capital / 4), getTimeAgo(12))
      records.loans.push(loan)
    })

  // One credit line is partly used, another one isn't used at all.
  for (const [number, securingReceipts] of [...receiptsByDocumentNumber].filter(isCreditLine)) {
    // The limit isn't rounded, so it can have three decimals, as from real lenders.
    const creditLine = createCreditLine(stockProduct, calculateLoanLimit(securingReceipts), {
      number,
      status: 'EFFECTIVE',
      appliedAt: getTimeAgo(120),
      changedAt: getTimeAgo(112),
      agreementSn: securingReceipts[0].protocolCode,
      endsOn: getDateFromToday(245),
    })
    // The credit line has to exist first, because its id links the loan to it. A limit of 70,000
    // gives a drawn loan of 28,000.
    const drawnLoan = createLoan(stockProduct, roundDownToThousands(creditLine.limit * 0.4), {
      creditId: creditLine.id,
      months: 6,
      form,
      appliedAt: getTimeAgo(64),
    })
    payOut(drawnLoan, getDateFromToday(-60))
    // REJECT means sent back, so the customer can still change this application, unlike the
    // REFUSED one further down. It's never paid out.
    const rejectedLoan = createLoan(stockProduct, roundDownToThousands(creditLine.limit * 0.1), {
      creditId: creditLine.id,
      months: 3,
      form,
      appliedAt: getTimeAgo(2),
      changedAt: getTimeAgo(1),
      status: 'REJECT',
      purpose: '周转',
      reviewComment: PURPOSE_TOO_SHORT,
    })
    records.creditLines.push(creditLine)
    records.loans.push(rejectedLoan, drawnLoan)
  }
  records.creditLines.push(
    createCreditLine(findProduct('7004')!, 600_000 * amountFactor, {
      status: 'EFFECTIVE',
      appliedAt: getTimeAgo(70),
      changedAt: getTimeAgo(66),
      endsOn: getDateFromToday(299),
    }),
  )

  // A loan secured by grain in transit to the port.
  const shippedGrain = {
    title: '首批玉米 绥化至锦州港',
    contractNo: createDocumentNumber('YS'),
    pledgeConfirmNo: createDocumentNumber('ZY'),
    varietyName: '玉米',
    shipmentQuantity: 310 * amountFactor,
    selectedContractValue: 716_100 * amountFactor,
  }
  // Loan and contract value grow by the same factor, so the loan stays at about 59 percent of the
  // value for people and companies alike.
  const shippingLoan = createLoan(findProduct('7005')!, 420_000 * amountFactor, {
    months: 3,
    form: { ...form, warehouseReceiptList: [shippedGrain] },
    appliedAt: getTimeAgo(50),
    files: [{ filePath: '/pictures/static/content/dopra-3.svg', fileName: '装车照片.jpg' }],
  })
  payOut(shippingLoan, getDateFromToday(-48))
  records.loans.push(shippingLoan)
  // Two more applications that the lender hasn't decided on.
  for (const [status, daysAgo] of [
    ['FUNDERAUDITING', 3],
    ['WAITSUPPLEMENT', 5],
  ] as const) {
    // Each application gets its own contract and pledge numbers. Copying shippedGrain alone would
    // repeat those of the loan above.
    const shipment = { ...shippedGrain, contractNo: createDocumentNumber('YS'), pledgeConfirmNo: createDocumentNumber('ZY') }
    const fields = {
      status,
      months: 3,
      form: { ...form, warehouseReceiptList: [shipment] },
      appliedAt: getTimeAgo(daysAgo),
      changedAt: getTimeAgo(daysAgo - 1),
    }
    records.loans.push(createLoan(findProduct('7005')!, 200_000 * amountFactor, fields))
  }

  // Takes the capital before scaling and multiplies it here, so callers pass the amount for a
  // person. The fields come after the form and could replace it.
  const addEndedLoan = (fields: Partial<FinanceLoan>, capital: number) =>
    records.loans.push(createLoan(receiptLoanProduct, capital * amountFactor, { form, ...fields }))
  addEndedLoan(
    {
      status: 'REFUSED',
      reviewComment: '借款用途不符合本产品要求',
      purpose: '归还其他借款',
      appliedAt: getTimeAgo(41),
      changedAt: getTimeAgo(40),
    },
    80_000,
  )
  // The app's loan list opens at the year of the newest unpaid loan. This application has a similar date, so that the list shows it.
  addEndedLoan({ status: 'GIVEUP', appliedAt: getTimeAgo(37), changedAt: getTimeAgo(37) }, 120_000)
  const repaidLoan = createLoan(receiptLoanProduct, 200_000 * amountFactor, { months: 3, form, appliedAt: getTimeAgo(203) })
  payOut(repaidLoan, getDateFromToday(-200))
  // Repaid 88 days after the payout, which is within any three calendar months, so the loan was
  // never late. The extra 1,000,000 makes sure that the payment covers the interest as well.
  repay(user, repaidLoan, add(repaidLoan.capital, 1_000_000), getTimeAgo(112))
  records.loans.push(repaidLoan)
  records.creditLines.push(
    createCreditLine(findProduct('7007')!, 300_000 * amountFactor, {
      id: createId(),
      status: 'FIRST_REFUSED',
      reviewComment: '经营年限不足，请一年后再申请',
      appliedAt: getTimeAgo(150),
      changedAt: getTimeAgo(148),
    }),
  )
  // A credit line that has expired.
  records.creditLines.push(
    createCreditLine(findProduct('7008')!, 500_000 * amountFactor, {
      status: 'OVERDUE',
      appliedAt: getTimeAgo(200),
      changedAt: getTimeAgo(196),
      endsOn: getDateFromToday(-12),
    }),
  )
  // Newest first, as the samples were added in a different order. The times are compared as text,
  // which works as long as they share one format with the year in front.
  records.loans.sort((first, second) => (first.appliedAt < second.appliedAt ? 1 : -1))
}
