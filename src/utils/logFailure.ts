import { Cancelled } from './cancelled'
import { UserError } from './userError'

/** Logs unexpected errors. Skips the backend's refusals (replies, not errors), because they can contain personal data. */
export function logFailure(error: unknown): void {
  if (error instanceof Error && !(error instanceof Cancelled || error instanceof UserError)) console.error(error)
}
