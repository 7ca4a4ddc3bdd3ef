import { expect } from '@playwright/test'
import type { Page } from '@playwright/test'
import { advanceSandbox, expectRoute, failNext, open, releaseDelayed, signIn, test, topPage } from './helpers'

async function photograph(page: Page, tile: string, file: string): Promise<void> {
  const choice = page.waitForEvent('filechooser')
  await topPage(page).getByRole('button', { name: tile }).click()
  await (await choice).setFiles(`sandbox/documents/${file}.png`)
  await expect(page.locator('.loading-mark')).toBeHidden()
}

const next = (page: Page, name: string) => topPage(page).getByRole('button', { name, exact: true })

async function chooseAddress(page: Page, detail: string): Promise<void> {
  await topPage(page).locator('.register-item', { hasText: '联系地址' }).getByRole('button').click()
  const sheet = page.getByRole('dialog', { name: '所在地区' })
  await sheet.getByRole('textbox').fill(detail)
  await expect(sheet.getByRole('button', { name: '确认' })).toBeEnabled()
  await sheet.getByRole('button', { name: '确认' }).click()
}

test('an enterprise is applied for, sent back, mended and accepted', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, '/pages-my/changeRole/index')
  await topPage(page).getByText('添加企业账号').click()

  await expect(next(page, '下一步')).toBeDisabled()
  await photograph(page, '拍照并上传执照信息', 'businessLicence')
  await expect(topPage(page).getByLabel('单位名称')).toHaveValue(/新禾粮食种植专业合作社/)
  await chooseAddress(page, '退回路1号')
  await failNext(page, phone, { match: 'companyApplyInfo/addOrUpdateForNotReview', effect: 'loseResponse' })
  await next(page, '下一步').click()

  await photograph(page, '上传国徽面', 'idCardBack')
  await photograph(page, '上传人像面', 'idCardFront')
  await expect(topPage(page).getByLabel('姓名')).not.toHaveValue('')
  await next(page, '下一步').click()

  await next(page, '将法人代表设为联系人').click()
  await expect(next(page, '认证并提交')).toBeDisabled()
  await photograph(page, '上传授权书', 'authorizationLetter')
  await failNext(page, phone, { match: 'submitCompanyAllInfo', effect: 'loseResponse' })
  await next(page, '认证并提交').click()
  await page.getByRole('button', { name: '识别通过' }).click()
  await expectRoute(page, '/pages-my/enterprise/addEnterpriseResult')
  await next(page, '进入选择企业').click()
  await expectRoute(page, '/pages-my/changeRole/index')
  // One application, though the answer to its first step was lost.
  await expect(topPage(page).locator('li', { hasText: '新禾' })).toHaveCount(1)
  await expect(topPage(page).locator('li', { hasText: '新禾' })).toContainText('审核中')

  // The reviewer doesn't like the address.
  await advanceSandbox(page, phone)
  await open(page, '/pages-my/enterprise/chooseEnterprise')
  const row = topPage(page).locator('li', { hasText: '新禾' })
  await expect(row).toContainText('审核未通过')
  await row.getByRole('button').first().click()
  // What is missing of a later step doesn't hold the first one.
  await failNext(page, phone, { match: 'companyLegalApplyInfo/get' })
  await next(page, '确定').click()
  await expect(topPage(page).getByText('联系地址与营业执照不一致')).toBeVisible()
  await page.reload()
  await chooseAddress(page, '丰收路1号')
  await next(page, '下一步').click()
  await next(page, '下一步').click()
  await next(page, '认证并提交').click()
  await page.getByRole('button', { name: '识别通过' }).click()
  await next(page, '进入选择企业').click()
  await advanceSandbox(page, phone)
  await open(page, '/pages-my/changeRole/index')
  await expect(topPage(page).locator('li', { hasText: '新禾' })).toContainText('已生效')
})

test('whoever taps twice stays on the next step, and whoever begins anew goes on with the same application', async ({ page }) => {
  await signIn(page)
  // Some answers only say that it is saved.
  await page.route('**/companyApplyInfo/addOrUpdateForNotReview', async (route) => {
    const response = await route.fetch()
    await route.fulfill({ response, json: { ...(await response.json()), data: null } })
  })
  for (const detail of ['丰收路1号', '丰收路2号']) {
    await open(page, '/pages-my/changeRole/index')
    await topPage(page).getByText('添加企业账号').click()
    await photograph(page, '拍照并上传执照信息', 'businessLicence')
    await chooseAddress(page, detail)
    // Nothing is begun as long as nobody can tell whether it has been.
    await page.route('**/companyaccount/get', (route) => route.abort(), { times: 3 })
    await next(page, '下一步').click()
    await expect(page.locator('.toast')).toContainText('网络连接不上')
    const place = (await next(page, '下一步').boundingBox())!
    await next(page, '下一步').click()
    await expect(next(page, '上一步')).toBeVisible()
    for (const share of [0.1, 0.5, 0.9]) await page.touchscreen.tap(place.x + place.width * share, place.y + place.height / 2)
    await expect(topPage(page).getByText('上传国徽面')).toBeVisible()
    const read = page.waitForRequest('**/customer-company-apply-info/get')
    await next(page, '上一步').click()
    expect((await read).postDataJSON().customerId).toBeTruthy()
    await expect(topPage(page).getByText(detail)).toBeVisible()
  }
  await page.goBack()
  await expect(topPage(page).locator('li', { hasText: '新禾' })).toHaveCount(1)
})

test('why an application was sent back is also told on the way from the choice of the role', async ({ page }) => {
  await signIn(page)
  await open(page, '/pages-my/changeRole/index')
  await topPage(page).getByText('绿野水稻种植专业合作社').click()
  await expect(topPage(page).getByText('营业执照照片不清晰')).toBeVisible()
})

test('a refused change leaves the record as it can be changed', async ({ page }) => {
  const phone = await signIn(page, undefined, 'enterprise')
  // The page may be the first one, before it is known who is signed in.
  await failNext(page, phone, { match: 'getCurrentUserPersonal', effect: 'delay' })
  const accountRequest = page.waitForRequest('**/getCurrentUserPersonal')
  await open(page, '/pages-my/enterprise/modifyEnterprise')
  await accountRequest
  await releaseDelayed(page, phone)
  // The second tap of a double one sends nothing.
  await next(page, '修改').dblclick()
  await expect(topPage(page).getByText('您的审核已通过')).toBeVisible()
  await topPage(page).getByLabel('注册资本').fill('伍佰万元整')
  await failNext(page, phone, { match: 'addOrUpdateForNotChange', effect: 'refuse', message: '系统维护中' })
  await next(page, '重新提交').click()
  await expect(page.getByText('系统维护中')).toBeVisible()
  await expect(topPage(page).getByLabel('注册资本')).toHaveValue('伍佰万元整')
  await failNext(page, phone, { match: 'addOrUpdateForNotChange', effect: 'loseResponse' })
  await next(page, '重新提交').click()
  await expect(topPage(page).getByText('您的审核正在审核中')).toBeVisible()
  await expect(next(page, '修改')).toBeHidden()
})

test('the contact stays the same person', async ({ page }) => {
  await signIn(page, undefined, 'enterprise')
  await open(page, '/pages-my/enterprise/modifyContact')
  await next(page, '修改').click()
  const photo = topPage(page).getByRole('button', { name: '身份证人像面' }).locator('img')
  const size = () => photo.evaluate(async (image: HTMLImageElement) => (await (await fetch(image.src)).blob()).size)
  const before = await size()
  const data = { idNo: '230126197203051080', name: '王海', address: '黑龙江省双城市' }
  await page.route('**/ocrRecognize', (route) => route.fulfill({ json: { code: '10000', success: true, message: '', data } }))
  await photograph(page, '身份证人像面', 'idCardFront')
  await expect(page.getByText('当前不支持更换联系人')).toBeVisible()
  await page.getByRole('button', { name: '确定' }).click()
  await expect.poll(size).toBe(before)
  await expect(topPage(page).getByLabel('住址')).not.toHaveValue(data.address)
})
