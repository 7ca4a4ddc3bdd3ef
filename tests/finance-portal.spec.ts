// The finance portal: opened by somebody new to it, a credit line applied for and granted, and loans followed to where they
// are repaid.
import { expect } from '@playwright/test'
import type { Page } from '@playwright/test'
import { advanceSandbox, choose, expectRoute, failNext, freshPhone, open, signIn, tap, test, topPage } from './helpers'

const PORTAL = '/pages-finance/index'
const card = (page: Page, text: string) => topPage(page).locator('.card').filter({ hasText: text }).first()

async function passIdentityCheck(page: Page): Promise<void> {
  await expectRoute(page, '/platforms/app-plus/realName/index')
  const choice = page.waitForEvent('filechooser')
  await topPage(page)
    .getByText(/点击上传身份证人像面/)
    .click()
  await (await choice).setFiles('sandbox/documents/idCardFront.png')
  await page.getByRole('button', { name: '知道了' }).click()
  await tap(page, '人脸识别')
  await page.getByRole('button', { name: '识别通过' }).click()
  await tap(page, '返回上一页')
}

test('somebody new opens the service once, though its answer is lost, and sees what there is', async ({ page }) => {
  const phone = await signIn(page, freshPhone('139'))
  // Whoever follows a link into the portal is led to the service first.
  await page.goto(`/#${PORTAL}`)
  await expectRoute(page, '/pages-finance/openservice/index')
  await expect(topPage(page)).toContainText(phone)
  await expect(topPage(page).getByRole('button', { name: '申请开通服务' })).toBeDisabled()
  await tap(page, '《金融服务协议》')
  await expect(topPage(page)).toContainText('借款与还款')
  await page.goBack()
  await topPage(page).getByRole('checkbox', { name: '我已阅读并同意' }).click()
  await tap(page, '申请开通服务')
  await page.getByRole('button', { name: '去认证' }).click()
  await passIdentityCheck(page)
  await expectRoute(page, '/pages-finance/openservice/index')
  await expect(topPage(page).locator('.card-item').filter({ hasText: '身份证号' })).toContainText(/\d{17}/)
  await failNext(page, phone, { match: 'api/user/open', effect: 'loseResponse' })
  await tap(page, '申请开通服务')
  await expectRoute(page, '/pages-finance/openservice/success')
  await tap(page, '查看可用产品')
  await expectRoute(page, PORTAL)
  await expect(topPage(page)).toContainText('最高可用额度')
  await tap(page, '去申请')
  await expectRoute(page, '/pages-finance/product-list')
  await expect(card(page, '仓单质押贷')).toContainText('4.35%~5.6%')
  // The other portal shows them what there is as well, and begins with a credit line.
  await open(page, '/pages-loan/index')
  await card(page, '仓单质押贷').getByRole('button', { name: '申请额度' }).click()
  await expectRoute(page, '/pages-finance/applyCredit/apply')
})

test('a lender with a mini-program of its own is where its customer is sent as soon as the application is there', async ({ page }) => {
  await signIn(page)
  await open(page, PORTAL)
  await card(page, 'Pellin运粮贷').getByRole('button', { name: '去申请' }).click()
  await topPage(page).getByRole('radio', { name: '个体工商户营业执照' }).click()
  await topPage(page)
    .getByRole('checkbox', { name: /个人信息收集协议/ })
    .click()
  await page.getByRole('button', { name: '确定', exact: true }).click({ timeout: 20_000 })
  await tap(page, '提交申请')
  await expect(topPage(page).getByRole('button', { name: '打开授信小程序' })).toBeVisible()
  await page.goBack()
  await expect(card(page, 'Pellin运粮贷').getByRole('button', { name: '去申请' })).toHaveCount(0)
})

test('a credit line is applied for, keeps what was filled in when it is refused, and is seen on the portal once granted', async ({
  page,
}) => {
  const phone = await signIn(page)
  await open(page, PORTAL)
  await card(page, '惠农额度贷').getByRole('button', { name: '去申请' }).click()
  await expectRoute(page, '/pages-finance/applyCredit/apply')
  await tap(page, '提交申请')
  await expect(page.getByText('请选择合作协议').last()).toBeVisible()

  await tap(page, '请选择合作协议')
  const protocol = page.locator('.van-action-sheet__item').first()
  const code = (await protocol.textContent())!.trim()
  await protocol.click()
  const choice = page.waitForEvent('filechooser')
  await tap(page, '附件材料（选填）')
  await (await choice).setFiles(['sandbox/documents/businessLicence.png', 'sandbox/documents/field.png'])
  await expect(topPage(page).getByRole('button', { name: /^删除/ })).toHaveCount(2)
  await topPage(page)
    .getByRole('checkbox', { name: /个人信息收集协议/ })
    .click()
  const agree = page.getByRole('button', { name: '确定', exact: true })
  await expect(agree).toBeEnabled({ timeout: 15_000 })
  await agree.click()

  await failNext(page, phone, { match: 'api/finCredit', message: '资方系统维护中', code: '500' })
  await tap(page, '提交申请')
  await expect(page.getByText('资方系统维护中')).toBeVisible()
  await expect(topPage(page).getByRole('button', { name: code })).toBeVisible()
  await expect(topPage(page).getByRole('button', { name: /^删除/ })).toHaveCount(2)
  await tap(page, '提交申请')
  await expect(topPage(page)).toContainText('授信初审中')

  for (let step = 0; step < 3; step++) await advanceSandbox(page, phone)
  await page.goBack()
  await expectRoute(page, PORTAL)
  await expect(card(page, '惠农额度贷')).toContainText(code)
  await expect(card(page, '惠农额度贷').getByRole('button', { name: '借款' })).toBeVisible()
})

test('what is overdue stands on the portal, owes the same on every page, and says where it is repaid', async ({ page }) => {
  await signIn(page)
  await open(page, PORTAL)
  const notice = topPage(page).getByRole('button', { name: /笔借款已逾期/ })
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

test('a loan that came back says why, and once given up is found among those', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, '/pages-finance/my/list')
  // Wherever the card is tapped.
  const notice = (await topPage(page).getByText('申请被驳回，请点开处理').boundingBox())!
  await page.touchscreen.tap(notice.x + 20, notice.y + 10)
  await expectRoute(page, '/pages-finance/my/detail')
  await open(page, '/pages-finance/applist/index')
  await tap(page, '借款申请-驳回')
  await expect(topPage(page)).toContainText('借款用途请写具体')
  await failNext(page, phone, { match: 'giveUp', effect: 'loseResponse' })
  await tap(page, '放弃申请')
  await page.getByRole('dialog').getByRole('button', { name: '放弃申请' }).click()
  await expect(page.getByText('操作成功')).toBeVisible()
  // What was given up can neither be given up again nor changed, while that is being read.
  for (const name of ['放弃申请', '修改申请']) await topPage(page).getByRole('button', { name }).click({ force: true })
  await expect(page.getByRole('dialog')).toHaveCount(0)
  await expectRoute(page, '/pages-finance/applist/index')
  await expect(topPage(page).getByText('借款申请-驳回')).toHaveCount(0)
  await choose(page, '全部', '放弃申请')
  await expect(topPage(page).getByRole('heading', { level: 3 })).toHaveCount(2)
})

test('an enterprise that enters by the loans of the banks sees its own loans, not those of the person who acts for it', async ({
  page,
}) => {
  await signIn(page, undefined, 'enterprise')
  await open(page, '/pages-finance/baffleface')
  await tap(page, '查看详情')
  await expectRoute(page, PORTAL)
  await tap(page, '我的')
  await expect(topPage(page).getByRole('heading', { level: 2 }).first()).toContainText('合作社')
})

test('a credit is listed though a loan on the page before has its id', async ({ page }) => {
  await signIn(page)
  let id = ''
  await page.route('**/finLoan/applyRecords*', async (route) => {
    const reply = await (await route.fetch()).json()
    const [first] = reply.data.records
    if (route.request().url().includes('current=1&')) id = first.id
    else Object.assign(first, { id, busiType: 'CREDIT', applyNo: 'SX001' })
    await route.fulfill({ json: reply })
  })
  await open(page, '/pages-finance/applist/index')
  await topPage(page).locator('.card').nth(9).scrollIntoViewIfNeeded()
  await expect(card(page, 'SX001')).toBeVisible()
})
