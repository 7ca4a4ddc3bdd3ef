// Values in localStorage: they survive a restart, or pass from one page to the next. Some are plain text and some JSON, depending on
// the code that stored them. Both are read correctly.

/** Values that didn't fit into the storage. They last until the app is closed. */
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
  const value = parse(text)
  // Some callers store an object as JSON text, which then is encoded twice.
  const decoded = typeof value === 'string' && /^\s*[[{]/.test(value) ? parse(value) : value
  return decoded as T
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return text
  }
}

export function setStorage(key: string, value: unknown): void {
  // If the new value can't be stored, the next start must not read the old one.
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
