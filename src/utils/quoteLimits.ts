import type { QuoteConfig } from '@/api/optionQuote'
import type { Operand } from './decimal'

const REQUESTS = 5

interface QuoteWish {
  config: Partial<QuoteConfig>
  /** Tonnes. */
  quantity: Operand
  /** As typed; absent where the seller doesn't set one. */
  basePrice?: string
  /** Requests that the backend has taken since the page was opened. */
  requestCount: number
}

/** Why a quote can't be asked for, in words for the seller; nothing when it can. `service` is what they call it. */
export function verifiyLimit({ config, quantity, basePrice, requestCount }: QuoteWish, service = '期货'): string | undefined {
  const { volumeLimit, strikePriceDown, strikePriceUp } = config
  if (basePrice !== undefined && !/^\d+$/.test(basePrice.trim())) return `${service}基准价必须为整数，请重新输入`
  if (Number(quantity) > Number(volumeLimit ?? Infinity)) return `${service}数量不可以高于 ${volumeLimit} 吨`
  if (Number(basePrice) > Number(strikePriceUp) || Number(basePrice) < Number(strikePriceDown)) {
    return `${service}基准价不可以低于 ${strikePriceDown} 元，高于 ${strikePriceUp} 元`
  }
  return requestCount < REQUESTS ? undefined : '操作频繁，请5分钟后尝试！'
}
