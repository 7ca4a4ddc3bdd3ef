// What a lost connection has kept from the user. The first answers after a gap often get lost as well, so once there is a
// connection again they are asked for every few seconds until they have come.
import { delay } from './delay'

const missing = new Set<() => unknown>()
let asking = false

/** `load` didn't come; asked again it must be harmless. */
export const retryOnReconnect = (load: () => unknown): unknown => missing.add(load)
export const stopRetrying = (load: () => unknown): unknown => missing.delete(load)

window.addEventListener('online', async () => {
  if (asking) return
  asking = true
  // For two minutes: whatever fails comes back to the list by itself.
  for (let turn = 0; turn < 30 && navigator.onLine; turn++) {
    await delay(4000)
    const loads = [...missing]
    missing.clear()
    await Promise.allSettled(loads.map(async (load) => load()))
  }
  asking = false
})
