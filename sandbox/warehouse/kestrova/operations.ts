// Operations on price protections. Simulated staff process them some seconds later. Each function returns the new operation, or the
// reason for refusing it.
import { add, div, mul, sub } from '@/utils/decimal'
import type { SubscriptionKind, LockType, Quote } from '@/api/kestrova'
import { schedule, getTimestamp, createId, sendSms } from '../../core'
import type { User } from '../../core'
import { roundToCents } from '../../trade/amounts'
import { createDocumentNumber } from '../store'
import { findTradeContract, isSubscription, calculateAvailableMargin, getMarketPrice } from './records'
import type { KestrovaRecords, Protection, StoredTradeContract, ProtectionOperation, Operation } from './records'
import { changeReservation, reserveGrain, calculateAvailableTonnes } from './grain'
import { writeLockLetter, writeSettlementLetter, writeSubscriptionLetters } from './letters'
import { estimateSettlement } from './prices'

/**
 * Carries a price protection from purchase to settlement. subscribe, lockSubscription and
 * settleLock check the request, close the operation that the customer continues from and append a
 * new one, which they return while it is still in progress. A scheduled step then writes the
 * letters, whose signatures complete the operation; a lock or an exercise can fail at that point
 * and is undone. The add functions and openProtection only change the records, without checks or
 * delays, so that sample data can be built with them too.
 */
const STEP_SECONDS = 5
const ALREADY_DONE = '该业务已办理，请返回刷新后查看'

/**
 * Appends at the end, which keeps the operations oldest first. The sums of earlier spreads rely on
 * this order. `fields` is spread last and can replace the defaults.
 */
function addOperation(protection: Protection, fields: Partial<Operation> & Pick<Operation, 'typeValue' | 'statusValue'>): Operation {
  const { firstNo, tradeContract, mode } = protection
  const operation = { id: createId(), letters: [], firstNo, mode, subscribeVariety: tradeContract.variety, ...fields }
  protection.operations.push(operation)
  return operation
}

// ---- buying a price protection (申购) ----

/**
 * Adds a subscription. Its margin is taken from earlier gains first, then from money that the customer has already paid in. The rest is
 * still to be paid (`marginCredit`).
 */
export function addSubscription(
  records: KestrovaRecords,
  protection: Protection,
  quote: Quote,
  type: SubscriptionKind,
  subscribeNo: string,
): Operation {
  const { tradeContract } = protection
  const { marginTotalAmount: totalMargin, subscribeQuantity, subscribePrice, agreedPrice, margin } = quote
  // With a total of 4250, gains of 1000 and 2000 of unused paid margin, 1000 comes from gains and
  // 2000 from paid margin, and 1250 remains as `marginCredit`.
  const marginFromGains = Math.min(totalMargin, quote.availableSpreads ?? 0)
  // This must be calculated before the new operation is added, because open subscriptions reduce
  // the available margin.
  const marginActual = Math.min(sub(totalMargin, marginFromGains), calculateAvailableMargin(records, tradeContract))
  const time = getTimestamp()
  // A renewal consists of two operations with the type 续期. `isXqsg` marks the one that subscribes
  // again, so that isSubscription accepts it; addLock marks the one that locks the old price with
  // `isXqsj`.
  return addOperation(protection, {
    typeValue: ({ 1: '申购', 2: '续期', 3: '重新申购' } as const)[type],
    statusValue: '申购中',
    ...(type === 2 && { isXqsg: 1, continueTime: time, continuetNo: createDocumentNumber('XQ'), continueQuantity: subscribeQuantity }),
    subscribeNo,
    subscribeId: createId(),
    inquiryId: quote.id,
    subscribeTime: time,
    subscribeQuantity,
    openPositionQuantity: subscribeQuantity,
    contractNumber: quote.contract,
    subscribeAreaId: tradeContract.areaId,
    subscribeAreaName: tradeContract.area,
    dueDate: quote.contractExpireDate,
    subscribePrice,
    agreedPrice,
    margin,
    totalMargin,
    deductionMoney: roundToCents(div(marginFromGains, subscribeQuantity)),
    marginActual,
    marginCredit: sub(totalMargin, marginFromGains, marginActual),
  })
}

/**
 * Only a new protection uses up one of the contract's subscriptions. Renewing continues the
 * existing protection and its `firstNo`. The grain is not reserved here; subscribe does that.
 */
export function openProtection(
  { protections }: KestrovaRecords,
  tradeContract: StoredTradeContract,
  { subscribeMode: mode, subscribeQuantity: quantity }: Quote,
  firstNo: string,
): Protection {
  const protection = { firstNo, tradeContract, mode, quantity, operations: [] }
  protections.push(protection)
  tradeContract.remainingSubscriptions -= 1
  return protection
}

/** Buys or renews a price protection at a quoted price. `priceLock`: for a renewal, the operation that locked the old price. */
export function subscribe(
  user: User,
  records: KestrovaRecords,
  quote: Quote,
  type: SubscriptionKind,
  priceLock?: ProtectionOperation,
): Operation | string {
  const tradeContract = findTradeContract(records, quote.tradeContractNo)
  // Types 2 and 3 continue an earlier protection, so they need its price lock.
  if (!tradeContract || (type !== 1 && !priceLock)) return '没有找到对应的贸易合同'
  if (priceLock && !['已锁价', '已生效'].includes(priceLock.operation.statusValue)) return ALREADY_DONE
  // A renewal keeps the grain that is already reserved, so its quantity can't change.
  if (priceLock && quote.subscribeQuantity !== priceLock.protection.quantity) return '申购数量与原申购不一致，请重新询价'
  const available = calculateAvailableTonnes(user, records, tradeContract)
  // The limit applies only to new protections, because the grain of a renewal is already reserved.
  if (!priceLock && quote.subscribeQuantity > available) return `超过合同内可申购数量，最多可申购${available}吨`
  const number = createDocumentNumber('SG')
  const protection = priceLock?.protection ?? openProtection(records, tradeContract, quote, number)
  // Closing the lock keeps it from being renewed or settled a second time, as both check its
  // status.
  if (priceLock) priceLock.operation.statusValue = '已完结'
  else reserveGrain(user, protection)
  const operation = addSubscription(records, protection, quote, type, number)
  // The caller gets the operation as 申购中. Writing the letters makes it 已申购, and signing both makes
  // it 已生效.
  schedule(user, STEP_SECONDS, () => {
    writeSubscriptionLetters(protection, operation)
    sendSms(user.phone, `您的Kestrova申购${number}已成交，请签署价格确认函和数量确认函。`)
  })
  return operation
}

// ---- locking a price (锁价), and exercising a price protection (行权) ----

export interface EnteredPrices {
  /** Futures price that the customer has entered. */
  futuresPrice?: number
  /** Spot price from the contract's adviser. */
  spotPrice?: number
}

/** Calculates the amounts when a price protection is exercised or settled. */
function calculateSettlement(protection: Protection, operation: Operation, prices: EnteredPrices): Partial<Operation> {
  // `currentSpreadsAll` and `historySpreadsAll` are amounts per tonne here, unlike the
  // `spreadsAll` of a lock, which covers the whole quantity.
  const {
    estimatedSettlementPrice,
    currentSpreadsAll = 0,
    historySpreadsAll = 0,
    tentativePrice,
    margin,
    agreedPrice,
  } = estimateSettlement(protection, operation, prices)
  return {
    settlementNo: createDocumentNumber('JS'),
    settleAveragePrice: estimatedSettlementPrice,
    taxIncludedGoodsPriceTotal: roundToCents(mul(estimatedSettlementPrice ?? 0, protection.quantity)),
    currentSpreadsAll,
    historySpreadsAll,
    allSpreads: add(currentSpreadsAll, historySpreadsAll),
    spreadsPrice: currentSpreadsAll,
    margin,
    agreedPrice,
    qualityDeductionPrice: 0,
    initialTentativePrice: protection.tradeContract.tradeType === 2 ? tentativePrice : undefined,
    basicSettlementPrice: prices.spotPrice,
  }
}

/**
 * Closes the subscription and adds the operation that follows it. It expects a valid price,
 * because a missing one counts as 0.
 */
export function addLock({ protection, operation }: ProtectionOperation, type: LockType, prices: EnteredPrices): Operation {
  const { agreedPrice, subscribeNo, contractNumber, margin, subscribeTime, subscribeAreaId, subscribeAreaName } = operation
  const { quantity, mode } = protection
  const lockPrice = (mode === 1 ? prices.futuresPrice : prices.spotPrice) ?? 0
  // The customer gains when the price falls below the agreed price. An agreed price of 2400 and a
  // lock at 2300 give 100 per tonne, or 5000 for 50 tonnes. A lock at 2450 gives -50 per tonne.
  const spreadsPrice = sub(agreedPrice ?? 0, lockPrice)
  const time = getTimestamp()
  const lockFields = {
    subscribeNo,
    subscribeTime,
    contractNumber,
    agreedPrice,
    margin,
    lockNo: createDocumentNumber('SJ'),
    lockTime: time,
    lockQuantity: quantity,
    lockPrice,
    spreadsPrice,
    spreadsAll: roundToCents(mul(spreadsPrice, quantity)),
    isSpreads: 1,
  }
  // Close the subscription, so that it allows no other operation.
  Object.assign(operation, { statusValue: '已完结', closeQuantity: quantity })
  // Exercising locks and settles in one operation. The settlement fields come last, so their
  // spread, margin and agreed price replace those of the lock. `operation` is still the
  // subscription, which normally has no spread of its own, so the estimate calculates it from the
  // entered price.
  if (type === 3) {
    return addOperation(protection, {
      typeValue: '行权',
      statusValue: mode === 1 ? '锁价中' : '行权中',
      ...lockFields,
      powermentNo: createDocumentNumber('XZ'),
      powerTime: time,
      powermentQuantity: quantity,
      settlementType: 1,
      ...calculateSettlement(protection, operation, prices),
    })
  }
  // `isXqsj` makes the lock of a renewal count as a price lock, so its spread can pay for the
  // margin of the next subscription.
  return addOperation(protection, {
    typeValue: type === 2 ? '续期' : '锁价',
    statusValue: '锁价中',
    ...lockFields,
    subscribeAreaId,
    subscribeAreaName,
    subscribeQuantity: quantity,
    ...(type === 2 && { isXqsj: 1, continueTime: time, continuetNo: createDocumentNumber('XQ') }),
  })
}

/** Simulates the market: an order succeeds if its futures price is at least 95 % of the current price. */
const isPriceReached = ({ mode, tradeContract }: Protection, price = 0) => mode === 2 || price >= getMarketPrice(tradeContract) * 0.95

/** Locks the price of a subscription. `type`: 1 only the lock, 2 for a renewal, 3 to exercise it. */
export function lockSubscription(
  user: User,
  protectionOperation: ProtectionOperation,
  type: LockType,
  prices: EnteredPrices,
): Operation | string {
  const { protection, operation } = protectionOperation
  const price = protection.mode === 1 ? prices.futuresPrice : prices.spotPrice
  // Renewed subscriptions pass this check too. The status must be 已生效, so both subscription
  // letters have to be signed first.
  if (!isSubscription(operation) || operation.statusValue !== '已生效') return ALREADY_DONE
  // This also refuses a missing price and 0, which addLock would otherwise calculate with.
  if (!price || price < 0) return '请输入正确的价格'
  if (type === 1 && price > (operation.subscribePrice ?? 0)) return '锁价价格不能高于申购价格'
  // Only exercising hands over the grain, so only then does the reservation change. This comes
  // before addLock, so that a refusal leaves the subscription open.
  const refusal = type === 3 ? changeReservation(user, protection, 'transfer') : undefined
  if (refusal) return refusal
  const newOperation = addLock(protectionOperation, type, prices)
  schedule(user, STEP_SECONDS, () => {
    // The market price is read now, not when the order was placed. At 2400 the limit is 2280, so
    // an order at 2270 fails in mode 1. In mode 2 the order succeeds at any price.
    if (!isPriceReached(protection, price)) {
      // As 已失效, the failed lock no longer counts towards the earned spreads.
      Object.assign(newOperation, { statusValue: '已失效', breachReason: '市场价格未到达' })
      // addLock has closed the subscription, so it must be opened again before the customer can
      // retry.
      operation.statusValue = '已生效'
      if (type === 3) changeReservation(user, protection, 'subscription')
      return sendSms(user.phone, `您的Kestrova点价${newOperation.lockNo}未成交，可重新发起。`)
    }
    // The letter also sets the next status: 行权中 for an exercise, 已锁价 for a lock.
    if (type === 3) writeSettlementLetter(protection, newOperation)
    else writeLockLetter(protection, newOperation)
    sendSms(user.phone, `您的Kestrova${type === 3 ? '行权' : '锁价'}已成交，请签署${type === 3 ? '结算' : '价差'}确认函。`)
  })
  return newOperation
}

// ---- settling a locked price ----

export function addSettlement({ protection, operation }: ProtectionOperation, spotPrice?: number): Operation {
  // The settlement repeats the numbers of the lock. findOperation therefore skips settlements when
  // it looks for a lock number.
  const { subscribeNo, lockNo, contractNumber } = operation
  operation.statusValue = '已完结'
  // `operation` is the lock, so the estimate uses its locked spread. Earlier spreads are summed
  // only up to this lock, which keeps its own spread from counting twice.
  return addOperation(protection, {
    typeValue: '结算',
    statusValue: '结算中',
    subscribeNo,
    lockNo,
    contractNumber,
    settlementType: 2,
    settlementTime: getTimestamp(),
    settlementQuantity: protection.quantity,
    ...calculateSettlement(protection, operation, { spotPrice }),
  })
}

export function settleLock(user: User, protectionOperation: ProtectionOperation, spotPrice?: number): Operation | string {
  const { typeValue, statusValue, isXqsg } = protectionOperation.operation
  // Of the two operations of a renewal, only the lock can be settled; `isXqsg` excludes the new
  // subscription. The spread letter needn't be signed yet, as 已锁价 is accepted.
  if (!['锁价', '续期'].includes(typeValue) || isXqsg || !['已锁价', '已生效'].includes(statusValue)) return ALREADY_DONE
  // The reservation changes first, so that a refusal leaves the lock open.
  const refusal = changeReservation(user, protectionOperation.protection, 'transfer')
  if (refusal) return refusal
  // If the customer buys the grain, the settlement uses the contract's start price.
  const newOperation = addSettlement(
    protectionOperation,
    protectionOperation.protection.tradeContract.tradeType === 1 ? spotPrice : undefined,
  )
  schedule(user, STEP_SECONDS, () => {
    writeSettlementLetter(protectionOperation.protection, newOperation)
    sendSms(user.phone, `您的Kestrova结算${newOperation.settlementNo}已受理，请签署结算确认函。`)
  })
  return newOperation
}
