// What old customers have protected at first: one subscription in every state that the pages can show.
import { mul, sub } from '@/utils/decimal'
import type { PriceMode, Quote } from '@/api/kestrova'
import { day, timestamp, newId } from '../../core'
import type { World } from '../../core'
import { findStoredDocument } from '../../pages/documents'
import { futuresCodesFor } from '../../trade/market'
import { roundToCents } from '../../trade/amounts'
import { warehouseOf } from '../index'
import { heldBy, nextNumber, receiptsOf, toTonnes, weigh } from '../store'
import { grainOf, marketOf } from './book'
import type { Book, Chain, Deal, Step } from './book'
import { makeDeal } from './deals'
import type { Owner } from './deals'
import { confirmLock, confirmSettlement, confirmSubscription } from './letters'
import { addLock, addSettlement, addSubscription, openChain } from './steps'

const times = ['subscribeTime', 'lockTime', 'powerTime', 'continueTime', 'settlementTime'] as const

/** Moves a step to some days before, into trading hours. */
function backdate(step: Step, daysAgo: number): void {
  const at = `${day(-daysAgo)} ${10 + (daysAgo % 2)}:${String(10 + ((daysAgo * 7) % 50))}:24`
  for (const time of times) if (step[time]) step[time] = at
  for (const letter of step.letters) letter.gmtModified = at
}

function quoteFor(deal: Deal, mode: PriceMode, quantity: number, { above = 20, margin = 42.5, days = 45 } = {}): Quote {
  const subscribePrice = marketOf(deal) + above
  return {
    status: 2,
    id: newId(),
    subscribeNo: nextNumber('XJ'),
    tradeContractNo: deal.tradeNo,
    subscribeMode: mode,
    subscribeVariety: deal.variety,
    subscribeQuantity: quantity,
    contract: futuresCodesFor(grainOf(deal))[0],
    contractExpireDate: day(days),
    subscribePrice,
    margin,
    marginTotalAmount: roundToCents(mul(margin, quantity)),
    agreedPrice: sub(subscribePrice, margin),
    availableSpreads: 0,
    inquiryRemainingTime: 0,
  }
}

/** All its letters were signed on the day they came. */
function settled(step: Step, status: Step['statusValue']): void {
  step.statusValue = status
  for (const letter of step.letters) {
    letter.signed = true
    findStoredDocument(letter.fileId)!.signedOn = letter.gmtModified?.slice(0, 10)
  }
}

export function seed(world: World, book: Book, owner: Owner & { type: 1 | 2 }): void {
  const deal = (...values: [platformId: string, fields: Parameters<typeof makeDeal>[2]]) => {
    const made = makeDeal(owner, ...values)
    book.deals.push(made)
    return made
  }

  function protect(
    on: Deal,
    mode: PriceMode,
    quantity: number,
    daysAgo: number,
    terms = {},
    firstNo = nextNumber('SG'),
  ): { chain: Chain; step: Step } {
    const quote = quoteFor(on, mode, quantity, terms)
    const chain = openChain(book, on, quote, firstNo)
    const step = addSubscription(book, chain, quote, 1, firstNo)
    confirmSubscription(chain, step)
    backdate(step, daysAgo)
    return { chain, step }
  }
  function inForce(...values: Parameters<typeof protect>) {
    const made = protect(...values)
    settled(made.step, '已生效')
    return made
  }

  // Grain that is tied in store already is protected under the numbers that it is tied by.
  const warehouse = warehouseOf(world)
  const ties = receiptsOf(warehouse, owner.idNumber).flatMap((one) =>
    one.ties.filter(({ kind }) => kind === 'subscription').map(({ by }) => by),
  )
  const inStore = [...new Set(ties)].map((by) => ({ by, tonnes: toTonnes(weigh(heldBy(warehouse, by))) }))
  const covered = (on: Deal, mode: PriceMode, place: number, daysAgo: number, terms = {}, begin = inForce) => {
    const { by, tonnes } = inStore[place]
    return begin(on, mode, tonnes, daysAgo, terms, by)
  }

  if (owner.type === 2) {
    covered(deal('12', { tradeType: 1, variety: 1, amount: 1200, paid: 60_000 }), 1, 0, 20)
    return
  }

  // The newest contract first.
  const corn = deal('12', { tradeType: 1, variety: 1, amount: 600, paid: 20_000, signDate: day(-40) })
  covered(corn, 1, 1, 21, { days: 33 })
  // This grain is pledged as well.
  const locked = covered(corn, 1, 0, 61, { above: 40 })
  const lock = addLock(locked, 1, { futures: marketOf(corn) - 90 })
  confirmLock(locked.chain, lock)
  backdate(lock, 4)
  settled(lock, '已生效')
  const beans = deal('13', { tradeType: 1, variety: 2, amount: 240, paid: 10_000, isCommunication: 0, signDate: day(-52) })
  covered(beans, 2, 2, 16, { margin: 76, above: 60 })
  const renewing = covered(beans, 2, 3, 28, { margin: 81.5, above: 80, days: 9 })
  const renewal = addLock(renewing, 2, { spot: marketOf(beans) - 120 })
  confirmLock(renewing.chain, renewal)
  backdate(renewal, 2)

  // Its margin isn't all paid, and has to be by tomorrow.
  const { step: owing } = covered(beans, 2, 4, 0, { margin: 150, above: 90, days: 60 }, protect)
  const atNight = timestamp(-5 * 60)
  owing.subscribeTime = atNight
  for (const letter of owing.letters) letter.gmtModified = atNight

  const feed = deal('11', { tradeType: 2, variety: 1, amount: 500, paid: 15_000, startPrice: 2350 })
  inForce(feed, 1, 120, 11)
  const exercised = inForce(feed, 2, 50, 24, { days: 5 })
  const exercise = addLock(exercised, 3, { spot: marketOf(feed) - 60 })
  confirmSettlement(exercised.chain, exercise)
  backdate(exercise, 1)

  deal('12', { tradeType: 1, variety: 1, amount: 300, paid: 0, signDate: day(-75) })
  const old = deal('14', { tradeType: 1, variety: 1, amount: 200, status: 2, signDate: day(-300), paid: 8000 })
  const done = inForce(old, 1, 80, 200, { days: -130 })
  const doneLock = addLock(done, 1, { futures: marketOf(old) - 60 })
  confirmLock(done.chain, doneLock)
  backdate(doneLock, 170)
  settled(doneLock, '已完结')
  const end = addSettlement({ chain: done.chain, step: doneLock }, marketOf(old) - 80)
  confirmSettlement(done.chain, end)
  backdate(end, 150)
  settled(end, '已完结')
  const broken = inForce(old, 1, 40, 190, { days: -140 })
  Object.assign(broken.step, { statusValue: '已违约', breachReason: '未按时补缴保证金', marginActual: 500 })
}
