import { sameAmount } from './sameAmount'

/** Whether the stored record contains the sent values. Shows whether a change was saved if its response was lost. */
export const recordMatches = (record: object | null | undefined, sent: object, fields = Object.keys(sent)): boolean =>
  !!record &&
  fields.every((field) => {
    const [storedText, sentText] = [record, sent].map((values) => readText(values, field))
    return storedText === sentText || sameAmount(storedText, sentText)
  })

const readText = (record: object, field: string) => String((record as Record<string, unknown>)[field] ?? '')
