/** The user changed their mind: a closed picture choice, a dismissed sheet. Nothing to report. */
export class Cancelled extends Error {
  /** `answered`: what was asked for in a session that has ended meanwhile may have been done. */
  constructor(readonly answered = false) {
    super('cancelled')
    this.name = 'Cancelled'
  }
}
