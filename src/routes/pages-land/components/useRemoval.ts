// Deletes a record of a season. If the response is lost, the list shows whether the record is gone.
import type { Reply } from '@/api/common/request'
import { useCommitment } from '@/composables/useCommitment'
import { toast } from '@/utils/feedback'
import { isSuccess } from '@/utils/isOk'

interface Removal<Row> {
  /** See `useCommitment`. */
  key: string
  /** The title of the page with the list. */
  resultPage: string
  send: (row: Row) => Promise<Reply<unknown>>
  exists: (row: Row) => Promise<boolean>
  refresh: () => unknown
}

export const useRemoval = <Row>({ key, resultPage, send, exists, refresh }: Removal<Row>) =>
  useCommitment({
    key,
    action: '删除',
    resultPage,
    subjectId: (row) => row,
    async send(row: Row) {
      const reply = await send(row)
      return { ...reply, message: reply.message || '删除失败' }
    },
    accepts: isSuccess,
    findResult: async (row) => !(await exists(row)),
    onSuccess: () => toast('删除成功', 2500, 'success'),
    refresh,
  })
