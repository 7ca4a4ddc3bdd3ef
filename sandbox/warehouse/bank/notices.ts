// Notices about pledged grain: pledged, released, or sold by the lender.
import type { CloseOutNotice, PledgeNotice, ReleaseNotice, SupervisionContract } from '@/api/grainBank'
import { add, div, mul } from '@/utils/decimal'
import { getAccount, findOwner } from '../../account'
import { getDateFromToday, schedule, createId, createOncePerUser } from '../../core'
import type { User } from '../../core'
import { storeDocument } from '../../pages/documents'
import { roundToCents } from '../../trade/amounts'
import { getWarehouse } from '..'
import { calculateTotalValue } from '../finance/records'
import type { FinanceRecords } from '../finance/records'
import { findPlatform } from '../sites'
import { listReservedReceipts, findAgreement, toTonnes, sumKilograms } from '../store'
import type { Receipt } from '../store'

/**
 * Builds the notices and supervision contracts for grain that serves as security, from the
 * reservations and history of the user's receipts and from the loan records passed in. Pledge
 * notices and supervision contracts both start from `listPledges`, which groups current pledge
 * reservations by document number. Release notices read past events in the receipts' history
 * instead, because a released receipt no longer carries the reservation. These three put their
 * final text through `getDocumentId`, so listing them again with unchanged text gives the same
 * file. Notices of sales by the lender are sample data, created at the first listing and kept per
 * user.
 */
const getDocumentIds = createOncePerUser(() => new Map<string, string>())
/** Returns the file id of a notice's document. Creates a new file only when the text has changed. */
function getDocumentId(
  user: User,
  title: string,
  signer: string,
  signedOn: string,
  lines: [name: string, value: string | number][],
): string {
  const paragraphs = lines.map(([name, value]) => `${name}：${value}`)
  // The title and text alone identify a document. The signer and signing date aren't part of the
  // key, so a call that differs just in those returns the file stored earlier.
  const key = [title, ...paragraphs].join()
  const documentIds = getDocumentIds(user)
  if (!documentIds.has(key)) documentIds.set(key, storeDocument({ title, signer, signedOn, paragraphs }))
  return documentIds.get(key)!
}

/**
 * Goes from the receipt to its agreement and from there to the platform, and gives an empty string
 * if either is missing. The receipt itself must exist, so callers pass the first entry of a list
 * that isn't empty.
 */
const getPlatformName = (user: User, receipt: Receipt) =>
  findPlatform(findAgreement(getWarehouse(user), receipt.protocolCode)?.platformId)?.name ?? ''
const joinReceiptNumbers = (receipts: Receipt[]) => receipts.map(({ number }) => number).join('、')

/** Notices exist only for loans and credit lines with these statuses. */
const statusesWithNotices = ['SUCCESS', 'PARTCLOSEOFF', 'OVERDUE', 'CLOSEOFF', 'EFFECTIVE']
/** Finds a loan or credit line by its number, whatever its status. */
const findLoanOrCredit = ({ loans, creditLines }: FinanceRecords, number?: string) =>
  [...loans, ...creditLines].find((entry) => entry.number === number)

/**
 * One entry stands for one document number, however many receipts were pledged under it.
 */
interface Pledge {
  number: string
  /** Number of the loan. If the grain is pledged for a credit line, the number of the loan that was drawn on that line. */
  loanNumber: string
  lender: string
  receipts: Receipt[]
  pledgedOn: string
}
/** The owner's pledged receipts, grouped by loan or credit line. */
function listPledges(user: User, ownerId: string, records: FinanceRecords): Pledge[] {
  const ownReceipts = getWarehouse(user).receipts.filter((receipt) => receipt.ownerId === ownerId)
  // Several receipts can be pledged for the same loan. The set reduces them to one number, so
  // three receipts under one loan become one pledge and not three.
  const numbers = new Set(
    ownReceipts.flatMap(({ reservations }) =>
      reservations.filter(({ kind }) => kind === 'pledge').map(({ documentNumber }) => documentNumber),
    ),
  )
  return [...numbers].flatMap((number) => {
    const loanOrCredit = findLoanOrCredit(records, number)
    // A number that has no record, or whose loan or credit line has another status, yields no
    // pledge and so neither a notice nor a supervision contract.
    if (!loanOrCredit || !statusesWithNotices.includes(loanOrCredit.status)) return []
    const receipts = listReservedReceipts(getWarehouse(user), number)
    // Takes the last pledge event of each receipt, then the earliest of those times. If one
    // receipt was pledged in March, released, and pledged again on 2 May, and another was pledged
    // on 4 May, the result is 2 May. This relies on the history being in order of time and on at
    // least one receipt having a pledge event.
    const pledgedOn = receipts
      .flatMap(({ history }) => history.filter(({ kind }) => kind === 'pledge').slice(-1))
      .map(({ at }) => at)
      .sort()[0]
    // For a credit line, this finds the first loan drawn on it that has one of the listed
    // statuses. Without such a loan, the pledge's own number is used.
    const loanNumber =
      records.loans.find(({ creditId, status }) => creditId === loanOrCredit.id && statusesWithNotices.includes(status))?.number ?? number
    return { number, loanNumber, lender: loanOrCredit.product.funderName, receipts, pledgedOn: pledgedOn.slice(0, 10) }
  })
}
/**
 * Swaps the two leading characters for another prefix, so "AB20250101" becomes "JG20250101". The
 * pledge notice and the supervision contract both take their contract number from here, which
 * keeps the two in step.
 */
const getSupervisionNumber = ({ number }: Pledge) => `JG${number.slice(2)}`

export const listPledgeNotices = (user: User, ownerId: string, records: FinanceRecords): PledgeNotice[] =>
  listPledges(user, ownerId, records).map((pledge) => {
    const { number, loanNumber, lender, receipts, pledgedOn } = pledge
    const { name } = findOwner(user, ownerId)
    // Receipts worth 240,000 yuan that hold 100 tonnes give a `pledgePrice` of 2,400.
    // `pledgeBorrowAmount` is the full value of the receipts, without the rate applied, and the
    // document shows it as 评估价值. The rate stands here as 0.7 and in the document as 70%, so change
    // both together.
    const notice = {
      pledgeConfirmNo: `ZY${number.slice(2)}`,
      loanReceiptNo: loanNumber,
      // The average price, because prices differ by moisture and depot.
      pledgePrice: roundToCents(div(calculateTotalValue(receipts), toTonnes(sumKilograms(receipts)))),
      pledgeRate: 0.7,
      pledgeBorrowAmount: calculateTotalValue(receipts),
      pledgeDate: pledgedOn,
      funderName: lender,
      platformName: getPlatformName(user, receipts[0]),
      customerName: name,
      superviseContractNo: getSupervisionNumber(pledge),
      snList: receipts.map((receipt) => receipt.number),
    }
    // The text includes the price, value and receipt numbers. When one of these changes, the next
    // listing stores a new document and returns its id.
    const filePath = getDocumentId(user, '质押确认书', name, pledgedOn, [
      ['编号', notice.pledgeConfirmNo],
      ['质权人', lender],
      ['质押人', name],
      ['保管人', notice.platformName],
      ['仓单', joinReceiptNumbers(receipts)],
      ['参考单价', `${notice.pledgePrice}元/吨`],
      ['质押率', '70%'],
      ['评估价值', `${notice.pledgeBorrowAmount}元`],
    ])
    return { ...notice, filePath }
  })

/** Lists a notice for each time that a lender released pledged receipts. */
export function listReleaseNotices(user: User, ownerId: string, records: FinanceRecords): ReleaseNotice[] {
  // Compares the owner recorded in the event, not the receipt's present owner, so a release stays
  // in the list of the person who owned the grain at that time.
  const releases = getWarehouse(user).receipts.flatMap((receipt) =>
    receipt.history
      .filter((event) => event.kind === 'release' && event.ownerId === ownerId)
      .map(({ at, kilograms, documentNumber = '' }) => ({ receipt, at, kilograms, documentNumber })),
  )
  // Receipts released for the same document at the same moment share one notice. The key begins
  // with the document number, so notices are sorted by document first and by time within it.
  return [...new Set(releases.map(({ documentNumber, at }) => `${documentNumber} ${at}`))].sort().flatMap((key) => {
    const releasedTogether = releases.filter(({ documentNumber, at }) => `${documentNumber} ${at}` === key)
    const [{ documentNumber, at, receipt }] = releasedTogether
    // Amounts come from a loan, while the lender's name can also come from a credit line. For the
    // number of a credit line `loan` stays undefined, and the amounts below are estimates.
    const loan = records.loans.find(({ number }) => number === documentNumber)
    const loanOrCredit = findLoanOrCredit(records, documentNumber)
    // Unlike in `listPledges`, a missing record doesn't suppress the notice. That happens just
    // when a record exists with another status.
    if (loanOrCredit && !statusesWithNotices.includes(loanOrCredit.status)) return []
    // Running total for this document up to and including this release.
    const releasedKilograms = sumKilograms(releases.filter((release) => release.documentNumber === documentNumber && release.at <= at))
    // Reconstructs what was still pledged right after this release: the grain reserved now plus
    // what was released later. If 100 tonnes are released as 40 and then 60, the first notice
    // shows 40 released in total and 60 still pledged, the second 100 and 0. `pledgeAmount` is 100
    // in both.
    const reservedKilograms =
      sumKilograms(listReservedReceipts(getWarehouse(user), documentNumber)) +
      sumKilograms(releases.filter((release) => release.documentNumber === documentNumber && release.at > at))
    // Some receipts of the sample data were released without a loan record. Estimate the amount of their loan, which is fully repaid.
    const estimatedAmount = Math.floor(div(mul(calculateTotalValue(releasedTogether.map((release) => release.receipt)), 0.7), 1000)) * 1000
    const { name } = findOwner(user, ownerId)
    // Without a loan, the three money fields hold the same estimate: receipts worth 123,456 yuan
    // give 86,419.2 at 70%, rounded down to 86,000. With a loan, `repaidMoney` adds up all its
    // repayments, while `repaymentMoney` is the last one, or 0 if there are none.
    const notice = {
      contractNo: `JY${at.slice(0, 10).replaceAll('-', '')}${receipt.id.slice(-4)}`,
      customerName: name,
      loanMoney: loan ? (loan.replyCapital ?? loan.capital) : estimatedAmount,
      repaidMoney: loan ? add(0, ...loan.repayments.map(({ repaymentTotal }) => repaymentTotal)) : estimatedAmount,
      repaymentMoney: loan ? (loan.repayments.at(-1)?.repaymentTotal ?? 0) : estimatedAmount,
      pledgeAmount: toTonnes(releasedKilograms + reservedKilograms),
      releasePledgeAmount: toTonnes(sumKilograms(releasedTogether)),
      finAmount: toTonnes(releasedKilograms),
      releaseDate: at.slice(0, 10),
      funderName: loanOrCredit?.product.funderName ?? '绥禾农村商业银行',
      platformName: getPlatformName(user, receipt),
    }
    const filePath = getDocumentId(user, '解押通知书', name, notice.releaseDate, [
      ['编号', notice.contractNo],
      ['质权人', notice.funderName],
      ['质押人', name],
      ['保管人', notice.platformName],
      ['解押仓单', joinReceiptNumbers(releasedTogether.map((release) => release.receipt))],
      ['解押数量', `${notice.releasePledgeAmount}吨`],
    ])
    return { ...notice, filePath }
  })
}

/** Sample notices: the lender sold grain because a loan wasn't repaid. */
const getSaleNotices = createOncePerUser((user) =>
  [1, 3, 5].map((closeoutStatus, index): CloseOutNotice => {
    // The three samples are 32 tonnes at 2,180 yuan, 43 at 2,195 and 54 at 2,210. The first one
    // brings in 69,760 yuan.
    const [amount, price] = [32 + index * 11, 2180 + index * 15]
    const closeoutList = [{ amount, sellAmount: amount, sellPrice: price, sellMoney: mul(amount, price) }]
    const isSold = closeoutStatus > 2
    const notice = {
      loanReceiptNo: `JK2025${String(1104 + index * 7)}0${index + 3}`,
      sellDate: getDateFromToday(-index * 6),
      closeoutStatus,
      closeoutList: isSold ? closeoutList : [],
      contractNo: `PC${createId().slice(-10)}`,
      platformName: getWarehouse(user).receipts[0]?.site.companyName,
      signDate: getDateFromToday(-index * 6),
    }
    // Changes the stored notice in place, so a later listing shows the sale with its details. Of
    // the samples, just the one that starts with status 1 gets this timer.
    if (!isSold) schedule(user, 600, () => Object.assign(notice, { closeoutStatus: 3, closeoutList }))
    return notice
  }),
)
/**
 * Tests for a receipt before the samples are created, because they take their platform name from
 * the first receipt and are then kept. Other owners, such as the user's company, get an empty
 * list.
 */
export const listCloseOutNotices = (user: User, ownerId: string) =>
  ownerId === getAccount(user).person.idCardNum && getWarehouse(user).receipts.length ? getSaleNotices(user) : []

/** Supervision contracts for pledged grain. Here `customerName` is the lender, and `funderName` the owner of the grain. */
export const listSupervisionContracts = (user: User, ownerId: string, records: FinanceRecords): SupervisionContract[] =>
  listPledges(user, ownerId, records).map((pledge) => {
    const { name } = findOwner(user, ownerId)
    // The platform of the first receipt is named as keeper for the whole pledge.
    const [contractNo, platformName] = [getSupervisionNumber(pledge), getPlatformName(user, pledge.receipts[0])]
    return {
      contractNo,
      customerName: pledge.lender,
      funderName: name,
      platformName,
      signDate: pledge.pledgedOn,
      filePath: getDocumentId(user, '质押监管协议', name, pledge.pledgedOn, [
        ['协议编号', contractNo],
        ['质权人', pledge.lender],
        ['出质人', name],
        ['保管人', platformName],
        ['仓单', joinReceiptNumbers(pledge.receipts)],
        ['约定', '质押期间，未经质权人书面同意，保管人不得办理上述仓单项下粮食的出库和货权转移。'],
      ]),
    }
  })
