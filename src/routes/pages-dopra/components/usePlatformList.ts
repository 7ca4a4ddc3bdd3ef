import type { Reply } from '@/api/common/request'
import { useLoad } from '@/composables/useLoad'
import { listToShow } from '@/utils/replies'

/** Loads a list of the warehouse platform. The previous rows stay if there is no reply, or a successful one without data. */
export function usePlatformList<Row>(fetchList: () => Promise<Reply<Row[]> | undefined>) {
  let previousRows: Row[] = []
  const list = useLoad(async () => {
    const reply = await fetchList()
    if (!reply) return previousRows
    const rows = listToShow<Row>(reply)
    return reply.data ? (previousRows = rows) : previousRows
  })

  /** For another tab or filter: removes the old rows first, because they would look like the new result. */
  async function clearAndLoad(): Promise<void> {
    previousRows = []
    list.result.value = undefined
    await list.load()
  }

  return { ...list, clearAndLoad }
}
