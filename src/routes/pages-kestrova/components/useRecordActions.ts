/*
 * Turns a tap on a record's button into a page, a settlement or a toast that tells why nothing
 * happens. A pending operation on the same subscription or lock blocks every button except
 * signing. Some buttons then ask the backend for permission before their page opens. A direct
 * settlement is submitted from here through `useCommitment`, after the user has confirmed it.
 */
import { checkApplyCardOpt, checkSubscribe, createKestrovaSettlementTaskMy } from '@/api/kestrova'
import type { OperationRecord } from '@/api/kestrova'
import type { Reply } from '@/api/common/request'
import { useCommitment } from '@/composables/useCommitment'
import { navigateTo, useIsCurrentPage } from '@/navigation'
import { clickOnce } from '@/utils/clickOnce'
import { confirm, toast, withSpinner } from '@/utils/feedback'
import { isOk } from '@/utils/isOk'
import { findNewOperation, getOperationKeys } from './findNewOperation'
import { getOperationNumber } from './recordRules'
import type { RecordButton } from './recordRules'
import { hasPendingOperation } from './useOperation'

/** Handles taps on the buttons of an operation's card. Most open another page. A settlement doesn't, so it calls `refresh` afterwards. */
export function useRecordActions(refresh: () => unknown) {
  const isCurrentPage = useIsCurrentPage()

  /** Asks the backend whether the operation is allowed, for example at this hour. Shows the first refusal. */
  async function isAllowed(...checks: (() => Promise<Reply>)[]): Promise<boolean> {
    // The checks run one after another and stop at the first refusal, so their order decides which
    // message the user sees. An error thrown by a check isn't a refusal and goes on to the caller.
    const refusal = await withSpinner(async () => {
      for (const check of checks) {
        const reply = await check()
        if (!isOk(reply)) return reply
      }
      return undefined
    })
    if (refusal) toast(refusal.message)
    // The user may have left the page during the checks. False then keeps the caller from opening
    // another page on top of wherever the user is now.
    return !refusal && isCurrentPage()
  }

  const settleDirectly = useCommitment({
    key: 'settleKestrova',
    action: '结算',
    resultPageTitle: '贸易合同详情',
    nextStep: () => '签署确认函',
    subjectId: (input) => input,
    send: ({ lockNo }: { lockNo: string }) => createKestrovaSettlementTaskMy(lockNo),
    fetchExisting: ({ lockNo }) => getOperationKeys({ lockNo }),
    // The keys from `fetchExisting` let the search tell the new settlement from those already
    // recorded for this lock.
    findResult: ({ lockNo }, existingKeys) => findNewOperation({ lockNo }, existingKeys, ['结算']),
    onSuccess: () => toast('已提交结算', undefined, 'success'),
    refresh,
  })

  async function settleRenewal({ isCommunication, statusValue, subscribeNo, lockNo = '' }: OperationRecord): Promise<unknown> {
    // A missing value, an empty string, 0 and '0' all lead to the direct settlement, because
    // `Number` turns them into NaN or 0.
    if (!Number(isCommunication)) return (await confirm({ content: '是否确认直接结算？' })) && settleDirectly({ lockNo })
    if (statusValue === '已锁价') return toast('请先签署价差确认函')
    return navigateTo('/pages-kestrova/settle/settle', { subscribeNo, lockNo })
  }

  return clickOnce(async (button: RecordButton, record: OperationRecord) => {
    const { subscribeNo = '', firstNo = '', lockNo, lockId, tradeContractId: tradeId } = record
    // A missing number never matches a pending one, because `hasPendingOperation` skips empty
    // values.
    if (button !== '签署' && hasPendingOperation(subscribeNo, lockNo)) return toast('这一笔正在办理，请稍后再试')
    // The checks are functions, not running requests, so that `isAllowed` sends the second one
    // only after the first has passed.
    const checkTradingTime = () => checkApplyCardOpt(subscribeNo)
    const checkRemainingCount = () => checkSubscribe(firstNo)
    switch (button) {
      case '重新申购':
        return (await isAllowed(checkRemainingCount)) && navigateTo('/pages-kestrova/apply/reApply', { tradeId, subscribeNo, lockId })
      case '锁价':
        return (await isAllowed(checkTradingTime)) && navigateTo('/pages-kestrova/lock/index', { subscribeNo })
      case '续期':
        return (
          (await isAllowed(checkTradingTime, checkRemainingCount)) &&
          navigateTo('/pages-kestrova/renewal/index', { step: 0, subscribeNo, lockId })
        )
      case '继续操作续期':
        // Continuing at step 1 asks only about the trading time. The remaining count is checked
        // when a renewal starts at step 0.
        return (await isAllowed(checkTradingTime)) && navigateTo('/pages-kestrova/renewal/index', { step: 1, subscribeNo, lockId })
      case '行权':
        return (await isAllowed(checkTradingTime)) && navigateTo('/pages-kestrova/settle/exercise', { subscribeNo })
      case '签署':
        return navigateTo('/pages-kestrova/sign/index', { number: getOperationNumber(record) })
      case '结算':
        return navigateTo('/pages-kestrova/settle/settle', { subscribeNo, lockNo })
      case '直接结算':
        return settleRenewal(record)
    }
  })
}
