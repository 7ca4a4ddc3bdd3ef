import type { Reply } from '@/api/common/request'
import { useLoad } from '@/composables/useLoad'
import { listToShow } from '@/utils/replies'

/** A list of the warehouse platform. An answer that says nothing leaves what is there, and so does nothing to ask about. */
export function usePlatformList<Row>(ask: () => Promise<Reply<Row[]> | undefined>) {
  let known: Row[] = []
  const list = useLoad(async () => {
    const reply = await ask()
    if (!reply) return known
    const rows = listToShow<Row>(reply)
    return reply.data ? (known = rows) : known
  })

  /** What was asked for before would pass for an answer to the new question. */
  async function loadAnew(): Promise<void> {
    known = []
    list.result.value = undefined
    await list.load()
  }

  return { ...list, loadAnew }
}
