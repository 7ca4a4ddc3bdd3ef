// Farm inputs from the mall: ordered, paid, fetched, and signed for twice.
import { expect, test } from '@playwright/test'
import type { Page } from '@playwright/test'
import { advanceSandbox, signInByCode, expectRoute, failNext, freshPhone, open, readAndSign, signIn, topPage } from './helpers'

const orders = '/pages-shop/order/index'
const answer = (page: Page, name: string) => page.getByRole('dialog').getByRole('button', { name }).click()

/** Reads the letter, signs it at the signing service, and comes back to the orders. */
async function signLetter(page: Page, title: string): Promise<void> {
  await readAndSign(page, title)
  await expectRoute(page, orders)
}

test('an order goes from the mall to its second signed letter', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, '/pages-shop/index')
  const mall = topPage(page).frameLocator('iframe')
  await mall.getByText('先玉335玉米种').click()
  await mall.getByRole('button', { name: '提交订单' }).click()
  const orderNo = (await mall.getByText('订单号').innerText()).replace('订单号 ', '')
  // Whoever pays later finds the way back to the mall from the order.
  await page.goto('/#/pages-shop/home')
  await topPage(page).locator('article', { hasText: orderNo }).getByRole('button', { name: '去Selvane支付' }).click()
  await mall.locator('.item', { hasText: orderNo }).getByRole('button', { name: '去支付' }).click()
  await page.getByRole('button', { name: '支付', exact: true }).click()
  // A reload doesn't ask to pay again.
  await expect(topPage(page).getByText('请在微信中完成支付')).toBeVisible()
  await page.reload()
  await expect(mall.getByText('先玉335玉米种')).toBeVisible()

  await page.goto('/#/pages-shop/home')
  await expectRoute(page, orders)
  const order = topPage(page).locator('article', { hasText: orderNo })
  await expect(order).toContainText('已预付')
  await expect(order).toContainText('先玉335玉米种 4500粒/袋')
  // Nothing is fetched before the rest is paid, and the order leads there.
  await topPage(page).getByRole('tab', { name: '我要提货' }).click()
  await order.getByRole('button', { name: '去Selvane支付' }).click()
  await mall.locator('.item', { hasText: orderNo }).getByRole('button', { name: '去支付' }).click()
  await page.getByRole('button', { name: '支付', exact: true }).click()
  await expect(topPage(page).getByText('请在微信中完成支付')).toBeVisible()
  await page.goto('/#/pages-shop/home')
  await topPage(page).getByRole('tab', { name: '我要提货' }).click()
  await expect(order).toContainText('暂无提货明细')

  // The answer is lost: there is one pickup all the same.
  await order.getByText('+ 新增提货明细').click()
  const form = page.getByRole('dialog', { name: '新增提货明细' })
  await form.getByLabel('提货数量').fill('0')
  await form.getByRole('button', { name: '确认' }).click()
  await expect(page.getByText('提货数量必须大于0')).toBeVisible()
  await form.getByLabel('提货数量').fill('10')
  await form.getByRole('button', { name: '最晚提货时间' }).click()
  await page.getByRole('dialog', { name: '最晚提货时间' }).getByRole('button', { name: '确认' }).click()
  await failNext(page, phone, { match: 'saveOrUpdate', effect: 'loseResponse' })
  await form.getByRole('button', { name: '确认' }).click()
  await expect(form).toBeHidden()
  await expect(order.locator('section')).toHaveCount(1)
  await expect(order).toContainText('10袋')

  await order.getByText('签署提货通知函').click()
  await expect(page.getByText('您的业务员是 赵国强 电话 13800451003')).toBeVisible()
  await answer(page, '去签署')
  await signLetter(page, '提货通知函')
  await expect(order).toContainText('待审批')
  for (let step = 0; step < 4; step++) await advanceSandbox(page, phone)
  await topPage(page).getByRole('tab', { name: '订单台账' }).click()
  await topPage(page).getByRole('tab', { name: '我要提货' }).click()
  await order.getByText('配送日志').click()
  await expect(order.locator('li')).toHaveCount(2)
  await order.getByRole('button', { name: '确认收货' }).click()
  await answer(page, '确定')
  await order.getByRole('button', { name: '待签署' }).click()
  await signLetter(page, '收货确认函')
  await expect(order).toContainText('已完成')
  // Its points came with the payment, and count from now on.
  await open(page, '/pages-shop/pointsHistory')
  await expect(topPage(page).locator('article', { hasText: orderNo })).toContainText('+13')
  await expect(topPage(page).getByText('您有915积分尚未生效')).toBeVisible()
})

test('a payment that failed is made again, and whoever comes back from it finds the order paid', async ({ page }) => {
  await signIn(page)
  await open(page, orders)
  await topPage(page).getByRole('tab', { name: '我要提货' }).click()
  const order = topPage(page).locator('article', { hasText: '支付失败' })
  const orderNo = /NZ\d+/.exec(await order.innerText())![0]
  await order.getByRole('button', { name: '去Selvane支付' }).click()
  await topPage(page).frameLocator('iframe').locator('.item', { hasText: orderNo }).getByRole('button', { name: '去支付' }).click()
  await page.getByRole('button', { name: '支付', exact: true }).click()
  await expect(topPage(page).getByText('请在微信中完成支付')).toBeVisible()
  await page.goBack()
  await page.goBack()
  await expect(topPage(page).locator('article', { hasText: orderNo })).toContainText('已预付')
})

test('a pickup that is changed keeps its address, and leaves the others alone', async ({ page }) => {
  await signIn(page)
  await open(page, orders)
  await topPage(page).getByRole('tab', { name: '我要提货' }).click()
  const order = topPage(page).locator('article', { hasText: '黑农84大豆种' })
  await expect(order.locator('section')).toHaveCount(1)
  const place = await order.locator('section p').first().innerText()

  const form = page.getByRole('dialog', { name: /提货明细$/ })
  const choose = async () => {
    await form.getByRole('button', { name: '最晚提货时间' }).click()
    await page.getByRole('dialog', { name: '最晚提货时间' }).getByRole('button', { name: '确认' }).click()
    await form.getByRole('button', { name: '确认' }).click()
    await expect(form).toBeHidden()
  }
  await order.getByText('+ 新增提货明细').click()
  await form.getByLabel('提货数量').fill('5')
  await choose()
  // Another place is chosen by its whole address.
  await order.locator('section').nth(1).getByText('编辑').click()
  await form.getByRole('button', { name: '提货地点' }).click()
  const site = page.getByRole('dialog', { name: '选择提货地点' }).getByRole('radio').last()
  const address = await site.innerText()
  await site.click()
  await choose()
  await expect(order.locator('section').nth(1)).toContainText(address)
  const other = await order.locator('section').nth(1).innerText()

  // Its address has left the book.
  await order.locator('section').first().getByText('编辑').click()
  await expect(form.getByRole('button', { name: '提货地点' })).toHaveText(place)
  await form.getByLabel('提货数量').fill('16')
  await form.getByRole('button', { name: '确认' }).click()
  await expect(page.getByText('最多还可以提15袋')).toBeVisible()
  await page.getByRole('button', { name: '我知道了' }).click()
  await form.getByLabel('提货数量').fill('15')
  await choose()
  await expect(order.locator('section').first()).toContainText('15袋')
  await expect(order.locator('section').first()).toContainText(place)
  expect(await order.locator('section').nth(1).innerText()).toBe(other)
})

test('a finished order is found though it stands on a page to come', async ({ page }) => {
  await signIn(page)
  await open(page, orders)
  const headers = { 'X-access-token': await page.evaluate(() => JSON.parse(localStorage.token)) }
  const ask = async (path: string, data: object) => (await (await page.request.post(`/gw/sandbox/${path}`, { headers, data })).json()).data
  for (let count = 0; count < 10; count++) {
    const { orderNo } = await ask('mall-order', { productId: '1001', bags: 10 })
    await ask('mall-paid', { package: `prepay_id=${orderNo}` })
  }
  await topPage(page).getByRole('tab', { name: '我要提货' }).click()
  await expect(topPage(page).locator('article')).toHaveCount(10)
  await topPage(page).getByRole('radio', { name: '已完成' }).click()
  await expect(topPage(page).getByText('我的收货确认函')).toBeVisible()
})

test('a guest looks round the mall, and signs in to order', async ({ page }) => {
  await open(page, '/pages-shop/index')
  const mall = topPage(page).frameLocator('iframe')
  await expect(mall.getByText('您还没有登录')).toBeVisible()
  await mall.getByText('绥粳18水稻种').click()
  await mall.getByRole('button', { name: '提交订单' }).click()
  await expectRoute(page, '/platforms/app-plus/login')
  await signInByCode(page, freshPhone())
  await topPage(page).getByRole('listitem').first().getByRole('button').click()
  await expectRoute(page, '/pages-shop/index')
  // Whoever has signed in goes on with what they were about to order.
  await expect(mall.getByText('您还没有登录')).toBeHidden()
  await expect(mall.getByText('绥粳18水稻种')).toBeVisible()
  await mall.getByRole('button', { name: '提交订单' }).click()
  await expect(mall.getByText('订单已提交')).toBeVisible()
})

test('the mall hears of nobody who isn’t known yet', async ({ page }) => {
  await signIn(page)
  await page.route('**/getCurrentUserPersonal', (route) => route.abort())
  await open(page, '/pages-shop/index')
  await expect(topPage(page).getByText('网络连接不上')).toBeVisible()
  await page.unroute('**/getCurrentUserPersonal')
  await topPage(page).getByRole('button', { name: '再试一次' }).click()
  await expect(topPage(page).locator('iframe')).toHaveAttribute('src', /isRealName=true/)
})

test('points name what is not in effect yet, and are told apart by their kind', async ({ page }) => {
  await signIn(page, freshPhone())
  await open(page, '/pages-shop/pointsHistory')
  await expect(topPage(page).getByText('您有915积分尚未生效')).toBeVisible()
  await topPage(page).getByRole('radio', { name: '积分返还' }).click()
  await expect(topPage(page).locator('article')).toHaveCount(1)
  await expect(topPage(page).locator('article')).toContainText('+80')
})
