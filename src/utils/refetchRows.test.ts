/*
 * Runs `refetchRows` against a simulated backend with 70 rows, and checks both the rows it finds
 * and the number of pages it requests.
 */
import { expect, test } from 'vitest'
import { refetchRows } from './refetchRows'

const createIds = (from: number, to: number) => Array.from({ length: to - from }, (_, index) => String(from + index))

/** Simulates a backend that returns at most `maxRows` rows per page. */
function createBackend(rows: string[], maxRows: number) {
  const requestedPages: number[] = []
  const fetchPage = async ({ pageNo, pageSize }: { pageNo: number; pageSize: number }) => {
    requestedPages.push(pageNo)
    // The capped size also sets where a page starts: with a cap of 10, page 2 begins at row 10,
    // not 50, so no rows are skipped.
    const size = Math.min(pageSize, maxRows)
    return rows.slice((pageNo - 1) * size, pageNo * size)
  }
  return { requestedPages, fetchPage }
}

// Pages hold 50 rows unless the cap is lower. Row 40 is on the first page of 50, but on the fifth
// page of 10. For 'gone', two pages return all 70 rows, and the empty third one ends the search.
test.each([
  ['with one request', ['3', '40'], 100, 1],
  ['page by page, if the backend returns fewer rows', ['3', '40'], 10, 5],
  ['by reading all pages, if one was deleted', ['3', 'gone'], 100, 3],
])('finds rows %s', async (_, ids, maxRows, requestCount) => {
  const { requestedPages, fetchPage } = createBackend(createIds(0, 70), maxRows)
  const rows = await refetchRows({ ids, getRowId: (row) => row, fetchPage })
  expect([ids.filter((id) => rows!.has(id)), requestedPages.length]).toEqual([ids.filter((id) => id !== 'gone'), requestCount])
})

test('returns undefined if the backend refuses', async () => {
  expect(await refetchRows({ ids: ['1'], getRowId: String, fetchPage: async () => null })).toBeUndefined()
})
