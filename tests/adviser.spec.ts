// Service advisers: how a farmer finds one, complains about one, and becomes one.
import { expect, test } from '@playwright/test'
import type { Page } from '@playwright/test'
import { advanceSandbox, choose, expectRoute, failNext, freshPhone, open, signIn, tap, topPage } from './helpers'

const adviser = '/pages-adviser/index'
const home = '/pages/home/index'
const application = '/pages-adviser/fillInformation'
const contracts = '/pages-adviser/signContract'

const agree = (page: Page, name = '确定') => page.getByRole('dialog').getByRole('button', { name }).click()

async function confirmChoice(page: Page, field: string, option?: string): Promise<void> {
  await tap(page, field)
  const sheet = page.getByRole('dialog')
  if (option) await sheet.getByText(option).click()
  await sheet.getByRole('button', { name: '确认' }).click()
  await expect(sheet).toBeHidden()
}

test('a farmer becomes an adviser, but not before every contract is signed', async ({ page }) => {
  const phone = await signIn(page)
  await page.clock.install()
  await open(page, application)
  await tap(page, '提交')
  await expect(page.getByRole('dialog')).toContainText('请选择性别')
  await agree(page)
  await choose(page, '请选择性别', '女')
  await confirmChoice(page, '点击选择时间')
  await topPage(page).getByLabel('详细地址').fill('永安村三组')
  await choose(page, '请选择任职情况', '农民')
  await topPage(page).getByLabel('申请理由').fill('种粮多年')
  await failNext(page, phone, { match: 'add-wechat', effect: 'loseResponse' })
  await tap(page, '提交')
  await agree(page)
  await expectRoute(page, home)

  // So short a reason is refused; the mended application is read back, changed and sent again.
  await advanceSandbox(page, phone)
  await open(page, contracts)
  await expect(topPage(page)).toContainText('未通过审核')
  await open(page, application)
  await expect(topPage(page).getByText('农民')).toBeVisible()
  await topPage(page).getByLabel('申请理由').fill('种粮二十年，熟悉村里每一户')
  await tap(page, '更新')
  await agree(page)
  await expectRoute(page, home)
  await advanceSandbox(page, phone)

  await open(page, contracts)
  const papers = topPage(page).getByRole('listitem')
  await expect(papers).toHaveCount(4)
  for (const paper of await papers.all()) {
    await expect(paper.getByRole('button', { name: '签署' })).toBeHidden()
    await paper.getByRole('button').click()
    await expectRoute(page, '/pages-contract/index')
    await page.goBack()
    await paper.getByRole('button', { name: '签署' }).click()
    await expect(page.getByRole('dialog')).toContainText('合同签署申请成功请查看短信消息')
    await agree(page)
  }

  // A refusal says nothing about the signatures.
  await failNext(page, phone, { match: 'applyWithContractList' })
  const refused = page.waitForResponse(/applyWithContractList/)
  await page.clock.fastForward(5000)
  await refused
  await expect(topPage(page).getByRole('button', { name: '拒签' })).toBeVisible()
  await advanceSandbox(page, phone)
  await page.clock.fastForward(5000)
  await expect(papers.getByAltText('已签署')).toHaveCount(4)
  await tap(page, '下一步')

  await confirmChoice(page, '点击选择银行卡', '中国农业银行')
  await topPage(page).getByLabel('邮箱账号').fill('wang@')
  await tap(page, '提交')
  await expect(page.getByRole('dialog')).toContainText('请输入正确的邮箱')
  await agree(page)
  await topPage(page).getByLabel('邮箱账号').fill('')
  await tap(page, '提交')
  await agree(page)
  await expectRoute(page, home)
})

test('a farmer binds the adviser whose code they scan, and reports them', async ({ page }) => {
  // Who still waits for an adviser.
  const phone = await signIn(page, `${freshPhone().slice(0, -1)}0`)
  await failNext(page, phone, { match: 'counselor/current', message: '暂无服务顾问' })
  await open(page, adviser)
  await expect(topPage(page).getByText('暂无服务顾问')).toBeVisible()
  const scan = async (seen: string) => {
    await tap(page, '点击扫码绑定')
    await page.getByRole('button', { name: seen }).click()
  }
  await scan('别的二维码')
  await expect(page.getByRole('dialog')).toContainText('这不是服务顾问的二维码')
  await agree(page)
  await scan('服务顾问的二维码')
  await agree(page, '好的')
  await expect(topPage(page).getByRole('heading', { name: '王秀兰' })).toBeVisible()

  await tap(page, '举报')
  await tap(page, '提交')
  await expect(page.getByText('请填写举报理由')).toBeVisible()
  await topPage(page).getByLabel('举报详情').fill('向我收取介绍费')
  const choice = page.waitForEvent('filechooser')
  await tap(page, '上传图片')
  await (await choice).setFiles(['sandbox/documents/field.png', 'sandbox/documents/landProof.png'])
  await expect(topPage(page).getByRole('button', { name: '删除图片' })).toHaveCount(2)

  // Without its proof the report isn't sent, and nothing has to be typed again.
  await failNext(page, phone, { match: 'common/upload', message: '图片太大' })
  await tap(page, '提交')
  await agree(page)
  await expect(page.getByRole('dialog')).toContainText('图片太大')
  await agree(page)
  const report = page.waitForRequest(/badRecord\/add/)
  await tap(page, '提交')
  await agree(page)
  const fileId = expect.stringMatching(/^\d{19}$/)
  expect((await report).postDataJSON()).toMatchObject({
    violationDesc: '向我收取介绍费',
    badRecordImageList: [fileId, fileId],
    reportPhone: phone,
  })
  await expect(page.getByRole('dialog')).toContainText('投诉成功')
  await agree(page)
  await expectRoute(page, adviser)
  // Nothing else is open any more, and the phone's way back stays in the app.
  await expect(topPage(page).getByRole('button', { name: '回到首页' })).toBeVisible()
  await page.goBack()
  await expectRoute(page, '/pages/home/index')
})
