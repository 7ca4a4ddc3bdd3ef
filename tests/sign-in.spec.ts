import { expect, test } from '@playwright/test'
import { enterByCode, expectRoute, freshPhone, open, signIn, smsCode, top } from './helpers'

const LOGIN = '/platforms/app-plus/login'
const ROLES = '/pages-my/changeRole/index'
const MY = '/pages/my/index'

test('a newcomer signs in with a code, from the "my" tab and back to it', async ({ page }) => {
  const phone = freshPhone('139')
  await open(page, MY)
  await expect(top(page).getByText('退出登录')).toBeHidden()
  await top(page).getByText('登录/注册').click()

  // The agreements first; agreeing in the question goes on at once.
  await top(page).getByLabel('手机号').fill(phone.slice(0, 10))
  await top(page).getByRole('button', { name: '获取验证码' }).click()
  await expect(page.getByText('请输入正确的手机号')).toBeVisible()
  await top(page).getByLabel('手机号').fill(phone)
  await top(page).getByRole('button', { name: '获取验证码' }).click()
  await page.getByRole('button', { name: '同意并登录' }).click()

  const code = top(page).getByLabel('短信验证码')
  await code.fill('000000')
  await expect(page.getByText('验证码错误或已过期')).toBeVisible()
  await code.fill(await smsCode(page, phone))

  await expectRoute(page, ROLES)
  await top(page).getByText(`用户${phone.slice(-4)}`).click()
  await expectRoute(page, MY)
  await expect(top(page).getByText('未实名')).toBeVisible()
})

test('with a password, and as an enterprise', async ({ page }) => {
  const phone = freshPhone()
  await open(page, MY)
  await top(page).getByText('登录/注册').click()
  await top(page).getByText('账号密码登录').click()
  await top(page).getByLabel('手机号').fill(phone)
  await top(page).getByLabel('阅读并同意').check()
  await top(page).getByRole('button', { name: '登录', exact: true }).click()
  await expect(page.getByText('请输入密码')).toBeVisible()
  await top(page).getByLabel('登录密码').fill('Tillmora1')
  await top(page).getByRole('button', { name: '登录', exact: true }).click()

  // Not every enterprise can be entered.
  await top(page).getByText('金穗农机服务专业合作社').click()
  await expect(page.getByText('当前企业资料正在审核中')).toBeVisible()
  await top(page).getByText('沃土大豆种植专业合作社').click()
  await expect(page.getByText('当前企业资料已停用')).toBeVisible()
  await top(page).getByText('丰盈玉米种植专业合作社').click()
  await expectRoute(page, MY)
  await expect(top(page).getByText('企业/法人信息')).toBeVisible()
  await top(page).getByText('修改手机号').click()
  await expectRoute(page, MY)
})

test('an account under deletion is only entered once its owner has withdrawn it', async ({ page }) => {
  const phone = await signIn(page)
  const { token } = await open(page, MY).then(() => page.evaluate(() => ({ token: JSON.parse(localStorage.token) })))
  await page.request.post('/gw/user-base/api/external-user-logout-buff/logout', { data: {}, headers: { 'X-access-token': token } })

  await open(page, LOGIN)
  await enterByCode(page, phone)
  await page.getByRole('button', { name: '暂不登录' }).click()
  // Nothing of that sign-in is left, so nothing goes on by itself.
  expect(await page.evaluate(() => localStorage.authorizedToken)).toBe('""')
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await expectRoute(page, LOGIN)

  await enterByCode(page, phone)
  await page.getByRole('button', { name: '继续登录' }).click()
  await expect(page.getByText('取消注册成功，请重新登录')).toBeVisible()
  await enterByCode(page, phone)
  await expectRoute(page, ROLES)
})

test('signing out leaves nothing of the user', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, MY)
  await expect(top(page).getByText('已实名')).toBeVisible()
  await top(page).getByRole('button', { name: '退出登录' }).click()
  await page.getByRole('button', { name: '确定' }).click()
  await expect(top(page).getByText('登录/注册')).toBeVisible()
  const kept = await page.evaluate(() => JSON.stringify(localStorage))
  expect(kept).not.toContain(phone)
  await page.reload()
  await expect(top(page).getByText('登录/注册')).toBeVisible()
})
