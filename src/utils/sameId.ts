import { hasValue } from './hasValue'

type Id = string | number | null | undefined

/** Whether two ids are equal, also if one is a number and the other a text, as in a page's query. Missing ids never match. */
export const sameId = (first: Id, second: Id): boolean => hasValue(first) && hasValue(second) && String(first) === String(second)
