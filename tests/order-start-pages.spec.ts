import { expect, test } from '@playwright/test'
import type { Page } from '@playwright/test'
import { expectRoute, failNextRequest, open, readAndSign, signIn, topPage } from './helpers'

const AUTUMN_ORDERS_ROUTE = '/pages-autumn-order/autumn-order/index'
const SUMMER_ORDERS_ROUTE = '/pages-summer-order/home/index'
const CONTRACT_ROUTE = '/pages-contract/index'

const contractCards = (page: Page, kind: string, status: string) => {
  const heading = page.getByRole('heading', { name: kind, exact: true })
  return topPage(page)
    .getByRole('article')
    .filter({ has: page.locator('header', { has: heading, hasText: status }) })
}

test('a seller does all tasks of the autumn orders from their start page', async ({ page }) => {
  const phone = await signIn(page)
  await failNextRequest(page, phone, { match: 'querySummerOrderList', effect: 'loseRequest', times: 3 })
  await open(page, AUTUMN_ORDERS_ROUTE)
  await topPage(page).getByRole('button', { name: '再试一次' }).click()

  // A pending task shows the remaining time.
  const task = topPage(page).getByRole('listitem').filter({ hasText: '待选择结算方式' }).filter({ hasText: '距结束' })
  await expect(task.getByRole('timer')).toHaveText(/^0天0[12]小时\d\d分\d\d秒$/)
  await task.getByRole('button', { name: '立即选择' }).click()
  await expectRoute(page, '/pages-settlement/settle')
  // Two dialogs open: a daily notice, and a warning about a deadline. Close them first, because going back only closes an open dialog.
  for (const notice of ['结算提示', '预警提示']) {
    await page.getByRole('dialog', { name: notice }).getByRole('button', { name: '我知道了' }).click()
  }
  await expect(page.getByRole('dialog')).toHaveCount(0)
  await page.goBack()
  await expectRoute(page, AUTUMN_ORDERS_ROUTE)

  // Several futures contracts have loads to price, so the button filters the list instead of opening one contract.
  await topPage(page).getByRole('button', { name: '查看回粮数据' }).click()
  const futuresLoads = topPage(page)
    .getByRole('listitem')
    .filter({ has: page.getByRole('heading', { name: '期货点价', exact: true }) })
  await futuresLoads.getByRole('button', { name: '去点价' }).click()
  await expect(contractCards(page, '期货点价', '待签署')).toBeInViewport()
  await expect(contractCards(page, '夏季一口价', '待签署')).toHaveCount(0)
  await topPage(page).getByRole('button', { name: '全 部' }).click()

  // The seller can cancel an order that isn't signed yet, unless the backend refuses.
  const order = contractCards(page, '秋季订单', '待签署')
  const cancel = async () => {
    await order.getByRole('button', { name: '取消签署' }).click()
    await page.getByRole('dialog').getByRole('button', { name: '确认' }).click()
  }
  await failNextRequest(page, phone, { match: 'refuseOrCancel', message: '合同正在签署，不能取消' })
  await cancel()
  await expect(page.getByText('合同正在签署，不能取消')).toBeVisible()
  await cancel()
  await expect(order).toHaveCount(0)
  await expect(contractCards(page, '秋季订单', '已取消')).toBeVisible()

  // Before signing a second pricing, the seller chooses whether to use the subsidy. Several quick taps open the contract only once.
  const signButton = contractCards(page, '基础价期货再点价', '待签署').getByRole('button', { name: '签署协议' })
  await signButton.evaluate((button: HTMLElement) => [1, 2, 3].forEach(() => button.click()))
  await page.getByRole('dialog', { name: '定价成本补贴' }).getByRole('button', { name: '暂不使用' }).click()
  await expectRoute(page, CONTRACT_ROUTE)
  await page.goBack()
  await expectRoute(page, AUTUMN_ORDERS_ROUTE)
})

test('a seller manages summer orders from their start page', async ({ page }) => {
  await signIn(page)
  await open(page, SUMMER_ORDERS_ROUTE)
  const contract = contractCards(page, '夏季一口价', '履约中')
  await expect(contract).toContainText('倒计时')

  await topPage(page).getByRole('navigation').getByRole('button', { name: '我的合同' }).click()
  // Contracts to sign come first, the newest at the top.
  await expect(topPage(page).getByRole('article').filter({ hasText: '待签署' }).first()).toBeInViewport()

  // The seller withdraws the request to fix the price of an add-on.
  await contract.getByRole('button', { name: '撤销' }).click()
  await page.getByRole('dialog').filter({ hasText: '请确认是否撤销点价' }).getByRole('button', { name: '确认' }).click()
  await expect(contract.getByRole('button', { name: '撤销' })).toHaveCount(0)

  // Futures contracts have their own confirmation page.
  await contractCards(page, '夏季期货点价', '待签署').getByRole('button', { name: '签署协议' }).click()
  await expectRoute(page, '/pages-summer-order/order-sign/sign/contract-confirm-futures')
  await page.goBack()

  await contract.getByRole('button', { name: '查看合同详情' }).click()
  await expectRoute(page, '/pages-summer-order/order-sign/sign/detail')
  await expect(topPage(page).getByRole('heading', { name: 'Plumyr-4' })).toBeVisible()
  // The page is up to date after the seller has signed an add-on from there.
  await topPage(page).getByRole('article').filter({ hasText: '待签署' }).getByRole('button', { name: '详 情' }).click()
  await topPage(page).getByRole('button', { name: '签署协议' }).click()
  await page.getByRole('dialog', { name: '定价成本补贴' }).getByRole('button', { name: '暂不使用' }).click()
  await readAndSign(page)
  await expectRoute(page, '/pages-summer-order/plumyr/detail')
  await page.goBack()
  await expect(topPage(page).getByRole('article').filter({ hasText: '审核中' })).toHaveCount(1)
  await topPage(page).getByRole('button', { name: '返回' }).last().click()
  await expectRoute(page, SUMMER_ORDERS_ROUTE)
})
