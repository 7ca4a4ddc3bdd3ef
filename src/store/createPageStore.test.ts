/*
 * Tests the paging rules of stores made by `createPageStore` against a fake backend. Each request
 * the store sends is recorded in `requests` and stays pending until the test answers it, so a test
 * decides the order of the responses. The tests then compare the rows, flags and recorded
 * requests.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test } from 'vitest'
import type { Reply } from '@/api/common/request'
import { createPageStore } from './createPageStore'
import { resetAccount } from './resetAccount'

interface Load {
  id: number
}
interface Request {
  page: { pageNo: number; pageSize: number }
  status?: string
  depot?: string
}

/** All requests, the oldest first. Each test sends the responses itself. */
let requests: {
  request: Request
  respond: (rowCount: number, code?: string, firstId?: number) => Promise<void>
  fail: (reason: unknown) => Promise<void>
}[]
/**
 * A timer runs after the pending promise callbacks, so the store has handled the response by the
 * time this resolves.
 */
const waitForUpdate = () => new Promise<void>((resolve) => setTimeout(resolve))

const queryFunc = (request: Request) =>
  new Promise<Reply<{ books: Load[] } | null>>((resolve, reject) => {
    requests.push({
      request,
      // By default the ids continue across full pages: page 2 starts at id 10. Pass `firstId` to
      // simulate rows that have shifted.
      respond: (rowCount, code = '10000', firstId = (request.page.pageNo - 1) * 10) => {
        const books = Array.from({ length: rowCount }, (_, index) => ({ id: firstId + index }))
        // An empty reply has `data: null`, except with the code 10001, which comes with an empty
        // list. So a failure has to be recognised by its code, not by missing data.
        resolve({ code, message: '系统繁忙', data: rowCount || code === '10001' ? { books } : null })
        return waitForUpdate()
      },
      fail: (reason) => {
        reject(reason)
        return waitForUpdate()
      },
    })
  })

const useLoadStore = createPageStore({
  id: 'loadStore',
  queryFunc,
  queryParam: { status: 'open' },
  dataMap: (data) => data?.books,
  mapFunc: ({ id }) => `No. ${id}`,
})

beforeEach(() => {
  // The tests share `useLoadStore` and its id. A new Pinia gives each test a store without the
  // rows of the previous one.
  setActivePinia(createPinia())
  requests = []
})

test('with a total, the list ends when all rows are loaded, even if a page isn’t full', async () => {
  const store = createPageStore({ id: 'countedStore', queryFunc, dataMap: (data) => data?.books, getTotal: () => 13 })()
  store.reload()
  await requests[0].respond(8)
  // Page 1 has 8 rows instead of 10, but 8 is less than the total of 13, so there is more to load.
  expect(store.hasMore).toBe(true)
  store.getNextPage()
  await requests[1].respond(5)
  expect([store.dataSource.length, store.hasMore]).toEqual([13, false])
})

test('without a total, the list ends with a page that isn’t full', async () => {
  const store = useLoadStore()
  store.reload()
  await requests[0].respond(10)
  store.getNextPage()
  // This second call comes while page 2 is still loading and must not send a request. The list of
  // requests below proves it.
  store.getNextPage()
  await requests[1].respond(3)
  expect(store.dataSource).toHaveLength(13)
  expect(store.dataSource[12]).toBe('No. 12')

  store.getNextPage()
  expect(requests.map(({ request }) => request)).toEqual([
    { page: { pageNo: 1, pageSize: 10 }, status: 'open' },
    { page: { pageNo: 2, pageSize: 10 }, status: 'open' },
  ])
  store.removeItem(0)
  expect(store.dataSource[0]).toBe('No. 1')
})

test('a row that a new record moved to the next page isn’t repeated, and later pages are loaded', async () => {
  const store = createPageStore({ id: 'growingStore', queryFunc, dataMap: (data) => data?.books, getTotal: () => 21 })()
  store.reload()
  await requests[0].respond(10)
  store.getNextPage()
  // Page 2 starts with id 9, which page 1 already contained. Of the 20 rows received, 19 are kept,
  // and 19 is below the total of 21.
  await requests[1].respond(10, '10000', 9)
  expect([store.dataSource.map(({ id }) => id), store.hasMore]).toEqual([Array.from({ length: 19 }, (_, id) => id), true])
  store.refetch()
  await requests[2].respond(10)
  // Refetching requests both loaded pages again. Ids 0 to 9 and 8 to 17 overlap by two, which
  // leaves 18 rows.
  await requests[3].respond(10, '10000', 8)
  expect([store.dataSource.length, store.hasMore]).toEqual([18, true])
})

test('refetch updates all shown rows, and keeps them if it fails', async () => {
  const store = useLoadStore()
  store.reload()
  await requests[0].respond(10)
  store.getNextPage()
  await requests[1].respond(10)
  store.refetch()
  await requests[2].respond(10)
  await requests[3].respond(4)
  expect([store.dataSource.length, store.hasMore, store.loading]).toEqual([14, false, false])

  const refetched = store.refetch()
  // Not awaited, because the rejection of `refetched` needs its handler from the next line first.
  // Otherwise it would be reported as unhandled.
  requests[4].fail(new Error('offline'))
  await expect(refetched).rejects.toThrow('offline')
  expect([store.dataSource.length, store.loading]).toEqual([14, false])
})

test('ignores the late response to a previous filter', async () => {
  const store = useLoadStore()
  store.reload()
  await requests[0].respond(10)
  store.getNextPage()

  // Merging a filter sends nothing: the two requests are page 1 and the pending page 2.
  store.mergeQueryParam({ depot: '7' })
  expect(requests).toHaveLength(2)
  store.setQueryParam({ status: 'done' })
  expect(store.dataSource).toEqual([])
  expect(requests[2].request).toEqual({ page: { pageNo: 1, pageSize: 10 }, status: 'done', depot: '7' })
  await requests[2].respond(2)
  // The old filter's page 2 arrives last and must change neither the rows nor the flags.
  await requests[1].respond(10)
  expect(store.dataSource).toEqual(['No. 0', 'No. 1'])
  expect([store.hasMore, store.loading]).toEqual([false, false])
})

test('a list never mixes the rows of two filters', async () => {
  const store = useLoadStore()
  store.reload()
  await requests[0].respond(10)
  store.mergeQueryParam({ status: 'done' })
  // After a filter change, the next page is page 1 again and its 2 rows replace the 10 old ones.
  store.getNextPage()
  await requests[1].respond(2)
  expect(requests[1].request).toEqual({ page: { pageNo: 1, pageSize: 10 }, status: 'done' })
  expect(store.dataSource).toHaveLength(2)
})

test('shows a failure and can be retried', async () => {
  const store = useLoadStore()
  store.reload()
  const failure = new Error('offline')
  await requests[0].fail(failure)
  expect([store.error, store.loading, store.hasMore]).toEqual([failure, false, true])

  // A failed page isn't counted as loaded, so this requests page 1 again.
  store.getNextPage()
  expect(store.error).toBeUndefined()
  await requests[1].respond(10)
  store.getNextPage()
  await requests[2].respond(0, '10001')
  expect(store.error).toMatchObject({ message: '系统繁忙' })
  expect(store.dataSource).toHaveLength(10)

  store.getNextPage()
  // The code 200 also means success, so the empty reply ends the list instead of showing an error.
  await requests[3].respond(0, '200')
  expect([store.error, store.hasMore]).toEqual([undefined, false])
  expect(requests.map(({ request }) => request.page.pageNo)).toEqual([1, 1, 2, 2])
})

test('signing out removes the rows, and a late response adds none', async () => {
  const store = useLoadStore()
  store.setQueryParam({ depot: '7' })
  await requests[0].respond(10)
  store.getNextPage()
  resetAccount()
  await requests[1].respond(10)
  expect(store).toMatchObject({ dataSource: [], queryParam: { status: 'open' }, hasMore: true, loading: false })
})
