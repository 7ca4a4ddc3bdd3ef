// Grain that has arrived gets its base price, and a second one against futures.
import { expect } from '@playwright/test'
import type { Page } from '@playwright/test'
import { advanceSandbox, expectRoute, failNext, open, readAndSign, signIn, tap, test, topPage } from './helpers'

/**
 * Leaves out dialogs that are hidden but still in the DOM. As a locator it is looked up anew on
 * each use, and toBeHidden also holds when no dialog is left.
 */
const dialog = (page: Page) => page.getByRole('dialog').filter({ visible: true })

/**
 * Asks the backend directly with the token of the signed-in user, so the app must already be open
 * in the page. It returns only the `data` part and checks neither the status nor that the reply
 * really has the type T.
 */
async function ask<T>(page: Page, path: string, data: object = {}): Promise<T> {
  const token = await page.evaluate(() => JSON.parse(localStorage.token))
  const reply = await page.request.post(`/gw/order-center/api/${path}`, { data, headers: { 'X-access-token': token } })
  return (await reply.json()).data
}

interface Contract {
  id: string
  type: number
  contractNumber: string
}

/** The card of a contract on the seller's autumn home. */
const cardOf = (page: Page, { contractNumber }: Contract) => topPage(page).getByRole('article').filter({ hasText: contractNumber })

/**
 * Returns once the button shows a number in parentheses. By then the offer is open, and the caller
 * can either buy or let the time pass.
 */
async function getPrice(page: Page): Promise<void> {
  await tap(page, '获取定价成本')
  await expect(dialog(page).getByRole('button', { name: '确认申购' })).toContainText(/\(\d+\)/)
}

test('delivered loads are priced a second time, and bought once though the answer is lost', async ({ page }) => {
  // The clock has to be installed before the app loads, or its timers would already be running on
  // the real one.
  await page.clock.install()
  const phone = await signIn(page)
  // At some hours of the day the time to choose is nearly over, and the page says so.
  await page.addLocatorHandler(page.getByRole('dialog', { name: '预警提示' }), (warning) =>
    warning.getByRole('button', { name: '我知道了' }).click(),
  )
  await open(page, '/pages-settlement/settle')
  await dialog(page).getByRole('button', { name: '不再提示' }).click()
  await topPage(page).locator('.car-choice', { hasText: '双城库-玉米' }).getByRole('checkbox', { name: '全选' }).click()
  // Without an answer there is no way to choose, rather than one without its least.
  await page.route('**/submitCheck', (route) => route.abort())
  await tap(page, '选择结算方式')
  await expect(topPage(page).getByRole('button', { name: '再试一次' })).toBeVisible()
  // The route must go before the retry, which would otherwise be aborted as well.
  await page.unroute('**/submitCheck')
  await tap(page, '再试一次')
  await tap(page, '选 定 基础价 期货再点价')
  await tap(page, '结算方式确认')
  await expect(dialog(page).getByRole('button', { name: '确认' })).toBeDisabled()
  // The button unlocks only after some time on the page's clock. Jumping ahead saves the real
  // wait.
  await page.clock.fastForward(5000)
  await dialog(page).getByRole('button', { name: '确认' }).click()
  await expectRoute(page, '/pages-autumn-order/autumn-order/index')

  const { list } = await ask<{ list: Contract[] }>(page, 'summerorder/querySummerOrderList')
  // The first contract of type 7 is taken. Its number finds the card, and because `card` is a
  // locator, it still works after the page has been left and opened again.
  const contract = list.find(({ type }) => type === 7)!
  const card = cardOf(page, contract)
  await card.getByRole('button', { name: '去选择合约及基准价' }).click()
  await expectRoute(page, '/pages-autumn-order/settle/apply-mode-1')
  await topPage(page)
    .getByRole('button', { name: /^[ac]\d+$/ })
    .first()
    .click()
  await tap(page, '点击选择截止日期')
  await page.getByRole('radio').nth(1).click()
  await page.getByRole('button', { name: '确认' }).click()
  // A price of 1 is below the minimum, so a dialog refuses it and no quote appears. With 2280 the
  // same button leads to one.
  await topPage(page).getByLabel('期货基准价').fill('1')
  await tap(page, '获取定价成本')
  await expect(dialog(page)).toContainText('期货基准价不可以低于')
  await dialog(page).getByRole('button').click()
  await topPage(page).getByLabel('期货基准价').fill('2280')

  // A price that nobody takes in time is gone, also when the phone slept meanwhile.
  await getPrice(page)
  // fastForward jumps and fires each due timer at most once, so a countdown that merely counts its
  // ticks would not reach its end here.
  await page.clock.fastForward(16_000)
  await expect(dialog(page)).toBeHidden()

  await getPrice(page)
  await failNext(page, phone, { match: 'futuresRepricingSettlementMethod', effect: 'loseResponse' })
  await dialog(page).getByRole('button', { name: '确认申购' }).click()
  // The purchase went through although its response was lost, so the app has to find it instead of
  // offering to buy again.
  await expect(page.getByText('您已经申购成功')).toBeVisible()
  await page.getByRole('button', { name: '确定' }).click()
  await expectRoute(page, '/pages-autumn-order/autumn-order/index')
  await card.getByRole('button', { name: '签署协议' }).click()
  await dialog(page).getByRole('button', { name: '确认使用' }).click()
  await readAndSign(page)
  // The button for fixing the price is looked for only after the sandbox has moved on from the
  // signature.
  await advanceSandbox(page, phone)

  await open(page, '/pages-autumn-order/autumn-order/index')
  await card.getByRole('button', { name: '去点价' }).click()
  const target = topPage(page).getByLabel('点价目标价格')
  // A point that was dropped would make it ten times the price.
  await target.pressSequentially('0500.5')
  await expect(target).toHaveValue('500.5')
  await expect(topPage(page)).toContainText('价格需为整数')
  await expect(topPage(page).getByRole('button', { name: '提交点价申请' })).toBeDisabled()
  await target.fill('2400')
  await tap(page, '提交点价申请')
  await expect(dialog(page).getByRole('button', { name: '确认' })).toBeDisabled()
  await page.clock.fastForward(5000)
  await dialog(page).getByRole('button', { name: '确认' }).click()
  await expectRoute(page, '/pages-autumn-order/futures-second/apply-result')
  await advanceSandbox(page, phone)
  await tap(page, '返回首页')
  await expect(card.getByRole('button', { name: '结算', exact: true })).toBeVisible()
})

test('whoever gives up more time for a price is told for how many tonnes it is now', async ({ page }) => {
  await signIn(page)
  let tonnes = 40
  // Takes the real reply and replaces its list with one contract. The fields in `own` win because
  // they are spread after those of the first entry, and `tonnes` is read anew for each request, so
  // changing the variable changes the next reply.
  await page.route('**/querySummerOrderList', async (route) => {
    const reply = await (await route.fetch()).json()
    const own = { type: 7, showStatus: 3, status: 8, showSettlementButton: 1, renewalIncreasesQuantity: tonnes, contractNumber: 'HT0001' }
    reply.data.list = [{ ...reply.data.list[0], ...own, chooseContract: true, id: '1' }]
    await route.fulfill({ json: reply })
  })
  const settled: string[] = []
  page.on('request', (request) => request.url().includes('configSettlement') && settled.push(request.url()))
  await open(page, '/pages-autumn-order/autumn-order/index')
  await topPage(page).getByRole('article').getByRole('button', { name: '结算', exact: true }).click()
  await expect(dialog(page)).toContainText('您有40吨')
  // The amount changes while the dialog still says 40. Confirming must make the app load the list
  // again, notice the 60 and ask once more without settling anything.
  tonnes = 60
  await dialog(page).getByRole('button', { name: '确认放弃' }).click()
  await expect(dialog(page)).toContainText(/刚刚有变化.*\s*您有60吨/)
  expect(settled).toEqual([])
  await dialog(page).getByRole('button', { name: '确认放弃' }).click()
  // The amount is the same as in the dialog this time, so the confirmation goes through.
  await expect.poll(() => settled.length).toBe(1)
})
