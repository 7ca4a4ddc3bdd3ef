/*
 * Checks how users get into and out of the app: by code, by password, as an enterprise, with a
 * bound WeChat account, during an account deletion, and by signing out. Most tests create their
 * own user through the helpers and then compare what the page shows with the route and, where it
 * matters, with localStorage, which holds the session. Codes are read back with fetchSmsCode, and
 * failures are arranged before the action that should meet them. Refused attempts come first and
 * the successful one last, so each test also shows that a refusal leaves the user able to
 * continue.
 */
import { expect } from '@playwright/test'
import type { Page } from '@playwright/test'
import { signInByCode, expectRoute, failNextRequest, freshPhone, open, returnToApp, signIn, fetchSmsCode, test, topPage } from './helpers'

const SIGN_IN_ROUTE = '/platforms/app-plus/login'
const ROLES_ROUTE = '/pages-my/changeRole/index'
const MY_ROUTE = '/pages/my/index'

test('a new user signs in with a code and returns to the "my" page', async ({ page }) => {
  const phone = freshPhone('139')
  await open(page, MY_ROUTE)
  await expect(topPage(page).getByText('退出登录')).toBeHidden()
  await topPage(page).getByText('登录/注册').click()

  // The app asks the user to accept the agreements. Accepting them in the dialog requests the code at once.
  await topPage(page).getByLabel('手机号').fill(phone.slice(0, 10))
  // The number is one digit short here, so the app must refuse it before the agreements come up.
  await topPage(page).getByRole('button', { name: '获取验证码' }).click()
  await expect(page.getByText('请输入正确的手机号')).toBeVisible()
  await topPage(page).getByLabel('手机号').fill(phone)
  await topPage(page).getByRole('button', { name: '获取验证码' }).click()
  await page.getByRole('button', { name: '同意并登录' }).click()

  const codeInput = topPage(page).getByLabel('短信验证码')
  // Filling in the code submits it. No button is clicked before the error appears.
  await codeInput.fill('000000')
  await expect(page.getByText('验证码错误或已过期')).toBeVisible()
  // After a lost request, the same code is still valid.
  await page.route('**/login/sms', (route) => route.abort())
  await codeInput.fill(await fetchSmsCode(page, phone))
  const retryButton = topPage(page).getByRole('button', { name: '再试一次' })
  await expect(retryButton).toBeVisible()
  // The block has to go before the retry, which sends the code already typed in.
  await page.unroute('**/login/sms')
  await retryButton.click()

  await expectRoute(page, ROLES_ROUTE)
  // The new user's name ends in the last four digits of the phone number, so a number ending in
  // 4821 gives 用户4821.
  await topPage(page)
    .getByText(`用户${phone.slice(-4)}`)
    .click()
  await expectRoute(page, MY_ROUTE)
  await expect(topPage(page).getByText('未实名')).toBeVisible()
})

test('a user signs in with a password and chooses an enterprise', async ({ page }) => {
  const phone = freshPhone()
  await open(page, MY_ROUTE)
  await topPage(page).getByText('登录/注册').click()
  await topPage(page).getByText('账号密码登录').click()
  await topPage(page).getByLabel('手机号').fill(phone)
  await topPage(page).getByLabel('阅读并同意').check()
  // Without the exact match, other buttons whose names contain 登录 would match as well.
  await topPage(page).getByRole('button', { name: '登录', exact: true }).click()
  await expect(page.getByText('请输入密码')).toBeVisible()
  await topPage(page).getByLabel('登录密码').fill('Tillmora1')
  await topPage(page).getByRole('button', { name: '登录', exact: true }).click()

  // Enterprises that are under review or deactivated can't be chosen.
  await topPage(page).getByText('金穗农机服务专业合作社').click()
  await expect(page.getByText('当前企业资料正在审核中')).toBeVisible()
  await topPage(page).getByText('沃土大豆种植专业合作社').click()
  await expect(page.getByText('当前企业资料已停用')).toBeVisible()
  await topPage(page).getByText('丰盈玉米种植专业合作社').click()
  await expectRoute(page, MY_ROUTE)
  await expect(topPage(page).getByText('企业/法人信息')).toBeVisible()
  await topPage(page).getByText('修改手机号').click()
  await expectRoute(page, MY_ROUTE)
})

/** Returns the number of a user who has a password and is signed out. */
async function createSignedOutUser(page: Page): Promise<string> {
  const phone = await signIn(page)
  // The script runs before the page's own scripts at every later document load, while the document
  // that is open now keeps its storage. A test that uses this user therefore can't expect a
  // session to survive a reload.
  await page.addInitScript(() => localStorage.clear())
  return phone
}

test('a user who forgot the password sets a new one with a code, and signs in with it', async ({ page }) => {
  const phone = await createSignedOutUser(page)
  await open(page, SIGN_IN_ROUTE)
  await topPage(page).getByText('账号密码登录').click()
  await topPage(page).getByText('忘记密码').click()

  // Fills only the fields it is given, so the others keep their text from the previous attempt.
  // The exact match is needed because the placeholder 密码 is also part of 再次输入密码.
  const submitFields = async (fields: Record<string, string>) => {
    for (const [name, text] of Object.entries(fields)) await topPage(page).getByPlaceholder(name, { exact: true }).fill(text)
    await topPage(page).getByRole('button', { name: '修改密码' }).click()
  }
  // Closes the dialog as well, so that the form can be used for the next attempt.
  const expectRefusal = async (message: string) => {
    await expect(page.getByRole('dialog')).toContainText(message)
    await page.getByRole('button', { name: '确定' }).click()
  }
  await topPage(page).getByPlaceholder('手机号').fill(phone)
  await topPage(page).getByText('获取验证码').click()
  await expect(topPage(page).getByText(/^\d+ s$/)).toBeDisabled()
  // The code is wrong too, but the mismatch is reported first. The passwords differ only in the
  // case of one letter, so the comparison must respect case.
  await submitFields({ 验证码: '000000', 密码: 'Harvest2', 再次输入密码: 'harvest2' })
  await expectRefusal('两次密码输入不一致')
  // Only the repetition is corrected. The wrong code is still in its field and now causes the
  // refusal.
  await submitFields({ 再次输入密码: 'Harvest2' })
  await expectRefusal('验证码错误或已过期')
  // Both passwords remain from the earlier attempts, so the right code is all that is missing.
  await submitFields({ 验证码: await fetchSmsCode(page, phone) })
  await expect(page.getByText('修改成功!')).toBeVisible()
  await expectRoute(page, SIGN_IN_ROUTE)

  await topPage(page).getByLabel('手机号').fill(phone)
  await topPage(page).getByLabel('阅读并同意').check()
  // The old password must fail before the new one is tried, which shows that it was replaced and
  // not just joined by another.
  for (const password of ['Tillmora1', 'Harvest2']) {
    await topPage(page).getByLabel('登录密码').fill(password)
    await topPage(page).getByRole('button', { name: '登录', exact: true }).click()
    if (password === 'Tillmora1') await expect(page.getByText('手机号或密码错误')).toBeVisible()
  }
  await expectRoute(page, ROLES_ROUTE)
})

test('five wrong passwords lock the account for ten minutes', async ({ page }) => {
  const phone = await createSignedOutUser(page)
  await open(page, SIGN_IN_ROUTE)
  await topPage(page).getByText('账号密码登录').click()
  await topPage(page).getByLabel('手机号').fill(phone)
  await topPage(page).getByLabel('阅读并同意').check()
  await topPage(page).getByLabel('登录密码').fill('Wrong123')
  for (let attempt = 0; attempt < 5; attempt++) {
    // The wait starts before the click, because a quick response could otherwise arrive unnoticed.
    // Awaiting it at the end of each round keeps the five attempts from overlapping.
    const response = page.waitForResponse(/login\/pwd/)
    await topPage(page).getByRole('button', { name: '登录', exact: true }).click()
    await response
  }
  // Some seconds of the ten minutes have passed when the message is made, so it says nine minutes
  // and a number of seconds.
  await expect(page.getByRole('dialog')).toContainText(/您已连续5次输入密码错误.*9分\d+秒后可再次登录使用/)
  await page.getByRole('button', { name: '确认' }).click()
  // A locked account can't request a code either.
  await topPage(page).getByText('验证码登录').click()
  await topPage(page).getByRole('button', { name: '获取验证码' }).click()
  await expect(page.getByRole('dialog')).toContainText('您已连续5次')
  // Read only after the refusal is on screen, when the request for a code has been answered.
  expect(await fetchSmsCode(page, phone)).toBe('')
})

test('a user who switches to an enterprise with another phone number needs a code from that phone', async ({ page }) => {
  const phone = await signIn(page)
  // Keeps the first seven digits and shifts the last four by 5000, so the result always differs
  // from the user's number. An ending of 7321 becomes 2321, and 5004 becomes 4, which padStart
  // turns into 0004 to keep the length.
  const enterprisePhone = phone.slice(0, 7) + String((Number(phone.slice(7)) + 5000) % 10000).padStart(4, '0')
  await open(page, MY_ROUTE)
  await topPage(page).getByText('切换账号').click()
  // Starts from the list of roles, so a dialog opened earlier must be closed first.
  const enterEnterprise = async (code: string) => {
    await topPage(page).getByText('瑞禾粮食贸易有限公司').click()
    await page.getByPlaceholder('请输入验证码').fill(code)
    await page.getByRole('button', { name: '确认' }).click()
  }
  await topPage(page).getByText('瑞禾粮食贸易有限公司').click()
  await page.getByRole('button', { name: '获取验证码' }).click()
  await expect(page.getByText(/^\d+ s$/)).toBeDisabled()
  // Cancelling the dialog doesn't void the code requested in it. The later attempts use it without
  // requesting another.
  await page.getByRole('button', { name: '取消' }).click()
  await enterEnterprise('000000')
  await expect(page.getByText('验证码错误或已过期')).toBeVisible()

  // If the backend refuses, the user keeps the previous role, also after a restart.
  await failNextRequest(page, phone, { match: 'companyLogin', message: '企业信息维护中' })
  await enterEnterprise(await fetchSmsCode(page, enterprisePhone))
  await expect(page.getByText('企业信息维护中')).toBeVisible()
  await expectRoute(page, ROLES_ROUTE)
  // The stored role is checked as well as the route, because it outlives the page. Stored values
  // are strings, hence '1'.
  expect(await page.evaluate(() => localStorage.externalUserTypeCode)).toBe('1')

  // The refusal was arranged for one request only, so the same steps succeed now.
  await enterEnterprise(await fetchSmsCode(page, enterprisePhone))
  await expectRoute(page, MY_ROUTE)
  await expect(topPage(page).getByText('瑞禾粮食贸易有限公司')).toBeVisible()
})

test('a user deletes the draft of an enterprise application in the list of roles', async ({ page }) => {
  const phone = await signIn(page)
  // Arranged before the page opens, because the list is requested while it loads.
  await failNextRequest(page, phone, { match: 'getCurrentAccountAllUserInfo', message: '系统维护中' })
  await open(page, ROLES_ROUTE)
  await expect(topPage(page).getByText('系统维护中')).toBeVisible()
  await topPage(page).getByText('再试一次').click()
  const application = topPage(page).getByRole('listitem').filter({ hasText: '兴旺粮食烘干有限公司' })
  await application.getByRole('button', { name: '删除' }).click()
  // The search is limited to the dialog, since the list has buttons with the same name.
  await page.getByRole('dialog').getByRole('button', { name: '删除' }).click()
  await expect(page.getByText('删除成功')).toBeVisible()
  // This also holds when the item has left the page altogether.
  await expect(application).toBeHidden()
  await expectRoute(page, ROLES_ROUTE)
})

test('a user continues an enterprise’s application, or signs in as an enterprise', async ({ page }) => {
  await signIn(page)
  await open(page, '/pages-my/enterprise/chooseEnterprise')
  const confirmButton = topPage(page).getByRole('button', { name: '确定' })
  await expect(confirmButton).toBeDisabled()
  await topPage(page).getByText('绿野水稻种植专业合作社').click()
  await confirmButton.click()
  await expectRoute(page, '/pages-my/enterprise/addEnterprise/index')
  // The id varies between runs, so any digits will do, but the parameters must come in this order.
  expect(page.url()).toMatch(/customerId=\d+&step=1&companyStatus=3/)
  await page.goBack()
  // The list no longer has a selection.
  await expect(confirmButton).toBeDisabled()
  await topPage(page).getByText('丰盈玉米种植专业合作社').click()
  await confirmButton.click()
  await expectRoute(page, MY_ROUTE)
  await expect(topPage(page).getByText('丰盈玉米种植专业合作社')).toBeVisible()
})

test('a user reads the terms, binds the WeChat account, and unbinds it', async ({ page }) => {
  // fastForward below works only on a clock that has been installed, and the page must load after
  // that.
  await page.clock.install()
  const phone = await signIn(page)
  await open(page, `${MY_ROUTE}?bind=1`)
  // Matches any name that begins with 确认, and serves for the terms, the code and the unbinding
  // alike.
  const confirmButton = page.getByRole('button', { name: /^确认/ })
  await expect(confirmButton).toBeDisabled()
  // The button stays disabled for a while so that the terms get read. This skips five seconds
  // without really waiting.
  await page.clock.fastForward(5000)
  await confirmButton.click()
  await page.getByRole('button', { name: '获取验证码' }).click()
  await expect(page.getByText(/^\d+ s$/)).toBeVisible()
  await page.getByPlaceholder('请输入验证码').fill('000000')
  await confirmButton.click()
  await expect(page.getByText('验证码错误或已过期')).toBeVisible()
  await page.getByPlaceholder('请输入验证码').fill(await fetchSmsCode(page, phone))
  await confirmButton.click()
  await expect(page.getByText('绑定成功')).toBeVisible()

  await topPage(page).getByText('解绑微信').click()
  // The unbinding reaches the backend and only its answer is lost, so the page must still end up
  // offering to bind an account.
  await failNextRequest(page, phone, { match: 'unbindOpenId', effect: 'loseResponse' })
  await confirmButton.click()
  await expect(topPage(page).getByText('绑定微信')).toBeVisible()
})

test('a user signs in to an account that is being deleted only after cancelling the deletion', async ({ page }) => {
  const phone = await signIn(page)
  // The token can be read only while a page of the app is open, and it is stored as JSON text.
  const { token } = await open(page, MY_ROUTE).then(() => page.evaluate(() => ({ token: JSON.parse(localStorage.token) })))
  // Sent outside the page, so the app isn't told about the deletion. This request doesn't carry
  // localStorage, so the token goes into the header by hand.
  await page.request.post('/gw/user-base/api/external-user-logout-buff/logout', { data: {}, headers: { 'X-access-token': token } })
  // Must happen before leaving for about:blank, which has no access to the app's storage.
  await page.evaluate(() => localStorage.clear())
  // Leave the app first, because it may be opening the sign-in page by itself.
  await page.goto('about:blank')

  await open(page, SIGN_IN_ROUTE)
  await signInByCode(page, phone)
  await page.getByRole('button', { name: '暂不登录' }).click()
  // The sign-in was discarded, so the app doesn't continue it by itself.
  expect(await page.evaluate(() => localStorage.authorizedToken)).toBe('""')
  await returnToApp(page)
  await expectRoute(page, SIGN_IN_ROUTE)

  // If the request to cancel the deletion fails, the user signs in again, and the app asks again.
  for (const effect of ['loseRequest', 'refuse'] as const) {
    await signInByCode(page, phone)
    await failNextRequest(page, phone, { match: 'logout/cancel', effect, message: '系统维护中' })
    await page.getByRole('button', { name: '继续登录' }).click()
    // After a lost request, the app can't know the outcome and asks the user to sign in again and
    // look. After a refusal, it shows the backend's own message.
    await expect(page.getByText(effect === 'loseRequest' ? '请重新登录查看' : '系统维护中')).toBeVisible()
  }
  // The last round ended with a refusal, after which the question can be answered again without a
  // new sign-in.
  await page.getByRole('button', { name: '继续登录' }).click()
  await expect(page.getByText('取消注销成功，请重新登录')).toBeVisible()
  // Cancelling the deletion doesn't sign the user in, so a further sign-in is needed.
  await signInByCode(page, phone)
  await expectRoute(page, ROLES_ROUTE)
  await expect(topPage(page).getByRole('listitem').first()).toBeVisible()
  // A user who leaves without choosing a role isn't signed in.
  await topPage(page).getByRole('button', { name: '回到首页' }).click()
  // Polls because the value may be cleared a moment after the click.
  await expect.poll(() => page.evaluate(() => localStorage.authorizedToken)).toBe('""')
})

test('signing out removes the user’s data from the phone', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, MY_ROUTE)
  // Waits until the user's data has loaded, since otherwise there might be nothing to remove.
  await expect(topPage(page).getByText('已实名')).toBeVisible()
  await topPage(page).getByRole('button', { name: '退出登录' }).click()
  await page.getByRole('button', { name: '确定' }).click()
  await expect(topPage(page).getByText('登录/注册')).toBeVisible()
  // Searches all stored entries at once, so the number is also found inside nested JSON.
  const storedValues = await page.evaluate(() => JSON.stringify(localStorage))
  expect(storedValues).not.toContain(phone)
  // After a reload, the state can come only from storage, not from memory.
  await page.reload()
  await expect(topPage(page).getByText('登录/注册')).toBeVisible()
})
