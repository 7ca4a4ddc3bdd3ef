import type { Reply } from '@/api/common/request'
import { cleanHtml } from '@/utils/cleanHtml'
import { UserError } from '@/utils/userError'
import { financeData } from './financeData'

/** A text that the platform keeps, made safe to be drawn. */
export function platformText(reply: Reply): string {
  const text = financeData<unknown>(reply)
  const markup = typeof text === 'string' ? cleanHtml(text) : ''
  if (!markup) throw new UserError('数据有误')
  return markup
}
