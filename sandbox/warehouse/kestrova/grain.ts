// The grain in store that a chain protects: it is there from the first day, and changes hands when it is exercised or settled.
import { mul, sub } from '@/utils/decimal'
import type { World } from '../../core'
import { warehouseOf } from '../index'
import { claim, freeFor, handOver, heldBy, objection, split, toTonnes, weigh } from '../store'
import { chainsOf, ENDED, grainOf, isOpen, tonnesSettled, tonnesUnder } from './book'
import type { Book, Chain, Deal, Step } from './book'

/** Protections are bought in whole tens of tonnes. */
const PORTION = 10

const isSold = ({ tradeType }: Deal) => tradeType === 1

const freeUnder = (world: World, deal: Deal) =>
  freeFor('subscription', warehouseOf(world), deal.owner).filter(
    ({ grain, place }) => grain === grainOf(deal) && place.platformId === deal.platformId,
  )

/** How much can still be protected under a contract. Grain that is sold has to be in store, and free. */
export function tonnesLeft(world: World, book: Book, deal: Deal): number {
  // Nothing more is protected under a contract that has ended.
  if (deal.status === ENDED) return 0
  const own = chainsOf(book, deal)
  const agreed = sub(deal.amount, tonnesUnder(own), tonnesSettled(own))
  if (!isSold(deal)) return agreed
  const here = toTonnes(weigh(freeUnder(world, deal)))
  return Math.min(agreed, Math.floor(here / PORTION) * PORTION)
}

/** Ties just as much of the owner's grain as a chain protects; `tonnesLeft` says whether there is so much. */
export function tieGrain(world: World, { deal, firstNo, quantity }: Chain): void {
  if (!isSold(deal)) return
  let missing = mul(quantity, 1000)
  for (const receipt of freeUnder(world, deal)) {
    if (missing <= 0) return
    const portion = receipt.kilograms > missing ? split(warehouseOf(world), receipt, missing)! : receipt
    claim([portion], 'subscription', firstNo)
    missing -= portion.kilograms
  }
}

const protectedBy = (world: World, { firstNo }: Chain) => heldBy(warehouseOf(world), firstNo)

/** Why the grain of a chain can't be sold now, or nothing. */
export const saleObjection = (world: World, chain: Chain) =>
  protectedBy(world, chain)
    .map((receipt) => objection(receipt, 'transfer', chain.firstNo))
    .find(Boolean)

/** From an exercise or a settlement on the grain serves nothing else; where that fails, it is protected as before. */
export function hold(world: World, chain: Chain, kind: 'transfer' | 'subscription'): string | undefined {
  return isSold(chain.deal) ? claim(protectedBy(world, chain), kind, chain.firstNo) : undefined
}

/** With its last letter signed the grain is the company's. */
export const finish = (world: World, chain: Chain, { typeValue }: Step) =>
  handOver(protectedBy(world, chain), chain.firstNo, chain.deal.platformId, typeValue === '行权' ? 'exercised' : 'settled')

/** Chains whose grain isn't just what they protect, in words; tests ask for it. */
export const uncovered = (world: World, { chains }: Book): string[] =>
  chains
    .filter((chain) => isSold(chain.deal) && isOpen(chain))
    .map((chain) => ({ ...chain, held: toTonnes(weigh(protectedBy(world, chain))) }))
    .filter(({ quantity, held }) => quantity !== held)
    .map(({ firstNo, quantity, held }) => `${firstNo} protects ${quantity} t and holds ${held} t`)
