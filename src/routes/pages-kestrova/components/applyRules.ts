import type { TradeContract } from '@/api/kestrova'

/** Why nothing more can be subscribed on a trade contract; nothing when it can. `least` in tonnes, as the backend has it. */
export function applyRefusal({ status, kestrovaCommonDTO }: TradeContract, least?: string): string | undefined {
  if (Number(status) === 2) return '贸易合同已失效，无法申请Kestrova'
  const { contractCount, remanderAmount } = kestrovaCommonDTO ?? {}
  if (!Number(contractCount)) return '合同内申请次数已达上限'
  if (Number(remanderAmount) < Number(least)) return `合同内可申购数量不足 ${least}吨，无法继续操作`
  return undefined
}

/** A quantity is asked for in tens of tonnes; while it is empty nothing is wrong with it. */
export const isWholeTen = (quantity: string) => !quantity || (Number(quantity) >= 10 && Number(quantity) % 10 === 0)

export function priceError(price: string): string | undefined {
  if (!price || Number(price) > 0) return undefined
  return Number.isNaN(Number(price)) ? '申购价格需为数值' : '请输入大于0的价格'
}
