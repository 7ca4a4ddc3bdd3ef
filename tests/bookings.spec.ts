// Booked trucks: changes to a booking, the way to the depot, and the settlement of the delivered loads.
import { expect } from '@playwright/test'
import type { Page } from '@playwright/test'
import {
  advanceSandbox,
  expectRoute,
  failNextRequest,
  freshPhone,
  sendLostRequest,
  open,
  releaseDelayedRequests,
  signIn,
  tap,
  test,
  topPage,
  lostResponseTimeout,
  watchLoading,
} from './helpers'

/**
 * Stands for the list in both directions: the tests append a query such as ?status=2 to open it,
 * and pass it bare to expectRoute.
 */
const BOOKINGS_ROUTE = '/pages-appointment/appointmentList'
/**
 * Only visible dialogs count, so toHaveCount(0) also holds while a closed dialog is still in the
 * DOM.
 */
const dialog = (page: Page) => page.getByRole('dialog').filter({ visible: true })
/**
 * The name matches any part of a button's name, so 确认 would also find 确认提交. The click fails if two
 * buttons of the dialog match.
 */
const tapInDialog = (page: Page, name: string) => dialog(page).getByRole('button', { name }).click()
/**
 * The locator searches again at each use. A card that has moved to another tab is therefore found
 * by the same constant once that tab is open.
 */
const card = (page: Page, text: string) => topPage(page).getByRole('article').filter({ hasText: text })

/** The body of the next request that changes a booking. */
const waitForChange = async (page: Page) => (await page.waitForRequest(/detail\/update/)).postDataJSON()

/**
 * Needs the dialog with the plate's keys to be open, and starts at the position tapped before.
 * 'A12345' from the second position completes 黑 to 黑A12345, while '9' at the seventh replaces just
 * the last character.
 */
async function typePlate(page: Page, characters: string): Promise<void> {
  for (const character of characters) await dialog(page).getByRole('button', { name: character, exact: true }).click()
  await tapInDialog(page, '完成')
}

/** Enters another driver for an accepted booking, up to the question whether to change the driver. */
async function enterNewDriver(page: Page): Promise<void> {
  await open(page, `${BOOKINGS_ROUTE}?status=2`)
  await tap(page, /查看预约详情/)
  await tap(page, '变更司机')
  await topPage(page).getByRole('textbox').first().fill('13912345678')
  // This tap only opens the question. Callers can still start waiting for the request, or plan its
  // failure, before they tap the button of the same name in the dialog.
  await tap(page, '确认提交')
}

test('a driver enters the plate, sets out, and shows the QR code at the depot’s gate', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, `${BOOKINGS_ROUTE}?status=1`)
  await tap(page, '填报车牌号')
  // The plate contains only the province so far.
  await tap(page, '保存暂不发运')
  await expect(page.locator('.toast')).toHaveText('请输入车牌号码')
  // The button's name holds the position and its content, here 空 because nothing has been entered
  // after the province.
  await tap(page, '第2位 空')
  await typePlate(page, 'A12345')
  // The failure has to be planned before the tap that sends the request. It applies to one
  // request, so the same tap succeeds after the message is closed.
  await failNextRequest(page, phone, { match: 'detail/update', message: '该车辆已有预约' })
  await tap(page, '保存暂不发运')
  await expect(dialog(page)).toContainText('该车辆已有预约')
  await tapInDialog(page, '我知道了')
  await tap(page, '保存暂不发运')
  await expectRoute(page, BOOKINGS_ROUTE)
  // The booking has left this tab. Below it is found by its plate in the next one.
  await expect(card(page, phone)).toHaveCount(0)

  await tap(page, '待发运')
  const booking = card(page, '黑A12345')
  await booking.getByRole('button', { name: '开始运输' }).click()
  await failNextRequest(page, phone, { match: 'detail/update', message: '库点今日已停止收粮' })
  await tapInDialog(page, '确认')
  await expect(dialog(page)).toContainText('库点今日已停止收粮')
  await tapInDialog(page, '我知道了')
  // The refused start must leave the card in this tab, otherwise there would be no button to tap
  // again.
  await booking.getByRole('button', { name: '开始运输' }).click()
  await tapInDialog(page, '确认')
  await expect(booking).toHaveCount(0)

  await tap(page, '运输中')
  await booking.getByRole('button', { name: '放大入场二维码' }).click()
  const qrCode = dialog(page).getByRole('img')
  // A ratio of 1 demands that the whole code is on the screen, with no edge cut off.
  await expect(qrCode).toBeInViewport({ ratio: 1 })
  // In a window 400 pixels wide, the image must be wider than 380. The rendering mode keeps the
  // edges of the squares sharp when the image is enlarged.
  expect(await qrCode.evaluate((image) => [image.clientWidth / innerWidth > 0.95, getComputedStyle(image).imageRendering])).toEqual([
    true,
    'pixelated',
  ])
  // Going back may close only the enlarged code. The list beneath it has to stay open.
  await page.goBack()
  await expect(dialog(page)).toHaveCount(0)
  await expectRoute(page, BOOKINGS_ROUTE)
})

test('a farmer changes driver and plate, ends one delivery and cancels another', async ({ page }) => {
  // The clock is installed before the sign-in, so that the app's timers already use it when the
  // app starts.
  await page.clock.install()
  const phone = await signIn(page)
  await enterNewDriver(page)
  // The wait begins before the tap and is awaited after it. If it began later, the request could
  // already be gone.
  const driverChange = waitForChange(page)
  await tapInDialog(page, '确认提交')
  // Only the listed fields are compared. The request changes the number but still carries the old
  // plate and status 2, although the booking shown afterwards has neither.
  expect(await driverChange).toMatchObject({ mobile: '13912345678', mount: 36, cardNo: '黑L3K726', status: '2', isGreen: '0' })
  await expectRoute(page, '/pages-appointment/appointmentSuccess')
  await page.goBack()
  await expect(topPage(page)).toContainText('13912345678')
  // The new driver has to accept the booking, and comes with another truck.
  await expect(topPage(page)).toContainText('待接单')
  await expect(topPage(page)).not.toContainText('黑L3K726')
  // The sandbox plays the new driver here. Without this step the booking would still wait for
  // acceptance, and 开始运输 could not be tapped.
  await advanceSandbox(page, phone)
  await page.goBack()
  await card(page, '13912345678')
    .getByRole('button', { name: /查看预约详情/ })
    .click()

  await tap(page, '开始运输')
  await tap(page, '变更车辆')
  await tap(page, '我的常用车辆')
  // Closing the list of trucks without a choice must keep the plate. The result 黑L45679 depends on
  // this, because only its seventh character is typed.
  await tapInDialog(page, '取消')
  await tap(page, '第7位')
  await typePlate(page, '9')
  await tap(page, '确认并开始发运')
  await expectRoute(page, '/pages-appointment/appointmentDetail')
  await expect(topPage(page)).toContainText('黑L45679')
  const endRequest = waitForChange(page)
  await tap(page, '终止送粮')
  // Status 5 ends the delivery, and the page shows it as 已关闭.
  expect(await endRequest).toMatchObject({ mobile: '13912345678', cardNo: '黑L45679', status: '5' })
  await expect(topPage(page)).toContainText('已关闭')
  await page.goBack()

  // The request is lost, so the booking isn't cancelled.
  await tap(page, '待接单')
  // The driver's number is derived from the farmer's: replace swaps the first 199 for 188 and
  // keeps the other digits.
  const pendingBooking = card(page, phone.replace('199', '188'))
  await pendingBooking.getByRole('button', { name: '取消预约' }).click()
  await failNextRequest(page, phone, { match: 'detail/update', effect: 'loseRequest' })
  await sendLostRequest(page, 'detail/update', () => tapInDialog(page, '确认'))
  // No reply arrives, so the app has to give up by itself before it can report the failure. That
  // is why this check has a timeout of its own.
  await expect(dialog(page)).toContainText('取消失败', lostResponseTimeout)
  await tapInDialog(page, '我已知晓')
  // The backend cancels the booking, although the response is lost.
  await pendingBooking.getByRole('button', { name: '取消预约' }).click()
  await failNextRequest(page, phone, { match: 'detail/update', effect: 'loseResponse' })
  await tapInDialog(page, '确认')
  // No reply reports this success, so the app must find out in another way that the booking is
  // cancelled.
  await expect(dialog(page)).toContainText('您的预约单已成功取消')
  await tapInDialog(page, '我已知晓')
  await expect(pendingBooking).toHaveCount(0)
})

test('a farmer who leaves while the driver is being changed reads which truck the message is about', async ({ page }) => {
  const phone = await signIn(page)
  await enterNewDriver(page)
  // The reply is held back until releaseDelayedRequests, so it can't arrive before the farmer has
  // left the page.
  await failNextRequest(page, phone, { match: 'detail/update', effect: 'delay' })
  const driverChange = page.waitForRequest(/detail\/update/)
  await tapInDialog(page, '确认提交')
  // Leaving earlier could mean that the change was never sent, and then no message would follow.
  await driverChange
  await page.goBack()
  await releaseDelayedRequests(page, phone)
  await expect(page.getByText('先前的变更司机（黑L3K726，36吨）已经成功')).toBeVisible()
})

test('an outdated page can neither cancel a truck that has set out nor change its plate', async ({ page }) => {
  await signIn(page)
  await open(page, `${BOOKINGS_ROUTE}?status=2`)
  // Opening the details loads the bookings again. The wait starts before that tap to catch this
  // reply.
  const bookingsResponse = page.waitForResponse(/listByMobile/)
  await tap(page, /查看预约详情/)
  // The record is kept whole, because the changes below send all of its fields. It must be the
  // booking whose details are open; find takes the first one with status 2.
  const booking = (await (await bookingsResponse).json()).data.find(({ status }: { status: string }) => status === '2')
  // The token is stored as JSON text and has to be parsed before it can serve as a header.
  const token = await page.evaluate(() => JSON.parse(localStorage.token))
  // These requests don't pass through the page, so the app learns nothing of them and the listener
  // below doesn't count them. The fields of the change override those of the booking.
  const changeFromAnotherPhone = (change: object) =>
    page.request.post('/gw/order-center/api/grain/control/detail/update', {
      data: { ...booking, ...change },
      headers: { 'X-access-token': token },
    })

  const sentRequests: string[] = []
  page.on('request', (request) => void (request.url().includes('detail/update') && sentRequests.push(request.url())))
  await changeFromAnotherPhone({ status: '3', cardNo: '黑A12345' })
  // The page still shows the state from before the truck set out. The app has to notice the new
  // one before it sends the cancellation.
  await tap(page, '取消预约')
  await expect(dialog(page)).toContainText('现在是“运输中”，车牌黑A12345')
  await tapInDialog(page, '我已知晓')
  await tap(page, '变更车辆')
  await expect(topPage(page)).toContainText('黑A12345')
  // The plate changes a second time while the form is open, so the form is outdated again although
  // it had just loaded 黑A12345.
  await changeFromAnotherPhone({ status: '3', cardNo: '黑A54321' })
  await tap(page, '保存暂不发运')
  await expect(dialog(page)).toContainText('车牌黑A54321')
  await tapInDialog(page, '我知道了')
  await expectRoute(page, '/pages-appointment/appointmentDetail')
  await expect(topPage(page)).toContainText('黑A54321')
  // Both attempts must be stopped before a request is sent. A request that the backend refused
  // would also fail this check.
  expect(sentRequests).toEqual([])
})

test('a driver without a verified identity finds the bookings through a shared link', async ({ page }) => {
  const phone = await signIn(page, freshPhone('188'))
  await open(page, `${BOOKINGS_ROUTE}?fromShare=1`)
  // The driver may have several bookings, and toBeVisible fails if its locator matches more than
  // one element.
  await expect(card(page, phone).first()).toBeVisible()
})

test('a farmer without a registered season finds a booking that has another driver', async ({ page }) => {
  const phone = await signIn(page, freshPhone('133'))
  await open(page, BOOKINGS_ROUTE)
  // The empty list shows that the card found at the end comes from the booking saved below.
  await expect(topPage(page)).toContainText('暂无预约记录')
  const driver = freshPhone('136')
  const token = await page.evaluate(() => JSON.parse(localStorage.token))
  // The farmer's number stands only in the head of the booking and the driver's only in its
  // detail. The list must therefore find it through the head.
  await page.request.post('/gw/order-center/api/grain/control/save', {
    data: {
      grainSaleBook: { grainType: '1', mobile: phone, grainCategoryDesc: '玉米' },
      grainSaleBookDetailList: [{ mount: 35, mobile: driver }],
    },
    headers: { 'X-access-token': token },
  })
  // The open list was loaded before the booking existed.
  await page.reload()
  await expect(card(page, driver)).toBeVisible()
})

test('an enterprise sees the message “no bookings” only after the enterprise itself is loaded', async ({ page }) => {
  await signIn(page, undefined, 'enterprise')
  await page.route('**/getCompanyInfo', (route) => route.abort())
  await open(page, BOOKINGS_ROUTE)
  await expect(topPage(page).getByText('网络连接不上')).toBeVisible()
  // This check has to follow the error message. On a page that is still loading, it would pass
  // without proving anything.
  await expect(topPage(page).getByText('暂无预约记录')).toHaveCount(0)
  await page.unroute('**/getCompanyInfo')
  await tap(page, '再试一次')
  await expect(topPage(page).getByText('暂无预约记录')).toBeVisible()
})

test('a late response for another tab doesn’t replace the bookings of the current tab', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, BOOKINGS_ROUTE)
  // The first list must have arrived, otherwise the delay could hit its request instead of the one
  // for 运输中.
  await expect(card(page, '待司机接单').first()).toBeVisible()
  await failNextRequest(page, phone, { match: 'control/detail/list', effect: 'delay' })
  const listRequest = page.waitForRequest(/control\/detail\/list/)
  await tap(page, '运输中')
  // The promise is stored and not awaited, because the reply comes only after its release further
  // down.
  const lateResponse = (await listRequest).response()
  await tap(page, '待接单')
  await expect(card(page, '待司机接单').first()).toBeVisible()
  await releaseDelayedRequests(page, phone)
  await (await lateResponse)!.finished()
  // Nothing on the page signals that a reply was ignored. The pause gives the app time to draw the
  // wrong list, which the last check would otherwise miss.
  await page.waitForTimeout(300)
  await expect(card(page, '待司机接单').first()).toBeVisible()
})

test('a farmer settles the loads of one day together, and only once', async ({ page }) => {
  const phone = await signIn(page)
  const waitUntilLoaded = watchLoading(page)
  // Both the settlement page and the list have a button that begins like this, so one locator
  // reads the count on either page.
  const unsettledCount = topPage(page).getByRole('button', { name: /^待结算/ })
  // The list must contain as many loads as the settlement page counts, including those with a contract.
  await open(page, '/pages-settlement/home/index')
  // innerText doesn't wait for the count, so this check makes sure that a digit is there before it
  // is read.
  await expect(unsettledCount).toHaveText(/\d车$/)
  const total = Number(/(\d+)车$/.exec(await unsettledCount.innerText())![1])
  await open(page, '/pages-appointment/settlementList')
  // The whole text is compared: 待结算1 would not pass for 待结算12.
  await expect(unsettledCount).toHaveText(`待结算${total}`)
  const settleButton = topPage(page).getByRole('button', { name: /^去结算\(\d+\)$/ })
  await topPage(page).getByRole('checkbox', { name: '全选', disabled: false }).first().click()
  // For 去结算(3) the match is an array with the one entry '3', which Number turns into 3.
  const selectedCount = Number(/\d+/.exec(await settleButton.innerText()))
  await settleButton.click()
  await expect(topPage(page)).toContainText(`共计${selectedCount}车`)
  await failNextRequest(page, phone, { match: 'sendSettleInfo' })
  await tap(page, '确认结算')
  await expect(dialog(page)).toContainText('结算确认失败')
  // Going back closes the dialog. The next failure opens it again.
  await page.goBack()
  await expect(dialog(page)).toBeHidden()
  await failNextRequest(page, phone, { match: 'sendSettleInfo' })
  await tap(page, '确认结算')
  await expect(dialog(page)).toContainText('结算确认失败')
  await tapInDialog(page, '关闭')
  // Closing the dialog with its button returns to the list, whereas going back left the settlement
  // page open.
  await expectRoute(page, '/pages-appointment/settlementList')
  // The list reloads. The selection was cleared when the settlement page opened.
  await waitUntilLoaded()
  await expect(unsettledCount).toHaveText(`待结算${total}`)
  // Opening a settlement sheet keeps the selection.
  await topPage(page).getByRole('checkbox', { name: '全选', disabled: false }).first().click()
  await tap(page, '查看结算单详情')
  await expectRoute(page, '/pages-appointment/settlementDetail')
  await page.goBack()
  await settleButton.click()
  // The loads are settled, but the response is lost.
  await failNextRequest(page, phone, { match: 'sendSettleInfo', effect: 'loseResponse' })
  await tap(page, '确认结算')
  await expect(dialog(page)).toContainText('结算确认成功')
  await page.goBack()
  await expectRoute(page, '/pages-appointment/settlementList')
  // The same group was selected both times, so the first count still applies: with 12 loads and 3
  // selected, 9 remain.
  await expect(unsettledCount).toHaveText(`待结算${total - selectedCount}`)
  await open(page, '/pages-appointment/settlement')
  // The settled loads are no longer selected, so the page offers nothing that could be settled
  // twice.
  await expect(topPage(page)).toContainText('共计0车')
})

test('if the depot corrects an amount after the selection, the farmer confirms the new total before the settlement', async ({ page }) => {
  await signIn(page)
  await open(page, '/pages-appointment/settlementList')
  await topPage(page).getByRole('checkbox', { name: '全选', disabled: false }).nth(1).click()
  await tap(page, /^去结算/)
  const total = topPage(page).locator('.settle-total b').last()
  const previousTotal = await total.textContent()
  const correctedLoad = topPage(page).locator('.chosen-load').first().locator('h2')
  // The heading of the load holds the number by which the load is found in the reply below.
  const code = await correctedLoad.textContent()
  // The replies change only from here on, after the page has shown the old amount. The correction
  // thus falls between the selection and the confirmation.
  await page.route('**/control/settlement/list', async (route) => {
    const response = await route.fetch()
    const reply = await response.json()
    // The list is a JSON text inside the JSON reply, so it is parsed here and turned into text
    // again after the change.
    const settlements = JSON.parse(reply.data.data)
    const load = settlements.settlementList.find((listed: { entryRegistrationNo: string }) => listed.entryRegistrationNo === code)
    if (load) Object.assign(load, { amountActuallyPaid: '100元', settlementCode: 'NEW' })
    reply.data.data = JSON.stringify(settlements)
    await route.fulfill({ response, json: reply })
  })
  const sentRequests: unknown[] = []
  page.on('request', (request) => request.url().includes('sendSettleInfo') && sentRequests.push(request.postDataJSON()))
  await tap(page, '确认结算')
  await expect(dialog(page)).toContainText('刚刚有变化')
  await tapInDialog(page, '取消')
  expect(sentRequests).toEqual([])
  await expect(total).not.toHaveText(previousTotal!)
  // The page shows the new total now, so the settlement is sent.
  await tap(page, '确认结算')
  // The request may go out a moment after the tap, hence the poll. The outer array allows exactly
  // one request, and NEW shows that it uses the corrected data.
  await expect.poll(() => sentRequests).toEqual([expect.arrayContaining([expect.objectContaining({ settlementCode: 'NEW' })])])
})
