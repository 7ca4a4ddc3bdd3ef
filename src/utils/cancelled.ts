/** Ends an action without an error message: the user cancelled it, for example by closing a sheet, or the session ended. */
export class Cancelled extends Error {
  /** A request was already sent, and the backend may have carried it out. */
  readonly mayHaveSucceeded: boolean

  constructor({ mayHaveSucceeded = false } = {}) {
    super('cancelled')
    this.name = 'Cancelled'
    this.mayHaveSucceeded = mayHaveSucceeded
  }
}

/** For optional requests: `request.catch(ignoreFailure)`. Rethrows `Cancelled`, so that nothing continues after the session has ended. */
export function ignoreFailure(failure: unknown): undefined {
  if (failure instanceof Cancelled) throw failure
  return undefined
}
