// What the backend makes of an identity check, wherever it was begun.
import type { Reply } from '@/api/common/request'
import { manualReview } from '@/api/user'
import { navigateBack, onShow, useIsOnTop } from '@/navigation'
import { useUserStore } from '@/store/user.store'
import { clickOnce } from '@/utils/clickOnce'
import { alert, confirm, toast } from '@/utils/feedback'
import { isSuccess } from '@/utils/isOk'
import { NoAnswer } from '@/utils/noAnswer'
import { failureText, showFailure } from '@/utils/showFailure'
import { useCommitment } from './useCommitment'
import { useLoad } from './useLoad'
import { usePersonalRequest } from './usePersonalRequest'

/** The backend can't tell; a person may. */
const doubtful = ['202', '203', '205', '209']
/** No further attempt for now. */
const final = ['418', '420']

export function useRealName() {
  const user = useUserStore()
  const forPerson = usePersonalRequest()
  // The user may have been checked long ago, or a review may have ended.
  const { result, error, load } = useLoad(() => forPerson(() => user.isVerified()))
  const isOnTop = useIsOnTop()

  /** The way back closes the message too, and then has left the page already. */
  async function leaveWith(message: string): Promise<void> {
    await alert(message)
    if (isOnTop()) await navigateBack()
  }

  // The app may come to the front again while the message is still open.
  const tellReview = clickOnce(() => leaveWith('您已提交人工审核，将在24小时内处理！'))

  // While somebody looks at the papers nothing else can be handed in.
  onShow(async () => {
    await load()
    if (user.userInfo.blockFlag) await tellReview()
  })

  const review = useCommitment({
    key: 'reviewRealName',
    action: '提交人工审核',
    resultPage: '实名认证',
    // Another photo is no other wish.
    compareBy: () => 'review',
    send: (papers: object) => manualReview(papers),
    accepts: isSuccess,
    findResult: async () => (await user.getUserInfo()).blockFlag,
    onSuccess: () => {
      user.userInfo.blockFlag = true
      return tellReview()
    },
  })

  /** Nothing where no answer came and the user has passed all the same; the page then shows it. */
  async function runCheck<Outcome>(check: () => Promise<Outcome>): Promise<Outcome | undefined> {
    try {
      return await check()
    } catch (failure) {
      if (failure instanceof NoAnswer && (await user.isVerified().catch(() => false))) return void toast('认证成功')
      throw failure
    }
  }

  /** Tells a refusal and offers what can be done about it; `papers` go to whoever looks at them. */
  async function showRefusal(reply: Reply, papers: object): Promise<void> {
    const { code } = reply
    const message = failureText(reply)
    if (final.includes(String(code))) return leaveWith(message)
    if (!doubtful.includes(String(code))) return void (await confirm({ content: message, confirmText: '重新填写' }))
    // Whoever has shown their face needn't do so again because an answer got lost.
    while (await confirm({ content: message, confirmText: '人工审核' })) {
      try {
        return await review(papers)
      } catch (failure) {
        showFailure(failure)
      }
    }
  }

  return { result, error, load, runCheck, showRefusal }
}
