// Confirmation letters (确认函) for each operation on a price protection. The customer's signatures complete the operation.
import { div, sub } from '@/utils/decimal'
import type { ConfirmationLetter } from '@/api/kestrova'
import { getTimestamp, createId } from '../../core'
import type { User } from '../../core'
import { createSigningAddress } from '../../esign'
import { findStoredDocument, storeDocument } from '../../pages/documents'
import { roundToCents } from '../../trade/amounts'
import { createDocumentNumber } from '../store'
import { isProtectionOpen } from './records'
import type { KestrovaRecords, Protection, KestrovaLetter, LetterKind, Operation } from './records'
import { transferGrain } from './grain'

/**
 * Writes the confirmation letters of an operation and applies the customer's signatures to them.
 * The exported write functions take their values from the operation, and writeLetter stores the
 * document and appends the letter. A subscription gets two letters, a lock or a settlement one.
 * Signing goes through getSigningUrl to signLetter, which moves the operation to its next status
 * once all its letters are signed. If the protection then has no open operation left, the grain is
 * transferred.
 */
const TAX_FACTOR = 1.09

const letterNames: Record<LetterKind, [title: string, prefix: string]> = {
  price: ['价格确认函', 'JQ'],
  quantity: ['数量确认函', 'SQ'],
  spread: ['价差确认函', 'CQ'],
  settlement: ['结算确认函', 'JSQ'],
}

/** Creates a confirmation letter for the customer to sign, and adds it to the operation. */
function writeLetter(
  { tradeContract, mode }: Protection,
  operation: Operation,
  kind: LetterKind,
  letterFields: Partial<ConfirmationLetter>,
  lines: [name: string, value: unknown][],
): void {
  const [title, prefix] = letterNames[kind]
  const number = createDocumentNumber(prefix)
  const { tradeType, counterpartiesName, tradeNo, ownerName } = tradeContract
  const paragraphs = [
    `甲方：${counterpartiesName}`,
    `乙方：${ownerName}`,
    `双方就贸易合同${tradeNo}项下的Kestrova业务确认如下：`,
    ...lines.map(([name, value]) => `${name}：${value}`),
    '本确认函自双方签署之日起生效，与贸易合同具有同等效力。',
  ]
  // `letterFields` is spread last, so a value given by the caller wins over the common one.
  operation.letters.push({
    kind,
    number,
    id: createId(),
    fileId: storeDocument({ title: `${title} ${number}`, paragraphs, signer: ownerName }),
    mode,
    tradeType,
    counterpartiesName,
    tradeContractNo: tradeNo,
    gmtModified: getTimestamp(),
    ...letterFields,
  })
}

const statusAfterSigning: Partial<Record<Operation['statusValue'], Operation['statusValue']>> = {
  已申购: '已生效',
  已锁价: '已生效',
  行权中: '已行权',
  结算中: '已完结',
}

/**
 * Letters are matched by object identity, so `letter` must be the object held in the records, for
 * example from findLetter. A copy would be marked as signed but would move no operation on.
 * Returns the reason for a refusal, or undefined on success.
 */
export function signLetter(user: User, { protections }: KestrovaRecords, letter: KestrovaLetter): string | undefined {
  if (letter.isSigned) return '该确认函已签署，请勿重复签署'
  letter.isSigned = true
  for (const protection of protections) {
    const operation = protection.operations.find(({ letters }) => letters.includes(letter))
    // A subscription with a signed price letter and an unsigned quantity letter stays at 已申购. The
    // second signature makes it 已生效.
    if (!operation || operation.letters.some(({ isSigned }) => !isSigned)) continue
    // The fallback keeps the status of an operation that was closed in the meantime. A lock can be
    // settled while it is still 已锁价; it is then 已完结, and a late signature on its spread letter
    // must not reopen it.
    operation.statusValue = statusAfterSigning[operation.statusValue] ?? operation.statusValue
    // This check reads the status set just above, so the order matters. A signed lock stays open
    // as 已生效, while a signed exercise or settlement is closed.
    if (!isProtectionOpen(protection)) transferGrain(user, protection, operation)
  }
  return undefined
}

export const getSigningUrl = (user: User, records: KestrovaRecords, letter: KestrovaLetter) =>
  createSigningAddress(user, letterNames[letter.kind][0], () => signLetter(user, records, letter), findStoredDocument(letter.fileId))

// ---- letters of each operation ----

export function writeSubscriptionLetters(protection: Protection, operation: Operation): void {
  const {
    subscribeNo,
    subscribeTime = '',
    dueDate,
    subscribePrice,
    agreedPrice,
    margin,
    totalMargin,
    subscribeQuantity: quantity,
  } = operation
  operation.statusValue = '已申购'
  writeLetter(
    protection,
    operation,
    'price',
    { subscribeNo, quantity, agreedPrice, margin, totalMargin, pricingStartDate: subscribeTime.slice(0, 10), pricingEndDate: dueDate },
    [
      ['申购编号', subscribeNo],
      ['申购价格(元/吨)', subscribePrice],
      ['约定价格(元/吨)', agreedPrice],
      ['保证金总金额(元)', totalMargin],
      ['到期日', dueDate],
    ],
  )
  writeLetter(protection, operation, 'quantity', { subscribeNo, confirmQuantity: quantity }, [
    ['申购编号', subscribeNo],
    ['数量(吨)', quantity],
  ])
}

export function writeLockLetter(protection: Protection, operation: Operation): void {
  const {
    lockNo: subscribeNo,
    lockQuantity: quantity,
    lockPrice,
    spreadsPrice: priceDifference,
    spreadsAll = 0,
    contractNumber,
  } = operation
  // The tax is the remainder after rounding, so both parts add up to the total again. A total of
  // 1000 gives 917.43 without tax and 82.57 tax.
  const amountWithoutTax = roundToCents(div(spreadsAll, TAX_FACTOR))
  operation.statusValue = '已锁价'
  const letterFields = { subscribeNo, quantity, lockPrice, priceDifference, contractNumber }
  const amounts = {
    taxIncludedPriceDifferenceTotal: spreadsAll,
    taxExcludedPriceDifferenceTotal: amountWithoutTax,
    taxAmount: sub(spreadsAll, amountWithoutTax),
  }
  writeLetter(protection, operation, 'spread', { ...letterFields, ...amounts }, [
    ['锁价编号', subscribeNo],
    ['锁价数量(吨)', quantity],
    ['锁价价格(元/吨)', lockPrice],
    ['价差总额(元)', spreadsAll],
  ])
}

export function writeSettlementLetter(protection: Protection, operation: Operation): void {
  const {
    settlementNo: subscribeNo,
    taxIncludedGoodsPriceTotal: total = 0,
    spreadsPrice: priceDifference,
    agreedPrice: spotAgreedPrice,
  } = operation
  const { initialTentativePrice, basicSettlementPrice: spotPrice } = operation
  const amountWithoutTax = roundToCents(div(total, TAX_FACTOR))
  // An exercise in mode 1 is still 锁价中 until now. A settlement needs no change, because
  // addSettlement has already made it 结算中. signLetter can complete both statuses.
  if (operation.typeValue === '行权') operation.statusValue = '行权中'
  const letterFields = {
    subscribeNo,
    quantity: protection.quantity,
    variety: protection.tradeContract.variety,
    priceDifference,
    initialTentativePrice,
    spotPrice,
  }
  const amounts = {
    taxIncludedGoodsPriceTotal: total,
    taxExcludedGoodsPriceTotal: amountWithoutTax,
    taxAmount: sub(total, amountWithoutTax),
  }
  // Spreading `false` adds nothing, so the letter has `spotAgreedPrice` only in mode 2.
  writeLetter(protection, operation, 'settlement', { ...letterFields, ...amounts, ...(protection.mode === 2 && { spotAgreedPrice }) }, [
    ['结算编号', subscribeNo],
    ['结算数量(吨)', protection.quantity],
    ['含税货款总额(元)', total],
  ])
}
