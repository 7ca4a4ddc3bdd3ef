// The stored grain that a price protection covers. Exercising or settling the protection sells the grain to the storage company.
import { mul, sub } from '@/utils/decimal'
import type { User } from '../../core'
import { getWarehouse } from '../index'
import {
  holdReceipts,
  listHoldableReceipts,
  transferOwnership,
  receiptsHeldBy,
  getHoldRefusal,
  splitReceipt,
  toTonnes,
  sumKilograms,
} from '../store'
import { getProtections, CONTRACT_ENDED, getGrain, isProtectionOpen, calculateSettledTonnes, calculateProtectedTonnes } from './records'
import type { KestrovaRecords, Protection, Deal, Step } from './records'

/** A price protection covers a multiple of this many tonnes. */
const TONNES_STEP = 10

const isCustomerSelling = ({ tradeType }: Deal) => tradeType === 1

const listReceiptsAvailableFor = (user: User, deal: Deal) =>
  listHoldableReceipts('subscription', getWarehouse(user), deal.owner).filter(
    ({ grain, site }) => grain === getGrain(deal) && site.platformId === deal.platformId,
  )

/**
 * Tonnes for which the customer can still buy a price protection under a trade contract. If the customer is the seller, the grain must be
 * in store and not on hold.
 */
export function availableTonnes(user: User, records: KestrovaRecords, deal: Deal): number {
  if (deal.status === CONTRACT_ENDED) return 0
  const protections = getProtections(records, deal)
  const remainingTonnes = sub(deal.amount, calculateProtectedTonnes(protections), calculateSettledTonnes(protections))
  if (!isCustomerSelling(deal)) return remainingTonnes
  const tonnesInStore = toTonnes(sumKilograms(listReceiptsAvailableFor(user, deal)))
  return Math.min(remainingTonnes, Math.floor(tonnesInStore / TONNES_STEP) * TONNES_STEP)
}

/** Puts exactly the protected quantity of grain on hold. Check `availableTonnes` first. */
export function holdGrain(user: User, { deal, firstNo, quantity }: Protection): void {
  if (!isCustomerSelling(deal)) return
  let missingKilograms = mul(quantity, 1000)
  for (const receipt of listReceiptsAvailableFor(user, deal)) {
    if (missingKilograms <= 0) return
    const portion = receipt.kilograms > missingKilograms ? splitReceipt(getWarehouse(user), receipt, missingKilograms)! : receipt
    holdReceipts([portion], 'subscription', firstNo)
    missingKilograms -= portion.kilograms
  }
}

const listProtectedReceipts = (user: User, { firstNo }: Protection) => receiptsHeldBy(getWarehouse(user), firstNo)

/** Returns why the protected grain can't be sold now, or undefined if it can. */
export const getSaleRefusal = (user: User, protection: Protection) =>
  listProtectedReceipts(user, protection)
    .map((receipt) => getHoldRefusal(receipt, 'transfer', protection.firstNo))
    .find(Boolean)

/**
 * Changes the hold on the protected grain: to "transfer" when the customer exercises or settles the protection, back to "subscription" if
 * that fails.
 */
export function changeHold(user: User, protection: Protection, kind: 'transfer' | 'subscription'): string | undefined {
  return isCustomerSelling(protection.deal) ? holdReceipts(listProtectedReceipts(user, protection), kind, protection.firstNo) : undefined
}

/** Transfers the protected grain to the storage company. Call this after the last confirmation letter was signed. */
export const transferGrain = (user: User, protection: Protection, { typeValue }: Step) =>
  transferOwnership(
    listProtectedReceipts(user, protection),
    protection.firstNo,
    protection.deal.platformId,
    typeValue === '行权' ? 'exercised' : 'settled',
  )

/** For tests: returns a message for each price protection that holds more or less grain than it covers. */
export const findCoverageErrors = (user: User, { protections }: KestrovaRecords): string[] =>
  protections
    .filter((protection) => isCustomerSelling(protection.deal) && isProtectionOpen(protection))
    .map((protection) => ({ ...protection, held: toTonnes(sumKilograms(listProtectedReceipts(user, protection))) }))
    .filter(({ quantity, held }) => quantity !== held)
    .map(({ firstNo, quantity, held }) => `${firstNo} protects ${quantity} t and holds ${held} t`)
