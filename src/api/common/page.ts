/** How gateway lists are asked for page by page; `pageNo` counts from 1. */
export interface PageRequest {
  page: { pageNo: number; pageSize: number }
}

export interface PagedList<Row> {
  list: Row[]
  total: number
}
