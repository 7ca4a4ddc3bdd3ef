/** Converts an id for fields that the backend expects as numbers. Ids of 19 digits stay text, because a number would lose digits. */
export function numericIdIfSafe(id: string | number): string | number {
  const number = Number(id)
  return Number.isSafeInteger(number) && String(number) === String(id) ? number : id
}
