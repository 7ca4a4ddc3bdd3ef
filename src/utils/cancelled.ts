/** The user changed their mind: a closed picture choice, a dismissed sheet. Nothing to report. */
export class Cancelled extends Error {
  constructor() {
    super('cancelled')
    this.name = 'Cancelled'
  }
}
