import { expect, test } from '@playwright/test'
import { expectRoute, failNext, open, signIn, tap, topPage } from './helpers'

const HOME = '/pages/home/index'
const PUBLICITY = '/pages-home/postedPricePublicity'

test('the price at another depot is two taps away, and never that of the depot before', async ({ page }) => {
  await open(page, HOME)
  await tap(page, '点击查看当地粮价')
  await expect(topPage(page).getByText('不一定是离您最近的库点')).toBeVisible()
  const price = topPage(page).locator('.today')
  await expect(price).toContainText('元/斤')
  await tap(page, '切换库点')
  await page.route('**/queryPriceRrcord', (route) => route.abort())
  await tap(page, '讷河库')
  await expectRoute(page, HOME)
  await expect(topPage(page).getByText('讷河库').first()).toBeVisible()
  await expect(topPage(page).getByText('粮价没有加载出来')).toBeVisible()
  await expect(price).toBeHidden()

  await page.unroute('**/queryPriceRrcord')
  await tap(page, '再试一次')
  // This one buys soybeans first, which cost more than twice as much as corn.
  await expect(price).toContainText(/2\.\d{4}/)
  await topPage(page).getByRole('tab', { name: '玉米' }).click()
  await expect(price).toContainText(/0\.\d{4}/)
})

test('whoever does not want to be located reads the prices of any depot, each with its table', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, PUBLICITY)
  await page.getByRole('button', { name: '稍后' }).click()
  const latest = topPage(page).getByRole('row', { name: '最新' })
  await expect(latest).toContainText('30')

  await tap(page, '双城库')
  await tap(page, '海伦库')
  await page.getByRole('button', { name: '稍后' }).click()
  await expect(topPage(page).getByText('海伦库近期黄大豆')).toBeVisible()
  const price = await latest.locator('.price').innerText()
  await latest.click()
  await expect(topPage(page).getByText('海伦库（本库）收购价格表')).toBeVisible()
  // For the moisture and protein of the standard it is the price that was posted.
  const standard = topPage(page).getByRole('row', { name: /^13 / }).getByRole('cell')
  await expect(standard.nth(2)).toHaveText(price)

  await topPage(page).getByRole('button', { name: '返回' }).click()
  await page.getByRole('button', { name: '稍后' }).click()
  await tap(page, '海伦库')
  await tap(page, '双城库')
  await page.getByRole('button', { name: '稍后' }).click()
  await failNext(page, phone, { match: 'queryPriceDetail', message: '价格表更新中' })
  await latest.click()
  await expect(topPage(page).getByText('价格表更新中')).toBeVisible()
  await tap(page, '再试一次')
  await expect(topPage(page).getByRole('row', { name: /^30 / })).toContainText(/0\.\d{4}/)
})

test('a question asked on the way back stays until it is answered, however slow the phone', async ({ page }) => {
  await page.addInitScript(() => {
    const { traverseTo } = Navigation.prototype
    Navigation.prototype.traverseTo = function (key) {
      setTimeout(() => traverseTo.call(this, key), 700)
      return {} as NavigationResult
    }
  })
  await open(page, PUBLICITY)
  const later = page.getByRole('button', { name: '稍后' })
  await later.click()
  await tap(page, '双城库')
  await tap(page, '海伦库')
  await expect(later).toBeVisible()
  await page.waitForTimeout(1000)
  await later.click()
  await expect(later).toBeHidden()
})

test.describe('somewhere near Bayan', () => {
  test.use({ geolocation: { latitude: 46.2, longitude: 127.1 }, permissions: ['geolocation'] })

  test('the home tab has its prices at once', async ({ page }) => {
    await open(page, HOME)
    await expect(topPage(page).getByText('巴彦库').first()).toBeVisible()
    await expect(topPage(page).getByText('不一定是离您最近的库点')).toBeHidden()
    // The last day of the line is today's price.
    const today = await topPage(page).locator('.today b').innerText()
    const chart = topPage(page).locator('.price-chart')
    await expect(chart).toContainText(today)
    await chart.click({ position: { x: 80, y: 120 } })
    await expect(chart.locator('p')).toContainText(/\d+月\d+日 \d\d:\d\d0\.\d{4}/)
  })

  test('the nearest depot is found, and whoever looks at another one is told', async ({ page }) => {
    await open(page, PUBLICITY)
    await tap(page, '巴彦库')
    await tap(page, '富锦库')
    await expect(page.getByText('与您位置附近的库点价格存在差异')).toBeVisible()
    await page.getByRole('button', { name: '我知道了' }).click()
    await tap(page, '富锦库')
    await tap(page, '定位')
    await expect(topPage(page).getByText('当前库点：巴彦库')).toBeVisible()
  })
})

test('the region for summer orders is the one that was chosen', async ({ page }) => {
  await open(page, HOME)
  await page.evaluate(() => (location.hash = '/pages-home/summerWarehouse'))
  await tap(page, '黑河')
  await expectRoute(page, HOME)
  await page.evaluate(() => (location.hash = '/pages-home/summerWarehouse'))
  await expect(topPage(page).getByText('当前区域：黑河')).toBeVisible()
})

test('every function is found under its group', async ({ page }) => {
  await open(page, HOME)
  await tap(page, '更多功能')
  await topPage(page).getByRole('tab', { name: '种地与服务' }).click()
  await tap(page, '帮助中心')
  await expectRoute(page, '/pages-my/help/list')
})
