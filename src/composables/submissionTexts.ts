// What the user reads about a submission that `useCommitment` makes.
import { formatMoment } from '@/utils/format'
import { isRecent } from './submissions'
import type { Submission } from './submissions'

/** `action` is what the user does ("提交点价"), `resultPage` the name of the page that shows the result ("点价记录"). */
export function submissionTexts(action: string, resultPage: string) {
  /** Of "提交点价" only "点价", because the questions say "提交" themselves. */
  const record = action.replace(/^(提交|保存|新增|添加)/, '')
  /** A submission may be from another day, if the app was closed before the response. */
  const when = ({ sentAt }: Submission) => (isRecent(sentAt) ? '刚刚' : formatMoment(sentAt, 'M月D日'))

  return {
    succeeded: `${action}成功`,
    succeededAfterLeaving: `${action}成功，请到“${resultPage}”查看`,
    failed: `${action}失败，请重试`,
    unknown: `没有收到${action}的结果，可能已经成功。请先到“${resultPage}”查看，不要重复${action}。`,

    // Nothing was sent.
    offline: `网络连接不上，还没有${action}，请检查信号后再试`,
    left: `您已离开页面，这一次没有${action}`,
    closed: `您已返回，这一次没有${action}`,
    tooLate: `等的时间太长，这一次没有${action}，请再试一次`,

    checking: '还没有收到结果，正在核对。您可以先返回。',
    askUnknown: (previous: Submission) =>
      `您${when(previous)}提交的${record}没有收到结果，可能已经成功，可以先到“${resultPage}”查看。现在还要提交吗？`,
    askSame: (previous: Submission) => `您${when(previous)}提交过同样的${record}，确定再提交一次吗？`,
    askDifferent: (previous: Submission) => `您${when(previous)}提交的${record}已经成功，内容与这一次不同。确定再提交一次吗？`,
  }
}
