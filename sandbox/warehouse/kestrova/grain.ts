// The grain in store that a chain protects: it is there from the first day, and changes hands when it is exercised or settled.
import { mul, sub } from '@/utils/decimal'
import type { World } from '../../core'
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

/** Protections are bought in whole tens of tonnes. */
const PORTION = 10

const isSold = ({ tradeType }: Deal) => tradeType === 1

const freeUnder = (world: World, deal: Deal) =>
  availableReceipts('subscription', getWarehouse(world), deal.owner).filter(
    ({ grain, site }) => grain === getGrain(deal) && site.platformId === deal.platformId,
  )

/** How much can still be protected under a contract. Grain that is sold has to be in store, and free. */
export function availableTonnes(world: World, book: KestrovaRecords, deal: Deal): number {
  // Nothing more is protected under a contract that has ended.
  if (deal.status === CONTRACT_ENDED) return 0
  const own = getChains(book, deal)
  const agreed = sub(deal.amount, protectedTonnes(own), settledTonnes(own))
  if (!isSold(deal)) return agreed
  const here = toTonnes(sumKilograms(freeUnder(world, deal)))
  return Math.min(agreed, Math.floor(here / PORTION) * PORTION)
}

/** Ties just as much of the owner's grain as a chain protects; `tonnesLeft` says whether there is so much. */
export function holdGrain(world: World, { deal, firstNo, quantity }: Chain): void {
  if (!isSold(deal)) return
  let missing = mul(quantity, 1000)
  for (const receipt of freeUnder(world, deal)) {
    if (missing <= 0) return
    const portion = receipt.kilograms > missing ? splitReceipt(getWarehouse(world), receipt, missing)! : receipt
    holdReceipts([portion], 'subscription', firstNo)
    missing -= portion.kilograms
  }
}

const protectedBy = (world: World, { firstNo }: Chain) => receiptsHeldBy(getWarehouse(world), firstNo)

/** Why the grain of a chain can't be sold now, or nothing. */
export const saleRefusal = (world: World, chain: Chain) =>
  protectedBy(world, chain)
    .map((receipt) => unavailableReason(receipt, 'transfer', chain.firstNo))
    .find(Boolean)

/** From an exercise or a settlement on the grain serves nothing else; where that fails, it is protected as before. */
export function changeHold(world: World, chain: Chain, kind: 'transfer' | 'subscription'): string | undefined {
  return isSold(chain.deal) ? holdReceipts(protectedBy(world, chain), kind, chain.firstNo) : undefined
}

/** With its last letter signed the grain is the company's. */
export const transferGrain = (world: World, chain: Chain, { typeValue }: Step) =>
  transferOwnership(protectedBy(world, chain), chain.firstNo, chain.deal.platformId, typeValue === '行权' ? 'exercised' : 'settled')

/** Chains whose grain isn't just what they protect, in words; tests ask for it. */
export const findCoverageErrors = (world: World, { chains }: KestrovaRecords): string[] =>
  chains
    .filter((chain) => isSold(chain.deal) && isChainOpen(chain))
    .map((chain) => ({ ...chain, held: toTonnes(sumKilograms(protectedBy(world, chain))) }))
    .filter(({ quantity, held }) => quantity !== held)
    .map(({ firstNo, quantity, held }) => `${firstNo} protects ${quantity} t and holds ${held} t`)
