/** Creates a random id of 32 hexadecimal digits, by which the backend traces a request. */
export function generateUUID(): string {
  const bytes = crypto.getRandomValues(new Uint8Array(16))
  return Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('')
}

/** The customer service identifies this app by this code. */
export const getPlantForm = () => 'APP_MOBILE'

/** Joins the address fields of a record, in the order of `keys`. */
export function commonAddress<T extends object>(record: T, keys: (keyof T)[]): string {
  return keys.map((key) => record[key] || '').join('')
}

/** Remembers the first value that is set, and checks whether a later value differs from it. Not used yet. */
export function cacheValue<T>() {
  let first: { value: T } | undefined
  return {
    setValue(value: T): void {
      first ??= { value }
    },
    checkChange: (value: T): boolean => !!first && first.value !== value,
  }
}
