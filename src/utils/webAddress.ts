import { baseUrl, contractHosts, picUrl } from './environment'

/**
 * A web page's full address; nothing when the text is none, or a script in disguise. A mere word would lead back into the
 * app.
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

const isNamed = ({ host }: URL) =>
  contractHosts.split(/\s+/).includes(host) || [baseUrl, picUrl].some((own) => new URL(own, location.href).host === host)

/**
 * The address of a contract, to be read or signed: an https page of a host that the settings name. With the sandbox that is
 * the app's own, which has no https.
 */
export function parseContractAddress(text?: string | null): URL | undefined {
  const address = parseWebAddress(text ?? '')
  if (!address) return undefined
  const isSafe = address.protocol === 'https:' || address.origin === location.origin
  if (isSafe && isNamed(address)) return address
  console.error(`No contract is opened from ${address.origin}: the settings don't name it`)
  return undefined
}
