import { showDialog } from 'vant/es/dialog'
import 'vant/es/dialog/style/index'
import type { DialogTexts } from './feedback'

/** True when the user confirms; without `cancelText` there is only the one button. */
export async function openDialog({ title, content, confirmText = '确定', cancelText, confirmColor }: DialogTexts): Promise<boolean> {
  try {
    await showDialog({
      title,
      message: content,
      confirmButtonText: confirmText,
      confirmButtonColor: confirmColor,
      showCancelButton: cancelText !== undefined,
      cancelButtonText: cancelText,
    })
    return true
  } catch {
    return false
  }
}
