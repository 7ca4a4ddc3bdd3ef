import type { QuoteConfig } from '@/api/optionQuote'
import type { Numeric } from '@/utils/decimal'

const MAX_REQUESTS = 5

interface QuoteInput {
  config: Partial<QuoteConfig>
  /** Tonnes. */
  quantity: Numeric
  minimumTonnes?: number
  /** The text that the seller typed; undefined if they don't set a price. */
  basePrice?: string
  /** Quote requests that the backend has accepted since the page was opened. */
  requestCount: number
}

/** Returns an error text if a base price is outside the limits of a futures contract. */
export function getBasePriceError({ strikePriceDown, strikePriceUp }: Partial<QuoteConfig>, basePrice?: string, product = '期货') {
  // The backend may send null for a limit that a futures contract doesn't have.
  const isOutside = Number(basePrice) > Number(strikePriceUp ?? Infinity) || Number(basePrice) < Number(strikePriceDown ?? 0)
  const limits = [strikePriceDown && `低于 ${strikePriceDown} 元`, strikePriceUp && `高于 ${strikePriceUp} 元`]
  return isOutside ? `${product}基准价不可以${limits.filter(Boolean).join('，')}` : undefined
}

/** Returns an error text if no quote can be requested with this input. `product` is the name of the product in this text. */
export function verifiyLimit(input: QuoteInput, product = '期货', tooManyRequestsText = '操作频繁，请5分钟后尝试！'): string | undefined {
  const { config, quantity, minimumTonnes = 0, basePrice, requestCount } = input
  const { volumeLimit } = config
  if (basePrice !== undefined && !/^\d+$/.test(basePrice.trim())) return `${product}基准价必须为整数，请重新输入`
  if (Number(quantity) < minimumTonnes) return `${product}数量不能低于 ${minimumTonnes} 吨`
  if (Number(quantity) > Number(volumeLimit ?? Infinity)) return `${product}数量不可以高于 ${volumeLimit} 吨`
  return getBasePriceError(config, basePrice, product) ?? (requestCount < MAX_REQUESTS ? undefined : tooManyRequestsText)
}
