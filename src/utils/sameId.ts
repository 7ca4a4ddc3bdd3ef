import { hasValue } from './hasValue'

type Id = string | number | null | undefined

/** Whether two ids name the same record. The backend writes them as numbers or as texts; those from an address are texts. */
export const sameId = (one: Id, other: Id): boolean => hasValue(one) && hasValue(other) && String(one) === String(other)
