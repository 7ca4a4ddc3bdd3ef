// Operations on price protections. The group's staff process them some seconds later. Each operation returns its new step, or the
// reason for refusing it.
import { add, div, mul, sub } from '@/utils/decimal'
import type { BusinessType, LockType, Quote } from '@/api/kestrova'
import { schedule, getTimestamp, createId, sendSms } from '../../core'
import type { User } from '../../core'
import { roundToCents } from '../../trade/amounts'
import { createDocumentNumber } from '../store'
import { findDeal, isSubscription, calculateAvailableMargin, getMarketPrice } from './records'
import type { KestrovaRecords, Protection, Deal, ProtectionStep, Step } from './records'
import { changeHold, holdGrain, availableTonnes } from './grain'
import { writeLockLetter, writeSettlementLetter, writeSubscriptionLetters } from './letters'
import { estimateSettlement } from './prices'

/**
 * Records subscriptions, price locks, exercises and settlements by appending steps to a protection
 * and closing the step that each one continues. `subscribe`, `lockSubscription` and `settleLock`
 * check a request first and return a refusal text before any step is added or closed. The `add…`
 * functions then write the records without checks of their own. A scheduled callback later writes
 * the letters and sends the text message. It works on the same step object that the caller
 * received, so its changes show up in the stored records.
 */
const STEP_SECONDS = 5
const ALREADY_DONE = '该业务已办理，请返回刷新后查看'

/**
 * `fields` is spread last, so a caller can override a default such as `mode`. The object returned
 * is the one stored in the protection, and later changes to it change the record.
 */
function addStep(protection: Protection, fields: Partial<Step> & Pick<Step, 'typeValue' | 'statusValue'>): Step {
  const { firstNo, deal, mode } = protection
  const step = { id: createId(), letters: [], firstNo, mode, subscribeVariety: deal.variety, ...fields }
  protection.steps.push(step)
  return step
}

// ---- subscribing ----

/** Adds a subscription. Earlier gains pay the margin first, then margin that was paid in. The rest is still to be paid (`marginCredit`). */
export function addSubscription(
  records: KestrovaRecords,
  protection: Protection,
  quote: Quote,
  type: BusinessType,
  subscribeNo: string,
): Step {
  const { deal } = protection
  const { marginTotalAmount: totalMargin, subscribeQuantity, subscribePrice, agreedPrice, margin } = quote
  // Capped at the total margin, so that large gains can't make the remaining margin negative. With
  // a total of 10,000, gains of 3,000 and 5,000 of paid-in margin available, 3,000 comes from
  // gains, 5,000 is `marginActual` and 2,000 stays as `marginCredit`.
  const marginFromGains = Math.min(totalMargin, quote.availableSpreads ?? 0)
  const marginActual = Math.min(sub(totalMargin, marginFromGains), calculateAvailableMargin(records, deal))
  const time = getTimestamp()
  // Renewed subscriptions and renewed locks share the type 续期. `isXqsg` marks the subscription,
  // and `settleLock` relies on it to refuse such a step. `deductionMoney` is the gains part per
  // unit of quantity: 3,000 over 100 gives 30.
  return addStep(protection, {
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
    subscribeAreaId: deal.areaId,
    subscribeAreaName: deal.area,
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
 * Runs for a first subscription only. A renewal stays in its existing protection and so doesn't
 * use up another application of the deal.
 */
export function openProtection(
  { protections }: KestrovaRecords,
  deal: Deal,
  { subscribeMode: mode, subscribeQuantity: quantity }: Quote,
  firstNo: string,
): Protection {
  const protection = { firstNo, deal, mode, quantity, steps: [] }
  protections.push(protection)
  deal.remainingApplications -= 1
  return protection
}

/** Buys or renews a price protection at a quote. `from`: the price lock that a renewal or repeated subscription continues. */
export function subscribe(user: User, records: KestrovaRecords, quote: Quote, type: BusinessType, from?: ProtectionStep): Step | string {
  const deal = findDeal(records, quote.tradeContractNo)
  // Types 2 and 3 continue an earlier step, so without `from` they are refused with the same text
  // as an unknown deal.
  if (!deal || (type !== 1 && !from)) return '没有找到对应的贸易合同'
  // A continued step becomes 已完结 below, so a second request for the same step ends here.
  if (from && !['已锁价', '已生效'].includes(from.step.statusValue)) return ALREADY_DONE
  // The protection's quantity is fixed when it is opened, and locks and settlements calculate with
  // it. A different quantity here would make the steps disagree.
  if (from && quote.subscribeQuantity !== from.protection.quantity) return '申购数量与原申购不一致，请重新询价'
  const available = availableTonnes(user, records, deal)
  // Checked for new protections only, because a continued one has held its grain since its first
  // subscription.
  if (!from && quote.subscribeQuantity > available) return `超过合同内可申购数量，最多可申购${available}吨`
  const number = createDocumentNumber('SG')
  // The number of the first subscription also becomes the protection's `firstNo`. A renewal gets a
  // new `subscribeNo` but keeps the old `firstNo`.
  const protection = from?.protection ?? openProtection(records, deal, quote, number)
  if (from) from.step.statusValue = '已完结'
  else holdGrain(user, protection)
  const step = addSubscription(records, protection, quote, type, number)
  schedule(user, STEP_SECONDS, () => {
    writeSubscriptionLetters(protection, step)
    sendSms(user.phone, `您的Kestrova申购${number}已成交，请签署价格确认函和数量确认函。`)
  })
  return step
}

// ---- locking a price, and exercising ----

export interface EnteredPrices {
  /** Futures price that the customer has entered. */
  futures?: number
  /** Spot price from the contract's adviser. */
  spot?: number
}

/** The amounts of an exercise or a settlement. */
function calculateSettlement(protection: Protection, step: Step, prices: EnteredPrices): Partial<Step> {
  // Gains that the estimate leaves out count as 0, so that the sum in `allSpreads` stays a number.
  const {
    estimatedSettlementPrice,
    currentSpreadsAll = 0,
    historySpreadsAll = 0,
    tentativePrice,
    margin,
    agreedPrice,
  } = estimateSettlement(protection, step, prices)
  // A price of 2,400 for a quantity of 50 gives a goods total of 120,000. Without an estimated
  // price the total is 0, while `settleAveragePrice` stays undefined.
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
    initialTentativePrice: protection.deal.tradeType === 2 ? tentativePrice : undefined,
    basicSettlementPrice: prices.spot,
  }
}

export function addLock({ protection, step }: ProtectionStep, type: LockType, prices: EnteredPrices): Step {
  const { agreedPrice, subscribeNo, contractNumber, margin, subscribeTime, subscribeAreaId, subscribeAreaName } = step
  const { quantity, mode } = protection
  // Mode 1 locks the futures price and any other mode the spot price. `lockSubscription` makes the
  // same choice when it checks the price, so both places must change together.
  const lockPrice = (mode === 1 ? prices.futures : prices.spot) ?? 0
  // The gain is the agreed price minus the lock price: 2,500 less 2,400 gives 100, or 5,000 for a
  // quantity of 50. A lock above the agreed price gives a negative amount.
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
  // Close the subscription's own step, so that it allows no other operation.
  Object.assign(step, { statusValue: '已完结', closeQuantity: quantity })
  // An exercise locks and settles in a single step, which therefore carries a lock, an exercise
  // and a settlement number. The settlement fields are spread last and replace the `margin`,
  // `agreedPrice` and `spreadsPrice` of `lockFields`.
  if (type === 3) {
    return addStep(protection, {
      typeValue: '行权',
      statusValue: mode === 1 ? '锁价中' : '行权中',
      ...lockFields,
      powermentNo: createDocumentNumber('XZ'),
      powerTime: time,
      powermentQuantity: quantity,
      settlementType: 1,
      ...calculateSettlement(protection, step, prices),
    })
  }
  // A renewed lock is marked with `isXqsj`, not `isXqsg`, so `settleLock` accepts it later.
  return addStep(protection, {
    typeValue: type === 2 ? '续期' : '锁价',
    statusValue: '锁价中',
    ...lockFields,
    subscribeAreaId,
    subscribeAreaName,
    subscribeQuantity: quantity,
    ...(type === 2 && { isXqsj: 1, continueTime: time, continuetNo: createDocumentNumber('XQ') }),
  })
}

/** Simulates the market: it reaches a futures price that is at most 5 % below the current one. */
const isPriceReached = ({ mode, deal }: Protection, price = 0) => mode === 2 || price >= getMarketPrice(deal) * 0.95

/** Locks the price of a subscription. `type`: 1 only the lock, 2 for a renewal, 3 to exercise it. */
export function lockSubscription(user: User, protectionStep: ProtectionStep, type: LockType, prices: EnteredPrices): Step | string {
  const { protection, step } = protectionStep
  const price = protection.mode === 1 ? prices.futures : prices.spot
  if (!isSubscription(step) || step.statusValue !== '已生效') return ALREADY_DONE
  // `!price` covers a missing price, 0 and NaN.
  if (!price || price < 0) return '请输入正确的价格'
  if (type === 1 && price > (step.subscribePrice ?? 0)) return '锁价价格不能高于申购价格'
  // Comes after the other checks because it changes the hold on the grain. An earlier call would
  // leave the grain in transfer when a later check refuses the request.
  const refusal = type === 3 ? changeHold(user, protection, 'transfer') : undefined
  if (refusal) return refusal
  const newStep = addLock(protectionStep, type, prices)
  schedule(user, STEP_SECONDS, () => {
    // The market price is read when the callback runs, not at the request. At a market price of
    // 2,400 the limit is 2,280: 2,300 is reached and 2,200 isn't. Mode 2 passes at any price.
    if (!isPriceReached(protection, price)) {
      Object.assign(newStep, { statusValue: '已失效', breachReason: '市场价格未到达' })
      // Undoes the status that `addLock` set, so that the customer can lock this subscription
      // again.
      step.statusValue = '已生效'
      if (type === 3) changeHold(user, protection, 'subscription')
      return sendSms(user.phone, `您的Kestrova点价${newStep.lockNo}未成交，可重新发起。`)
    }
    // An exercise already contains its settlement, so it gets the settlement letter instead of the
    // lock letter.
    if (type === 3) writeSettlementLetter(protection, newStep)
    else writeLockLetter(protection, newStep)
    sendSms(user.phone, `您的Kestrova${type === 3 ? '行权' : '锁价'}已成交，请签署${type === 3 ? '结算' : '价差'}确认函。`)
  })
  return newStep
}

// ---- settling a locked price ----

export function addSettlement({ protection, step }: ProtectionStep, spot?: number): Step {
  const { subscribeNo, lockNo, contractNumber } = step
  // Closing the lock step makes `settleLock` refuse a second settlement of it.
  step.statusValue = '已完结'
  return addStep(protection, {
    typeValue: '结算',
    statusValue: '结算中',
    subscribeNo,
    lockNo,
    contractNumber,
    settlementType: 2,
    settlementTime: getTimestamp(),
    settlementQuantity: protection.quantity,
    ...calculateSettlement(protection, step, { spot }),
  })
}

export function settleLock(user: User, protectionStep: ProtectionStep, spot?: number): Step | string {
  const { typeValue, statusValue, isXqsg } = protectionStep.step
  // Both kinds of renewal have the type 续期, so the type alone isn't enough: `isXqsg` keeps out the
  // renewed subscriptions, which have no locked price yet.
  if (!['锁价', '续期'].includes(typeValue) || isXqsg || !['已锁价', '已生效'].includes(statusValue)) return ALREADY_DONE
  // A refused transfer returns before `addSettlement`, which leaves the lock step open.
  const refusal = changeHold(user, protectionStep.protection, 'transfer')
  if (refusal) return refusal
  // If the customer buys the grain, the settlement uses the contract's start price.
  const newStep = addSettlement(protectionStep, protectionStep.protection.deal.tradeType === 1 ? spot : undefined)
  // Unlike a lock, a settlement has no market check here, because its price was fixed earlier.
  schedule(user, STEP_SECONDS, () => {
    writeSettlementLetter(protectionStep.protection, newStep)
    sendSms(user.phone, `您的Kestrova结算${newStep.settlementNo}已受理，请签署结算确认函。`)
  })
  return newStep
}
