// Service advisers: a farmer chooses an adviser by QR code, reports an adviser, and applies to become one.
import { expect, test } from '@playwright/test'
import type { Page } from '@playwright/test'
import { advanceSandbox, chooseOption, expectRoute, failNextRequest, freshPhone, open, signIn, tap, topPage } from './helpers'

const adviserRoute = '/pages-adviser/index'
const homeRoute = '/pages/home/index'
const applicationRoute = '/pages-adviser/fillInformation'
const contractsRoute = '/pages-adviser/signContract'

/**
 * Taps a button of the open dialog. A page can have a button of the same name, so the search is
 * limited to the dialog.
 */
const confirmDialog = (page: Page, name = '确定') => page.getByRole('dialog').getByRole('button', { name }).click()

/**
 * Opens the sheet of a field and confirms it. Without `option`, the choice that the sheet opens
 * with is accepted. The sheet must be gone before the function returns, because it could otherwise
 * receive the next tap.
 */
async function confirmChoice(page: Page, field: string, option?: string): Promise<void> {
  await tap(page, field)
  const sheet = page.getByRole('dialog')
  if (option) await sheet.getByText(option).click()
  await sheet.getByRole('button', { name: '确认' }).click()
  await expect(sheet).toBeHidden()
}

test('a farmer applies as an adviser and signs all contracts', async ({ page }) => {
  const phone = await signIn(page)
  // The fake clock lets the test skip the waiting time between two fetches of the signatures
  // further down.
  await page.clock.install()
  await open(page, applicationRoute)
  await tap(page, '提交')
  await expect(page.getByRole('dialog')).toContainText('请选择性别')
  await confirmDialog(page)
  await chooseOption(page, '请选择性别', '女')
  await confirmChoice(page, '点击选择时间')
  await topPage(page).getByLabel('详细地址').fill('永安村三组')
  await chooseOption(page, '请选择任职情况', '农民')
  await topPage(page).getByLabel('申请理由').fill('种粮多年')
  // The application is stored although its response is lost, so the farmer must still reach the
  // home page as after a normal success.
  await failNextRequest(page, phone, { match: 'add-wechat', effect: 'loseResponse' })
  await tap(page, '提交')
  await confirmDialog(page)
  await expectRoute(page, homeRoute)

  // The staff refuse the application because the reason in it is too short. The farmer corrects the stored application and sends it again.
  await advanceSandbox(page, phone)
  await open(page, contractsRoute)
  await expect(topPage(page)).toContainText('未通过审核')
  await open(page, applicationRoute)
  // The form opens with the stored application, so only the reason has to be filled in again.
  await expect(topPage(page).getByText('农民')).toBeVisible()
  await topPage(page).getByLabel('申请理由').fill('种粮二十年，熟悉村里每一户')
  await tap(page, '更新')
  await confirmDialog(page)
  await expectRoute(page, homeRoute)
  await advanceSandbox(page, phone)

  await open(page, contractsRoute)
  const contractRows = topPage(page).getByRole('listitem')
  // `all()` below doesn't wait for rows to appear, so the list must be complete first.
  await expect(contractRows).toHaveCount(4)
  for (const row of await contractRows.all()) {
    // A contract can only be signed after it was opened: the button is missing until the farmer
    // comes back from the contract page.
    await expect(row.getByRole('button', { name: '签署' })).toBeHidden()
    await row.getByRole('button').click()
    await expectRoute(page, '/pages-contract/index')
    await page.goBack()
    await row.getByRole('button', { name: '签署' }).click()
    await expect(page.getByRole('dialog')).toContainText('合同签署申请成功请查看短信消息')
    await confirmDialog(page)
  }

  // If the signatures can't be refetched, the page keeps their last known state.
  await failNextRequest(page, phone, { match: 'applyWithContractList' })
  // The wait starts before the clock moves, because the response could otherwise arrive before
  // anyone listens for it.
  const refusal = page.waitForResponse(/applyWithContractList/)
  // Five seconds are enough to make the page fetch the signatures again.
  await page.clock.fastForward(5000)
  await refusal
  await expect(topPage(page).getByRole('button', { name: '拒签' })).toBeVisible()
  // The sandbox moves on to the state in which all four contracts are signed, and the next fetch
  // must show it.
  await advanceSandbox(page, phone)
  await page.clock.fastForward(5000)
  await expect(contractRows.getByAltText('已签署')).toHaveCount(4)
  await expect(topPage(page).getByText('没有更新')).toBeHidden()
  await tap(page, '下一步')

  await confirmChoice(page, '点击选择银行卡', '中国农业银行')
  await topPage(page).getByLabel('邮箱账号').fill('wang@')
  await tap(page, '提交')
  await expect(page.getByRole('dialog')).toContainText('请输入正确的邮箱')
  await confirmDialog(page)
  // The mail address is optional: an incomplete one is refused, but an empty one is accepted.
  await topPage(page).getByLabel('邮箱账号').fill('')
  await tap(page, '提交')
  await confirmDialog(page)
  await expectRoute(page, homeRoute)
})

test('a farmer scans the QR code of an adviser, and later reports the adviser', async ({ page }) => {
  // The sandbox has no adviser yet for numbers that end with 0.
  const phone = await signIn(page, `${freshPhone().slice(0, -1)}0`)
  await failNextRequest(page, phone, { match: 'counselor/current', message: '暂无服务顾问' })
  await open(page, adviserRoute)
  await expect(topPage(page).getByText('暂无服务顾问')).toBeVisible()
  // The scan is simulated: each QR code is offered as a button with its name.
  const scan = async (qrCode: string) => {
    await tap(page, '点击扫码绑定')
    await page.getByRole('button', { name: qrCode }).click()
  }
  // A foreign QR code must only lead to a message. The farmer can scan again right after it.
  await scan('别的二维码')
  await expect(page.getByRole('dialog')).toContainText('这不是服务顾问的二维码')
  await confirmDialog(page)
  await scan('服务顾问的二维码')
  await confirmDialog(page, '好的')
  await expect(topPage(page).getByRole('heading', { name: '王秀兰' })).toBeVisible()

  await tap(page, '举报')
  await tap(page, '提交')
  await expect(page.getByText('请填写举报理由')).toBeVisible()
  await topPage(page).getByLabel('举报详情').fill('向我收取介绍费')
  // The wait must start before the tap that opens the file chooser, or the event would be missed.
  const fileChooser = page.waitForEvent('filechooser')
  await tap(page, '上传图片')
  await (await fileChooser).setFiles(['sandbox/documents/field.png', 'sandbox/documents/landProof.png'])
  await expect(topPage(page).getByRole('button', { name: '删除图片' })).toHaveCount(2)

  // If a picture can't be uploaded, the report isn't sent and the form keeps the input.
  for (const [fault, message] of [
    [{ message: '图片太大' }, '图片太大'],
    [{ effect: 'loseRequest' }, '还没有提交。网络连接不上'],
  ] as const) {
    // The fault applies to one upload only, so each round needs its own. The first dialog confirms
    // the report, the second one shows the error.
    await failNextRequest(page, phone, { match: 'common/upload', ...fault })
    await tap(page, '提交')
    await confirmDialog(page)
    await expect(page.getByRole('dialog')).toContainText(message)
    await confirmDialog(page)
  }
  // The tap that follows also succeeds without choosing the pictures again, which shows that the
  // form kept them.
  const reportRequest = page.waitForRequest(/badRecord\/add/)
  await tap(page, '提交')
  await confirmDialog(page)
  // The ids must stay strings, because numbers of 19 digits exceed the range in which JavaScript
  // represents integers exactly. There is one id for each of the two pictures, so the failed
  // attempts left no extra ones in the report.
  const fileId = expect.stringMatching(/^\d{19}$/)
  expect((await reportRequest).postDataJSON()).toMatchObject({
    violationDesc: '向我收取介绍费',
    badRecordImageList: [fileId, fileId],
    reportPhone: phone,
  })
  await expect(page.getByRole('dialog')).toContainText('投诉成功')
  await confirmDialog(page)
  await expectRoute(page, adviserRoute)
  // The other pages are closed, and the phone's back key leads to the home page.
  await expect(topPage(page).getByRole('button', { name: '回到首页' })).toBeVisible()
  await page.goBack()
  await expectRoute(page, '/pages/home/index')
})
