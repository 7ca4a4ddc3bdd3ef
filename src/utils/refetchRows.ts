/** Large enough that one request is usually sufficient. */
const pageSize = 50

interface RefetchOptions<Row> {
  ids: string[]
  getRowId: (row: Row) => string
  /** Resolves with null or undefined if the backend refuses. */
  fetchPage: (page: { pageNo: number; pageSize: number }) => Promise<Row[] | null | undefined>
}

/**
 * Fetches the current state of some rows of a long list with as few requests as possible, and returns them by id. A row that is missing
 * in the result isn't in the list any more. Returns undefined if the backend refuses.
 */
export async function refetchRows<Row>({ ids, getRowId, fetchPage }: RefetchOptions<Row>): Promise<Map<string, Row> | undefined> {
  const rows = new Map<string, Row>()
  // Stop after a page without new rows. A short page may not be the last one: the backend may return fewer rows than requested.
  for (let pageNo = 1, previousSize = -1; previousSize < rows.size && !ids.every((id) => rows.has(id)); pageNo += 1) {
    previousSize = rows.size
    const page = await fetchPage({ pageNo, pageSize })
    if (!page) return undefined
    for (const row of page) rows.set(getRowId(row), row)
  }
  return rows
}
