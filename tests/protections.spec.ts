// What a seller buys against the market: the income add-on of a summer contract, the protection of a futures contract.
// Each is bought at a live price, signed, and priced.
import { expect, test } from '@playwright/test'
import type { Locator, Page } from '@playwright/test'
import { advanceSandbox, expectRoute, failNext, open, readAndSign, signIn, tap, topPage } from './helpers'

const dialog = (page: Page) => page.getByRole('dialog').filter({ visible: true })

async function ask<T>(page: Page, path: string, data: object = {}): Promise<T> {
  const token = await page.evaluate(() => JSON.parse(localStorage.token))
  const reply = await page.request.post(`/gw/order-center/api/${path}`, { data, headers: { 'X-access-token': token } })
  return (await reply.json()).data
}

/** The newest contract of a kind on which something was bought already. */
async function coveredContract(page: Page, kind: number) {
  const { list } = await ask<{ list: { id: string; type: number; contractNumber: string; summerOrderIncreasesApiDTOList: object[] }[] }>(
    page,
    'summerorder/querySummerOrderList',
  )
  return list.find(({ type, summerOrderIncreasesApiDTOList: covers }) => type === kind && covers.length)!
}

const withText = (cards: Locator, ...texts: string[]) => texts.reduce((found, hasText) => found.filter({ hasText }), cards)

test('the income add-on is bought once though the answer is lost, signed, and priced once too', async ({ page }) => {
  await page.clock.install()
  const phone = await signIn(page)
  await page.goto('/')
  const { contractNumber } = await coveredContract(page, 1)
  await open(page, '/pages-summer-order/home/index')
  const contract = topPage(page).getByRole('article').filter({ hasText: contractNumber })
  await contract.getByRole('button', { name: '购买Plumyr' }).first().click()
  await expectRoute(page, '/pages-summer-order/plumyr/apply')

  // The day depends on the contract, so that one is chosen first.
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
  // Whoever hears it knows the price at once; the seconds that run aren't heard.
  const offer = page.getByRole('dialog', { name: /^定价成本[\d.]+元\/吨，共[\d.,]+元，请在15秒内确认$/ })
  const buy = offer.getByRole('button', { name: '确认申购', exact: true })
  await expect(buy).toHaveText(/^确认申购\d+s$/)
  await failNext(page, phone, { match: 'increases/inquiry/add', effect: 'loseResponse' })
  await buy.click()
  // The purchase is found at once, and waits for the signature.
  await expectRoute(page, '/pages-summer-order/plumyr/apply-result')
  await dialog(page).getByRole('button', { name: '暂不使用' }).click()
  await tap(page, '去签署')
  await readAndSign(page)

  await expectRoute(page, '/pages-summer-order/home/index')
  await contract.getByRole('button', { name: 'Plumyr详情', exact: true }).click()
  const bought = withText(topPage(page).getByRole('article'), '2,290.00')
  await expect(bought).toHaveCount(1)
  await expect(bought).toContainText('审核中')
  await advanceSandbox(page, phone)

  await bought.getByRole('button', { name: 'Plumyr详情' }).click()
  await tap(page, '去点价')
  const submit = async (label: string, price: string, shown: string) => {
    await topPage(page).getByLabel(label).fill(price)
    await tap(page, '提交点价申请')
    await expect(dialog(page)).toContainText(`${shown}元/吨`)
    await dialog(page).getByRole('button', { name: '确认' }).click()
  }
  // An order that was taken, though nobody heard so, is found, and can be changed.
  await failNext(page, phone, { match: 'applyFuturesPricing', effect: 'loseResponse' })
  await submit('点价目标价格', '2400', '2,400.00')
  await expectRoute(page, '/pages-summer-order/plumyr/price/result')
  await tap(page, '点价详情')
  await tap(page, '修改')
  await submit('修改后点价价格', '2450.5', '2,450.50')
  await expectRoute(page, '/pages-summer-order/plumyr/price/result')
  await expect(topPage(page)).toContainText('点价中')
  await advanceSandbox(page, phone)
  await tap(page, '点价详情')
  await expect(topPage(page)).toContainText('已成交')
  await expect(topPage(page)).toContainText('2,450.50')
})

test('a protection that was refused is bought with a second tap, once though the answer is lost, signed, and priced', async ({ page }) => {
  await page.clock.install()
  const phone = await signIn(page)
  await page.goto('/')
  const { contractNumber } = await coveredContract(page, 5)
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

  // Going back is a no to the price, of which the backend hears; the page stays.
  const buy = dialog(page).getByRole('button', { name: '确认申购' })
  const withdrawn = page.waitForRequest('**/inquiry/cancel')
  await tap(page, '获取报价')
  await expect(buy).toBeVisible()
  await page.goBack()
  await withdrawn
  await expect(dialog(page)).toBeHidden()
  await expectRoute(page, '/pages-settlement/settle-3/transport/apply')

  // A price that nobody takes in time is gone, also when the phone slept meanwhile.
  await tap(page, '获取报价')
  await expect(buy).toHaveText(/\(\d+\)/)
  await page.clock.fastForward(16_000)
  await expect(dialog(page)).toBeHidden()

  await tap(page, '获取报价')
  await failNext(page, phone, { match: 'options/inquiry/add', message: '额度不足' })
  await buy.click()
  await expect(page.getByText('额度不足')).toBeVisible()
  // Bought, and nobody hears so: it is found, and not offered a second time.
  await failNext(page, phone, { match: 'options/inquiry/add', effect: 'loseResponse' })
  // Nor whether there is a subsidy: it is asked again before anything is signed.
  await failNext(page, phone, { match: 'judgeOrderScoreConfirm', effect: 'loseRequest', times: 3 })
  await buy.click()
  await expectRoute(page, '/pages-settlement/settle-3/transport/apply-result')
  await tap(page, '去签署')
  await dialog(page).getByRole('button', { name: '确认使用' }).click()
  await tap(page, '去签署')
  await readAndSign(page)

  await expectRoute(page, '/pages-settlement/settle-3/transport/index')
  const bought = withText(topPage(page).getByRole('article'), '2,270.00')
  await expect(bought).toContainText(/待审核|待点价/)
  await advanceSandbox(page, phone)
  await page.reload()
  await bought.getByRole('button', { name: '点价' }).click()
  // The car that it covers is chosen already.
  await topPage(page).getByLabel('期货点价目标价格').fill('2100')
  await expect(topPage(page)).toContainText('Trovell结算价(元/吨)')
  await tap(page, '提交点价申请')
  await page.clock.fastForward(6000)
  await dialog(page).getByRole('button', { name: '确认' }).click()
  await expectRoute(page, '/pages-settlement/settle-3/offer/apply-result')
  await page.goBack()
  await expect(bought).toContainText('点价中')
  await advanceSandbox(page, phone)
  await bought.getByRole('button', { name: '详情' }).last().click()
  await page.goBack()
  await expect(bought).toContainText('已成交')
  await expect(bought).toContainText('Trovell结算价')
})

test('whoever signs a protection from its list is offered the subsidy first', async ({ page }) => {
  await signIn(page)
  await page.goto('/')
  const { contractNumber } = await coveredContract(page, 5)
  await open(page, `/pages-settlement/settle-3/transport/index?contractNumber=${contractNumber}`)
  await tap(page, /^签署$/)
  await dialog(page).getByRole('button', { name: '确认使用' }).click()
  await readAndSign(page, '元由定价成本补贴支付')
})

test('a second pricing that is signed from its own page is offered the subsidy, and signed without it only where nobody tells', async ({
  page,
}) => {
  await signIn(page)
  await page.goto('/')
  const { list } = await ask<{ list: { type: number; summerOrderIncreasesApiDTOList: { status: number; extendId: string }[] }[] }>(
    page,
    'summerorder/querySummerOrderList',
  )
  const pricings = list.flatMap(({ type, summerOrderIncreasesApiDTOList: covers }) => (type === 7 ? covers : []))
  const { extendId } = pricings.find(({ status }) => Number(status) === 1)!
  await open(page, `/pages-autumn-order/futures-second/settlement-details?id=${extendId}`)

  // The first tap has failed, the next one leaves it to the seller.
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
