import { existsSync, readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { isTabRoute, pageConfig, routes, titleOf, windowOptions } from './pageConfig'

test('the route table is complete', () => {
  expect(routes).toHaveLength(346)
  expect(pageConfig.subPackages.map(({ root, pages }) => `${root} ${pages.length}`)).toEqual([
    'pages-home 8', 'pages-my 29', 'pages-reservation 5', 'pages-land 12', 'pages-autumn-order 35', 'pages-bank 32',
    'pages-finance 36', 'pages-loan 8', 'pages-adviser 5', 'pages-g7 2', 'pages-sell 10', 'pages-message 2',
    'pages-agreement 3', 'pages-contract 3', 'pages-chart 2', 'pages-insurance 1', 'pages-info 4', 'pages-mp 4',
    'pages-shop 6', 'pages-settlement 44', 'pages-dopra 28', 'pages-appointment 15', 'pages-kestrova 24', 'pages-summer-order 21',
  ])
  expect(routes.filter(titleOf)).toHaveLength(314)
  expect(routes.filter(isTabRoute)).toHaveLength(3)

  const count = (test: (options: ReturnType<typeof windowOptions>) => unknown) => routes.filter((route) => test(windowOptions(route))).length
  expect(count((options) => options.navigationStyle === 'custom')).toBe(28)
  expect(count((options) => options.navigationBarBackgroundColor === '#D80C1E')).toBe(22)
  expect(count((options) => options.navigationBarTextStyle === 'white')).toBe(33)
  expect(count((options) => options.enablePullDownRefresh)).toBe(7)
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
