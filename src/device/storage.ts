// What must survive a restart, or passes from one page to the next.
// Some values are plain text and some JSON text, depending on who wrote them; both read back as what they mean.

export function getStorage<T = unknown>(key: string): T {
  const text = localStorage.getItem(key)
  if (text === null) return '' as T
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
  localStorage.setItem(key, JSON.stringify(value ?? null))
}

export function removeStorage(key: string): void {
  localStorage.removeItem(key)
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
  for (const key of Object.keys(localStorage)) {
    if (key.startsWith('appointment')) removeStorage(key)
  }
}
