/** Handed in, or through: the records of the season are only to be read. */
const handedIn = ['已提交', '审核中', '审核通过']

const reasons: Record<string, string> = {
  已提交: '该产季的土地信息已提交，等待审核',
  审核中: '该产季的土地信息正在审核',
}

/** What the review of a season's land allows, by its text, which may be missing. */
export function gatherState(status = '') {
  return {
    canSubmit: status !== '审核通过',
    allStatus: handedIn.includes(status) ? '2' : '1',
    /** Why there is nothing to open yet. */
    reason: reasons[status] ?? (status ? `该产季的土地信息${status}` : '该产季还没有土地信息'),
  }
}
