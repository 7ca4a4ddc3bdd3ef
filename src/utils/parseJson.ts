/** Parses JSON text. Returns values that aren't text unchanged, and the fallback for missing values and invalid JSON. */
export function parseJson<T>(value: unknown, fallback: T): T {
  if (value === null || value === undefined || value === '') return fallback
  if (typeof value !== 'string') return value as T
  try {
    return (JSON.parse(value) as T) ?? fallback
  } catch {
    return fallback
  }
}
