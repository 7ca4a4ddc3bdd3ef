/**
 * A web page's full address; nothing when the text is none, or a script in disguise. A mere word would lead back into the
 * app.
 */
export function webAddress(text = ''): URL | undefined {
  if (!/^\s*(https?:\/)?\//i.test(text)) return undefined
  try {
    const address = new URL(text, location.href)
    return /^https?:$/.test(address.protocol) ? address : undefined
  } catch {
    return undefined
  }
}
