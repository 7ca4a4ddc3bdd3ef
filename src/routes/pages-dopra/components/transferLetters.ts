// Loads the user's letters that transfer the ownership of stored grain, filtered by the stage of their signature.
import { getSigndByCardNumList } from '@/api/dopra'
import { getGrainOwner } from '@/composables/grainOwner'
import { usePlatformList } from './usePlatformList'

export interface TransferStage {
  value: number
  name: string
  statusCodes: number[]
  signStatusCodes: number[]
  orderSc: number
}

export const stages: TransferStage[] = [
  { value: 1, name: '待您签署', statusCodes: [5, 6], signStatusCodes: [0, 1], orderSc: 0 },
  { value: 2, name: '后台操作', statusCodes: [6, 7, 8], signStatusCodes: [2], orderSc: 1 },
  { value: 3, name: '转移完成', statusCodes: [9], signStatusCodes: [], orderSc: 1 },
]

export const useTransferLetters = (stage: () => TransferStage) =>
  usePlatformList(async () => {
    const { statusCodes, signStatusCodes, orderSc } = stage()
    const { licenseNum: firstPartyNumber } = await getGrainOwner()
    const reply = await getSigndByCardNumList({ status: statusCodes.join(), signStatus: signStatusCodes.join(), firstPartyNumber, orderSc })
    // A reply without data means "no letters", but `usePlatformList` would keep the previous rows, so pass an empty list.
    return { ...reply, data: reply.data ?? [] }
  })
