// The grain in store that a chain protects.
import { mul } from '@/utils/decimal'
import type { World } from '../../core'
import { warehouseOf } from '../index'
import { claim, handOver, heldBy, receiptsOf, release, split } from '../store'
import type { Receipt } from '../store'
import { grainOf } from './book'
import type { Chain, Step } from './book'

/** Ties as much of the owner's grain as a chain protects; what isn't there yet comes in under the trade contract. */
export function tieGrain(world: World, { deal, firstNo, quantity }: Chain): void {
  if (deal.tradeType !== 1) return
  const warehouse = warehouseOf(world)
  const fits = ({ grain, place, state, ties }: Receipt) =>
    state === 'stored' && !ties.length && grain === grainOf(deal) && place.platformId === deal.platformId
  let missing = mul(quantity, 1000)
  for (const receipt of receiptsOf(warehouse, deal.owner).filter(fits)) {
    if (missing <= 0) return
    const portion = receipt.kilograms > missing ? split(warehouse, receipt, missing) : receipt
    if (!portion || claim([portion], 'subscription', firstNo)) continue
    missing -= portion.kilograms
  }
}

/** Grain that was settled is the company's; other grain is free again. */
export function finish(world: World, { deal, firstNo }: Chain, { settlementNo }: Step): void {
  const held = heldBy(warehouseOf(world), firstNo)
  release(held, firstNo)
  const sold = settlementNo ? held.filter(({ ties }) => !ties.length) : []
  if (settlementNo && !claim(sold, 'transfer', settlementNo)) handOver(sold, settlementNo, deal.platformId)
}
