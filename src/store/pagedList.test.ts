/*
 * Checks when a paged list stops loading and which rows it treats as repeated. `scrollToEnd` plays
 * the user: it loads the first page and asks for the next one until `hasMore` is false, with a
 * fake backend serving the given pages. The tests then compare the collected rows with those
 * expected.
 */
import { expect, test, vi } from 'vitest'
import type { CooperationAgreement } from '@/api/grainBank'
import type { Reply } from '@/api/common/request'
import { getProtocolKey } from './bank.store'
import { createPagedList } from './pagedList'
import type { ListOptions } from './pagedList'

interface Request {
  page: { pageNo: number }
}

/** Loads all pages of a list, two rows each. If the list requests more pages, the backend returns the last one again. */
async function scrollToEnd<Row>(pages: Row[][], options: Partial<ListOptions<Request, { list: Row[] }, Row, Row>> = {}) {
  const queryFunc = vi.fn(async ({ page }: Request): Promise<Reply<{ list: Row[] }>> => ({
    code: '10000',
    data: { list: pages[page.pageNo - 1] ?? pages.at(-1)! },
  }))
  const list = createPagedList<Request, { list: Row[] }, Row>({ queryFunc, pageSize: 2, ...options })
  await list.reload()
  // The limit of 20 requests makes a list that never ends fail its test instead of hanging it.
  while (list.hasMore.value && queryFunc.mock.calls.length < 20) await list.getNextPage()
  return { list, queryFunc }
}

const rowsWithIds = (...ids: number[]) => ids.map((id) => ({ id }))

test.each([
  ['without a total', {}],
  ['with a total that is too high', { getTotal: () => 99 }],
])('a repeated last page ends the list, also after it was refetched, %s', async (_, options) => {
  const { list, queryFunc } = await scrollToEnd([rowsWithIds(1, 2), rowsWithIds(3, 4)], options)
  // Page 2 is full, or 4 rows are fewer than 99, so a third request follows. It returns 3 and 4
  // again, which ends the list.
  expect([list.dataSource.value, queryFunc.mock.calls.length]).toEqual([rowsWithIds(1, 2, 3, 4), 3])
  await list.refetch()
  expect([list.dataSource.value, list.hasMore.value]).toEqual([rowsWithIds(1, 2, 3, 4), false])
})

test('a page with known and new rows doesn’t end the list', async () => {
  // Page 2 brings only row 3 as new, but its two received rows fill the page, so page 3 is still
  // requested.
  const { list } = await scrollToEnd([rowsWithIds(1, 2), rowsWithIds(2, 3), rowsWithIds(4)])
  expect(list.dataSource.value).toEqual(rowsWithIds(1, 2, 3, 4))
})

test.each(['', 0, null, undefined])('rows with the id %j are different rows', async (id) => {
  const products = ['春耕贷', '粮食贷', '仓单贷'].map((name) => ({ id, name }))
  // A falsy id can't identify a row, so its JSON text does; the names keep the three apart.
  const { list } = await scrollToEnd([products.slice(0, 2), products.slice(2)])
  expect(list.dataSource.value).toEqual(products)
})

test('a cooperation agreement and a change with the same id are both shown', async () => {
  const protocols = ['XY-2026-1-1', 'XY-2026-2', 'XY-2026-1'].map((protocolCode) => ({ id: '7', protocolCode }) as CooperationAgreement)
  // By `id` alone, the third row would be dropped as a repetition of the first page's '7'.
  const { list } = await scrollToEnd([protocols.slice(0, 2), protocols.slice(2)], { getRowId: getProtocolKey })
  expect(list.dataSource.value).toEqual(protocols)
})
