/** So many at once that as a rule one page holds them all. */
const pageSize = 50

interface Wanted<Row> {
  ids: string[]
  idOf: (row: Row) => string
  /** Nothing where the backend refuses to tell. */
  fetchPage: (page: { pageNo: number; pageSize: number }) => Promise<Row[] | null | undefined>
}

/**
 * How some rows of a long list stand now, by their ids, with as few questions as bring them. One that is missing isn't in that list
 * any more. Nothing where that was refused.
 */
export async function refetchRows<Row>({ ids, idOf, fetchPage }: Wanted<Row>): Promise<Map<string, Row> | undefined> {
  const rows = new Map<string, Row>()
  // A page that brings nothing new is the end, however many rows the backend gives at once.
  for (let pageNo = 1, before = -1; before < rows.size && !ids.every((id) => rows.has(id)); pageNo += 1) {
    before = rows.size
    const page = await fetchPage({ pageNo, pageSize })
    if (!page) return undefined
    for (const row of page) rows.set(idOf(row), row)
  }
  return rows
}
