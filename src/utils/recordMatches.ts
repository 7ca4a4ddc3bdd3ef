import { sameAmount } from './sameAmount'

/** Whether a stored record says what was sent: so it is found out what became of a change whose answer was lost. */
export const recordMatches = (record: object | null | undefined, sent: object, fields = Object.keys(sent)): boolean =>
  !!record &&
  fields.every((field) => {
    const [stored, wanted] = [record, sent].map((one) => text(one, field))
    return stored === wanted || sameAmount(stored, wanted)
  })

const text = (record: object, field: string) => String((record as Record<string, unknown>)[field] ?? '')
