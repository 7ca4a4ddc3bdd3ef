import type { Component } from 'vue'
import { pageConfig } from './pageConfig'

/** Pages in the app's main bundle, by route. They open without another request. */
export const bundledPages = new Map<string, Component>()

/** The list of all pages is long, so it has a chunk of its own. */
const importPageModules = async () => (await import('./pageModules')).pageModules

/** Returns the component of a route. Its chunk is loaded when the page is first opened. */
export async function loadPage(route: string): Promise<Component> {
  const bundledPage = bundledPages.get(route)
  if (bundledPage) return bundledPage
  const pageModules = await importPageModules()
  const load = pageModules[`/src/routes${route}.vue`] ?? (() => import('./PageNotFound.vue'))
  return (await load()).default
}

/**
 * Preloads the pages that the user may open next: first those of the same area, then those of `preloadRule`. They are loaded one by
 * one while the browser is idle, and not at all if the user has turned on the browser's data saver.
 */
export async function preloadNearbyPages(route: string, isStillOpen = () => true): Promise<void> {
  const { connection } = navigator as { connection?: { saveData?: boolean } }
  if (connection?.saveData) return
  const roots = [route.split('/')[1], ...(pageConfig.preloadRule[route] ?? [])]
  try {
    const pageModules = await importPageModules()
    const files = roots.flatMap((root) => Object.keys(pageModules).filter((file) => file.startsWith(`/src/routes/${root}/`)))
    for (const file of files) {
      await new Promise<unknown>((resolve) => (window.requestIdleCallback ?? setTimeout)(resolve))
      if (!isStillOpen()) return
      await pageModules[file]()
    }
  } catch {
    // The connection is poor. Further preloading would slow down the open page's own requests.
  }
}
