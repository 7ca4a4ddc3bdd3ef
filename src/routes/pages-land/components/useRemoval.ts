// Deletes one record of a season. When the answer is lost, the list tells whether it has gone.
import type { Reply } from '@/api/common/request'
import { useCommitment } from '@/composables/useCommitment'
import { toast } from '@/utils/feedback'
import { isSuccess } from '@/utils/isOk'

interface Removal<Row> {
  /** See `useCommitment`. */
  key: string
  /** The name of the list on the screen. */
  place: string
  send: (row: Row) => Promise<Reply<unknown>>
  isThere: (row: Row) => Promise<boolean>
  refresh: () => unknown
}

export const useRemoval = <Row>({ key, place, send, isThere, refresh }: Removal<Row>) =>
  useCommitment({
    key,
    action: '删除',
    resultPage: place,
    subjectId: (row) => row,
    async send(row: Row) {
      const reply = await send(row)
      return { ...reply, message: reply.message || '删除失败' }
    },
    accepts: isSuccess,
    findResult: async (row) => !(await isThere(row)),
    onSuccess: () => toast('删除成功', 2500, 'success'),
    refresh,
  })
