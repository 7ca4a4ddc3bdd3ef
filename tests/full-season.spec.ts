// A farmer's whole season in one journey, from the order to the payment.
import { expect, test } from '@playwright/test'
import type { Page } from '@playwright/test'
import { advanceSandbox, expectRoute, open, readAndSign, signIn, tap, topPage } from './helpers'

/**
 * Closed dialogs can stay in the document. Without the filter, an action could find several
 * dialogs, and Playwright refuses to act on more than one match.
 */
const dialog = (page: Page) => page.getByRole('dialog').filter({ visible: true })
const tapInDialog = (page: Page, name: string | RegExp) => dialog(page).getByRole('button', { name }).click()

/** Signs an order and returns its number. */
async function signOrder(page: Page, phone: string): Promise<string> {
  await tap(page, '秋季订单')
  await expectRoute(page, '/pages-autumn-order/autumn-order/index')
  await tap(page, '订单签约')
  // Scrolling loads more offers.
  await topPage(page).locator('article').nth(9).scrollIntoViewIfNeeded()
  const offer = topPage(page).locator('article', { has: page.getByRole('heading', { name: 'Varrow巴彦公司' }) })
  // The company can have several offers, so the text 秋季订单 picks those for the autumn and first()
  // settles on one.
  await offer.filter({ hasText: '秋季订单' }).first().getByRole('button').click()
  await topPage(page).getByLabel('预计交货数量').first().fill('90')
  await tap(page, '点击选择业务员')
  await page.getByRole('searchbox').fill('李海燕')
  await page.getByRole('button', { name: '李海燕' }).click()
  await topPage(page).getByLabel('点击提交即代表').check()
  await tap(page, '提交')
  await tap(page, '去签署')
  await tap(page, '确认真实有效')
  await readAndSign(page)
  await advanceSandbox(page, phone)
  await open(page, '/pages-autumn-order/autumn-order/index')
  const card = topPage(page).getByRole('article').filter({ hasText: 'Varrow巴彦公司' })
  // The number starts with QD, followed by digits. The later delivery finds its order by this
  // text. If the card has no such number, the test stops here with an error.
  return /QD\d+/.exec(await card.innerText())![0]
}

/**
 * Asks the server from inside the page, because the new contract's number is needed to find its
 * card. The token is stored as JSON, so it has to be parsed before it goes into the header. The
 * result is the first entry of the list, which means that the newest contract has to come first.
 */
const fetchNewestContractNumber = (page: Page): Promise<string> =>
  page.evaluate(async () => {
    const headers = { 'X-access-token': JSON.parse(localStorage.token), 'Content-Type': 'application/json' }
    const response = await fetch('/gw/order-center/api/summerorder/querySummerOrderList', { method: 'POST', headers, body: '{}' })
    return (await response.json()).data.list[0].contractNumber
  })

/**
 * Goes from the home page to the truck's departure and then lets the sandbox take its step. The
 * order must be signed before, since the delivery is chosen from the contracts.
 */
async function deliver(page: Page, phone: string, orderNumber: string): Promise<void> {
  await open(page, '/pages/home/index')
  await tap(page, '我要送粮')
  await tap(page, '合同送粮')
  await topPage(page).getByRole('article').filter({ hasText: orderNumber }).getByRole('button').click()
  await topPage(page).getByLabel('司机电话').fill(phone)
  await tap(page, '确认提交')
  await expectRoute(page, '/pages-appointment/appointmentSuccess')
  await tap(page, '查看预约单')
  await tap(page, '填报车牌号')
  // The first position of the plate is already filled, so typing starts at the second. Together
  // with the six characters below, the plate becomes 黑A12345, by which the test finds the truck
  // again for the settlement.
  await tap(page, '第2位 空')
  for (const character of 'A12345') await dialog(page).getByRole('button', { name: character, exact: true }).click()
  await tapInDialog(page, '完成')
  await tap(page, /开始发运/)
  await expectRoute(page, '/pages-appointment/appointmentList')
  await advanceSandbox(page, phone)
}

test('a farmer signs an order, delivers the grain, fixes the price and is paid', async ({ page }) => {
  // Installed before the first page is opened, so that the app's timers use this clock and the
  // waiting times below can be skipped.
  await page.clock.install()
  const phone = await signIn(page)
  await open(page, '/pages/home/index')
  const orderNumber = await signOrder(page, phone)
  await deliver(page, phone, orderNumber)

  await open(page, '/pages/home/index')
  await tap(page, '秋季订单')
  await tap(page, '立即选择')
  await tapInDialog(page, '不再提示')
  await page.getByRole('dialog', { name: '预警提示' }).getByRole('button', { name: '我知道了' }).click()
  // The load of one truck is too small for a second pricing, so the farmer selects all trucks at the depot.
  await topPage(page).locator('.car-choice', { hasText: '黑A12345' }).getByRole('checkbox', { name: '全选' }).click()
  await tap(page, '选择结算方式')
  await tap(page, '选 定 基础价 期货再点价')
  await tap(page, '结算方式确认')
  // Moves the page's time on by five seconds instead of waiting for them, before the farmer
  // confirms.
  await page.clock.fastForward(5000)
  await tapInDialog(page, '确认')

  await expectRoute(page, '/pages-autumn-order/autumn-order/index')
  // The number is fetched once, while this contract is the newest. The locator then finds the same
  // card whenever a list is shown again, up to the settlement at the end.
  const contractCard = topPage(page)
    .getByRole('article')
    .filter({ hasText: await fetchNewestContractNumber(page) })
  await contractCard.getByRole('button', { name: '去选择合约及基准价' }).click()
  await topPage(page)
    .getByRole('button', { name: /^[ac]\d+$/ })
    .first()
    .click()
  await tap(page, '点击选择截止日期')
  await page.getByRole('radio').nth(1).click()
  await page.getByRole('button', { name: '确认' }).click()
  await topPage(page).getByLabel('期货基准价').fill('2280')
  await tap(page, '获取定价成本')
  await tapInDialog(page, /确认申购/)
  await tapInDialog(page, '确认使用')
  await tap(page, '去签署')
  await readAndSign(page)
  // The sandbox has to process the signed contract before the list offers 去点价.
  await advanceSandbox(page, phone)

  await open(page, '/pages-autumn-order/autumn-order/index')
  await contractCard.getByRole('button', { name: '去点价' }).click()
  await topPage(page).getByLabel('点价目标价格').fill('2400')
  await tap(page, '提交点价申请')
  await page.clock.fastForward(5000)
  await tapInDialog(page, '确认')
  await expectRoute(page, '/pages-autumn-order/futures-second/apply-result')
  await advanceSandbox(page, phone)
  await tap(page, '返回首页')
  await contractCard.getByRole('button', { name: '结算', exact: true }).click()
  await tap(page, '确认结算')
  await tapInDialog(page, '确认')
  await readAndSign(page)
  await tap(page, '返回')
  const progress = contractCard.getByRole('button', { name: '结算进度' })
  // The button shows that the settlement has been submitted. The sandbox may take its next step
  // only after that.
  await expect(progress).toBeVisible()
  await advanceSandbox(page, phone)
  await progress.click()
  await expect(topPage(page).locator('[aria-current=step]')).toContainText('结算成功')
})
