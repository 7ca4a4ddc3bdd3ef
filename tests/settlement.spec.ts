/*
 * Drives the settlement pages in a browser from a priced contract to a signed settlement sheet,
 * once without trouble and three times with a fault in between. Each test signs in first, because
 * the contract lookup calls the backend with the token that signing in leaves in localStorage. The
 * later tests intercept requests with page.route to lose a response, cut the connection or falsify
 * an amount, and then check that the user can still finish without confirming twice.
 */
import { expect } from '@playwright/test'
import type { Page } from '@playwright/test'
import type { OrderContract } from '@/api/summerOrder'
import {
  advanceSandbox,
  expectRoute,
  sendLostRequest,
  open,
  readAndSign,
  signAndReturn,
  signIn,
  test,
  topPage,
  lostResponseTimeout,
} from './helpers'

/** Finds a contract of this kind that can be settled, because the price of its grain is fixed. */
async function findPricedContract(page: Page, kind: number): Promise<OrderContract> {
  // The script below reads localStorage and fetches a relative URL, so the browser has to be on
  // the app's own origin first.
  await page.goto('/#/pages/my/index')
  const contracts = await page.evaluate(async () => {
    const headers = { 'X-access-token': JSON.parse(localStorage.token), 'Content-Type': 'application/json' }
    const response = await fetch('/gw/order-center/api/summerorder/querySummerOrderList', { method: 'POST', headers, body: '{}' })
    return (await response.json()).data.list as OrderContract[]
  })
  // The flag is the string '1', not a number. If no contract matches, find returns undefined and
  // the caller's destructuring throws.
  return contracts.find(({ type, showSettlementButton }) => type === kind && showSettlementButton === '1')!
}

/**
 * The exact match matters, because names otherwise match by substring and 确认 would also find 确认结算.
 */
const button = (page: Page, name: string) => topPage(page).getByRole('button', { name, exact: true })
const currentStep = (page: Page) => topPage(page).locator('[aria-current=step]')

test('a seller settles priced grain, signs the settlement sheet and is paid', async ({ page }) => {
  const phone = await signIn(page)
  const { contractNumber } = await findPricedContract(page, 7)
  await open(page, '/pages-autumn-order/autumn-order/index')
  // A locator is evaluated again at each use, so this one still finds the card after the return
  // from the settlement page.
  const card = topPage(page).getByRole('article').filter({ hasText: contractNumber })
  await card.getByRole('button', { name: '结算' }).click()
  await expectRoute(page, '/pages-autumn-order/futures-second/settlement-confirm')
  await expect(topPage(page).getByText('共计 2 车')).toBeVisible()
  await button(page, '确认结算').click()
  await page.getByRole('button', { name: '确认', exact: true }).click()

  await readAndSign(page)

  // After the signature, the seller can't confirm or sign again.
  await expectRoute(page, '/pages-autumn-order/futures-second/settlement-confirm')
  await expect(currentStep(page)).toContainText('结算中')
  await expect(topPage(page).getByRole('button', { name: /确认|签署/ })).toHaveCount(0)

  await button(page, '返回').click()
  await advanceSandbox(page, phone)
  await card.getByRole('button', { name: '结算进度' }).click()
  await expect(currentStep(page)).toContainText('结算成功')
})

test('a seller confirms a settlement once although the response gets lost, and signs it', async ({ page }) => {
  await signIn(page)
  const { id } = await findPricedContract(page, 6)
  // The request is really sent before its response is dropped, so the backend has confirmed while
  // the page sees a network error. Aborting alone would test a request that never arrived.
  await page.route('**/confirmSettlement', async (route) => {
    await route.fetch()
    await route.abort()
  })
  await open(page, `/pages-autumn-order/listed-second/settlement-confirm?id=${id}`)
  await button(page, '确认结算').click()
  await page.getByRole('button', { name: '确认', exact: true }).click()

  await expect(button(page, '去签署结算单')).toBeVisible()
  await expect(button(page, '确认结算')).toBeHidden()
  await button(page, '去签署结算单').click()
  await signAndReturn(page)
  await expect(currentStep(page)).toContainText('结算中')
})

test('a seller whose connection broke during the confirmation can confirm again later', async ({ page }) => {
  // Installed before the pages load, so that their timers run on the controllable clock.
  await page.clock.install()
  await signIn(page)
  const { id } = await findPricedContract(page, 6)
  await open(page, `/pages-autumn-order/listed-second/settlement-confirm?id=${id}`)
  const confirmButton = page.getByRole('button', { name: '确认', exact: true })
  await button(page, '确认结算').click()
  // The dialog has to be open before the next line cuts off all calls to the backend.
  await expect(confirmButton).toBeVisible()
  await page.route('**/gw/**', (route) => route.abort())
  await sendLostRequest(page, 'confirmSettlement', () => confirmButton.click())
  await expect(page.getByRole('dialog')).toContainText('不要重复确认结算', lostResponseTimeout)
  await page.getByRole('button', { name: '确定', exact: true }).click()
  // Without a connection, the page can't reload its data either.
  await expect(topPage(page).getByText('没有更新：网络连接不上')).toBeInViewport()
  // Restores the connection. Until then, the second confirmation would be aborted too.
  await page.unrouteAll()
  await button(page, '确认结算').click()
  await confirmButton.click()
  await expect(topPage(page).frameLocator('iframe').getByText('粮食结算单').first()).toBeVisible()
})

test('a seller confirms again when the amount was corrected while the confirmation was open', async ({ page }) => {
  await page.clock.install()
  await signIn(page)
  const { id } = await findPricedContract(page, 6)
  const sheetUrl = '**/getSettlementListByContractNo'
  // Passes the real response on with each numeric amount replaced, so 52340.5 becomes 7 and the
  // other fields stay true.
  await page.route(sheetUrl, async (route) => {
    const text = await (await route.fetch()).text()
    await route.fulfill({
      contentType: 'application/json',
      body: text.replaceAll(/"remainingPayableAmount":[\d.]+/g, '"remainingPayableAmount":7'),
    })
  })
  await open(page, `/pages-autumn-order/listed-second/settlement-confirm?id=${id}`)
  await button(page, '确认结算').click()
  const confirmation = page.getByRole('dialog').filter({ visible: true })
  // Matches ￥7.00 but not ￥52,340.00, because the comma interrupts the digits.
  await expect(confirmation).toContainText(/合计 ￥\d+\.00/)
  // The real amounts must be reachable again before the confirmation is sent.
  await page.unroute(sheetUrl)
  await page.clock.fastForward(60_000)
  await confirmation.getByRole('button', { name: '确认', exact: true }).click()
  // Five digits or commas in a row, as in ￥5,234, rule out the falsified small total. The s flag
  // lets the match span line breaks.
  await expect(confirmation).toContainText(/刚刚有变化.*合计 ￥[\d,]{5,}/s)
  await expect(topPage(page).locator('.settlement-bar')).toContainText(/￥[\d,]{5,}/)
  await confirmation.getByRole('button', { name: '确认', exact: true }).click()
  await readAndSign(page)
})
