// Before each file of unit tests. What waits for later, as the page stack does, must not wake up when the test's browser is gone.
import { afterAll } from 'vitest'

const waiting = new Set<ReturnType<typeof setTimeout>>()
const start = globalThis.setTimeout

globalThis.setTimeout = Object.assign((...values: Parameters<typeof start>) => {
  const timer = start(...values)
  waiting.add(timer)
  return timer
}, start) as typeof start

afterAll(() => waiting.forEach((timer) => clearTimeout(timer)))
