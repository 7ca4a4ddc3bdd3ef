import type { Component } from 'vue'
import { pageConfig } from './pageConfig'

/** A file's path below routes/ is its route. Folders named "components" hold none. */
const files = import.meta.glob<{ default: Component }>(['/src/routes/**/*.vue', '!**/components/**', '!/src/routes/pages/home/index.vue'])

/** Pages that come with the app itself, so that the first screen needs no second trip. */
export const packedPages = new Map<string, Component>()

/** The page of a route, loaded when it is first opened. */
export async function findPage(route: string): Promise<Component> {
  const packed = packedPages.get(route)
  if (packed) return packed
  const load = files[`/src/routes${route}.vue`] ?? (() => import('./PageNotFound.vue'))
  return (await load()).default
}

/** Loads in advance what is opened next from a page, one file after the other, while the phone has nothing else to do. */
export async function preloadFrom(route: string): Promise<void> {
  const roots = pageConfig.preloadRule[route] ?? []
  for (const [file, load] of Object.entries(files)) {
    if (!roots.some((root) => file.startsWith(`/src/routes/${root}/`))) continue
    await new Promise<unknown>((resolve) => (window.requestIdleCallback ?? setTimeout)(resolve))
    await load().catch(() => undefined)
  }
}
