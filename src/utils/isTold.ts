/** Whether a figure or text came at all. One that nobody tells isn't 0. */
export const isTold = <Value>(value: Value): value is Exclude<NonNullable<Value>, ''> => (value ?? '') !== ''
