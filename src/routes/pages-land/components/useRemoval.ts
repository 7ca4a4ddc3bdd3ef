// Deletes a land record, contract or purchase. If the response is lost, the refetched list shows whether the record is gone.
import type { Reply } from '@/api/common/request'
import { useCommitment } from '@/composables/useCommitment'
import { toast } from '@/utils/feedback'
import { isSuccess } from '@/utils/isOk'

interface Removal<Row> {
  /** Identifies the action, see `useCommitment`. */
  key: string
  /** Title of the page where the user can check the result. */
  resultPageTitle: string
  send: (row: Row) => Promise<Reply<unknown>>
  exists: (row: Row) => Promise<boolean>
  refresh: () => unknown
}

export const useRemoval = <Row>({ key, resultPageTitle, send, exists, refresh }: Removal<Row>) =>
  useCommitment({
    key,
    action: '删除',
    resultPageTitle,
    subjectId: (row) => row,
    async send(row: Row) {
      const reply = await send(row)
      return { ...reply, message: reply.message || '删除失败' }
    },
    isAccepted: isSuccess,
    findResult: async (row) => !(await exists(row)),
    onSuccess: () => toast('删除成功', 2500, 'success'),
    refresh,
  })
