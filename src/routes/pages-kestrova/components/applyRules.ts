import type { TradeContract } from '@/api/kestrova'

/** Returns why the user can't protect grain under this trade contract, or undefined if they can. `minTonnes` is a backend setting. */
export function getSubscribeRefusal({ status, kestrovaCommonDTO }: TradeContract, minTonnes?: string): string | undefined {
  if (Number(status) === 2) return '贸易合同已失效，无法申请Kestrova'
  const { contractCount, remanderAmount } = kestrovaCommonDTO ?? {}
  if (!Number(contractCount)) return '合同内申请次数已达上限'
  if (Number(remanderAmount) < Number(minTonnes)) return `合同内可申购数量不足 ${minTonnes}吨，无法继续操作`
  return undefined
}

/** Quotes exist only for multiples of ten tonnes. An empty quantity counts as valid. */
export const isQuantityAllowed = (quantity: string) => !quantity || (Number(quantity) >= 10 && Number(quantity) % 10 === 0)

export function getPriceError(price: string): string | undefined {
  if (!price || Number(price) > 0) return undefined
  return Number.isNaN(Number(price)) ? '申购价格需为数值' : '请输入大于0的价格'
}
