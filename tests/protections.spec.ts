// Sellers buy price protection: Plumyr for summer contracts, Trovell for futures contracts. They buy it at a live quote, sign its contract,
// and later choose the market price at which it is settled.
import { expect } from '@playwright/test'
import type { Page } from '@playwright/test'
import { advanceSandbox, expectRoute, failNextRequest, open, readAndSign, signIn, tap, test, topPage } from './helpers'

const dialog = (page: Page) => page.getByRole('dialog').filter({ visible: true })

async function post<T>(page: Page, path: string, data: object = {}): Promise<T> {
  const token = await page.evaluate(() => JSON.parse(localStorage.token))
  const reply = await page.request.post(`/gw/order-center/api/${path}`, { data, headers: { 'X-access-token': token } })
  return (await reply.json()).data
}

/** Returns the newest contract of this kind that already has Plumyr or Trovell. */
async function findProtectedContract(page: Page, kind: number) {
  const { list } = await post<{ list: { id: string; type: number; contractNumber: string; summerOrderIncreasesApiDTOList: object[] }[] }>(
    page,
    'summerorder/querySummerOrderList',
  )
  return list.find(({ type, summerOrderIncreasesApiDTOList: protections }) => type === kind && protections.length)!
}

test('a seller buys the add-on Plumyr once although the response gets lost, signs it and fixes its price', async ({ page }) => {
  await page.clock.install()
  const phone = await signIn(page)
  await page.goto('/')
  const { contractNumber } = await findProtectedContract(page, 1)
  await open(page, '/pages-summer-order/home/index')
  const contract = topPage(page).getByRole('article').filter({ hasText: contractNumber })
  await contract.getByRole('button', { name: '购买Plumyr' }).first().click()
  await expectRoute(page, '/pages-summer-order/plumyr/apply')

  // The available end dates depend on the futures contract, so the seller selects the contract first.
  await tap(page, '选择截止日期')
  await page.getByRole('radio', { name: /^c/ }).first().click()
  await page.getByRole('radio', { name: /年/ }).nth(1).click()
  await page.getByRole('button', { name: '确认' }).click()
  await topPage(page).getByLabel('Plumyr基准价').fill('1')
  await topPage(page).getByLabel('Plumyr数量').fill('25')
  await expect(topPage(page).getByText('Plumyr数量需为10的整数倍')).toBeVisible()
  await expect(topPage(page).getByRole('button', { name: '获取报价' })).toBeDisabled()
  await topPage(page).getByLabel('Plumyr数量').fill('20')
  await tap(page, '获取报价')
  await expect(dialog(page)).toContainText('期货基准价不可以低于')
  await dialog(page).getByRole('button').click()
  await topPage(page).getByLabel('Plumyr基准价').fill('2290')

  await tap(page, '获取报价')
  // A screen reader reads the price with the dialog's name, but not every second of the countdown.
  const quote = page.getByRole('dialog', { name: /^定价成本[\d.]+元\/吨，共[\d.,]+元，请在15秒内确认$/ })
  const buyButton = quote.getByRole('button', { name: '确认申购', exact: true })
  await expect(buyButton).toHaveText(/^确认申购\d+s$/)
  await failNextRequest(page, phone, { match: 'increases/inquiry/add', effect: 'loseResponse' })
  await buyButton.click()
  // The app finds the purchase, which now needs a signature.
  await expectRoute(page, '/pages-summer-order/plumyr/apply-result')
  await dialog(page).getByRole('button', { name: '暂不使用' }).click()
  await tap(page, '去签署')
  await readAndSign(page)

  await expectRoute(page, '/pages-summer-order/home/index')
  await contract.getByRole('button', { name: 'Plumyr详情', exact: true }).click()
  const purchase = topPage(page).getByRole('article').filter({ hasText: '2,290.00' })
  await expect(purchase).toHaveCount(1)
  await expect(purchase).toContainText('审核中')
  await advanceSandbox(page, phone)

  await purchase.getByRole('button', { name: 'Plumyr详情' }).click()
  await tap(page, '去点价')
  const submitPrice = async (label: string, price: string, formattedPrice: string) => {
    await topPage(page).getByLabel(label).fill(price)
    await tap(page, '提交点价申请')
    await expect(dialog(page)).toContainText(`${formattedPrice}元/吨`)
    await dialog(page).getByRole('button', { name: '确认' }).click()
  }
  // The response gets lost, but the app finds the price order. The seller can change it.
  await failNextRequest(page, phone, { match: 'applyFuturesPricing', effect: 'loseResponse' })
  await submitPrice('点价目标价格', '2400', '2,400.00')
  await expectRoute(page, '/pages-summer-order/plumyr/price/result')
  await tap(page, '点价详情')
  await tap(page, '修改')
  await submitPrice('修改后点价价格', '2450.5', '2,450.50')
  await expectRoute(page, '/pages-summer-order/plumyr/price/result')
  await expect(topPage(page)).toContainText('点价中')
  await advanceSandbox(page, phone)
  await tap(page, '点价详情')
  await expect(topPage(page)).toContainText('已成交')
  await expect(topPage(page)).toContainText('2,450.50')
})

test('a seller buys the protection Trovell once despite a refusal and a lost response, signs it and fixes its price', async ({ page }) => {
  await page.clock.install()
  const phone = await signIn(page)
  await page.goto('/')
  const { contractNumber } = await findProtectedContract(page, 5)
  await open(page, '/pages-autumn-order/autumn-order/index')
  const contract = topPage(page).getByRole('article').filter({ hasText: contractNumber })
  await contract.getByRole('button', { name: 'Trovell', exact: true }).click()
  await tap(page, '申请Trovell')
  await expectRoute(page, '/pages-settlement/settle-3/transport/apply')

  await tap(page, '选择车辆')
  await expect(page.getByText('Trovell申请数量需要大于10吨')).toBeVisible()
  await page.getByRole('button', { name: '确认' }).click()
  await expect(page.getByText('Trovell申请数量需要大于10吨')).toHaveCount(2)
  await page.getByRole('checkbox').nth(1).click()
  await expect(page.getByRole('checkbox', { name: '全选' })).toBeChecked({ indeterminate: true })
  await page.getByRole('button', { name: '确认' }).click()
  await tap(page, '选择截止日期')
  await page.getByRole('radio').first().click()
  await page.getByRole('button', { name: '确认' }).click()
  await topPage(page).getByLabel('Trovell点价价格').fill('2270')

  // Going back declines the quote and tells the backend so. The page stays open.
  const buyButton = dialog(page).getByRole('button', { name: '确认申购' })
  const cancelRequest = page.waitForRequest('**/inquiry/cancel')
  await tap(page, '获取报价')
  await expect(buyButton).toBeVisible()
  await page.goBack()
  await cancelRequest
  await expect(dialog(page)).toBeHidden()
  await expectRoute(page, '/pages-settlement/settle-3/transport/apply')

  // A quote expires after its time, even if the phone was asleep.
  await tap(page, '获取报价')
  await expect(buyButton).toHaveText(/\(\d+\)/)
  await page.clock.fastForward(16_000)
  await expect(dialog(page)).toBeHidden()

  await tap(page, '获取报价')
  await failNextRequest(page, phone, { match: 'options/inquiry/add', message: '额度不足' })
  await buyButton.click()
  await expect(page.getByText('额度不足')).toBeVisible()
  // The purchase succeeds, but the response gets lost. The app finds it and doesn't offer to buy again.
  await failNextRequest(page, phone, { match: 'options/inquiry/add', effect: 'loseResponse' })
  // The request for available subsidies gets lost too, so the app repeats it before the signature.
  await failNextRequest(page, phone, { match: 'judgeOrderScoreConfirm', effect: 'loseRequest', times: 3 })
  await buyButton.click()
  await expectRoute(page, '/pages-settlement/settle-3/transport/apply-result')
  await tap(page, '去签署')
  await dialog(page).getByRole('button', { name: '确认使用' }).click()
  await tap(page, '去签署')
  await readAndSign(page)

  await expectRoute(page, '/pages-settlement/settle-3/transport/index')
  const purchase = topPage(page).getByRole('article').filter({ hasText: '2,270.00' })
  await expect(purchase).toContainText(/待审核|待点价/)
  await advanceSandbox(page, phone)
  await page.reload()
  await purchase.getByRole('button', { name: '点价' }).click()
  // The truck that the protection covers is already selected.
  await topPage(page).getByLabel('期货点价目标价格').fill('2100')
  await expect(topPage(page)).toContainText('Trovell结算价(元/吨)')
  await tap(page, '提交点价申请')
  await page.clock.fastForward(6000)
  await dialog(page).getByRole('button', { name: '确认' }).click()
  await expectRoute(page, '/pages-settlement/settle-3/offer/apply-result')
  await page.goBack()
  await expect(purchase).toContainText('点价中')
  await advanceSandbox(page, phone)
  await purchase.getByRole('button', { name: '详情' }).last().click()
  await page.goBack()
  await expect(purchase).toContainText('已成交')
  await expect(purchase).toContainText('Trovell结算价')
})

test('a seller who signs a protection from the list can use the subsidy first', async ({ page }) => {
  await signIn(page)
  await page.goto('/')
  const { contractNumber } = await findProtectedContract(page, 5)
  await open(page, `/pages-settlement/settle-3/transport/index?contractNumber=${contractNumber}`)
  await tap(page, /^签署$/)
  await dialog(page).getByRole('button', { name: '确认使用' }).click()
  await readAndSign(page, '元由定价成本补贴支付')
})

test('a seller who signs a second pricing on its page can use the subsidy, or sign without it if the subsidies can’t be loaded', async ({
  page,
}) => {
  await signIn(page)
  await page.goto('/')
  const { list } = await post<{ list: { type: number; summerOrderIncreasesApiDTOList: { status: number; extendId: string }[] }[] }>(
    page,
    'summerorder/querySummerOrderList',
  )
  const pricings = list.flatMap(({ type, summerOrderIncreasesApiDTOList: pricings }) => (type === 7 ? pricings : []))
  const { extendId } = pricings.find(({ status }) => Number(status) === 1)!
  await open(page, `/pages-autumn-order/futures-second/settlement-details?id=${extendId}`)

  // If the subsidies can't be loaded, the app first shows an error. The second time, the seller can choose to sign without a subsidy.
  await page.route('**/judgeOrderScoreConfirm', (route) => route.fulfill({ status: 500 }))
  await tap(page, '去签署')
  await expect(page.getByText('系统繁忙')).toBeVisible()
  await tap(page, '去签署')
  await expect(dialog(page)).toContainText('暂时查不到您有没有可用的补贴')
  await dialog(page).getByRole('button', { name: '以后再签' }).click()
  await expectRoute(page, '/pages-autumn-order/futures-second/settlement-details')
  await tap(page, '去签署')
  await dialog(page).getByRole('button', { name: '直接签署' }).click()
  await expect(topPage(page).locator('iframe')).toBeVisible()
  await page.goBack()

  await page.unrouteAll()
  await tap(page, '去签署')
  await dialog(page).getByRole('button', { name: '确认使用' }).click()
  await readAndSign(page, '元由定价成本补贴支付')
})
