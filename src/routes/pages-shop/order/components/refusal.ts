import { alert } from '@/utils/feedback'

/** A refusal of the backend that has to be read. What was no refusal goes on to the app's own net. */
export async function showErrorMessageWithModal(failure: unknown): Promise<void> {
  if (failure instanceof Error) throw failure
  const { message } = Object(failure) as { message?: string }
  await alert({ title: '提示', content: message?.trim() || '提交失败', confirmText: '我知道了' })
}
