// What the bank and the platform tell about pledged grain: taken as security, given back, or sold.
import type { CloseOutNotice, PledgeNotice, ReleaseNotice, SuperviseContract } from '@/api/grainBank'
import { add, div, mul } from '@/utils/decimal'
import { accountOf, findOwner } from '../../account'
import { day, schedule, newId, perWorld } from '../../core'
import type { World } from '../../core'
import { storeDocument } from '../../pages/documents'
import { roundToCents } from '../../trade/amounts'
import { warehouseOf } from '..'
import { valueOfAll } from '../finance/book'
import type { FinanceBook } from '../finance/book'
import { platformOf } from '../places'
import { heldBy, protocolOf, toTonnes, weigh } from '../store'
import type { Receipt } from '../store'

const files = perWorld(() => new Map<string, string>())
/** A paper says what its notice says; as long as that is the same, it keeps its file. */
function fileOf(world: World, title: string, signer: string, signedOn: string, lines: [name: string, value: string | number][]): string {
  const paragraphs = lines.map(([name, value]) => `${name}：${value}`)
  const key = [title, ...paragraphs].join()
  const own = files(world)
  if (!own.has(key)) own.set(key, storeDocument({ title, signer, signedOn, paragraphs }))
  return own.get(key)!
}

const platformNameOf = (world: World, receipt: Receipt) =>
  platformOf(protocolOf(warehouseOf(world), receipt.protocolCode)?.platformId)?.name ?? ''
const numbersOf = (receipts: Receipt[]) => receipts.map(({ number }) => number).join('、')

const paidOut = ['SUCCESS', 'PARTCLOSEOFF', 'OVERDUE', 'CLOSEOFF', 'EFFECTIVE']
/** Loans and credit lines; of those that are only applied for the bank has nothing to tell yet. */
const lentIn = ({ loans, credits }: FinanceBook, number?: string) => [...loans, ...credits].find((one) => one.number === number)

interface Pledge {
  number: string
  /** Under a credit line that of the loan which was drawn. */
  loan: string
  lender: string
  receipts: Receipt[]
  on: string
}
/** All that secures something now, paper by paper. */
function pledgesOf(world: World, owner: string, book: FinanceBook): Pledge[] {
  const own = warehouseOf(world).receipts.filter((one) => one.owner === owner)
  const numbers = new Set(own.flatMap(({ ties }) => ties.filter(({ kind }) => kind === 'pledge').map(({ by }) => by)))
  return [...numbers].flatMap((number) => {
    const lent = lentIn(book, number)
    if (!lent || !paidOut.includes(lent.status)) return []
    const receipts = heldBy(warehouseOf(world), number)
    const on = receipts
      .flatMap(({ history }) => history.filter(({ kind }) => kind === 'pledge').slice(-1))
      .map(({ at }) => at)
      .sort()[0]
    const loan = book.loans.find(({ creditId, status }) => creditId === lent.id && paidOut.includes(status))?.number ?? number
    return { number, loan, lender: lent.product.funderName, receipts, on: on.slice(0, 10) }
  })
}
const supervisionNumber = ({ number }: Pledge) => `JG${number.slice(2)}`

export const pledgeNotices = (world: World, owner: string, book: FinanceBook): PledgeNotice[] =>
  pledgesOf(world, owner, book).map((pledge) => {
    const { number, loan, lender, receipts, on } = pledge
    const { name } = findOwner(world, owner)
    const notice = {
      pledgeConfirmNo: `ZY${number.slice(2)}`,
      loanReceiptNo: loan,
      // Of all the grain: receipts differ in their water and their depot.
      pledgePrice: roundToCents(div(valueOfAll(receipts), toTonnes(weigh(receipts)))),
      pledgeRate: 0.7,
      pledgeBorrowAmount: valueOfAll(receipts),
      pledgeDate: on,
      funderName: lender,
      platformName: platformNameOf(world, receipts[0]),
      customerName: name,
      superviseContractNo: supervisionNumber(pledge),
      snList: receipts.map((one) => one.number),
    }
    const filePath = fileOf(world, '质押确认书', name, on, [
      ['编号', notice.pledgeConfirmNo],
      ['质权人', lender],
      ['质押人', name],
      ['保管人', notice.platformName],
      ['仓单', numbersOf(receipts)],
      ['参考单价', `${notice.pledgePrice}元/吨`],
      ['质押率', '70%'],
      ['评估价值', `${notice.pledgeBorrowAmount}元`],
    ])
    return { ...notice, filePath }
  })

/** One notice for each time that a loan gave grain back. */
export function releaseNotices(world: World, owner: string, book: FinanceBook): ReleaseNotice[] {
  const all = warehouseOf(world).receipts.flatMap((receipt) =>
    receipt.history
      .filter((one) => one.kind === 'release' && one.owner === owner)
      .map(({ at, kilograms, by = '' }) => ({ receipt, at, kilograms, by })),
  )
  return [...new Set(all.map(({ by, at }) => `${by} ${at}`))].sort().flatMap((key) => {
    const now = all.filter(({ by, at }) => `${by} ${at}` === key)
    const [{ by, at, receipt }] = now
    const loan = book.loans.find(({ number }) => number === by)
    const lent = lentIn(book, by)
    if (lent && !paidOut.includes(lent.status)) return []
    const released = weigh(all.filter((one) => one.by === by && one.at <= at))
    const held = weigh(heldBy(warehouseOf(world), by)) + weigh(all.filter((one) => one.by === by && one.at > at))
    // A loan from before the book was paid back whole.
    const before = Math.floor(div(mul(valueOfAll(now.map((one) => one.receipt)), 0.7), 1000)) * 1000
    const { name } = findOwner(world, owner)
    const notice = {
      contractNo: `JY${at.slice(0, 10).replaceAll('-', '')}${receipt.id.slice(-4)}`,
      customerName: name,
      loanMoney: loan ? (loan.replyCapital ?? loan.capital) : before,
      repaidMoney: loan ? add(0, ...loan.repayments.map(({ repaymentTotal }) => repaymentTotal)) : before,
      repaymentMoney: loan ? (loan.repayments.at(-1)?.repaymentTotal ?? 0) : before,
      pledgeAmount: toTonnes(released + held),
      releasePledgeAmount: toTonnes(weigh(now)),
      finAmount: toTonnes(released),
      releaseDate: at.slice(0, 10),
      funderName: lent?.product.funderName ?? '绥禾农村商业银行',
      platformName: platformNameOf(world, receipt),
    }
    const filePath = fileOf(world, '解押通知书', name, notice.releaseDate, [
      ['编号', notice.contractNo],
      ['质权人', notice.funderName],
      ['质押人', name],
      ['保管人', notice.platformName],
      ['解押仓单', numbersOf(now.map((one) => one.receipt))],
      ['解押数量', `${notice.releasePledgeAmount}吨`],
    ])
    return { ...notice, filePath }
  })
}

/** Old customers had a bad year once: grain of a loan that they didn't repay was sold. */
const sales = perWorld((world) =>
  [1, 3, 5].map((closeoutStatus, index): CloseOutNotice => {
    const [amount, price] = [32 + index * 11, 2180 + index * 15]
    const closeoutList = [{ amount, sellAmount: amount, sellPrice: price, sellMoney: mul(amount, price) }]
    const isSold = closeoutStatus > 2
    const notice = {
      loanReceiptNo: `JK2025${String(1104 + index * 7)}0${index + 3}`,
      sellDate: day(-index * 6),
      closeoutStatus,
      closeoutList: isSold ? closeoutList : [],
      contractNo: `PC${newId().slice(-10)}`,
      platformName: warehouseOf(world).receipts[0]?.place.companyName,
      signDate: day(-index * 6),
    }
    if (!isSold) schedule(world, 600, () => Object.assign(notice, { closeoutStatus: 3, closeoutList }))
    return notice
  }),
)
export const closeOutNotices = (world: World, owner: string) =>
  owner === accountOf(world).person.idCardNum && warehouseOf(world).receipts.length ? sales(world) : []

/** Who watches over pledged grain. On these papers the lender is the customer: it takes the security, and the owner gives it. */
export const supervision = (world: World, owner: string, book: FinanceBook): SuperviseContract[] =>
  pledgesOf(world, owner, book).map((pledge) => {
    const { name } = findOwner(world, owner)
    const [contractNo, platformName] = [supervisionNumber(pledge), platformNameOf(world, pledge.receipts[0])]
    return {
      contractNo,
      customerName: pledge.lender,
      funderName: name,
      platformName,
      signDate: pledge.on,
      filePath: fileOf(world, '质押监管协议', name, pledge.on, [
        ['协议编号', contractNo],
        ['质权人', pledge.lender],
        ['出质人', name],
        ['保管人', platformName],
        ['仓单', numbersOf(pledge.receipts)],
        ['约定', '质押期间，未经质权人书面同意，保管人不得办理上述仓单项下粮食的出库和货权转移。'],
      ]),
    }
  })
