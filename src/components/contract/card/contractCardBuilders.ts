import { ContractKind } from '@/utils/enums'
import type { ContractCardBuilder } from './contractCard'
import { summerFixedPrice } from './summerFixedPrice'
import { autumnOrder } from './autumnOrder'
import { futuresPricing } from './futuresPricing'
import { listedSecondPricing } from './listedSecondPricing'
import { futuresSecondPricing } from './futuresSecondPricing'
import { summerFutures } from './summerFutures'

/** Creates the card of a contract, by its kind. */
export const contractCardBuilders: Record<number, ContractCardBuilder | undefined> = {
  [ContractKind.summerFixedPrice]: summerFixedPrice,
  [ContractKind.autumnOrder]: autumnOrder,
  [ContractKind.futuresPricing]: futuresPricing,
  [ContractKind.listedSecondPricing]: listedSecondPricing,
  [ContractKind.futuresSecondPricing]: futuresSecondPricing,
  [ContractKind.summerFutures]: summerFutures,
}
