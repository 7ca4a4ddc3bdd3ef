/** Paging fields of a gateway request; `pageNo` starts at 1. */
export interface PageRequest {
  page: { pageNo: number; pageSize: number }
}

export interface PagedList<Row> {
  list: Row[]
  /** Number of rows on all pages. */
  total: number
}
