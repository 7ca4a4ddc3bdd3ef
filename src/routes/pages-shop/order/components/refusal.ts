import { alert } from '@/utils/feedback'

/** Shows a refusal in a dialog that the user has to close. Throws all other errors again, so that the app shows them. */
export async function showErrorMessageWithModal(failure: unknown): Promise<void> {
  if (failure instanceof Error) throw failure
  const { message } = Object(failure) as { message?: string }
  await alert({ title: '提示', content: message?.trim() || '提交失败', confirmText: '我知道了' })
}
