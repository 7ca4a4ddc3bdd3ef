// Deletes one record of a season. When the answer is lost, the list tells whether it has gone.
import type { Reply } from '@/api/common/request'
import { useCommitment } from '@/composables/useCommitment'
import { toast } from '@/utils/feedback'
import { accepted } from './landReply'

interface Removal<Row> {
  /** The name of the list on the screen. */
  place: string
  send: (row: Row) => Promise<Reply<unknown>>
  /** Said in place of the backend's words. */
  refusal?: string
  isThere: (row: Row) => Promise<boolean>
  refresh: () => unknown
}

export const useRemoval = <Row>({ place, send, refusal, isThere, refresh }: Removal<Row>) =>
  useCommitment({
    deed: '删除',
    place,
    send: async (row: Row) => ({ code: '10000', message: '', data: accepted(await send(row), refusal) }),
    find: async (row) => !(await isThere(row)),
    next: () => toast('删除成功', 2500, 'success'),
    refresh,
  })
