/** Whether a figure or text came at all. One that nobody tells isn't 0. */
export const isTold = <Value>(value: Value): value is Exclude<NonNullable<Value>, ''> => (value ?? '') !== ''

/** What a record tells, to be laid over what is known already: a field that nobody tells overwrites nothing. */
export const toldOf = <Fields extends object>(record: Fields | null | undefined) =>
  Object.fromEntries(Object.entries(record ?? {}).filter(([, value]) => isTold(value))) as {
    [Name in keyof Fields]?: NonNullable<Fields[Name]>
  }
