// The seller agrees to what the depot pays. From then on it is being paid.
import type { Reply } from '@/api/common/request'
import { confirmSettlementToDopra, quertSaleList } from '@/api/sellInfo'
import type { SettlementConfirmation } from '@/api/sellInfo'
import { useCommitment } from '@/composables/useCommitment'
import { okRecord } from '@/utils/replies'
import { isSuccess } from '@/utils/isOk'
import { settlementStage } from './saleRecords'

export interface Agreement {
  seasonId?: string
  settlements: SettlementConfirmation[]
}

interface Options {
  /** Is given the backend's words, where it had any. */
  next: (message: string | boolean, agreement: Agreement) => unknown
  refresh?: () => unknown
}

/** What the backend has to say is all that a success brings. */
export const withWords = (reply: Reply): Reply<string | boolean> =>
  isSuccess(reply) ? { ...reply, data: reply.message || true } : (reply as Reply<boolean>)

async function isConfirmed(seasonId: string | undefined, code: string): Promise<boolean> {
  const [sale] = okRecord(await quertSaleList({ code, seasonId, page: { pageNo: 1, pageSize: 1 } })).list
  const stage = sale && settlementStage(sale)
  return !!stage?.isKnown && !stage.awaitsConfirmation
}

export const useConfirmSales = ({ next, refresh }: Options) =>
  useCommitment({
    key: 'confirmSales',
    action: '确认结算',
    resultPage: '售粮详情',
    subjectId: ({ settlements }) => settlements.map(({ code }) => code),
    accepts: isSuccess,
    send: async ({ settlements }: Agreement) => withWords(await confirmSettlementToDopra(settlements)),
    findResult: async ({ seasonId, settlements }) =>
      (await Promise.all(settlements.map(({ code }) => isConfirmed(seasonId, code)))).every(Boolean),
    onSuccess: next,
    refresh,
  })
