// A loan that is secured by warehouse receipts: from the application to the repayment, which releases the receipts. If the grain
// loses value, the farmer pledges more receipts.
import { expect } from '@playwright/test'
import type { Page } from '@playwright/test'
import { advanceSandbox, expectRoute, failNextRequest, open, returnToApp, signIn, tap, test, topPage } from './helpers'

const card = (page: Page, text: string) => topPage(page).locator('.card').filter({ hasText: text }).first()
const field = (page: Page, name: string) => topPage(page).getByLabel(name)
const dialog = (page: Page) => page.getByRole('dialog').filter({ visible: true })

/**
 * Selects every receipt on offer and relies on the sandbox offering exactly four. The terms of the
 * loan name the same number, '4张仓单'.
 */
async function chooseReceipts(page: Page): Promise<void> {
  await tap(page, /请选择质押仓单/)
  await dialog(page).getByRole('checkbox', { name: '全选' }).click()
  await dialog(page).getByRole('button', { name: '确定' }).click()
  await expect(topPage(page)).toContainText('已选4个')
}

/**
 * The branch is chosen in two steps: first the bank, then a search for part of the branch name.
 * Choosing a branch leads back to the application form, which must have kept its other input.
 */
async function chooseBranch(page: Page): Promise<void> {
  await field(page, '开户行').click()
  await dialog(page).getByRole('button', { name: '中国农业银行' }).click()
  await dialog(page).getByPlaceholder('请输入支行名称').fill('望奎')
  await dialog(page).getByRole('button', { name: '中国农业银行绥化望奎支行' }).click()
  await expectRoute(page, '/pages-finance/applyLoan/index')
}

/** Submits the application. The last dialog shows the terms, and can be confirmed only after some seconds. */
async function submitApplication(page: Page, ...terms: string[]): Promise<void> {
  await tap(page, '提交申请')
  for (const term of terms) await expect(dialog(page)).toContainText(term)
  // Playwright waits until the button is enabled before it clicks. The long timeout covers the
  // seconds for which the dialog keeps it disabled.
  await dialog(page).getByRole('button', { name: '确认', exact: true }).click({ timeout: 20_000 })
}

/**
 * Takes the first application in the given state, so it relies on the list showing the newest one
 * at the top.
 */
async function openNewest(page: Page, state: string): Promise<void> {
  await open(page, '/pages-finance/applist/index')
  await topPage(page)
    .getByRole('button', { name: `借款申请-${state}` })
    .first()
    .click()
}

test('a farmer borrows against stored grain and repays, and all pages show the same amounts despite a refusal and a lost response', async ({
  page,
}) => {
  // Triples the time limit, because this test goes through the whole life of a loan and waits for
  // several dialogs that can't be confirmed at once.
  test.slow()
  const phone = await signIn(page)
  await open(page, '/pages-finance/index')
  await card(page, '仓单质押贷').getByRole('button', { name: '借款' }).click()
  await tap(page, '提交申请')
  await expect(topPage(page).getByText('请选择仓单', { exact: true })).toBeVisible()

  await chooseReceipts(page)
  const amountInput = topPage(page).getByLabel('借款金额（元）')
  await amountInput.fill('150000')
  await topPage(page).getByLabel('借款用途').fill('购买种子化肥')
  await topPage(page).getByLabel('受托支付账户名').fill('绥化农资公司')
  await topPage(page).getByLabel('受托支付账号').fill('6228480017352016418')
  // Opening and closing the list of banks selects nothing.
  await field(page, '开户行').click()
  await expect(dialog(page)).toContainText('选择银行')
  // Going back once closes only the dialog. Going back a second time leaves the choice of the bank
  // and returns to the form.
  await page.goBack()
  await expect(dialog(page)).toHaveCount(0)
  await page.goBack()
  await expect(field(page, '开户行')).toContainText('请选择')
  await chooseBranch(page)
  // The wait has to start before the tap and is awaited only afterwards. If it started later, the
  // event could already have passed.
  const fileChooser = page.waitForEvent('filechooser')
  await tap(page, '上传合同')
  await (await fileChooser).setFiles('sandbox/documents/businessLicence.png')
  await expect(topPage(page).getByRole('button', { name: '删除图片' })).toHaveCount(1)
  await topPage(page)
    .getByRole('checkbox', { name: /个人信息收集协议/ })
    .click()
  await dialog(page).getByRole('button', { name: '确定', exact: true }).click({ timeout: 20_000 })

  // What the farmer must read before confirming. The interest is 4.35% of ￥150,000.00 for 12
  // months, which is ￥6,525.00, and both together make ￥156,525.00. The later pages have to show
  // the same amounts.
  const terms = [
    '￥150,000.00',
    '4.35%',
    '12个月',
    '4张仓单',
    '￥6,525.00',
    '￥156,525.00',
    '质押服务费',
    '绥化农资公司',
    '6228480017352016418',
    '中国农业银行绥化望奎支行',
  ]
  // The method is part of the match, so requests that only read loans aren't affected.
  await failNextRequest(page, phone, { match: 'POST finance-platform/api/finLoan', code: '500', message: '资方系统维护中' })
  await submitApplication(page, ...terms)
  await expect(page.getByText('资方系统维护中')).toBeVisible()
  // After a refusal the receipts must be selected again. All other input is still there.
  await expect(topPage(page).getByText('请选择仓单', { exact: true })).toBeVisible()
  await chooseReceipts(page)
  await expect(amountInput).toHaveValue('150000.00')
  await expect(field(page, '开户行')).toContainText('中国农业银行绥化望奎支行')
  // The application arrives this time, but the app doesn't learn of it. It still has to end on the
  // page of the submitted application, without asking the farmer to apply again.
  await failNextRequest(page, phone, { match: 'POST finance-platform/api/finLoan', effect: 'loseResponse' })
  await submitApplication(page, ...terms)
  await expect(topPage(page)).toContainText('等待审核')
  await expect(topPage(page)).toContainText('150,000.00')

  await advanceSandbox(page, phone)
  await advanceSandbox(page, phone)
  await openNewest(page, '待签约')
  for (const term of ['150,000.00', '4.35%', '12个月', '6,525.00', '4张仓单']) await expect(topPage(page)).toContainText(term)
  await advanceSandbox(page, phone)
  await advanceSandbox(page, phone)
  await openNewest(page, '已放款')
  await expect(topPage(page)).toContainText('￥156,525.00')
  // Nothing has been repaid yet, so no receipt can be released. The amount is awaited first,
  // because the button would also be missing on a page that is still loading.
  await expect(topPage(page).getByRole('button', { name: '仓单解押' })).toHaveCount(0)

  // The sandbox repays half of a loan after the farmer has opened its page. That releases only the smallest receipt.
  await advanceSandbox(page, phone, 5)
  await openNewest(page, '已放款')
  // Half of the principal is ￥75,000.00, and ￥156,525.00 less that amount leaves ￥81,525.00. The
  // repaid half is also the limit for the value of the receipts that can be released.
  await expect(topPage(page)).toContainText('￥81,525.00')
  await tap(page, '仓单解押')
  await expect(topPage(page)).toContainText('￥75,000.00')
  const receipts = topPage(page).getByRole('checkbox')
  // The first receipt is worth more than the ￥75,000.00 repaid, so its release is refused. The
  // next click on it clears the selection, and the third receipt, the smallest, is within the
  // limit.
  await receipts.nth(0).click()
  await tap(page, '确认解押')
  await dialog(page).getByRole('button', { name: '确定' }).click()
  await expect(page.getByText('解押的货物评估价值不得超过已还金额')).toBeVisible()
  await receipts.nth(0).click()
  await receipts.nth(2).click()
  await failNextRequest(page, phone, { match: 'appReleasePledge', effect: 'loseResponse' })
  await tap(page, '确认解押')
  await dialog(page).getByRole('button', { name: '确定' }).click()
  await expectRoute(page, '/pages-finance/my/detail')
  // Three of the four receipts remain, so the release took effect once although its response was
  // lost.
  await expect(topPage(page).getByRole('button', { name: /^编号：/ })).toHaveCount(3)

  await advanceSandbox(page, phone)
  await openNewest(page, '已放款')
  await expect(topPage(page)).toContainText('暂无仓单')
  await expect(topPage(page).getByRole('button', { name: '去还款' })).toHaveCount(0)
})

test('a farmer can’t apply for a loan before the bank account is loaded, and confirms the lender’s current fee', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, '/pages-finance/index')
  // Both failures have to be used up before the tap on '再试一次', which then loads the account. Until
  // that happens, submitting must only ask for a bank card and open no dialog.
  await failNextRequest(page, phone, { match: 'bank/list', code: '500', message: '系统维护中', times: 2 })
  await card(page, '仓单质押贷').getByRole('button', { name: '借款' }).click()
  await chooseReceipts(page)
  await topPage(page).getByLabel('借款金额（元）').fill('50000')
  await topPage(page).getByLabel('借款用途').fill('购买种子化肥')
  await topPage(page)
    .getByRole('checkbox', { name: /个人信息收集协议/ })
    .click()
  await dialog(page).getByRole('button', { name: '确定', exact: true }).click({ timeout: 20_000 })
  await expect(field(page, '收款账户')).toContainText('系统维护中')
  await tap(page, '提交申请')
  await expect(topPage(page)).toContainText('请先绑定银行卡')
  await expect(dialog(page)).toHaveCount(0)
  await tap(page, '再试一次')
  await expect(topPage(page)).toContainText('收款账号')
  await tap(page, '提交申请')
  await expect(dialog(page)).toContainText('收款账号')

  // The lender raises the fee while the dialog is open, so the farmer has to confirm again.
  await expect(dialog(page)).toContainText('每年收取0.3%的服务费')
  // Replaced only after the dialog has shown 0.3%, so the farmer confirms a fee that is no longer
  // valid. The first click must not submit anything. It has to bring up the new fee, and only the
  // second click applies for the loan.
  await page.route('**/pledgeFeeText/**', (route) => route.fulfill({ json: { code: 200, message: '每年收取0.5%的服务费' } }))
  const confirmButton = dialog(page).getByRole('button', { name: '确认', exact: true })
  await confirmButton.click()
  await expect(dialog(page)).toContainText('刚刚有变化')
  await expect(dialog(page)).toContainText('每年收取0.5%的服务费')
  await confirmButton.click()
  await expect(topPage(page)).toContainText('等待审核')
})

test('a farmer corrects a rejected application, which then waits for review again and pays to a card that is still bound', async ({
  page,
}) => {
  const phone = await signIn(page)
  await open(page, '/pages-my/bank/index')
  await topPage(page).locator('.bank-card').first().click()
  await tap(page, '解绑银行卡')
  await dialog(page).getByRole('button', { name: '确定' }).click()
  await expect(dialog(page)).toContainText('银行卡解绑成功')
  await dialog(page).getByRole('button', { name: '确定' }).click()
  // Two cards were bound before. The one that remains is the card whose number starts with 621799,
  // and the corrected application has to pay to it.
  await expect(topPage(page).locator('.bank-card')).toHaveCount(1)
  // The sandbox repays a loan after the farmer has opened its page.
  await open(page, '/pages-finance/applist/index')
  // Opening this loan is what makes the sandbox repay it later. The outstanding amount is awaited,
  // so that the page has really loaded before the test moves on.
  await topPage(page).locator('.card').filter({ hasText: '动态库存贷' }).getByRole('button', { name: '借款申请-已放款' }).click()
  await expectRoute(page, '/pages-finance/my/detail')
  await expect(topPage(page)).toContainText('待还金额')
  await open(page, '/pages-loan/loanRecord/index')
  await topPage(page).getByRole('tab', { name: '未放款' }).click()
  // Only this request returns the terms of the product, which the form needs.
  await failNextRequest(page, phone, { match: 'applyRecords', times: 2 })
  await tap(page, '去修改')
  await tap(page, '再试一次')
  await expect(topPage(page)).toContainText('借款用途请写具体')
  await tap(page, '修改申请')
  // The amount of a rejected application counts as available credit, not as applied for.
  await expect(topPage(page).locator('.loan-credit')).toContainText('可用额度')
  await expect(topPage(page).locator('.loan-credit')).not.toContainText('申请中')
  await expect(topPage(page)).toContainText(/收款账号\s*621799/)
  await topPage(page).getByLabel('借款用途').fill('购买种子化肥')
  // The other loan on the same credit line is repaid while the form is open.
  await expect(topPage(page).locator('.loan-credit')).not.toContainText('已用额度￥0.00')
  await advanceSandbox(page, phone, 6)
  await advanceSandbox(page, phone)
  // The form isn't opened again, so it has to update the credit line by itself when the farmer
  // returns to the app, and keep the input.
  await returnToApp(page)
  await expect(topPage(page).locator('.loan-credit')).toContainText('已用额度￥0.00')
  // The delay is set up only when the correction is sent, and before the request continues. So it
  // holds back the first reading of the loan after the correction, and none of the earlier ones.
  // All requests still reach the sandbox.
  await page.route('**/api/finLoan/*', async (route) => {
    if (route.request().method() === 'PUT')
      await failNextRequest(page, phone, { match: 'GET finance-platform/api/finLoan/', effect: 'delay' })
    await route.continue()
  })
  await tap(page, '提交申请')
  await expect(page.getByText('更新成功！')).toBeVisible()
  await expectRoute(page, '/pages-finance/applist/record-tobereview')
  // Until the page has reloaded, it still offers to withdraw the application, which is under review again.
  await tap(page, '放弃申请')
  // The page still shows the old state, so the withdrawal must be checked against the current one.
  // The message names that state, and the application stays under review.
  await expect(page.getByText('现在是“待审核”')).toBeVisible()
  await expect(topPage(page)).toContainText('等待审核')
  await expect(topPage(page).getByRole('button', { name: '修改申请' })).toHaveCount(0)
})

test('a farmer pledges more receipts for a loan whose grain has lost value, and the warning disappears', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, '/pages-finance/my/account')
  await tap(page, '去还款')
  await expect(topPage(page)).toContainText(/待还金额￥[1-9][\d,.]+/)
  await page.goBack()
  await tap(page, '增补仓单')
  // Submitting without a selection must be refused and leave the form open for the choice that
  // follows.
  await tap(page, '确认提交')
  await expect(page.getByText('请选择仓单', { exact: true })).toBeVisible()
  await tap(page, '请选择质押仓单')
  await dialog(page).getByRole('checkbox').first().click()
  await dialog(page).getByRole('button', { name: '确认' }).click()
  await expect(topPage(page)).toContainText('已选1个仓单')
  await failNextRequest(page, phone, { match: 'catchUpSn', effect: 'loseResponse' })
  await tap(page, '确认提交')
  await expectRoute(page, '/pages-finance/my/account')
  // The questions are awaited first, so that the missing button is checked on a loaded page. Its
  // absence shows that the pledge was counted although the response was lost.
  await expect(topPage(page)).toContainText('常见问题')
  await expect(topPage(page).getByRole('button', { name: '增补仓单' })).toHaveCount(0)
})

test('a loan can’t be repaid before it is paid out or after it is repaid, and a repaid loan releases its receipts', async ({ page }) => {
  await signIn(page)
  await open(page, '/pages-finance/my/list')
  // Has to be called on a page whose address carries the id of the loan: an address that ends in
  // '?id=7' gives '7'. Splitting at the question mark also works if the route stands behind a '#'.
  // Opening the repayment page directly shows that the page itself refuses, and that hiding the
  // button isn't the only protection.
  const expectNoRepayment = async () => {
    const id = new URLSearchParams(page.url().split('?')[1]).get('id')
    await open(page, `/pages-finance/my/repay-detail?id=${id}`)
    await expect(topPage(page)).toContainText('现在不用还款')
  }
  await card(page, '￥200,000.00').getByRole('button', { name: '审核中' }).click()
  await expect(topPage(page).getByRole('button', { name: '查看申请进度' })).toBeVisible()
  await expect(topPage(page).getByRole('button', { name: '去还款' })).toHaveCount(0)
  await expectNoRepayment()

  await open(page, '/pages-finance/my/list?status=CLOSEOFF')
  await card(page, '已结清').getByRole('button').first().click()
  await tap(page, '仓单解押')
  // The click requires exactly one checkbox, so this loan must have a single receipt. After its
  // release the list has to be empty.
  await topPage(page).getByRole('checkbox').click()
  await tap(page, '确认解押')
  await dialog(page).getByRole('button', { name: '确定' }).click()
  await expectRoute(page, '/pages-finance/my/detail')
  await expect(topPage(page)).toContainText('暂无仓单')
  await expectNoRepayment()
})
