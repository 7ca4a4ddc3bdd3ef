import type { QuoteConfig } from '@/api/optionQuote'
import type { Operand } from '@/utils/decimal'

const MAX_REQUESTS = 5

interface QuoteInput {
  config: Partial<QuoteConfig>
  /** Tonnes. */
  quantity: Operand
  /** Minimum quantity, if there is one. */
  minimumTonnes?: number
  /** The text that the seller typed; undefined if they don't set a price. */
  basePrice?: string
  /** Quote requests that the backend has accepted since the page was opened. */
  requestCount: number
}

/** Why a base price is outside the limits of a futures contract; undefined if it isn't, or if it is no number. */
export function getBasePriceError({ strikePriceDown, strikePriceUp }: Partial<QuoteConfig>, basePrice?: string, service = '期货') {
  // The backend may send null for a limit that a futures contract doesn't have.
  const isOutside = Number(basePrice) > Number(strikePriceUp ?? Infinity) || Number(basePrice) < Number(strikePriceDown ?? 0)
  const limits = [strikePriceDown && `低于 ${strikePriceDown} 元`, strikePriceUp && `高于 ${strikePriceUp} 元`]
  return isOutside ? `${service}基准价不可以${limits.filter(Boolean).join('，')}` : undefined
}

/** Why a quote can't be requested, as a text for the seller; undefined if it can. `service` is its name in this text. */
export function verifiyLimit(input: QuoteInput, service = '期货', tooManyRequestsText = '操作频繁，请5分钟后尝试！'): string | undefined {
  const { config, quantity, minimumTonnes = 0, basePrice, requestCount } = input
  const { volumeLimit } = config
  if (basePrice !== undefined && !/^\d+$/.test(basePrice.trim())) return `${service}基准价必须为整数，请重新输入`
  if (Number(quantity) < minimumTonnes) return `${service}数量不能低于 ${minimumTonnes} 吨`
  if (Number(quantity) > Number(volumeLimit ?? Infinity)) return `${service}数量不可以高于 ${volumeLimit} 吨`
  return getBasePriceError(config, basePrice, service) ?? (requestCount < MAX_REQUESTS ? undefined : tooManyRequestsText)
}
