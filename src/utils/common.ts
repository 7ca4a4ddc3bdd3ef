/** A fresh id, for calls that the backend wants to tell apart. */
export function generateUUID(): string {
  const bytes = crypto.getRandomValues(new Uint8Array(16))
  return Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('')
}

/** What the customer service knows this app by. */
export const getPlantForm = () => 'APP_MOBILE'

/** Joins the parts of an address, province first or however `keys` has them. */
export function commonAddress<T extends object>(record: T, keys: (keyof T)[]): string {
  return keys.map((key) => record[key] || '').join('')
}

/** Tells whether a value has changed since it was first set. No page needs it yet. */
export function cacheValue<T>() {
  let first: { value: T } | undefined
  return {
    setValue(value: T): void {
      first ??= { value }
    },
    checkChange: (value: T): boolean => !!first && first.value !== value,
  }
}
