/*
 * Checks in the browser how a new user proves their identity, and that the app opens selling once
 * this is done. One test goes through a photo of the card and a face check, the other through
 * typed data and a manual review. Each injected failure is set up before the tap that sends the
 * request, and the phone number returned by signIn is passed along with it.
 */
import { expect, test } from '@playwright/test'
import type { Page } from '@playwright/test'
import {
  advanceSandbox,
  expectRoute,
  failNextRequest,
  freshPhone,
  sendLostRequest,
  open,
  signIn,
  topPage,
  lostResponseTimeout,
} from './helpers'

async function photographIdCard(page: Page): Promise<void> {
  // The wait starts before the click and is awaited only afterwards, because the chooser could
  // otherwise open before anyone listens. The function returns once the file is set, not once the
  // card is read, so callers wait for the outcome themselves.
  const fileChooser = page.waitForEvent('filechooser')
  await topPage(page)
    .getByText(/点击上传身份证人像面/)
    .click()
  await (await fileChooser).setFiles('sandbox/documents/idCardFront.png')
}

/**
 * Returns right after the second click without waiting for the verification, so a caller that
 * needs the request must start waiting for it beforehand.
 */
const passFaceCheck = async (page: Page) => {
  await topPage(page).getByRole('button', { name: '人脸识别' }).click()
  await page.getByRole('button', { name: '识别通过' }).click()
}

test('a new user photographs the identity card, passes the face check and is verified', async ({ page }) => {
  const phone = await signIn(page, freshPhone('139'))
  await open(page, '/pages/my/index')
  await topPage(page).getByText('实名认证').click()
  await topPage(page).getByRole('button', { name: '人脸识别' }).click()
  await expect(page.getByText('请先进行ocr识别获取身份证信息')).toBeVisible()
  await photographIdCard(page)
  await page.getByRole('button', { name: '知道了' }).click()
  // A filled name shows that the first photo has been read, so the failure set up next can only
  // hit the second one.
  await expect(topPage(page).getByLabel('姓名')).not.toHaveValue('')

  // The second photo can't be read, so the request must not contain the id of the first photo.
  await failNextRequest(page, phone, { match: 'ocrRecognize', message: '照片太模糊' })
  await photographIdCard(page)
  await expect(page.getByText('照片太模糊')).toBeVisible()
  await failNextRequest(page, phone, { match: 'realNameAuthApp', effect: 'loseResponse' })
  const request = page.waitForRequest('**/realNameAuthApp')
  await passFaceCheck(page)
  expect((await request).postDataJSON()).not.toHaveProperty('idCardFront')
  // The response was lost, so the app must learn of the success in some other way than from this
  // reply.
  await expect(topPage(page).getByText('认证成功').last()).toBeVisible()
  await topPage(page).getByText('返回上一页').click()
  await expect(topPage(page).getByText('已实名')).toBeVisible()
})

test('a user whose identity card is used by another account is refused, and one whom the backend can’t verify requests a manual review', async ({
  page,
}) => {
  await page.clock.install()
  const phone = await signIn(page, freshPhone('139'))
  await open(page, '/pages/my/index')
  await topPage(page).getByText('实名认证').click()
  await topPage(page).getByText('身份证不在身边').click()
  await topPage(page).getByLabel('姓名').fill(' 王 海 ')
  await topPage(page).getByLabel('证件地址').fill('黑龙江省双城市')
  const numberInput = topPage(page).getByLabel('身份证号')
  // The last character of an identity number is a check digit. Here it is 0 where the first 17
  // digits call for 5, while the two numbers used later are valid.
  await numberInput.fill('230126197203051000')
  await topPage(page).getByRole('button', { name: '人脸识别' }).click()
  await expect(page.getByText('请输入正确的身份证号')).toBeVisible()

  await numberInput.fill('23012619720305103X')
  await topPage(page).getByRole('button', { name: '人脸识别' }).click()
  await expect(page.getByText('占用提示')).toBeVisible()
  // Declining leaves the form open for the next number. Without `exact`, a button whose name
  // merely contains 否 would match too.
  await page.getByRole('button', { name: '否', exact: true }).click()

  await numberInput.fill('230126197203051021')
  await passFaceCheck(page)
  // After a lost request the user can submit again without a new face check.
  await failNextRequest(page, phone, { match: 'manualReview', effect: 'loseRequest' })
  await sendLostRequest(page, 'manualReview', () => page.getByRole('button', { name: '人工审核' }).click())
  await expect(page.getByText('提交人工审核失败，请重试')).toBeVisible(lostResponseTimeout)
  // Now the backend does get the request, so the app must report it as submitted, not as failed
  // like the time before.
  await failNextRequest(page, phone, { match: 'manualReview', effect: 'loseResponse' })
  await page.getByRole('button', { name: '人工审核' }).click()
  await expect(page.getByText('您已提交人工审核，将在24小时内处理！')).toBeVisible()
  // Going back once closes both the message and the form, but not the page before the form.
  await page.goBack()
  await expectRoute(page, '/pages/my/index')
  // During the review the user can't submit anything else.
  await topPage(page).getByText('实名认证').click()
  await expect(page.getByText('您已提交人工审核，将在24小时内处理！')).toBeVisible()
  await page.getByRole('button', { name: '确定' }).click()
  await expectRoute(page, '/pages/my/index')
  // After the approval the user can sell, without a reload of the page.
  await topPage(page).getByRole('navigation').getByRole('button', { name: '首页' }).click()
  await page.getByRole('dialog', { name: '是否同步为您的联系地址' }).getByRole('button', { name: '取消' }).click()
  await advanceSandbox(page, phone)
  await topPage(page).getByRole('button', { name: '预约售粮' }).click()
  // Reaching this page is the proof of the approval.
  await expectRoute(page, '/pages-sell/index')
})
