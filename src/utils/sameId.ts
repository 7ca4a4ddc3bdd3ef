import { isTold } from './isTold'

type Id = string | number | null | undefined

/** Whether two ids name the same record. The backend writes them as numbers or as texts; those from an address are texts. */
export const sameId = (one: Id, other: Id): boolean => isTold(one) && isTold(other) && String(one) === String(other)
