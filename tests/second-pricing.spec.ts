// Second pricing: delivered grain gets a base price, and later a second price that follows futures.
import { expect } from '@playwright/test'
import type { Page } from '@playwright/test'
import { advanceSandbox, expectRoute, failNextRequest, open, readAndSign, signIn, tap, test, topPage } from './helpers'

/**
 * Dialogs that are in the DOM but not shown are left out, so `toBeHidden` passes as soon as none
 * is on the screen.
 */
const dialog = (page: Page) => page.getByRole('dialog').filter({ visible: true })

/**
 * Calls the backend directly with the session of the page. The app stores the token as JSON, so it
 * must be parsed before it goes into the header. `T` is a promise by the caller: nothing checks
 * the status or the shape of the reply.
 */
async function post<T>(page: Page, path: string, data: object = {}): Promise<T> {
  const token = await page.evaluate(() => JSON.parse(localStorage.token))
  const reply = await page.request.post(`/gw/order-center/api/${path}`, { data, headers: { 'X-access-token': token } })
  return (await reply.json()).data
}

interface Contract {
  id: string
  type: number
  contractNumber: string
}

/** The contract's card on the seller's start page. */
const contractCard = (page: Page, { contractNumber }: Contract) => topPage(page).getByRole('article').filter({ hasText: contractNumber })

/**
 * Waits until the button shows a number in parentheses. Otherwise a caller could move the clock
 * before the quote has arrived.
 */
async function requestQuote(page: Page): Promise<void> {
  await tap(page, '获取定价成本')
  await expect(dialog(page).getByRole('button', { name: '确认申购' })).toContainText(/\(\d+\)/)
}

test('a seller chooses second pricing for delivered loads, buys it once although the response gets lost, and fixes the price', async ({
  page,
}) => {
  // The clock must be replaced before the app starts its timers, or the later jumps wouldn't
  // affect them.
  await page.clock.install()
  const phone = await signIn(page)
  // Late in the day, the page warns that the deadline for choosing a settlement method is near.
  await page.addLocatorHandler(page.getByRole('dialog', { name: '预警提示' }), (warning) =>
    warning.getByRole('button', { name: '我知道了' }).click(),
  )
  await open(page, '/pages-settlement/settle')
  await dialog(page).getByRole('button', { name: '不再提示' }).click()
  await topPage(page).locator('.car-choice', { hasText: '双城库-玉米' }).getByRole('checkbox', { name: '全选' }).click()
  // Without this response the minimum tonnage is unknown, so the seller can't choose a method yet.
  await page.route('**/submitCheck', (route) => route.abort())
  await tap(page, '选择结算方式')
  await expect(topPage(page).getByRole('button', { name: '再试一次' })).toBeVisible()
  // The block has to go before the retry, because it would abort that request too.
  await page.unroute('**/submitCheck')
  await tap(page, '再试一次')
  await tap(page, '选 定 基础价 期货再点价')
  await tap(page, '结算方式确认')
  await expect(dialog(page).getByRole('button', { name: '确认' })).toBeDisabled()
  // The button starts out disabled. The jump lets the waiting time pass without a real delay of
  // five seconds.
  await page.clock.fastForward(5000)
  await dialog(page).getByRole('button', { name: '确认' }).click()
  await expectRoute(page, '/pages-autumn-order/autumn-order/index')

  // The number of the contract isn't known in advance, so the test asks the backend for it. If no
  // contract has type 7, `find` returns undefined and `contractCard` throws.
  const { list } = await post<{ list: Contract[] }>(page, 'summerorder/querySummerOrderList')
  const contract = list.find(({ type }) => type === 7)!
  // A locator is evaluated anew at each use, so `card` still works after the list has been left
  // and opened again.
  const card = contractCard(page, contract)
  await card.getByRole('button', { name: '去选择合约及基准价' }).click()
  await expectRoute(page, '/pages-autumn-order/settle/apply-mode-1')
  await topPage(page)
    .getByRole('button', { name: /^[ac]\d+$/ })
    .first()
    .click()
  await tap(page, '点击选择截止日期')
  await page.getByRole('radio').nth(1).click()
  await page.getByRole('button', { name: '确认' }).click()
  // 1 is far below the permitted minimum and provokes the refusal. The 2280 entered afterwards is
  // accepted, which the quote proves.
  await topPage(page).getByLabel('期货基准价').fill('1')
  await tap(page, '获取定价成本')
  await expect(dialog(page)).toContainText('期货基准价不可以低于')
  await dialog(page).getByRole('button').click()
  await topPage(page).getByLabel('期货基准价').fill('2280')

  // A quote expires after its time, even if the phone was asleep.
  await requestQuote(page)
  // `fastForward` fires each due timer at most once, like a phone that wakes up. A countdown that
  // subtracts one second per tick would still be running here, so the app has to compare times.
  await page.clock.fastForward(16_000)
  await expect(dialog(page)).toBeHidden()

  await requestQuote(page)
  // Set up after the quote has arrived and just before the purchase, so that the purchase is the
  // request whose response is lost.
  await failNextRequest(page, phone, { match: 'futuresRepricingSettlementMethod', effect: 'loseResponse' })
  await dialog(page).getByRole('button', { name: '确认申购' }).click()
  await expect(page.getByText('您已经申购成功')).toBeVisible()
  await page.getByRole('button', { name: '确定' }).click()
  await expectRoute(page, '/pages-autumn-order/autumn-order/index')
  await card.getByRole('button', { name: '签署协议' }).click()
  await dialog(page).getByRole('button', { name: '确认使用' }).click()
  await readAndSign(page)
  await advanceSandbox(page, phone)

  // The sandbox has moved the contract on, so the list is opened again to show the button for the
  // next step.
  await open(page, '/pages-autumn-order/autumn-order/index')
  await card.getByRole('button', { name: '去点价' }).click()
  const targetPrice = topPage(page).getByLabel('点价目标价格')
  // The field must keep the decimal point. Without it, 500.5 would become 5005.
  await targetPrice.pressSequentially('0500.5')
  await expect(targetPrice).toHaveValue('500.5')
  await expect(topPage(page)).toContainText('价格需为整数')
  // 500.5 stays in the field as typed but isn't a whole number, so the app refuses it instead of
  // changing it silently.
  await expect(topPage(page).getByRole('button', { name: '提交点价申请' })).toBeDisabled()
  await targetPrice.fill('2400')
  await tap(page, '提交点价申请')
  await expect(dialog(page).getByRole('button', { name: '确认' })).toBeDisabled()
  await page.clock.fastForward(5000)
  await dialog(page).getByRole('button', { name: '确认' }).click()
  await expectRoute(page, '/pages-autumn-order/futures-second/apply-result')
  await advanceSandbox(page, phone)
  await tap(page, '返回首页')
  // Names match by substring unless `exact` is set, so a longer name that contains 结算 would match
  // as well.
  await expect(card.getByRole('button', { name: '结算', exact: true })).toBeVisible()
})

test('a seller who settles before fixing all prices confirms the current number of tonnes', async ({ page }) => {
  await signIn(page)
  // The route handler reads this variable at each request, so an assignment changes what the next
  // response says.
  let tonnes = 40
  await page.route('**/querySummerOrderList', async (route) => {
    const reply = await (await route.fetch()).json()
    const contract = {
      type: 7,
      showStatus: 3,
      status: 8,
      showSettlementButton: 1,
      renewalIncreasesQuantity: tonnes,
      contractNumber: 'HT0001',
    }
    // The later spread wins, so the fields of `contract` replace those of the first real entry,
    // and the app sees a list with one contract.
    reply.data.list = [{ ...reply.data.list[0], ...contract, chooseContract: true, id: '1' }]
    await route.fulfill({ json: reply })
  })
  const settlementRequests: string[] = []
  // Collects the requests from here on, so that the test can prove both that none was sent too
  // early and that one was sent in the end.
  page.on('request', (request) => request.url().includes('configSettlement') && settlementRequests.push(request.url()))
  await open(page, '/pages-autumn-order/autumn-order/index')
  await topPage(page).getByRole('article').getByRole('button', { name: '结算', exact: true }).click()
  await expect(dialog(page)).toContainText('您有40吨')
  // Changes the quantity while the dialog still shows 40. The first confirmation must then bring
  // up the new number, and the second one submits.
  tonnes = 60
  await dialog(page).getByRole('button', { name: '确认放弃' }).click()
  // A dot doesn't match a line break, so `\s*` bridges the one that may stand between the two
  // sentences.
  await expect(dialog(page)).toContainText(/刚刚有变化.*\s*您有60吨/)
  expect(settlementRequests).toEqual([])
  await dialog(page).getByRole('button', { name: '确认放弃' }).click()
  // The click returns before the request is necessarily sent, so the count is polled.
  await expect.poll(() => settlementRequests.length).toBe(1)
})
