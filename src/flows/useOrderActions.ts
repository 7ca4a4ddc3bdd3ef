// What a seller takes back or puts off, wherever it is shown.
import { applyDelay, cancelFuturesPricing, getBasisDelayApply, getPriceDetailByContractNo } from '@/api/futures'
import { postRefuseOrCancel } from '@/api/order'
import { getSummerOrderList } from '@/api/summerOrder'
import { useCommitment } from '@/composables/useCommitment'
import { confirm, toast } from '@/utils/feedback'
import { okList, okRecord } from '@/utils/replies'
import { isOk, isSuccess } from '@/utils/isOk'
import { sameId } from '@/utils/sameId'
import { alertRefusal } from '@/utils/showFailure'
import { listedContracts, needsSignature } from './contractSign'

const PLACE = '我要卖粮'
/** Of a pricing: being revoked, and revoked. */
const REVOKED = [5, 6]

interface Options {
  /** Shows how things stand; also after a failure, which it is given. */
  refresh: (failure?: unknown) => unknown
  /** A refusal stays until it is read. */
  notice?: boolean
  cancelQuestion?: string
}

/** Each asks first. */
export function useOrderActions({ refresh, notice, cancelQuestion = '是否确认取消签署该合同' }: Options) {
  const asked =
    <Wish>(commit: (wish: Wish) => Promise<void>) =>
    async (content: string, wish: Wish): Promise<void> => {
      if (await confirm({ content, confirmText: '确认' })) await commit(wish)
    }

  const cancel = asked(
    useCommitment({
      key: 'cancelOrder',
      action: '取消签署',
      resultPage: PLACE,
      subjectId: (orderId) => orderId,
      send: (orderId: string) => postRefuseOrCancel(orderId),
      accepts: isSuccess,
      findResult: async (orderId) =>
        !listedContracts(okRecord(await getSummerOrderList())).some((order) => sameId(order.orderId, orderId) && needsSignature(order)),
      refresh,
    }),
  )

  const revoke = asked(
    useCommitment({
      key: 'revokePricing',
      action: '撤销点价',
      resultPage: PLACE,
      subjectId: ({ pricingNumber }) => pricingNumber,
      send: ({ pricingNumber }: { pricingNumber: string; contractNumber: string }) => cancelFuturesPricing({ pricingNumber }),
      accepts: isSuccess,
      findResult: async (pricing) => REVOKED.includes(Number(okList(await getPriceDetailByContractNo(pricing))[0]?.status)),
      refresh,
    }),
  )

  const delaysOf = async (contractNumber: string) => okList(await getBasisDelayApply(contractNumber)).length
  const delay = asked(
    useCommitment({
      key: 'delayDelivery',
      action: '提交延期申请',
      resultPage: PLACE,
      subjectId: (contractNumber) => contractNumber,
      send: async (contractNumber: string) => {
        const reply = await applyDelay({ applicantType: 0, contractNumber })
        return isOk(reply) ? { ...reply, message: '操作成功' } : reply
      },
      existing: delaysOf,
      findResult: async (contractNumber, before) => (await delaysOf(contractNumber)) > before,
      refresh,
    }),
  )

  return {
    /** An order that isn't signed yet. */
    cancelOrder: async ({ orderId }: { orderId?: string }) => orderId && cancel(cancelQuestion, orderId),

    /** An order to price that isn't carried out yet. */
    revokePricing: async (record: { pricingNumber?: string; associatedContractNumber?: string }, question: string) => {
      const { pricingNumber, associatedContractNumber: contractNumber = '' } = record
      return pricingNumber && revoke(question, { pricingNumber, contractNumber })
    },

    /** The delivery date of a futures contract. */
    delayDelivery: async ({ contractNumber }: { contractNumber?: string }) => {
      if (!contractNumber) return toast('参数异常')
      const done = delay('是否确认延期交货', contractNumber)
      return notice ? done.catch(alertRefusal) : done
    },
  }
}
