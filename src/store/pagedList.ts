// A list that comes page by page. One load at a time; what an older question brings too late is dropped; a load that
// failed says so and can be tried again.
import { ref, shallowRef } from 'vue'
import type { Ref } from 'vue'
import type { Reply } from '@/api/common/request'
import { isOk } from '@/utils/isOk'
import { NoAnswer } from '@/utils/noAnswer'
import { onceConnected } from '@/utils/onceConnected'

export type RowsOf<Data> = Data extends { list: (infer Row)[] } ? Row : never

export interface ListOptions<Request extends object, Data, Raw, Row> {
  queryFunc: (request: Request) => Promise<Reply<Data>>
  /** Goes with every page: filters, order, the state that a tab stands for. */
  queryParam?: Partial<Request>
  /** Where the rows are, if not in `list`. */
  dataMap?: (data: Data) => Raw[] | null | undefined
  /** How many rows there are in all. Without it, or with 0, a page that isn't full is the last one. */
  totalMap?: (data: Data) => number | undefined
  /** By what a row is known again, if not by its `id`. */
  idOf?: (row: Raw) => unknown
  /** Makes a row ready to be shown. */
  mapFunc?: (row: Raw) => Row
  /** The field in which the page is asked for. */
  page?: string
  pageSize?: number
}

/** What a control needs of a list to show it. */
export interface PagedList<Row> {
  readonly dataSource: Row[]
  readonly hasMore: boolean
  readonly loading: boolean
  /** Why the last load failed. */
  readonly error: unknown
  reload: () => Promise<void>
  getNextPage: () => Promise<void>
}

export function pagedList<Request extends object, Data, Raw = RowsOf<Data>, Row = Raw>(options: ListOptions<Request, Data, Raw, Row>) {
  const {
    queryFunc,
    dataMap = (data: Data) => (data as { list?: Raw[] }).list,
    idOf = (row: Raw) => (row as { id?: unknown } | null)?.id,
    mapFunc = (row: Raw) => row as unknown as Row,
    totalMap,
    page = 'page',
  } = options

  const dataSource = ref([]) as Ref<Row[]>
  /** The page asked for last, from 1. */
  const pageNo = ref(1)
  const pageSize = ref(options.pageSize ?? 10)
  const queryParam = shallowRef<Partial<Request>>({ ...options.queryParam })
  const hasMore = ref(true)
  const loading = ref(false)
  const error = shallowRef<unknown>()

  /** The ids of the rows that have come, and how many came. */
  const known = new Set<string>()
  let come = 0
  let total = 0
  let latest = 0
  let next = 1
  let shownFor = queryParam.value

  async function fetchPage(): Promise<Raw[]> {
    const position = { pageNo: pageNo.value, pageSize: pageSize.value }
    const reply = await queryFunc({ [page]: position, ...queryParam.value } as Request)
    const { data } = reply
    const rows = data && dataMap(data)
    total = Number(data && totalMap?.(data)) || 0
    // Some refusals come with an empty page, which would pass for an empty list.
    if (!rows?.length && !isOk(reply)) throw reply
    // So would a text, or a list without the record that should hold it.
    if (!rows && data && (typeof data !== 'object' || Array.isArray(data))) throw new TypeError('The reply brings no rows')
    return rows || []
  }

  /**
   * What comes in at the top while somebody scrolls moves the last rows of a page to the next one. They came twice, and are
   * there once.
   */
  function join(page: Raw[]): Row[] {
    const ids = page.map((row) => String(idOf(row) ?? JSON.stringify(row)))
    const added = page.filter((_, place) => !known.has(ids[place]))
    for (const id of ids) known.add(id)
    come += page.length
    hasMore.value = total ? page.length > 0 && come < total : page.length === pageSize.value
    return added.map((row) => mapFunc(row))
  }

  function joinAll(pages: Raw[][]): Row[] {
    known.clear()
    come = 0
    return pages.flatMap(join)
  }

  async function load(number: number): Promise<void> {
    const turn = ++latest
    pageNo.value = number
    loading.value = true
    error.value = undefined
    try {
      const rows = await fetchPage()
      if (turn !== latest) return
      dataSource.value = number === 1 ? joinAll([rows]) : [...dataSource.value, ...join(rows)]
      next = number + 1
    } catch (failure) {
      if (turn !== latest) return
      // A refusal, which is no Error, may mean that the rows are gone: nobody should act on them. Without an answer they stay.
      if (number === 1 && !(failure instanceof Error)) dataSource.value = []
      error.value = failure
      if (failure instanceof NoAnswer) onceConnected(tryAgain)
    } finally {
      if (turn === latest) loading.value = false
    }
  }

  const tryAgain = async () => error.value && getNextPage()

  function clear(): void {
    latest += 1
    next = 1
    dataSource.value = []
    hasMore.value = true
    loading.value = false
    error.value = undefined
  }

  async function reload(): Promise<void> {
    // Rows of another filter would pass for an answer to this one.
    if (queryParam.value !== shownFor) clear()
    shownFor = queryParam.value
    await load(1)
  }

  /** How the rows that are there stand now; whoever has scrolled keeps the place. Without an answer they stay as they are. */
  async function renew(): Promise<void> {
    if (loading.value || next === 1) return
    if (queryParam.value !== shownFor) return reload()
    const turn = ++latest
    const pages: Raw[][] = []
    loading.value = true
    error.value = undefined
    try {
      for (pageNo.value = 1; pageNo.value < next; pageNo.value += 1) {
        pages.push(await fetchPage())
        if (turn !== latest) return
      }
      dataSource.value = joinAll(pages)
    } finally {
      if (turn === latest) {
        pageNo.value = next - 1
        loading.value = false
      }
    }
  }

  /** After a failure the same page again. */
  async function getNextPage(): Promise<void> {
    if (loading.value) return
    if (queryParam.value !== shownFor) await reload()
    else if (error.value) await load(pageNo.value)
    else if (hasMore.value) await load(next)
  }

  /** Changes the question for a later load. */
  function mergeQueryParam(fields: Partial<Request>): void {
    queryParam.value = { ...queryParam.value, ...fields }
  }

  async function setQueryParam(fields: Partial<Request>): Promise<void> {
    mergeQueryParam(fields)
    await reload()
  }

  /** Takes a row off the screen only. */
  function removeItem(index: number): void {
    dataSource.value.splice(index, 1)
  }

  function reset(): void {
    queryParam.value = shownFor = { ...options.queryParam }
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
    renew,
    getNextPage,
    mergeQueryParam,
    setQueryParam,
    removeItem,
    reset,
  }
}
