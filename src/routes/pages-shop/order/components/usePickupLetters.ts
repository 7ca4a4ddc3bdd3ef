// The two letters of an order's pickups: the notice, which fixes them, and the confirmation that all has been received.
import { getPickupOperator, sendPickupConfirmationLetter, signPickupConfirmationLetter } from '@/api/farmerGoods'
import type { PickupLetter, PickupOrder } from '@/api/farmerGoods'
import { useIsOnTop } from '@/navigation'
import { clickOnce } from '@/utils/clickOnce'
import { confirm, toast, withSpinner } from '@/utils/feedback'
import { optionalRecord } from '@/utils/replies'
import { isOk } from '@/utils/isOk'
import { openContract, openSigningPage } from '@/utils/openContract'
import { UserError } from '@/utils/userError'
import { pickupsOf } from './pickups'
import { showErrorMessageWithModal } from './refusal'

const WAIT = '处理中...'

/** The letter is read first; its sign button leads back to the orders, which ask for the signature. */
const readLetter = (fileId: string, { id, flag }: PickupLetter) =>
  openContract({ fileId }, { signAt: ['/pages-shop/order/index', { sendPickupConfirmationLetterId: id, flag }] })

async function prepare(letter: PickupLetter): Promise<string> {
  const reply = await signPickupConfirmationLetter(letter)
  if (!isOk(reply)) throw { ...reply, message: reply.message || '签署失败' }
  if (!reply.data?.ossId) throw new UserError('签署信息缺失，请稍后重试')
  return reply.data.ossId
}

export function usePickupLetters() {
  const isOnTop = useIsOnTop()

  const handleSignPickupLetter = clickOnce(async (order: PickupOrder) => {
    if (!pickupsOf(order).length) return
    if (!order.id) return toast('订单ID缺失，无法签署')
    const letter = { id: order.id, flag: 1 } as const
    let salesperson = { operator: '---', operatorPhone: '---' }
    let fileId: string
    try {
      fileId = await withSpinner(async () => {
        const { operator, operatorPhone } = (await optionalRecord(getPickupOperator(order.id))) ?? {}
        salesperson = { operator: operator || '---', operatorPhone: operatorPhone || '---' }
        return prepare(letter)
      }, WAIT)
    } catch (refusal) {
      return showErrorMessageWithModal(refusal)
    }
    if (!isOnTop()) return
    const agreed = await confirm({
      title: '请注意,提货通知函签署后，提货明细则不可变更，请再次核对信息，确保无误后完成签署。',
      content: `签署后，请联系业务员沟通具体的配送计划。您的业务员是 ${salesperson.operator} 电话 ${salesperson.operatorPhone}`,
      confirmText: '去签署',
    })
    if (agreed && isOnTop()) readLetter(fileId, letter)
  })

  const handlePendingSign = clickOnce(async (order: PickupOrder) => {
    if (!order.id) return toast('订单ID缺失，无法签署')
    const letter = { id: order.id, flag: 2 } as const
    const fileId = await withSpinner(() => prepare(letter), WAIT)
    if (isOnTop()) readLetter(fileId, letter)
  })

  /** The farmer has read the letter and wants to sign it. */
  async function sendLetter(id: string, flag = '1'): Promise<void> {
    const reply = await withSpinner(() => sendPickupConfirmationLetter({ id, flag }), WAIT)
    if (!isOk(reply)) return toast(reply.message || '确认签署失败')
    if (reply.data?.signUrl && isOnTop()) await openSigningPage('/pages-shop/order/esign-view', { url: reply.data.signUrl })
  }

  return { handleSignPickupLetter, handlePendingSign, sendLetter }
}
