// How much may be signed for pricing against futures, and by when it has to be delivered.
import type { GrainReturnLimit } from '@/api/settlement'
import { div, fixed } from '@/utils/decimal'
import { SettlementMethod } from '@/utils/enums'
import { formatDate, readMoment } from '@/utils/format'
import { isWholeNumber } from '@/utils/wholeNumber'

/** What belongs to a summer contract has forms of its own. */
export const isSummer = ({ settlementType }: { settlementType?: string }) => Number(settlementType) === SettlementMethod.summerFutures

const STEP = 10

/** The bounds themselves may be signed, whatever the hint beside the field says; without one the backend has the last word. */
export function mayBeSigned(quantity: string, limit?: GrainReturnLimit): boolean {
  if (!limit || !isWholeNumber(quantity)) return false
  const tonnes = Number(quantity)
  return tonnes > 0 && tonnes % STEP === 0 && tonnes >= (limit.limitMin ?? 0) && tonnes <= (limit.limitMax ?? Infinity)
}

/** Nothing is left to be signed. A limit that isn't told stops nobody. */
export const isUsedUp = ({ limitMin, limitMax }: GrainReturnLimit): boolean => Number(limitMax) < Number(limitMin)

const same = (one: unknown, other: unknown) => one !== undefined && one !== null && Number(one) === Number(other)

/** What whoever wants to sign for more can do. */
export function moreTip({ limitMax, baseConversionTonnageUpperLimit, emainingTradableQuantity }: GrainReturnLimit): string {
  if (same(emainingTradableQuantity, limitMax)) {
    return `若您计划签约数量大于${limitMax}吨，则需重新选择其他合约进行签订，您当前所选合约已达可签订量上限。`
  }
  if (same(baseConversionTonnageUpperLimit, limitMax)) {
    return `若您计划签约数量大于${limitMax}吨，则请联系您的业务员提供种植证明、土地流转合同等材料，待材料审核通过后再行签订。`
  }
  return ''
}

/** The wet corn that dries to a quantity; `dryShare` is a setting, and nothing until somebody tells it. */
export const prevSendCount = (quantity: string, dryShare?: string): string =>
  quantity && (dryShare === undefined ? '——' : fixed(div(quantity, Number(dryShare) || 1), 2))

/** Depots take in so many tonnes a day. */
const dailyTonnes = (tonnes: number): number => (tonnes < 1000 ? 100 : tonnes < 5000 ? 200 : 400)

/** `today` is the server's. */
export function deliveryDeadline(today: string | undefined, quantity: string): string | undefined {
  if (!today) return undefined
  const day = readMoment(today)
  day.setDate(day.getDate() + Math.ceil(Number(quantity) / dailyTonnes(Number(quantity))))
  return formatDate(day)
}
