// How the backend's codes are called.
type Code = number | string | null | undefined

export const modeName = (mode: Code) => ({ 1: '期货', 2: '现货' })[Number(mode)] ?? ''
export const varietyName = (variety: Code) => ({ 1: '玉米', 2: '黄大豆' })[Number(variety)] ?? ''
/** What the customer does with the grain of a trade contract. */
export const directionName = (direction: Code) => ({ 1: '卖粮', 2: '买粮' })[Number(direction)] ?? ''

/** What a price is asked for. */
export const kestrovaBusinessType = { 1: '申购', 2: '续期', 3: '重新申购' } as const

/** How a trade contract stands. */
export const tradeContractType: Record<number, string> = { 0: '录入', 1: '生效', 2: '失效' }
