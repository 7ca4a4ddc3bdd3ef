/** Reads JSON text, or an object that already is one; anything else gives the fallback. */
export function parseJson<T>(value: unknown, fallback: T): T {
  if (value === null || value === undefined || value === '') return fallback
  if (typeof value !== 'string') return value as T
  try {
    return (JSON.parse(value) as T) ?? fallback
  } catch {
    return fallback
  }
}
