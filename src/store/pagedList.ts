// A list that is loaded page by page. It sends one request at a time, ignores responses to outdated requests, and shows a
// failure with a way to retry.
import { ref, shallowRef } from 'vue'
import type { Ref } from 'vue'
import type { Reply } from '@/api/common/request'
import { isOk } from '@/utils/isOk'
import { NoResponse } from '@/utils/noResponse'
import { retryOnReconnect } from '@/utils/retryOnReconnect'

export type RowsOf<Data> = Data extends { list: (infer Row)[] } ? Row : never

export interface ListOptions<Request extends object, Data, Raw, Row> {
  queryFunc: (request: Request) => Promise<Reply<Data>>
  /** Sent with the request for every page: filters, order, the state that a tab shows. */
  queryParam?: Partial<Request>
  /** Returns the rows of a response. Needed only if the response doesn't hold them in its field `list`. */
  dataMap?: (data: Data) => Raw[] | null | undefined
  /** Returns the number of rows on all pages. Without it, or with 0, a page that isn't full is the last one. */
  getTotal?: (data: Data) => number | undefined
  /** Returns what identifies a row. By default its `id`, or its content if it has none. */
  getRowId?: (row: Raw) => unknown
  /** Prepares a row for display. */
  mapFunc?: (row: Raw) => Row
  /** The name of the request field that holds page number and page size. By default "page". */
  page?: string
  pageSize?: number
}

/** What a component needs to show a list. */
export interface PagedList<Row> {
  readonly dataSource: Row[]
  readonly hasMore: boolean
  readonly loading: boolean
  /** Why the last load failed. */
  readonly error: unknown
  reload: () => Promise<void>
  getNextPage: () => Promise<void>
}

export function createPagedList<Request extends object, Data, Raw = RowsOf<Data>, Row = Raw>(
  options: ListOptions<Request, Data, Raw, Row>,
) {
  const {
    queryFunc,
    dataMap = (data: Data) => (data as { list?: Raw[] }).list,
    getRowId = (row: Raw) => (row as { id?: unknown } | null)?.id,
    mapFunc = (row: Raw) => row as unknown as Row,
    getTotal,
    page: pageField = 'page',
  } = options

  const dataSource = ref([]) as Ref<Row[]>
  /** The page that was requested last, from 1. */
  const pageNo = ref(1)
  const pageSize = ref(options.pageSize ?? 10)
  const queryParam = shallowRef<Partial<Request>>({ ...options.queryParam })
  const hasMore = ref(true)
  const loading = ref(false)
  const error = shallowRef<unknown>()

  const knownIds = new Set<string>()
  /** Number of rows in all responses, including repeated rows that the list skips. */
  let receivedRows = 0
  let total = 0
  let latestRequestNumber = 0
  let nextPage = 1
  let shownQuery = queryParam.value

  async function fetchPage(): Promise<Raw[]> {
    const pageRequest = { pageNo: pageNo.value, pageSize: pageSize.value }
    const reply = await queryFunc({ [pageField]: pageRequest, ...queryParam.value } as Request)
    const { data } = reply
    const rows = data && dataMap(data)
    total = Number(data && getTotal?.(data)) || 0
    // Some refusals contain an empty page, which would look like an empty list.
    if (!rows?.length && !isOk(reply)) throw reply
    // If `data` is a string or an array, it can't contain the rows. Without this error, the user would see an empty list.
    if (!rows && data && (typeof data !== 'object' || Array.isArray(data))) throw new TypeError('The reply contains no rows')
    return rows || []
  }

  /**
   * Returns the rows of a page that aren't in the list yet. New records at the top of a list move others to the next page, where
   * they are received again. Some backends repeat the last page forever, so a page without a new row ends the list.
   */
  function takeNewRows(receivedPage: Raw[]): Row[] {
    const ids = receivedPage.map((row) => String(getRowId(row) || JSON.stringify(row)))
    const newRows = receivedPage.filter((_, index) => !knownIds.has(ids[index]))
    for (const id of ids) knownIds.add(id)
    receivedRows += receivedPage.length
    hasMore.value = newRows.length > 0 && (total ? receivedRows < total : receivedPage.length === pageSize.value)
    return newRows.map((row) => mapFunc(row))
  }

  function joinPages(pages: Raw[][]): Row[] {
    knownIds.clear()
    receivedRows = 0
    return pages.flatMap(takeNewRows)
  }

  async function load(pageNumber: number): Promise<void> {
    const requestNumber = ++latestRequestNumber
    pageNo.value = pageNumber
    loading.value = true
    error.value = undefined
    try {
      const rows = await fetchPage()
      if (requestNumber !== latestRequestNumber) return
      dataSource.value = pageNumber === 1 ? joinPages([rows]) : [...dataSource.value, ...takeNewRows(rows)]
      nextPage = pageNumber + 1
    } catch (failure) {
      if (requestNumber !== latestRequestNumber) return
      // A refusal (not an Error) may mean that the rows no longer exist, so they are removed. Without a response they stay.
      if (pageNumber === 1 && !(failure instanceof Error)) dataSource.value = []
      error.value = failure
      if (failure instanceof NoResponse) retryOnReconnect(retryFailedPage)
    } finally {
      if (requestNumber === latestRequestNumber) loading.value = false
    }
  }

  const retryFailedPage = async () => error.value && getNextPage()

  function clear(): void {
    latestRequestNumber += 1
    nextPage = 1
    dataSource.value = []
    hasMore.value = true
    loading.value = false
    error.value = undefined
  }

  async function reload(): Promise<void> {
    // After a change of the filter, remove the old rows, so that they don't look like the new result.
    if (queryParam.value !== shownQuery) clear()
    shownQuery = queryParam.value
    await load(1)
  }

  /** Refetches all loaded pages of the list, so that the scroll position stays. If that fails, the rows stay as they are. */
  async function refetch(): Promise<void> {
    if (nextPage === 1) return
    if (queryParam.value !== shownQuery) return reload()
    const requestNumber = ++latestRequestNumber
    const pages: Raw[][] = []
    loading.value = true
    error.value = undefined
    try {
      for (pageNo.value = 1; pageNo.value < nextPage; pageNo.value += 1) {
        pages.push(await fetchPage())
        if (requestNumber !== latestRequestNumber) return
      }
      dataSource.value = joinPages(pages)
    } finally {
      if (requestNumber === latestRequestNumber) {
        pageNo.value = nextPage - 1
        loading.value = false
      }
    }
  }

  /** Loads the next page, or retries the one that failed. */
  async function getNextPage(): Promise<void> {
    if (loading.value) return
    if (queryParam.value !== shownQuery) await reload()
    else if (error.value) await load(pageNo.value)
    else if (hasMore.value) await load(nextPage)
  }

  /** Changes the filter without reloading the list. */
  function mergeQueryParam(fields: Partial<Request>): void {
    queryParam.value = { ...queryParam.value, ...fields }
  }

  async function setQueryParam(fields: Partial<Request>): Promise<void> {
    mergeQueryParam(fields)
    await reload()
  }

  /** Removes a row from the screen, not from the backend. */
  function removeItem(index: number): void {
    dataSource.value.splice(index, 1)
  }

  function reset(): void {
    queryParam.value = shownQuery = { ...options.queryParam }
    clear()
  }

  return {
    dataSource,
    pageNo,
    pageSize,
    queryParam,
    hasMore,
    loading,
    error,
    reload,
    refetch,
    getNextPage,
    mergeQueryParam,
    setQueryParam,
    removeItem,
    reset,
  }
}
