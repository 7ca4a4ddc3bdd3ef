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

/** A contract whose grain has its price and may be settled. */
async function pricedContract(page: Page, kind: number): Promise<OrderContract> {
  await page.goto('/#/pages/my/index')
  const contracts = await page.evaluate(async () => {
    const headers = { 'X-access-token': JSON.parse(localStorage.token), 'Content-Type': 'application/json' }
    const answer = await fetch('/gw/order-center/api/summerorder/querySummerOrderList', { method: 'POST', headers, body: '{}' })
    return (await answer.json()).data.list as OrderContract[]
  })
  return contracts.find(({ type, showSettlementButton }) => type === kind && showSettlementButton === '1')!
}

const button = (page: Page, name: string) => topPage(page).getByRole('button', { name, exact: true })
const step = (page: Page) => topPage(page).locator('[aria-current=step]')

test('what was priced is confirmed, read, signed and paid', async ({ page }) => {
  const phone = await signIn(page)
  const { contractNumber } = await pricedContract(page, 7)
  await open(page, '/pages-autumn-order/autumn-order/index')
  const card = topPage(page).getByRole('article').filter({ hasText: contractNumber })
  await card.getByRole('button', { name: '结算' }).click()
  await expectRoute(page, '/pages-autumn-order/futures-second/settlement-confirm')
  await expect(topPage(page).getByText('共计 2 车')).toBeVisible()
  await button(page, '确认结算').click()
  await page.getByRole('button', { name: '确认', exact: true }).click()

  await readAndSign(page)

  // The paper that was read is out of the way, and nothing can be confirmed or signed again.
  await expectRoute(page, '/pages-autumn-order/futures-second/settlement-confirm')
  await expect(step(page)).toContainText('结算中')
  await expect(topPage(page).getByRole('button', { name: /确认|签署/ })).toHaveCount(0)

  await button(page, '返回').click()
  await advanceSandbox(page, phone)
  await card.getByRole('button', { name: '结算进度' }).click()
  await expect(step(page)).toContainText('结算成功')
})

test('a confirmation whose answer is lost isn’t sent again', async ({ page }) => {
  await signIn(page)
  const { id } = await pricedContract(page, 6)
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
  await expect(step(page)).toContainText('结算中')
})

test('what nobody could answer for want of signal is confirmed with the next tap', async ({ page }) => {
  await page.clock.install()
  await signIn(page)
  const { id } = await pricedContract(page, 6)
  await open(page, `/pages-autumn-order/listed-second/settlement-confirm?id=${id}`)
  const yes = page.getByRole('button', { name: '确认', exact: true })
  await button(page, '确认结算').click()
  await expect(yes).toBeVisible()
  await page.route('**/gw/**', (route) => route.abort())
  await sendLostRequest(page, 'confirmSettlement', () => yes.click())
  await expect(page.getByRole('dialog')).toContainText('不要重复确认结算', lostResponseTimeout)
  await page.getByRole('button', { name: '确定', exact: true }).click()
  // Here the page can't be renewed either.
  await expect(topPage(page).getByText('没有更新：网络连接不上')).toBeInViewport()
  await page.unrouteAll()
  await button(page, '确认结算').click()
  await yes.click()
  await expect(topPage(page).frameLocator('iframe').getByText('粮食结算单').first()).toBeVisible()
})

test('a sum that was corrected while its question stood open is asked for again', async ({ page }) => {
  await page.clock.install()
  await signIn(page)
  const { id } = await pricedContract(page, 6)
  const sheets = '**/getSettlementListByContractNo'
  await page.route(sheets, async (route) => {
    const text = await (await route.fetch()).text()
    await route.fulfill({
      contentType: 'application/json',
      body: text.replaceAll(/"remainingPayableAmount":[\d.]+/g, '"remainingPayableAmount":7'),
    })
  })
  await open(page, `/pages-autumn-order/listed-second/settlement-confirm?id=${id}`)
  await button(page, '确认结算').click()
  const question = page.getByRole('dialog').filter({ visible: true })
  await expect(question).toContainText(/合计 ￥\d+\.00/)
  await page.unroute(sheets)
  await page.clock.fastForward(60_000)
  await question.getByRole('button', { name: '确认', exact: true }).click()
  await expect(question).toContainText(/刚刚有变化.*合计 ￥[\d,]{5,}/s)
  await expect(topPage(page).locator('.settlement-bar')).toContainText(/￥[\d,]{5,}/)
  await question.getByRole('button', { name: '确认', exact: true }).click()
  await readAndSign(page)
})
