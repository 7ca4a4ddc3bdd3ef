/** Whether a figure or text came at all. One that nobody tells isn't 0. */
export const hasValue = <Value>(value: Value): value is Exclude<NonNullable<Value>, ''> => (value ?? '') !== ''

/** The fields that came: one that didn't overwrites nothing. */
export const presentFields = <Fields extends object>(record: Fields): Partial<Fields> =>
  Object.fromEntries(Object.entries(record).filter(([, value]) => hasValue(value))) as Partial<Fields>
