// A booking to bring grain into store while it is being made: each step hands it to the next.
import type { IntakeProtocol, NewIntake } from '@/api/dopra'
import { redirectTo, useQuery } from '@/navigation'
import { parseJson } from '@/utils/parseJson'

export type GrainInfo = Pick<NewIntake, 'grainCategory' | 'protocolCode' | 'planAmount' | 'platformId'> &
  Partial<Pick<NewIntake, 'deliveryQuantity' | 'deliveryDate'>>

export const grainInfoOf = ({ grainSub, protocolCode, planAmount, platformId }: IntakeProtocol): GrainInfo => ({
  grainCategory: grainSub,
  protocolCode,
  planAmount,
  platformId,
})

/** The page of the amount and the day: whoever comes back to it for another day finds their depot again. */
export interface KeepsDepot {
  kept: { depotId?: string | number }
}

/** A link brings none, and leads to where a protocol is chosen. */
export function useGrainInfo(): Partial<GrainInfo> {
  const { grainInfo } = useQuery()
  if (!grainInfo) redirectTo('/pages-dopra/beforehand/selectOrder')
  return parseJson<Partial<GrainInfo>>(grainInfo, {})
}

export const bookingSteps = ['选择协议', '输入信息', '选择库点']
