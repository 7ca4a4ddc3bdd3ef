// The credits and loans of whoever is signed in. Old customers begin with some in every state that pages show.
import { add, div, mul } from '@/utils/decimal'
import { bankAccountNumber, callerByIdNumber, currentIdentity, isExistingCustomer, perIdentity } from '../../account'
import type { ActingIdentity } from '../../account'
import { day, newId } from '../../core'
import type { World } from '../../core'
import { paymentListeners } from '../../trade/progress'
import { calculateAmounts } from '../../trade/amounts'
import type { Trade } from '../../trade/records'
import { tradeCreatedListeners } from '../../trade/trade'
import { warehouseOf } from '..'
import { nextNumber, receiptsOf } from '../store'
import type { Receipt } from '../store'
import { valueOfAll } from './book'
import type { FinanceBook, FinanceCall, FinLoan } from './book'
import { productOf } from './products'
import { newCredit, newLoan, payOut, repay, repayFrom, TOO_SHORT } from './steps'

export const ownerOf = (call: FinanceCall) => currentIdentity(call).idNumber

export const financeBook = perIdentity((identity, world) => {
  const book: FinanceBook = { owner: identity.idNumber, credits: [], loans: [] }
  if (isExistingCustomer(world.phone)) seed(world, book, identity)
  return book
})

const sellers = new WeakMap<Trade, World>()
tradeCreatedListeners.push((trade, world) => sellers.set(trade, world))
paymentListeners.push((trade, loads) => {
  const world = sellers.get(trade)
  const money = loads.filter(({ paysLoan }) => paysLoan).map((load) => calculateAmounts(trade, load).due)
  if (world && money.length) repayFrom(world, financeBook(callerByIdNumber(world, trade.idNumber)), add(0, ...money))
})

const ago = (days: number) => `${day(-days)} 10:24:00`
const thousands = (value: number) => Math.floor(value / 1000) * 1000
const lendable = (receipts: Receipt[]) => div(mul(valueOfAll(receipts), 70), 100)

function seed(world: World, book: FinanceBook, identity: ActingIdentity): void {
  const { idNumber: owner, name: customerName, type } = identity
  // An enterprise borrows more.
  const size = type === 2 ? 3 : 1
  const form = { customerName, accountPayee: bankAccountNumber(identity), accountName: customerName, accountBank: '中国农业银行' }
  const warehouse = productOf('7001')!
  const stock = productOf('7002')!

  // Grain that was pledged before secures loans that were paid out, and a credit line.
  const ties = new Map<string, Receipt[]>()
  for (const receipt of receiptsOf(warehouseOf(world), owner)) {
    for (const { by } of receipt.ties.filter(({ kind }) => kind === 'pledge')) ties.set(by, [...(ties.get(by) ?? []), receipt])
  }
  const isLine = ([number]: [string, Receipt[]]) => number.startsWith('SX')
  ;[...ties]
    .filter((one) => !isLine(one))
    .forEach(([number, receipts], index) => {
      // The first falls due within days, the second is overdue and its grain has lost too much of its value, the third is repaid.
      const [paidAgo, months, share] = [
        [58, 2, 0.8],
        [34, 1, 1.18],
        [50, 3, 0.5],
      ][index % 3]
      const keepsPledge = index % 3 === 2
      const loan = newLoan(warehouse, thousands(lendable(receipts) * share), {
        number,
        months,
        form,
        appliedAt: ago(paidAgo + 3),
        keepsPledge,
      })
      payOut(loan, day(-paidAgo))
      if (loan.status === 'SUCCESS') repay(world, loan, keepsPledge ? 2 * loan.capital : thousands(loan.capital / 4), ago(12))
      book.loans.push(loan)
    })

  // A part of the line is drawn; on another one nothing has been.
  for (const [number, secured] of [...ties].filter(isLine)) {
    // As the lender reckons it, with a third decimal.
    const credit = newCredit(stock, lendable(secured), {
      number,
      status: 'EFFECTIVE',
      appliedAt: ago(120),
      changedAt: ago(112),
      agreementSn: secured[0].protocolCode,
      endsOn: day(245),
    })
    const drawnLoan = newLoan(stock, thousands(credit.limit * 0.4), { creditId: credit.id, months: 6, form, appliedAt: ago(64) })
    payOut(drawnLoan, day(-60))
    const sentBack = newLoan(stock, thousands(credit.limit * 0.1), {
      creditId: credit.id,
      months: 3,
      form,
      appliedAt: ago(2),
      changedAt: ago(1),
      status: 'REJECT',
      purpose: '周转',
      opinion: TOO_SHORT,
    })
    book.credits.push(credit)
    book.loans.push(sentBack, drawnLoan)
  }
  book.credits.push(
    newCredit(productOf('7004')!, 600_000 * size, { status: 'EFFECTIVE', appliedAt: ago(70), changedAt: ago(66), endsOn: day(299) }),
  )

  // Grain on its way to the port secures one too.
  const cargo = {
    title: '首批玉米 绥化至锦州港',
    contractNo: nextNumber('YS'),
    pledgeConfirmNo: nextNumber('ZY'),
    varietyName: '玉米',
    shipmentQuantity: 310 * size,
    selectedContractValue: 716_100 * size,
  }
  const shipped = newLoan(productOf('7005')!, 420_000 * size, {
    months: 3,
    form: { ...form, warehouseReceiptList: [cargo] },
    appliedAt: ago(50),
    files: [{ filePath: '/pictures/static/content/dopra-3.svg', fileName: '装车照片.jpg' }],
  })
  payOut(shipped, day(-48))
  book.loans.push(shipped)
  // Of two more the lender hasn't decided.
  for (const [status, daysAgo] of [
    ['FUNDERAUDITING', 3],
    ['WAITSUPPLEMENT', 5],
  ] as const) {
    const next = { ...cargo, contractNo: nextNumber('YS'), pledgeConfirmNo: nextNumber('ZY') }
    const fields = {
      status,
      months: 3,
      form: { ...form, warehouseReceiptList: [next] },
      appliedAt: ago(daysAgo),
      changedAt: ago(daysAgo - 1),
    }
    book.loans.push(newLoan(productOf('7005')!, 200_000 * size, fields))
  }

  const ended = (fields: Partial<FinLoan>, capital: number) => book.loans.push(newLoan(warehouse, capital * size, { form, ...fields }))
  ended({ status: 'REFUSED', opinion: '借款用途不符合本产品要求', purpose: '归还其他借款', appliedAt: ago(41), changedAt: ago(40) }, 80_000)
  // As old as the newest loan that is owed: the records open with the year of that one.
  ended({ status: 'GIVEUP', appliedAt: ago(37), changedAt: ago(37) }, 120_000)
  const closed = newLoan(warehouse, 200_000 * size, { months: 3, form, appliedAt: ago(203) })
  payOut(closed, day(-200))
  repay(world, closed, add(closed.capital, 1_000_000), ago(112))
  book.loans.push(closed)
  book.credits.push(
    newCredit(productOf('7007')!, 300_000 * size, {
      id: newId(),
      status: 'FIRST_REFUSED',
      opinion: '经营年限不足，请一年后再申请',
      appliedAt: ago(150),
      changedAt: ago(148),
    }),
  )
  // Credit lines end.
  book.credits.push(
    newCredit(productOf('7008')!, 500_000 * size, { status: 'OVERDUE', appliedAt: ago(200), changedAt: ago(196), endsOn: day(-12) }),
  )
  book.loans.sort((one, other) => (one.appliedAt < other.appliedAt ? 1 : -1))
}
