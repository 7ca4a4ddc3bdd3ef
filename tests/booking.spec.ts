// Booking the trucks that bring the grain, from the season to the gate's list.
import { expect } from '@playwright/test'
import type { Page } from '@playwright/test'
import {
  choose,
  expectRoute,
  failNext,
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

/** The form of the season that stands at this place. */
async function openForm(page: Page, season = 0): Promise<void> {
  await open(page, '/pages-appointment/grainSellerIndex')
  await topPage(page).getByRole('button', { name: '我要送粮' }).nth(season).click()
  await expectRoute(page, '/pages-appointment/appointment')
}

const bookingsOf = (page: Page) =>
  page.evaluate(async (mobile) => {
    const headers = { 'X-access-token': JSON.parse(localStorage.token) }
    const reply = await fetch(`/gw/order-center/api/grain/control/detail/listByMobile?mobile=${mobile}`, { headers })
    return ((await reply.json()).data as { mount: number }[]).map(({ mount }) => mount)
  }, DRIVER)

test('the limit refuses what is too much, and the rest is booked, once', async ({ page }) => {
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
  expect(await bookingsOf(page)).toEqual([])

  // A truck carries 35 tonnes at least; what nobody has seen isn't sent.
  await tonnes.fill('20')
  await tap(page, '确认提交')
  await expect(page.getByRole('dialog')).toContainText('总计35吨，请核对后重新提交')
  await page.getByRole('dialog').getByRole('button', { name: '我知道了' }).click()
  await expect(tonnes).toHaveValue('35')
  expect(await bookingsOf(page)).toEqual([])

  // Nothing has arrived.
  await tonnes.fill('40')
  await failNext(page, phone, { match: 'control/save', effect: 'loseRequest' })
  await sendLostRequest(page, 'control/save', () => tap(page, '确认提交'))
  await expect(page.locator('.toast')).toBeVisible(lostResponseTimeout)
  expect(await bookingsOf(page)).toEqual([])
  // The booking is made, and its answer is lost: it is found, though not to the last decimal, and not made again.
  await page.route(/listByMobile/, async (route) => {
    const response = await route.fetch()
    await route.fulfill({ response, body: (await response.text()).replace('"mount":40,', '"mount":40.0000001,') })
  })
  await failNext(page, phone, { match: 'control/save', effect: 'loseResponse' })
  await tap(page, '确认提交')
  await expectRoute(page, '/pages-appointment/appointmentSuccess')
  await page.unrouteAll()
  expect(await bookingsOf(page)).toEqual([40])
  // While the driver is told, the phone may close the app.
  await page.reload()
  await tap(page, '通过短信发送')
  await expect(page.getByRole('dialog')).toContainText('短信已发送')
  // An address that anybody can type says nothing of a booking.
  await page.goto('about:blank')
  await page.goto('/#/pages-appointment/appointmentSuccess')
  await expectRoute(page, '/pages-appointment/appointmentList')
})

test('grain comes under a contract as that contract has it, and no more than is left when it is sent', async ({ page }) => {
  await signIn(page)
  await openForm(page, 1)
  await page.goBack()
  await topPage(page)
    .getByRole('button', { name: /绿通送粮|合同送粮/ })
    .nth(1)
    .click()
  // This contract names no grain; the season there is one of soybeans.
  await tap(page, /Corvyn合同/)
  await expect(topPage(page).locator('.booking__variety')).toHaveText('大豆')
  await page.goBack()
  // Another depot has this one, and has to say what it has registered the seller for.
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
    const ask = async (path: string, body: object) => {
      const headers = { 'X-access-token': JSON.parse(localStorage.token), 'Content-Type': 'application/json' }
      return (await fetch(`/gw/order-center/api/grain/control/${path}`, { method: 'POST', headers, body: JSON.stringify(body) })).json()
    }
    const { summerOrders, plantingInfo } = (await ask('init', {})).data
    const order = summerOrders.find(({ fastTrack }: { fastTrack: string }) => fastTrack === '0')
    const grainSaleBook = { grainType: '4', contractNo: order.orderNo, idCardNum: plantingInfo.farmerInfoList[0].partnersLicenseNum }
    await ask('save', { grainSaleBook, grainSaleBookDetailList: [{ mount: order.undeliveredQuantity - 12, mobile: '13600001111' }] })
  })
  await tap(page, '确认提交')
  await expect(card).toContainText('可回粮12吨')
  await expect(topPage(page)).toContainText('只够再装12吨')
  expect(await bookingsOf(page)).toEqual([])
})

test('the tonnes follow what decides on them, before anything is sent', async ({ page }) => {
  await signIn(page, freshPhone('19973'))
  // Of a right of 2.5 tonnes a truck of corn can be filled, but none of soy.
  await page.route('**/control/init', async (route) => {
    const response = await route.fetch()
    await route.fulfill({ response, body: (await response.text()).replace(/"cerealPointUnused":[\d.]+/, '"cerealPointUnused":2.5') })
  })
  await open(page, '/pages-appointment/hasContract')
  await tap(page, '前往合同列表选择')
  // Nobody guesses what a truck carries.
  await page.route('**/dict/queryByKey', (route) => route.abort())
  await tap(page, /农资绿通/)
  await expect(topPage(page)).toContainText('网络连接不上')
  await page.unroute('**/dict/queryByKey')
  await tap(page, '再试一次')
  await expect(topPage(page).getByLabel('预估装车吨数')).toHaveValue('35')
  await topPage(page).getByLabel('司机电话').fill(DRIVER)

  await choose(page, /回粮品种|玉米/, '大豆')
  await expect(topPage(page)).toContainText('可回30吨大豆')
  await tap(page, '确认提交')
  await tap(page, '我知道了')
  await expectRoute(page, '/pages-appointment/appointmentSuccess')
  expect(await bookingsOf(page)).toEqual([30])
})

test('whoever takes the last of a limit is warned, and only an answer sends the booking', async ({ page }) => {
  await signIn(page)
  await openForm(page, 2)
  await topPage(page).getByLabel('司机电话').fill(DRIVER)
  await tap(page, '确认提交')
  await expectRoute(page, '/pages-appointment/notEnoughAppointment')
  await page.goBack()
  await expectRoute(page, '/pages-appointment/appointment')
  expect(await bookingsOf(page)).toEqual([])

  await tap(page, '确认提交')
  await tap(page, '我知道了')
  await expectRoute(page, '/pages-appointment/appointmentSuccess')
  // Of 23.777 tonnes: what no truck can be booked for isn't offered again.
  expect(await bookingsOf(page)).toEqual([23.77])
  await tap(page, '通过短信发送')
  await expect(page.getByRole('dialog')).toContainText('短信已发送')
  await open(page, '/pages-appointment/grainSellerIndex')
  await expect(topPage(page).locator('.season-card', { hasText: 'Varrow佳木斯公司' })).toContainText('您的可回粮数量不足')
})

test('another driver takes over a booking as it is', async ({ page }) => {
  await signIn(page)
  await open(page, '/pages-appointment/appointmentList')
  const left = () => topPage(page).locator('.seller-card__remaining').innerText()
  await tap(page, /查看预约详情/)
  await tap(page, '变更司机')
  await expectRoute(page, '/pages-appointment/appointment')
  const toldByItsPage = await left()
  await page.goBack()
  await page.goBack()
  // Its tonnes are booked already: what decides on those of a new one isn't needed.
  await page.route('**/dict/queryByKey', (route) => route.abort())
  await topPage(page).getByRole('button', { name: '变更司机' }).first().click()
  await expectRoute(page, '/pages-appointment/appointment')
  expect(await left()).toBe(toldByItsPage)
  await topPage(page).getByLabel('司机电话').fill(DRIVER)
  await tap(page, '确认提交')
  await page.getByRole('dialog').getByRole('button', { name: '确认提交' }).click()
  await expectRoute(page, '/pages-appointment/appointmentSuccess')
  expect(await bookingsOf(page)).toEqual([35])
})

const entries: [who: string, phone: string, as: 'person' | 'enterprise', entry: string, taps: (string | RegExp)[], card: string[]][] = [
  ['an enterprise without a contract', '199', 'enterprise', 'company', ['普通回粮'], []],
  ['an enterprise under a contract', '199', 'enterprise', 'company', ['合同回粮', /三代协议合同/], ['种植专业合作社', '三代协议合同']],
  [
    'an intermediary on the right of a seller',
    '19972',
    'person',
    'intermediary',
    [/冯淑芬/, /帮他送粮/, /特殊绿通/],
    ['冯淑芬', '可享绿通次数'],
  ],
  ['a seller without a season, under a contract', '19973', 'person', 'hasContract', ['前往合同列表选择', /农资绿通/], ['农资订单绿通']],
]
for (const [who, start, as, entry, taps, card] of entries) {
  test(`${who} books a whole truck`, async ({ page }) => {
    await signIn(page, freshPhone(start), as)
    await open(page, `/pages-appointment/${entry}`)
    for (const name of taps) await topPage(page).getByRole('button', { name }).first().click()
    await expectRoute(page, '/pages-appointment/appointment')
    for (const text of card) await expect(topPage(page).locator('.seller-card')).toContainText(text)
    await expect(topPage(page).getByLabel('预估装车吨数')).toHaveValue('35')
    await topPage(page).getByLabel('司机电话').fill(DRIVER)
    await tap(page, '确认提交')
    // Little is left of a farm-input right, whoever has one.
    if (card.includes('农资订单绿通')) await tap(page, '我知道了')
    await expectRoute(page, '/pages-appointment/appointmentSuccess')
    expect(await bookingsOf(page)).toEqual([35])
  })
}

test('an enterprise sends no truck to a depot that nobody has named', async ({ page }) => {
  await signIn(page, undefined, 'enterprise')
  let answer: object = { code: '500', message: '系统维护中', data: {} }
  await page.route('**/control/initCompany', (route) => route.fulfill({ json: answer }))
  await open(page, '/pages-appointment/company')
  await tap(page, /普通回粮/)
  await expect(page.locator('.toast')).toContainText('系统维护中')
  await expectRoute(page, '/pages-appointment/company')

  // It is known by name, and registered nowhere.
  answer = { code: '10000', data: { customerName: '瑞禾粮贸' } }
  await tap(page, /普通回粮/)
  await expectRoute(page, '/pages-appointment/appointment')
  await topPage(page).getByLabel('司机电话').fill(DRIVER)
  await tap(page, '确认提交')
  await expect(page.getByRole('dialog')).toContainText('没有查到您登记的库点和产季')
  expect(await bookingsOf(page)).toEqual([])
})
