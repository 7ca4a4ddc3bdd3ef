// A booked truck on its way to the gate, and what it brought.
import { expect } from '@playwright/test'
import type { Page } from '@playwright/test'
import {
  advanceSandbox,
  expectRoute,
  failNext,
  freshPhone,
  sendLostRequest,
  open,
  releaseDelayed,
  signIn,
  tap,
  test,
  topPage,
  lostResponseTimeout,
} from './helpers'

const LIST = '/pages-appointment/appointmentList'
const dialog = (page: Page) => page.getByRole('dialog').filter({ visible: true })
const answer = (page: Page, name: string) => dialog(page).getByRole('button', { name }).click()
const card = (page: Page, text: string) => topPage(page).getByRole('article').filter({ hasText: text })

/** What was sent with the next change of a booking. */
const nextChange = async (page: Page) => (await page.waitForRequest(/detail\/update/)).postDataJSON()

async function typePlate(page: Page, signs: string): Promise<void> {
  for (const sign of signs) await dialog(page).getByRole('button', { name: sign, exact: true }).click()
  await answer(page, '完成')
}

test('a driver accepts a booking with their car, sets out, and shows the code at the gate', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, `${LIST}?status=1`)
  await tap(page, '填报车牌号')
  // A province is no plate.
  await tap(page, '保存暂不发运')
  await expect(page.locator('.toast')).toHaveText('请输入车牌号码')
  await tap(page, '第2位 空')
  await typePlate(page, 'A12345')
  await failNext(page, phone, { match: 'detail/update', message: '该车辆已有预约' })
  await tap(page, '保存暂不发运')
  await expect(dialog(page)).toContainText('该车辆已有预约')
  await answer(page, '我知道了')
  await tap(page, '保存暂不发运')
  await expectRoute(page, LIST)
  await expect(card(page, phone)).toHaveCount(0)

  await tap(page, '待发运')
  const own = card(page, '黑A12345')
  await own.getByRole('button', { name: '开始运输' }).click()
  await failNext(page, phone, { match: 'detail/update', message: '库点今日已停止收粮' })
  await answer(page, '确认')
  await expect(dialog(page)).toContainText('库点今日已停止收粮')
  await answer(page, '我知道了')
  await own.getByRole('button', { name: '开始运输' }).click()
  await answer(page, '确认')
  await expect(own).toHaveCount(0)

  await tap(page, '运输中')
  await own.getByRole('button', { name: '放大入场二维码' }).click()
  const code = dialog(page).getByRole('img')
  await expect(code).toBeInViewport({ ratio: 1 })
  expect(await code.evaluate((picture) => [picture.clientWidth / innerWidth > 0.95, getComputedStyle(picture).imageRendering])).toEqual([
    true,
    'pixelated',
  ])
  await page.goBack()
  await expect(dialog(page)).toHaveCount(0)
  await expectRoute(page, LIST)
})

test('what is changed about a booking stays changed with its next step', async ({ page }) => {
  await page.clock.install()
  const phone = await signIn(page)
  await open(page, `${LIST}?status=2`)
  await tap(page, /查看预约详情/)
  await tap(page, '变更司机')
  await topPage(page).getByRole('textbox').first().fill('13912345678')
  await tap(page, '确认提交')
  const driverChange = nextChange(page)
  await answer(page, '确认提交')
  expect(await driverChange).toMatchObject({ mobile: '13912345678', mount: 36, cardNo: '黑L3K726', status: '2', isGreen: '0' })
  await expectRoute(page, '/pages-appointment/appointmentSuccess')
  await page.goBack()
  await expect(topPage(page)).toContainText('13912345678')
  // Who drives now comes with a truck of their own, once they have agreed.
  await expect(topPage(page)).toContainText('待接单')
  await expect(topPage(page)).not.toContainText('黑L3K726')
  await advanceSandbox(page, phone)
  await page.goBack()
  await card(page, '13912345678')
    .getByRole('button', { name: /查看预约详情/ })
    .click()

  await tap(page, '开始运输')
  await tap(page, '变更车辆')
  await tap(page, '我的常用车辆')
  await answer(page, '取消')
  await tap(page, '第7位')
  await typePlate(page, '9')
  await tap(page, '确认并开始发运')
  await expectRoute(page, '/pages-appointment/appointmentDetail')
  await expect(topPage(page)).toContainText('黑L45679')
  const end = nextChange(page)
  await tap(page, '终止送粮')
  expect(await end).toMatchObject({ mobile: '13912345678', cardNo: '黑L45679', status: '5' })
  await expect(topPage(page)).toContainText('已关闭')
  await page.goBack()

  // Nobody learns from a lost answer that the truck isn't expected any more.
  await tap(page, '待接单')
  const foreign = card(page, phone.replace('199', '188'))
  await foreign.getByRole('button', { name: '取消预约' }).click()
  await failNext(page, phone, { match: 'detail/update', effect: 'loseRequest' })
  await sendLostRequest(page, 'detail/update', () => answer(page, '确认'))
  await expect(dialog(page)).toContainText('取消失败', lostResponseTimeout)
  await answer(page, '我已知晓')
  // This time the cancellation is carried out.
  await foreign.getByRole('button', { name: '取消预约' }).click()
  await failNext(page, phone, { match: 'detail/update', effect: 'loseResponse' })
  await answer(page, '确认')
  await expect(dialog(page)).toContainText('您的预约单已成功取消')
  await answer(page, '我已知晓')
  await expect(foreign).toHaveCount(0)
})

test('a truck that has set out meanwhile is neither cancelled nor given another plate from an old page', async ({ page }) => {
  await signIn(page)
  await open(page, `${LIST}?status=2`)
  const asked = page.waitForResponse(/listByMobile/)
  await tap(page, /查看预约详情/)
  const booking = (await (await asked).json()).data.find(({ status }: { status: string }) => status === '2')
  const token = await page.evaluate(() => JSON.parse(localStorage.token))
  const onAnotherPhone = (change: object) =>
    page.request.post('/gw/order-center/api/grain/control/detail/update', {
      data: { ...booking, ...change },
      headers: { 'X-access-token': token },
    })

  const sent: string[] = []
  page.on('request', (request) => void (request.url().includes('detail/update') && sent.push(request.url())))
  await onAnotherPhone({ status: '3', cardNo: '黑A12345' })
  await tap(page, '取消预约')
  await expect(dialog(page)).toContainText('现在是“运输中”，车牌黑A12345')
  await answer(page, '我已知晓')
  await tap(page, '变更车辆')
  await expect(topPage(page)).toContainText('黑A12345')
  await onAnotherPhone({ status: '3', cardNo: '黑A54321' })
  await tap(page, '保存暂不发运')
  await expect(dialog(page)).toContainText('车牌黑A54321')
  await answer(page, '我知道了')
  await expectRoute(page, '/pages-appointment/appointmentDetail')
  await expect(topPage(page)).toContainText('黑A54321')
  expect(sent).toEqual([])
})

test('a driver who has only a phone finds the bookings behind a shared link', async ({ page }) => {
  const phone = await signIn(page, freshPhone('188'))
  await open(page, `${LIST}?fromShare=1`)
  await expect(card(page, phone).first()).toBeVisible()
})

test('a farmer who isn’t registered for a season finds the truck that somebody else drives for them', async ({ page }) => {
  const phone = await signIn(page, freshPhone('133'))
  await open(page, LIST)
  await expect(topPage(page)).toContainText('暂无预约记录')
  const driver = freshPhone('136')
  const token = await page.evaluate(() => JSON.parse(localStorage.token))
  await page.request.post('/gw/order-center/api/grain/control/save', {
    data: {
      grainSaleBook: { grainType: '1', mobile: phone, grainCategoryDesc: '玉米' },
      grainSaleBookDetailList: [{ mount: 35, mobile: driver }],
    },
    headers: { 'X-access-token': token },
  })
  await page.reload()
  await expect(card(page, driver)).toBeVisible()
})

test('that an enterprise has no bookings is said once it is known whose they are', async ({ page }) => {
  await signIn(page, undefined, 'enterprise')
  await page.route('**/getCompanyInfo', (route) => route.abort())
  await open(page, LIST)
  await expect(topPage(page).getByText('网络连接不上')).toBeVisible()
  await expect(topPage(page).getByText('暂无预约记录')).toHaveCount(0)
  await page.unroute('**/getCompanyInfo')
  await tap(page, '再试一次')
  await expect(topPage(page).getByText('暂无预约记录')).toBeVisible()
})

test('each booking stands under its own tab, however late the answer for another one comes', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, LIST)
  await expect(card(page, '待司机接单').first()).toBeVisible()
  await failNext(page, phone, { match: 'control/detail/list', effect: 'delay' })
  const asked = page.waitForRequest(/control\/detail\/list/)
  await tap(page, '运输中')
  const late = (await asked).response()
  await tap(page, '待接单')
  await expect(card(page, '待司机接单').first()).toBeVisible()
  await releaseDelayed(page, phone)
  await (await late)!.finished()
  await page.waitForTimeout(300)
  await expect(card(page, '待司机接单').first()).toBeVisible()
})

test('loads of one day are settled together, and only once', async ({ page }) => {
  const phone = await signIn(page)
  const waiting = topPage(page).getByRole('button', { name: /^待结算/ })
  // Whatever they came under, and as many as the seller reads elsewhere.
  await open(page, '/pages-settlement/home/index')
  await expect(waiting).toHaveText(/\d车$/)
  const all = Number(/(\d+)车$/.exec(await waiting.innerText())![1])
  await open(page, '/pages-appointment/settlementList')
  await expect(waiting).toHaveText(`待结算${all}`)
  const settle = topPage(page).getByRole('button', { name: /^去结算\(\d+\)$/ })
  await topPage(page).getByRole('checkbox', { name: '全选', disabled: false }).first().click()
  const trucks = Number(/\d+/.exec(await settle.innerText()))
  await settle.click()
  await expect(topPage(page)).toContainText(`共计${trucks}车`)
  await failNext(page, phone, { match: 'sendSettleInfo' })
  await tap(page, '确认结算')
  await expect(dialog(page)).toContainText('结算确认失败')
  // Whoever goes back has closed it, and is told again how the next try ends.
  await page.goBack()
  await expect(dialog(page)).toBeHidden()
  await failNext(page, phone, { match: 'sendSettleInfo' })
  await tap(page, '确认结算')
  await expect(dialog(page)).toContainText('结算确认失败')
  await answer(page, '关闭')
  await expect(waiting).toHaveText(`待结算${all}`)
  // A look at a sheet, or at a search, leaves what was chosen.
  await topPage(page).getByRole('checkbox', { name: '全选', disabled: false }).first().click()
  await tap(page, '查看结算单详情')
  await expectRoute(page, '/pages-appointment/settlementDetail')
  await page.goBack()
  await settle.click()
  // The truck is settled, though the answer gets lost.
  await failNext(page, phone, { match: 'sendSettleInfo', effect: 'loseResponse' })
  await tap(page, '确认结算')
  await expect(dialog(page)).toContainText('结算确认成功')
  await page.goBack()
  await expectRoute(page, '/pages-appointment/settlementList')
  await expect(waiting).toHaveText(`待结算${all - trucks}`)
  await open(page, '/pages-appointment/settlement')
  await expect(topPage(page)).toContainText('共计0车')
})

test('a sum that the depot has put right since the loads were chosen is asked about before they are settled', async ({ page }) => {
  await signIn(page)
  await open(page, '/pages-appointment/settlementList')
  await topPage(page).getByRole('checkbox', { name: '全选', disabled: false }).nth(1).click()
  await tap(page, /^去结算/)
  const total = topPage(page).locator('.settle-total b').last()
  const before = await total.textContent()
  const corrected = topPage(page).locator('.chosen-load').first().locator('h2')
  const code = await corrected.textContent()
  await page.route('**/control/settlement/list', async (route) => {
    const response = await route.fetch()
    const reply = await response.json()
    const said = JSON.parse(reply.data.data)
    const load = said.settlementList.find((one: { entryRegistrationNo: string }) => one.entryRegistrationNo === code)
    if (load) Object.assign(load, { amountActuallyPaid: '100元', settlementCode: 'NEW' })
    reply.data.data = JSON.stringify(said)
    await route.fulfill({ response, json: reply })
  })
  const sent: unknown[] = []
  page.on('request', (request) => request.url().includes('sendSettleInfo') && sent.push(request.postDataJSON()))
  await tap(page, '确认结算')
  await expect(dialog(page)).toContainText('刚刚有变化')
  await answer(page, '取消')
  expect(sent).toEqual([])
  await expect(total).not.toHaveText(before!)
  // Now it is what the page says.
  await tap(page, '确认结算')
  await expect.poll(() => sent).toEqual([expect.arrayContaining([expect.objectContaining({ settlementCode: 'NEW' })])])
})
