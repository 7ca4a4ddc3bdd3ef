// The messages and questions that `useCommitment` shows about a submission.
import { formatMoment } from '@/utils/format'
import type { NoResponse } from '@/utils/noResponse'
import { isRecent } from './submissions'
import type { Submission } from './submissions'

/**
 * `action` is what the user does ("提交点价"), `resultPageTitle` the title of the page that shows the result ("点价记录"). If no page
 * shows it, the texts don't tell the user to look for it.
 */
export function submissionTexts(action: string, resultPageTitle?: string) {
  /** The action without its verb: "点价" for "提交点价". The questions below already contain "提交". */
  const actionNoun = action.replace(/^(提交|保存|新增|添加)/, '')
  /** Returns when the submission was sent: "刚刚" (just now), or the day if that was more than ten minutes ago. */
  const formatSentAt = ({ sentAt }: Submission) => (isRecent(sentAt) ? '刚刚' : formatMoment(sentAt, 'M月D日'))

  /** `nextStep` is what the user must do on the page that shows the result: "签署合同". */
  const directToResult = (nextStep = '查看') => (resultPageTitle ? `，请到“${resultPageTitle}”${nextStep}` : '')
  const nameEarlier = (subject?: string) => `先前的${action}${subject ? `（${subject}）` : ''}`

  return {
    succeeded: `${action}成功`,
    failed: `${action}失败，请重试`,
    unknownOutcome: `没有收到${action}的结果，可能已经成功。请先到“${resultPageTitle}”查看，不要重复${action}。`,
    unsent: ({ message }: NoResponse) => `还没有${action}。${message}`,
    /** Shown if this submission wasn't sent because the previous one has already succeeded. */
    declined: (nextStep?: string) => `这一次没有${action}。先前的${action}已经成功${directToResult(nextStep)}。`,

    // Shown after the user has left the page of the submission. "先前的" (the earlier) distinguishes it from submissions of the open page.
    earlierSucceeded: (subject?: string, nextStep?: string) => `${nameEarlier(subject)}已经成功${directToResult(nextStep)}`,
    earlierFailed: (reason: string, subject?: string) => `${nameEarlier(subject)}没有成功：${reason}`,
    /** Doesn't name the action, because the stored submission lacks it, and several actions can share a key. */
    previousUnknown: `先前的提交没有收到结果，可能已经成功${directToResult()}`,
    earlierUnknown: (advice: string, subject?: string) => `${nameEarlier(subject)}：${advice}`,

    checking: '还没有收到结果，正在核对。您可以先返回。',
    /** The submission waits for the outcome of the previous one. Leaving the page would cancel it. */
    checkingPrevious: `正在核对上一次提交的结果，这一次还没有${action}，请稍等。`,
    unknownOutcomeQuestion: (previous: Submission) =>
      `您${formatSentAt(previous)}提交的${actionNoun}没有收到结果，可能已经成功${resultPageTitle ? `，可以先到“${resultPageTitle}”查看` : ''}。现在还要提交吗？`,
    sameInputQuestion: (previous: Submission) => `您${formatSentAt(previous)}提交过同样的${actionNoun}，确定再提交一次吗？`,
    differentInputQuestion: (previous: Submission) =>
      `您${formatSentAt(previous)}提交的${actionNoun}已经成功，内容与这一次不同。确定再提交一次吗？`,
  }
}
