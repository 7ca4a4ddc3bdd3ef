// Delivered grain that is settled at a listed price: that of its day, or one that is fixed later.
import { expect } from '@playwright/test'
import type { Page } from '@playwright/test'
import { advanceSandbox, expectRoute, failNext, open, readAndSign, signAndReturn, signIn, tap, test, topPage } from './helpers'

const tab = (page: Page, name: string) => topPage(page).getByRole('tab', { name }).click()
const answer = (page: Page, name: string) =>
  page.getByRole('dialog').filter({ visible: true }).getByRole('button', { name, exact: true }).click()

/** The corn of one depot, as it can be chosen on the tab in sight. */
const corn = (page: Page) => topPage(page).locator('section').filter({ hasText: '双城库-玉米', visible: true })
const chosen = (page: Page) =>
  topPage(page)
    .getByText(/已选择\s*\d+\s*辆车/)
    .filter({ visible: true })

test('loads are settled at the price of their day, and confirmed once though the answer is lost', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, '/pages-settlement/home/index')
  await tap(page, /^待结算/)
  await page.getByRole('button', { name: '回粮日挂牌价结算' }).click()

  await expectRoute(page, '/pages-settlement/settle-1/index')
  await corn(page).getByRole('checkbox', { name: '全选' }).click()
  await expect(chosen(page)).toContainText('已选择2辆车')
  const plates = await corn(page).locator('[aria-checked=true] b').allTextContents()
  await tap(page, '确认结算')
  const sum = await topPage(page).locator('.card-item--due .card-item__value').first().textContent()

  await failNext(page, phone, { match: 'confirmSettlement', effect: 'loseResponse' })
  await tap(page, '确认结算')
  await answer(page, '确认')
  await expect(topPage(page).getByRole('button', { name: '去签署结算单' })).toBeVisible()
  await expect(topPage(page).getByRole('button', { name: '确认结算' })).toHaveCount(0)
  await tap(page, '去签署结算单')
  await signAndReturn(page)

  // What was confirmed isn't offered again, and has the same sum on its sheet.
  await expectRoute(page, '/pages-settlement/settle-1/index')
  await tab(page, '待结算')
  await expect(chosen(page)).toContainText('已选择0辆车')
  await expect(corn(page).getByRole('checkbox', { name: plates[0] })).toHaveCount(0)
  await advanceSandbox(page, phone)
  await tab(page, '结算详情')
  await tap(page, '已结算')
  await expect(topPage(page).locator('.settlement-card').filter({ hasText: plates[0] })).toContainText(sum!)
})

test('a settlement that is left unsigned waits where the seller comes back to', async ({ page }) => {
  await signIn(page)
  await open(page, '/pages-settlement/settle-2/index?tab=1')
  await corn(page).getByRole('checkbox', { name: '全选' }).click()
  await tap(page, '确认结算')
  await expectRoute(page, '/pages-settlement/settle-2/settle')
  await tap(page, '确认结算')
  await answer(page, '确认')
  await expectRoute(page, '/pages-contract/index')
  await page.goBack()

  await expect(topPage(page).getByRole('tab', { name: '结算详情' })).toHaveAttribute('aria-selected', 'true')
  await tap(page, '去签署')
  await signAndReturn(page)
  await expect(topPage(page).locator('.settlement-card').first()).toContainText('结算中')
})

/** Says yes to a price of yesterday, is asked again, and gives the prices that stand there now. */
async function readLate(page: Page, quote: RegExp): Promise<string[]> {
  const question = page.getByRole('dialog').filter({ visible: true })
  await page.route(quote, async (route) => {
    const text = await (await route.fetch()).text()
    await route.fulfill({ contentType: 'application/json', body: text.replaceAll(/[\d.]+元\/公斤/g, '9.99元/公斤') })
  })
  await tap(page, '确认点价')
  await expect(question).toContainText('9.99元/公斤')
  await page.unroute(quote)
  await page.clock.fastForward('10:00:00')
  await answer(page, '确认')
  await expect(question).toContainText('刚刚有变化')
  const prices = (await question.textContent())!.match(/[\d.]+(?=元\/公斤)/g)!
  await answer(page, '确认')
  return prices
}

test('loads are fixed at the price that was read last, which their page names', async ({ page }) => {
  await page.clock.install()
  await signIn(page)
  await open(page, '/pages-settlement/settle-2/index')
  const load = corn(page).getByRole('checkbox').nth(1)
  await load.click()
  const [weight] = (await load.textContent())!.match(/[\d.]+吨/)!
  const prices = await readLate(page, /queryQuotedPrice/)
  await expectRoute(page, '/pages-settlement/settle-2/offer-price-result')
  await expect(topPage(page)).toContainText(`${prices[0]}元/公斤`)

  await tap(page, '去结算')
  await corn(page).getByRole('checkbox').filter({ hasText: weight }).click()
  await tap(page, '确认结算')
  await expectRoute(page, '/pages-settlement/settle-2/settle')
  await expect(topPage(page)).toContainText(new RegExp(`结算单价\\(元/公斤\\)\\s*(${prices.join('|')})`))
})

test('so is a whole contract, and without an answer it isn’t', async ({ page }) => {
  await page.clock.install()
  await signIn(page)
  await open(page, '/pages-autumn-order/autumn-order/index')
  await topPage(page).getByRole('article').getByRole('button', { name: '去点价' }).first().click()
  await expectRoute(page, '/pages-autumn-order/listed-second/price-apply')
  await expect(topPage(page)).toContainText('元/公斤')
  await page.route(/queryStandardQuotedPrice/, (route) => route.fulfill({ status: 500 }))
  await tap(page, '确认点价')
  await expect(page.getByText('暂时查不到当前价格')).toBeVisible()
  await expect(page.getByRole('dialog')).toHaveCount(0)
  await page.unrouteAll()
  const [price] = await readLate(page, /queryStandardQuotedPrice/)
  await expectRoute(page, '/pages-autumn-order/listed-second/apply-result')
  await expect(topPage(page)).toContainText(`${price}元/公斤`)
})

test('an advance is paid on a load, its price is fixed later, and a refusal leaves the choice as it was', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, '/pages-settlement/settle-2/index')
  const first = corn(page).getByRole('checkbox').nth(1)
  await first.click()
  await tap(page, '申请预付款')
  await answer(page, '确认')
  await readAndSign(page)

  await expectRoute(page, '/pages-settlement/settle-2/index')
  await expect(corn(page).getByRole('img', { name: '已有预付款' })).toHaveCount(1)
  await corn(page).getByRole('checkbox', { name: '全选' }).click()
  await tap(page, '申请预付款')
  await expect(page.getByRole('dialog')).toContainText('预付款不可以重复申请')
  await answer(page, '确定')

  const once = (call: RegExp, json: object) => page.route(call, (route) => route.fulfill({ json }), { times: 1 })
  await once(/queryQuotedPrice/, { code: '10001', message: '今日挂牌价尚未公布', data: '昨日挂牌价2.2元/公斤' })
  await tap(page, '确认点价')
  await expect(page.getByText('今日挂牌价尚未公布')).toBeVisible()
  // Without a price the choice begins anew.
  await expect(chosen(page)).toContainText('已选择0辆车')
  await corn(page).getByRole('checkbox', { name: '全选' }).click()
  await failNext(page, phone, { match: 'LockPrice', effect: 'refuse', message: '当前非交易时间' })
  await tap(page, '确认点价')
  await answer(page, '确认')
  await expect(page.getByText('当前非交易时间')).toBeVisible()
  await expect(chosen(page)).toContainText('已选择3辆车')

  // The price is fixed, but nobody hears of it: it must not be fixed a second time.
  await failNext(page, phone, { match: 'LockPrice', effect: 'loseResponse' })
  await tap(page, '确认点价')
  await answer(page, '确认')
  await expectRoute(page, '/pages-settlement/settle-2/offer-price-result')
  await tap(page, '去结算')
  await expect(page.locator('[data-route="/pages-settlement/settle-2/index"]')).toHaveCount(1)
  await expect(corn(page)).toBeVisible()
  await tab(page, '待点价')
  await expect(topPage(page).getByRole('heading', { name: '双城库-玉米' })).toHaveCount(0)

  await tab(page, '待结算')
  await corn(page).getByRole('checkbox', { name: '全选' }).click()
  await tap(page, '确认结算')
  await expectRoute(page, '/pages-settlement/settle-2/settle')
  await once(/confirmSettlement/, { code: '10000', message: '结算单还没有生成', data: null })
  await tap(page, '确认结算')
  await answer(page, '确认')
  await expect(page.getByText('结算单还没有生成')).toBeVisible()
  await tap(page, '确认结算')
  await answer(page, '确认')
  await readAndSign(page)
  await expectRoute(page, '/pages-settlement/settle-2/index')
  await expect(topPage(page).locator('.settlement-card').first()).toContainText('结算中')
})
