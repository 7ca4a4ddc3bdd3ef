import { pause } from './pause'

/** Whether a site answers at all, whatever it says. One that this app may not ask is taken to. */
export async function isReachable(site: string): Promise<boolean> {
  let forbidden = false
  const hear = () => void (forbidden = true)
  document.addEventListener('securitypolicyviolation', hear)
  try {
    await fetch(site, { method: 'HEAD', mode: 'no-cors', cache: 'no-store', credentials: 'omit' })
    return true
  } catch {
    // The browser tells a moment later that the address was forbidden.
    await pause(100)
    return forbidden
  } finally {
    document.removeEventListener('securitypolicyviolation', hear)
  }
}
