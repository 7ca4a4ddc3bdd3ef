import { ContractKind } from '@/utils/enums'
import type { MakeFace } from './cardFace'
import { summerFixedPrice } from './summerFixedPrice'
import { autumnOrder } from './autumnOrder'
import { futuresPricing } from './futuresPricing'
import { listedSecondPricing } from './listedSecondPricing'
import { futuresSecondPricing } from './futuresSecondPricing'
import { summerFutures } from './summerFutures'

/** The card of each kind of contract. */
export const contractFaces: Record<number, MakeFace | undefined> = {
  [ContractKind.summerFixedPrice]: summerFixedPrice,
  [ContractKind.autumnOrder]: autumnOrder,
  [ContractKind.futuresPricing]: futuresPricing,
  [ContractKind.listedSecondPricing]: listedSecondPricing,
  [ContractKind.futuresSecondPricing]: futuresSecondPricing,
  [ContractKind.summerFutures]: summerFutures,
}
