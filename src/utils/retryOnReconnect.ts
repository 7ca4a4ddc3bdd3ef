// Repeats failed loads when the phone is online again. The first requests after a gap often fail as well, so each load is retried every
// few seconds until it succeeds.
import { delay } from './delay'

const failedLoads = new Set<() => unknown>()
let isRetrying = false

/** Call this after `load` has failed. `load` must only read data, because it runs again, and has to call this again if it fails. */
export const retryOnReconnect = (load: () => unknown): unknown => failedLoads.add(load)
export const stopRetrying = (load: () => unknown): unknown => failedLoads.delete(load)

window.addEventListener('online', async () => {
  if (isRetrying) return
  isRetrying = true
  // Retries for two minutes. A load that fails again adds itself to `failedLoads` again.
  for (let attempt = 0; attempt < 30 && navigator.onLine; attempt++) {
    await delay(4000)
    const loads = [...failedLoads]
    failedLoads.clear()
    await Promise.allSettled(loads.map(async (load) => load()))
  }
  isRetrying = false
})
