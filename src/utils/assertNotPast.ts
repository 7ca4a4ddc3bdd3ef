import { formatDate } from './format'
import { UserError } from './userError'

/**
 * Throws if the selected date is past. Call it right before the request, because a confirmation may have stayed open overnight.
 * `instruction` says how to reach the date field, if it isn't on this page.
 */
export function assertNotPast(date: string | null | undefined, instruction = ''): void {
  if (!date || date < formatDate()) throw new UserError(`您选的日期已过，请${instruction}重新选择`)
}
