/*
 * Checks the grain prices on the home page, the posted prices with their tables, and how a depot
 * is selected with and without a location. The tests make price requests fail, or slow down
 * navigation, to show that the page never keeps a price or a dialog that no longer fits. Prices
 * change, so they are compared with each other or with a pattern, not with fixed values. The last
 * two tests cover the region for summer orders and the list of functions.
 */
import { expect } from '@playwright/test'
import { expectRoute, failNextRequest, open, signIn, tap, test, topPage } from './helpers'

const HOME_ROUTE = '/pages/home/index'
const POSTED_PRICES_ROUTE = '/pages-home/postedPricePublicity'

test('a farmer switches to another depot, and never sees the previous depot’s price there', async ({ page }) => {
  await open(page, HOME_ROUTE)
  await tap(page, '点击查看当地粮价')
  await expect(topPage(page).getByText('不一定是离您最近的库点')).toBeVisible()
  const price = topPage(page).locator('.today')
  await expect(price).toContainText('元/斤')
  await tap(page, '切换库点')
  // Blocked only after the first price has appeared and the list of depots is open. The new depot
  // then has no price of its own, and the old one must disappear with it.
  await page.route('**/queryPriceRrcord', (route) => route.abort())
  await tap(page, '讷河库')
  await expectRoute(page, HOME_ROUTE)
  await expect(topPage(page).getByText('讷河库').first()).toBeVisible()
  await expect(topPage(page).getByText('粮价没有加载出来')).toBeVisible()
  await expect(price).toBeHidden()

  // The block has to go before the retry, or the second attempt would fail too.
  await page.unroute('**/queryPriceRrcord')
  await tap(page, '再试一次')
  // This depot lists soybeans first, which cost more than twice as much as corn.
  await expect(price).toContainText(/2\.\d{4}/)
  // The chosen crop decides the price shown: above 2 yuan for soybeans, below 1 yuan for corn.
  await topPage(page).getByRole('tab', { name: '玉米' }).click()
  await expect(price).toContainText(/0\.\d{4}/)
})

test('a farmer who doesn’t share their location sees the prices and price tables of any depot', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, POSTED_PRICES_ROUTE)
  await page.getByRole('button', { name: '稍后' }).click()
  const latestRow = topPage(page).getByRole('row', { name: '最新' })
  await expect(latestRow).toContainText('30')

  await tap(page, '双城库')
  await tap(page, '海伦库')
  await page.getByRole('button', { name: '稍后' }).click()
  await expect(topPage(page).getByText('海伦库近期黄大豆')).toBeVisible()
  // Read before the row is tapped, because the tap leaves this page. The price is compared with
  // the table afterwards.
  const price = await latestRow.locator('.price').innerText()
  await latestRow.click()
  await expect(topPage(page).getByText('海伦库（本库）收购价格表')).toBeVisible()
  // For standard moisture and protein, the table shows the posted price.
  const standardCells = topPage(page).getByRole('row', { name: /^13 / }).getByRole('cell')
  // Cells count from 0, so this is the third cell of the row.
  await expect(standardCells.nth(2)).toHaveText(price)

  // A reload drops everything the app holds in memory, so the depot and its table have to be found
  // again.
  await page.reload()
  await expect(standardCells.nth(2)).toHaveText(price)
  await expect(topPage(page).getByText('海伦库（本库）收购价格表')).toBeVisible()

  await page.goBack()
  await page.getByRole('button', { name: '稍后' }).click()
  // After the reload, going back shows the first depot with corn, not the one chosen before.
  await expect(topPage(page).getByText('双城库近期玉米')).toBeVisible()
  await failNextRequest(page, phone, { match: 'queryPriceDetail', message: '价格表更新中' })
  await latestRow.click()
  await expect(topPage(page).getByText('价格表更新中')).toBeVisible()
  await tap(page, '再试一次')
  await expect(topPage(page).getByRole('row', { name: /^30 / })).toContainText(/0\.\d{4}/)
})

test('a dialog that opens during a slow back navigation stays open until the user answers', async ({ page }) => {
  // The script must be added before the page opens, because it runs ahead of the app's own code.
  // It delays each traverseTo by 700 ms and returns an empty object at once, without the promises
  // of a real result.
  await page.addInitScript(() => {
    const { traverseTo } = Navigation.prototype
    Navigation.prototype.traverseTo = function (key) {
      setTimeout(() => traverseTo.call(this, key), 700)
      return {} as NavigationResult
    }
  })
  await open(page, POSTED_PRICES_ROUTE)
  const laterButton = page.getByRole('button', { name: '稍后' })
  await laterButton.click()
  await tap(page, '双城库')
  await tap(page, '海伦库')
  await expect(laterButton).toBeVisible()
  // Longer than the delay of 700 ms, so the late navigation has happened by the time the button is
  // tapped. A dialog closed by that navigation would make the tap fail.
  await page.waitForTimeout(1000)
  await laterButton.click()
  await expect(laterButton).toBeHidden()
})

test.describe('with a location near Bayan', () => {
  // Applies to the tests in this group only. The permission is granted in advance, so the browser
  // doesn't ask.
  test.use({ geolocation: { latitude: 46.2, longitude: 127.1 }, permissions: ['geolocation'] })

  test('the home page shows the nearest depot’s prices at once', async ({ page }) => {
    await open(page, HOME_ROUTE)
    await expect(topPage(page).getByText('巴彦库').first()).toBeVisible()
    await expect(topPage(page).getByText('不一定是离您最近的库点')).toBeHidden()
    // The chart ends with today's price.
    const todayPrice = await topPage(page).locator('.today b').innerText()
    const chart = topPage(page).locator('.price-chart')
    await expect(chart).toContainText(todayPrice)
    await chart.click({ position: { x: 80, y: 120 } })
    // The text of the chart's label has no space between time and price, so 08:00 and 0.9512 read
    // as 08:000.9512.
    await expect(chart.locator('p')).toContainText(/\d+月\d+日 \d\d:\d\d0\.\d{4}/)
  })

  test('the app selects the nearest depot, and warns a farmer who chooses another one', async ({ page }) => {
    await open(page, POSTED_PRICES_ROUTE)
    await tap(page, '巴彦库')
    await tap(page, '富锦库')
    await expect(page.getByText('与您位置附近的库点价格存在差异')).toBeVisible()
    await page.getByRole('button', { name: '我知道了' }).click()
    await tap(page, '富锦库')
    await tap(page, '定位')
    // Locating again replaces the depot chosen by hand with the nearest one.
    await expect(topPage(page).getByText('当前库点：巴彦库')).toBeVisible()
  })
})

test('the app remembers the chosen region for summer orders', async ({ page }) => {
  await open(page, HOME_ROUTE)
  // Setting the hash changes the route inside the running app, without a page load.
  await page.evaluate(() => (location.hash = '/pages-home/summerWarehouse'))
  await tap(page, '黑河')
  await expectRoute(page, HOME_ROUTE)
  await page.evaluate(() => (location.hash = '/pages-home/summerWarehouse'))
  await expect(topPage(page).getByText('当前区域：黑河')).toBeVisible()
})

test('a user finds a function under its group', async ({ page }) => {
  await open(page, HOME_ROUTE)
  await tap(page, '更多功能')
  await topPage(page).getByRole('tab', { name: '种地与服务' }).click()
  await tap(page, '帮助中心')
  await expectRoute(page, '/pages-my/help/list')
})
