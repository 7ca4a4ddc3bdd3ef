import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { isPageRoute, pageConfig, routes, windowOptions } from './pageConfig'

test('every page can be reached by one route, and every tab is one', () => {
  const tables = [pageConfig.pages, ...pageConfig.subPackages.map(({ pages }) => pages)]
  expect(routes).toHaveLength(tables.flat().length)
  expect(pageConfig.tabBar.filter(({ pagePath }) => !isPageRoute(pagePath))).toEqual([])
  const files = readdirSync('src/routes', { recursive: true, encoding: 'utf8' }).filter((file) => /^(?!.*components).*\.vue$/.test(file))
  expect(files.length).toBeGreaterThan(100)
  expect(files.filter((file) => !isPageRoute(`/${file.replaceAll('\\', '/').slice(0, -4)}`))).toEqual([])
})

test('a page without a title carries the name of the app, one with an empty title none', () => {
  expect(windowOptions('/pages-kestrova/home').navigationBarTitleText).toBe('Tillmora')
  expect(windowOptions('/platforms/app-plus/login').navigationBarTitleText).toBe('')
})

test('a page that signs as it opens is opened by the app alone', () => {
  const signs = (route: string) => {
    const file = `src/routes${route}.vue`
    return existsSync(file) && /<(SignPreparing|EsignView)\b/.test(readFileSync(file, 'utf8'))
  }
  const signing = routes.filter(signs)
  expect(signing.length).toBeGreaterThan(0)
  expect(signing.filter((route) => !windowOptions(route).insideOnly)).toEqual([])
})
