/*
 * Follows a change of phone number through the app: confirm the current number, enter a new one,
 * confirm that with a code too, and sign in again. The first test tries numbers that the app must
 * refuse before it uses a fresh one. The second loses the response to the last request, when the
 * app can't know whether the change was made.
 */
import { expect, test } from '@playwright/test'
import type { Page } from '@playwright/test'
import { expectRoute, failNextRequest, freshPhone, signIn, signInByCode, fetchSmsCode, topPage } from './helpers'

/** Confirms the current number with a code. Opening the page for the new number leads to this step first. */
async function confirmCurrentNumber(page: Page, phone: string): Promise<void> {
  // Changes the route directly to the page for the new number. The expected route on the next line
  // is the step before it.
  await page.goto('/#/pages-my/modifyPhone/newPhoneVerify')
  await expectRoute(page, '/pages-my/modifyPhone/index')
  await topPage(page).getByText('获取验证码').click()
  await expect(page.getByText('验证码已发送')).toBeVisible()
  await topPage(page)
    .getByLabel('短信验证码')
    .fill(await fetchSmsCode(page, phone))
  await expectRoute(page, '/pages-my/modifyPhone/newPhoneVerify')
}

test('a farmer changes the phone number and signs in with the new one', async ({ page }) => {
  const phone = await signIn(page)
  await confirmCurrentNumber(page, phone)

  const numberInput = topPage(page).getByPlaceholder('请输入新的手机号')
  const requestCode = () => topPage(page).getByText('获取验证码').click()
  // This number has eleven digits, like a valid mobile number, so a check of the length alone
  // wouldn't refuse it.
  await numberInput.fill('12345678901')
  await requestCode()
  await expect(page.getByText('手机号码格式输入有误！')).toBeVisible()
  // The farmer's own current number counts as taken as well.
  await numberInput.fill(phone)
  await requestCode()
  await expect(page.getByText('该手机号已经被其他账号绑定')).toBeVisible()
  const newPhone = freshPhone('138')
  await numberInput.fill(newPhone)
  await requestCode()
  // While the user waits for the next code, an error in the number is still shown.
  await numberInput.fill(phone)
  await topPage(page).getByText(/\d s/).click()
  await expect(page.getByText('该手机号已经被其他账号绑定')).toBeVisible()
  // The field still holds the refused number. It must hold the number that the code was sent to
  // before the change is submitted.
  await numberInput.fill(newPhone)
  await topPage(page)
    .getByPlaceholder('请输入验证码')
    .fill(await fetchSmsCode(page, newPhone))
  await topPage(page).getByText('确定修改').click()
  await expectRoute(page, '/pages/my/index')
  await topPage(page).getByText('登录/注册').click()
  await signInByCode(page, newPhone)
  await expectRoute(page, '/pages-my/changeRole/index')
  // The list masks the middle of the number: 13800001234 is shown as 138****1234.
  await topPage(page)
    .getByText(`${newPhone.slice(0, 3)}****${newPhone.slice(-4)}`)
    .first()
    .click()
  // The account is the same, so the farmer is still verified.
  await expect(topPage(page).getByText('已实名')).toBeVisible()
})

test('if the response to a change of number gets lost, the farmer is told which number to sign in with first', async ({ page }) => {
  const phone = await signIn(page)
  await confirmCurrentNumber(page, phone)
  const newPhone = freshPhone('138')
  await topPage(page).getByPlaceholder('请输入新的手机号').fill(newPhone)
  await topPage(page).getByText('获取验证码').click()
  await expect(page.getByText('验证码已发送')).toBeVisible()
  await topPage(page)
    .getByPlaceholder('请输入验证码')
    .fill(await fetchSmsCode(page, newPhone))
  await failNextRequest(page, phone, { match: 'changeUserMobile', effect: 'loseResponse' })
  await topPage(page).getByText('确定修改').click()
  await expect(page.getByRole('dialog')).toContainText('请先用原来的手机号')
  await page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  await expectRoute(page, '/pages/my/index')
  // The farmer is signed out although the outcome is unknown, and has to sign in again.
  await expect(topPage(page).getByText('登录/注册')).toBeVisible()
})
