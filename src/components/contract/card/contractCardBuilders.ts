/*
 * Maps a contract's kind to the function that builds its card. Callers look up the contract's
 * `type` and pass the contract and the page's actions to the result. All builders share one
 * signature, so callers needn't distinguish the kinds.
 */
import { ContractKind } from '@/utils/enums'
import type { ContractCardBuilder } from './contractCard'
import { createSummerFixedPriceCard } from './summerFixedPrice'
import { createAutumnOrderCard } from './autumnOrder'
import { createFuturesPricingCard } from './futuresPricing'
import { createListedSecondPricingCard } from './listedSecondPricing'
import { createFuturesSecondPricingCard } from './futuresSecondPricing'
import { createSummerFuturesCard } from './summerFutures'

/**
 * A number without an entry gives `undefined`, and the type makes callers deal with that.
 */
export const contractCardBuilders: Record<number, ContractCardBuilder | undefined> = {
  [ContractKind.summerFixedPrice]: createSummerFixedPriceCard,
  [ContractKind.autumnOrder]: createAutumnOrderCard,
  [ContractKind.futuresPricing]: createFuturesPricingCard,
  [ContractKind.listedSecondPricing]: createListedSecondPricingCard,
  [ContractKind.futuresSecondPricing]: createFuturesSecondPricingCard,
  [ContractKind.summerFutures]: createSummerFuturesCard,
}
