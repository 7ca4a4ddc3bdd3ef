/*
 * Takes an enterprise account from the application through refusal and correction to acceptance,
 * and then changes the data of an existing enterprise. The form has several steps that are filled
 * partly by recognition of the uploaded pictures, so uploadPhoto has to finish before the fields
 * are checked. Lost, delayed and incomplete replies test that the app neither creates a second
 * application nor loses what was entered. advanceSandbox stands for the decision of the staff.
 */
import { expect } from '@playwright/test'
import type { Page } from '@playwright/test'
import { advanceSandbox, expectRoute, failNextRequest, open, releaseDelayedRequests, signIn, test, topPage } from './helpers'

async function uploadPhoto(page: Page, tile: string, file: string): Promise<void> {
  // The wait starts before the tap that opens the file dialog, because the event would otherwise
  // be missed.
  const fileChooser = page.waitForEvent('filechooser')
  await topPage(page).getByRole('button', { name: tile }).click()
  await (await fileChooser).setFiles(`sandbox/documents/${file}.png`)
  // The upload runs on after the file is chosen. Callers rely on its end, since they check the
  // recognized values next.
  await expect(page.locator('.spinner')).toBeHidden()
}

const button = (page: Page, name: string) => topPage(page).getByRole('button', { name, exact: true })

/**
 * Fills in only the detail. The region must already be set, here after the upload of the licence,
 * or the button would stay disabled.
 */
async function enterAddress(page: Page, detail: string): Promise<void> {
  await topPage(page).locator('.form-row', { hasText: '联系地址' }).getByRole('button').click()
  const sheet = page.getByRole('dialog', { name: '所在地区' })
  await sheet.getByRole('textbox').fill(detail)
  await expect(sheet.getByRole('button', { name: '确认' })).toBeEnabled()
  await sheet.getByRole('button', { name: '确认' }).click()
}

test('a farmer applies for an enterprise account, corrects the refused application and is accepted', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, '/pages-my/changeRole/index')
  await topPage(page).getByText('添加企业账号').click()

  await expect(button(page, '下一步')).toBeDisabled()
  await uploadPhoto(page, '拍照并上传执照信息', 'businessLicence')
  // Nobody types this name, so it must come from the picture.
  await expect(topPage(page).getByLabel('单位名称')).toHaveValue(/新禾粮食种植专业合作社/)
  // This address leads to the refusal further down. The correction replaces it with 丰收路1号, which
  // is accepted.
  await enterAddress(page, '退回路1号')
  await failNextRequest(page, phone, { match: 'companyApplyInfo/addOrUpdateForNotReview', effect: 'loseResponse' })
  await button(page, '下一步').click()

  await uploadPhoto(page, '上传国徽面', 'idCardBack')
  await uploadPhoto(page, '上传人像面', 'idCardFront')
  // The next step may open only after the name has been recognized, and this check waits for it.
  await expect(topPage(page).getByLabel('姓名')).not.toHaveValue('')
  await button(page, '下一步').click()

  await button(page, '将法人代表设为联系人').click()
  // Taking over the legal representative as contact isn't enough, because the letter of
  // authorization is still missing.
  await expect(button(page, '认证并提交')).toBeDisabled()
  await uploadPhoto(page, '上传授权书', 'authorizationLetter')
  await failNextRequest(page, phone, { match: 'submitCompanyAllInfo', effect: 'loseResponse' })
  await button(page, '认证并提交').click()
  await page.getByRole('button', { name: '识别通过' }).click()
  await expectRoute(page, '/pages-my/enterprise/addEnterpriseResult')
  await button(page, '进入选择企业').click()
  await expectRoute(page, '/pages-my/changeRole/index')
  // There is only one application, although the response to its first step was lost.
  await expect(topPage(page).locator('li', { hasText: '新禾' })).toHaveCount(1)
  await expect(topPage(page).locator('li', { hasText: '新禾' })).toContainText('审核中')

  // The staff refuse the application because of its address. The list still says that it is in review, but a tap opens the correction.
  await advanceSandbox(page, phone)
  await topPage(page).getByRole('button', { name: '新禾' }).first().click()
  await expectRoute(page, '/pages-my/enterprise/addEnterprise/index')
  await open(page, '/pages-my/enterprise/chooseEnterprise')
  const row = topPage(page).locator('li', { hasText: '新禾' })
  await expect(row).toContainText('审核未通过')
  await row.getByRole('button').first().click()
  // The first step opens even if the data of a later step can't be loaded.
  await failNextRequest(page, phone, { match: 'companyLegalApplyInfo/get' })
  await button(page, '确定').click()
  await expect(topPage(page).getByText('联系地址与营业执照不一致')).toBeVisible()
  // After the reload the form can't use anything kept in memory, so the picture has to be loaded
  // anew.
  await page.reload()
  const licencePicture = topPage(page).getByRole('button', { name: '拍照并上传执照信息' }).locator('img')
  // Fails if the picture still has the object URL from before the reload.
  await licencePicture.evaluate((image: HTMLImageElement) => fetch(image.src))
  await enterAddress(page, '丰收路1号')
  // Only the address is corrected. The later steps must still hold the data and pictures of the
  // first attempt, as nothing is uploaded again on the way to the submission.
  await button(page, '下一步').click()
  await button(page, '下一步').click()
  await button(page, '认证并提交').click()
  await page.getByRole('button', { name: '识别通过' }).click()
  await button(page, '进入选择企业').click()
  await advanceSandbox(page, phone)
  await open(page, '/pages-my/changeRole/index')
  await expect(topPage(page).locator('li', { hasText: '新禾' })).toContainText('已生效')
})

test('a double tap skips no step, and starting again continues the same application', async ({ page }) => {
  await signIn(page)
  // Some replies contain only the success code, and no data.
  await page.route('**/companyApplyInfo/addOrUpdateForNotReview', async (route) => {
    // The request does reach the backend and the application is saved, but the app has to get its
    // id in another way.
    const response = await route.fetch()
    await route.fulfill({ response, json: { ...(await response.json()), data: null } })
  })
  // The second round starts from the beginning with another street. It must change the application
  // of the first round and not add one.
  for (const street of ['丰收路1号', '丰收路2号']) {
    await open(page, '/pages-my/changeRole/index')
    await topPage(page).getByText('添加企业账号').click()
    await uploadPhoto(page, '拍照并上传执照信息', 'businessLicence')
    await enterAddress(page, street)
    // If the existing applications can't be loaded, no new one is created.
    await page.route('**/companyaccount/get', (route) => route.abort(), { times: 3 })
    // The route aborts three requests and then ends, so this tap fails while the later one gets
    // through.
    await button(page, '下一步').click()
    await expect(page.locator('.toast')).toContainText('网络连接不上')
    // The position is measured before the tap, as the button is no longer there afterwards.
    const box = (await button(page, '下一步').boundingBox())!
    await button(page, '下一步').click()
    await expect(button(page, '上一步')).toBeVisible()
    // The taps land at 10, 50 and 90 percent of the old button's width. With x at 16 and a width
    // of 358, that is about 52, 195 and 338. They hit whatever the second step shows at that
    // place, and must not trigger it.
    for (const position of [0.1, 0.5, 0.9]) await page.touchscreen.tap(box.x + box.width * position, box.y + box.height / 2)
    await expect(topPage(page).getByText('上传国徽面')).toBeVisible()
    const detailRequest = page.waitForRequest('**/customer-company-apply-info/get')
    await button(page, '上一步').click()
    // The id shows that the form is tied to the saved application, although the reply to the
    // saving contained no data.
    expect((await detailRequest).postDataJSON().customerId).toBeTruthy()
    await expect(topPage(page).getByText(street)).toBeVisible()
  }
  await page.goBack()
  // Both rounds together must leave one entry.
  await expect(topPage(page).locator('li', { hasText: '新禾' })).toHaveCount(1)
})

test('a farmer opens a refused application from the list of accounts and sees the reason', async ({ page }) => {
  await signIn(page)
  await open(page, '/pages-my/changeRole/index')
  await topPage(page).getByText('绿野水稻种植专业合作社').click()
  await expect(topPage(page).getByText('营业执照照片不清晰')).toBeVisible()
})

test('an enterprise changes its data, and a refused change stays in the form', async ({ page }) => {
  const phone = await signIn(page, undefined, 'enterprise')
  // The page may open before the signed-in user is loaded.
  await failNextRequest(page, phone, { match: 'getCurrentUserPersonal', effect: 'delay' })
  const accountRequest = page.waitForRequest('**/getCurrentUserPersonal')
  await open(page, '/pages-my/enterprise/modifyEnterprise')
  // The request must be under way before the release. The page is then already open while the
  // user's data is still missing.
  await accountRequest
  await releaseDelayedRequests(page, phone)
  // The second tap must not hit the submit button that replaces this one.
  await button(page, '修改').dblclick()
  await expect(topPage(page).getByText('您的审核已通过')).toBeVisible()
  await topPage(page).getByLabel('注册资本').fill('伍佰万元整')
  await failNextRequest(page, phone, { match: 'addOrUpdateForNotChange', effect: 'refuse', message: '系统维护中' })
  await button(page, '重新提交').click()
  await expect(page.getByText('系统维护中')).toBeVisible()
  // The refused value must remain, so that the second attempt can send it without new input.
  await expect(topPage(page).getByLabel('注册资本')).toHaveValue('伍佰万元整')
  await failNextRequest(page, phone, { match: 'addOrUpdateForNotChange', effect: 'loseResponse' })
  await button(page, '重新提交').click()
  await expect(topPage(page).getByText('您的审核正在审核中')).toBeVisible()
  // While the change is in review, no further change may be started.
  await expect(button(page, '修改')).toBeHidden()
})

test('an enterprise can’t upload the identity card of another contact', async ({ page }) => {
  await signIn(page, undefined, 'enterprise')
  await open(page, '/pages-my/enterprise/modifyContact')
  await button(page, '修改').click()
  const photo = topPage(page).getByRole('button', { name: '身份证人像面' }).locator('img')
  // The size in bytes serves to tell the pictures apart, because the address of an image may
  // change while its content stays the same.
  const getPhotoSize = () => photo.evaluate(async (image: HTMLImageElement) => (await (await fetch(image.src)).blob()).size)
  const previousSize = await getPhotoSize()
  const data = { idNo: '230126197203051080', name: '王海', address: '黑龙江省双城市' }
  // The reply of the recognition is replaced, so the card counts as that of another contact
  // whatever the uploaded picture shows.
  await page.route('**/ocrRecognize', (route) => route.fulfill({ json: { code: '10000', success: true, message: '', data } }))
  await uploadPhoto(page, '身份证人像面', 'idCardFront')
  await expect(page.getByText('当前不支持更换联系人')).toBeVisible()
  await page.getByRole('button', { name: '确定' }).click()
  // The old picture may return a moment after the message is closed, so its size is read
  // repeatedly.
  await expect.poll(getPhotoSize).toBe(previousSize)
  // The recognized data must be dropped together with the picture.
  await expect(topPage(page).getByLabel('住址')).not.toHaveValue(data.address)
})
