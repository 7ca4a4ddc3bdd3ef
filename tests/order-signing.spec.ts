// From the offer of an order to the signed contract.
import { expect } from '@playwright/test'
import type { Page } from '@playwright/test'
import { advanceSandbox, expectRoute, failNextRequest, open, readAndSign, signIn, tap, test, topPage } from './helpers'

/**
 * The inner heading locator starts from the page but is matched within each article. The filters
 * narrow the cards one after the other, and first() takes the topmost of those left, since a click
 * on several matches would throw.
 */
const offerCard = (page: Page, company: string, season: string, pricing = '') =>
  topPage(page)
    .locator('article', { has: page.getByRole('heading', { name: company }) })
    .filter({ hasText: season })
    .filter({ hasText: pricing })
    .first()

/**
 * The search field and its results are looked up in the whole page, not in the top page, because
 * the search opens as a dialog above the form.
 */
async function chooseSalesman(page: Page, name: string): Promise<void> {
  await topPage(page).getByRole('button', { name: '点击选择业务员' }).click()
  await page.getByRole('searchbox').fill(name)
  await page.getByRole('button', { name }).click()
}

test('a farmer places an autumn order once despite a double tap, and signs it', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, '/pages-autumn-order/sign/order-list')
  // Scrolling loads more offers.
  await topPage(page).locator('article').nth(9).scrollIntoViewIfNeeded()
  await offerCard(page, 'Varrow巴彦公司', '秋季订单').getByRole('button').click()

  await topPage(page).getByLabel('预计交货数量').first().fill('120')
  const wetTonnes = topPage(page).getByLabel('预计交货数量').last()
  // The fraction stays in the field next to the error. Switching off this kind of grain then
  // empties the field, so only the 120 tonnes are ordered.
  await wetTonnes.fill('30.5')
  await expect(wetTonnes).toHaveValue('30.5')
  await expect(topPage(page).getByText('潮粮交货数量需为整数')).toBeVisible()
  await topPage(page).getByRole('checkbox', { name: '潮粮' }).click()
  await expect(wetTonnes).toHaveValue('')
  await chooseSalesman(page, '李海燕')
  await topPage(page).getByLabel('点击提交即代表').check()

  // After a refusal the input is still there.
  await failNextRequest(page, phone, { match: 'orderSubmit', message: '当前签约人数较多，请稍后再试' })
  await tap(page, '提交')
  await expect(page.getByText('当前签约人数较多')).toBeVisible()
  const orderRequests: string[] = []
  // The listener starts after the refused attempt, so that one isn't counted.
  page.on('request', (request) => request.url().includes('orderSubmit') && orderRequests.push(request.postData() ?? ''))
  await topPage(page).getByRole('button', { name: '提交' }).dblclick()
  // If the farmer postpones signing, the same offer later leads to the unsigned order.
  await tap(page, '暂不签署')
  await offerCard(page, 'Varrow巴彦公司', '秋季订单').getByRole('button').click()
  // The pattern wants a word, a space and an order number that ends in six digits after at least
  // one other character.
  await expect(page.getByRole('dialog')).toContainText(/待签署的订单：\S+ \w+\d{6}/)
  await page.getByRole('dialog').getByRole('button', { name: '去签署' }).click()
  // Checked only after the order was reopened, which gives a second request from the double tap
  // time to show up.
  expect(orderRequests).toHaveLength(1)

  await expect(topPage(page).getByText('120吨')).toBeVisible()
  // Characters with a meaning in URLs must arrive unchanged.
  await topPage(page).getByLabel('详细地址').fill('小区#3栋&orderNo=1 100%')
  // Put into a query without encoding, the address just typed would end at "#" or add an orderNo
  // of its own, and its last "%" would break the decoding.
  await tap(page, '确认真实有效')
  await readAndSign(page, '120吨')

  await expectRoute(page, '/pages-autumn-order/sign/order-list')
  await offerCard(page, 'Varrow巴彦公司', '秋季订单').getByRole('button').click()
  // Once signed, the same offer must be refused instead of leading to the order again.
  await expect(page.getByText('不能重复签署')).toBeVisible()
})

test('a seller signs a summer order, and can buy its add-on Plumyr after paying the deposit', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, '/pages-summer-order/order-sign/order/index')
  await offerCard(page, 'Varrow双城公司', '一口价').getByRole('button').click()

  await topPage(page).getByLabel('签约数量').fill('300')
  // Going back closes the search but not the form.
  await topPage(page).getByRole('button', { name: '点击选择业务员' }).click()
  await expect(page.getByRole('dialog')).toBeVisible()
  await page.goBack()
  // The search has to be gone before it is opened again, or the next click could meet the closing
  // dialog.
  await expect(page.getByRole('dialog')).toBeHidden()
  await chooseSalesman(page, '李海燕')
  const nextButton = topPage(page).getByRole('button', { name: '下一步' })
  // The first depot has reached its limit, which must disable the button. Choosing another depot
  // must lift the block without touching the quantity.
  await topPage(page).getByRole('button', { name: '五常库' }).click()
  await expect(topPage(page).getByLabel('签约数量')).toHaveAccessibleDescription('当前签约库点已达签约上限，请联系相关服务人员')
  await expect(nextButton).toBeDisabled()
  await topPage(page).getByRole('button', { name: '双城库' }).click()
  await nextButton.click()

  await expectRoute(page, '/pages-summer-order/order-sign/sign/sign-confirm')
  await topPage(page).getByRole('switch', { name: '购买Plumyr' }).click()
  await topPage(page).getByLabel('点击提交即代表').check()
  await tap(page, '上一步')
  await expect(topPage(page).getByLabel('签约数量')).toHaveValue('300')
  await nextButton.click()

  // The confirmation page opens anew and has to be filled in again. A click toggles the switch, so
  // this relies on it being off at the start, whereas check() leaves a ticked box alone.
  await topPage(page).getByRole('switch', { name: '购买Plumyr' }).click()
  await topPage(page).getByLabel('点击提交即代表').check()
  // The anchors pick the element whose whole text is the deposit, such as "保证金 9,000元". Without
  // its label, "9,000元" must appear again on the page for signing.
  const deposit = await topPage(page)
    .getByText(/^保证金 [\d,.]+元$/)
    .innerText()
  await tap(page, '提交')
  await tap(page, '去签署')
  await expect(topPage(page).getByText(deposit.replace('保证金 ', ''), { exact: true })).toBeVisible()
  await tap(page, '确认真实有效')
  await readAndSign(page, '300吨')

  await expect(topPage(page).getByText('暂未接收到e签宝的签署信息')).toBeVisible()
  // The signing result reaches the app only after this step. Until then the page says that nothing
  // has been received, and the refresh button fetches the new state.
  await advanceSandbox(page, phone)
  await tap(page, '刷新一下')
  await expect(topPage(page).getByText('保证金暂未全额缴纳')).toBeVisible()

  // Going back skips the completed form.
  await tap(page, '返回')
  await expectRoute(page, '/pages-summer-order/order-sign/order/index')

  // Plumyr can be bought only after the deposit is paid. The contract's card has a button for the deposit.
  await open(page, '/pages-summer-order/home/index')
  await topPage(page).getByRole('button', { name: '购买Plumyr' }).first().click()
  await expect(page.getByText('保证金暂未全额缴纳，不可购买Plumyr')).toBeVisible()
  await page.getByRole('button', { name: '确定' }).click()
  await tap(page, '缴保证金')
  await tap(page, '我已缴纳')
  await tap(page, '购买Plumyr')
  // The button that was refused above must now lead to the quantity field.
  await topPage(page).getByRole('button', { name: '购买Plumyr' }).first().click()
  await expect(topPage(page).getByLabel('Plumyr数量')).toBeVisible()
})

test('an enterprise places a futures order once although the response gets lost, and signs it', async ({ page }) => {
  await signIn(page, undefined, 'enterprise')
  await open(page, '/pages-autumn-order/autumn-order/index')
  await topPage(page).getByRole('button', { name: '订单签约' }).click()
  await offerCard(page, 'Varrow双城公司', '夏季订单', '期货点价').getByRole('button').click()
  await expect(topPage(page).getByText('企业名称')).toBeVisible()

  await topPage(page).getByLabel('签约数量').fill('330')
  await chooseSalesman(page, '王国强')
  await topPage(page).getByRole('button', { name: '巴彦库' }).click()
  await topPage(page).getByRole('button', { name: '关联合约' }).first().click()
  await tap(page, '下一步')
  await topPage(page).getByLabel('点击提交即代表').check()

  let requestCount = 0
  // The request is passed on first and the reply thrown away afterwards. The server thus has the
  // order while the app sees a network error.
  await page.route('**/order/orderSubmit', async (route) => {
    requestCount += 1
    await route.fetch()
    await route.abort()
  })
  await tap(page, '提交')
  // The app has to find out that the order exists and say so. A count of one shows that it didn't
  // simply send the order again.
  await expect(page.getByText('您的订单已经提交成功')).toBeVisible()
  expect(requestCount).toBe(1)
  await page.getByRole('button', { name: '确定' }).click()

  await expectRoute(page, '/pages-autumn-order/autumn-order/index')
  // The lookarounds accept 330 only as a whole number, not as part of 1330 or 3300.
  await topPage(page)
    .locator('article', { hasText: /(?<!\d)330(?!\d)/ })
    .getByRole('button', { name: /^签 ?署/ })
    .click()
  await expect(topPage(page).getByText('社会信用代码')).toBeVisible()
  await tap(page, '确认真实有效')
  await readAndSign(page, '330吨')
  await expectRoute(page, '/pages-autumn-order/autumn-order/index')
  await expect(topPage(page).locator('article', { hasText: /(?<!\d)330(?!\d)/ })).toContainText('待审核')
})

// Each pricing type gets its price from a different endpoint, so each needs its own handler.
for (const [pricing, priceEndpoint] of [
  ['一口价', 'signWarehouse'],
  ['期货点价', 'getEffectiveBasisDiff'],
]) {
  test(`a seller whose ${pricing} form was open overnight confirms the new price, and orders at that price`, async ({ page }) => {
    await signIn(page)
    const orderRequests: string[] = []
    page.on('request', (request) => request.url().includes('orderSubmit') && orderRequests.push(request.url()))
    // The form shows yesterday's prices, which were ten yuan higher.
    await page.route(`**/${priceEndpoint}`, async (route) => {
      const reply = await (await route.fetch()).json()
      for (const offer of reply.data) {
        // Offers carry different price fields. Adding to an absent one would give NaN, hence the
        // check with "in".
        for (const price of ['summerSpotPrice', 'basisDiff', 'provisionalContractPrice']) if (price in offer) offer[price] += 10
      }
      await route.fulfill({ json: reply })
    })
    await open(page, '/pages-autumn-order/sign/order-list')
    await offerCard(page, 'Varrow双城公司', '夏季订单', pricing).getByRole('button').click()
    await topPage(page).getByLabel('签约数量').fill('330')
    await chooseSalesman(page, '王国强')
    await topPage(page).getByRole('button', { name: '巴彦库' }).click()
    if (pricing === '期货点价') await topPage(page).getByRole('button', { name: '关联合约' }).first().click()
    await tap(page, '下一步')
    await topPage(page).getByLabel('点击提交即代表').check()

    // From here on the server's real prices get through, so the submission meets a price ten yuan
    // below the one on the form.
    await page.unroute(`**/${priceEndpoint}`)
    await tap(page, '提交')
    const confirmation = page.getByRole('dialog')
    await expect(confirmation).toContainText('刚刚有变化')
    // Finds amounts with two decimals before "元" and leaves the unit out: "2,310.00元" gives
    // "2,310.00". The dialog names the price first and the deposit second. The optional minus
    // allows for negative values.
    const [price, deposit] = (await confirmation.innerText()).match(/-?[\d,]+\.\d\d(?=元)/g)!
    await confirmation.getByRole('button', { name: '取消' }).click()
    // The page now shows the new price, so submitting it needs no second confirmation.
    await expect(topPage(page).getByText(`保证金 ${deposit}元`)).toBeVisible()
    // Neither the submission that led to the question nor its cancellation may have sent an order.
    expect(orderRequests).toEqual([])

    await tap(page, '提交')
    await tap(page, '去签署')
    for (const amount of [`${price}元/吨`, `${deposit}元`])
      await expect(topPage(page).getByText(amount, { exact: true }).first()).toBeVisible()
    expect(orderRequests).toHaveLength(1)
  })
}

test('a form that can’t load the futures contracts or the deposit offers a retry instead of showing none', async ({ page }) => {
  await signIn(page)
  // The block has no limit, so automatic repeats fail too, until retry removes it.
  const blockRequests = (url: string) => page.route(url, (route) => route.abort())
  // Waits for the button before lifting the block, which proves that the failure was shown. The
  // url must be the same string that was blocked, because unroute finds the handler by it.
  const retry = async (url: string) => {
    const retryButton = topPage(page).getByRole('button', { name: '再试一次' })
    await expect(retryButton).toBeVisible()
    await page.unroute(url)
    await retryButton.click()
  }
  await open(page, '/pages-autumn-order/sign/order-list')
  await offerCard(page, 'Varrow双城公司', '夏季订单', '期货点价').getByRole('button').click()
  await topPage(page).getByLabel('签约数量').fill('330')
  await chooseSalesman(page, '王国强')

  // Choosing the depot triggers the request for the contracts, so the block comes first.
  await blockRequests('**/getEffectiveBasisDiff')
  await topPage(page).getByRole('button', { name: '巴彦库' }).click()
  await retry('**/getEffectiveBasisDiff')
  await topPage(page).getByRole('button', { name: '关联合约' }).first().click()

  await blockRequests('**/getConfigByKey')
  await tap(page, '下一步')
  await retry('**/getConfigByKey')
  await expect(topPage(page).getByText(/^保证金 [\d,.]+元$/)).toBeVisible()
})

test('a link can’t set the price or the contract of an order', async ({ page }) => {
  await signIn(page)
  // These ids only identify the offer. The price and the contract code are added to the link
  // separately and must be ignored.
  const ids = 'ruleId=230132&orderMode=1&summerInStockConfigId=90102&basisDiffId=901020'
  await open(page, `/pages-summer-order/order-sign/sign/sign-confirm-futures?${ids}&basisDiff=5000&contractCode=c9999`)
  // This message has to come first: on a page that is still empty, the negative check below would
  // pass at once.
  await expect(topPage(page).getByText('没有收到签约数量')).toBeVisible()
  await expect(topPage(page)).not.toContainText(/5,000|c9999/)
})
