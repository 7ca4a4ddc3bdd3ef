// Loans for the next planting, with and without a guarantee: from the application to the repayment.
import { expect, test } from '@playwright/test'
import type { Page } from '@playwright/test'
import {
  advanceSandbox,
  expectRoute,
  expireSession,
  failNextRequest,
  open,
  releaseDelayedRequests,
  returnToApp,
  signIn,
  tap,
  topPage,
} from './helpers'

const baseRoute = '/pages-finance/plantingLoan'
const productCard = (page: Page, name: string) => topPage(page).getByRole('article').filter({ hasText: name }).first()
const dialog = (page: Page) => page.getByRole('dialog').filter({ visible: true })

async function fillApplication(page: Page, amount: string, landArea: string): Promise<void> {
  await topPage(page).getByLabel('申请金额（元）').fill(amount)
  await topPage(page).getByLabel('计划种植面积（亩）').fill(landArea)
  await topPage(page).getByRole('button', { name: '借款用途' }).click()
  await dialog(page).getByRole('radio').first().click()
  await topPage(page).getByRole('button', { name: '收款账户' }).click()
  await page.getByRole('radio', { name: /农业银行/ }).click()
  await page.getByRole('button', { name: '确认', exact: true }).click()
  await topPage(page).getByRole('checkbox', { name: '已阅读个人信息收集协议' }).click()
  const agreeButton = page.getByRole('button', { name: '确定', exact: true })
  await expect(agreeButton).toBeEnabled()
  await agreeButton.click()
}

/** Opens the start page of the planting loans, and from there one of the products. */
async function openProduct(page: Page, name: string): Promise<void> {
  await open(page, `${baseRoute}/index`)
  await productCard(page, name).getByRole('button').click()
}

/** Lets the lender's staff complete the next step, and opens the product again. */
async function advanceAndReopen(page: Page, phone: string, name: string): Promise<void> {
  await advanceSandbox(page, phone)
  await page.goBack()
  await expectRoute(page, `${baseRoute}/index`)
  await productCard(page, name).getByRole('button').click()
}

/** The app only announces a text message. The link in that message leads to the signature, which the sandbox simulates. */
async function signByMessage(page: Page, phone: string): Promise<void> {
  await tap(page, '去签署')
  await expectRoute(page, `${baseRoute}/eSign/index`)
  await expect(topPage(page)).toContainText('请注意接收短信')
  await expect(topPage(page).getByRole('button', { name: '复制网址' })).toBeVisible()
  await advanceSandbox(page, phone)
}

test('a farmer applies for an unsecured loan once although the response gets lost, signs, and sees where to repay it', async ({ page }) => {
  test.slow()
  const phone = await signIn(page)
  await openProduct(page, '种粮信用贷')
  await expect(topPage(page)).toContainText('4.35%~5.35%')
  await tap(page, '立即提交')
  await expect(page.getByText('请阅读个人信息收集协议')).toBeVisible()
  await fillApplication(page, '60000', '80')
  await expect(topPage(page)).toContainText('￥2,610.00~￥3,210.00')

  // An amount above the limit is changed to the limit. Even a double tap doesn't submit it, because the farmer hasn't seen it yet.
  await topPage(page).getByLabel('申请金额（元）').fill('900000')
  await topPage(page).getByRole('button', { name: '立即提交' }).dblclick()
  await expect(topPage(page).getByLabel('申请金额（元）')).toHaveValue('200000.00')
  await topPage(page).getByLabel('申请金额（元）').fill('60000')
  // The form ignores taps for a second.
  await page.waitForTimeout(1000)

  // After a refusal the input is still there.
  await failNextRequest(page, phone, { match: 'creditApply', message: '资方系统维护中', code: '500' })
  await tap(page, '立即提交')
  await expect(page.getByText('资方系统维护中')).toBeVisible()
  await expect(topPage(page).getByLabel('申请金额（元）')).toHaveValue('60000.00')
  await expireSession(page, phone, 'creditApply', () => tap(page, '立即提交'))
  await expect(topPage(page).getByLabel('申请金额（元）')).toHaveValue('60000.00')
  await failNextRequest(page, phone, { match: 'creditApply', effect: 'loseResponse' })
  await tap(page, '立即提交')
  await expect(topPage(page)).toContainText('等待审核')

  await advanceSandbox(page, phone)
  await advanceAndReopen(page, phone, '种粮信用贷')
  await expect(topPage(page)).toContainText('62,610.00')
  await signByMessage(page, phone)
  await advanceAndReopen(page, phone, '种粮信用贷')
  await expectRoute(page, `${baseRoute}/loanDetails/index`)
  await tap(page, '去还款')
  await expect(topPage(page)).toContainText('6229 1004 5508 7731 206')
  await expect(topPage(page)).toContainText('￥62,610.00')
  await tap(page, '还款试算')
  await expect(topPage(page)).toContainText('计划还款金额￥62,610.00')

  // The farmer repays in the bank's app, and returns to the open pages.
  await advanceSandbox(page, phone)
  await advanceSandbox(page, phone)
  await returnToApp(page)
  await expect(topPage(page)).toContainText('现在不用还款')
  await expect(topPage(page)).not.toContainText('￥62,610.00')
  await page.goBack()
  await expect(topPage(page)).toContainText('已结清')
  await expect(topPage(page).getByRole('button', { name: '去还款' })).toHaveCount(0)
  await open(page, `${baseRoute}/applyRecord/index`)
  await expect(productCard(page, '种粮信用贷')).toContainText('￥62,610.00')
  await expect(productCard(page, '种粮信用贷')).toContainText('已结清')
})

test('a farmer signs a guaranteed loan and pays its fee, and gives up another loan', async ({ page }) => {
  test.slow()
  const phone = await signIn(page)
  await page.goto('/')
  await page.getByRole('button', { name: '种植贷', exact: true }).click()
  await expectRoute(page, `${baseRoute}/index`)
  await productCard(page, '春耕担保贷').getByRole('button').click()
  await fillApplication(page, '90000', '60')
  await tap(page, '立即提交')
  await expect(topPage(page)).toContainText('等待审核')
  await advanceSandbox(page, phone)
  await advanceSandbox(page, phone)
  await returnToApp(page)

  // The backend fails to create the contracts at the first attempt.
  await failNextRequest(page, phone, { match: 'plantContractSign', message: '合同生成失败', code: '500' })
  await tap(page, '去签署')
  await expect(page.getByText('合同生成失败')).toBeVisible()
  await signByMessage(page, phone)
  await page.goBack()
  await productCard(page, '春耕担保贷').getByRole('button').click()
  await expect(topPage(page)).toContainText('￥10,000.00')
  await signByMessage(page, phone)
  await page.goBack()
  await productCard(page, '春耕担保贷').getByRole('button').click()

  await tap(page, '去支付')
  await dialog(page).getByRole('button', { name: '已支付' }).click()
  await expect(page.getByText('还没有查到您的付款')).toBeVisible()
  // The app doesn't ask the user to pay again if the payment has arrived, or if the app can't find out whether it has.
  await advanceSandbox(page, phone)
  await failNextRequest(page, phone, { match: 'applyHistory', effect: 'loseRequest', times: 3 })
  await tap(page, '去支付')
  await expect(page.getByText('网络连接不上')).toBeVisible()
  await expect(dialog(page)).toHaveCount(0)
  await expireSession(page, phone, 'applyHistory', () => tap(page, '去支付'))
  await expect(topPage(page)).toContainText('放款中')
  await expect(dialog(page)).toHaveCount(0)

  await page.goBack()
  await productCard(page, '合作种植贷').getByRole('button').click()
  await tap(page, '放弃支付')
  await failNextRequest(page, phone, { match: 'giveUp', effect: 'loseResponse' })
  await tap(page, '确定')
  await expectRoute(page, `${baseRoute}/applyRecord/index`)
  await tap(page, '审批状态')
  await tap(page, '借款失败')
  await expect(productCard(page, '合作种植贷')).toBeVisible()
  await expect(topPage(page).getByRole('article')).toHaveCount(3)
})

test('a risk check is repeated only by a tap, and a loan approved while the list is open can be signed', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, `${baseRoute}/applyRecord/index`)
  const checkRequests: string[] = []
  page.on('request', (request) => request.url().includes('checkRisk') && checkRequests.push(request.url()))
  await failNextRequest(page, phone, { match: 'checkRisk', effect: 'loseResponse' })
  await productCard(page, '待补录').getByRole('button').first().click()
  await expect(topPage(page).getByRole('button', { name: '再试一次' })).toBeVisible()
  await page.context().setOffline(true)
  await page.context().setOffline(false)
  // The app would send automatic retries within this time.
  await page.waitForTimeout(5000)
  expect(checkRequests).toHaveLength(1)
  // A user who returns to the app during the check doesn't send another one.
  await failNextRequest(page, phone, { match: 'checkRisk', effect: 'delay' })
  await tap(page, '再试一次')
  await expect.poll(() => checkRequests.length).toBe(2)
  await returnToApp(page)
  await releaseDelayedRequests(page, phone)
  await expect(topPage(page)).toContainText('信息不完整')
  expect(checkRequests).toHaveLength(2)

  // The lender approves the loan while the list is open. The risk check returns the new status, but not the id of the loan.
  await page.goBack()
  await expect(productCard(page, '待补录')).toBeVisible()
  for (let step = 0; step < 3; step++) await advanceSandbox(page, phone, 11)
  await failNextRequest(page, phone, { match: 'applyHistory', effect: 'delay' })
  const lookup = page.waitForRequest(/applyHistory/)
  await productCard(page, '待补录').getByRole('button').first().click()
  await lookup
  await returnToApp(page)
  await releaseDelayedRequests(page, phone)
  await expect(topPage(page).getByRole('button', { name: '去签署' })).toBeVisible()
  expect(checkRequests).toHaveLength(3)
})
