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

/** Calls in their order, each answered by the test. */
let calls: {
  request: Request
  answer: (rows: number, code?: string, first?: number) => Promise<void>
  fail: (reason: unknown) => Promise<void>
}[]
const settled = () => new Promise<void>((resolve) => setTimeout(resolve))

const queryFunc = (request: Request) =>
  new Promise<Reply<{ books: Load[] } | null>>((resolve, reject) => {
    calls.push({
      request,
      answer: (rows, code = '10000', first = (request.page.pageNo - 1) * 10) => {
        const books = Array.from({ length: rows }, (_, index) => ({ id: first + index }))
        resolve({ code, message: '系统繁忙', data: rows || code === '10001' ? { books } : null })
        return settled()
      },
      fail: (reason) => {
        reject(reason)
        return settled()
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
  setActivePinia(createPinia())
  calls = []
})

test('a list that knows its length ends there, and goes on while it is short of it', async () => {
  const store = createPageStore({ id: 'countedStore', queryFunc, dataMap: (data) => data?.books, totalMap: () => 13 })()
  store.reload()
  await calls[0].answer(8)
  expect(store.hasMore).toBe(true)
  store.getNextPage()
  await calls[1].answer(5)
  expect([store.dataSource.length, store.hasMore]).toEqual([13, false])
})

test('pages follow one another until one isn’t full', async () => {
  const store = useLoadStore()
  store.reload()
  await calls[0].answer(10)
  store.getNextPage()
  store.getNextPage()
  await calls[1].answer(3)
  expect(store.dataSource).toHaveLength(13)
  expect(store.dataSource[12]).toBe('No. 12')

  store.getNextPage()
  expect(calls.map(({ request }) => request)).toEqual([
    { page: { pageNo: 1, pageSize: 10 }, status: 'open' },
    { page: { pageNo: 2, pageSize: 10 }, status: 'open' },
  ])
  store.removeItem(0)
  expect(store.dataSource[0]).toBe('No. 1')
})

test('a row that a new one has moved to the next page is there once, and the pages after it still come', async () => {
  const store = createPageStore({ id: 'growingStore', queryFunc, dataMap: (data) => data?.books, totalMap: () => 21 })()
  store.reload()
  await calls[0].answer(10)
  store.getNextPage()
  await calls[1].answer(10, '10000', 9)
  expect([store.dataSource.map(({ id }) => id), store.hasMore]).toEqual([Array.from({ length: 19 }, (_, id) => id), true])
  store.refetch()
  await calls[2].answer(10)
  await calls[3].answer(10, '10000', 8)
  expect([store.dataSource.length, store.hasMore]).toEqual([18, true])
})

test('rows that are there are asked for again, and stay when that fails', async () => {
  const store = useLoadStore()
  store.reload()
  await calls[0].answer(10)
  store.getNextPage()
  await calls[1].answer(10)
  store.refetch()
  await calls[2].answer(10)
  await calls[3].answer(4)
  expect([store.dataSource.length, store.hasMore, store.loading]).toEqual([14, false, false])

  const renewed = store.refetch()
  calls[4].fail(new Error('offline'))
  await expect(renewed).rejects.toThrow('offline')
  expect([store.dataSource.length, store.loading]).toEqual([14, false])
})

test('what an older filter brings too late is dropped', async () => {
  const store = useLoadStore()
  store.reload()
  await calls[0].answer(10)
  store.getNextPage()

  store.mergeQueryParam({ depot: '7' })
  expect(calls).toHaveLength(2)
  store.setQueryParam({ status: 'done' })
  expect(store.dataSource).toEqual([])
  expect(calls[2].request).toEqual({ page: { pageNo: 1, pageSize: 10 }, status: 'done', depot: '7' })
  await calls[2].answer(2)
  await calls[1].answer(10)
  expect(store.dataSource).toEqual(['No. 0', 'No. 1'])
  expect([store.hasMore, store.loading]).toEqual([false, false])
})

test('rows of two filters never stand in one list', async () => {
  const store = useLoadStore()
  store.reload()
  await calls[0].answer(10)
  store.mergeQueryParam({ status: 'done' })
  store.getNextPage()
  await calls[1].answer(2)
  expect(calls[1].request).toEqual({ page: { pageNo: 1, pageSize: 10 }, status: 'done' })
  expect(store.dataSource).toHaveLength(2)
})

test('a load that failed says so and is tried again', async () => {
  const store = useLoadStore()
  store.reload()
  const lost = new Error('offline')
  await calls[0].fail(lost)
  expect([store.error, store.loading, store.hasMore]).toEqual([lost, false, true])

  store.getNextPage()
  expect(store.error).toBeUndefined()
  await calls[1].answer(10)
  store.getNextPage()
  await calls[2].answer(0, '10001')
  expect(store.error).toMatchObject({ message: '系统繁忙' })
  expect(store.dataSource).toHaveLength(10)

  store.getNextPage()
  await calls[3].answer(0, '200')
  expect([store.error, store.hasMore]).toEqual([undefined, false])
  expect(calls.map(({ request }) => request.page.pageNo)).toEqual([1, 1, 2, 2])
})

test('nothing of an account stays, nor arrives later', async () => {
  const store = useLoadStore()
  store.setQueryParam({ depot: '7' })
  await calls[0].answer(10)
  store.getNextPage()
  resetAccount()
  await calls[1].answer(10)
  expect(store).toMatchObject({ dataSource: [], queryParam: { status: 'open' }, hasMore: true, loading: false })
})
