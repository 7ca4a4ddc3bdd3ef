import { Cancelled } from './cancelled'
import { UserError } from './userError'

/** For whoever looks into a trouble. A refused reply says whose it is, and what a user mistyped is no trouble: neither is written down. */
export function logFailure(error: unknown): void {
  if (error instanceof Error && !(error instanceof Cancelled || error instanceof UserError)) console.error(error)
}
