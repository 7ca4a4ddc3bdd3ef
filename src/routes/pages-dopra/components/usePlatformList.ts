import type { Reply } from '@/api/common/request'
import { useLoad } from '@/composables/useLoad'
import { listToShow } from '@/utils/replies'

/** Loads a list from the warehouse platform. Keeps the previous rows if there is no reply, or if a successful reply has no data. */
export function usePlatformList<Row>(fetchList: () => Promise<Reply<Row[]> | undefined>) {
  let previousRows: Row[] = []
  const list = useLoad(async () => {
    const reply = await fetchList()
    if (!reply) return previousRows
    const rows = listToShow<Row>(reply)
    return reply.data ? (previousRows = rows) : previousRows
  })

  /** Call this when the tab or filter changes. It removes the old rows first, because they would look like the new result. */
  async function clearAndLoad(): Promise<void> {
    previousRows = []
    list.result.value = undefined
    await list.load()
  }

  return { ...list, clearAndLoad }
}
