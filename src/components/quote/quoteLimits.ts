import type { QuoteConfig } from '@/api/optionQuote'
import type { Operand } from '@/utils/decimal'

const REQUESTS = 5

interface QuoteWish {
  config: Partial<QuoteConfig>
  /** Tonnes. */
  quantity: Operand
  /** The fewest tonnes, where there is such a limit. */
  least?: number
  /** As typed; absent where the seller doesn't set one. */
  basePrice?: string
  /** Requests that the backend has taken since the page was opened. */
  requestCount: number
}

/** Why a base price can't be quoted on a futures contract; nothing when it can, and while it is no number. */
export function basePriceError({ strikePriceDown, strikePriceUp }: Partial<QuoteConfig>, basePrice?: string, service = '期货') {
  // A limit that a contract lacks may come as null.
  const isOutside = Number(basePrice) > Number(strikePriceUp ?? Infinity) || Number(basePrice) < Number(strikePriceDown ?? 0)
  const limits = [strikePriceDown && `低于 ${strikePriceDown} 元`, strikePriceUp && `高于 ${strikePriceUp} 元`]
  return isOutside ? `${service}基准价不可以${limits.filter(Boolean).join('，')}` : undefined
}

/** Why a quote can't be asked for, in words for the seller; nothing when it can. `service` is what they call it. */
export function verifiyLimit(wish: QuoteWish, service = '期货', tooOften = '操作频繁，请5分钟后尝试！'): string | undefined {
  const { config, quantity, least = 0, basePrice, requestCount } = wish
  const { volumeLimit } = config
  if (basePrice !== undefined && !/^\d+$/.test(basePrice.trim())) return `${service}基准价必须为整数，请重新输入`
  if (Number(quantity) < least) return `${service}数量不能低于 ${least} 吨`
  if (Number(quantity) > Number(volumeLimit ?? Infinity)) return `${service}数量不可以高于 ${volumeLimit} 吨`
  return basePriceError(config, basePrice, service) ?? (requestCount < REQUESTS ? undefined : tooOften)
}
