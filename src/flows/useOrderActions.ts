// Lets a seller cancel an order, revoke a pricing, or delay a delivery. Used by all pages that show them.
import { applyDelay, cancelFuturesPricing, getBasisDelayApply, getPriceDetailByContractNo } from '@/api/futures'
import { postRefuseOrCancel } from '@/api/order'
import { getSummerOrderList } from '@/api/summerOrder'
import { useCommitment } from '@/composables/useCommitment'
import { confirm, toast } from '@/utils/feedback'
import { okList, okRecord } from '@/utils/replies'
import { isOk, isSuccess } from '@/utils/isOk'
import { sameId } from '@/utils/sameId'
import { alertRefusal } from '@/utils/showFailure'
import { normalizeContracts, needsSignature } from './contractSign'

/** The title of the page where the user can check the result after a lost response. */
const RESULT_PAGE_TITLE = '我要卖粮'
/** `status` of a pricing: being revoked, revoked. */
const REVOKED_STATES = [5, 6]

interface Options {
  /** Refetches the page's data after an action. `failure` is the error if the action failed. */
  refresh: (failure?: unknown) => unknown
  /** Shows the reason in a dialog instead of a toast if the backend refuses to postpone a delivery date. */
  showsRefusalInDialog?: boolean
  cancelQuestion?: string
}

/** Each action shows a confirmation dialog first. */
export function useOrderActions({ refresh, showsRefusalInDialog, cancelQuestion = '是否确认取消签署该合同' }: Options) {
  const withConfirmation =
    <Input>(submit: (input: Input) => Promise<void>) =>
    async (content: string, input: Input): Promise<void> => {
      if (await confirm({ content, confirmText: '确认' })) await submit(input)
    }

  const confirmAndCancel = withConfirmation(
    useCommitment({
      key: 'cancelOrder',
      action: '取消签署',
      resultPageTitle: RESULT_PAGE_TITLE,
      subjectId: (orderId) => orderId,
      send: (orderId: string) => postRefuseOrCancel(orderId),
      isAccepted: isSuccess,
      findResult: async (orderId) =>
        !normalizeContracts(okRecord(await getSummerOrderList())).some((order) => sameId(order.orderId, orderId) && needsSignature(order)),
      refresh,
    }),
  )

  const confirmAndRevoke = withConfirmation(
    useCommitment({
      key: 'revokePricing',
      action: '撤销点价',
      resultPageTitle: RESULT_PAGE_TITLE,
      subjectId: ({ pricingNumber }) => pricingNumber,
      send: ({ pricingNumber }: { pricingNumber: string; contractNumber: string }) => cancelFuturesPricing({ pricingNumber }),
      isAccepted: isSuccess,
      findResult: async (pricing) => REVOKED_STATES.includes(Number(okList(await getPriceDetailByContractNo(pricing))[0]?.status)),
      refresh,
    }),
  )

  const countDelays = async (contractNumber: string) => okList(await getBasisDelayApply(contractNumber)).length
  const confirmAndDelay = withConfirmation(
    useCommitment({
      key: 'delayDelivery',
      action: '提交延期申请',
      resultPageTitle: RESULT_PAGE_TITLE,
      subjectId: (contractNumber) => contractNumber,
      send: async (contractNumber: string) => {
        const reply = await applyDelay({ applicantType: 0, contractNumber })
        return isOk(reply) ? { ...reply, message: '操作成功' } : reply
      },
      fetchExisting: countDelays,
      findResult: async (contractNumber, previousCount) => (await countDelays(contractNumber)) > previousCount,
      refresh,
    }),
  )

  return {
    /** Cancels an order that isn't signed yet. */
    cancelOrder: async ({ orderId }: { orderId?: string }) => orderId && confirmAndCancel(cancelQuestion, orderId),

    /** Revokes a pricing (点价) that hasn't been executed yet. */
    revokePricing: async (record: { pricingNumber?: string; associatedContractNumber?: string }, question: string) => {
      const { pricingNumber, associatedContractNumber: contractNumber = '' } = record
      return pricingNumber && confirmAndRevoke(question, { pricingNumber, contractNumber })
    },

    /** Requests a later delivery date for a futures contract. */
    delayDelivery: async ({ contractNumber }: { contractNumber?: string }) => {
      if (!contractNumber) return toast('参数异常')
      const submission = confirmAndDelay('是否确认延期交货', contractNumber)
      return showsRefusalInDialog ? submission.catch(alertRefusal) : submission
    },
  }
}
