/** Whether a stored record says what was sent: so it is found out what became of a change whose answer was lost. */
export const holds = (record: object | null | undefined, sent: object, fields = Object.keys(sent)): boolean =>
  !!record && fields.every((field) => text(record, field) === text(sent, field))

const text = (record: object, field: string) => String((record as Record<string, unknown>)[field] ?? '')
