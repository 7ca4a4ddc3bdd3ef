// Chinese names for the backend's codes.
type BackendCode = number | string | null | undefined

export const getModeName = (mode: BackendCode) => ({ 1: '期货', 2: '现货' })[Number(mode)] ?? ''
export const varietyName = (variety: BackendCode) => ({ 1: '玉米', 2: '黄大豆' })[Number(variety)] ?? ''
/** Returns what the customer does under a trade contract: sell or buy grain. */
export const getDirectionName = (direction: BackendCode) => ({ 1: '卖粮', 2: '买粮' })[Number(direction)] ?? ''

/** Names for `SubscriptionKind`: a new price protection, a renewal, or a repeated protection after a price lock. */
export const kestrovaBusinessType = { 1: '申购', 2: '续期', 3: '重新申购' } as const

/** Names for the status of a trade contract. */
export const tradeContractType: Record<number, string> = { 0: '录入', 1: '生效', 2: '失效' }
