/*
 * Compares the route table with the Vue files on disk and checks page options, reading source text
 * through paths relative to the working directory, without mounting a page.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { isPageRoute, pageConfig, routes, getPageOptions } from './pageConfig'

test('every page file has one route, every route a file, and every tab is a page', () => {
  const tables = [pageConfig.pages, ...pageConfig.subPackages.map(({ pages }) => pages)]
  // A route listed twice takes one key in the map behind `routes`, so the lengths would differ.
  expect(routes).toHaveLength(tables.flat().length)
  expect(pageConfig.tabBar.filter(({ pagePath }) => !isPageRoute(pagePath))).toEqual([])
  const files = readdirSync('src/routes', { recursive: true, encoding: 'utf8' }).filter((file) => /^(?!.*components).*\.vue$/.test(file))
  // For example, `pages/home/index.vue` becomes `/pages/home/index`.
  expect(files.map((file) => `/${file.replaceAll('\\', '/').slice(0, -4)}`).sort()).toEqual([...routes].sort())
})

test('a page without a title shows the name of the app', () => {
  expect(getPageOptions('/pages-kestrova/home').navigationBarTitleText).toBe('Tillmora')
})

test('every page has a name for screen readers, even if its title bar is empty', () => {
  const nameless = routes.map(getPageOptions).filter(({ navigationStyle, navigationBarTitleText: title, name = title }) => {
    // A page with its own title bar sets its name itself.
    return navigationStyle !== 'custom' && ['', 'Tillmora'].includes(name!)
  })
  // `name` falls back to the title, and an unset title to the app's name, which identifies no
  // page.
  expect(nameless).toEqual([])
})

test('links can’t open a page that signs as soon as it opens', () => {
  const signingPages = routes.filter((route) => /<(SigningPreparation|EsignView)\b/.test(readFileSync(`src/routes${route}.vue`, 'utf8')))
  // If no file matched, the next check would pass on an empty list.
  expect(signingPages.length).toBeGreaterThan(0)
  expect(signingPages.filter((route) => !getPageOptions(route).internalOnly)).toEqual([])
})
