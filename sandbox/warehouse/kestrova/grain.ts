// The stored grain that a price protection covers. Exercising or settling the protection sells the grain to the storage company.
import { mul, sub } from '@/utils/decimal'
import type { User } from '../../core'
import { getWarehouse } from '../index'
import {
  reserveReceipts,
  listReservableReceipts,
  transferOwnership,
  listReservedReceipts,
  getReservationRefusal,
  splitReceipt,
  toTonnes,
  sumKilograms,
} from '../store'
import { getProtections, CONTRACT_ENDED, getGrain, isProtectionOpen, calculateSettledTonnes, calculateProtectedTonnes } from './records'
import type { KestrovaRecords, Protection, StoredTradeContract, Operation } from './records'

/** A price protection covers a multiple of this many tonnes. */
const TONNES_STEP = 10

const isCustomerSelling = ({ tradeType }: StoredTradeContract) => tradeType === 1

const listReceiptsAvailableFor = (user: User, tradeContract: StoredTradeContract) =>
  listReservableReceipts('subscription', getWarehouse(user), tradeContract.ownerId).filter(
    ({ grain, site }) => grain === getGrain(tradeContract) && site.platformId === tradeContract.platformId,
  )

/**
 * Tonnes for which the customer can still buy a price protection under a trade contract. If the customer is the seller, the grain must be
 * in store and not reserved.
 */
export function calculateAvailableTonnes(user: User, records: KestrovaRecords, tradeContract: StoredTradeContract): number {
  if (tradeContract.status === CONTRACT_ENDED) return 0
  const protections = getProtections(records, tradeContract)
  const remainingTonnes = sub(tradeContract.amount, calculateProtectedTonnes(protections), calculateSettledTonnes(protections))
  if (!isCustomerSelling(tradeContract)) return remainingTonnes
  const tonnesInStore = toTonnes(sumKilograms(listReceiptsAvailableFor(user, tradeContract)))
  return Math.min(remainingTonnes, Math.floor(tonnesInStore / TONNES_STEP) * TONNES_STEP)
}

/** Reserves exactly the protected quantity of grain. Check `calculateAvailableTonnes` first. */
export function reserveGrain(user: User, { tradeContract, firstNo, quantity }: Protection): void {
  if (!isCustomerSelling(tradeContract)) return
  let missingKilograms = mul(quantity, 1000)
  for (const receipt of listReceiptsAvailableFor(user, tradeContract)) {
    if (missingKilograms <= 0) return
    const portion = receipt.kilograms > missingKilograms ? splitReceipt(getWarehouse(user), receipt, missingKilograms)! : receipt
    reserveReceipts([portion], 'subscription', firstNo)
    missingKilograms -= portion.kilograms
  }
}

const listProtectedReceipts = (user: User, { firstNo }: Protection) => listReservedReceipts(getWarehouse(user), firstNo)

/** Returns why the protected grain can't be sold now, or undefined if it can. */
export const getSaleRefusal = (user: User, protection: Protection) =>
  listProtectedReceipts(user, protection)
    .map((receipt) => getReservationRefusal(receipt, 'transfer', protection.firstNo))
    .find(Boolean)

/** Reserves the protected grain for its sale ("transfer"), or for the price protection again ("subscription") if the sale fails. */
export function changeReservation(user: User, protection: Protection, kind: 'transfer' | 'subscription'): string | undefined {
  return isCustomerSelling(protection.tradeContract)
    ? reserveReceipts(listProtectedReceipts(user, protection), kind, protection.firstNo)
    : undefined
}

/** Transfers the protected grain to the storage company. Call this after the last confirmation letter was signed. */
export const transferGrain = (user: User, protection: Protection, { typeValue }: Operation) =>
  transferOwnership(
    listProtectedReceipts(user, protection),
    protection.firstNo,
    protection.tradeContract.platformId,
    typeValue === '行权' ? 'exercised' : 'settled',
  )

/** For tests: returns a message for each price protection whose reserved grain doesn't weigh exactly what it covers. */
export const findCoverageErrors = (user: User, { protections }: KestrovaRecords): string[] =>
  protections
    .filter((protection) => isCustomerSelling(protection.tradeContract) && isProtectionOpen(protection))
    .map((protection) => ({ ...protection, reservedTonnes: toTonnes(sumKilograms(listProtectedReceipts(user, protection))) }))
    .filter(({ quantity, reservedTonnes }) => quantity !== reservedTonnes)
    .map(({ firstNo, quantity, reservedTonnes }) => `${firstNo} protects ${quantity} t, and ${reservedTonnes} t are reserved`)
