// Opens the two letters that the farmer signs for a pickup: first the pickup notice, later the confirmation of receipt.
import { getPickupOperator, sendPickupConfirmationLetter, signPickupConfirmationLetter } from '@/api/farmerGoods'
import type { PickupLetter, PickupOrder } from '@/api/farmerGoods'
import { useIsCurrentPage } from '@/navigation'
import { clickOnce } from '@/utils/clickOnce'
import { confirm, toast, withSpinner } from '@/utils/feedback'
import { optionalRecord } from '@/utils/replies'
import { isOk } from '@/utils/isOk'
import { openContract, openSigningPage } from '@/utils/openContract'
import { UserError } from '@/utils/userError'
import { getPickups } from './pickups'
import { showErrorMessageWithModal } from './refusal'

const SPINNER_TEXT = '处理中...'

/** Shows the letter with a sign button. The button opens the page with the farmer's orders, which then calls `openLetterSigning`. */
const openLetter = (fileId: string, { id, flag }: PickupLetter) =>
  openContract({ fileId }, { fileSigningPage: ['/pages-shop/order/index', { sendPickupConfirmationLetterId: id, flag }] })

/** Lets the backend create the letter, and returns its file id. */
async function createLetter(letter: PickupLetter): Promise<string> {
  const reply = await signPickupConfirmationLetter(letter)
  if (!isOk(reply)) throw { ...reply, message: reply.message || '签署失败' }
  if (!reply.data?.ossId) throw new UserError('签署信息缺失，请稍后重试')
  return reply.data.ossId
}

export function usePickupLetters() {
  const isCurrentPage = useIsCurrentPage()

  const handleSignPickupLetter = clickOnce(async (order: PickupOrder) => {
    if (!getPickups(order).length) return
    if (!order.id) return toast('订单ID缺失，无法签署')
    const letter = { id: order.id, flag: 1 } as const
    let salesperson = { operator: '---', operatorPhone: '---' }
    let fileId: string
    try {
      fileId = await withSpinner(async () => {
        const { operator, operatorPhone } = (await optionalRecord(getPickupOperator(order.id))) ?? {}
        salesperson = { operator: operator || '---', operatorPhone: operatorPhone || '---' }
        return createLetter(letter)
      }, SPINNER_TEXT)
    } catch (refusal) {
      return showErrorMessageWithModal(refusal)
    }
    if (!isCurrentPage()) return
    const agreed = await confirm({
      title: '请注意,提货通知函签署后，提货明细则不可变更，请再次核对信息，确保无误后完成签署。',
      content: `签署后，请联系业务员沟通具体的配送计划。您的业务员是 ${salesperson.operator} 电话 ${salesperson.operatorPhone}`,
      confirmText: '去签署',
    })
    if (agreed && isCurrentPage()) openLetter(fileId, letter)
  })

  const handlePendingSign = clickOnce(async (order: PickupOrder) => {
    if (!order.id) return toast('订单ID缺失，无法签署')
    const letter = { id: order.id, flag: 2 } as const
    const fileId = await withSpinner(() => createLetter(letter), SPINNER_TEXT)
    if (isCurrentPage()) openLetter(fileId, letter)
  })

  /** Opens the external signing page. Called after the farmer has read the letter and tapped its sign button. */
  async function openLetterSigning(id: string, flag = '1'): Promise<void> {
    const reply = await withSpinner(() => sendPickupConfirmationLetter({ id, flag }), SPINNER_TEXT)
    if (!isOk(reply)) return toast(reply.message || '确认签署失败')
    if (reply.data?.signUrl && isCurrentPage()) await openSigningPage('/pages-shop/order/esign-view', { url: reply.data.signUrl })
  }

  return { handleSignPickupLetter, handlePendingSign, openLetterSigning }
}
