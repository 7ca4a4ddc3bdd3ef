// Sales that farmers book from the home page: booking, delivery, agreement to the settlement, payment.
import { expect } from '@playwright/test'
import type { Locator, Page } from '@playwright/test'
import { advanceSandbox, chooseOption, expectRoute, failNextRequest, freshPhone, open, signIn, tap, test, topPage } from './helpers'

/**
 * Expects a single matching button: Playwright's strict mode throws if two open dialogs offer the
 * same name.
 */
const tapInDialog = (page: Page, name: string) => page.getByRole('dialog').getByRole('button', { name }).click()
/**
 * `:visible` skips cards that are in the DOM but hidden, which would otherwise distort the counts.
 * The text matches as a substring, so it must be distinctive enough for the list at hand.
 */
const card = (page: Page, text: string | RegExp) => topPage(page).locator('article.card:visible').filter({ hasText: text })

/** Opens the page where the farmer selects a depot, starting from the home tab. */
async function startBooking(page: Page): Promise<void> {
  await page.goto('/')
  await topPage(page).getByText('预约售粮').first().click()
  await tap(page, '我要售粮')
  await expectRoute(page, '/pages-sell/selectOrderNew')
}

/**
 * Drops everything but digits and dots, so "1,234.50 元" becomes 1234.5. A minus sign is lost as
 * well, a text without digits gives 0, and null throws.
 */
const parseAmount = (text: string | null) => Number(text!.replace(/[^\d.]/g, ''))

test('a farmer books a sale, delivers, agrees to the settlement and is paid, and every page shows the same amounts', async ({ page }) => {
  const phone = await signIn(page)
  await startBooking(page)
  await tap(page, /双城/)
  await tap(page, '下一步')
  const tonnes = topPage(page).getByLabel('预计回粮数量')
  // Shows that the field cuts off after three decimals, that is at whole kilograms. Rounding would
  // turn 31.25999 into 31.26.
  await tonnes.fill('31.25999')
  await expect(tonnes).toHaveValue('31.259')
  await tap(page, '提 交')
  await tapInDialog(page, '确认')
  await expectRoute(page, '/pages-sell/subscribeSuccess')
  await tap(page, /指派车辆/)
  // The freight page runs inside an iframe, so locators of the outer page don't reach its buttons.
  const freightPage = topPage(page).frameLocator('iframe')
  await freightPage.getByRole('button', { name: /黑A8R164/ }).click()
  await freightPage.getByRole('button', { name: '确定用车' }).click()
  await expect(freightPage.getByText('已指派车辆')).toBeVisible()
  await page.goBack()
  // The app knows the assigned truck and doesn't ask for one again.
  await tap(page, '查看预约单')
  await expect(card(page, '31.259吨')).toContainText('双城库')
  await expect(card(page, '31.259吨')).toContainText('运输详情')

  // The truck arrives, and the depot weighs and prices its load.
  await advanceSandbox(page, phone)
  await advanceSandbox(page, phone)
  // Two steps back through the history lead from the bookings to the home page, which the next
  // line checks.
  await page.goBack()
  await page.goBack()
  await expectRoute(page, '/pages/home/index')
  await topPage(page).getByText('售粮详情').first().click()
  await topPage(page).getByRole('tab', { name: '待结算' }).click()
  // Both texts must occur in the same card, since the truck may also appear on loads in another
  // state. The booked 31.259 tonnes are 31,259 kg, and 1 % less is 30,946.41 kg, which the card
  // shows as 30,940.
  const load = card(page, '黑A8R164').filter({ hasText: '待确认' })
  // The sandbox weighs 1 % less than was booked, rounded to the scale's steps.
  await expect(load).toContainText('30,940公斤')
  // This amount is the reference for the test: the confirmation and, after the payment, the detail
  // page must show the same number.
  const sum = parseAmount(await load.locator('.price').textContent())
  // While loads can be selected, the coupon button is hidden, because it would cover some of them.
  await expect(topPage(page).getByRole('button', { name: '回粮优惠券' })).toHaveCount(0)
  // Settling one load keeps the other selected loads selected.
  await card(page, '待确认').filter({ hasNotText: '黑A8R164' }).first().getByRole('checkbox').click()
  // Uses the button on the card, not the one in the bar, so this settles one load although another
  // one is selected.
  await load.getByRole('button', { name: '同意结算' }).click()
  const agreeButton = page.getByRole('dialog').getByRole('button', { name: /确定结算/ })
  // The button is disabled at first. This test doesn't replace the clock, so the click further
  // down waits in real time until the button is enabled.
  await expect(agreeButton).toBeDisabled()
  expect(parseAmount(await page.getByRole('dialog').locator('.price').textContent())).toBe(sum)

  // The response gets lost. The app finds out the outcome and doesn't send the confirmation again.
  await failNextRequest(page, phone, { match: 'confirmSettlementToDopra', effect: 'loseResponse' })
  await agreeButton.click()
  await expect(page.locator('.toast')).toContainText('已同意结算')
  // The load that was ticked before is still counted, and the one just agreed to isn't.
  await expect(topPage(page).locator('.settle-bar')).toContainText('1 辆车')
  await topPage(page).getByRole('tab', { name: '结算中' }).click()
  await expect(card(page, '30,940公斤')).toBeVisible()
  // Moves the settlement on to the payment. Until then the load is listed under 结算中, not under
  // 已完成.
  await advanceSandbox(page, phone)
  await topPage(page).getByRole('tab', { name: '已完成' }).click()
  await card(page, '30,940公斤').getByRole('button', { name: '详情' }).click()
  await expectRoute(page, '/pages-info/detail')
  await tap(page, '售粮流程')
  await expect(topPage(page).getByText('付款完成')).toBeVisible()
  expect(
    parseAmount(await topPage(page).locator('.card-item').filter({ hasText: '实付款金额' }).locator('.card-item__value').textContent()),
  ).toBe(sum)
})

/** Milliseconds after which the app fetches the terms of a settlement again before it submits the agreement. */
const TERMS_EXPIRY = 60_000

/** Selects all loads that wait for the seller's agreement, on two pages of the list. Returns the bar that shows their total. */
async function selectAllLoads(page: Page): Promise<Locator> {
  // The counts rest on the sandbox's data for a new user: 15 loads wait for agreement, and the
  // first page of the list holds 10 of them.
  await open(page, '/pages-info/index')
  await topPage(page).getByRole('tab', { name: '待结算' }).click()
  const loads = card(page, '待确认')
  await expect(loads).toHaveCount(10)
  // Scrolling to the last card makes the list fetch its second page. Without it, the selection
  // could cover no more than the first 10 loads.
  await loads.last().scrollIntoViewIfNeeded()
  await expect(loads).toHaveCount(15)
  await loads.first().getByRole('checkbox').click()
  const settleBar = topPage(page).locator('.settle-bar')
  await settleBar.getByRole('checkbox', { name: '全选' }).click()
  // The bar is returned as a locator, so callers see its current total at each use, not a copy
  // from this moment.
  return settleBar
}

// The route handler plays a depot that keeps changing things: it shifts the pages of the list and
// corrects one amount. The test then checks that the app shows each correction before it submits,
// and that the request contains each load once.
test('a farmer agrees to each load once, for the amount that the last confirmation showed', async ({ page }) => {
  await signIn(page)
  /** How often the depot has corrected the amount of the newest load. Each correction lowers the amount by 1000 yuan. */
  let correctionCount = 0
  // Carries the last load of one page over to the response for the next page. It is set by the
  // request for page 1, so the handler relies on the pages being requested in order.
  let lastLoad: object
  await page.route('**/financeManagePurchaseMain/query', async (route) => {
    // The paging object in the request body is called `page` too, so it is renamed to keep it
    // apart from the browser page.
    const { saleType, code, page: requestedPage } = route.request().postDataJSON()
    const response = await route.fetch()
    const reply = await response.json()
    const { list } = reply.data
    if (saleType === 2) {
      // Simulate a new load at the top of the list, which moves the last load of each page to the next page.
      if (requestedPage.pageNo > 1) list.unshift(lastLoad)
      // Must come after the insertion above, which needs the value of the previous page. Example:
      // page 1 ends with load 10, and page 2 then starts with load 10 again. The app receives 16
      // entries for 15 loads and has to drop the repeated one.
      lastLoad = list.at(-1)
    }
    // The correction applies to the list and to a query by `code`, so both ways of fetching the
    // load agree. Page 2 is excluded, because its first entry is a different load.
    if (correctionCount && (saleType === 2 || code) && requestedPage.pageNo === 1) {
      list[0].moneySfkje -= 1000 * correctionCount
      // Marks the load with the number of the correction. The end of the test looks for this mark
      // to see which version of the terms the app submitted.
      list[0].checkPersonnel = list[0].secondCode = `NEW${correctionCount}`
    }
    // Passing `response` keeps the original status and headers, and `json` replaces the body.
    await route.fulfill({ response, json: reply })
  })
  const confirmation = page.getByRole('dialog')
  const agreeButton = confirmation.getByRole('button', { name: /确定结算/ })
  // Reads the amount once, without waiting for a particular value. Call it after an assertion that
  // the dialog has appeared or changed.
  const readConfirmedAmount = async () => parseAmount(await confirmation.locator('.price').textContent())

  const settleBar = await selectAllLoads(page)
  await expect(settleBar).toContainText('15 辆车')
  // Taken before the first correction, so the expected amounts are this sum less 1000 and then
  // less 2000. The handler starts from the fresh backend amount each time, so the corrections
  // don't add up to 3000.
  const sum = parseAmount(await settleBar.locator('.price').textContent())

  // The depot corrects the amount before the farmer taps the button, and again while the confirmation is open.
  correctionCount = 1
  await settleBar.getByRole('button', { name: '同意结算' }).click()
  await expect(confirmation).toBeVisible()
  // The amounts have decimals, so a subtraction can leave a tiny rounding error that `toBe` would
  // reject.
  expect(await readConfirmedAmount()).toBeCloseTo(sum - 1000)
  correctionCount = 2
  // `setSystemTime` moves the date without firing timers. The terms in the dialog are now too old
  // to submit, so the tap makes the app fetch them again and find the second correction.
  await page.clock.setSystemTime(Date.now() + TERMS_EXPIRY)
  await agreeButton.click()
  await expect(confirmation).toContainText('刚刚有变化')
  expect(await readConfirmedAmount()).toBeCloseTo(sum - 2000)
  // `Date.now()` is the clock of the test process, which the jump above didn't move. The terms
  // were last fetched at about one expiry ahead of it, so it takes two to make them old again.
  // This time nothing has changed, and the app submits.
  await page.clock.setSystemTime(Date.now() + 2 * TERMS_EXPIRY)
  // The wait starts before the click and is awaited after it. The other way round, a fast request
  // could be missed.
  const request = page.waitForRequest(/confirmSettlementToDopra/)
  await agreeButton.click()
  const settlements: { code: string; settlementCode: string }[] = (await request).postDataJSON()
  // The two checks belong together: 15 different codes show that no load is missing, and a length
  // of 15 shows that none is sent twice.
  expect(new Set(settlements.map(({ code }) => code)).size).toBe(15)
  expect(settlements).toHaveLength(15)
  // The request must carry the mark of the second correction, the one the farmer saw last, and not
  // NEW1.
  expect(settlements[0].settlementCode).toBe('NEW2')
})

test('the app reports a load that was settled on another device, and keeps the other loads selected', async ({ page }) => {
  await signIn(page)
  // Stays false while the loads are being selected, so that the selection contains the load that
  // disappears later.
  let isSettled = false
  await page.route('**/financeManagePurchaseMain/query', async (route) => {
    const response = await route.fetch()
    const reply = await response.json()
    const { saleType, page: requestedPage } = route.request().postDataJSON()
    // Removing the first entry makes the backend look as if another device had settled that load.
    // The sandbox itself still has it.
    if (isSettled && saleType === 2 && requestedPage.pageNo === 1) reply.data.list.shift()
    await route.fulfill({ response, json: reply })
  })
  const settleBar = await selectAllLoads(page)
  isSettled = true
  await settleBar.getByRole('button', { name: '同意结算' }).click()
  await expect(page.locator('.toast')).toContainText('这一次没有提交')
  // Of the 15 selected loads, the 14 that can still be settled remain selected, so the farmer can
  // submit them with another tap.
  await expect(settleBar).toContainText('14 辆车')
  await expect(card(page, '待确认')).toHaveCount(14)
})

test('a farmer can agree to a displayed amount although the settlement can’t be loaded again', async ({ page }) => {
  await signIn(page)
  await open(page, '/pages-info/index')
  // Requests without a body give null for `postDataJSON()`, hence the optional chaining. The wait
  // is registered before the tap that triggers the request.
  const loadsResponse = page.waitForResponse((reply) => reply.request().postDataJSON()?.saleType === 2)
  await topPage(page).getByRole('tab', { name: '待结算' }).click()
  const { list } = (await (await loadsResponse).json()).data
  // The position in the response is used as the position of the card, so the page must show the
  // loads in the order of the response. If no load had a `settlementtype`, the index would be -1,
  // and `nth(-1)` would pick the last card.
  const pricedLaterIndex = list.findIndex(({ settlementtype }: { settlementtype?: string }) => settlementtype)
  await card(page, '待确认').nth(pricedLaterIndex).getByRole('button', { name: '待确认' }).click()
  await expect(topPage(page).getByText('点价应付')).toBeVisible()
  // Blocked only after the page has loaded its amounts. From here on, the app has nothing but the
  // displayed values to rely on.
  await page.route(/Settlement\/query$/, (route) => route.fulfill({ status: 500 }))
  await tap(page, '同意结算')
  expect(parseAmount(await page.getByRole('dialog').locator('.price').textContent())).toBe(list[pricedLaterIndex].moneySfkje)
  await expect(topPage(page).getByText('点价应付')).toBeVisible()
})

// Has two parts. The first load changes its amount between display and agreement, and its page has
// to follow. The second load can't be agreed to on its own page, which leads back to the list
// instead.
test('on the page of a load, a farmer agrees to the current amount, or is sent to the list if only the list contains it', async ({
  page,
}) => {
  await signIn(page)
  await open(page, '/pages-info/index')
  await topPage(page).getByRole('tab', { name: '待结算' }).click()
  await card(page, '待确认').first().getByRole('button', { name: '待确认' }).click()
  await expectRoute(page, '/pages-info/detail')
  const paid = topPage(page).locator('.card-item').filter({ hasText: '实付款金额' }).last()
  const sum = parseAmount(await paid.locator('.card-item__value').textContent())
  // Installed after the old amount has been read, so the page shows one amount and the backend now
  // reports another. The pattern covers both kinds of query that can supply it.
  await page.route(/financeManagePurchaseMain\/query$|Settlement\/query$/, async (route) => {
    const response = await route.fetch()
    const reply = await response.json()
    // One endpoint wraps its loads in `data.list` and the other returns a bare array. The fallback
    // handles both, and each load is lowered by 3000.
    for (const load of reply.data?.list ?? reply) load.moneySfkje -= 3000
    await route.fulfill({ response, json: reply })
  })
  await tap(page, '同意结算')
  expect(parseAmount(await page.getByRole('dialog').locator('.price').textContent())).toBeCloseTo(sum - 3000)
  await tapInDialog(page, '稍后再去')
  // The farmer postponed the agreement, but the page behind the dialog must keep the new amount
  // and not fall back to the old one.
  expect(parseAmount(await paid.locator('.card-item__value').textContent())).toBeCloseTo(sum - 3000)

  await page.goBack()
  await card(page, 'Corvyn').getByRole('button', { name: '待确认' }).click()
  // The page names the list as the place to agree, so its own button must not work. `exact` keeps
  // longer button names that contain these words out of the match.
  await expect(topPage(page).getByRole('button', { name: '同意结算', exact: true })).toBeDisabled()
  await tap(page, /请在列表/)
  await expectRoute(page, '/pages-info/index')
  await expect(card(page, 'Corvyn').getByRole('button', { name: '同意结算' })).toBeEnabled()
})

test('a farmer books once although the response gets lost, and closes the booking', async ({ page }) => {
  const phone = await signIn(page)
  await startBooking(page)
  await tap(page, /巴彦/)
  await tap(page, '下一步')
  await topPage(page).getByLabel('预计回粮数量').fill('7.5')
  // Set up after the form is filled in, right before the request that it is meant for.
  await failNextRequest(page, phone, { match: 'savePreGrainSaleBook', effect: 'loseResponse' })
  await tap(page, '提 交')
  await expectRoute(page, '/pages-sell/subscribeSuccess')
  await tap(page, '暂不找车')
  const booking = card(page, '7.5吨')
  // The backend received the booking although the app got no answer. A second card would mean that
  // the app had sent it again.
  await expect(booking).toHaveCount(1)
  await booking.getByRole('button', { name: '关闭预约' }).click()
  await tapInDialog(page, '确定')
  await expect(booking).toHaveCount(0)
  await topPage(page).getByRole('tab', { name: '已关闭' }).click()
  await expect(card(page, '7.5吨')).toBeVisible()
})

// Covers the input that the app keeps while a booking is unfinished: it is restored after the
// pages were left, a day that has passed is refused, and the stored input is gone once the booking
// succeeds.
test('a farmer books up to an order’s remaining tonnes, and finds the input again after leaving the pages', async ({ page }) => {
  await signIn(page)
  await open(page, '/pages-sell/selectOrder?type=2')
  await tap(page, /订单号/)
  await tap(page, '下一步')
  await expectRoute(page, '/pages-sell/inputTon')
  const tonnes = topPage(page).getByLabel('本次预计卖粮（吨）')
  // More than any order has left, so the app must stop here and ask for another number.
  await tonnes.fill('99999')
  await tap(page, /^今天/)
  await tap(page, '下一步')
  await expect(page.getByRole('dialog')).toContainText('请修改预约吨数')
  await tapInDialog(page, '我知道了')
  await tonnes.fill('12.5')

  await open(page, '/pages-sell/selectOrder?type=2')
  // The order chosen before is selected again without a tap, and exactly one is.
  await expect(topPage(page).locator('[aria-pressed=true]')).toHaveCount(1)
  await tap(page, '下一步')
  await expect(topPage(page).getByLabel('本次预计卖粮（吨）')).toHaveValue('12.5')
  // Ends in a dot, as if the user had stopped in the middle of typing. The request further down
  // must contain the clean "12".
  await topPage(page).getByLabel('本次预计卖粮（吨）').fill('12.')
  await tap(page, '下一步')
  await tap(page, /双城/)
  await expect(topPage(page).getByText('您当前选择库点可享受绿通政策')).toBeVisible()

  // The confirmation was left open overnight, so the selected day is in the past and can't be booked.
  await tap(page, '提交')
  await page.clock.setSystemTime(Date.now() + 86_400_000)
  await tapInDialog(page, '继续提交')
  await expect(page.getByText('您选的日期已过，请返回上一步重新选择')).toBeVisible()
  await tap(page, '上一步')
  // The expired day no longer counts as a choice, so the step can't be completed until a new day
  // is picked.
  await expect(topPage(page).getByRole('button', { name: '下一步' })).toBeDisabled()
  // The page's date has moved on by a day, so 今天 now stands for the new day.
  await tap(page, /^今天/)
  await tap(page, '下一步')
  await tap(page, '提交')
  const request = page.waitForRequest(/savePreGrainSaleBook/)
  await tapInDialog(page, '继续提交')
  expect((await request).postDataJSON().grainWeight).toBe('12')
  await expectRoute(page, '/pages-sell/subscribeSuccess')
  await expect(topPage(page).getByText('享绿通')).toBeVisible()
  // Input that stayed behind would show up again in the farmer's next booking.
  expect(await page.evaluate(() => Object.keys(localStorage).filter((key) => key.startsWith('sellIptBack-')))).toEqual([])
})

test('a farmer who confirms after midnight selects a new day, and keeps the other input', async ({ page }) => {
  await page.clock.install()
  await signIn(page)
  const sentDates: string[] = []
  // Registered before the first submission, so the empty list further down proves that the expired
  // day never reached the backend.
  page.on('request', (request) => request.url().includes('savePreGrainSaleBook') && sentDates.push(request.postDataJSON().pickupDate))
  await startBooking(page)
  await tap(page, /双城/)
  await tap(page, '下一步')
  const tonnes = topPage(page).getByLabel('预计回粮数量')
  await tonnes.fill('5')
  await tap(page, /^今天/)
  await tap(page, '提 交')
  await expect(page.getByRole('dialog')).toContainText('本次预约5吨')
  // A jump of 24 hours. The confirmation was built with a day that is now yesterday.
  await page.clock.fastForward(86_400_000)
  await tapInDialog(page, '确认')
  await expect(page.getByText('您选的日期已过，请重新选择')).toBeVisible()
  expect(sentDates).toEqual([])
  await expect(tonnes).toHaveValue('5')
  await expect(topPage(page).getByRole('button', { name: '提 交' })).toBeDisabled()
  await tap(page, /^今天/)

  // The terms change while the confirmation is open, so the app asks again.
  await tap(page, '提 交')
  await expect(page.getByRole('dialog')).toContainText('本次预约5吨')
  // Added once the dialog is open, so the dialog still shows the terms without this message, and
  // the app learns about it at the next tap.
  await page.route('**/getGreenChannelMsg', (route) => route.fulfill({ json: { code: '10000', data: { checkInMsg: '绿通只剩3吨' } } }))
  await page.clock.fastForward(6000)
  await tapInDialog(page, '确认')
  await expect(page.getByRole('dialog')).toContainText('刚刚有变化，请按最新的内容确认。')
  await expect(page.getByRole('dialog')).toContainText('绿通只剩3吨')
  await tapInDialog(page, '确认')
  await expectRoute(page, '/pages-sell/subscribeSuccess')
  // The Swedish locale formats a date as YYYY-MM-DD. It is read in the page, because its clock is
  // a day ahead of the test process.
  const tomorrow = await page.evaluate(() => new Date().toLocaleDateString('sv'))
  // Comparing the whole list also proves that the taps on outdated confirmations sent nothing.
  expect(sentDates).toEqual([tomorrow])
})

test('a farmer fills in a reservation, is told about a missing field, and submits what the form shows', async ({ page }) => {
  await page.clock.install()
  await signIn(page, freshPhone())
  await open(page, '/pages-reservation/index')
  await tap(page, '立即预约')
  await expectRoute(page, '/pages-reservation/reservation-create')
  const field = (name: string) => topPage(page).getByLabel(name)
  // Opens a picker and confirms what it preselects, so the test doesn't depend on particular dates
  // or times.
  const acceptDefault = async (name: string) => {
    await field(name).click()
    await page.getByRole('dialog').getByRole('button', { name: '确认' }).click()
  }
  await expect(field('售粮模式')).toContainText('订单农业')
  // Submitted empty on purpose. The app must move the focus to the first missing field and
  // describe the problem there.
  await tap(page, '提交')
  await expect(field('业务单号')).toBeFocused()
  await expect(field('业务单号')).toHaveAccessibleDescription('必填 请选择业务单号')
  // Only the first missing field announces its error, so a screen reader doesn't read all nine.
  await expect(page.getByRole('status').filter({ hasText: /^请/ })).toHaveCount(0)

  await chooseOption(page, '点击选择业务单号')
  await expect(field('收粮库点')).toContainText('双城库')
  // The tonnes and half-kilograms update each other, but not the field in which the user is typing.
  await topPage(page).getByLabel('吨数').pressSequentially('1.25')
  // 1.25 tonnes are 1250 kg, or 2500 half-kilograms. Typing key by key matters: if the field were
  // rewritten in between, "1." could lose its dot.
  await expect(topPage(page).getByLabel('斤数')).toHaveValue('2500')
  await topPage(page).getByRole('checkbox', { name: '不需要协助' }).click()
  await acceptDefault('预约送货日期')
  await tap(page, '点击选择提货地址')
  await page.getByRole('button', { name: '兴隆镇红旗村晒场' }).click()
  await field('银行卡').first().click()
  await page.getByRole('dialog').getByText('中国农业银行').click()
  await tapInDialog(page, '确认')
  await expect(field('是否需要绿色通道服务').getByRole('radio', { name: '是' })).toBeChecked()
  await acceptDefault('预计排队时间')
  // The form was left open overnight.
  await page.clock.fastForward(86_400_000)
  await tap(page, '提交')
  // The date accepted before the jump is yesterday now, so the app must check it again when the
  // form is submitted.
  await expect(field('预约送货日期')).toHaveAccessibleDescription(/预约日期不可早于今天/)
  await acceptDefault('预约送货日期')
  const request = page.waitForRequest(/saleBook\/insert/)
  await tap(page, '提交')
  // `toMatchObject` ignores additional fields. The values are compared with their types, so the
  // weight and `greenChannel` have to be strings and the time range a number.
  expect((await request).postDataJSON()).toMatchObject({
    graintype: 2,
    grainCategoryId: 0,
    grainCategoryDesc: '玉米',
    warehouseName: '双城库',
    grainWeight: '1.25',
    helpCategory: ['4'],
    detailAddress: '黑龙江省哈尔滨市巴彦县兴隆镇红旗村晒场',
    greenChannel: 'true',
    deliveryTimeRange: 6,
  })
  await expectRoute(page, '/pages-reservation/success')
  await tap(page, '返回列表')
  await card(page, '1.25').getByRole('button', { name: '预约详情' }).click()
  // The time range was sent as 6 and has to come back from the backend as the readable two hours.
  await expect(topPage(page)).toContainText('12:00~14:00')
})

test('a farmer can’t book before the orders and the notice to confirm are loaded', async ({ page }) => {
  const phone = await signIn(page)
  // A single tap on the retry button succeeds below, so the app must use up the three losses by
  // itself while the page opens.
  await failNextRequest(page, phone, { match: 'order/queryOrderInfo', effect: 'loseRequest', times: 3 })
  await open(page, '/pages-reservation/reservation-create')
  await tap(page, '再试一次')
  await expect(topPage(page).getByLabel('售粮模式')).toContainText('订单农业')

  await open(page, '/pages-sell/selectOrderNew')
  await tap(page, /双城/)
  await tap(page, '下一步')
  await topPage(page).getByLabel('预计回粮数量').fill('5')
  await failNextRequest(page, phone, { match: 'getGreenChannelMsg', effect: 'loseRequest', times: 3 })
  await tap(page, '提 交')
  // Without the notice, the farmer must not get to the confirmation. The first tap ends with this
  // message, and the second one fetches the notice and shows it.
  await expect(page.locator('.toast')).toContainText('网络连接不上')
  await tap(page, '提 交')
  await expect(page.getByRole('dialog')).toContainText('绿通提醒')
})

test('all lines about the remaining tonnes are visible when animations are turned off', async ({ page }) => {
  await signIn(page)
  await open(page, '/pages-info/index')
  const lines = topPage(page).locator('.sale-header__lines > span')
  // Checks the opacity itself, because Playwright regards an element with an opacity of 0 as
  // visible.
  await expect(lines.first()).toHaveCSS('opacity', '1')
  await expect(lines.nth(1)).toHaveCSS('opacity', '1')
})

test('a farmer retries a refused request, and doesn’t see another grain’s depots meanwhile', async ({ page }) => {
  const phone = await signIn(page)
  await failNextRequest(page, phone, { match: 'financeManagePurchaseMain/queryTotal' })
  await open(page, '/pages-info/index')
  await tap(page, '收入没有加载出来，再试一次')
  await expect(topPage(page).locator('.sale-header__sum')).toHaveText(/\d/)

  await open(page, '/pages-sell/selectOrderNew')
  const depots = topPage(page).locator('.sale-depots')
  await expect(depots.locator('.choice-tile').first()).toBeVisible()
  // Affects the request for the other grain, as the depots of the first one are already on the
  // screen.
  await failNextRequest(page, phone, { match: 'saleWarehouse/getWarehouse' })
  await tap(page, '大豆')
  await expect(depots.getByText('再试一次')).toBeVisible()
  // The error alone isn't enough: depots left over from the previous grain could be tapped and
  // booked by mistake.
  await expect(depots.locator('.choice-tile')).toHaveCount(0)
  await depots.getByText('再试一次').click()
  await expect(depots.locator('.choice-tile').first()).toBeVisible()
})

// Generates one test per pair. These routes are later steps that need earlier choices, so a direct
// link has to lead to the first step.
for (const [route, firstRoute] of [
  ['/pages-sell/selectPointNew', '/pages-sell/selectOrderNew'],
  ['/pages-sell/selectPoint?type=2', '/pages-sell/selectOrder'],
  ['/pages-dopra/beforehand/selectPoint', '/pages-dopra/beforehand/selectOrder'],
]) {
  test(`a link to ${route} opens the first step of the booking`, async ({ page }) => {
    await signIn(page)
    await page.goto(`/#${route}`)
    await expectRoute(page, firstRoute)
  })
}
