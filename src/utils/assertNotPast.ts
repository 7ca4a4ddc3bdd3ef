import { formatDate } from './format'
import { UserError } from './userError'

/**
 * Looks at a chosen day as it is sent: the last question before may have stood open over night. `how` leads to where another one
 * is chosen, if that isn't on the page.
 */
export function assertNotPast(day: string | null | undefined, how = ''): void {
  if (!day || day < formatDate()) throw new UserError(`您选的日期已过，请${how}重新选择`)
}
