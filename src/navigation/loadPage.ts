import type { Component } from 'vue'
import { pageConfig } from './pageConfig'

/** Pages that come with the app itself, so that the first screen needs no second trip. */
export const bundledPages = new Map<string, Component>()

/** The list of all pages is long, and the first screen does without it. */
const pageFiles = () => import('./pageModules')

/** The page of a route, loaded when it is first opened. */
export async function loadPage(route: string): Promise<Component> {
  const packed = bundledPages.get(route)
  if (packed) return packed
  const { pageModules: files } = await pageFiles()
  const load = files[`/src/routes${route}.vue`] ?? (() => import('./PageNotFound.vue'))
  return (await load()).default
}

/**
 * Loads in advance what is opened next from a page, the rest of its area first: one file after the other, while the page is
 * read and the phone has nothing else to do. Who counts every megabyte waits instead.
 */
export async function preloadNearbyPages(route: string, isRead = () => true): Promise<void> {
  const { connection } = navigator as { connection?: { saveData?: boolean } }
  if (connection?.saveData) return
  const roots = [route.split('/')[1], ...(pageConfig.preloadRule[route] ?? [])]
  try {
    const { pageModules: files } = await pageFiles()
    for (const file of roots.flatMap((root) => Object.keys(files).filter((one) => one.startsWith(`/src/routes/${root}/`)))) {
      await new Promise<unknown>((resolve) => (window.requestIdleCallback ?? setTimeout)(resolve))
      if (!isRead()) return
      await files[file]()
    }
  } catch {
    // In poor signal the others would only be in the way of what the page itself needs.
  }
}
