import { writeClipboard } from '@/device/clipboard'
import { toast } from './feedback'

/** Copies a text to the clipboard and shows whether this worked. Returns false if it failed. */
export async function copyText(text: string, successText = '复制成功'): Promise<boolean> {
  const copied = await writeClipboard(text).then(
    () => true,
    () => copyWithoutClipboardApi(text),
  )
  toast(copied ? successText : '复制失败，请长按文字复制')
  return copied
}

/** Copies a text on pages that weren't loaded over HTTPS, for which the browser has no Clipboard API. */
function copyWithoutClipboardApi(text: string): boolean {
  const field = document.createElement('textarea')
  field.value = text
  field.readOnly = true
  field.style.position = 'fixed'
  document.body.append(field)
  field.select()
  const copied = document.execCommand('copy')
  field.remove()
  return copied
}
