// Farmers order farm inputs in the mall, pay and pick them up. They sign a notice before the pickup and a confirmation after it.
import { expect } from '@playwright/test'
import type { Page } from '@playwright/test'
import { advanceSandbox, signInByCode, expectRoute, failNextRequest, freshPhone, open, readAndSign, signIn, test, topPage } from './helpers'

/**
 * The route /pages-shop/home also leads here.
 */
const ordersRoute = '/pages-shop/order/index'
const tapInDialog = (page: Page, name: string) => page.getByRole('dialog').getByRole('button', { name }).click()

/** Reads and signs a document, and returns to the orders. */
async function signDocument(page: Page, title: string): Promise<void> {
  await readAndSign(page, title)
  // The steps that follow look for the order, so they must not start while the document is still
  // open.
  await expectRoute(page, ordersRoute)
}

/** Confirms the payment in the simulated WeChat, and waits until the mall knows about it. */
async function pay(page: Page): Promise<void> {
  // Starts waiting before the click, so that a quick response isn't missed. Callers may reload or
  // leave the page as soon as pay returns.
  const payment = page.waitForResponse(/mall-paid/)
  // Without exact, '支付' would also match a longer label such as '去Selvane支付'.
  await page.getByRole('button', { name: '支付', exact: true }).click()
  await payment
}

// Follows one order from the mall to the signed receipt. Each stage needs the one before it, and
// the order number read at the start finds the order throughout.
test('a farmer orders seed, pays, picks it up and signs for it', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, '/pages-shop/index')
  // The locator looks for the iframe anew at each use, so it still works after the reload and
  // after the mall has been left and opened again.
  const mall = topPage(page).frameLocator('iframe')
  await mall.getByText('先玉335玉米种').click()
  await mall.getByRole('button', { name: '提交订单' }).click()
  // Removing the label leaves the bare number, so '订单号 NZ1' becomes 'NZ1'. It has to be read
  // before the page is left.
  const orderNo = (await mall.getByText('订单号').innerText()).replace('订单号 ', '')
  // A farmer who pays later opens the mall from the order.
  await page.goto('/#/pages-shop/home')
  await topPage(page).locator('article', { hasText: orderNo }).getByRole('button', { name: '去Selvane支付' }).click()
  await mall.locator('.item', { hasText: orderNo }).getByRole('button', { name: '去支付' }).click()
  await pay(page)
  // A reload must not start the payment again.
  await expect(topPage(page).getByText('请在微信中完成支付')).toBeVisible()
  await page.reload()
  await expect(mall.getByText('先玉335玉米种')).toBeVisible()

  await page.goto('/#/pages-shop/home')
  await expectRoute(page, ordersRoute)
  // Searched for again at each use, so this constant follows the order through the payments, tab
  // changes and signatures below.
  const order = topPage(page).locator('article', { hasText: orderNo })
  await expect(order).toContainText('已预付')
  await expect(order).toContainText('先玉335玉米种 4500粒/袋')
  // The farmer has to pay the rest before the pickup. The order links to the payment.
  await topPage(page).getByRole('tab', { name: '我要提货' }).click()
  await order.getByRole('button', { name: '去Selvane支付' }).click()
  await mall.locator('.item', { hasText: orderNo }).getByRole('button', { name: '去支付' }).click()
  await pay(page)
  await expect(topPage(page).getByText('请在微信中完成支付')).toBeVisible()
  await page.goto('/#/pages-shop/home')
  await topPage(page).getByRole('tab', { name: '我要提货' }).click()
  // The order has no pickup yet, so the single section counted further down must be the one
  // created here.
  await expect(order).toContainText('暂无提货明细')

  await order.getByText('+ 新增提货明细').click()
  const form = page.getByRole('dialog', { name: '新增提货明细' })
  // Zero is refused with a message, and the form stays open for the correction to 10.
  await form.getByLabel('提货数量').fill('0')
  await form.getByRole('button', { name: '确认' }).click()
  await expect(page.getByText('提货数量必须大于0')).toBeVisible()
  await form.getByLabel('提货数量').fill('10')
  await form.getByRole('button', { name: '最晚提货时间' }).click()
  // Accepts the date that the picker offers, so the test doesn't depend on a certain day.
  await page.getByRole('dialog', { name: '最晚提货时间' }).getByRole('button', { name: '确认' }).click()
  // If the response gets lost, the app must not create a second pickup.
  await failNextRequest(page, phone, { match: 'saveOrUpdate', effect: 'loseResponse' })
  await form.getByRole('button', { name: '确认' }).click()
  await expect(form).toBeHidden()
  // No section would mean that the pickup was lost, and two that the app had saved it twice.
  await expect(order.locator('section')).toHaveCount(1)
  await expect(order).toContainText('10袋')

  await order.getByText('签署提货通知函').click()
  await expect(page.getByText('您的业务员是 赵国强 电话 13800451003')).toBeVisible()
  await tapInDialog(page, '去签署')
  await signDocument(page, '提货通知函')
  await expect(order).toContainText('待审批')
  // Four steps bring the pickup from '待审批' to the point where the farmer can confirm the receipt.
  for (let step = 0; step < 4; step++) await advanceSandbox(page, phone)
  // Leaving the tab and returning to it makes the list show what the four steps have changed.
  await topPage(page).getByRole('tab', { name: '订单台账' }).click()
  await topPage(page).getByRole('tab', { name: '我要提货' }).click()
  await order.getByText('配送日志').click()
  await expect(order.locator('li')).toHaveCount(2)
  await order.getByRole('button', { name: '确认收货' }).click()
  await tapInDialog(page, '确定')
  // Confirming the receipt brings up a second document. The order is expected to be finished once
  // it is signed.
  await order.getByRole('button', { name: '待签署' }).click()
  await signDocument(page, '收货确认函')
  await expect(order).toContainText('已完成')
  // The order earned its points with the payment. They become valid when the farmer has signed for the goods.
  await open(page, '/pages-shop/pointsHistory')
  await expect(topPage(page).locator('article', { hasText: orderNo })).toContainText('+13')
  // The last test reads 915 for a user without this order, so the order's 13 points aren't among
  // those still waiting.
  await expect(topPage(page).getByText('您有915积分尚未生效')).toBeVisible()
})

test('a farmer repeats a failed payment, and the order is paid when they return to it', async ({ page }) => {
  await signIn(page)
  await open(page, ordersRoute)
  await topPage(page).getByRole('tab', { name: '我要提货' }).click()
  const order = topPage(page).locator('article', { hasText: '支付失败' })
  // The order was found by its failed state, which the payment will change, so its number is read
  // now for the later searches. Without a number that begins with NZ, the test stops here.
  const orderNo = /NZ\d+/.exec(await order.innerText())![0]
  await order.getByRole('button', { name: '查看订单' }).click()
  const details = page.getByRole('dialog', { name: '订单详情' })
  await details.getByRole('button', { name: '去Selvane支付' }).click()
  await topPage(page).frameLocator('iframe').locator('.item', { hasText: orderNo }).getByRole('button', { name: '去支付' }).click()
  await pay(page)
  await expect(topPage(page).getByText('请在微信中完成支付')).toBeVisible()
  // Two steps back pass through the mall and end at the orders, where the details are expected to
  // be open again.
  await page.goBack()
  await page.goBack()
  await expect(details.getByRole('button', { name: '查看合同文本' })).toBeVisible()
  // Comes after the check for the contract button, because a count of 0 would also pass while the
  // dialog is still missing.
  await expect(details.getByRole('button', { name: '去Selvane支付' })).toHaveCount(0)
  await expect(topPage(page).locator('article', { hasText: orderNo })).toContainText('已预付')
})

test('a farmer changes the quantity of a pickup, which keeps its address, and other pickups don’t change', async ({ page }) => {
  await signIn(page)
  await open(page, ordersRoute)
  await topPage(page).getByRole('tab', { name: '我要提货' }).click()
  const order = topPage(page).locator('article', { hasText: '黑农84大豆种' })
  await expect(order.locator('section')).toHaveCount(1)
  // Read before any change, to be compared with the address in the form and in the list later.
  const address = await order.locator('section p').first().innerText()

  // Matches only the end of the title, so it fits the dialog for a new pickup as well as the one
  // for an edited pickup.
  const form = page.getByRole('dialog', { name: /提货明细$/ })
  // Returns only when the form is hidden, so the caller can go on with the list.
  const chooseDateAndSave = async () => {
    await form.getByRole('button', { name: '最晚提货时间' }).click()
    await page.getByRole('dialog', { name: '最晚提货时间' }).getByRole('button', { name: '确认' }).click()
    await form.getByRole('button', { name: '确认' }).click()
    await expect(form).toBeHidden()
  }
  // Adds the pickup that must stay unchanged later. The order had one section, so the new one is
  // nth(1).
  await order.getByText('+ 新增提货明细').click()
  await form.getByLabel('提货数量').fill('5')
  await chooseDateAndSave()
  // The list of pickup sites shows full addresses.
  await order.locator('section').nth(1).getByText('编辑').click()
  await form.getByRole('button', { name: '提货地点' }).click()
  const site = page.getByRole('dialog', { name: '选择提货地点' }).getByRole('radio').last()
  // The test doesn't know the sites, so it reads the address before the click, while the dialog is
  // certainly open.
  const otherAddress = await site.innerText()
  await site.click()
  await chooseDateAndSave()
  await expect(order.locator('section').nth(1)).toContainText(otherAddress)
  // Taken after the second pickup has its final address and before the first one is edited.
  const otherPickup = await order.locator('section').nth(1).innerText()

  // The address book no longer contains this address, but the pickup keeps it.
  await order.locator('section').first().getByText('编辑').click()
  // toHaveText with a string compares the whole text, so a shortened address would fail.
  await expect(form.getByRole('button', { name: '提货地点' })).toHaveText(address)
  // 16 is one above the limit and 15 is the limit itself, so both sides of the boundary are
  // tested.
  await form.getByLabel('提货数量').fill('16')
  await form.getByRole('button', { name: '确认' }).click()
  await expect(page.getByText('最多还可以提15袋')).toBeVisible()
  await page.getByRole('button', { name: '我知道了' }).click()
  await form.getByLabel('提货数量').fill('15')
  await chooseDateAndSave()
  await expect(order.locator('section').first()).toContainText('15袋')
  await expect(order.locator('section').first()).toContainText(address)
  // Compares everything the second pickup shows, so a change to its quantity, date or address
  // would be noticed.
  expect(await order.locator('section').nth(1).innerText()).toBe(otherPickup)
})

test('the filter finds a finished order that isn’t on the loaded pages of the list', async ({ page }) => {
  await signIn(page)
  await open(page, ordersRoute)
  // page.request shares the page's cookies but doesn't add the app's own header, so the token is
  // read from the storage.
  const headers = { 'X-access-token': await page.evaluate(() => JSON.parse(localStorage.token)) }
  const post = async (path: string, data: object) => (await (await page.request.post(`/gw/sandbox/${path}`, { headers, data })).json()).data
  // The list loads 10 orders at first. Ten new ones fill that page and push the finished order off
  // it.
  for (let count = 0; count < 10; count++) {
    const { orderNo } = await post('mall-order', { productId: '1001', bags: 10 })
    // This is the call that pay waits for. The order number goes behind 'prepay_id='.
    await post('mall-paid', { package: `prepay_id=${orderNo}` })
  }
  await topPage(page).getByRole('tab', { name: '我要提货' }).click()
  await expect(topPage(page).locator('article')).toHaveCount(10)
  // A filter that searched only the ten loaded orders would find nothing here.
  await topPage(page).getByRole('radio', { name: '已完成' }).click()
  await expect(topPage(page).getByText('我的收货确认函')).toBeVisible()
})

test('a guest looks around the mall, signs in to order, and continues with the same product', async ({ page }) => {
  await open(page, '/pages-shop/index')
  const mall = topPage(page).frameLocator('iframe')
  await expect(mall.getByText('您还没有登录')).toBeVisible()
  await mall.getByText('绥粳18水稻种').click()
  await mall.getByRole('button', { name: '提交订单' }).click()
  await expectRoute(page, '/platforms/app-plus/login')
  await signInByCode(page, freshPhone())
  // After the first sign-in with a new number, an entry of this list has to be chosen before the
  // app returns to the mall.
  await topPage(page).getByRole('listitem').first().getByRole('button').click()
  await expectRoute(page, '/pages-shop/index')
  await expect(mall.getByText('您还没有登录')).toBeHidden()
  // The product is still selected, so the order can be submitted without looking for it again.
  await expect(mall.getByText('绥粳18水稻种')).toBeVisible()
  await mall.getByRole('button', { name: '提交订单' }).click()
  await expect(mall.getByText('订单已提交')).toBeVisible()
})

test('the mall opens only after the user’s record has loaded', async ({ page }) => {
  await signIn(page)
  // Only this request fails, so the test shows that the mall waits for this one response.
  await page.route('**/getCurrentUserPersonal', (route) => route.abort())
  await open(page, '/pages-shop/index')
  await expect(topPage(page).getByText('网络连接不上')).toBeVisible()
  await page.unroute('**/getCurrentUserPersonal')
  await topPage(page).getByRole('button', { name: '再试一次' }).click()
  // The iframe gets isRealName in its address, so the value must be known before the mall opens.
  await expect(topPage(page).locator('iframe')).toHaveAttribute('src', /isRealName=true/)
})

test('a farmer sees which points aren’t valid yet, and filters points by kind', async ({ page }) => {
  // A fresh number keeps orders from other tests out of the points counted here.
  await signIn(page, freshPhone())
  await open(page, '/pages-shop/pointsHistory')
  await expect(topPage(page).getByText('您有915积分尚未生效')).toBeVisible()
  await topPage(page).getByRole('radio', { name: '积分返还' }).click()
  // The single entry shows that the filter hides the others, and +80 that it kept the right one.
  await expect(topPage(page).locator('article')).toHaveCount(1)
  await expect(topPage(page).locator('article')).toContainText('+80')
})
