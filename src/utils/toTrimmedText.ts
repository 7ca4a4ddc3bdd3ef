/** Converts a value of the backend to text. The same field can contain a number or a text, sometimes with spaces around it. */
export const toTrimmedText = (value: unknown): string => String(value ?? '').trim()

/** Returns the first value that isn't empty, for data that the backend sends in one of several fields. */
export const firstFilled = <Value>(...values: Value[]): Value | undefined => values.find((value) => toTrimmedText(value))
