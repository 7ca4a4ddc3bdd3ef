/*
 * Runs the pick list against scripted pages: loading, ticking, confirming, cancelling and removing
 * rows. Rows can shift between requests while the list loads, so several tests repeat rows across
 * pages and expect each row once. Ticks become the confirmed `itemList` only through `confirm`.
 */
import { expect, it, vi } from 'vitest'
import { confirm, toast } from '@/utils/feedback'
import { usePickList } from './usePickList'

vi.mock('@/utils/feedback')

const rows = (from: number, to: number) => Array.from({ length: to - from + 1 }, (_, index) => ({ id: from + index }))
const page = (records: { id: number }[], total = 25) => ({ code: 200, message: '', data: { records, total } })

it('confirms rows from several pages, drops cancelled ticks, and allows at most twenty rows', async () => {
  // After the first page was loaded, a new row is added at the top, so the last row of page 1 is repeated on page 2.
  const replies = [page(rows(1, 10)), page(rows(10, 19), 26), page(rows(20, 25), 26), page([], 26)]
  // Replies are handed out in order, whatever page is requested.
  const list = usePickList(async () => replies.shift()!)
  list.open()
  await vi.waitFor(() => expect(list.orders).toHaveLength(10))
  list.toggleRow(3)
  while (!list.finish) await list.loadMore()
  // Page 2 adds only 9 new rows, because row 10 is repeated: 10 + 9 + 6 = 25. The total of 26 is
  // never reached, so the empty page has to end the loading.
  expect(list.orders).toHaveLength(25)
  expect(list.confirm()).toBe(true)
  expect(list.itemList).toEqual([{ id: 3 }])

  // Row 3 is still ticked, so these 20 rows make 21, one above the maximum.
  for (const { id } of rows(4, 23)) list.toggleRow(id)
  expect(list.confirm()).toBe(false)
  expect(toast).toHaveBeenCalledWith('最多选20个')
  list.cancel()
  expect(list.tickedRows).toEqual([{ id: 3 }])

  // The mocked `confirm` returns undefined by default, so the answer must be set before `remove`
  // is called.
  vi.mocked(confirm).mockResolvedValue(true)
  await list.remove(3)
  expect([list.itemList, list.tickedRows]).toEqual([[], []])
})

it('reloads an empty list when the sheet is opened again', async () => {
  const replies = [page([], 0), page(rows(1, 2), 2)]
  const list = usePickList(async () => replies.shift()!)
  list.open()
  await vi.waitFor(() => expect(list.finish).toBe(true))
  list.cancel()
  list.open()
  await vi.waitFor(() => expect(list.orders).toHaveLength(2))
})

it('keeps preselected rows, which the platform doesn’t list again', async () => {
  const list = usePickList(async () => page(rows(1, 2), 2), { preselected: rows(8, 9) })
  list.open()
  await vi.waitFor(() => expect(list.finish).toBe(true))
  list.toggleRow(1)
  list.confirm()
  expect(list.itemList).toEqual([...rows(8, 9), ...rows(1, 1)])

  list.open()
  // Unticks a preselected row: 9 and 1 stay chosen, while `orders` still holds 8, 9, 1 and 2.
  list.toggleRow(8)
  list.confirm()
  expect([list.itemList.length, list.orders.length]).toEqual([2, 4])
})

it('lists all rows if the second page repeats the first and a row was added in between', async () => {
  // The pages bring 10, 1 and 1 new rows, which makes 12.
  const replies = [page(rows(2, 11), 11), page(rows(1, 10), 12), page(rows(11, 12), 12)]
  const list = usePickList(async () => replies.shift()!, { firstPage: 0 })
  while (!list.finish) await list.loadMore()
  expect(list.orders).toHaveLength(12)
})

it('requests the same page again if the backend reported an error, and ignores a response that arrives after a reset', async () => {
  const replies = [{ code: 500, message: '系统繁忙', data: null }, page(rows(1, 2), 2)]
  const requestedPages: number[] = []
  const list = usePickList(async (number) => {
    requestedPages.push(number)
    return replies.shift() ?? page(rows(8, 9), 2)
  })
  await list.loadMore()
  expect(list.error).toMatchObject({ message: '系统繁忙' })
  await list.loadMore()
  expect([requestedPages, list.orders]).toEqual([[1, 1], rows(1, 2)])

  list.reset()
  // Not awaited, so that the reset comes while the request is still pending.
  const pendingRequest = list.loadMore()
  list.reset()
  await pendingRequest
  expect(list.orders).toEqual([])
})

it('adds new rows with every call, even if page 1 repeats page 0', async () => {
  const replies = [page(rows(1, 4), 6), page(rows(1, 4), 6), page(rows(5, 6), 6)]
  // Replies are looked up by page number here, so the second call must go on to page 2 to find
  // rows 5 and 6.
  const list = usePickList(async (number) => replies[number], { firstPage: 0 })
  await list.loadMore()
  await list.loadMore()
  expect([list.orders, list.finish]).toEqual([rows(1, 6), true])
})
