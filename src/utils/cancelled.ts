/** The user changed their mind: a closed picture choice, a dismissed sheet. Nothing to report. */
export class Cancelled extends Error {
  /** `mayBeDone`: their session has ended meanwhile, or they know that nobody can tell. */
  constructor(readonly mayBeDone = false) {
    super('cancelled')
    this.name = 'Cancelled'
  }
}

/** For what is only asked to be careful: `question.catch(doWithout)`. Where the session has ended meanwhile, nothing follows. */
export function ignoreFailure(trouble: unknown): undefined {
  if (trouble instanceof Cancelled) throw trouble
  return undefined
}
