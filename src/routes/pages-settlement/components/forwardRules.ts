// Quantity limits and delivery deadline of a contract whose price follows futures.
import type { GrainReturnLimit } from '@/api/settlement'
import { div, roundToText } from '@/utils/decimal'
import { SettlementMethod } from '@/utils/enums'
import { formatDate, readMoment } from '@/utils/format'
import { isWholeNumber } from '@/utils/wholeNumber'

/** Whether the record belongs to a summer contract. Summer contracts have their own forms. */
export const isSummer = ({ settlementType }: { settlementType?: string }) => Number(settlementType) === SettlementMethod.summerFutures

const STEP_TONNES = 10

/** The minimum and the maximum themselves are allowed, although the hint on the page excludes them. Missing limits aren't checked. */
export function isAllowedQuantity(quantity: string, limit?: GrainReturnLimit): boolean {
  if (!limit || !isWholeNumber(quantity)) return false
  const tonnes = Number(quantity)
  return tonnes > 0 && tonnes % STEP_TONNES === 0 && tonnes >= (limit.limitMin ?? 0) && tonnes <= (limit.limitMax ?? Infinity)
}

/** Whether nothing more can be signed, because the maximum is below the minimum. False if a limit is missing. */
export const isContractFull = ({ limitMin, limitMax }: GrainReturnLimit): boolean => Number(limitMax) < Number(limitMin)

const isEqualNumber = (value: unknown, other: unknown) => value !== undefined && value !== null && Number(value) === Number(other)

/** Tells the seller how to sign for more tonnes than the limit. */
export function getHigherLimitTip({ limitMax, baseConversionTonnageUpperLimit, emainingTradableQuantity }: GrainReturnLimit): string {
  if (isEqualNumber(emainingTradableQuantity, limitMax)) {
    return `若您计划签约数量大于${limitMax}吨，则需重新选择其他合约进行签订，您当前所选合约已达可签订量上限。`
  }
  if (isEqualNumber(baseConversionTonnageUpperLimit, limitMax)) {
    return `若您计划签约数量大于${limitMax}吨，则请联系您的业务员提供种植证明、土地流转合同等材料，待材料审核通过后再行签订。`
  }
  return ''
}

/** Returns the tonnes of wet corn that dry to `quantity`, or "——" until the setting `dryShare` is loaded. */
export const prevSendCount = (quantity: string, dryShare?: string): string =>
  quantity && (dryShare === undefined ? '——' : roundToText(div(quantity, Number(dryShare) || 1), 2))

/** Tonnes that depots accept per day, which depends on the signed quantity. */
const getAcceptedTonnesPerDay = (tonnes: number): number => (tonnes < 1000 ? 100 : tonnes < 5000 ? 200 : 400)

/** `today` is the server's date. */
export function getDeliveryDeadline(today: string | undefined, quantity: string): string | undefined {
  if (!today) return undefined
  const day = readMoment(today)
  day.setDate(day.getDate() + Math.ceil(Number(quantity) / getAcceptedTonnesPerDay(Number(quantity))))
  return formatDate(day)
}
