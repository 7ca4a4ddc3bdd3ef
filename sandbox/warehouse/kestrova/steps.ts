// What the customer does about a price protection, and what the group's people make of it some seconds later. An operation
// that can't be done gives the reason instead of its step.
import { add, div, mul, sub } from '@/utils/decimal'
import type { BusinessType, LockType, Quote } from '@/api/kestrova'
import { schedule, timestamp, newId, sendSms } from '../../core'
import type { World } from '../../core'
import { roundToCents } from '../../trade/amounts'
import { nextNumber } from '../store'
import { dealOf, isSubscription, marginLeft, marketOf } from './book'
import type { Book, Chain, Deal, Found, Step } from './book'
import { hold, tieGrain, tonnesLeft } from './grain'
import { confirmLock, confirmSettlement, confirmSubscription } from './letters'
import { estimate } from './prices'

const SOON = 5
const taken = '该业务已办理，请返回刷新后查看'

function addStep(chain: Chain, fields: Partial<Step> & Pick<Step, 'typeValue' | 'statusValue'>): Step {
  const { firstNo, deal, mode } = chain
  const step = { id: newId(), letters: [], firstNo, mode, subscribeVariety: deal.variety, ...fields }
  chain.steps.push(step)
  return step
}

// ---- subscribing ----

/** The margin comes from earlier gains first, then from what was paid in; the rest is due. */
export function addSubscription(book: Book, chain: Chain, quote: Quote, type: BusinessType, subscribeNo: string): Step {
  const { deal } = chain
  const { marginTotalAmount: totalMargin, subscribeQuantity, subscribePrice, agreedPrice, margin } = quote
  const deducted = Math.min(totalMargin, quote.availableSpreads ?? 0)
  const marginActual = Math.min(sub(totalMargin, deducted), marginLeft(book, deal))
  const now = timestamp()
  return addStep(chain, {
    typeValue: ({ 1: '申购', 2: '续期', 3: '重新申购' } as const)[type],
    statusValue: '申购中',
    ...(type === 2 && { isXqsg: 1, continueTime: now, continuetNo: nextNumber('XQ'), continueQuantity: subscribeQuantity }),
    subscribeNo,
    subscribeId: newId(),
    inquiryId: quote.id,
    subscribeTime: now,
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
    deductionMoney: roundToCents(div(deducted, subscribeQuantity)),
    marginActual,
    marginCredit: sub(totalMargin, deducted, marginActual),
  })
}

export function openChain(
  { chains }: Book,
  deal: Deal,
  { subscribeMode: mode, subscribeQuantity: quantity }: Quote,
  firstNo: string,
): Chain {
  const chain = { firstNo, deal, mode, quantity, steps: [] }
  chains.push(chain)
  deal.chances -= 1
  return chain
}

/** Buys at a quote; `from` is the locked price that it goes on from. */
export function subscribe(world: World, book: Book, quote: Quote, type: BusinessType, from?: Found): Step | string {
  const deal = dealOf(book, quote.tradeContractNo)
  if (!deal || (type !== 1 && !from)) return '没有找到对应的贸易合同'
  if (from && !['已锁价', '已生效'].includes(from.step.statusValue)) return taken
  if (from && quote.subscribeQuantity !== from.chain.quantity) return '申购数量与原申购不一致，请重新询价'
  const left = tonnesLeft(world, book, deal)
  if (!from && quote.subscribeQuantity > left) return `超过合同内可申购数量，最多可申购${left}吨`
  const number = nextNumber('SG')
  const chain = from?.chain ?? openChain(book, deal, quote, number)
  if (from) from.step.statusValue = '已完结'
  else tieGrain(world, chain)
  const step = addSubscription(book, chain, quote, type, number)
  schedule(world, SOON, () => {
    confirmSubscription(chain, step)
    sendSms(world.phone, `您的Kestrova申购${number}已成交，请签署价格确认函和数量确认函。`)
  })
  return step
}

// ---- locking a price, and exercising ----

export interface Prices {
  /** The customer's own. */
  futures?: number
  spot?: number
}

/** What an exercise or a settlement comes to. */
function reckon(chain: Chain, step: Step, prices: Prices): Partial<Step> {
  const {
    estimatedSettlementPrice,
    currentSpreadsAll = 0,
    historySpreadsAll = 0,
    tentativePrice,
    margin,
    agreedPrice,
  } = estimate(chain, step, prices)
  return {
    settlementNo: nextNumber('JS'),
    settleAveragePrice: estimatedSettlementPrice,
    taxIncludedGoodsPriceTotal: roundToCents(mul(estimatedSettlementPrice ?? 0, chain.quantity)),
    currentSpreadsAll,
    historySpreadsAll,
    allSpreads: add(currentSpreadsAll, historySpreadsAll),
    spreadsPrice: currentSpreadsAll,
    margin,
    agreedPrice,
    qualityDeductionPrice: 0,
    initialTentativePrice: chain.deal.tradeType === 2 ? tentativePrice : undefined,
    basicSettlementPrice: prices.spot,
  }
}

export function addLock({ chain, step }: Found, type: LockType, prices: Prices): Step {
  const { agreedPrice, subscribeNo, contractNumber, margin, subscribeTime, subscribeAreaId, subscribeAreaName } = step
  const { quantity, mode } = chain
  const lockPrice = (mode === 1 ? prices.futures : prices.spot) ?? 0
  const spreadsPrice = sub(agreedPrice ?? 0, lockPrice)
  const now = timestamp()
  const facts = {
    subscribeNo,
    subscribeTime,
    contractNumber,
    agreedPrice,
    margin,
    lockNo: nextNumber('SJ'),
    lockTime: now,
    lockQuantity: quantity,
    lockPrice,
    spreadsPrice,
    spreadsAll: roundToCents(mul(spreadsPrice, quantity)),
    isSpreads: 1,
  }
  // As long as this is open nothing else can be done about the subscription.
  Object.assign(step, { statusValue: '已完结', closeQuantity: quantity })
  if (type === 3) {
    return addStep(chain, {
      typeValue: '行权',
      statusValue: mode === 1 ? '锁价中' : '行权中',
      ...facts,
      powermentNo: nextNumber('XZ'),
      powerTime: now,
      powermentQuantity: quantity,
      settlementType: 1,
      ...reckon(chain, step, prices),
    })
  }
  return addStep(chain, {
    typeValue: type === 2 ? '续期' : '锁价',
    statusValue: '锁价中',
    ...facts,
    subscribeAreaId,
    subscribeAreaName,
    subscribeQuantity: quantity,
    ...(type === 2 && { isXqsj: 1, continueTime: now, continuetNo: nextNumber('XQ') }),
  })
}

/** The market comes to a customer's price, unless that is far below it. */
const isReached = ({ mode, deal }: Chain, price = 0) => mode === 2 || price >= marketOf(deal) * 0.95

/** Locks the price of a subscription: for itself, for a renewal, or to exercise it. */
export function lock(world: World, found: Found, type: LockType, prices: Prices): Step | string {
  const { chain, step } = found
  const price = chain.mode === 1 ? prices.futures : prices.spot
  if (!isSubscription(step) || step.statusValue !== '已生效') return taken
  if (!price || price < 0) return '请输入正确的价格'
  if (type === 1 && price > (step.subscribePrice ?? 0)) return '锁价价格不能高于申购价格'
  const hindrance = type === 3 ? hold(world, chain, 'transfer') : undefined
  if (hindrance) return hindrance
  const made = addLock(found, type, prices)
  schedule(world, SOON, () => {
    if (!isReached(chain, price)) {
      Object.assign(made, { statusValue: '已失效', breachReason: '市场价格未到达' })
      step.statusValue = '已生效'
      if (type === 3) hold(world, chain, 'subscription')
      return sendSms(world.phone, `您的Kestrova点价${made.lockNo}未成交，可重新发起。`)
    }
    if (type === 3) confirmSettlement(chain, made)
    else confirmLock(chain, made)
    sendSms(world.phone, `您的Kestrova${type === 3 ? '行权' : '锁价'}已成交，请签署${type === 3 ? '结算' : '价差'}确认函。`)
  })
  return made
}

// ---- settling a locked price ----

export function addSettlement({ chain, step }: Found, spot?: number): Step {
  const { subscribeNo, lockNo, contractNumber } = step
  step.statusValue = '已完结'
  return addStep(chain, {
    typeValue: '结算',
    statusValue: '结算中',
    subscribeNo,
    lockNo,
    contractNumber,
    settlementType: 2,
    settlementTime: timestamp(),
    settlementQuantity: chain.quantity,
    ...reckon(chain, step, { spot }),
  })
}

export function settle(world: World, found: Found, spot?: number): Step | string {
  const { typeValue, statusValue, isXqsg } = found.step
  if (!['锁价', '续期'].includes(typeValue) || isXqsg || !['已锁价', '已生效'].includes(statusValue)) return taken
  const hindrance = hold(world, found.chain, 'transfer')
  if (hindrance) return hindrance
  // Bought grain is settled from the price that was agreed at first.
  const made = addSettlement(found, found.chain.deal.tradeType === 1 ? spot : undefined)
  schedule(world, SOON, () => {
    confirmSettlement(found.chain, made)
    sendSms(world.phone, `您的Kestrova结算${made.settlementNo}已受理，请签署结算确认函。`)
  })
  return made
}
