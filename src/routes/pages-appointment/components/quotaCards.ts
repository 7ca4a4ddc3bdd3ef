// The contracts and special permits under which grain can be booked. A permit (绿通权限) allows a number of tonnes or trips through
// the green channel, the fast lane at the depot.
import { getDopraLimitMount } from '@/api/grainControl'
import type { GreenLimit, SeasonQuota, DeliveryContract, DeliveryContractKind } from '@/api/grainControl'
import { sub } from '@/utils/decimal'
import { formatQuantity, toDecimal } from '@/utils/quantity'
import { parseJson } from '@/utils/parseJson'
import { firstFilled } from '@/utils/toTrimmedText'
import {
  getRemainingQuota,
  getContractDisplayName,
  getContractDisplayNo,
  getRemainingGrain,
  getRemainingGreenTonnes,
  isGreenContract,
  createUsage,
} from './deliveryContracts'
import type { Usage } from './deliveryContracts'
import type { AppointmentMode } from './sellerContext'

/**
 * One contract as the appointment pages show it. `formatContractCard` spreads the usage after the
 * contract, so `delivered`, `limit` and `remaining` come from the usage even if the contract has
 * fields of those names.
 */
export interface ContractCard extends DeliveryContract, Usage {
  renderKey: string
  typeKey: DeliveryContractKind
  isGreen: boolean
  displayName: string
  displayNo: string
  /** Tonnes that can still be delivered, or `UNLIMITED`. */
  quota: string
}

export const UNLIMITED = '♾️'
/**
 * Green autumn orders have no cap: `formatContractCard` shows `UNLIMITED` for them, and `isUsedUp`
 * is false for them whatever `remaining` says.
 */
const isUnlimited = ({ isGreen, typeKey }: Pick<ContractCard, 'isGreen' | 'typeKey'>) => isGreen && typeKey === 'autumnOrders'

/**
 * Turns a contract into a card. The quantities are worked out first, because the render key and
 * the quota text are built from them.
 */
export function formatContractCard(contract: DeliveryContract, typeKey: DeliveryContractKind): ContractCard {
  const { deliveredQuantity, contractedQuantity } = contract
  // Farm-input orders include a green channel permit, whose quantities have their own fields.
  const permit: DeliveryContract = typeKey === 'farmerOders' ? contract : {}
  // The arguments are delivered, limit and remaining. For kinds other than farm-input orders
  // `permit` is empty, so `??` falls through to the contract's own quantities.
  const usage = createUsage(
    toDecimal(permit.cerealPointUsed ?? deliveredQuantity),
    toDecimal(permit.quantity ?? contractedQuantity),
    toDecimal(getRemainingQuota(contract, typeKey)),
  )
  // `||` also skips empty strings. If there is no identifier at all, the render key uses the
  // quantities: an autumn order with 20 tonnes remaining and 10 delivered gets
  // `autumnOrders-20-10`.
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

/** True if nothing more can be delivered. A farm-input order is used up as soon as its permit or its grain quantity is. */
export const isUsedUp = (card: ContractCard): boolean =>
  !isUnlimited(card) && Math.min(card.remaining, toDecimal(getRemainingGrain(card) ?? card.remaining)) <= 0

/**
 * Farm-input orders need their own wording because `formatContractCard` prefers the permit's
 * quantities for them to the delivered grain.
 */
export const getUsageText = ({ typeKey, delivered, limit }: ContractCard): string =>
  typeKey === 'farmerOders' ? `绿通权限已用 ${delivered}吨 / 共 ${limit}吨` : `已回粮 ${delivered}吨 / 合同额 ${limit}吨`

/**
 * The order of the checks matters: agreements of both kinds are booked as ordinary contracts even
 * if they are green, and farm-input orders are `agriGreen` without a look at `isGreen`.
 */
export function getCardMode({ typeKey, isGreen }: ContractCard): AppointmentMode {
  if (typeKey === 'cooperationProtocols' || typeKey === 'loanProtocols') return 'ordinaryContract'
  if (typeKey === 'farmerOders') return 'agriGreen'
  if (!isGreen) return 'normal'
  return typeKey === 'autumnOrders' ? 'autumnGreen' : 'summerGreen'
}

const sortedGreenKinds: DeliveryContractKind[] = ['summerOrders', 'loanProtocols', 'autumnOrders', 'farmerOders']
/**
 * `indexOf` + 1 gives green summer orders 1 and green farm-input orders 4, ahead of the 5 for
 * cards that aren't green. A green cooperation agreement isn't in the list, so -1 + 1 = 0, which
 * `||` turns into 6.
 */
const getSortPosition = ({ isGreen, typeKey }: ContractCard) => (isGreen ? sortedGreenKinds.indexOf(typeKey) + 1 || 6 : 5)

/** Contracts with green channel come first, then the others. Only green cooperation agreements, which are rare, come last. */
export const sortCards = (cards: ContractCard[]) => [...cards].sort((card, otherCard) => getSortPosition(card) - getSortPosition(otherCard))

/** A special permit (特殊绿通): a green channel permit that doesn't belong to a contract. */
export interface GreenPermitCard extends Usage {
  renderKey: string
  season: Partial<SeasonQuota>
  /** Undefined if it couldn't be loaded. */
  permit?: GreenLimit
  /**
   * 2 counts trips, other values count tonnes. It is 0 if neither the permit nor the season has a
   * usable type.
   */
  greenLimitType: number
  unit: '吨' | '次'
  contractNo: string
  startTime: string
  endTime: string
}

/**
 * Returns an empty string if both numbers are missing or blank, so callers must not treat the
 * result as a key without checking it.
 */
export const getIdentityNumber = ({ partnersLicenseNum, licenseNum }: Partial<SeasonQuota>): string =>
  partnersLicenseNum?.trim() || licenseNum?.trim() || ''

/**
 * `Number` accepts both 1 and "1". A missing field becomes NaN and counts as no permit.
 */
export const hasGreenPermit = ({ hasGreenPassConfig }: Partial<SeasonQuota>) => Number(hasGreenPassConfig) === 1

/**
 * Builds the card even without a permit, so that a failed load can still be shown. `index` is
 * needed just for the render key of a season that has neither code nor identity number.
 */
export function formatGreenPermit(season: Partial<SeasonQuota>, permit: GreenLimit | undefined, index: number): GreenPermitCard {
  const greenLimitType = Number(firstFilled(permit?.greenLimitType, season.greenLimitType)) || 0
  const countsTrips = greenLimitType === 2
  // Limit and remaining amount are chosen by the same flag. Mixing trips with tonnes would make
  // the subtraction below meaningless.
  const limit = toDecimal(countsTrips ? permit?.greenTimes : permit?.greenTonnage)
  const remaining = toDecimal(countsTrips ? permit?.remainingGreenTimes : getRemainingGreenTonnes(permit))
  // The used amount is derived: a limit of 30 with 12 remaining gives 18. `Math.max` keeps it at 0
  // if more remains than the limit, such as 35 of 30.
  return {
    ...createUsage(Math.max(sub(limit, remaining), 0), limit, remaining),
    renderKey: season.seasonDeliveryCode?.trim() || getIdentityNumber(season) || `special-green-${index}`,
    season,
    permit,
    greenLimitType,
    unit: countsTrips ? '次' : '吨',
    contractNo: permit?.contractNo || '--',
    startTime:
      firstFilled(permit?.greenEffectiveStartTime, permit?.effectiveStartTime, permit?.startTime, season.greenEffectiveStartTime) ?? '',
    endTime: firstFilled(permit?.greenEffectiveEndTime, permit?.effectiveEndTime, permit?.endTime, season.greenEffectiveEndTime) ?? '',
  }
}

/** Fetches how much a person may still deliver through a depot's green channel. Returns undefined if this fails. */
export async function fetchGreenLimit(idCard: string, companyId: string): Promise<GreenLimit | undefined> {
  if (!idCard) return undefined
  // A failed request becomes undefined here, so this call doesn't reject and the caller needs no
  // error handling for it.
  const reply = await getDopraLimitMount({ idCard, companyId }).catch(() => undefined)
  // `Object` turns null and undefined into an empty object, since `in` throws on them. The record
  // may be nested in a second `data` or be the data itself.
  const data = Object(reply?.data)
  const limit = Object(parseJson<GreenLimit | null>('data' in data ? data.data : data, null)) as GreenLimit
  // An empty record counts as not loaded. Otherwise `getPermitDisplay` would present it as a
  // permit with figures instead of as a failed load.
  return Object.keys(limit).length ? limit : undefined
}

/**
 * The common shape into which `getContractDisplay` and `getPermitDisplay` bring their different
 * cards.
 */
export interface QuotaDisplay {
  tag: string
  number?: string
  notice: string
  /** Shown in large digits with the unit. */
  remaining?: string | number
  unit: '吨' | '次'
  figures: { name: string; value: string }[]
}

const PERMIT_USED_UP_TEXT = '您的绿通权限已使用完毕！'

/**
 * Builds a display that fits the general case, then lets each green kind override parts of it. In
 * the spreads below, later properties win.
 */
export function getContractDisplay(card: ContractCard): QuotaDisplay {
  const { isGreen, typeKey, displayName, displayNo, delivered, limit, percentText, remaining } = card
  // Kinds that keep `knownNumber` show no number if it is unknown. The branches that set `number:
  // displayNo` show the placeholder "--" instead.
  const knownNumber = displayNo === '--' ? undefined : displayNo
  const figures = [
    { name: isGreen ? '绿通已回粮' : '已回粮', value: `${delivered}吨` },
    { name: '完成度', value: percentText },
    { name: isGreen ? '绿通上限' : '合同额', value: `${limit}吨` },
  ]
  const display: QuotaDisplay = {
    tag: displayName,
    number: knownNumber,
    notice: isGreen ? '还可享绿通吨数' : '剩余回粮数量',
    remaining: card.quota,
    unit: '吨',
    figures,
  }
  if (!isGreen) return { ...display, number: displayNo }
  // Either false, which adds nothing when spread, or an object that replaces the notice and clears
  // the large number. It must therefore come last in the spread.
  const usedUp = remaining <= 0 && { notice: PERMIT_USED_UP_TEXT, remaining: undefined }
  switch (typeKey) {
    case 'summerOrders':
      return { ...display, number: displayNo, ...usedUp }
    case 'autumnOrders':
      // Without a cap, a completion rate and an upper limit would say nothing, so just the
      // delivered tonnes stay.
      return { ...display, number: displayNo, figures: figures.slice(0, 1) }
    case 'farmerOders':
      return { ...display, tag: '农资绿通', ...usedUp }
    case 'cooperationProtocols':
      // An agreement without a green limit would show a completion rate of a limit of 0, so its
      // figures are left out.
      return { ...display, figures: limit > 0 ? figures : [] }
    default:
      return display
  }
}

/**
 * A missing permit takes precedence over the used-up text, because quantities that couldn't be
 * loaded don't show that the permit is exhausted.
 */
export function getPermitDisplay({ permit, unit, contractNo, delivered, limit, remaining, percentText }: GreenPermitCard): QuotaDisplay {
  const notice = remaining > 0 ? `还可享绿通${unit === '次' ? '次数' : '吨数'}` : PERMIT_USED_UP_TEXT
  return {
    tag: '特殊绿通',
    number: contractNo,
    notice: permit ? notice : '绿通数据加载失败',
    remaining: remaining > 0 ? remaining : undefined,
    unit,
    figures: permit
      ? [
          { name: '绿通已回粮', value: `${delivered}${unit}` },
          { name: '完成度', value: percentText },
          { name: '绿通上限', value: `${limit}${unit}` },
        ]
      : [],
  }
}
