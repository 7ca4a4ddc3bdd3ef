/** What went wrong, in words for the user; it is shown as it is. */
export class UserError extends Error {}
