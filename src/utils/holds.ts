/**
 * Whether a stored record says what was sent: so it is found out what became of a change whose answer was lost. A field that
 * the record doesn't have tells nothing.
 */
export const holds = (record: object | null | undefined, sent: object): boolean =>
  !!record && Object.entries(sent).every(([field, value]) => !(field in record) || text(record, field) === String(value ?? ''))

const text = (record: object, field: string) => String((record as Record<string, unknown>)[field] ?? '')
