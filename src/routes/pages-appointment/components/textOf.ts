/** The backend sends codes, names and numbers now as text and now as numbers, some with blanks around them. */
export const textOf = (value: unknown): string => String(value ?? '').trim()
