// Opens pages by their route in text form, which comes from links, from the backend's menus, banners and articles, and from web pages.
import { getPageOptions, isPageRoute } from './pageConfig'
import type { PageRoute } from './pageConfig'
import { encodeQuery, valuesFromLink, withoutTriggerParams } from './pageValues'
import type { PageQuery } from './pageValues'
import { navigateTo, topPage } from './stack'

/**
 * The source of a route in text form. It decides which pages the route may open, and which values it may pass.
 * - "link": a link from outside, which anybody can write. It may only contain ids and codes, and no `triggerParams`.
 * - "platform": a menu, banner or article of the backend. The same limits apply; the page fetches the rest.
 * - "mall": a page of the mall. It may pass on all values, including `triggerParams`.
 * - "app": the app itself, which got the route back from a web page. It may open any page.
 */
type RouteSource = 'link' | 'platform' | 'mall' | 'app'

/** Opens a route in text form. Returns false if the app has no such page, or the source may not open it. */
export function openRoute(
  text: string,
  query: PageQuery = {},
  open: typeof navigateTo = navigateTo,
  source: RouteSource = 'platform',
): boolean {
  const [path, search = ''] = decodeRoute(text).split(/\?(.*)/s)
  const route = path.startsWith('/') ? path : `/${path}`
  if (!isPageRoute(route)) return false
  const { internalOnly, fallbackRoute = '' } = getPageOptions(route)
  if (internalOnly && source !== 'app') return openRoute(fallbackRoute, {}, open, source)
  const values = { ...Object.fromEntries(new URLSearchParams(search)), ...encodeQuery(query) }
  // `open` checks whether the current page is following a link. Here the source decides that, so change it for this one call.
  const currentPage = topPage()!
  const { isFollowingLink } = currentPage
  currentPage.isFollowingLink = source === 'link'
  open(route, source === 'link' || source === 'platform' ? withoutTriggerParams(route, valuesFromLink(route, values)) : values)
  currentPage.isFollowingLink = isFollowingLink
  return true
}

/** No page has this route, so the app shows "not found". */
const NOT_FOUND_ROUTE = '/link' as PageRoute

/** Opens the page of a link from outside the app, or "not found" if there is no such page. */
export function openLink(text: string): void {
  if (!openRoute(text, {}, navigateTo, 'link')) navigateTo(NOT_FOUND_ROUTE)
}

/** Decodes a route in text form. Some sources encode the whole route, and some even twice. */
export function decodeRoute(text: string): string {
  try {
    return /^\s*%(25)*2F/i.test(text) ? decodeRoute(decodeURIComponent(text)) : text.trim()
  } catch {
    return ''
  }
}

/** Converts a route and its query to text. A web page gets this text and sends it back to the app, which opens it with `openRoute`. */
export const serializeRoute = (route: PageRoute, query: PageQuery = {}): string => `${route}?${new URLSearchParams(encodeQuery(query))}`
