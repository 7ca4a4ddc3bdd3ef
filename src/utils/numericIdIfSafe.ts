/**
 * An id for a field in which the backend wants a number. Ids of 19 digits don't fit into a number without
 * losing their last digits; those go out as the text they are.
 */
export function numericIdIfSafe(id: string | number): string | number {
  const number = Number(id)
  return Number.isSafeInteger(number) && String(number) === String(id) ? number : id
}
