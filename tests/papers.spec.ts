/*
 * Takes a seller through two kinds of personal data: pictures that prove own grain, and the phone
 * number of the account. Each test signs in with its own phone, which also tells failNext whose
 * request to disturb and smsCode whose code to fetch. The tests about the number pass through
 * proveNumber first, because the page for a new number opens only after the present one is proved.
 */
import { expect, test } from '@playwright/test'
import type { Page } from '@playwright/test'
import { enterByCode, expectRoute, failNext, freshPhone, open, signIn, smsCode, top } from './helpers'

async function choosePicture(page: Page, button: string): Promise<void> {
  // The wait starts before the click and is awaited after it. A chooser that opens at once would
  // otherwise be missed.
  const choice = page.waitForEvent('filechooser')
  await top(page).getByText(button).first().click()
  await (await choice).setFiles('sandbox/documents/landProof.png')
}

test('proof of own grain: a picture that was refused waits for another try, and a place is proved once', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, '/pages-my/extraData/index')
  await expect(top(page).getByText('审核未通过，请重新上传')).toBeVisible()
  await top(page).getByText('自产自销证明').click()
  const pictures = top(page).getByRole('button', { name: /^证明1图片\d$/ })
  await expect(pictures).toHaveCount(1)
  await pictures.click()
  const enlarged = page.locator('.van-image-preview')
  // Equal heights mean that the enlarged picture covers the whole screen. boundingBox returns null
  // for an element that isn't visible, and the test then fails here.
  expect((await enlarged.boundingBox())!.height).toBe(page.viewportSize()!.height)
  await enlarged.tap()
  await expect(enlarged).toBeHidden()

  // The refusal has to be arranged before the picture is chosen. The refused picture doesn't count
  // among the pictures, so the count stays at 1. The retry opens no file chooser, yet the count
  // rises to 2, so the app must have kept the file.
  await failNext(page, phone, { match: 'common/upload', effect: 'refuse', message: '图片太大' })
  await choosePicture(page, '上传图片')
  await expect(page.getByText('图片太大')).toBeVisible()
  await expect(pictures).toHaveCount(1)
  await top(page).getByRole('button', { name: '上传失败，点击重试' }).click()
  await expect(pictures).toHaveCount(2)
  await top(page).getByRole('button', { name: '删除图片2' }).click()
  await page.getByRole('dialog').getByRole('button', { name: '删除' }).click()
  await expect(pictures).toHaveCount(1)

  await top(page).getByText('新增').click()
  // The new proof has neither a place nor a picture yet, so the form refuses it.
  await top(page).getByText('提交').click()
  await expect(page.getByText('新增证明图片地址不完整，请检查！')).toBeVisible()
  const place = top(page).locator('.choice-row')
  const first = await place.first().innerText()
  await place.last().click()
  await expect(page.getByRole('button', { name: '确认' })).toBeEnabled()
  await page.getByRole('button', { name: '确认' }).click()
  // innerText reads the page once and doesn't retry, so this line waits until the placeholder is
  // gone. The next line then compares two real places: the one offered for the new proof must
  // differ from the first proof's.
  await expect(place.last()).not.toHaveText('请选择自产自销证明所关联地址')
  expect(await place.last().innerText()).not.toBe(first)
  // Removes the incomplete new proof, which would block the submission again.
  await top(page).getByText('删除').last().click()
  await page.getByRole('button', { name: '确认' }).click()
  await top(page).getByText('提交').click()
  await expect(page.getByText('自产自销证明信息补充成功！')).toBeVisible()
  await expect(top(page).getByText('审核未通过，请重新上传')).toBeHidden()
})

/** Proof of the present number, which no link passes by. */
async function proveNumber(page: Page, phone: string): Promise<void> {
  await page.goto('/#/pages-my/modifyPhone/newPhoneVerify')
  await expectRoute(page, '/pages-my/modifyPhone/index')
  await top(page).getByText('获取验证码').click()
  await expect(page.getByText('验证码已发送')).toBeVisible()
  await top(page).getByLabel('短信验证码').fill(await smsCode(page, phone))
  // Nothing is tapped after the code is filled in, so the complete code alone leads on to the next
  // page.
  await expectRoute(page, '/pages-my/modifyPhone/newPhoneVerify')
}

test('the phone number changes, and the next sign-in uses it', async ({ page }) => {
  const phone = await signIn(page)
  await proveNumber(page, phone)

  const number = top(page).getByPlaceholder('请输入新的手机号')
  const askCode = () => top(page).getByText('获取验证码').click()
  await number.fill('12345678901')
  await askCode()
  await expect(page.getByText('手机号码格式输入有误！')).toBeVisible()
  await number.fill(phone)
  await askCode()
  await expect(page.getByText('该手机号已经被其他账号绑定')).toBeVisible()
  const next = freshPhone('138')
  await number.fill(next)
  await askCode()
  // The wait for another code doesn't keep back what is wrong with the number.
  await number.fill(phone)
  // The countdown changes every second, so the pattern accepts any digit before the unit, as in
  // "59 s". It is on the page only because a code was requested for the free number just before.
  await top(page).getByText(/\d s/).click()
  await expect(page.getByText('该手机号已经被其他账号绑定')).toBeVisible()
  await number.fill(next)
  await top(page).getByPlaceholder('请输入验证码').fill(await smsCode(page, next))
  await top(page).getByText('确定修改').click()
  await expectRoute(page, '/pages/my/index')
  await top(page).getByText('登录/注册').click()
  await enterByCode(page, next)
  await expectRoute(page, '/pages-my/changeRole/index')
  await top(page).getByText(`${next.slice(0, 3)}****${next.slice(-4)}`).first().click()
  // The same farmer, verified long ago.
  await expect(top(page).getByText('已实名')).toBeVisible()
})

test('who hears nothing of the new phone number is told which one to try first', async ({ page }) => {
  const phone = await signIn(page)
  await proveNumber(page, phone)
  const next = freshPhone('138')
  await top(page).getByPlaceholder('请输入新的手机号').fill(next)
  await top(page).getByText('获取验证码').click()
  await expect(page.getByText('验证码已发送')).toBeVisible()
  await top(page).getByPlaceholder('请输入验证码').fill(await smsCode(page, next))
  // Set up only now, after the code has arrived, and limited by match to the request that changes
  // the number.
  await failNext(page, phone, { match: 'changeUserMobile', effect: 'unheard' })
  await top(page).getByText('确定修改').click()
  await expect(page.getByRole('dialog')).toContainText('请先用原来的手机号')
  await page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  await expectRoute(page, '/pages/my/index')
  await expect(top(page).getByText('登录/注册')).toBeVisible()
})
