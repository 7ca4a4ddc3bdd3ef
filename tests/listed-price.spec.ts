// Delivered grain is settled at the listed price of its delivery day, or of a later day on which the seller fixes the price.
import { expect } from '@playwright/test'
import type { Page } from '@playwright/test'
import { advanceSandbox, expectRoute, failNextRequest, open, readAndSign, signAndReturn, signIn, tap, test, topPage } from './helpers'

const openTab = (page: Page, name: string) => topPage(page).getByRole('tab', { name }).click()
/**
 * The name has to match in full, because Playwright otherwise accepts a button whose name merely
 * contains the text, and '确认' is also the start of '确认结算' and '确认点价'.
 */
const tapInDialog = (page: Page, name: string) =>
  page.getByRole('dialog').filter({ visible: true }).getByRole('button', { name, exact: true }).click()

/** The selectable loads of corn at one depot, on the open tab. */
const cornLoads = (page: Page) => topPage(page).locator('section').filter({ hasText: '双城库-玉米', visible: true })
/**
 * Finds the counter by its wording with whatever number it holds, so one locator serves for
 * '已选择0辆车' as well as '已选择3辆车'. Callers check the number themselves.
 */
const selectionCount = (page: Page) =>
  topPage(page)
    .getByText(/已选择\s*\d+\s*辆车/)
    .filter({ visible: true })

test('a seller settles loads at the price of their delivery day, and the confirmation is sent once although its response gets lost', async ({
  page,
}) => {
  const phone = await signIn(page)
  await open(page, '/pages-settlement/home/index')
  await tap(page, /^待结算/)
  await page.getByRole('button', { name: '回粮日挂牌价结算' }).click()

  await expectRoute(page, '/pages-settlement/settle-1/index')
  await cornLoads(page).getByRole('checkbox', { name: '全选' }).click()
  await expect(selectionCount(page)).toContainText('已选择2辆车')
  // The plates are read while the loads are still selected. Reading them doesn't wait for
  // anything, so the check of the count has to come first. The first plate later identifies the
  // load in the list and on its settlement sheet.
  const plates = await cornLoads(page).locator('[aria-checked=true] b').allTextContents()
  await tap(page, '确认结算')
  // This is the amount the seller sees before confirming. It is kept as text and compared with the
  // settled sheet at the end of the test.
  const amount = await topPage(page).locator('.card-item--due .card-item__value').first().textContent()

  // Set up between the two taps on '确认结算', so that it is in place before the dialog sends the
  // confirmation. The page then has to offer signing, and must not offer a second confirmation.
  await failNextRequest(page, phone, { match: 'confirmSettlement', effect: 'loseResponse' })
  await tap(page, '确认结算')
  await tapInDialog(page, '确认')
  await expect(topPage(page).getByRole('button', { name: '去签署结算单' })).toBeVisible()
  await expect(topPage(page).getByRole('button', { name: '确认结算' })).toHaveCount(0)
  await tap(page, '去签署结算单')
  await signAndReturn(page)

  // The confirmed loads can't be selected again, and their settlement sheet shows the same amount.
  await expectRoute(page, '/pages-settlement/settle-1/index')
  await openTab(page, '待结算')
  await expect(selectionCount(page)).toContainText('已选择0辆车')
  await expect(cornLoads(page).getByRole('checkbox', { name: plates[0] })).toHaveCount(0)
  await advanceSandbox(page, phone)
  await openTab(page, '结算详情')
  await tap(page, '已结算')
  await expect(topPage(page).locator('.settlement-card').filter({ hasText: plates[0] })).toContainText(amount!)
})

test('a seller leaves a settlement unsigned, and finds it in the settlement details to sign it later', async ({ page }) => {
  await signIn(page)
  // With tab=1 the page opens where loads can be settled at once. Without it, as in the tests
  // below, it opens where the seller fixes a price first.
  await open(page, '/pages-settlement/settle-2/index?tab=1')
  await cornLoads(page).getByRole('checkbox', { name: '全选' }).click()
  await tap(page, '确认结算')
  await expectRoute(page, '/pages-settlement/settle-2/settle')
  await tap(page, '确认结算')
  await tapInDialog(page, '确认')
  await expectRoute(page, '/pages-contract/index')
  // Leaves the contract page without signing. The settlement is confirmed by now, so the page
  // underneath has to show the details tab, where '去签署' leads back to the signature.
  await page.goBack()

  await expect(topPage(page).getByRole('tab', { name: '结算详情' })).toHaveAttribute('aria-selected', 'true')
  await tap(page, '去签署')
  await signAndReturn(page)
  await expect(topPage(page).locator('.settlement-card').first()).toContainText('结算中')
})

/** Confirms an outdated price, so that the app asks again. Then confirms the current prices and returns them. */
async function confirmOutdatedPrice(page: Page, priceUrl: RegExp): Promise<string[]> {
  // A locator is evaluated anew at each use, so this one stands for the first dialog and also for
  // the one that appears after the price has changed.
  const confirmation = page.getByRole('dialog').filter({ visible: true })
  // Lets the real request through and changes only the prices in its answer: '昨日挂牌价2.2元/公斤' would
  // become '昨日挂牌价9.99元/公斤'. The rest of the answer stays as the sandbox sent it.
  await page.route(priceUrl, async (route) => {
    const text = await (await route.fetch()).text()
    await route.fulfill({ contentType: 'application/json', body: text.replaceAll(/[\d.]+元\/公斤/g, '9.99元/公斤') })
  })
  await tap(page, '确认点价')
  await expect(confirmation).toContainText('9.99元/公斤')
  // From here on the app gets the real price again, which differs from the 9.99 in the open
  // dialog. The jump of ten hours makes the displayed price old before the seller confirms it.
  // Both callers install the clock before they open the app, so its timers and dates follow the
  // jump.
  await page.unroute(priceUrl)
  await page.clock.fastForward('10:00:00')
  await tapInDialog(page, '确认')
  await expect(confirmation).toContainText('刚刚有变化')
  // The lookahead leaves out the unit, so '2.2元/公斤' yields '2.2'. The prices must be read after
  // the notice of the change, or they would still be 9.99, and before the next tap, which accepts
  // them.
  const prices = (await confirmation.textContent())!.match(/[\d.]+(?=元\/公斤)/g)!
  await tapInDialog(page, '确认')
  return prices
}

test('a seller fixes the price of loads, and gets the price that the last confirmation showed', async ({ page }) => {
  await page.clock.install()
  await signIn(page)
  await open(page, '/pages-settlement/settle-2/index')
  const load = cornLoads(page).getByRole('checkbox').nth(1)
  await load.click()
  // The weight identifies the load on the settlement tab, where its position in the list may be
  // different.
  const [weight] = (await load.textContent())!.match(/[\d.]+吨/)!
  const prices = await confirmOutdatedPrice(page, /queryQuotedPrice/)
  await expectRoute(page, '/pages-settlement/settle-2/offer-price-result')
  await expect(topPage(page)).toContainText(`${prices[0]}元/公斤`)

  await tap(page, '去结算')
  await cornLoads(page).getByRole('checkbox').filter({ hasText: weight }).click()
  await tap(page, '确认结算')
  await expectRoute(page, '/pages-settlement/settle-2/settle')
  // Prices of 2.2 and 2.3 would give a pattern that ends in (2.2|2.3), so the settlement may use
  // any price from the last confirmation, but not the outdated 9.99.
  await expect(topPage(page)).toContainText(new RegExp(`结算单价\\(元/公斤\\)\\s*(${prices.join('|')})`))
})

test('a seller fixes the price of a whole contract, and can’t confirm while the current price is unknown', async ({ page }) => {
  await page.clock.install()
  await signIn(page)
  await open(page, '/pages-autumn-order/autumn-order/index')
  await topPage(page).getByRole('article').getByRole('button', { name: '去点价' }).first().click()
  await expectRoute(page, '/pages-autumn-order/listed-second/price-apply')
  await expect(topPage(page)).toContainText('元/公斤')
  // The page has already shown a price at this point, so the failure hits the request that follows
  // the tap. The error message is awaited before the dialogs are counted, because a count of zero
  // would also hold before the answer arrives.
  await page.route(/queryStandardQuotedPrice/, (route) => route.fulfill({ status: 500 }))
  await tap(page, '确认点价')
  await expect(page.getByText('暂时查不到当前价格')).toBeVisible()
  await expect(page.getByRole('dialog')).toHaveCount(0)
  await page.unrouteAll()
  const [price] = await confirmOutdatedPrice(page, /queryStandardQuotedPrice/)
  await expectRoute(page, '/pages-autumn-order/listed-second/apply-result')
  await expect(topPage(page)).toContainText(`${price}元/公斤`)
})

test('a seller gets an advance on a load and fixes its price later, and a refusal keeps the selection', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, '/pages-settlement/settle-2/index')
  const load = cornLoads(page).getByRole('checkbox').nth(1)
  await load.click()
  await tap(page, '申请预付款')
  await tapInDialog(page, '确认')
  await readAndSign(page)

  await expectRoute(page, '/pages-settlement/settle-2/index')
  // One load now carries an advance. Selecting all loads includes it, which is why the second
  // application must be refused.
  await expect(cornLoads(page).getByRole('img', { name: '已有预付款' })).toHaveCount(1)
  await cornLoads(page).getByRole('checkbox', { name: '全选' }).click()
  await tap(page, '申请预付款')
  await expect(page.getByRole('dialog')).toContainText('预付款不可以重复申请')
  await tapInDialog(page, '确定')

  // The route expires after one request, so the next attempt reaches the sandbox without any
  // cleanup.
  const replyOnce = (request: RegExp, json: object) => page.route(request, (route) => route.fulfill({ json }), { times: 1 })
  await replyOnce(/queryQuotedPrice/, { code: '10001', message: '今日挂牌价尚未公布', data: '昨日挂牌价2.2元/公斤' })
  await tap(page, '确认点价')
  await expect(page.getByText('今日挂牌价尚未公布')).toBeVisible()
  // After a failed price request, no load is selected.
  await expect(selectionCount(page)).toContainText('已选择0辆车')
  await cornLoads(page).getByRole('checkbox', { name: '全选' }).click()
  // Unlike the failed price request above, this refusal comes after the seller has confirmed, and
  // all three loads must stay selected for another attempt.
  await failNextRequest(page, phone, { match: 'LockPrice', effect: 'refuse', message: '当前非交易时间' })
  await tap(page, '确认点价')
  await tapInDialog(page, '确认')
  await expect(page.getByText('当前非交易时间')).toBeVisible()
  await expect(selectionCount(page)).toContainText('已选择3辆车')

  // The price is fixed, but the response gets lost. The app must not fix it a second time.
  await failNextRequest(page, phone, { match: 'LockPrice', effect: 'loseResponse' })
  await tap(page, '确认点价')
  await tapInDialog(page, '确认')
  await expectRoute(page, '/pages-settlement/settle-2/offer-price-result')
  await tap(page, '去结算')
  // '去结算' has to return to the settlement page that is already open. A second copy on top of it
  // would make this count 2.
  await expect(page.locator('[data-route="/pages-settlement/settle-2/index"]')).toHaveCount(1)
  await expect(cornLoads(page)).toBeVisible()
  await openTab(page, '待点价')
  await expect(topPage(page).getByRole('heading', { name: '双城库-玉米' })).toHaveCount(0)

  await openTab(page, '待结算')
  await cornLoads(page).getByRole('checkbox', { name: '全选' }).click()
  await tap(page, '确认结算')
  await expectRoute(page, '/pages-settlement/settle-2/settle')
  // This reply comes from the test, so the sandbox never receives the first confirmation. The page
  // must show the message and let the seller confirm again, and that second attempt is the one
  // that creates the settlement.
  await replyOnce(/confirmSettlement/, { code: '10000', message: '结算单还没有生成', data: null })
  await tap(page, '确认结算')
  await tapInDialog(page, '确认')
  await expect(page.getByText('结算单还没有生成')).toBeVisible()
  await tap(page, '确认结算')
  await tapInDialog(page, '确认')
  await readAndSign(page)
  await expectRoute(page, '/pages-settlement/settle-2/index')
  await expect(topPage(page).locator('.settlement-card').first()).toContainText('结算中')
})
