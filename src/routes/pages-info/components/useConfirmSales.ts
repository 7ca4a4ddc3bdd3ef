// The seller confirms settlements, and the depot then pays.
import type { Reply } from '@/api/common/request'
import { confirmSettlementToDopra, quertSaleList } from '@/api/sellInfo'
import type { SettlementConfirmation } from '@/api/sellInfo'
import { useCommitment } from '@/composables/useCommitment'
import { okRecord } from '@/utils/replies'
import { isSuccess } from '@/utils/isOk'
import { getSettlementStage } from './saleRecords'

export interface Confirmation {
  seasonId?: string
  settlements: SettlementConfirmation[]
}

interface Options {
  /** Receives the backend's message, or true if there is none. */
  onSuccess: (message: string | boolean, confirmation: Confirmation) => unknown
  refresh?: () => unknown
}

/** Copies the backend's message into `data`, which `useCommitment` passes to `onSuccess`. */
export const withMessageAsData = (reply: Reply): Reply<string | boolean> =>
  isSuccess(reply) ? { ...reply, data: reply.message || true } : (reply as Reply<boolean>)

async function isConfirmed(seasonId: string | undefined, code: string): Promise<boolean> {
  const [sale] = okRecord(await quertSaleList({ code, seasonId, page: { pageNo: 1, pageSize: 1 } })).list
  const stage = sale && getSettlementStage(sale)
  return !!stage?.hasSettlementState && !stage.awaitsConfirmation
}

export const useConfirmSales = ({ onSuccess, refresh }: Options) =>
  useCommitment({
    key: 'confirmSales',
    action: '确认结算',
    resultPageTitle: '售粮详情',
    subjectId: ({ settlements }) => settlements.map(({ code }) => code),
    isAccepted: isSuccess,
    send: async ({ settlements }: Confirmation) => withMessageAsData(await confirmSettlementToDopra(settlements)),
    findResult: async ({ seasonId, settlements }) =>
      (await Promise.all(settlements.map(({ code }) => isConfirmed(seasonId, code)))).every(Boolean),
    onSuccess,
    refresh,
  })
