import { Cancelled } from './cancelled'
import { UserError } from './userError'

/** Logs unexpected errors. Skips the backend's refusals (replies, not errors), because they can contain personal data. */
export function logFailure(error: unknown): void {
  if (error instanceof Error && !(error instanceof Cancelled || error instanceof UserError)) console.error(error)
}

/**
 * Logs the error if a page or a part of it fails to render. In that case, even a `UserError` is a mistake in the code. Of a response,
 * only the code is logged, because the rest can contain personal data.
 */
export function logRenderFailure(error: unknown): void {
  console.error(error instanceof Error ? error : `Rendering failed because of a response with the code ${Object(error).code}`)
}
