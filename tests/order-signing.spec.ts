// From an offered order to its signed contract.
import { expect } from '@playwright/test'
import type { Page } from '@playwright/test'
import { advanceSandbox, expectRoute, failNext, open, readAndSign, signIn, tap, test, topPage } from './helpers'

/** The card of an offered order. */
const offer = (page: Page, company: string, season: string, way = '') =>
  topPage(page)
    .locator('article', { has: page.getByRole('heading', { name: company }) })
    .filter({ hasText: season })
    .filter({ hasText: way })
    .first()

async function chooseSalesman(page: Page, name: string): Promise<void> {
  await topPage(page).getByRole('button', { name: '点击选择业务员' }).click()
  await page.getByRole('searchbox').fill(name)
  await page.getByRole('button', { name }).click()
}

test('an autumn order is filled in, sent once, and signed', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, '/pages-autumn-order/sign/order-list')
  // The next ones come as one gets near the end.
  await topPage(page).locator('article').nth(9).scrollIntoViewIfNeeded()
  await offer(page, 'Varrow巴彦公司', '秋季订单').getByRole('button').click()

  await topPage(page).getByLabel('预计交货数量').first().fill('120')
  const wet = topPage(page).getByLabel('预计交货数量').last()
  await wet.fill('30.5')
  await expect(wet).toHaveValue('30.5')
  await expect(topPage(page).getByText('潮粮交货数量需为整数')).toBeVisible()
  await topPage(page).getByRole('checkbox', { name: '潮粮' }).click()
  await expect(wet).toHaveValue('')
  await chooseSalesman(page, '李海燕')
  await topPage(page).getByLabel('点击提交即代表').check()

  // What was typed outlives a refusal.
  await failNext(page, phone, { match: 'orderSubmit', message: '当前签约人数较多，请稍后再试' })
  await tap(page, '提交')
  await expect(page.getByText('当前签约人数较多')).toBeVisible()
  const orders: string[] = []
  page.on('request', (request) => request.url().includes('orderSubmit') && orders.push(request.postData() ?? ''))
  await topPage(page).getByRole('button', { name: '提交' }).dblclick()
  // Whoever puts it off is led to it the next time.
  await tap(page, '暂不签署')
  await offer(page, 'Varrow巴彦公司', '秋季订单').getByRole('button').click()
  await expect(page.getByRole('dialog')).toContainText(/待签署的订单：\S+ \w+\d{6}/)
  await page.getByRole('dialog').getByRole('button', { name: '去签署' }).click()
  expect(orders).toHaveLength(1)

  await expect(topPage(page).getByText('120吨')).toBeVisible()
  // Signs that mean something in an address stay what they are.
  await topPage(page).getByLabel('详细地址').fill('小区#3栋&orderNo=1 100%')
  await tap(page, '确认真实有效')
  await readAndSign(page, '120吨')

  await expectRoute(page, '/pages-autumn-order/sign/order-list')
  await offer(page, 'Varrow巴彦公司', '秋季订单').getByRole('button').click()
  await expect(page.getByText('不能重复签署')).toBeVisible()
})

test('a summer order is priced, confirmed and signed, and its deposit opens the add-on', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, '/pages-summer-order/order-sign/order/index')
  await offer(page, 'Varrow双城公司', '一口价').getByRole('button').click()

  await topPage(page).getByLabel('签约数量').fill('300')
  // The way back closes the search, not the form.
  await topPage(page).getByRole('button', { name: '点击选择业务员' }).click()
  await expect(page.getByRole('dialog')).toBeVisible()
  await page.goBack()
  await expect(page.getByRole('dialog')).toBeHidden()
  await chooseSalesman(page, '李海燕')
  const next = topPage(page).getByRole('button', { name: '下一步' })
  await topPage(page).getByRole('button', { name: '五常库' }).click()
  await expect(topPage(page).getByLabel('签约数量')).toHaveAccessibleDescription('当前签约库点已达签约上限，请联系相关服务人员')
  await expect(next).toBeDisabled()
  await topPage(page).getByRole('button', { name: '双城库' }).click()
  await next.click()

  await expectRoute(page, '/pages-summer-order/order-sign/sign/sign-confirm')
  await topPage(page).getByRole('switch', { name: '购买Plumyr' }).click()
  await topPage(page).getByLabel('点击提交即代表').check()
  await tap(page, '上一步')
  await expect(topPage(page).getByLabel('签约数量')).toHaveValue('300')
  await next.click()

  await topPage(page).getByRole('switch', { name: '购买Plumyr' }).click()
  await topPage(page).getByLabel('点击提交即代表').check()
  const deposit = await topPage(page)
    .getByText(/^保证金 [\d,.]+元$/)
    .innerText()
  await tap(page, '提交')
  await tap(page, '去签署')
  await expect(topPage(page).getByText(deposit.replace('保证金 ', ''), { exact: true })).toBeVisible()
  await tap(page, '确认真实有效')
  await readAndSign(page, '300吨')

  await expect(topPage(page).getByText('暂未接收到e签宝的签署信息')).toBeVisible()
  await advanceSandbox(page, phone)
  await tap(page, '刷新一下')
  await expect(topPage(page).getByText('保证金暂未全额缴纳')).toBeVisible()

  // Back over the finished form.
  await tap(page, '返回')
  await expectRoute(page, '/pages-summer-order/order-sign/order/index')

  // The backend says what comes before the add-on, and the contract leads there.
  await open(page, '/pages-summer-order/home/index')
  await topPage(page).getByRole('button', { name: '购买Plumyr' }).first().click()
  await expect(page.getByText('保证金暂未全额缴纳，不可购买Plumyr')).toBeVisible()
  await page.getByRole('button', { name: '确定' }).click()
  await tap(page, '缴保证金')
  await tap(page, '我已缴纳')
  await tap(page, '购买Plumyr')
  await topPage(page).getByRole('button', { name: '购买Plumyr' }).first().click()
  await expect(topPage(page).getByLabel('Plumyr数量')).toBeVisible()
})

test('an enterprise finds its futures order after a lost answer, in place of ordering twice', async ({ page }) => {
  await signIn(page, undefined, 'enterprise')
  await open(page, '/pages-autumn-order/autumn-order/index')
  await topPage(page).getByRole('button', { name: '订单签约' }).click()
  await offer(page, 'Varrow巴彦公司', '夏季订单', '期货点价').getByRole('button').click()
  await expect(topPage(page).getByText('企业名称')).toBeVisible()

  await topPage(page).getByLabel('签约数量').fill('330')
  await chooseSalesman(page, '王国强')
  await topPage(page).getByRole('button', { name: '巴彦库' }).click()
  await topPage(page).getByRole('button', { name: '关联合约' }).first().click()
  await tap(page, '下一步')
  await topPage(page).getByLabel('点击提交即代表').check()

  let orders = 0
  await page.route('**/order/orderSubmit', async (route) => {
    orders += 1
    await route.fetch()
    await route.abort()
  })
  await tap(page, '提交')
  await expect(page.getByText('您的订单已经提交成功')).toBeVisible()
  expect(orders).toBe(1)
  await page.getByRole('button', { name: '确定' }).click()

  await expectRoute(page, '/pages-autumn-order/autumn-order/index')
  await topPage(page)
    .locator('article', { hasText: '330' })
    .getByRole('button', { name: /^签 ?署/ })
    .click()
  await expect(topPage(page).getByText('社会信用代码')).toBeVisible()
  await tap(page, '确认真实有效')
  await readAndSign(page, '330吨')
  await expectRoute(page, '/pages-autumn-order/autumn-order/index')
  await expect(topPage(page).locator('article', { hasText: '330' })).toContainText('待审核')
})

for (const [way, call] of [
  ['一口价', 'signWarehouse'],
  ['期货点价', 'getEffectiveBasisDiff'],
]) {
  test(`a summer order by ${way} whose form lay open over night is made at the price that was agreed to`, async ({ page }) => {
    await signIn(page)
    const orders: string[] = []
    page.on('request', (request) => request.url().includes('orderSubmit') && orders.push(request.url()))
    // Yesterday everything cost ten yuan more.
    await page.route(`**/${call}`, async (route) => {
      const reply = await (await route.fetch()).json()
      for (const offered of reply.data) {
        for (const price of ['summerSpotPrice', 'basisDiff', 'provisionalContractPrice']) if (price in offered) offered[price] += 10
      }
      await route.fulfill({ json: reply })
    })
    await open(page, '/pages-autumn-order/sign/order-list')
    await offer(page, 'Varrow巴彦公司', '夏季订单', way).getByRole('button').click()
    await topPage(page).getByLabel('签约数量').fill('330')
    await chooseSalesman(page, '王国强')
    await topPage(page).getByRole('button', { name: '巴彦库' }).click()
    if (way === '期货点价') await topPage(page).getByRole('button', { name: '关联合约' }).first().click()
    await tap(page, '下一步')
    await topPage(page).getByLabel('点击提交即代表').check()

    await page.unroute(`**/${call}`)
    await tap(page, '提交')
    const question = page.getByRole('dialog')
    await expect(question).toContainText('刚刚有变化')
    const [price, deposit] = (await question.innerText()).match(/-?[\d,]+\.\d\d(?=元)/g)!
    await question.getByRole('button', { name: '取消' }).click()
    // The page now says the same, so its button is the yes.
    await expect(topPage(page).getByText(`保证金 ${deposit}元`)).toBeVisible()
    expect(orders).toEqual([])

    await tap(page, '提交')
    await tap(page, '去签署')
    for (const agreed of [`${price}元/吨`, `${deposit}元`])
      await expect(topPage(page).getByText(agreed, { exact: true }).first()).toBeVisible()
    expect(orders).toHaveLength(1)
  })
}

test('contracts and a deposit whose answer got lost are asked for again, not taken for none', async ({ page }) => {
  await signIn(page)
  const lose = (calls: string) => page.route(calls, (route) => route.abort())
  const askAgain = async (calls: string) => {
    const again = topPage(page).getByRole('button', { name: '再试一次' })
    await expect(again).toBeVisible()
    await page.unroute(calls)
    await again.click()
  }
  await open(page, '/pages-autumn-order/sign/order-list')
  await offer(page, 'Varrow巴彦公司', '夏季订单', '期货点价').getByRole('button').click()
  await topPage(page).getByLabel('签约数量').fill('330')
  await chooseSalesman(page, '王国强')

  await lose('**/getEffectiveBasisDiff')
  await topPage(page).getByRole('button', { name: '巴彦库' }).click()
  await askAgain('**/getEffectiveBasisDiff')
  await topPage(page).getByRole('button', { name: '关联合约' }).first().click()

  await lose('**/getConfigByKey')
  await tap(page, '下一步')
  await askAgain('**/getConfigByKey')
  await expect(topPage(page).getByText(/^保证金 [\d,.]+元$/)).toBeVisible()
})

test('a link says nothing of an order and its price', async ({ page }) => {
  await signIn(page)
  const named = 'ruleId=230132&orderMode=1&summerInStockConfigId=90102&basisDiffId=901020'
  await open(page, `/pages-summer-order/order-sign/sign/sign-confirm-futures?${named}&basisDiff=5000&contractCode=c9999`)
  await expect(topPage(page).getByText('没有收到签约数量')).toBeVisible()
  await expect(topPage(page)).not.toContainText(/5,000|c9999/)
})
