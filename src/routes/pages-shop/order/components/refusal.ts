import { alert } from '@/utils/feedback'

/** Shows a refusal of the backend in a dialog. Rethrows all other errors, because the app shows them by itself. */
export async function showErrorMessageWithModal(failure: unknown): Promise<void> {
  if (failure instanceof Error || Object(failure).code === '401') throw failure
  const { message } = Object(failure) as { message?: string }
  await alert({ title: '提示', content: message?.trim() || '提交失败', confirmText: '我知道了' })
}
