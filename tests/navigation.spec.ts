/*
 * The tests drive the app in a real browser and check which page is on top, and in what state,
 * after links, reloads, steps through the history, failed scripts and taps. A typical test opens a
 * route, acts on the top page and waits for the expected route before its next step, so that no
 * action hits a page that is still changing. Failures are staged with request handlers, which have
 * to be in place before the request they catch and are lifted again where a recovery is tested.
 * The pull-to-refresh test runs once per pointer type and shares one drag function, which picks
 * mouse or touch input.
 */
import { expect } from '@playwright/test'
import type { Page } from '@playwright/test'
import { expectRoute, open, signIn, test, topPage, watchLoading } from './helpers'

test('an unknown address, an invalid query and a reload lead to a usable page', async ({ page }) => {
  // "%zz" is no valid percent escape, so decodeURIComponent throws on it. The address thus
  // combines an unknown path with a query that can't be decoded.
  await page.goto('/#/no/such/page?x=%zz')
  await topPage(page).getByText('回到首页').click()
  await expectRoute(page, '/pages/home/index')

  // Signing pages can't be opened by a link or a reload.
  await page.goto('/#/pages-bank/esign/esign-view?url=https%3A%2F%2Fevil.example')
  // The goto above changes only the hash, which doesn't load the document again. The reload makes
  // the app start from scratch.
  await page.reload()
  await expectRoute(page, '/pages-bank/serviceContract/index')
  await page.goto('/#/pages-kestrova/lock/result?subscribeNo=1')
  await expectRoute(page, '/pages-kestrova/contract-list')
})

test('a script that failed to load is fetched again', async ({ page }) => {
  // Browsers don't retry a dynamic import that failed once.
  await page.route(/\/pageModules-/, (route) => route.abort(), { times: 1 })
  await page.goto('/#/platforms/app-plus/login')
  await expect(topPage(page).getByLabel('手机号')).toBeVisible()
})

test('a tab that was opened offline loads when the connection is back', async ({ page, context }) => {
  // Without a limit on the number of times, the handler keeps blocking these scripts until
  // unroute, so none of them can arrive before the connection is cut.
  await page.route(/\/pageModules-/, (route) => route.abort())
  await open(page, '/pages/home/index')
  // Go offline only after all scripts have run. Playwright's routes disable the HTTP cache, so the page couldn't load them offline.
  await page.waitForLoadState('networkidle')
  await context.setOffline(true)
  await topPage(page).getByRole('navigation').getByRole('button', { name: '资讯' }).click()
  await expect(topPage(page).getByText('请检查网络')).toBeVisible()
  await expect(topPage(page).getByRole('button', { name: '回到首页' })).toBeVisible()
  // Unblock first, then reconnect. In the other order, a request that the app sends as soon as it
  // is online would be aborted again.
  await page.unroute(/\/pageModules-/)
  await context.setOffline(false)
  // Nothing is clicked after the connection returns, so the list has to load by itself.
  await expect(topPage(page).locator('h3').first()).toBeVisible()
})

test('a page whose script was removed by a new release offers to reload the app', async ({ page }) => {
  await open(page, '/pages-my/help/list')
  await page.route(/\/assets\/login-/, (route) => route.fulfill({ status: 404 }))
  // Setting the hash keeps the running app, which must now ask for a script that the server
  // answers with 404.
  await page.evaluate(() => (location.hash = '#/platforms/app-plus/login'))
  await expect(topPage(page).getByText('应用有了新版本')).toBeVisible()
  // The handler also applies after a reload, so it has to go before the app is reopened.
  await page.unroute(/\/assets\/login-/)
  await topPage(page).getByRole('button', { name: '重新打开' }).click()
  await expect(topPage(page).getByLabel('手机号')).toBeVisible()
})

test('a double tap on the back button closes only one page', async ({ page }) => {
  // The fake clock has to be installed before the page loads, so that the app's timers use it from
  // the start.
  await page.clock.install()
  await open(page, '/pages/my/index')
  await topPage(page).getByText('关于Varrow').last().click()
  await topPage(page).getByText('帮助中心').click()
  await expectRoute(page, '/pages-my/help/list')
  const back = topPage(page).getByRole('button', { name: '返回' })
  // A trial click waits until the button is visible, still and uncovered, but doesn't press it.
  // Only then is its position worth measuring.
  await back.click({ trial: true })
  const { x, y, width, height } = (await back.boundingBox())!
  // The clock is stopped, so that the second tap isn't late on a busy machine.
  await page.clock.pauseAt(Date.now() + 60_000)
  // These taps go to raw coordinates, without looking for the button again. The second one lands
  // on the same point whatever is there by then.
  for (let tap = 0; tap < 2; tap++) await page.touchscreen.tap(x + width / 2, y + height / 2)
  await page.clock.resume()
  await expectRoute(page, '/pages-my/about/list')
  // One more step back must reach the first page, which shows that the browser's history still
  // matches the open pages.
  await page.goBack()
  await expectRoute(page, '/pages/my/index')
})

test('a covered page keeps its scroll position and input, with the browser’s back button and the app’s', async ({ page }) => {
  await open(page, '/pages/consult/index')
  // A locator is resolved anew at each use, so this constant can be used again after the return.
  const scroller = topPage(page).locator('.page__scroll')
  await topPage(page).getByRole('button').first().click({ trial: true })
  // scrollTo stops at the end of the content, so the list must be at least 300 pixels longer than
  // its box for the later comparison with 300 to hold.
  await scroller.evaluate((element) => element.scrollTo(0, 300))
  await topPage(page).getByText('包别人的地种').click()
  await expectRoute(page, '/pages-home/detail')
  await topPage(page).getByRole('button', { name: '返回' }).click()
  await expectRoute(page, '/pages/consult/index')
  expect(await scroller.evaluate((element) => element.scrollTop)).toBe(300)

  await open(page, '/platforms/app-plus/login')
  await topPage(page).getByLabel('手机号').fill('1380')
  await topPage(page).getByText('《', { exact: false }).first().click()
  await expectRoute(page, '/pages-agreement/user-privacy')
  await page.goBack()
  await expect(topPage(page).getByLabel('手机号')).toHaveValue('1380')
})

test('the browser’s back and forward buttons follow the order in which pages were opened, even in quick succession', async ({ page }) => {
  const [aboutRoute, certificatesRoute, helpRoute] = ['/pages-my/about/list', '/pages-agreement/qualify-info', '/pages-my/help/list']
  await open(page, aboutRoute)
  await topPage(page).getByText('资质证照信息').click()
  await expectRoute(page, certificatesRoute)
  // The first page opens by a change of the address, the second by a tap in the app.
  await page.evaluate((route) => (location.hash = route), aboutRoute)
  await expectRoute(page, aboutRoute)
  await topPage(page).getByText('资质证照信息').click()
  await expectRoute(page, certificatesRoute)
  // Both calls run in one script, so the second comes before the app can react to the first. With
  // the entries about, certificates, about, certificates, they lead from the fourth to the second.
  await page.evaluate(() => (history.back(), history.back()))
  await expectRoute(page, certificatesRoute)
  // A jump by two entries fires one popstate event, not two, so counting events wouldn't tell the
  // app how far it has moved.
  await page.evaluate(() => history.go(2))
  await expectRoute(page, certificatesRoute)
  await topPage(page).getByRole('button', { name: '返回' }).click()
  await page.goBack()
  await expectRoute(page, aboutRoute)
  await open(page, helpRoute)
  await page.reload()
  await expectRoute(page, helpRoute)
  // The "$" also rejects a query added behind the route.
  await expect(page).toHaveURL(new RegExp(`#${helpRoute}$`))
})

test('the browser’s back button asks about unsaved input, like the page’s back arrow', async ({ page }) => {
  await signIn(page)
  await open(page, '/pages/home/index')
  await topPage(page).getByRole('button', { name: '成为顾问' }).click()
  await topPage(page).getByLabel('详细地址').fill('永安村三组')
  const question = page.getByRole('dialog')
  // The first round cancels, and the check at the start of the second proves that the input
  // survived. The second round leaves the page, so the order of the names matters.
  for (const buttonName of ['取消', '仍要退出']) {
    await expect(topPage(page).getByLabel('详细地址')).toHaveValue('永安村三组')
    await page.goBack()
    await question.getByRole('button', { name: buttonName }).click()
    // Wait for the dialog to go, or the next round could click the old one.
    await expect(question).toBeHidden()
  }
  await expectRoute(page, '/pages/home/index')
})

test.describe('on a wide screen', () => {
  test.use({ viewport: { width: 1200, height: 800 }, isMobile: false })

  test('the app is a phone-wide column in the middle', async ({ page }) => {
    await open(page, '/pages/home/index')
    await expect(topPage(page).getByText('价格走势')).toBeVisible()
    // The column is centred: (1200 - 480) / 2 = 360. The box is read once, without retries, so the
    // check above waits for the content first.
    expect(await topPage(page).boundingBox()).toMatchObject({ x: 360, width: 480 })
  })
})

for (const pointer of ['finger', 'mouse'] as const) {
  test.describe(pointer, () => {
    // Options set by test.use apply to a whole group, hence one describe block per pointer.
    test.use({ hasTouch: pointer === 'finger', isMobile: pointer === 'finger' })

    test('pulling the list down refreshes it, and scrolling to its end loads the next page', async ({ page }) => {
      const waitUntilLoaded = watchLoading(page)
      const requestedPages: number[] = []
      page.on('request', (request) => {
        if (request.url().endsWith('queryInfoByPage')) requestedPages.push(request.postDataJSON().page.pageNo)
      })
      await open(page, '/pages/consult/index')
      // Also waits for the script that lets the list handle a mouse.
      await waitUntilLoaded()
      // Emptying the array in place keeps it the one that the listener fills, and drops the
      // requests made while the page opened.
      requestedPages.length = 0
      await drag(page, 200, 500, pointer)
      await expect.poll(() => requestedPages).toEqual([1])
      await topPage(page).locator('h3').last().scrollIntoViewIfNeeded()
      // The exact list also fails if a page was requested twice or skipped before the match.
      await expect.poll(() => requestedPages).toEqual([1, 2])
    })
  })
}

/**
 * Moves the pointer vertically in ten equal steps, at a fixed x of 195. From 200 to 500 the
 * positions are 200, 230, 260 and so on up to 500; the first repeats the starting point. The mouse
 * goes through Playwright's own API, touches through the DevTools protocol, which Playwright
 * offers only in Chromium.
 */
async function drag(page: Page, from: number, to: number, pointer: 'finger' | 'mouse'): Promise<void> {
  const steps = Array.from({ length: 11 }, (_, step) => from + ((to - from) * step) / 10)
  if (pointer === 'mouse') {
    await page.mouse.move(195, from)
    await page.mouse.down()
    for (const y of steps) await page.mouse.move(195, y)
    await page.mouse.up()
    return
  }
  const devTools = await page.context().newCDPSession(page)
  // The protocol wants an empty list of points for touchEnd, so y is left out there.
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', y?: number) =>
    devTools.send('Input.dispatchTouchEvent', { type, touchPoints: y === undefined ? [] : [{ x: 195, y }] })
  await touch('touchStart', from)
  for (const y of steps) await touch('touchMove', y)
  await touch('touchEnd')
}

test('a sheet has a name and the focus, and going back closes only the sheet', async ({ page }) => {
  await signIn(page)
  await open(page, '/pages-my/address/index')
  await expect(topPage(page).getByRole('heading', { name: '联系地址' })).toBeFocused()
  const opener = topPage(page).getByRole('button', { name: '修改地址' })
  await opener.click()
  const sheet = page.getByRole('dialog', { name: '所在地区' })
  await expect(sheet).toBeFocused()
  for (let step = 0; step < 8; step++) {
    await page.keyboard.press('Tab')
    // After the sheet's last button, the focus moves to the browser's own buttons and then back to the sheet.
    expect(await page.evaluate(() => document.activeElement!.matches('body, [role=dialog], [role=dialog] *'))).toBe(true)
  }
  await page.goBack()
  await expect(sheet).toBeHidden()
  await expectRoute(page, '/pages-my/address/index')
  // Closing the sheet must return the focus to the button that opened it, or keyboard users would
  // lose their place.
  await expect(opener).toBeFocused()
})

test('a page accepts taps again when a dialog closes without its fade-out, as on a busy phone', async ({ page }) => {
  await signIn(page)
  await open(page, '/pages-dopra/beforehand/reservationList')
  const opener = topPage(page).getByRole('button', { name: '取消预约单' }).first()
  await opener.click()
  const question = page.getByRole('dialog')
  // Waits for the opening animation to end, so that the style added next affects only the closing.
  await question.click({ trial: true })
  await page.addStyleTag({ content: '.van-overlay { animation: none !important }' })
  await question.getByRole('button', { name: '取消' }).click()
  await expect(question).toBeHidden()
  // A click waits until no other element would receive it. An overlay left behind makes it fail
  // after five seconds.
  await opener.click({ timeout: 5000 })
})

test('going back closes a sheet that doesn’t close by a tap outside it', async ({ page }) => {
  await signIn(page)
  await open(page, '/pages-my/personal')
  await topPage(page).locator('.province-city-area').getByRole('button').click()
  const sheet = page.getByRole('dialog', { name: '选择地区' })
  await sheet.click({ trial: true })
  await page.goBack()
  await expect(sheet).toBeHidden()
  await expectRoute(page, '/pages-my/personal')
})

test('a page that can’t render its data shows an error and a retry button', async ({ page }) => {
  await signIn(page)
  // The data is a plain string in an otherwise normal reply. Only one reply is replaced, so the
  // retry gets the real data.
  await page.route('**/noticeGroupByCategory', (route) => route.fulfill({ json: { code: '10000', data: '系统维护' } }), { times: 1 })
  await open(page, '/pages-message/index')
  await topPage(page).getByRole('button', { name: '再试一次' }).click()
  await expect(topPage(page).getByText('清除未读')).toBeVisible()
})

// Each row names a route, the endpoint whose reply is replaced, the malformed data, and a text
// that must still appear. The data has null entries, null fields or an object without the expected
// content.
for (const [route, endpoint, data, otherContent] of [
  ['/pages/home/index', 'banner/enabled', [null, { id: 1, ossPath: null, routePath: null }], '活动图片1'],
  ['/pages/home/index', 'getEnabledMenuTree', [null, { menuId: 1, menuName: '卖粮', menuSort: 1, children: [null] }], '卖粮'],
  ['/pages-autumn-order/sign/order-list', 'getRegionList', { none: true }, '我要签订订单'],
  ['/pages-settlement/settle-calculator', 'queryDopraPrice', { none: true }, '挂牌价没有加载出来，点击重试'],
] as const) {
  test(`malformed data from ${endpoint} leaves the rest of the page usable`, async ({ page, context }) => {
    // With a location, the page requests the prices of the nearest depot.
    await context.grantPermissions(['geolocation'])
    await context.setGeolocation({ latitude: 46.2, longitude: 127.1 })
    await signIn(page)
    await page.route(`**/${endpoint}*`, (route) => route.fulfill({ json: { code: '10000', data } }))
    await open(page, route)
    // The content can be a text or an image's alternative text. Several matches would make the
    // assertion throw, hence first().
    await expect(topPage(page).getByText(otherContent).or(topPage(page).getByAltText(otherContent)).first()).toBeVisible()
  })
}
