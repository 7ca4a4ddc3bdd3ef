// How a session begins with the phone's own number, and how it ends: by itself, by the backend, by its user.
import { expect } from '@playwright/test'
import type { Page, Route } from '@playwright/test'
import { signInByCode, expectRoute, failNext, freshPhone, open, releaseDelayed, signIn, test, topPage } from './helpers'

const HOME = '/pages/home/index'
const MY = '/pages/my/index'
const LOGIN = '/platforms/app-plus/login'
const ROLES = '/pages-my/changeRole/index'

const oneTap = (page: Page) => page.locator('.sandbox-one-tap')
const openOneTap = (page: Page) => topPage(page).getByRole('button', { name: '手机号码快速登录' }).click()

/** From the sign-in page, with the number of the phone in hand. */
async function enterAs(page: Page, phone: string): Promise<void> {
  await expectRoute(page, LOGIN)
  await page.context().addCookies([{ name: 'sandbox-phone', value: phone, url: page.url() }])
  await openOneTap(page)
  await oneTap(page).getByRole('checkbox').check()
  await oneTap(page).getByRole('button', { name: '本机号码一键登录/注册' }).click()
  await expectRoute(page, ROLES)
  await topPage(page).getByRole('listitem').first().getByRole('button').click()
}

async function signOut(page: Page): Promise<void> {
  await topPage(page).getByRole('button', { name: '退出登录' }).click()
  await page.getByRole('button', { name: '确定' }).click()
  await expect(topPage(page).getByText('登录/注册')).toBeVisible()
}

test('one tap signs in with the phone’s own number, once the agreements are ticked', async ({ page }) => {
  const phone = freshPhone()
  await open(page, MY)
  await topPage(page).getByText('登录/注册').click()

  for (const leave of ['关闭', '其他登录方式']) {
    await openOneTap(page)
    await oneTap(page).getByRole('button', { name: leave }).click()
    await expect(oneTap(page)).toBeHidden()
  }
  await openOneTap(page)
  await oneTap(page).getByRole('button', { name: '没有移动网络' }).click()
  await expect(page.getByText('暂时不能用本机号码登录，请使用验证码登录')).toBeVisible()

  await openOneTap(page)
  await oneTap(page).getByRole('button', { name: '本机号码一键登录/注册' }).click()
  await expect(page.getByText('请阅读并同意一键登录协议')).toBeVisible()
  await oneTap(page).getByRole('button', { name: '关闭' }).click()

  await enterAs(page, phone)
  await expectRoute(page, MY)
  await expect(topPage(page).getByText('已实名')).toBeVisible()
})

const ARTICLE = '大风天要来，露天粮堆先做好这四件事'

test('a guest may say no by going back, and is asked again the next time', async ({ page }) => {
  await open(page, '/pages/consult/index')
  const comment = async () => {
    await topPage(page).getByText(ARTICLE).click()
    await topPage(page).getByRole('button', { name: '我想说点什么' }).click()
    await expect(page.getByRole('dialog')).toContainText('您还没有登录，请先登录')
  }
  await comment()
  await page.goBack()
  await expect(page.getByRole('dialog')).toBeHidden()
  await comment()
  await page.getByRole('button', { name: '去登录' }).click()
  await enterAs(page, freshPhone())
  await expectRoute(page, '/pages-home/detail')
})

test.describe('a session that runs out while its user is writing', () => {
  const publish = (page: Page) => topPage(page).getByRole('button', { name: '发布' })
  const text = (page: Page) => topPage(page).getByPlaceholder('我想说点什么')
  const question = (page: Page) => page.getByRole('dialog').filter({ hasText: '请重新登录' })

  async function runOut(page: Page): Promise<string> {
    const phone = await signIn(page)
    await open(page, '/pages/consult/index')
    await topPage(page).getByText(ARTICLE).click()
    await topPage(page).getByRole('button', { name: '我想说点什么' }).click()
    await text(page).fill('苫布真要压实')
    await failNext(page, phone, { match: 'saveReview', code: '401' })
    await publish(page).click()
    await expect(question(page)).toContainText('登录已过期，请重新登录')
    return phone
  }

  test('asks once for a new sign-in, and what was typed can then be sent', async ({ page }) => {
    const phone = await runOut(page)
    await page.getByRole('button', { name: '取消' }).click()
    await expect(question(page)).toBeHidden()
    await expect(text(page)).toHaveValue('苫布真要压实')

    await publish(page).click()
    await expect(page.getByRole('dialog')).toContainText('您还没有登录，请先登录')
    await page.getByRole('button', { name: '去登录' }).click()
    await enterAs(page, phone)
    await expect(text(page)).toHaveValue('苫布真要压实')
    await publish(page).click()
    await expect(page.getByText('提交成功')).toBeVisible()
  })

  test('takes away nothing that was chosen on other pages', async ({ page }) => {
    const phone = await signIn(page)
    await open(page, '/pages-my/bank/bank-card-add')
    for (const [field, name] of [
      ['点击选择银行名称', '招商银行'],
      ['点击选择开户行网点名称', '招商银行哈尔滨双城支行'],
    ]) {
      await topPage(page).getByText(field, { exact: true }).click()
      await topPage(page).getByText(name, { exact: true }).click()
    }
    await failNext(page, phone, { match: 'bank', code: '401' })
    await topPage(page).getByText('招商银行', { exact: true }).click()
    await page.getByRole('button', { name: '去登录' }).click()
    await enterAs(page, phone)
    await topPage(page).getByText('招商银行', { exact: true }).click()
    await expectRoute(page, '/pages-my/bank/bank-card-add')
    await expect(topPage(page).getByText('招商银行哈尔滨双城支行')).toBeVisible()
  })

  test('knows them again before their record has come, and waits for it where it is sent', async ({ page }) => {
    const phone = await signIn(page)
    await open(page, '/pages-my/addressInfo/index')
    await topPage(page).getByRole('button', { name: '编辑' }).first().click()
    await topPage(page).getByLabel('详细地址').fill('新村9号')
    await failNext(page, phone, { match: 'saveAddressBook', code: '401' })
    await topPage(page).getByRole('button', { name: '确认' }).click()
    await page.getByRole('button', { name: '去登录' }).click()
    await page.route('**/getCurrentUserPersonal*', (route) => route.abort(), { times: 3 })
    await enterAs(page, phone)
    await topPage(page).getByRole('button', { name: '确认' }).click()
    await expectRoute(page, '/pages-my/addressInfo/index')
    await expect(topPage(page).getByRole('article').or(topPage(page).getByRole('listitem')).filter({ hasText: '新村9号' })).toContainText(
      phone,
    )
  })

  test('does once what was sent before, though nobody could tell them', async ({ page }) => {
    const phone = await signIn(page)
    await open(page, '/pages-my/addressInfo/index')
    await topPage(page).getByRole('button', { name: '新增地址' }).click()
    await topPage(page).getByLabel('详细地址').fill('新村77号')
    const save = async (route: Route) => {
      await route.fetch()
      await failNext(page, phone, { match: 'queryAddressBook', code: '401' })
      await route.abort()
    }
    await page.route('**/saveAddressBook*', save, { times: 1 })
    await topPage(page).getByRole('button', { name: '确认' }).click()
    await page.getByRole('button', { name: '去登录' }).click()
    await enterAs(page, phone)
    await topPage(page).getByRole('button', { name: '确认' }).click()
    // They learn that it went through, and choose whether they mean it once more.
    await page.getByRole('dialog').getByRole('button', { name: '不用了' }).click()
    await expectRoute(page, '/pages-my/addressInfo/index')
    await expect(topPage(page).getByText('新村77号')).toHaveCount(1)
  })

  test('does once what was sent before, though the app was closed meanwhile', async ({ page }) => {
    const phone = await signIn(page)
    const add = async () => {
      await open(page, '/pages-my/addressInfo/index')
      await topPage(page).getByRole('button', { name: '新增地址' }).click()
      await topPage(page).getByLabel('详细地址').fill('新村78号')
      await topPage(page).getByRole('button', { name: '确认' }).click()
    }
    const carriedOut = new Promise<void>((done) =>
      page.route('**/saveAddressBook*', (route) => route.fetch().then(() => done()), { times: 1 }),
    )
    await add()
    await carriedOut
    const address = page.url()
    await page.goto('about:blank')
    await failNext(page, phone, { match: '', code: '401' })
    await page.goto(address)
    await question(page).getByRole('button', { name: '去登录' }).click()
    await enterAs(page, phone)
    await expect(topPage(page)).not.toHaveAttribute('data-route', ROLES)
    await add()
    await page.getByRole('dialog').getByRole('button', { name: '不用了' }).click()
    await expectRoute(page, '/pages-my/addressInfo/index')
    await expect(topPage(page).getByText('新村78号')).toHaveCount(1)
  })

  test('doesn’t show the page to somebody else who signs in', async ({ page }) => {
    await runOut(page)
    await page.getByRole('button', { name: '去登录' }).click()
    await enterAs(page, freshPhone())
    await expectRoute(page, HOME)
    await page.goBack()
    await expect(page.getByText('苫布真要压实')).toBeHidden()
  })
})

test('a link to the sign-in ends no session', async ({ page }) => {
  await signIn(page)
  for (const link of [LOGIN, '/pages-mp/welcome/authorization-info', '/pages-shop/toLogin?isLogin=false']) {
    await page.goto(`/#${link}`)
    await expectRoute(page, HOME)
  }
  await open(page, MY)
  await expect(topPage(page).getByText('已实名')).toBeVisible()
})

test('a link leads a guest through the sign-in to its page, which then knows them', async ({ page }) => {
  const phone = freshPhone()
  await open(page, '/pages-settlement/home/index')
  await topPage(page).getByRole('button', { name: '去登录' }).first().click()
  await enterAs(page, phone)
  await expectRoute(page, '/pages-settlement/home/index')
  await expect(topPage(page).locator('.return-info header')).toContainText(/个人用户[^您]+您好/)
})

test('whoever has to sign in again to choose a role ends where they came from', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, MY)
  await expect(topPage(page).getByText('已实名')).toBeVisible()
  await failNext(page, phone, { match: 'getCurrentAccountAllUserInfo', code: '401' })
  await topPage(page).getByText('切换账号').click()
  await page.getByRole('button', { name: '去登录' }).click()
  await enterAs(page, phone)
  await expectRoute(page, MY)
  await expect(topPage(page).getByText('已实名')).toBeVisible()
})

test.describe('whoever leaves while a sign-in call is under way', () => {
  const signedIn = (page: Page) => page.evaluate(() => [localStorage.token, localStorage.authorizedToken])

  /** Holds a call back until its page has been left. */
  async function leaveDuring(page: Page, call: string, answer?: object): Promise<void> {
    let leave = () => {}
    const left = new Promise<void>((resolve) => (leave = resolve))
    const asked = page.waitForRequest(call)
    await page.route(call, async (route) => {
      await left
      await (answer ? route.fulfill({ json: answer }) : route.continue())
    })
    await asked
    await page.goBack()
    await expectRoute(page, MY)
    const answered = page.waitForResponse(call)
    leave()
    await (await answered).finished()
    await page.unroute(call)
  }

  test('is a guest when they left the sign-in page', async ({ page }) => {
    await open(page, MY)
    await topPage(page).getByText('登录/注册').click()
    const left = leaveDuring(page, '**/external-user/login/sms')
    await signInByCode(page, freshPhone())
    await left
    await expect.poll(() => signedIn(page)).toEqual(['""', '""'])
    await topPage(page).getByText('登录/注册').click()
    await expect(topPage(page).getByLabel('手机号')).toBeVisible()
  })

  test('is a guest when they closed the app before they chose a role', async ({ page }) => {
    await open(page, MY)
    await topPage(page).getByText('登录/注册').click()
    await signInByCode(page, freshPhone())
    await expectRoute(page, ROLES)
    await page.reload()
    await expect(topPage(page).getByRole('listitem').first()).toBeVisible()
    await page.goto('/')
    await expectRoute(page, HOME)
    await expect.poll(() => signedIn(page)).toEqual(['""', '""'])
  })

  test('is a guest when they left the choice of the role, and it was refused', async ({ page }) => {
    await open(page, MY)
    await topPage(page).getByText('登录/注册').click()
    await signInByCode(page, freshPhone())
    await expectRoute(page, ROLES)
    const left = leaveDuring(page, '**/login/customerPersonal', { code: '10001', message: '系统维护中', data: null })
    await topPage(page).getByRole('listitem').first().getByRole('button').click()
    await left
    await expect.poll(() => signedIn(page)).toEqual(['""', '""'])
  })
})

test('who acts for an enterprise that has been stopped is told once and signs in anew', async ({ page }) => {
  const phone = await signIn(page, freshPhone(), 'enterprise')
  await open(page, MY)
  await expect(topPage(page).getByText('丰盈玉米种植专业合作社')).toBeVisible()
  await failNext(page, phone, { match: '', code: '501', times: 20 })
  await topPage(page).getByRole('navigation').getByRole('button', { name: '首页' }).click()
  await expect(page.getByText('当前登录企业已停用，请重新登录！')).toBeVisible()
  await topPage(page).getByRole('navigation').getByRole('button', { name: '我的' }).click()
  await topPage(page).getByText('登录/注册').click()
  await enterAs(page, freshPhone())
  await expectRoute(page, MY)
  await expect(topPage(page).getByText('已实名')).toBeVisible()
})

test('the next user sees nothing of the one before, not even in an answer that comes late', async ({ page }) => {
  const [former, next] = [freshPhone(), freshPhone('139')]
  await signIn(page, former)
  await open(page, MY)
  const name = await topPage(page).locator('.my__user b').textContent()
  const token = await page.evaluate(() => {
    localStorage.setItem('launcher-ready', 'true')
    return JSON.parse(localStorage.token)
  })

  await failNext(page, former, { match: 'getCurrentUserPersonal', effect: 'delay' })
  const late = page.waitForResponse(
    (answer) => answer.url().includes('getCurrentUserPersonal') && answer.request().headers()['x-access-token'] === token,
  )
  await topPage(page).getByRole('navigation').getByRole('button', { name: '首页' }).click()
  await topPage(page).getByRole('navigation').getByRole('button', { name: '我的' }).click()
  await signOut(page)
  const kept = await page.evaluate(() => ({ ...localStorage }))
  expect(JSON.stringify(kept)).not.toContain(former)
  // What belongs to the phone stays.
  expect(kept['launcher-ready']).toBe('true')

  await topPage(page).getByText('登录/注册').click()
  await enterAs(page, next)
  await expect(topPage(page).getByText(`用户${next.slice(-4)}`)).toBeVisible()
  await releaseDelayed(page, former)
  await late
  await expect(topPage(page).getByText(`用户${next.slice(-4)}`)).toBeVisible()
  await expect(page.getByText(name!)).toHaveCount(0)
})

test('after a sign-out the browser’s way forward leads to none of the user’s pages', async ({ page }) => {
  await signIn(page)
  await open(page, MY)
  // The first question on a page cuts off the way forward, the later ones don't.
  await topPage(page).getByRole('button', { name: '退出登录' }).click()
  await page.getByRole('button', { name: '取消' }).click()
  await topPage(page).getByText('地址簿').click()
  await topPage(page).getByRole('button', { name: '编辑' }).first().click()
  await expect(topPage(page).getByLabel('详细地址')).not.toHaveValue('')
  await page.goBack()
  await page.goBack()
  await signOut(page)
  await page.evaluate(() => history.go(2))
  await expectRoute(page, HOME)
})

test('a sign-out reaches the other tab of the browser, and so does the next user', async ({ page, context }) => {
  const phone = await signIn(page)
  await open(page, MY)
  const other = await context.newPage()
  await open(other, '/pages-my/personal')
  await signOut(page)
  await expectRoute(other, HOME)
  await open(other, MY)
  await expect(topPage(other).getByText('登录/注册')).toBeVisible()

  await topPage(page).getByText('登录/注册').click()
  await enterAs(page, phone)
  await expect(topPage(other).getByRole('button', { name: '退出登录' })).toBeHidden()
  await expectRoute(other, HOME)
  await open(other, MY)
  await expect(topPage(other).getByRole('button', { name: '退出登录' })).toBeVisible()
})

test('a session that has run out in one tab takes nothing away that is typed in the other', async ({ page, context }) => {
  await signIn(page)
  await open(page, MY)
  const other = await context.newPage()
  await open(other, '/pages-my/personal')
  await topPage(other).getByLabel('详细地址').fill('粮库路3号')
  await other.waitForLoadState('networkidle')
  await page.evaluate(() => localStorage.setItem('token', '""'))
  await other.waitForTimeout(1000)
  await expect(topPage(other).getByLabel('详细地址')).toHaveValue('粮库路3号')
})

test('the account can be asked for again when its record got lost', async ({ page }) => {
  await signIn(page)
  await page.route('**/getCurrentUserPersonal', (route) => route.abort())
  await open(page, MY)
  const again = topPage(page).getByRole('button', { name: '再试一次' })
  await expect(again).toBeVisible()
  await page.unroute('**/getCurrentUserPersonal')
  await again.click()
  await expect(topPage(page).getByText('已实名')).toBeVisible()
})
