// The contracts that grain can be returned against: how they are called, which are green, and their quantities.
import type { GrainControlInit, GreenLimit, ReturnContract, ReturnContractKind } from '@/api/grainControl'
import { roundDown, div, fixed, mul } from '@/utils/decimal'
import { toDecimal } from '@/utils/quantity'
import { firstFilled } from '@/utils/toTrimmedText'

export const CONTRACT_TYPE_NAME_MAP: Record<ReturnContractKind, string> = {
  summerOrders: '夏季订单',
  autumnOrders: '秋季订单',
  cooperationProtocols: '三代协议合同',
  loanProtocols: 'Corvyn合同',
  farmerOders: '农资订单',
}

/** What a booking's `grainType` says of its contract. Without one it is "1", on a special green right "9". */
export const grainTypeOfKind: Record<ReturnContractKind, string> = {
  summerOrders: '4',
  autumnOrders: '5',
  loanProtocols: '6',
  cooperationProtocols: '7',
  farmerOders: '8',
}

export const isGreenContract = ({ fastTrack }: ReturnContract, kind: string): boolean => kind === 'farmerOders' || String(fastTrack) === '1'

export const getContractDisplayName = ({ orderModeName, orderMode }: ReturnContract, kind: string): string =>
  orderModeName || (CONTRACT_TYPE_NAME_MAP as Record<string, string>)[kind] || orderMode || '合同'

export const getContractDisplayNo = ({ contractNumber, orderNo }: ReturnContract): string => contractNumber || orderNo || '--'

/** Tonnes that a contract still takes. */
export const grainLeft = ({ undeliveredQuantity, remainingQuantity, remainingTonnage }: ReturnContract) =>
  firstFilled(undeliveredQuantity, remainingQuantity, remainingTonnage)

/** The first that is known, as far as it can be booked: trucks are booked in hundredths of a tonne, and weighed in kilograms. */
export function bookable(...left: (string | number | null | undefined)[]): number | undefined {
  const known = firstFilled(...left)
  return known === undefined ? undefined : roundDown(toDecimal(known), 2)
}

/** What may still be brought on it. A farm-input order carries a right that is counted by itself. */
export const contractLeft = (contract: ReturnContract, kind: string) =>
  bookable(kind === 'farmerOders' ? contract.cerealPointUnused : undefined, grainLeft(contract))

/** Tonnes of the green channel that are left of a special right. */
export const greenTonnesLeft = (limit: Partial<GreenLimit> = {}) =>
  bookable(limit.remainingGreenTonnage, limit.greenTonnage, limit.greenMount, limit.greenQuota)

/** How much of a limit, a contract or a green right is used, in tonnes or trips. */
export interface Usage {
  delivered: number
  limit: number
  remaining: number
  /** 0 to 100, for the bar. */
  percent: number
  /** The same as text, such as "33.3%". */
  progress: string
}

export function usageOf(delivered: number, limit: number, remaining: number): Usage {
  const percent = limit > 0 ? Math.min(div(mul(delivered, 100), limit), 100) : 0
  return { delivered, limit, remaining, percent, progress: `${formatPercent(percent)}%` }
}

export const formatPercent = (percent: number): string => String(Number(fixed(Math.min(Math.max(percent, 0), 100), 1)))

/** The contracts of all kinds as one list of a page's own cards. */
export function buildAppointmentContracts<Card>(
  init: GrainControlInit | null | undefined,
  formatter: (contract: ReturnContract, kind: ReturnContractKind) => Card,
): Card[] {
  const kinds = Object.keys(CONTRACT_TYPE_NAME_MAP) as ReturnContractKind[]
  return kinds.flatMap((kind) => {
    const contracts = init?.[kind]
    return Array.isArray(contracts) ? contracts.map((contract) => formatter(contract, kind)) : []
  })
}
