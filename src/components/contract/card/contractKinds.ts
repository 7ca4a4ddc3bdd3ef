/*
 * Gives the Chinese name of each kind of contract listed here, and `undefined` for any other
 * number.
 */
import { ContractKind } from '@/utils/enums'

export const contractKindNames: Record<number, string | undefined> = {
  [ContractKind.summerFixedPrice]: '夏季一口价',
  [ContractKind.summerFutures]: '夏季期货点价',
  [ContractKind.futuresSecondPricing]: '基础价期货再点价',
  [ContractKind.listedSecondPricing]: '基础价挂牌再点价',
  [ContractKind.futuresPricing]: '期货点价',
  [ContractKind.autumnOrder]: '秋季订单',
}
