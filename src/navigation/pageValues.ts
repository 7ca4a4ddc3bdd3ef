// The values with which a page is opened. Anybody can write a link, so a page's address only holds ids and codes.
// Personal data, amounts, records and web addresses are passed on in memory, and stored in the browser's session for a reload.
import { getPageOptions } from './pageConfig'

type QueryValue = string | number | boolean | object | null | undefined
export type PageQuery = Record<string, QueryValue>
/** The encoded query: each value is a text, and missing values are left out. */
export type PageValues = Record<string, string>

export function encodeQuery(query: PageQuery): PageValues {
  return Object.fromEntries(
    Object.entries(query)
      .filter(([, value]) => value !== undefined && value !== null)
      .map(([key, value]) => [key, typeof value === 'object' ? JSON.stringify(value) : String(value)]),
  )
}

const looksLikeIdOrCode = (value: string) => /^[\w.,:-]*$/.test(value)

/** Whether a value must not be in a URL: personal data, or a text or number with which a forged link could deceive the user. */
const isForbiddenInUrl = (key: string) =>
  /(name|title|label|message|tip|phone|mobile|num|account|deposit|price|pay|amount|quantity|qty|capital|interest|result|rating|thisStatus|publishTime|userId|path)$/i.test(
    key,
  )

/** Returns the values that may be part of a page's address. */
export function pickUrlValues(route: string, values: PageValues): PageValues {
  const { allowedInLinks = [] } = getPageOptions(route)
  return Object.fromEntries(
    Object.entries(values).filter(([key, value]) => allowedInLinks.includes(key) || (looksLikeIdOrCode(value) && !isForbiddenInUrl(key))),
  )
}

/** Returns the values that a page accepts from a link. The development build warns of the others. */
export function valuesFromLink(route: string, values: PageValues): PageValues {
  const accepted = pickUrlValues(route, values)
  const dropped = Object.keys(values).filter((key) => !(key in accepted))
  if (import.meta.env.DEV && dropped.length) {
    console.warn(
      `A link to ${route} may only contain ids and codes, not: ${dropped.join(', ')}. See "allowedInLinks" in navigation/pageOptions.ts.`,
    )
  }
  return accepted
}

export const withoutTriggerParams = (route: string, values: PageValues): PageValues =>
  Object.fromEntries(Object.entries(values).filter(([key]) => !getPageOptions(route).triggerParams?.includes(key)))

// ---- values that aren't part of the address ----

const STORAGE_KEY = 'pageValues'
/** The number of pages whose values are stored: more than any user goes back through. */
const MAX_PAGES = 50

function readStoredPages(): [pageKey: string, values: PageValues][] {
  try {
    return JSON.parse(sessionStorage.getItem(STORAGE_KEY) ?? '[]')
  } catch {
    return []
  }
}

export const storedValues = (pageKey = ''): PageValues => readStoredPages().find(([key]) => key === pageKey)?.[1] ?? {}

/** Stores the values of a page for a reload. Pages that a reload can't open, because they sign or pay, store none. */
export function storeValues(pageKey: string, route: string, values: PageValues): void {
  if (getPageOptions(route).internalOnly) return
  const valuesInAddress = pickUrlValues(route, values)
  const otherValues = Object.entries(withoutTriggerParams(route, values)).filter(([key]) => !(key in valuesInAddress))
  if (!otherValues.length) return
  const otherPages = readStoredPages().filter(([key]) => key !== pageKey)
  try {
    sessionStorage.setItem(STORAGE_KEY, JSON.stringify([...otherPages, [pageKey, Object.fromEntries(otherValues)]].slice(-MAX_PAGES)))
  } catch {
    // The browser stores nothing, so the values are lost with the next reload.
  }
}

export function clearStoredValues(): void {
  try {
    sessionStorage.removeItem(STORAGE_KEY)
  } catch {
    // The browser stores nothing, so there is nothing to remove.
  }
}
