// The form for booking a delivery has three pages. Each passes the data entered so far to the next one in the query.
import type { IntakeProtocol, NewIntake } from '@/api/dopra'
import { redirectTo, useQuery } from '@/navigation'
import { parseJson } from '@/utils/parseJson'

export type GrainInfo = Pick<NewIntake, 'grainCategory' | 'protocolCode' | 'planAmount' | 'platformId'> &
  Partial<Pick<NewIntake, 'deliveryQuantity' | 'deliveryDate'>>

export const toGrainInfo = ({ grainSub, protocolCode, planAmount, platformId }: IntakeProtocol): GrainInfo => ({
  grainCategory: grainSub,
  protocolCode,
  planAmount,
  platformId,
})

/** Exposed by the second page. It keeps the depot selected on the third page if the user goes back to change the date. */
export interface DepotHolder {
  depotSelection: { depotId?: string | number }
}

/** Without data, as after opening a link, the app goes to the first page, where the user selects a protocol. */
export function useGrainInfo(): Partial<GrainInfo> {
  const { grainInfo } = useQuery()
  if (!grainInfo) redirectTo('/pages-dopra/beforehand/selectOrder')
  return parseJson<Partial<GrainInfo>>(grainInfo, {})
}

export const bookingSteps = ['选择协议', '输入信息', '选择库点']
