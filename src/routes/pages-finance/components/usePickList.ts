import { computed, reactive, ref, shallowRef } from 'vue'
import type { FinancePage } from '@/api/finance'
import type { Reply } from '@/api/common/request'
import { confirm as showConfirm, toast } from '@/utils/feedback'
import { pageRowsToShow } from '@/utils/replies'
import { sameId } from '@/utils/sameId'

type Id = string | number

const MAX_ROWS = 20

/**
 * A list of receipts or orders that the user ticks in a sheet and confirms with "确定". The sheet shows `orders` with their
 * ticks; the page shows `itemList`, the rows confirmed last. `reset` clears the selection.
 */
export function usePickList<Row extends { id: Id }>(
  fetchPage: (page: number) => Promise<Reply<FinancePage<Row>>>,
  {
    firstPage = 1,
    preselected = [],
  }: {
    firstPage?: number
    /** Rows of the application that the user edits. The platform doesn't list them as available, so the list starts with them, ticked. */
    preselected?: Row[]
  } = {},
) {
  const getIds = (rows: Row[]) => new Set(rows.map(({ id }) => id))
  const orders = shallowRef(preselected)
  const tickedIds = shallowRef(getIds(preselected))
  const itemList = shallowRef(preselected)
  /** Whether the sheet is open. */
  const orderVisible = ref(false)
  /** Whether all rows are loaded. */
  const finish = ref(false)
  const loading = ref(false)
  const error = shallowRef<unknown>()
  let page = firstPage
  /** Ids of all rows in the responses, including preselected ones. */
  const receivedIds = new Set<string>()
  let resetCount = 0

  async function loadMore(): Promise<void> {
    if (loading.value || finish.value) return
    const resetCountBefore = resetCount
    let isRepeatedPage = false
    loading.value = true
    error.value = undefined
    try {
      const reply = await fetchPage(page)
      if (resetCountBefore !== resetCount) return
      const rows = pageRowsToShow(reply)
      // The platform may send the same row on two pages.
      const shownIds = new Set(orders.value.map(({ id }) => String(id)))
      orders.value = [...orders.value, ...rows.filter(({ id }) => !shownIds.has(String(id)))]
      const receivedCountBefore = receivedIds.size
      for (const { id } of rows) receivedIds.add(String(id))
      page += 1
      // If `firstPage` is 0, the platform may send the same rows for page 0 and page 1. Then continue with page 2.
      isRepeatedPage = rows.length > 0 && receivedIds.size === receivedCountBefore && page === firstPage + 2
      finish.value = (receivedIds.size === receivedCountBefore && !isRepeatedPage) || receivedIds.size >= Number(reply.data?.total)
    } catch (reason) {
      if (resetCountBefore === resetCount) error.value = reason
    } finally {
      if (resetCountBefore === resetCount) loading.value = false
    }
    if (isRepeatedPage) await loadMore()
  }

  function restartLoading(): void {
    resetCount += 1
    page = firstPage
    receivedIds.clear()
    finish.value = loading.value = false
    error.value = undefined
  }

  function reset(): void {
    restartLoading()
    orders.value = preselected
    itemList.value = []
    tickedIds.value = new Set()
  }

  function open(): void {
    orderVisible.value = true
    // If the list was empty, load it again, because there may be new rows.
    if (receivedIds.size) return
    restartLoading()
    loadMore()
  }

  function toggleRow(id: Id): void {
    const newTicks = new Set(tickedIds.value)
    if (!newTicks.delete(id)) newTicks.add(id)
    tickedIds.value = newTicks
  }

  const tickedRows = computed(() => orders.value.filter(({ id }) => tickedIds.value.has(id)))

  /** Makes the ticked rows the confirmed selection (`itemList`). Returns false if there are too many. */
  function confirm(): boolean {
    if (tickedRows.value.length > MAX_ROWS) {
      toast(`最多选${MAX_ROWS}个`)
      return false
    }
    itemList.value = tickedRows.value
    orderVisible.value = false
    return true
  }

  /** Closes the sheet and undoes all changes since the last confirmation. */
  function cancel(): void {
    orderVisible.value = false
    tickedIds.value = getIds(itemList.value)
  }

  async function remove(id: Id): Promise<void> {
    if (!(await showConfirm({ content: '确定要删除吗？', confirmText: '删除' }))) return
    itemList.value = itemList.value.filter((row) => !sameId(row.id, id))
    tickedIds.value = getIds(itemList.value)
  }

  return reactive({
    orders,
    tickedIds,
    tickedRows,
    itemList,
    orderVisible,
    finish,
    loading,
    error,
    loadMore,
    reset,
    open,
    toggleRow,
    confirm,
    cancel,
    remove,
  })
}

export type PickList<Row extends { id: Id }> = ReturnType<typeof usePickList<Row>>
