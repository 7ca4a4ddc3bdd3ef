// The contracts under which grain can be delivered: their names, whether they allow the green channel, and their quantities.
import type { SellerQuotas, GreenLimit, DeliveryContract, DeliveryContractKind } from '@/api/grainControl'
import { roundDown, div, roundToText, mul } from '@/utils/decimal'
import { toDecimal } from '@/utils/quantity'
import { firstFilled } from '@/utils/toTrimmedText'

export const CONTRACT_TYPE_NAME_MAP: Record<DeliveryContractKind, string> = {
  summerOrders: '夏季订单',
  autumnOrders: '秋季订单',
  cooperationProtocols: '三代协议合同',
  loanProtocols: 'Corvyn合同',
  farmerOders: '农资订单',
}

/** The code in a booking's `grainType` for each kind of contract. "1" means no contract, "9" a special green permit. */
export const grainTypeCodes: Record<DeliveryContractKind, string> = {
  summerOrders: '4',
  autumnOrders: '5',
  loanProtocols: '6',
  cooperationProtocols: '7',
  farmerOders: '8',
}

export const isGreenContract = ({ fastTrack }: DeliveryContract, kind: string): boolean =>
  kind === 'farmerOders' || String(fastTrack) === '1'

export const getContractDisplayName = ({ orderModeName, orderMode }: DeliveryContract, kind: string): string =>
  orderModeName || (CONTRACT_TYPE_NAME_MAP as Record<string, string>)[kind] || orderMode || '合同'

export const getContractDisplayNo = ({ contractNumber, orderNo }: DeliveryContract): string => contractNumber || orderNo || '--'

/** Tonnes that can still be delivered under a contract. */
export const getRemainingGrain = ({ undeliveredQuantity, remainingQuantity, remainingTonnage }: DeliveryContract) =>
  firstFilled(undeliveredQuantity, remainingQuantity, remainingTonnage)

/** Returns the first known value in tonnes, rounded down to two decimals, because bookings can't be more precise. */
export function toBookableTonnes(...candidates: (string | number | null | undefined)[]): number | undefined {
  const firstKnown = firstFilled(...candidates)
  return firstKnown === undefined ? undefined : roundDown(toDecimal(firstKnown), 2)
}

/** The contract's remaining tonnes; for farm-input orders, those of the included green channel permit. */
export const getRemainingQuota = (contract: DeliveryContract, kind: string) =>
  toBookableTonnes(kind === 'farmerOders' ? contract.cerealPointUnused : undefined, getRemainingGrain(contract))

/** The remaining tonnes of a special green permit. */
export const getRemainingGreenTonnes = (limit: Partial<GreenLimit> = {}) =>
  toBookableTonnes(limit.remainingGreenTonnage, limit.greenTonnage, limit.greenMount, limit.greenQuota)

/** Usage of a limit, a contract or a green permit, in tonnes or trips. */
export interface Usage {
  delivered: number
  limit: number
  remaining: number
  /** 0 to 100, for progress bars. */
  percent: number
  /** `percent` as text, such as "33.3%". */
  percentText: string
}

export function createUsage(delivered: number, limit: number, remaining: number): Usage {
  const percent = limit > 0 ? Math.min(div(mul(delivered, 100), limit), 100) : 0
  return { delivered, limit, remaining, percent, percentText: `${formatPercent(percent)}%` }
}

export const formatPercent = (percent: number): string => String(Number(roundToText(Math.min(Math.max(percent, 0), 100), 1)))

/** Joins the contracts of all kinds into one list, converted by `createCard`. */
export function buildAppointmentContracts<Card>(
  sellerData: SellerQuotas | null | undefined,
  createCard: (contract: DeliveryContract, kind: DeliveryContractKind) => Card,
): Card[] {
  const kinds = Object.keys(CONTRACT_TYPE_NAME_MAP) as DeliveryContractKind[]
  return kinds.flatMap((kind) => {
    const contracts = sellerData?.[kind]
    return Array.isArray(contracts) ? contracts.map((contract) => createCard(contract, kind)) : []
  })
}
