import { Cancelled } from './cancelled'
import { UserError } from './userError'

/** Logs unexpected errors. Refusals aren't logged, because they can contain personal data, and neither are input errors of the user. */
export function logFailure(error: unknown): void {
  if (error instanceof Error && !(error instanceof Cancelled || error instanceof UserError)) console.error(error)
}
