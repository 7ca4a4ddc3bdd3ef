// Repeats failed fetches when the phone is online again: every few seconds, because the first requests often fail as well.
import { delay } from './delay'

const failedFetches = new Set<() => unknown>()
let isRetrying = false

/** Runs the failed `fetchData` again later. `fetchData` may only read data, and must call this function whenever it fails. */
export const retryOnReconnect = (fetchData: () => unknown): unknown => failedFetches.add(fetchData)
export const stopRetrying = (fetchData: () => unknown): unknown => failedFetches.delete(fetchData)

window.addEventListener('online', async () => {
  if (isRetrying) return
  isRetrying = true
  // Retries for two minutes. A fetch that fails again adds itself to `failedFetches` again.
  for (let attempt = 0; attempt < 30 && navigator.onLine; attempt++) {
    await delay(4000)
    const fetches = [...failedFetches]
    failedFetches.clear()
    await Promise.allSettled(fetches.map(async (fetchData) => fetchData()))
  }
  isRetrying = false
})
