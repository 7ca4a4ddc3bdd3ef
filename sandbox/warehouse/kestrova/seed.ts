// Sample price protections of existing customers, one in every state that pages can show.
import { mul, sub } from '@/utils/decimal'
import type { PriceMode, Quote } from '@/api/kestrova'
import { getDateFromToday, getTimestamp, createId } from '../../core'
import type { User } from '../../core'
import { findStoredDocument } from '../../pages/documents'
import { listFuturesCodesFor } from '../../trade/market'
import { roundToCents } from '../../trade/amounts'
import { getWarehouse } from '../index'
import { listReservedReceipts, createDocumentNumber, listCurrentReceipts, toTonnes, sumKilograms } from '../store'
import { getGrain, getMarketPrice } from './records'
import type { KestrovaRecords, Protection, StoredTradeContract, Operation } from './records'
import { createTradeContract } from './tradeContracts'
import type { ContractOwner } from './tradeContracts'
import { writeLockLetter, writeSettlementLetter, writeSubscriptionLetters } from './letters'
import { addLock, addSettlement, addSubscription, openProtection } from './operations'

/**
 * Fills the records with trade contracts and price protections in different states. It uses the
 * same functions as real operations, but calls them directly, so nothing waits for a scheduled
 * step or a signature. Each sample is built in a fixed order: add the operation, write its
 * letters, move its times back, then sign if needed. Letters must exist before their times can
 * change, and the signing date is taken from the changed time. Protections of stored grain reuse
 * the numbers under which receipts are already reserved.
 */
const timeFields = ['subscribeTime', 'lockTime', 'powerTime', 'continueTime', 'settlementTime'] as const

/** Changes the times of an operation and its letters to an earlier day, within trading hours. */
function backdate(operation: Operation, daysAgo: number): void {
  // The time is derived from the day, so it varies between samples but is the same on every run.
  // 21 days ago gives 11:57:24. Minutes stay between 10 and 59 and need no padding.
  const newTime = `${getDateFromToday(-daysAgo)} ${10 + (daysAgo % 2)}:${String(10 + ((daysAgo * 7) % 50))}:24`
  // Only times that the operation already has are replaced, so no step appears that hasn't
  // happened.
  for (const time of timeFields) if (operation[time]) operation[time] = newTime
  for (const letter of operation.letters) letter.gmtModified = newTime
}

/**
 * Builds an accepted quote directly, without a quote request. No gains are available in it, so
 * addSubscription takes the whole margin from paid money.
 */
function createQuote(
  tradeContract: StoredTradeContract,
  mode: PriceMode,
  quantity: number,
  { yuanAboveMarket = 20, margin = 42.5, daysUntilDue = 45 } = {},
): Quote {
  // With a market price of 2400 and the defaults, the subscription price is 2420 and the agreed
  // price 2377.5. For 120 tonnes the margin is 5100.
  const subscribePrice = getMarketPrice(tradeContract) + yuanAboveMarket
  return {
    status: 2,
    id: createId(),
    subscribeNo: createDocumentNumber('XJ'),
    tradeContractNo: tradeContract.tradeNo,
    subscribeMode: mode,
    subscribeVariety: tradeContract.variety,
    subscribeQuantity: quantity,
    contract: listFuturesCodesFor(getGrain(tradeContract))[0],
    contractExpireDate: getDateFromToday(daysUntilDue),
    subscribePrice,
    margin,
    marginTotalAmount: roundToCents(mul(margin, quantity)),
    agreedPrice: sub(subscribePrice, margin),
    availableSpreads: 0,
    inquiryRemainingTime: 0,
  }
}

/** Sets the status of an operation and signs all its letters. */
function completeOperation(operation: Operation, status: Operation['statusValue']): void {
  // The status is set directly instead of through signLetter, so completing a sample never
  // transfers grain.
  operation.statusValue = status
  for (const letter of operation.letters) {
    letter.isSigned = true
    // The date comes from the letter's time, so backdate has to run before this.
    findStoredDocument(letter.fileId)!.signedOn = letter.gmtModified?.slice(0, 10)
  }
}

interface ProtectionTerms {
  mode: PriceMode
  daysAgo: number
  yuanAboveMarket?: number
  margin?: number
  /**
   * Counted from today, not from the day of purchase. It is negative for a protection that has
   * already expired.
   */
  daysUntilDue?: number
}

/**
 * An owner of type 2 gets one contract with one protection. An owner of type 1 gets the full set
 * and must have at least five different reservation numbers, because `grainIndex` goes up to 4.
 */
export function seed(user: User, records: KestrovaRecords, owner: ContractOwner & { type: 1 | 2 }): void {
  const addTradeContract = (...values: [platformId: string, fields: Parameters<typeof createTradeContract>[2]]) => {
    const created = createTradeContract(owner, ...values)
    records.tradeContracts.push(created)
    return created
  }

  function protect(
    tradeContract: StoredTradeContract,
    { mode, quantity, daysAgo, firstNo = createDocumentNumber('SG'), ...terms }: ProtectionTerms & { quantity: number; firstNo?: string },
  ): { protection: Protection; operation: Operation } {
    const quote = createQuote(tradeContract, mode, quantity, terms)
    // openProtection doesn't reserve any grain. The subscription gets the same number as the
    // protection, as in subscribe.
    const protection = openProtection(records, tradeContract, quote, firstNo)
    const operation = addSubscription(records, protection, quote, 1, firstNo)
    writeSubscriptionLetters(protection, operation)
    backdate(operation, daysAgo)
    return { protection, operation }
  }
  // 已生效 is the status that a subscription reaches when both letters are signed.
  function protectAndSign(...values: Parameters<typeof protect>) {
    const created = protect(...values)
    completeOperation(created.operation, '已生效')
    return created
  }

  // Some sample receipts are reserved for price protections: create these protections with the same numbers.
  const warehouse = getWarehouse(user)
  // Several receipts can be reserved under one number, so the list can contain duplicates. The set
  // below removes them and keeps the order of first appearance, which `grainIndex` refers to.
  const protectionNumbers = listCurrentReceipts(warehouse, owner.idNumber).flatMap((receipt) =>
    receipt.reservations.filter(({ kind }) => kind === 'subscription').map(({ documentNumber }) => documentNumber),
  )
  const reservedGrain = [...new Set(protectionNumbers)].map((firstNo) => ({
    firstNo,
    tonnes: toTonnes(sumKilograms(listReservedReceipts(warehouse, firstNo))),
  }))
  const protectStoredGrain = (
    tradeContract: StoredTradeContract,
    { grainIndex, ...terms }: ProtectionTerms & { grainIndex: number },
    create = protectAndSign,
  ) => {
    // The quantity is the total of the reserved receipts, so the protection matches the grain in
    // the warehouse.
    const { firstNo, tonnes } = reservedGrain[grainIndex]
    return create(tradeContract, { ...terms, quantity: tonnes, firstNo })
  }

  if (owner.type === 2) {
    protectStoredGrain(addTradeContract('12', { tradeType: 1, variety: 1, amount: 1200, paidMargin: 60_000 }), {
      mode: 1,
      grainIndex: 0,
      daysAgo: 20,
    })
    return
  }

  // Add the newest contract first, because the app lists the contracts in this order.
  const cornContract = addTradeContract('12', {
    tradeType: 1,
    variety: 1,
    amount: 600,
    paidMargin: 20_000,
    signDate: getDateFromToday(-40),
  })
  protectStoredGrain(cornContract, { mode: 1, grainIndex: 1, daysAgo: 21, daysUntilDue: 33 })
  // The grain of this protection is also pledged.
  const lockedProtection = protectStoredGrain(cornContract, { mode: 1, grainIndex: 0, daysAgo: 61, yuanAboveMarket: 40 })
  // The agreed price is 2.5 below the market (40 above, less 42.5 margin), so a lock at 90 below
  // earns 87.5 per tonne.
  const lockOperation = addLock(lockedProtection, 1, { futuresPrice: getMarketPrice(cornContract) - 90 })
  writeLockLetter(lockedProtection.protection, lockOperation)
  backdate(lockOperation, 4)
  completeOperation(lockOperation, '已生效')
  const soyContract = addTradeContract('13', {
    tradeType: 1,
    variety: 2,
    amount: 240,
    paidMargin: 10_000,
    isCommunication: 0,
    signDate: getDateFromToday(-52),
  })
  protectStoredGrain(soyContract, { mode: 2, grainIndex: 2, daysAgo: 16, margin: 76, yuanAboveMarket: 60 })
  const renewedProtection = protectStoredGrain(soyContract, {
    mode: 2,
    grainIndex: 3,
    daysAgo: 28,
    margin: 81.5,
    yuanAboveMarket: 80,
    daysUntilDue: 9,
  })
  // The letter of this lock stays unsigned, so the lock remains 已锁价. The customer can continue
  // with the renewal from there. The spread is 118.5 per tonne.
  const renewalLock = addLock(renewedProtection, 2, { spotPrice: getMarketPrice(soyContract) - 120 })
  writeLockLetter(renewedProtection.protection, renewalLock)
  backdate(renewalLock, 2)

  // A price protection whose margin isn't completely paid yet. The rest is due tomorrow.
  const { operation: unpaidOperation } = protectStoredGrain(
    soyContract,
    { mode: 2, grainIndex: 4, daysAgo: 0, margin: 150, yuanAboveMarket: 90, daysUntilDue: 60 },
    protect,
  )
  // With `daysAgo` 0, backdate has set the time to 10:10:24 today, which can still lie ahead. This
  // replaces it in the operation and its letters.
  const lastNight = getTimestamp(-5 * 60)
  unpaidOperation.subscribeTime = lastNight
  for (const letter of unpaidOperation.letters) letter.gmtModified = lastNight

  // For `tradeType` 2 the settlement starts from `startPrice` instead of a spot price, so the
  // contract needs one.
  const purchaseContract = addTradeContract('11', { tradeType: 2, variety: 1, amount: 500, paidMargin: 15_000, startPrice: 2350 })
  // No stored grain is involved here, so the quantity is given directly and the protection gets a
  // new number.
  protectAndSign(purchaseContract, { mode: 1, quantity: 120, daysAgo: 11 })
  const exercisedProtection = protectAndSign(purchaseContract, { mode: 2, quantity: 50, daysAgo: 24, daysUntilDue: 5 })
  // The agreed price is 22.5 below the market and the lock 60 below, a spread of 37.5. The
  // settlement price is 2350 - 37.5 = 2312.5 per tonne, or 115,625 for 50 tonnes. The letter stays
  // unsigned, so the exercise remains 行权中.
  const exerciseOperation = addLock(exercisedProtection, 3, { spotPrice: getMarketPrice(purchaseContract) - 60 })
  writeSettlementLetter(exercisedProtection.protection, exerciseOperation)
  backdate(exerciseOperation, 1)

  addTradeContract('12', { tradeType: 1, variety: 1, amount: 300, paidMargin: 0, signDate: getDateFromToday(-75) })
  const endedContract = addTradeContract('14', {
    tradeType: 1,
    variety: 1,
    amount: 200,
    status: 2,
    signDate: getDateFromToday(-300),
    paidMargin: 8000,
  })
  const settledProtection = protectAndSign(endedContract, { mode: 1, quantity: 80, daysAgo: 200, daysUntilDue: -130 })
  const settledLock = addLock(settledProtection, 1, { futuresPrice: getMarketPrice(endedContract) - 60 })
  writeLockLetter(settledProtection.protection, settledLock)
  backdate(settledLock, 170)
  completeOperation(settledLock, '已完结')
  // The lock has earned 37.5 per tonne. At a market price of 2400 the spot price is 2320, so the
  // settlement price is 2357.5 and the total for 80 tonnes 188,600.
  const settlement = addSettlement({ protection: settledProtection.protection, operation: settledLock }, getMarketPrice(endedContract) - 80)
  writeSettlementLetter(settledProtection.protection, settlement)
  backdate(settlement, 150)
  completeOperation(settlement, '已完结')
  const defaultedProtection = protectAndSign(endedContract, { mode: 1, quantity: 40, daysAgo: 190, daysUntilDue: -140 })
  // This comes after protectAndSign, which has set the status to 已生效. A defaulted operation counts
  // as closed, so it no longer ties up paid margin.
  Object.assign(defaultedProtection.operation, { statusValue: '已违约', breachReason: '未按时补缴保证金', marginActual: 500 })
}
