/** Returns false for undefined, null and an empty text. 0 and false are values. */
export const hasValue = <Value>(value: Value): value is Exclude<NonNullable<Value>, ''> => (value ?? '') !== ''

/** Returns only the fields that have a value, so that the others don't overwrite stored data. */
export const filledFields = <Fields extends object>(record: Fields): Partial<Fields> =>
  Object.fromEntries(Object.entries(record).filter(([, value]) => hasValue(value))) as Partial<Fields>
