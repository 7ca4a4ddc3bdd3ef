// What must survive a restart, or passes from one page to the next.
// Some values are plain text and some JSON text, depending on who wrote them; both read back as what they mean.

/** What a full phone doesn't take lasts as long as the app runs. */
const unstored = new Map<string, string>()

/** Nothing when the phone refuses. */
function inPhone<Result>(use: (phone: Storage) => Result): Result | undefined {
  try {
    return use(localStorage)
  } catch {
    return undefined
  }
}

export const storedKeys = (): string[] => [...(inPhone(Object.keys) ?? []), ...unstored.keys()]

export function getStorage<T = unknown>(key: string): T {
  const text = unstored.get(key) ?? inPhone((phone) => phone.getItem(key))
  if (text === null || text === undefined) return '' as T
  const value = parse(text)
  // An object that was turned into JSON text before it was stored.
  const inner = typeof value === 'string' && /^\s*[[{]/.test(value) ? parse(value) : value
  return inner as T
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return text
  }
}

export function setStorage(key: string, value: unknown): void {
  // The value from before must not come back with the next start.
  removeStorage(key)
  const text = JSON.stringify(value ?? null)
  try {
    localStorage.setItem(key, text)
  } catch {
    unstored.set(key, text)
  }
}

export function removeStorage(key: string): void {
  unstored.delete(key)
  inPhone((phone) => phone.removeItem(key))
}

/** Several keys at once. */
export function setStorageExpansion(values: Record<string, unknown>): void {
  for (const [key, value] of Object.entries(values)) setStorage(key, value)
}

/** Keeps an object until `expires`, a time in milliseconds. */
export function setItem(key: string, item: object, expires: number): void {
  setStorage(key, { ...item, expires })
}

/** What `setItem` kept; an empty object once it has lapsed. */
export function getItem<T extends object>(key: string): Partial<T & { expires: number }> {
  const item = getStorage<(T & { expires: number }) | ''>(key)
  return item && Date.now() < item.expires ? item : {}
}

/** A new booking starts without the choices of an earlier one. */
export function clearAppointmentStorage(): void {
  for (const key of storedKeys()) {
    if (key.startsWith('appointment')) removeStorage(key)
  }
}
