import { computed, reactive, ref, shallowRef } from 'vue'
import type { FinancePage } from '@/api/finance'
import type { Reply } from '@/api/common/request'
import { confirm as ask, toast } from '@/utils/feedback'
import { rowsToShow } from '@/utils/replies'
import { sameId } from '@/utils/sameId'

type Id = string | number

const MOST = 20

/**
 * Receipts or orders that are ticked in a sheet and taken over with "确定". The sheet shows `orders` with their ticks, the
 * page `itemList`: what was confirmed last. `reset` begins anew, for another product or agreement.
 */
export function usePickList<Row extends { id: Id }>(
  askPage: (page: number) => Promise<Reply<FinancePage<Row>>>,
  {
    firstPage = 1,
    held = [],
  }: {
    firstPage?: number
    /** What an application that came back holds already: it belongs to the choice, and the platform doesn't offer it again. */
    held?: Row[]
  } = {},
) {
  const idsOf = (rows: Row[]) => new Set(rows.map(({ id }) => id))
  const orders = shallowRef(held)
  const ticked = shallowRef(idsOf(held))
  const itemList = shallowRef(held)
  const orderVisible = ref(false)
  const finish = ref(false)
  const loading = ref(false)
  const error = shallowRef<unknown>()
  let page = firstPage
  /** The rows that the pages have brought, also those that the application held. */
  const come = new Set<string>()
  let round = 0

  async function loadMore(): Promise<void> {
    if (loading.value || finish.value) return
    const turn = round
    let isRepeated = false
    loading.value = true
    error.value = undefined
    try {
      const reply = await askPage(page)
      if (turn !== round) return
      const rows = rowsToShow(reply)
      // The platform may bring a row on two pages.
      const known = new Set(orders.value.map(({ id }) => String(id)))
      orders.value = [...orders.value, ...rows.filter(({ id }) => !known.has(String(id)))]
      const before = come.size
      for (const { id } of rows) come.add(String(id))
      page += 1
      // Where pages are counted from 0, the next one may be the same again.
      isRepeated = rows.length > 0 && come.size === before && page === firstPage + 2
      finish.value = (come.size === before && !isRepeated) || come.size >= Number(reply.data?.total)
    } catch (reason) {
      if (turn === round) error.value = reason
    } finally {
      if (turn === round) loading.value = false
    }
    if (isRepeated) await loadMore()
  }

  function startOver(): void {
    round += 1
    page = firstPage
    come.clear()
    finish.value = loading.value = false
    error.value = undefined
  }

  function reset(): void {
    startOver()
    orders.value = held
    itemList.value = []
    ticked.value = new Set()
  }

  function open(): void {
    orderVisible.value = true
    // Where there was nothing there may be something by now.
    if (come.size) return
    startOver()
    loadMore()
  }

  function tick(id: Id): void {
    const next = new Set(ticked.value)
    if (!next.delete(id)) next.add(id)
    ticked.value = next
  }

  const chosen = computed(() => orders.value.filter(({ id }) => ticked.value.has(id)))

  /** False when there are too many. */
  function confirm(): boolean {
    if (chosen.value.length > MOST) {
      toast(`最多选${MOST}个`)
      return false
    }
    itemList.value = chosen.value
    orderVisible.value = false
    return true
  }

  /** What was ticked since the last confirmation is forgotten. */
  function cancel(): void {
    orderVisible.value = false
    ticked.value = idsOf(itemList.value)
  }

  async function remove(id: Id): Promise<void> {
    if (!(await ask({ content: '确定要删除吗？', confirmText: '删除' }))) return
    itemList.value = itemList.value.filter((row) => !sameId(row.id, id))
    ticked.value = idsOf(itemList.value)
  }

  return reactive({
    orders,
    ticked,
    chosen,
    itemList,
    orderVisible,
    finish,
    loading,
    error,
    loadMore,
    reset,
    open,
    tick,
    confirm,
    cancel,
    remove,
  })
}

export type PickList<Row extends { id: Id }> = ReturnType<typeof usePickList<Row>>
