/** The user cancelled the action, for example by closing a sheet, or the session ended. No error message is shown. */
export class Cancelled extends Error {
  /** `mayBeDone`: a request was already sent, and the backend may have carried it out. */
  constructor(readonly mayBeDone = false) {
    super('cancelled')
    this.name = 'Cancelled'
  }
}

/** For optional requests: `request.catch(ignoreFailure)`. Rethrows `Cancelled`, so that nothing continues after the session has ended. */
export function ignoreFailure(failure: unknown): undefined {
  if (failure instanceof Cancelled) throw failure
  return undefined
}
