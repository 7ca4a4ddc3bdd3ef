/** The backend sends codes, names and numbers now as text and now as numbers, some with blanks around them. */
export const toTrimmedText = (value: unknown): string => String(value ?? '').trim()

/** The first that says something: many a value comes under several names. */
export const firstFilled = <Value>(...values: Value[]): Value | undefined => values.find((value) => toTrimmedText(value))
