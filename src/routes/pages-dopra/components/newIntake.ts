// The form for booking a grain delivery has three pages. Each page passes the data entered so far to the next page in the query.
import type { IntakeAgreement, NewIntake } from '@/api/dopra'
import { redirectTo, useQuery } from '@/navigation'
import { parseJson } from '@/utils/parseJson'

export type GrainInfo = Pick<NewIntake, 'grainCategory' | 'protocolCode' | 'planAmount' | 'platformId'> &
  Partial<Pick<NewIntake, 'deliveryQuantity' | 'deliveryDate'>>

export const toGrainInfo = ({ grainSub, protocolCode, planAmount, platformId }: IntakeAgreement): GrainInfo => ({
  grainCategory: grainSub,
  protocolCode,
  planAmount,
  platformId,
})

/** The second page of the form. Keeps the depot that the user selects on the third page, in case the user goes back to change the date. */
export interface PageWithDepotSelection {
  depotSelection: { depotId?: string | number }
}

/** Reads the data entered so far from the query. If there are none, for example after opening a link, returns to the first page. */
export function useGrainInfo(): Partial<GrainInfo> {
  const { grainInfo } = useQuery()
  if (!grainInfo) redirectTo('/pages-dopra/beforehand/selectOrder')
  return parseJson<Partial<GrainInfo>>(grainInfo, {})
}

export const bookingSteps = ['选择协议', '输入信息', '选择库点']
