// What grain can be booked under: contracts, and special rights to the green channel.
import { getDopraLimitMount } from '@/api/grainControl'
import type { GreenLimit, SeasonEntry, ReturnContract, ReturnContractKind } from '@/api/grainControl'
import { sub } from '@/utils/decimal'
import { formatQuantity, toDecimal } from '@/utils/quantity'
import { parseJson } from '@/utils/parseJson'
import { firstFilled } from '@/utils/toTrimmedText'
import {
  contractLeft,
  getContractDisplayName,
  getContractDisplayNo,
  grainLeft,
  greenTonnesLeft,
  isGreenContract,
  usageOf,
} from './returnContracts'
import type { Usage } from './returnContracts'
import type { AppointmentMode } from './sellerContext'

export interface ContractCard extends ReturnContract, Usage {
  renderKey: string
  typeKey: ReturnContractKind
  isGreen: boolean
  displayName: string
  displayNo: string
  /** What may still be brought under it: tonnes, or no end of them. */
  quota: string
}

export const UNLIMITED = '♾️'
/**
 * Green autumn orders have no upper bound: their quota reads as UNLIMITED and they are never used
 * up, even when the remaining figure is 0.
 */
const isUnlimited = ({ isGreen, typeKey }: Pick<ContractCard, 'isGreen' | 'typeKey'>) => isGreen && typeKey === 'autumnOrders'

export function formatContractCard(contract: ReturnContract, typeKey: ReturnContractKind): ContractCard {
  const { deliveredQuantity, contractedQuantity } = contract
  // Farm-input orders carry a right that is counted by itself.
  const right: ReturnContract = typeKey === 'farmerOders' ? contract : {}
  // `??` falls through only on null or undefined, so a used right of 0 stays 0 and isn't replaced
  // by the delivered grain. For the other kinds `right` is empty, and the grain's own figures
  // count.
  const usage = usageOf(
    toDecimal(right.cerealPointUsed ?? deliveredQuantity),
    toDecimal(right.quantity ?? contractedQuantity),
    toDecimal(contractLeft(contract, typeKey)),
  )
  const id = contract.id || contract.contractNumber || contract.orderNo
  const isGreen = isGreenContract(contract, typeKey)
  return {
    ...contract,
    ...usage,
    id,
    renderKey: `${typeKey}-${id || `${usage.remaining}-${usage.delivered}`}`,
    typeKey,
    isGreen,
    displayName: getContractDisplayName(contract, typeKey),
    displayNo: getContractDisplayNo(contract),
    quota: isUnlimited({ isGreen, typeKey }) ? UNLIMITED : formatQuantity(usage.remaining),
  }
}

/** Nothing may be brought under it any more. A farm-input order ends with its right or with its grain, whichever comes first. */
export const isUsedUp = (card: ContractCard): boolean =>
  !isUnlimited(card) && Math.min(card.remaining, toDecimal(grainLeft(card) ?? card.remaining)) <= 0

/** In one line. */
export const usageText = ({ typeKey, delivered, limit }: ContractCard): string =>
  typeKey === 'farmerOders' ? `绿通权限已用 ${delivered}吨 / 共 ${limit}吨` : `已回粮 ${delivered}吨 / 合同额 ${limit}吨`

/**
 * The kind decides before the green flag does: a green loan agreement is still booked as
 * ordinaryContract, and farm-input orders don't need the flag. The flag matters only for what is
 * left, so a plain autumn order is normal and a green one autumnGreen.
 */
export function modeOfCard({ typeKey, isGreen }: ContractCard): AppointmentMode {
  if (typeKey === 'cooperationProtocols' || typeKey === 'loanProtocols') return 'ordinaryContract'
  if (typeKey === 'farmerOders') return 'agriGreen'
  if (!isGreen) return 'normal'
  return typeKey === 'autumnOrders' ? 'autumnGreen' : 'summerGreen'
}

const greenOrder: ReturnContractKind[] = ['summerOrders', 'loanProtocols', 'autumnOrders', 'farmerOders']
/**
 * Green kinds rank 1 to 4 by their place in the list, and cards that aren't green rank 5. A green
 * kind missing from the list gives -1 + 1 = 0, which is falsy and so becomes 6.
 */
const placeOf = ({ isGreen, typeKey }: ContractCard) => (isGreen ? greenOrder.indexOf(typeKey) + 1 || 6 : 5)

/** Green ones come first, by kind; a rare green agreement comes last. */
export const sortCards = (cards: ContractCard[]) => [...cards].sort((one, other) => placeOf(one) - placeOf(other))

export interface SpecialGreenCard extends Usage {
  renderKey: string
  farmer: Partial<SeasonEntry>
  /** Nothing when it couldn't be found out. */
  right?: GreenLimit
  greenLimitType: number
  unit: '吨' | '次'
  contractNo: string
  startTime: string
  endTime: string
}

/**
 * Each number is trimmed before the test, so one made of blanks gives way to the other; with
 * neither, the result is empty text.
 */
export const identityOf = ({ partnersLicenseNum, licenseNum }: Partial<SeasonEntry>): string =>
  partnersLicenseNum?.trim() || licenseNum?.trim() || ''

export const hasSpecialGreen = ({ hasGreenPassConfig }: Partial<SeasonEntry>) => Number(hasGreenPassConfig) === 1

export function formatSpecialGreen(farmer: Partial<SeasonEntry>, right: GreenLimit | undefined, index: number): SpecialGreenCard {
  // The right's own type goes before the one of the season entry. A value that isn't a number
  // becomes NaN and then 0, so the card counts tonnes.
  const greenLimitType = Number(firstFilled(right?.greenLimitType, farmer.greenLimitType)) || 0
  const countsTrips = greenLimitType === 2
  const limit = toDecimal(countsTrips ? right?.greenTimes : right?.greenTonnage)
  const remaining = toDecimal(countsTrips ? right?.remainingGreenTimes : greenTonnesLeft(right))
  // Usage is derived from limit and remainder: 4 trips with 3 left means 1 used. The floor of 0
  // matters when more is left than the limit, as 40 and 50 would give -10.
  return {
    ...usageOf(Math.max(sub(limit, remaining), 0), limit, remaining),
    renderKey: farmer.seasonDeliveryCode?.trim() || identityOf(farmer) || `special-green-${index}`,
    farmer,
    right,
    greenLimitType,
    unit: countsTrips ? '次' : '吨',
    contractNo: right?.contractNo || '--',
    startTime:
      firstFilled(right?.greenEffectiveStartTime, right?.effectiveStartTime, right?.startTime, farmer.greenEffectiveStartTime) ?? '',
    endTime: firstFilled(right?.greenEffectiveEndTime, right?.effectiveEndTime, right?.endTime, farmer.greenEffectiveEndTime) ?? '',
  }
}

/** What is left of somebody's special right; nothing when that can't be found out. */
export async function askGreenLimit(idCard: string, companyId: string): Promise<GreenLimit | undefined> {
  if (!idCard) return undefined
  const reply = await getDopraLimitMount({ idCard, companyId }).catch(() => undefined)
  // Object() turns null or undefined into an empty object, so the `in` test below can't throw
  // after a failed request.
  const said = Object(reply?.data)
  // The limit is taken from an inner `data` where there is one. A null result becomes an empty
  // object, which the next line reports as undefined.
  const limit = Object(parseJson<GreenLimit | null>('data' in said ? said.data : said, null)) as GreenLimit
  return Object.keys(limit).length ? limit : undefined
}

/** How a card reads. */
export interface ContentFace {
  tag: string
  number?: string
  notice: string
  /** In large digits with the unit. */
  left?: string | number
  unit: '吨' | '次'
  figures: { name: string; value: string }[]
}

const USED_UP = '您的绿通权限已使用完毕！'

export function contractFace(card: ContractCard): ContentFace {
  const { isGreen, typeKey, displayName, displayNo, delivered, limit, progress, remaining } = card
  // Kinds that use this leave the number out when there is none; the others show the placeholder.
  const known = displayNo === '--' ? undefined : displayNo
  const all = [
    { name: isGreen ? '绿通已回粮' : '已回粮', value: `${delivered}吨` },
    { name: '完成度', value: progress },
    { name: isGreen ? '绿通上限' : '合同额', value: `${limit}吨` },
  ]
  const face: ContentFace = {
    tag: displayName,
    number: known,
    notice: isGreen ? '还可享绿通吨数' : '剩余回粮数量',
    left: card.quota,
    unit: '吨',
    figures: all,
  }
  if (!isGreen) return { ...face, number: displayNo }
  // Spreading false adds nothing, so `usedUp` changes the face only when nothing remains. It must
  // be spread after `face` to replace the notice and clear the large figure.
  const usedUp = remaining <= 0 && { notice: USED_UP, left: undefined }
  switch (typeKey) {
    case 'summerOrders':
      return { ...face, number: displayNo, ...usedUp }
    case 'autumnOrders':
      // Without an upper bound, progress and limit mean nothing, so only the delivered tonnes stay
      // and `usedUp` isn't applied.
      return { ...face, number: displayNo, figures: all.slice(0, 1) }
    case 'farmerOders':
      return { ...face, tag: '农资绿通', ...usedUp }
    case 'cooperationProtocols':
      return { ...face, figures: limit > 0 ? all : [] }
    default:
      return face
  }
}

/**
 * A missing right goes before the remaining amount: the notice then reports failed loading instead
 * of a used-up right, and no figures are shown.
 */
export function specialGreenFace({ right, unit, contractNo, delivered, limit, remaining, progress }: SpecialGreenCard): ContentFace {
  const notice = remaining > 0 ? `还可享绿通${unit === '次' ? '次数' : '吨数'}` : USED_UP
  return {
    tag: '特殊绿通',
    number: contractNo,
    notice: right ? notice : '绿通数据加载失败',
    left: remaining > 0 ? remaining : undefined,
    unit,
    figures: right
      ? [
          { name: '绿通已回粮', value: `${delivered}${unit}` },
          { name: '完成度', value: progress },
          { name: '绿通上限', value: `${limit}${unit}` },
        ]
      : [],
  }
}
