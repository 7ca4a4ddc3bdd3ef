// The stored grain that a chain protects. Exercising or settling the protection sells it to the storage company.
import { mul, sub } from '@/utils/decimal'
import type { User } from '../../core'
import { getWarehouse } from '../index'
import {
  holdReceipts,
  availableReceipts,
  transferOwnership,
  receiptsHeldBy,
  unavailableReason,
  splitReceipt,
  toTonnes,
  sumKilograms,
} from '../store'
import { getChains, CONTRACT_ENDED, getGrain, isChainOpen, settledTonnes, protectedTonnes } from './records'
import type { KestrovaRecords, Chain, Deal, Step } from './records'

/** Tonnes. Subscriptions are multiples of this. */
const TONNES_STEP = 10

const isCustomerSelling = ({ tradeType }: Deal) => tradeType === 1

const receiptsAvailableFor = (user: User, deal: Deal) =>
  availableReceipts('subscription', getWarehouse(user), deal.owner).filter(
    ({ grain, site }) => grain === getGrain(deal) && site.platformId === deal.platformId,
  )

/** Tonnes that can still be protected under a contract. If the customer sells grain, it has to be in store and not on hold. */
export function availableTonnes(user: User, records: KestrovaRecords, deal: Deal): number {
  if (deal.status === CONTRACT_ENDED) return 0
  const chains = getChains(records, deal)
  const remainingTonnes = sub(deal.amount, protectedTonnes(chains), settledTonnes(chains))
  if (!isCustomerSelling(deal)) return remainingTonnes
  const tonnesInStore = toTonnes(sumKilograms(receiptsAvailableFor(user, deal)))
  return Math.min(remainingTonnes, Math.floor(tonnesInStore / TONNES_STEP) * TONNES_STEP)
}

/** Holds exactly the chain's quantity of grain. Check `availableTonnes` first. */
export function holdGrain(user: User, { deal, firstNo, quantity }: Chain): void {
  if (!isCustomerSelling(deal)) return
  let missingKilograms = mul(quantity, 1000)
  for (const receipt of receiptsAvailableFor(user, deal)) {
    if (missingKilograms <= 0) return
    const portion = receipt.kilograms > missingKilograms ? splitReceipt(getWarehouse(user), receipt, missingKilograms)! : receipt
    holdReceipts([portion], 'subscription', firstNo)
    missingKilograms -= portion.kilograms
  }
}

const protectedReceipts = (user: User, { firstNo }: Chain) => receiptsHeldBy(getWarehouse(user), firstNo)

/** Says why the chain's grain can't be sold now. Undefined if it can. */
export const saleRefusal = (user: User, chain: Chain) =>
  protectedReceipts(user, chain)
    .map((receipt) => unavailableReason(receipt, 'transfer', chain.firstNo))
    .find(Boolean)

/** Changes the kind of hold: "transfer" from an exercise or settlement on, "subscription" again if that fails. */
export function changeHold(user: User, chain: Chain, kind: 'transfer' | 'subscription'): string | undefined {
  return isCustomerSelling(chain.deal) ? holdReceipts(protectedReceipts(user, chain), kind, chain.firstNo) : undefined
}

/** Gives the grain to the storage company. Call this after the last letter was signed. */
export const transferGrain = (user: User, chain: Chain, { typeValue }: Step) =>
  transferOwnership(protectedReceipts(user, chain), chain.firstNo, chain.deal.platformId, typeValue === '行权' ? 'exercised' : 'settled')

/** For tests: returns a message for each chain that holds more or less grain than it protects. */
export const findCoverageErrors = (user: User, { chains }: KestrovaRecords): string[] =>
  chains
    .filter((chain) => isCustomerSelling(chain.deal) && isChainOpen(chain))
    .map((chain) => ({ ...chain, held: toTonnes(sumKilograms(protectedReceipts(user, chain))) }))
    .filter(({ quantity, held }) => quantity !== held)
    .map(({ firstNo, quantity, held }) => `${firstNo} protects ${quantity} t and holds ${held} t`)
