// Which values of a page stand in its address, and may therefore come from anybody: references and choices. People's names and
// numbers, sums, records and web addresses are handed over beside it, where no link reaches. They outlive a reload.
import { windowOptions } from './pageConfig'

export type PageValues = Record<string, string>

const isReference = (value: string) => /^[\w.,:-]*$/.test(value)

/** What these hold is somebody's own or the platform's word, however short it is. */
const isPrivate = (key: string) =>
  /(name|title|label|message|tip|phone|mobile|num|account|deposit|price|pay|amount|quantity|qty|capital|interest|result|rating|thisStatus|publishTime|userId|path)$/i.test(
    key,
  )

/** What may stand in the address of a page. */
export function addressValues(route: string, values: PageValues): PageValues {
  const { allowedInLinks = [] } = windowOptions(route)
  return Object.fromEntries(
    Object.entries(values).filter(([key, value]) => allowedInLinks.includes(key) || (isReference(value) && !isPrivate(key))),
  )
}

/** What a link has brought of it. Whoever tries one while the app is built is told what it can't bring. */
export function valuesFromLink(route: string, values: PageValues): PageValues {
  const open = addressValues(route, values)
  const dropped = Object.keys(values).filter((key) => !(key in open))
  if (import.meta.env.DEV && dropped.length) {
    console.warn(
      `A link to ${route} brings references and choices only, not: ${dropped.join(', ')}. See "allowedInLinks" in navigation/pageOptions.ts.`,
    )
  }
  return open
}

export const withoutActionValues = (route: string, values: PageValues): PageValues =>
  Object.fromEntries(Object.entries(values).filter(([key]) => !windowOptions(route).actionValues?.includes(key)))

// ---- what is handed over beside the address ----

const KEPT = 'pageValues'
/** As many pages as anybody goes back through. */
const MOST = 50

function readKept(): [page: string, values: PageValues][] {
  try {
    return JSON.parse(sessionStorage.getItem(KEPT) ?? '[]')
  } catch {
    return []
  }
}

export const storedValues = (page = ''): PageValues => readKept().find(([key]) => key === page)?.[1] ?? {}

/** What a page signs or pays is never opened again, so it isn't kept either. */
export function storeValues(page: string, route: string, values: PageValues): void {
  if (windowOptions(route).internalOnly) return
  const open = addressValues(route, values)
  const kept = Object.entries(withoutActionValues(route, values)).filter(([key]) => !(key in open))
  if (!kept.length) return
  const others = readKept().filter(([key]) => key !== page)
  try {
    sessionStorage.setItem(KEPT, JSON.stringify([...others, [page, Object.fromEntries(kept)]].slice(-MOST)))
  } catch {
    // A phone that stores nothing knows them until the next reload.
  }
}

export function clearStoredValues(): void {
  try {
    sessionStorage.removeItem(KEPT)
  } catch {
    // A browser that stores nothing has none to remove.
  }
}
