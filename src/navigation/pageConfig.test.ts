import { readdirSync, readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { isPageRoute, pageConfig, routes, windowOptions } from './pageConfig'

test('every page has one route, every route its page, and every tab is one', () => {
  const tables = [pageConfig.pages, ...pageConfig.subPackages.map(({ pages }) => pages)]
  expect(routes).toHaveLength(tables.flat().length)
  expect(pageConfig.tabBar.filter(({ pagePath }) => !isPageRoute(pagePath))).toEqual([])
  const files = readdirSync('src/routes', { recursive: true, encoding: 'utf8' }).filter((file) => /^(?!.*components).*\.vue$/.test(file))
  expect(files.map((file) => `/${file.replaceAll('\\', '/').slice(0, -4)}`).sort()).toEqual([...routes].sort())
})

test('a page without a title carries the name of the app', () => {
  expect(windowOptions('/pages-kestrova/home').navigationBarTitleText).toBe('Tillmora')
})

test('every page has a name to be heard, also where its title bar is empty', () => {
  const nameless = routes.map(windowOptions).filter(({ navigationStyle, navigationBarTitleText: title, name = title }) => {
    // Who draws the bar names the page.
    return navigationStyle !== 'custom' && ['', 'Tillmora'].includes(name!)
  })
  expect(nameless).toEqual([])
})

test('a page that signs as it opens is opened by the app alone', () => {
  const signing = routes.filter((route) => /<(SigningPreparation|EsignView)\b/.test(readFileSync(`src/routes${route}.vue`, 'utf8')))
  expect(signing.length).toBeGreaterThan(0)
  expect(signing.filter((route) => !windowOptions(route).internalOnly)).toEqual([])
})
