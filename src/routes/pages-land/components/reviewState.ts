/** Review statuses in which a season's land records are read-only: submitted, in review, approved. */
const readOnlyStatuses = ['已提交', '审核中', '审核通过']

const reasonsByStatus: Record<string, string> = {
  已提交: '该产季的土地信息已提交，等待审核',
  审核中: '该产季的土地信息正在审核',
}

/**
 * Returns what the user can do with a season's land records. `status` is the backend's review status, a Chinese text.
 */
export function getReviewState(status = '') {
  return {
    canSubmit: status !== '审核通过',
    allStatus: readOnlyStatuses.includes(status) ? '2' : '1',
    /** Explains why the farmer can't open the season's records yet. */
    reason: reasonsByStatus[status] ?? (status ? `该产季的土地信息${status}` : '该产季还没有土地信息'),
  }
}
