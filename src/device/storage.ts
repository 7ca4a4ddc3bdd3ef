// Stores values in localStorage, so that they survive a restart or reach the next page. Some stored values are plain text and some are
// JSON, depending on the code that stored them. `getStorage` reads both.

/** Values that didn't fit into localStorage. They last until the app is closed. */
const unstoredValues = new Map<string, string>()

/** Accesses localStorage. Returns undefined if the browser refuses the access. */
function tryStorage<Result>(access: (storage: Storage) => Result): Result | undefined {
  try {
    return access(localStorage)
  } catch {
    return undefined
  }
}

export const storedKeys = (): string[] => [...(tryStorage(Object.keys) ?? []), ...unstoredValues.keys()]

export function getStorage<T = unknown>(key: string): T {
  const text = unstoredValues.get(key) ?? tryStorage((storage) => storage.getItem(key))
  if (text === null || text === undefined) return '' as T
  const value = parseStoredText(text)
  // Some callers pass an object as JSON text, so it was encoded twice.
  const decoded = typeof value === 'string' && /^\s*[[{]/.test(value) ? parseStoredText(value) : value
  return decoded as T
}

function parseStoredText(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return text
  }
}

export function setStorage(key: string, value: unknown): void {
  // Remove the old value first. If the new one can't be stored, the app must not read the old one after a restart.
  removeStorage(key)
  const text = JSON.stringify(value ?? null)
  try {
    localStorage.setItem(key, text)
  } catch {
    unstoredValues.set(key, text)
  }
}

export function removeStorage(key: string): void {
  unstoredValues.delete(key)
  tryStorage((storage) => storage.removeItem(key))
}

/** Stores several values. */
export function setStorageExpansion(values: Record<string, unknown>): void {
  for (const [key, value] of Object.entries(values)) setStorage(key, value)
}

/** Stores an object until `expires`, a timestamp in milliseconds. */
export function setItem(key: string, item: object, expires: number): void {
  setStorage(key, { ...item, expires })
}

/** Returns the object that `setItem` stored, or an empty one after it has expired. */
export function getItem<T extends object>(key: string): Partial<T & { expires: number }> {
  const item = getStorage<(T & { expires: number }) | ''>(key)
  return item && Date.now() < item.expires ? item : {}
}

/** Removes the data of the previous booking, before a new one starts. */
export function clearAppointmentStorage(): void {
  for (const key of storedKeys()) {
    if (key.startsWith('appointment')) removeStorage(key)
  }
}
