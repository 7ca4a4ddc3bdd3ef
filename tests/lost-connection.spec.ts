// With slow responses or no connection, each submission happens once, the user learns its outcome, and pages load later.
import { expect } from '@playwright/test'
import type { Page } from '@playwright/test'
import { expectRoute, failNextRequest, open, releaseDelayedRequests, signIn, tap, test, topPage } from './helpers'

/**
 * Starts on a page whose first '我要送粮' button opens the booking form, and returns without waiting
 * for the outcome, so callers can go back or use a second tab in the meantime. Each call enters
 * the same phone number and tonnage, which makes two calls submit equal bookings.
 */
async function fillBooking(page: Page, submit = true): Promise<void> {
  await topPage(page).getByRole('button', { name: '我要送粮' }).first().click()
  await expectRoute(page, '/pages-appointment/appointment')
  await topPage(page).getByLabel('司机电话').fill('13800001111')
  const tonnes = topPage(page).getByLabel('预估装车吨数')
  // The app fills in the smallest allowed tonnage when the limits have loaded. Wait for it, because it would replace the 40.
  await expect(tonnes).toHaveValue('35')
  await tonnes.fill('40')
  // With submit set to false the form stays filled but unsent, so a test can choose the moment of
  // the tap, such as in two tabs at once.
  if (submit) await tap(page, '确认提交')
}

/** The states of one driver's trucks: 1 waits for the driver, 5 is cancelled. */
const fetchTruckStates = (page: Page) =>
  page.evaluate(async () => {
    // The token is stored as JSON, so it has to be parsed before it goes into the header. The code
    // runs inside the page, because localStorage belongs to the page's origin.
    const headers = { 'X-access-token': JSON.parse(localStorage.token) }
    // Asks the server directly, so the tests count the bookings it has stored and not those on the
    // screen. The number is the one that fillBooking enters.
    const reply = await fetch('/gw/order-center/api/grain/control/detail/listByMobile?mobile=13800001111', { headers })
    // The states keep the order of the response, so comparing with ['1', '5'] checks the number of
    // trucks as well as their order.
    return (await reply.json()).data.map(({ status }: { status: string }) => status)
  })

test('only one booking is made when a seller goes back during a slow response and submits it again', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, '/pages-appointment/grainSellerIndex')
  await failNextRequest(page, phone, { match: 'control/save', effect: 'delay' })
  // Leaving before the request is sent would cancel it.
  const request = page.waitForRequest(/control\/save/)
  // The wait for the request starts before this call, because waitForRequest doesn't report
  // requests that were sent earlier.
  await fillBooking(page)
  await request
  await tap(page, '返回')
  await expectRoute(page, '/pages-appointment/grainSellerIndex')
  await fillBooking(page)
  // Released only after the second submission, so that the two overlap. An earlier release would
  // test two bookings in a row.
  await releaseDelayedRequests(page, phone)
  // The seller may really want to book two equal trucks, so the app asks whether to submit the booking again.
  await expect(page.getByRole('dialog')).toContainText('您刚刚提交过同样的预约，确定再提交一次吗？')
  await page.getByRole('dialog').getByRole('button', { name: '不用了' }).click()
  await expectRoute(page, '/pages-appointment/appointmentSuccess')
  // The success page would also appear after two bookings, so the count from the server decides.
  expect(await fetchTruckStates(page)).toHaveLength(1)
})

// Both tabs belong to one browser context and share its sign-in and storage. Either tab may win,
// so the checks don't depend on which one asks.
test('if two tabs submit the same booking at once, only one is made, and the second tab asks the user', async ({ page, context }) => {
  await signIn(page)
  const otherTab = await context.newPage()
  // Both forms are filled before either is submitted, so the two taps come as close together as
  // possible.
  for (const tab of [page, otherTab]) {
    await open(tab, '/pages-appointment/grainSellerIndex')
    await fillBooking(tab, false)
  }
  await Promise.all([page, otherTab].map((tab) => tap(tab, '确认提交')))
  const question = (tab: Page) => tab.getByRole('dialog').getByRole('button', { name: '不用了' })
  // Adds up the dialogs of both tabs: 1 + 0 and 0 + 1 pass, while 2 means that both tabs asked and
  // 0 that neither did. The sum is polled, because the dialog appears some time after the tap.
  await expect.poll(async () => (await question(page).count()) + (await question(otherTab).count())).toBe(1)
  // The question is still unanswered, so this one truck is the booking of the other tab.
  expect(await fetchTruckStates(page)).toEqual(['1'])
})

test('a seller repeats a cancelled booking without being asked', async ({ page }) => {
  await signIn(page)
  await open(page, '/pages-appointment/grainSellerIndex')
  await fillBooking(page)
  await tap(page, '查看预约单')
  await tap(page, '取消预约')
  await page.getByRole('dialog').getByRole('button', { name: '确认' }).click()
  // The click waits for this second dialog, so the test doesn't leave the page right after the
  // confirmation.
  await page.getByRole('dialog').getByRole('button', { name: '我已知晓' }).click()
  await open(page, '/pages-appointment/grainSellerIndex')
  await fillBooking(page)
  // An equal booking would bring up the question if the earlier one still counted. Reaching this
  // page without a dialog shows that a cancelled booking doesn't.
  await expectRoute(page, '/pages-appointment/appointmentSuccess')
  expect(await fetchTruckStates(page)).toEqual(['1', '5'])
})

test('a seller who goes back during a slow cancellation is told that it failed', async ({ page }) => {
  await signIn(page)
  // Gives the list a page to go back to. The route handler below waits for that same page.
  await open(page, '/pages/my/index')
  await open(page, '/pages-appointment/appointmentList?status=1')
  // Holds the response until the seller is back on the earlier page, so the failure is certain to
  // arrive late. The request is answered here and doesn't reach the server, so no booking changes.
  await page.route(/detail\/update/, async (route) => {
    await expectRoute(page, '/pages/my/index')
    // The HTTP status is a success. The failure is only in the code and message of the body, and
    // the app has to show that message.
    await route.fulfill({ json: { code: '10001', message: '车辆已入场', data: null } })
  })
  await tap(page, '取消预约')
  const changeRequest = page.waitForRequest(/detail\/update/)
  await page.getByRole('dialog').getByRole('button', { name: '确认' }).click()
  // Going back before the request is sent is a different case, which the next test covers.
  await changeRequest
  // Wait until the dialog is closed. Otherwise, going back would only close the dialog.
  await expect(page.getByRole('dialog')).toBeHidden()
  await page.goBack()
  await expect(page.getByText('车辆已入场')).toBeVisible()
})

test('a seller who goes back before the request is sent reads that nothing was booked or cancelled', async ({ page }) => {
  const phone = await signIn(page)
  // Submits and goes back as soon as a request that matches lookup has been sent. The wait and the
  // tap start together, so a request sent right after the tap isn't missed.
  const leaveDuring = async (lookup: RegExp, submit: () => Promise<void>) => {
    await Promise.all([page.waitForRequest(lookup), submit()])
    await expect(page.getByRole('dialog')).toBeHidden()
    await page.goBack()
  }
  await open(page, '/pages-appointment/grainSellerIndex')
  // The form looks up the driver's name after the number was typed, and again before the request if it still has no name.
  await failNextRequest(page, phone, { match: 'query/crm', effect: 'delay', times: 2 })
  await fillBooking(page, false)
  await leaveDuring(/query\/crm/, () => tap(page, '确认提交'))
  await expect(page.getByText('您已离开页面，这一次没有预约')).toBeVisible()
  await releaseDelayedRequests(page, phone)
  // Checked after the release, because the app could still go on to send the booking once the
  // lookup has its answer.
  expect(await fetchTruckStates(page)).toEqual([])

  await fillBooking(page)
  await tap(page, '查看预约单')
  await tap(page, '取消预约')
  // Set only now, because an earlier request to listByMobile would use up the delay.
  await failNextRequest(page, phone, { match: 'listByMobile', effect: 'delay' })
  await leaveDuring(/listByMobile/, () => page.getByRole('dialog').getByRole('button', { name: '确认' }).click())
  await expect(page.getByText('您已离开页面，这一次没有取消预约')).toBeVisible()
  await releaseDelayedRequests(page, phone)
  // A cancellation would have turned the 1 into a 5.
  expect(await fetchTruckStates(page)).toEqual(['1'])
})

test('a slow change of the driver isn’t undone by the next action on the same booking', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, '/pages-appointment/appointmentList?status=2')
  await tap(page, /查看预约详情/)
  await tap(page, '变更司机')
  await topPage(page).getByLabel('司机电话').fill('13800001111')
  await tap(page, '确认提交')
  // '确认提交' is tapped twice, in the form and in the dialog. The delay is set between the two,
  // before the tap that sends the update.
  await failNextRequest(page, phone, { match: 'detail/update', effect: 'delay' })
  const changeRequest = page.waitForRequest(/detail\/update/)
  await page.getByRole('dialog').getByRole('button', { name: '确认提交' }).click()
  await changeRequest
  await tap(page, '返回')
  // This page still shows the previous driver. Its buttons send the whole booking, so a tap could undo the change of driver.
  await tap(page, '开始运输')
  await releaseDelayedRequests(page, phone)
  await expect(page.getByRole('dialog')).toContainText('预约单现在是“待接单”')
  await page.getByRole('dialog').getByRole('button', { name: '我已知晓' }).click()
  // The new number is on the page, and the truck still waits for the driver. The tap on '开始运输' has
  // changed neither.
  await expect(topPage(page)).toContainText('13800001111')
  expect(await fetchTruckStates(page)).toEqual(['1'])
})

test('after one address is deleted, the next can be deleted while the list is still loading', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, '/pages-my/addressInfo/index')
  const remove = async (index: number) => {
    await topPage(page).locator('article').nth(index).getByText('删除').click()
    await page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  }
  // remove works by position, so both addresses must be there. Waiting for them also lets the
  // first load finish before the next one is delayed.
  await expect(topPage(page).locator('article')).toHaveCount(2)
  await failNextRequest(page, phone, { match: 'queryAddressBook', effect: 'delay' })
  await remove(0)
  await expect(page.getByText('删除成功')).toBeVisible()
  // The reloaded list is held back, so the deleted address is still on the screen and the second
  // one is at index 1, not 0.
  await Promise.all([page.waitForRequest(/deleteAddressBook/), remove(1)])
  await releaseDelayedRequests(page, phone)
  await expect(topPage(page).getByText('还没有保存过地址')).toBeVisible()
})

test('without a connection the app says that nothing was sent, and keeps the form', async ({ page, context }) => {
  await signIn(page)
  await open(page, '/pages/my/index')
  await topPage(page).getByText('服务评价').click()
  await topPage(page).getByRole('button', { name: '评价' }).first().click()
  await topPage(page).getByRole('radio').last().click()
  await topPage(page).getByLabel('我的评价').fill('测得准')
  await context.setOffline(true)
  await tap(page, '提交')
  await expect(page.getByText('还没有评价。网络连接不上，请检查信号后再试')).toBeVisible()
  await expect(topPage(page).getByLabel('我的评价')).toHaveValue('测得准')
  await context.setOffline(false)
  // Nothing is filled in again. The form has to go through as it stands, including the chosen
  // radio button.
  await tap(page, '提交')
  await expect(page.getByText('评价成功')).toBeVisible()
})

test('a user who goes back during a slow submission isn’t blocked, and the late response opens no page', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, '/pages/my/index')
  await topPage(page).getByText('服务评价').click()
  await topPage(page).getByRole('button', { name: '评价' }).first().click()
  await topPage(page).getByRole('radio').last().click()
  await topPage(page).getByLabel('我的评价').fill('测得准')
  await failNextRequest(page, phone, { match: 'taskEvaluate/submit', effect: 'delay' })
  await topPage(page).getByRole('button', { name: '提交' }).click()
  await expect(page.getByText('加载中')).toBeVisible()

  await topPage(page).getByRole('button', { name: '返回' }).click()
  await expectRoute(page, '/pages-my/evaluation/index')
  // The submission is still running, but its loading message must not follow the user to the list.
  await expect(page.getByText('加载中')).toBeHidden()
  await releaseDelayedRequests(page, phone)
  await expect(page.getByText('先前的评价已经成功')).toBeVisible()
  // The late success may show a message, but must not move the user to another page.
  await expectRoute(page, '/pages-my/evaluation/index')
  // The list was opened before the review had its response, so it has to update itself.
  await expect(topPage(page).locator('article').first()).toContainText('已评价')
})

test('the home page loads its menu when the connection is back', async ({ page, context }) => {
  await page.route(/\/gw\//, (route) => route.abort())
  await open(page, '/pages/home/index')
  await expect(topPage(page).getByText('功能没有加载出来')).toBeVisible()
  // So far only the requests were aborted, and the browser considered itself online. Going offline
  // and back makes it fire its online event. The block is lifted in between, so that the requests
  // made after the event get through.
  await context.setOffline(true)
  await page.unrouteAll()
  await context.setOffline(false)
  await expect(topPage(page).getByRole('button', { name: '预约售粮' })).toBeVisible()
})

test('pages that couldn’t load show unknown figures as “--”, not as 0, and one button that loads everything', async ({ page }) => {
  await signIn(page)
  // Each entry holds a route, the texts expected while nothing has loaded, and those expected
  // after the retry. A pattern with [1-9] rejects an amount such as ￥0.
  for (const [route, unknown, loaded] of [
    ['/pages-loan/index', [/￥--/], [/￥[1-9]/]],
    ['/pages-sell/selectOrderNew', [], [/玉米/, /双城/]],
    ['/pages-dopra/index', [/完成入库\s*--/, /协议签署\s*--/], [/完成入库\s*\d/, /协议签署\s*[1-9]/]],
  ] as const) {
    await page.route(/\/gw\//, (request) => request.abort())
    await open(page, route)
    const retryButton = topPage(page).getByRole('button', { name: '再试一次' })
    // This check fails if several buttons match, so it also proves that the page has a single one
    // for everything that failed.
    await expect(retryButton).toBeVisible()
    for (const text of unknown) await expect(topPage(page)).toContainText(text)
    await page.unrouteAll()
    await retryButton.click()
    for (const text of loaded) await expect(topPage(page)).toContainText(text)
  }
})

test('a page loads a little later if its requests fail again right after the connection is back', async ({ page, context }) => {
  await open(page, '/pages-adviser/index')
  await context.setOffline(true)
  // Changes the route inside the running app, because loading the whole page again would fail
  // without a connection.
  await page.evaluate(() => (location.hash = '/pages-my/help/list'))
  // Which of the two appears depends on what failed to load. first() keeps the check from failing
  // when both are there.
  await expect(
    topPage(page)
      .getByText('请检查网络')
      .or(topPage(page).getByRole('button', { name: '再试一次' }))
      .first(),
  ).toBeVisible()
  let isFailing = true
  // The handler reads isFailing for each request, so the failures can end without removing the
  // route. Assets are included because the new page may need scripts that aren't loaded yet.
  await page.route(/\/(gw|assets)\//, (route) => (isFailing ? route.abort() : route.continue()))
  await context.setOffline(false)
  await page.waitForTimeout(1000)
  isFailing = false
  const help = topPage(page).getByText('怎样预约送粮')
  const reopenButton = topPage(page).getByRole('button', { name: '重新打开' })
  // The browser may refuse to fetch a script again until the app reloads. The page then has a button for that.
  await expect(async () => {
    // The button may vanish between the check and the click. The short timeout then ends this
    // round, and toPass starts another.
    if (await reopenButton.isVisible()) await reopenButton.click({ timeout: 1000 })
    // A round takes up to about 10 seconds, 1 for the click and 9 here, so the 40 seconds leave
    // room for about four.
    await expect(help).toBeVisible({ timeout: 9000 })
  }).toPass({ timeout: 40_000 })
})
