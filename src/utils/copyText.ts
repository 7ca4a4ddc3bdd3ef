import { writeClipboard } from '@/device/clipboard'
import { toast } from './feedback'

/** Puts a text on the clipboard and says so, or that it didn't work; false then. */
export async function copyText(text: string, done = '复制成功'): Promise<boolean> {
  const copied = await writeClipboard(text).then(
    () => true,
    () => copySelection(text),
  )
  toast(copied ? done : '复制失败，请长按文字复制')
  return copied
}

/** The old way, for pages that weren't loaded over HTTPS: they have no clipboard. */
function copySelection(text: string): boolean {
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
