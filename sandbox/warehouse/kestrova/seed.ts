// Sample price protections of existing customers, one in every state that pages can show.
import { mul, sub } from '@/utils/decimal'
import type { PriceMode, Quote } from '@/api/kestrova'
import { getDateFromToday, getTimestamp, createId } from '../../core'
import type { User } from '../../core'
import { findStoredDocument } from '../../pages/documents'
import { listFuturesCodesFor } from '../../trade/market'
import { roundToCents } from '../../trade/amounts'
import { getWarehouse } from '../index'
import { receiptsHeldBy, createDocumentNumber, listCurrentReceipts, toTonnes, sumKilograms } from '../store'
import { getGrain, getMarketPrice } from './records'
import type { KestrovaRecords, Protection, Deal, Step } from './records'
import { createDeal } from './deals'
import type { DealOwner } from './deals'
import { writeLockLetter, writeSettlementLetter, writeSubscriptionLetters } from './letters'
import { addLock, addSettlement, addSubscription, openProtection } from './steps'

const timeFields = ['subscribeTime', 'lockTime', 'powerTime', 'continueTime', 'settlementTime'] as const

/** Changes the times of a step and its letters to an earlier day, within trading hours. */
function backdate(step: Step, daysAgo: number): void {
  const at = `${getDateFromToday(-daysAgo)} ${10 + (daysAgo % 2)}:${String(10 + ((daysAgo * 7) % 50))}:24`
  for (const time of timeFields) if (step[time]) step[time] = at
  for (const letter of step.letters) letter.gmtModified = at
}

function createQuote(deal: Deal, mode: PriceMode, quantity: number, { yuanAboveMarket = 20, margin = 42.5, days = 45 } = {}): Quote {
  const subscribePrice = getMarketPrice(deal) + yuanAboveMarket
  return {
    status: 2,
    id: createId(),
    subscribeNo: createDocumentNumber('XJ'),
    tradeContractNo: deal.tradeNo,
    subscribeMode: mode,
    subscribeVariety: deal.variety,
    subscribeQuantity: quantity,
    contract: listFuturesCodesFor(getGrain(deal))[0],
    contractExpireDate: getDateFromToday(days),
    subscribePrice,
    margin,
    marginTotalAmount: roundToCents(mul(margin, quantity)),
    agreedPrice: sub(subscribePrice, margin),
    availableSpreads: 0,
    inquiryRemainingTime: 0,
  }
}

/** Sets the status and signs all letters of the step. */
function completeStep(step: Step, status: Step['statusValue']): void {
  step.statusValue = status
  for (const letter of step.letters) {
    letter.isSigned = true
    findStoredDocument(letter.fileId)!.signedOn = letter.gmtModified?.slice(0, 10)
  }
}

export function seed(user: User, records: KestrovaRecords, owner: DealOwner & { type: 1 | 2 }): void {
  const addDeal = (...values: [platformId: string, fields: Parameters<typeof createDeal>[2]]) => {
    const created = createDeal(owner, ...values)
    records.deals.push(created)
    return created
  }

  function protect(
    contract: Deal,
    mode: PriceMode,
    quantity: number,
    daysAgo: number,
    terms = {},
    firstNo = createDocumentNumber('SG'),
  ): { protection: Protection; step: Step } {
    const quote = createQuote(contract, mode, quantity, terms)
    const protection = openProtection(records, contract, quote, firstNo)
    const step = addSubscription(records, protection, quote, 1, firstNo)
    writeSubscriptionLetters(protection, step)
    backdate(step, daysAgo)
    return { protection, step }
  }
  function protectAndSign(...values: Parameters<typeof protect>) {
    const created = protect(...values)
    completeStep(created.step, '已生效')
    return created
  }

  // The sample receipts include some on hold for a price protection: create these protections with the same numbers.
  const warehouse = getWarehouse(user)
  const protectionNumbers = listCurrentReceipts(warehouse, owner.idNumber).flatMap((receipt) =>
    receipt.holds.filter(({ kind }) => kind === 'subscription').map(({ documentNumber }) => documentNumber),
  )
  const heldGrain = [...new Set(protectionNumbers)].map((firstNo) => ({
    firstNo,
    tonnes: toTonnes(sumKilograms(receiptsHeldBy(warehouse, firstNo))),
  }))
  const protectStored = (contract: Deal, mode: PriceMode, index: number, daysAgo: number, terms = {}, create = protectAndSign) => {
    const { firstNo, tonnes } = heldGrain[index]
    return create(contract, mode, tonnes, daysAgo, terms, firstNo)
  }

  if (owner.type === 2) {
    protectStored(addDeal('12', { tradeType: 1, variety: 1, amount: 1200, paidMargin: 60_000 }), 1, 0, 20)
    return
  }

  // The newest contract first.
  const cornDeal = addDeal('12', { tradeType: 1, variety: 1, amount: 600, paidMargin: 20_000, signDate: getDateFromToday(-40) })
  protectStored(cornDeal, 1, 1, 21, { days: 33 })
  // The grain of this protection is also pledged.
  const lockedProtection = protectStored(cornDeal, 1, 0, 61, { yuanAboveMarket: 40 })
  const lockStep = addLock(lockedProtection, 1, { futures: getMarketPrice(cornDeal) - 90 })
  writeLockLetter(lockedProtection.protection, lockStep)
  backdate(lockStep, 4)
  completeStep(lockStep, '已生效')
  const soyDeal = addDeal('13', {
    tradeType: 1,
    variety: 2,
    amount: 240,
    paidMargin: 10_000,
    isCommunication: 0,
    signDate: getDateFromToday(-52),
  })
  protectStored(soyDeal, 2, 2, 16, { margin: 76, yuanAboveMarket: 60 })
  const renewedProtection = protectStored(soyDeal, 2, 3, 28, { margin: 81.5, yuanAboveMarket: 80, days: 9 })
  const renewalLock = addLock(renewedProtection, 2, { spot: getMarketPrice(soyDeal) - 120 })
  writeLockLetter(renewedProtection.protection, renewalLock)
  backdate(renewalLock, 2)

  // A part of this margin isn't paid yet, and is due tomorrow.
  const { step: unpaidStep } = protectStored(soyDeal, 2, 4, 0, { margin: 150, yuanAboveMarket: 90, days: 60 }, protect)
  const lastNight = getTimestamp(-5 * 60)
  unpaidStep.subscribeTime = lastNight
  for (const letter of unpaidStep.letters) letter.gmtModified = lastNight

  const purchaseDeal = addDeal('11', { tradeType: 2, variety: 1, amount: 500, paidMargin: 15_000, startPrice: 2350 })
  protectAndSign(purchaseDeal, 1, 120, 11)
  const exercisedProtection = protectAndSign(purchaseDeal, 2, 50, 24, { days: 5 })
  const exerciseStep = addLock(exercisedProtection, 3, { spot: getMarketPrice(purchaseDeal) - 60 })
  writeSettlementLetter(exercisedProtection.protection, exerciseStep)
  backdate(exerciseStep, 1)

  addDeal('12', { tradeType: 1, variety: 1, amount: 300, paidMargin: 0, signDate: getDateFromToday(-75) })
  const endedDeal = addDeal('14', { tradeType: 1, variety: 1, amount: 200, status: 2, signDate: getDateFromToday(-300), paidMargin: 8000 })
  const settledProtection = protectAndSign(endedDeal, 1, 80, 200, { days: -130 })
  const settledLock = addLock(settledProtection, 1, { futures: getMarketPrice(endedDeal) - 60 })
  writeLockLetter(settledProtection.protection, settledLock)
  backdate(settledLock, 170)
  completeStep(settledLock, '已完结')
  const settlement = addSettlement({ protection: settledProtection.protection, step: settledLock }, getMarketPrice(endedDeal) - 80)
  writeSettlementLetter(settledProtection.protection, settlement)
  backdate(settlement, 150)
  completeStep(settlement, '已完结')
  const defaultedProtection = protectAndSign(endedDeal, 1, 40, 190, { days: -140 })
  Object.assign(defaultedProtection.step, { statusValue: '已违约', breachReason: '未按时补缴保证金', marginActual: 500 })
}
