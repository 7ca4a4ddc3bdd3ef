// The finance portal: new users register for the service, apply for a credit line, and follow their loans until the repayment.
import { expect } from '@playwright/test'
import type { Page } from '@playwright/test'
import {
  advanceSandbox,
  chooseOption,
  expectRoute,
  failNextRequest,
  freshPhone,
  open,
  returnToApp,
  signIn,
  tap,
  test,
  topPage,
} from './helpers'

const PORTAL_ROUTE = '/pages-finance/index'
/**
 * Playwright looks up a locator at the moment of use, so a card found this way is searched again
 * on whichever page is then on top. If several cards contain the text, the first one counts.
 */
const card = (page: Page, text: string) => topPage(page).locator('.card').filter({ hasText: text }).first()

/**
 * Starts on the page for the identity check and ends with the tap that leads back, so the caller
 * has to check the route it returns to. The wait for the file chooser begins before the tap that
 * opens it; setFiles then supplies the picture of the identity card.
 */
async function passIdentityCheck(page: Page): Promise<void> {
  await expectRoute(page, '/platforms/app-plus/realName/index')
  const fileChooser = page.waitForEvent('filechooser')
  await topPage(page)
    .getByText(/点击上传身份证人像面/)
    .click()
  await (await fileChooser).setFiles('sandbox/documents/idCardFront.png')
  await page.getByRole('button', { name: '知道了' }).click()
  await tap(page, '人脸识别')
  await page.getByRole('button', { name: '识别通过' }).click()
  await tap(page, '返回上一页')
}

test('a new user opens the finance service, although the response is lost, and sees the products', async ({ page }) => {
  // The test needs a phone number that has not registered for the service, since a known user
  // would not be led to the registration page.
  const phone = await signIn(page, freshPhone('139'))
  // A link to the portal first leads new users to the page where they register for the service.
  await page.goto(`/#${PORTAL_ROUTE}`)
  await expectRoute(page, '/pages-finance/openservice/index')
  await expect(topPage(page)).toContainText(phone)
  // The button stays disabled until the agreement is accepted. Reading the agreement and going
  // back is not enough; the checkbox below has to be ticked.
  await expect(topPage(page).getByRole('button', { name: '申请开通服务' })).toBeDisabled()
  await tap(page, '《金融服务协议》')
  await expect(topPage(page)).toContainText('借款与还款')
  await page.goBack()
  await topPage(page).getByRole('checkbox', { name: '我已阅读并同意' }).click()
  await tap(page, '申请开通服务')
  await page.getByRole('button', { name: '去认证' }).click()
  await passIdentityCheck(page)
  await expectRoute(page, '/pages-finance/openservice/index')
  // The pattern asks for 17 digits because the 18th character of an identity number can be the
  // letter X.
  await expect(topPage(page).locator('.card-item').filter({ hasText: '身份证号' })).toContainText(/\d{17}/)
  // The service is opened although the app gets no answer. The success page must follow from this
  // one tap, without an error or a second attempt by the user.
  await failNextRequest(page, phone, { match: 'api/user/open', effect: 'loseResponse' })
  await tap(page, '申请开通服务')
  await expectRoute(page, '/pages-finance/openservice/success')
  await tap(page, '查看可用产品')
  await expectRoute(page, PORTAL_ROUTE)
  await expect(topPage(page)).toContainText('最高可用额度')
  await tap(page, '去申请')
  await expectRoute(page, '/pages-finance/product-list')
  await expect(card(page, '仓单质押贷')).toContainText('4.35%~5.6%')
  // The loan portal shows the same products. There, an application starts with the credit line.
  await open(page, '/pages-loan/index')
  await card(page, '仓单质押贷').getByRole('button', { name: '申请额度' }).click()
  await expectRoute(page, '/pages-finance/applyCredit/apply')
})

test('a farmer applies to a lender, continues in the lender’s own mini-program, and signs through a text message', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, PORTAL_ROUTE)
  await card(page, 'Pellin运粮贷').getByRole('button', { name: '去申请' }).click()
  await topPage(page).getByRole('radio', { name: '个体工商户营业执照' }).click()
  await topPage(page)
    .getByRole('checkbox', { name: /个人信息收集协议/ })
    .click()
  // The click waits until the button is there and enabled, and gives up after 20 seconds.
  await page.getByRole('button', { name: '确定', exact: true }).click({ timeout: 20_000 })
  await tap(page, '提交申请')
  await expect(topPage(page).getByRole('button', { name: '打开授信小程序' })).toBeVisible()
  await page.goBack()
  // Going back must show the portal with the new state: a product that has been applied for offers
  // no second application.
  await expect(card(page, 'Pellin运粮贷').getByRole('button', { name: '去申请' })).toHaveCount(0)

  // Two steps of the sandbox bring the application to the state 待签约. The third one, further down,
  // stands for the signature.
  for (let step = 0; step < 2; step++) await advanceSandbox(page, phone)
  await tap(page, '申请记录')
  await tap(page, '授信申请-待签约')
  await expect(topPage(page)).toContainText('请点开短信中的网址签署')
  await advanceSandbox(page, phone)
  // The test opens no page itself after the signature. The page that is already open has to show
  // the result once the farmer is back.
  await returnToApp(page)
  await expect(topPage(page)).toContainText('产品授信成功')
})

test('a farmer applies for a credit line, again after a refusal, and sees it on the portal', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, PORTAL_ROUTE)
  await card(page, '惠农额度贷').getByRole('button', { name: '去申请' }).click()
  await expectRoute(page, '/pages-finance/applyCredit/apply')
  await tap(page, '提交申请')
  await expect(page.getByText('请选择合作协议').last()).toBeVisible()

  await tap(page, '请选择合作协议')
  const agreement = page.locator('.van-action-sheet__item').first()
  // The code is read before the tap, while the sheet is still open. It identifies the agreement
  // twice later: in the form after the failed attempt, and on the portal's card at the end.
  const code = (await agreement.textContent())!.trim()
  await agreement.click()
  const fileChooser = page.waitForEvent('filechooser')
  await tap(page, '附件材料（选填）')
  // Both pictures go into one chooser, which Playwright accepts only if the file input allows
  // several files.
  await (await fileChooser).setFiles(['sandbox/documents/businessLicence.png', 'sandbox/documents/field.png'])
  await expect(topPage(page).getByRole('button', { name: /^删除/ })).toHaveCount(2)
  await topPage(page)
    .getByRole('checkbox', { name: /个人信息收集协议/ })
    .click()
  const confirmButton = page.getByRole('button', { name: '确定', exact: true })
  await expect(confirmButton).toBeEnabled()
  await confirmButton.click()

  // The lender's message must reach the farmer as it is, and the form must survive the failure.
  // The agreement and both pictures are checked below, and the second attempt sends them without
  // any new input.
  await failNextRequest(page, phone, { match: 'api/finCredit', message: '资方系统维护中', code: '500' })
  await tap(page, '提交申请')
  await expect(page.getByText('资方系统维护中')).toBeVisible()
  await expect(topPage(page).getByRole('button', { name: code })).toBeVisible()
  await expect(topPage(page).getByRole('button', { name: /^删除/ })).toHaveCount(2)
  await tap(page, '提交申请')
  await expect(topPage(page)).toContainText('授信初审中')

  // Three steps lead from the first examination to the granted credit line, after which the portal
  // offers a loan in place of the application.
  for (let step = 0; step < 3; step++) await advanceSandbox(page, phone)
  await page.goBack()
  await expectRoute(page, PORTAL_ROUTE)
  await expect(card(page, '惠农额度贷')).toContainText(code)
  await expect(card(page, '惠农额度贷').getByRole('button', { name: '借款' })).toBeVisible()
})

test('a farmer sees an overdue loan with the same amount on every page, and the account for the repayment', async ({ page }) => {
  await signIn(page)
  await open(page, PORTAL_ROUTE)
  const notice = topPage(page).getByRole('button', { name: /笔借款已逾期/ })
  // Takes the first number with two decimals, including its commas, such as 12,345.60. The number
  // of loans in front of 笔 has no decimals and is skipped. The other pages are compared with this
  // text, so they must format the amount in the same way.
  const amount = (await notice.textContent())!.match(/[\d,]+\.\d\d/)![0]
  await notice.click()
  await expectRoute(page, '/pages-finance/my/overduelist')
  await expect(card(page, '已逾期')).toContainText(amount)
  await tap(page, '去还款')
  await expectRoute(page, '/pages-finance/my/repay-detail')
  await expect(topPage(page)).toContainText('6217 0800 3026 1180 452')

  await open(page, '/pages-finance/applist/index')
  await topPage(page).getByRole('button', { name: '借款申请-已放款' }).first().click()
  await expectRoute(page, '/pages-finance/my/detail')
  await expect(topPage(page)).toContainText(amount)
  await expect(topPage(page)).toContainText('已逾期，请尽快还款')
  await tap(page, '去还款')
  await expect(topPage(page)).toContainText('请您还款至以下账户')
})

test('a farmer reads why a loan was refused and gives up the application', async ({ page }) => {
  // The clock has to be installed before it can be paused below, and before the app starts its
  // timers. Until then it runs on normally.
  await page.clock.install()
  const phone = await signIn(page)
  await open(page, '/pages-finance/my/list')
  // A tap anywhere on the card opens the loan, also on this text.
  const notice = (await topPage(page).getByText('申请被驳回，请点开处理').boundingBox())!
  // Taps a point on the screen, 20 pixels to the right of the text's corner and 10 below it.
  // Unlike a click on a locator, this reaches whatever lies there, as a finger would.
  await page.touchscreen.tap(notice.x + 20, notice.y + 10)
  await expectRoute(page, '/pages-finance/my/detail')
  await open(page, '/pages-finance/applist/index')
  await tap(page, '借款申请-驳回')
  await expect(topPage(page)).toContainText('借款用途请写具体')
  await failNextRequest(page, phone, { match: 'giveUp', effect: 'loseResponse' })
  await tap(page, '放弃申请')
  await page.getByRole('dialog').getByRole('button', { name: '放弃申请' }).click()
  await expect(page.getByText('操作成功')).toBeVisible()
  // While the success message is visible, the application can neither be given up again nor changed. The clock is stopped, so that the
  // message stays until both taps, also on a busy machine.
  await page.clock.pauseAt(await page.evaluate(() => Date.now() + 1000))
  // With force, Playwright does not wait until the button can receive the click. An ordinary click
  // could wait for the message to disappear, which can't happen while the clock is stopped.
  for (const name of ['放弃申请', '修改申请']) await topPage(page).getByRole('button', { name }).click({ force: true })
  // The running clock lets the message end, and the app then returns to the list by itself. A
  // dialog at this point would mean that one of the two taps was accepted.
  await page.clock.resume()
  await expect(page.getByRole('dialog')).toHaveCount(0)
  await expectRoute(page, '/pages-finance/applist/index')
  await expect(topPage(page).getByText('借款申请-驳回')).toHaveCount(0)
  await chooseOption(page, '全部', '放弃申请')
  await expect(topPage(page).getByRole('heading', { level: 3 })).toHaveCount(2)
})

test('an enterprise sees its own loans, not those of the person who acts for it', async ({ page }) => {
  // With undefined, the choice of the phone number is left to signIn; the third argument selects
  // the enterprise.
  await signIn(page, undefined, 'enterprise')
  await open(page, '/pages-finance/baffleface')
  await tap(page, '查看详情')
  await expectRoute(page, PORTAL_ROUTE)
  await tap(page, '我的')
  await expect(topPage(page).getByRole('heading', { level: 2 }).first()).toContainText('合作社')
})

test('a credit line is listed even if a loan on the previous page of the list has the same id', async ({ page }) => {
  await signIn(page)
  let id = ''
  // The handler fetches the real reply and changes the first record of the later pages. It
  // remembers the id from page 1 and gives it to a record of another kind, CREDIT with the number
  // SX001. A list that tells its entries apart by id alone would lose one of the two.
  await page.route('**/finLoan/applyRecords*', async (route) => {
    const reply = await (await route.fetch()).json()
    const [record] = reply.data.records
    // The & after current=1 keeps pages 10 to 19 from being taken for the first page. Page 1 has
    // to be answered before page 2, otherwise the id is still empty.
    if (route.request().url().includes('current=1&')) id = record.id
    else Object.assign(record, { id, busiType: 'CREDIT', applyNo: 'SX001' })
    await route.fulfill({ json: reply })
  })
  await open(page, '/pages-finance/applist/index')
  // Scrolling to the tenth card makes the list load its next page, which contains the changed
  // record.
  await topPage(page).locator('.card').nth(9).scrollIntoViewIfNeeded()
  await expect(card(page, 'SX001')).toBeVisible()
})
