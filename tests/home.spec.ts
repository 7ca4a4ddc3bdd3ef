/*
 * Drives the home page through a farmer's, a new user's, an enterprise's and a guest's visit, and
 * through a menu that can't be loaded. Elements of the page are looked up inside `topPage(page)`,
 * while dialogs and short messages are looked up on the whole page. Failures are staged with
 * `failNextRequest`, which needs the phone number of the signed-in user, or with `page.route`,
 * which stays in force until it is removed. Either must be set up before the step that sends the
 * request, and a message that may vanish must be awaited before that step too.
 */
import { expect } from '@playwright/test'
import type { Page } from '@playwright/test'
import { expectRoute, failNextRequest, freshPhone, open, readAndSign, signAndReturn, signIn, test, topPage } from './helpers'

const HOME_ROUTE = '/pages/home/index'

const tab = (page: Page, name: string) => topPage(page).getByRole('navigation').getByRole('button', { name })

test('a farmer signs a waiting contract on the home page, and sees no tasks after signing out', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, HOME_ROUTE)
  const signButton = topPage(page).getByRole('button', { name: '待签署合同' })
  await expect(signButton).toContainText('份')
  // `textContent` doesn't wait for the number to load, so the check for "份" above has to come
  // first. The regular expression removes everything before the first digit, and `parseInt` stops
  // after the last one: "待签署合同3份" gives 3.
  const unsignedCount = parseInt((await signButton.textContent())!.replace(/^\D*/, ''))

  await failNextRequest(page, phone, { match: 'getContractSignUrlBySignFlowId', message: '合同生成中，请稍后再试' })
  await signButton.click()
  await expect(page.getByText('合同生成中，请稍后再试')).toBeVisible()

  // Several quick taps open only one signing page.
  await signButton.evaluate((button: HTMLElement) => [1, 2, 3].forEach(() => button.click()))
  await expectRoute(page, '/pages-settlement/esign-view')
  await signAndReturn(page)
  await expectRoute(page, HOME_ROUTE)
  // Retries until the page has fetched the new count. If 3 was read above, "2份" is expected.
  await expect(signButton).toContainText(`${unsignedCount - 1}份`)

  await tab(page, '我的').click()
  await topPage(page).getByRole('button', { name: '退出登录' }).click()
  await page.getByRole('button', { name: '确定' }).click()
  await tab(page, '首页').click()
  await expect(topPage(page).getByText('价格走势')).toBeVisible()
  // An element that doesn't exist yet also counts as hidden. The check for the price trend before
  // it makes sure that the home page is really there.
  await expect(topPage(page).getByText('待办事项')).toBeHidden()
})

test('a farmer who signs a protection from the home page is offered a subsidy first', async ({ page }) => {
  await signIn(page)
  // Replaces a more urgent task by the unsigned contract of a price protection (type 3).
  await page.route('**/summerorder/todo', async (route) => {
    // Fetches the real reply and changes nothing in it but `type`, so the task still refers to a
    // contract that can be signed.
    const response = await route.fetch()
    const reply = await response.json()
    await route.fulfill({ response, json: { ...reply, data: { ...reply.data, type: 3 } } })
  })
  await open(page, HOME_ROUTE)
  await topPage(page).getByRole('button', { name: '待签署合同' }).click()
  await expect(page.getByRole('dialog', { name: '定价成本补贴' })).toBeVisible()
  // From here on the app gets the true tasks again. `ignoreErrors` keeps a handler that is still
  // running from failing the test.
  await page.unrouteAll({ behavior: 'ignoreErrors' })
  await page.getByRole('dialog', { name: '定价成本补贴' }).getByRole('button', { name: '确认使用' }).click()
  await readAndSign(page, '元由定价成本补贴支付')
})

test.describe('with a location near Bayan', () => {
  test.use({ geolocation: { latitude: 46.2, longitude: 127.1 }, permissions: ['geolocation'] })

  test('a new user is asked for the address once a day until it is saved', async ({ page }) => {
    const phone = await signIn(page, freshPhone('139'))
    const sheet = page.getByRole('dialog', { name: '是否同步为您的联系地址' })
    // Overwrites the stored day of the last launch, so the reload counts as the first start on
    // another day. The clock itself stays as it is.
    const reopenNextDay = async () => {
      await page.evaluate(() => localStorage.setItem('launch_day', '[2026,1,31]'))
      await page.reload()
    }

    await open(page, HOME_ROUTE)
    await sheet.getByRole('button', { name: '取消' }).click()
    await page.reload()
    // Without this wait the sheet would count as hidden simply because the page hasn't got far
    // enough to open it.
    await page.waitForLoadState('networkidle')
    await expect(sheet).toBeHidden()

    await reopenNextDay()
    await expect(sheet.getByRole('strong')).toHaveText('黑龙江省哈尔滨市巴彦县')
    // The location is only a suggestion. Selecting another province clears the city.
    await sheet.getByRole('button', { name: '黑龙江省' }).click()
    await sheet.getByRole('button', { name: '吉林省' }).click()
    await sheet.getByRole('button', { name: '确认' }).click()
    await expect(page.getByText('请选择完整的联系地址！')).toBeVisible()
    // The list of cities opens by itself, then the list of counties.
    await sheet.getByRole('button', { name: '四平市' }).click()
    await sheet.getByRole('button', { name: '梨树县' }).click()

    await failNextRequest(page, phone, { match: 'updateCustomerAddress', code: '10000', message: '地址保存失败，请重试' })
    await sheet.getByRole('button', { name: '确认' }).click()
    await expect(page.getByText('地址保存失败，请重试')).toBeVisible()
    // Taps again without choosing anything anew, so the failed save must have left the sheet open
    // with its selection.
    await sheet.getByRole('button', { name: '确认' }).click()
    await expect(sheet).toBeHidden()

    await reopenNextDay()
    await page.waitForLoadState('networkidle')
    await expect(sheet).toBeHidden()
  })
})

test('an enterprise has its own menu, and is told which functions it can’t use', async ({ page }) => {
  await signIn(page, freshPhone(), 'enterprise')
  await open(page, HOME_ROUTE)
  await topPage(page).getByRole('button', { name: '存粮' }).click()
  await expectRoute(page, '/pages-dopra/index')
  await topPage(page).getByRole('button', { name: '预约入粮', exact: true }).click()
  await expect(page.getByText('企业用户暂未开放该功能！')).toBeVisible()
  await page.goBack()
  await expect(topPage(page).getByRole('button', { name: '预约售粮' })).toHaveCount(0)
  await topPage(page).getByRole('button', { name: '我要送粮' }).click()
  await expectRoute(page, '/pages-appointment/company')
})

test('if the menu can’t be loaded at the first start, the user can retry', async ({ page }) => {
  await page.route('**/getEnabledMenuTree', (route) => route.abort())
  // Starts waiting before the page opens and is awaited afterwards, so a message that disappears
  // quickly isn't missed.
  const errorMessage = page.getByText('网络连接不上，请检查信号后再试').waitFor()
  await open(page, HOME_ROUTE)
  await errorMessage
  await page.unroute('**/getEnabledMenuTree')
  await topPage(page).getByRole('button', { name: '再试一次' }).click()
  await expect(topPage(page).getByRole('button', { name: '预约售粮' })).toBeVisible()
})

test('the home page loads everything that is missing when the connection returns', async ({ page }) => {
  await signIn(page)
  // Blocked only after signing in, which needs the backend itself.
  await page.route('**/gw/**', (route) => route.abort())
  await open(page, '/pages/home/index')
  await expect(topPage(page).getByText('功能没有加载出来')).toBeVisible()
  // When the phone is online again, the first requests still fail.
  const menuRequest = page.waitForRequest('**/getEnabledMenuTree*')
  await page.evaluate(() => window.dispatchEvent(new Event('online')))
  // Proves that the app has reacted to the event while requests were still blocked. Unblocking
  // earlier would let the first attempt succeed, and no later retry would be tested.
  await menuRequest
  await page.unroute('**/gw/**')
  for (const text of ['卖粮', '待办事项']) await expect(topPage(page).getByRole('heading', { name: text })).toBeVisible()
  await expect(topPage(page).locator('.banner img').first()).toBeVisible()
})

test.describe('with animations', () => {
  test.use({ contextOptions: { reducedMotion: 'no-preference' } })

  test('banners advance automatically, but not while one has the focus', async ({ page }) => {
    // Must precede the opening of the page, so that the timer of the banners runs on the
    // controlled clock.
    await page.clock.install()
    await open(page, HOME_ROUTE)
    const banners = topPage(page).locator('.banner')
    // Once the carousel has moved on, the first slide lies to the left of the screen and its left
    // edge is negative.
    const isFirstVisible = () =>
      banners
        .getByRole('button')
        .first()
        .evaluate((slide) => slide.getBoundingClientRect().left >= 0)
    await banners.getByRole('button').first().focus()
    // Twice the 4500 ms after which the banners are expected to have moved once the focus is gone.
    await page.clock.runFor(9000)
    expect(await isFirstVisible()).toBe(true)
    await banners.getByRole('button').first().blur()
    await page.clock.runFor(4500)
    await expect.poll(isFirstVisible).toBe(false)
  })
})
