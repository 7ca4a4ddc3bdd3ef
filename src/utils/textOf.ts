/** The backend sends codes, names and numbers now as text and now as numbers, some with blanks around them. */
export const textOf = (value: unknown): string => String(value ?? '').trim()

/** The first that says something: many a value comes under several names. */
export const filled = <Value>(...values: Value[]): Value | undefined => values.find((value) => textOf(value))
