/** The records were submitted or approved, so they are read-only. */
const readOnlyStatuses = ['已提交', '审核中', '审核通过']

const reasons: Record<string, string> = {
  已提交: '该产季的土地信息已提交，等待审核',
  审核中: '该产季的土地信息正在审核',
}

/**
 * What the user can do with a season's land records, by the review status. The status is a Chinese text and may be missing.
 */
export function getReviewState(status = '') {
  return {
    canSubmit: status !== '审核通过',
    allStatus: readOnlyStatuses.includes(status) ? '2' : '1',
    /** Why there are no records to open yet. */
    reason: reasons[status] ?? (status ? `该产季的土地信息${status}` : '该产季还没有土地信息'),
  }
}
