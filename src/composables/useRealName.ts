// Handles the result of an identity check, and requests a review by the staff if the check can't decide.
import type { Reply } from '@/api/common/request'
import { manualReview } from '@/api/user'
import { navigateBack, onShow, useIsCurrentPage } from '@/navigation'
import { useUserStore } from '@/store/user.store'
import { clickOnce } from '@/utils/clickOnce'
import { alert, confirm, toast } from '@/utils/feedback'
import { isSuccess } from '@/utils/isOk'
import { NoResponse } from '@/utils/noResponse'
import { failureText, showFailure } from '@/utils/showFailure'
import { useCommitment } from './useCommitment'
import { useLoad } from './useLoad'
import { usePersonOnlyRequest } from './usePersonOnlyRequest'

/** Result codes of the identity check after which the user can request a review by the staff. */
const reviewableCodes = ['202', '203', '205', '209']
/** Result codes of the identity check after which the user can't try again for now. */
const blockingCodes = ['418', '420']

export function useRealName() {
  const user = useUserStore()
  const requestIfPerson = usePersonOnlyRequest()
  // First find out whether the user is already verified, by an earlier check or by the staff's review.
  const { result, error, load } = useLoad(() => requestIfPerson(() => user.isVerified()))
  const isCurrentPage = useIsCurrentPage()

  /** Shows a message, then leaves the page, unless the user has closed the message with the Back button and left already. */
  async function leaveWithMessage(message: string): Promise<void> {
    await alert(message)
    if (isCurrentPage()) await navigateBack()
  }

  // `clickOnce` prevents a second message if the page is shown again while the first one is open.
  const showReviewNotice = clickOnce(() => leaveWithMessage('您已提交人工审核，将在24小时内处理！'))

  // During a review (`blockFlag`), the user can't start another check.
  onShow(async () => {
    await load()
    if (user.userInfo.blockFlag) await showReviewNotice()
  })

  const requestReview = useCommitment({
    key: 'reviewRealName',
    action: '提交人工审核',
    resultPageTitle: '实名认证',
    // A request with another photo counts as the same submission.
    getInputToCompare: () => 'review',
    send: (documents: object) => manualReview(documents),
    isAccepted: isSuccess,
    findResult: async () => (await user.getUserInfo()).blockFlag,
    onSuccess: () => {
      user.userInfo.blockFlag = true
      return showReviewNotice()
    },
  })

  /** Runs a check and returns its result. If the response is lost although the user has passed, shows the success and returns undefined. */
  async function runCheck<Outcome>(check: () => Promise<Outcome>): Promise<Outcome | undefined> {
    try {
      return await check()
    } catch (failure) {
      if (failure instanceof NoResponse && (await user.isVerified().catch(() => false))) return void toast('认证成功')
      throw failure
    }
  }

  /** Shows why the check has failed and offers the next step. `documents` are sent to the staff if the user requests a review. */
  async function showRefusal(reply: Reply, documents: object): Promise<void> {
    const { code } = reply
    const message = failureText(reply)
    if (blockingCodes.includes(String(code))) return leaveWithMessage(message)
    if (!reviewableCodes.includes(String(code))) return void (await confirm({ content: message, confirmText: '重新填写' }))
    // After a failed request for a review, offer it again, so that the user needn't repeat the face check.
    while (await confirm({ content: message, confirmText: '人工审核' })) {
      try {
        return await requestReview(documents)
      } catch (failure) {
        showFailure(failure)
      }
    }
  }

  return { result, error, load, runCheck, showRefusal }
}
