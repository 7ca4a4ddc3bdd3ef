// Booking trucks that bring grain to a depot: the limits, the tonnes, the drivers, and lost responses.
import { expect } from '@playwright/test'
import type { Page } from '@playwright/test'
import {
  chooseOption,
  expectRoute,
  failNextRequest,
  freshPhone,
  sendLostRequest,
  open,
  signIn,
  tap,
  test,
  topPage,
  lostResponseTimeout,
} from './helpers'

const DRIVER = '13800001111'

/** Opens the booking form of the season with this index. */
async function openForm(page: Page, seasonIndex = 0): Promise<void> {
  await open(page, '/pages-appointment/grainSellerIndex')
  await topPage(page).getByRole('button', { name: '我要送粮' }).nth(seasonIndex).click()
  await expectRoute(page, '/pages-appointment/appointment')
}

const fetchBookedTonnes = (page: Page) =>
  page.evaluate(async (mobile) => {
    const headers = { 'X-access-token': JSON.parse(localStorage.token) }
    const response = await fetch(`/gw/order-center/api/grain/control/detail/listByMobile?mobile=${mobile}`, { headers })
    return ((await response.json()).data as { mount: number }[]).map(({ mount }) => mount)
  }, DRIVER)

test('a farmer books a truck within the season’s limit, and only once although a response is lost', async ({ page }) => {
  await page.clock.install()
  const phone = await signIn(page)
  await openForm(page)
  const tonnes = topPage(page).getByLabel('预估装车吨数')
  await expect(tonnes).toHaveValue('35')
  await tap(page, '确认提交')
  await expect(topPage(page).getByText('请填写第1个司机电话')).toBeVisible()

  await topPage(page).getByLabel('司机电话').fill(DRIVER)
  await tonnes.fill('900')
  await expect(topPage(page).getByText(/比回粮上限多/)).toBeVisible()
  await tap(page, '确认提交')
  await expect(page.getByRole('dialog')).toContainText('您的可回粮数量不足')
  await page.getByRole('dialog').getByRole('button', { name: '我知道了' }).click()
  expect(await fetchBookedTonnes(page)).toEqual([])

  // The app raises the tonnes to the minimum of 35, and sends nothing until the farmer submits again.
  await tonnes.fill('20')
  await tap(page, '确认提交')
  await expect(page.getByRole('dialog')).toContainText('总计35吨，请核对后重新提交')
  await page.getByRole('dialog').getByRole('button', { name: '我知道了' }).click()
  await expect(tonnes).toHaveValue('35')
  expect(await fetchBookedTonnes(page)).toEqual([])

  // The request is lost, so nothing is booked.
  await tonnes.fill('40')
  await failNextRequest(page, phone, { match: 'control/save', effect: 'loseRequest' })
  await sendLostRequest(page, 'control/save', () => tap(page, '确认提交'))
  await expect(page.locator('.toast')).toBeVisible(lostResponseTimeout)
  expect(await fetchBookedTonnes(page)).toEqual([])
  // The response is lost, but the app finds the booking, although its tonnes are rounded differently, and doesn't send it again.
  await page.route(/listByMobile/, async (route) => {
    const response = await route.fetch()
    await route.fulfill({ response, body: (await response.text()).replace('"mount":40,', '"mount":40.0000001,') })
  })
  await failNextRequest(page, phone, { match: 'control/save', effect: 'loseResponse' })
  await tap(page, '确认提交')
  await expectRoute(page, '/pages-appointment/appointmentSuccess')
  await page.unrouteAll()
  expect(await fetchBookedTonnes(page)).toEqual([40])
  // Reload the page, because the phone may close the app while the farmer contacts the driver.
  await page.reload()
  await tap(page, '通过短信发送')
  await expect(page.getByRole('dialog')).toContainText('短信已发送')
  // If the success page is opened by its URL, no booking was made, so the list opens.
  await page.goto('about:blank')
  await page.goto('/#/pages-appointment/appointmentSuccess')
  await expectRoute(page, '/pages-appointment/appointmentList')
})

test('a farmer books a delivery for a contract, with its grain and at most its current remaining tonnes', async ({ page }) => {
  await signIn(page)
  await openForm(page, 1)
  await page.goBack()
  await topPage(page)
    .getByRole('button', { name: /绿通送粮|合同送粮/ })
    .nth(1)
    .click()
  // This contract has no kind of grain, so the form uses that of the season: soybeans.
  await tap(page, /Corvyn合同/)
  await expect(topPage(page).locator('.booking__variety')).toHaveText('大豆')
  await page.goBack()
  // This contract belongs to another depot, so the form needs the seller's registration there.
  await page.route('**/control/initInfo', (route) => route.abort())
  await tap(page, /夏季订单 XQ/)
  await expect(page.locator('.toast')).toContainText('网络连接不上')
  await expectRoute(page, '/pages-appointment/selectContent')
  await page.unroute('**/control/initInfo')
  await tap(page, /夏季订单 XQ/)
  const card = topPage(page).locator('.seller-card')
  await expect(card).toContainText('合同回粮夏季订单')
  await expect(card).not.toContainText('产季送粮码')
  await expect(topPage(page).locator('.booking__variety')).toHaveText('玉米')

  await topPage(page).getByLabel('司机电话').fill(DRIVER)
  await page.evaluate(async () => {
    const post = async (path: string, body: object) => {
      const headers = { 'X-access-token': JSON.parse(localStorage.token), 'Content-Type': 'application/json' }
      return (await fetch(`/gw/order-center/api/grain/control/${path}`, { method: 'POST', headers, body: JSON.stringify(body) })).json()
    }
    const { summerOrders, plantingInfo } = (await post('init', {})).data
    const order = summerOrders.find(({ fastTrack }: { fastTrack: string }) => fastTrack === '0')
    const grainSaleBook = { grainType: '4', contractNo: order.orderNo, idCardNum: plantingInfo.farmerInfoList[0].partnersLicenseNum }
    await post('save', { grainSaleBook, grainSaleBookDetailList: [{ mount: order.undeliveredQuantity - 12, mobile: '13600001111' }] })
  })
  await tap(page, '确认提交')
  await expect(card).toContainText('可回粮12吨')
  await expect(topPage(page)).toContainText('只够再装12吨')
  expect(await fetchBookedTonnes(page)).toEqual([])
})

test('the tonnes are adjusted to the kind of grain and the permit before the booking is sent', async ({ page }) => {
  await signIn(page, freshPhone('19973'))
  // The remaining quota is 2.5 tonnes of farm inputs. It allows the delivery of a whole truck of corn, but not of soybeans.
  await page.route('**/control/init', async (route) => {
    const response = await route.fetch()
    await route.fulfill({ response, body: (await response.text()).replace(/"cerealPointUnused":[\d.]+/, '"cerealPointUnused":2.5') })
  })
  await open(page, '/pages-appointment/hasContract')
  await tap(page, '前往合同列表选择')
  // Without the settings for the tonnes, the form offers a retry.
  await page.route('**/dict/queryByKey', (route) => route.abort())
  await tap(page, /农资绿通/)
  await expect(topPage(page)).toContainText('网络连接不上')
  await page.unroute('**/dict/queryByKey')
  await tap(page, '再试一次')
  await expect(topPage(page).getByLabel('预估装车吨数')).toHaveValue('35')
  await topPage(page).getByLabel('司机电话').fill(DRIVER)

  await chooseOption(page, /回粮品种|玉米/, '大豆')
  await expect(topPage(page)).toContainText('可回30吨大豆')
  await tap(page, '确认提交')
  await tap(page, '我知道了')
  await expectRoute(page, '/pages-appointment/appointmentSuccess')
  expect(await fetchBookedTonnes(page)).toEqual([30])
})

test('a booking that uses up the limit is sent only after the farmer confirms the warning', async ({ page }) => {
  await signIn(page)
  await openForm(page, 2)
  await topPage(page).getByLabel('司机电话').fill(DRIVER)
  await tap(page, '确认提交')
  await expectRoute(page, '/pages-appointment/notEnoughAppointment')
  await page.goBack()
  await expectRoute(page, '/pages-appointment/appointment')
  expect(await fetchBookedTonnes(page)).toEqual([])

  await tap(page, '确认提交')
  await tap(page, '我知道了')
  await expectRoute(page, '/pages-appointment/appointmentSuccess')
  // The limit was 23.777 tonnes. The rest is too small for a booking, so the season counts as used up.
  expect(await fetchBookedTonnes(page)).toEqual([23.77])
  await tap(page, '通过短信发送')
  await expect(page.getByRole('dialog')).toContainText('短信已发送')
  await open(page, '/pages-appointment/grainSellerIndex')
  await expect(topPage(page).locator('.season-card', { hasText: 'Varrow佳木斯公司' })).toContainText('您的可回粮数量不足')
})

test('a farmer changes the driver of a booking, and its tonnes stay the same', async ({ page }) => {
  await signIn(page)
  await open(page, '/pages-appointment/appointmentList')
  const readQuota = () => topPage(page).locator('.seller-card__remaining').innerText()
  await tap(page, /查看预约详情/)
  await tap(page, '变更司机')
  await expectRoute(page, '/pages-appointment/appointment')
  const quotaFromDetailPage = await readQuota()
  await page.goBack()
  await page.goBack()
  // The tonnes of an existing booking stay the same, so the settings for them aren't needed.
  await page.route('**/dict/queryByKey', (route) => route.abort())
  await topPage(page).getByRole('button', { name: '变更司机' }).first().click()
  await expectRoute(page, '/pages-appointment/appointment')
  expect(await readQuota()).toBe(quotaFromDetailPage)
  await topPage(page).getByLabel('司机电话').fill(DRIVER)
  await tap(page, '确认提交')
  await page.getByRole('dialog').getByRole('button', { name: '确认提交' }).click()
  await expectRoute(page, '/pages-appointment/appointmentSuccess')
  expect(await fetchBookedTonnes(page)).toEqual([35])
})

const bookers: [
  who: string,
  phonePrefix: string,
  identity: 'person' | 'enterprise',
  startPage: string,
  taps: (string | RegExp)[],
  sellerTexts: string[],
][] = [
  ['an enterprise without a contract', '199', 'enterprise', 'company', ['普通回粮'], []],
  ['an enterprise with a contract', '199', 'enterprise', 'company', ['合同回粮', /三代协议合同/], ['种植专业合作社', '三代协议合同']],
  [
    'an intermediary with the green channel permit of a seller',
    '19972',
    'person',
    'intermediary',
    [/冯淑芬/, /帮他送粮/, /特殊绿通/],
    ['冯淑芬', '可享绿通次数'],
  ],
  ['a seller with a contract, but without a season', '19973', 'person', 'hasContract', ['前往合同列表选择', /农资绿通/], ['农资订单绿通']],
]
for (const [who, phonePrefix, identity, startPage, taps, sellerTexts] of bookers) {
  test(`${who} books a whole truck`, async ({ page }) => {
    await signIn(page, freshPhone(phonePrefix), identity)
    await open(page, `/pages-appointment/${startPage}`)
    for (const name of taps) await topPage(page).getByRole('button', { name }).first().click()
    await expectRoute(page, '/pages-appointment/appointment')
    for (const text of sellerTexts) await expect(topPage(page).locator('.seller-card')).toContainText(text)
    await expect(topPage(page).getByLabel('预估装车吨数')).toHaveValue('35')
    await topPage(page).getByLabel('司机电话').fill(DRIVER)
    await tap(page, '确认提交')
    // The quota for farm inputs is almost used up, so the form shows a warning.
    if (sellerTexts.includes('农资订单绿通')) await tap(page, '我知道了')
    await expectRoute(page, '/pages-appointment/appointmentSuccess')
    expect(await fetchBookedTonnes(page)).toEqual([35])
  })
}

test('an enterprise that isn’t registered at a depot can’t book a truck', async ({ page }) => {
  await signIn(page, undefined, 'enterprise')
  let reply: object = { code: '500', message: '系统维护中', data: {} }
  await page.route('**/control/initCompany', (route) => route.fulfill({ json: reply }))
  await open(page, '/pages-appointment/company')
  await tap(page, /普通回粮/)
  await expect(page.locator('.toast')).toContainText('系统维护中')
  await expectRoute(page, '/pages-appointment/company')

  // The reply contains the enterprise's name, but neither a depot nor a season.
  reply = { code: '10000', data: { customerName: '瑞禾粮贸' } }
  await tap(page, /普通回粮/)
  await expectRoute(page, '/pages-appointment/appointment')
  await topPage(page).getByLabel('司机电话').fill(DRIVER)
  await tap(page, '确认提交')
  await expect(page.getByRole('dialog')).toContainText('没有查到您登记的库点和产季')
  expect(await fetchBookedTonnes(page)).toEqual([])
})
