import { baseUrl, contractHosts, picUrl } from './environment'

/**
 * Parses the address of a web page. Returns undefined for other texts, which as relative addresses would open the app itself, and for
 * dangerous ones such as "javascript:…".
 */
export function parseWebAddress(text = ''): URL | undefined {
  if (!/^\s*(https?:\/)?\//i.test(text)) return undefined
  try {
    const address = new URL(text, location.href)
    return /^https?:$/.test(address.protocol) ? address : undefined
  } catch {
    return undefined
  }
}

const isAllowedHost = ({ host }: URL) =>
  contractHosts.split(/\s+/).includes(host) || [baseUrl, picUrl].some((url) => new URL(url, location.href).host === host)

/**
 * Parses the address of a contract that the user reads or signs. It must be an https page of a host in the settings. Only the app's own
 * origin may be without https, because the sandbox shows its contracts there.
 */
export function parseContractAddress(text?: string | null): URL | undefined {
  const address = parseWebAddress(text ?? '')
  if (!address) return undefined
  const isSafe = address.protocol === 'https:' || address.origin === location.origin
  if (isSafe && isAllowedHost(address)) return address
  console.error(`No contract is opened from ${address.origin}: the settings don't name it`)
  return undefined
}
