// Sessions: the sign-in with the phone's own number, expiry, sign-out, and several tabs.
import { expect } from '@playwright/test'
import type { Page, Route } from '@playwright/test'
import { signInByCode, expectRoute, failNextRequest, freshPhone, open, releaseDelayedRequests, signIn, test, topPage } from './helpers'

const HOME_ROUTE = '/pages/home/index'
const MY_ROUTE = '/pages/my/index'
const SIGN_IN_ROUTE = '/platforms/app-plus/login'
const ROLES_ROUTE = '/pages-my/changeRole/index'

const oneTapSheet = (page: Page) => page.locator('.sandbox-one-tap')
const openOneTapSheet = (page: Page) => topPage(page).getByRole('button', { name: '手机号码快速登录' }).click()

/** Signs in on the sign-in page with the phone's own number, and chooses the first role. */
async function signInWithOneTap(page: Page, phone: string): Promise<void> {
  // The caller must already have brought the page to the sign-in form. Ends with the tap on a role
  // and doesn't wait for the next page, because that depends on where the user came from.
  await expectRoute(page, SIGN_IN_ROUTE)
  // Tells the sandbox which number the phone has, so it must be set before the sheet opens. The
  // cookie belongs to the browser context and therefore applies to its other tabs too.
  await page.context().addCookies([{ name: 'sandbox-phone', value: phone, url: page.url() }])
  await openOneTapSheet(page)
  await oneTapSheet(page).getByRole('checkbox').check()
  await oneTapSheet(page).getByRole('button', { name: '本机号码一键登录/注册' }).click()
  await expectRoute(page, ROLES_ROUTE)
  await topPage(page).getByRole('listitem').first().getByRole('button').click()
}

/**
 * Has to start on a page that offers the sign-out. Waits for the guest's view, so callers can
 * inspect the storage or sign in again right away.
 */
async function signOut(page: Page): Promise<void> {
  await topPage(page).getByRole('button', { name: '退出登录' }).click()
  await page.getByRole('button', { name: '确定' }).click()
  await expect(topPage(page).getByText('登录/注册')).toBeVisible()
}

test('a user accepts the agreements and signs in with one tap and the phone’s own number', async ({ page }) => {
  const phone = freshPhone()
  await open(page, MY_ROUTE)
  await topPage(page).getByText('登录/注册').click()

  // Both buttons only close the sheet. It must open again each time, or the next round would fail.
  for (const closeButton of ['关闭', '其他登录方式']) {
    await openOneTapSheet(page)
    await oneTapSheet(page).getByRole('button', { name: closeButton }).click()
    await expect(oneTapSheet(page)).toBeHidden()
  }
  await openOneTapSheet(page)
  await oneTapSheet(page).getByRole('button', { name: '没有移动网络' }).click()
  await expect(page.getByText('暂时不能用本机号码登录，请使用验证码登录')).toBeVisible()

  await openOneTapSheet(page)
  // The checkbox for the agreement is left unticked here, so the app must ask for consent instead
  // of signing in.
  await oneTapSheet(page).getByRole('button', { name: '本机号码一键登录/注册' }).click()
  await expect(page.getByText('请阅读并同意一键登录协议')).toBeVisible()
  // `signInWithOneTap` opens the sheet itself, so the test has to close this one first.
  await oneTapSheet(page).getByRole('button', { name: '关闭' }).click()

  await signInWithOneTap(page, phone)
  await expectRoute(page, MY_ROUTE)
  await expect(topPage(page).getByText('已实名')).toBeVisible()
})

const ARTICLE_TITLE = '大风天要来，露天粮堆先做好这四件事'

test('a guest declines to sign in by going back, and is asked again the next time', async ({ page }) => {
  await open(page, '/pages/consult/index')
  // Used twice, because declining once must not suppress the question the next time.
  const startComment = async () => {
    await topPage(page).getByText(ARTICLE_TITLE).click()
    await topPage(page).getByRole('button', { name: '我想说点什么' }).click()
    await expect(page.getByRole('dialog')).toContainText('您还没有登录，请先登录')
  }
  await startComment()
  await page.goBack()
  await expect(page.getByRole('dialog')).toBeHidden()
  await startComment()
  await page.getByRole('button', { name: '去登录' }).click()
  await signInWithOneTap(page, freshPhone())
  // After the sign-in the user is back at the article and not on the home page.
  await expectRoute(page, '/pages-home/detail')
})

test.describe('a session that expires while the user fills in a form', () => {
  const publishButton = (page: Page) => topPage(page).getByRole('button', { name: '发布' })
  const commentInput = (page: Page) => topPage(page).getByPlaceholder('我想说点什么')
  const expiryDialog = (page: Page) => page.getByRole('dialog').filter({ hasText: '请重新登录' })

  // Writes a comment as a signed-in user and lets the session expire at the moment of publishing.
  // Returns the phone number, so that a test can sign in again as the same user.
  async function expireDuringComment(page: Page): Promise<string> {
    const phone = await signIn(page)
    await open(page, '/pages/consult/index')
    await topPage(page).getByText(ARTICLE_TITLE).click()
    await topPage(page).getByRole('button', { name: '我想说点什么' }).click()
    await commentInput(page).fill('苫布真要压实')
    await failNextRequest(page, phone, { match: 'saveReview', code: '401' })
    await publishButton(page).click()
    await expect(expiryDialog(page)).toContainText('登录已过期，请重新登录')
    return phone
  }

  test('asks once for a new sign-in, after which the user can submit the input', async ({ page }) => {
    const phone = await expireDuringComment(page)
    await page.getByRole('button', { name: '取消' }).click()
    await expect(expiryDialog(page)).toBeHidden()
    // Declining the new sign-in must leave the page and its input alone.
    await expect(commentInput(page)).toHaveValue('苫布真要压实')

    await publishButton(page).click()
    // The app now treats the user as a guest, so this is the ordinary question for guests and not
    // the notice about the expired session.
    await expect(page.getByRole('dialog')).toContainText('您还没有登录，请先登录')
    await page.getByRole('button', { name: '去登录' }).click()
    await signInWithOneTap(page, phone)
    await expect(commentInput(page)).toHaveValue('苫布真要压实')
    // The app doesn't publish by itself after the sign-in. The user has to tap again, which also
    // keeps control over what is sent.
    await publishButton(page).click()
    await expect(page.getByText('提交成功')).toBeVisible()
  })

  test('keeps what the user selected on other pages', async ({ page }) => {
    const phone = await signIn(page)
    await open(page, '/pages-my/bank/bank-card-add')
    for (const [field, name] of [
      ['点击选择银行名称', '招商银行'],
      ['点击选择开户行网点名称', '招商银行哈尔滨双城支行'],
    ]) {
      // `exact` is needed because the name of the branch begins with the name of the bank.
      await topPage(page).getByText(field, { exact: true }).click()
      await topPage(page).getByText(name, { exact: true }).click()
    }
    // The session expires when the list of banks is opened again. By then the form already holds a
    // bank and a branch that must survive the sign-in.
    await failNextRequest(page, phone, { match: 'bank', code: '401' })
    await topPage(page).getByText('招商银行', { exact: true }).click()
    await page.getByRole('button', { name: '去登录' }).click()
    await signInWithOneTap(page, phone)
    // The sign-in leads back to the list of banks, and choosing the same bank there returns to the
    // form.
    await topPage(page).getByText('招商银行', { exact: true }).click()
    await expectRoute(page, '/pages-my/bank/bank-card-add')
    await expect(topPage(page).getByText('招商银行哈尔滨双城支行')).toBeVisible()
  })

  test('keeps the input while the user’s record is loading, and submits the form when it has loaded', async ({ page }) => {
    const phone = await signIn(page)
    await open(page, '/pages-my/addressInfo/index')
    await topPage(page).getByRole('button', { name: '编辑' }).first().click()
    await topPage(page).getByLabel('详细地址').fill('新村9号')
    await failNextRequest(page, phone, { match: 'saveAddressBook', code: '401' })
    await topPage(page).getByRole('button', { name: '确认' }).click()
    await page.getByRole('button', { name: '去登录' }).click()
    // Three attempts to load the user's record fail right after the sign-in, so the form is back
    // before the record is. The tap on 确认 below has to wait for it.
    await page.route('**/getCurrentUserPersonal*', (route) => route.abort(), { times: 3 })
    await signInWithOneTap(page, phone)
    await topPage(page).getByRole('button', { name: '确认' }).click()
    await expectRoute(page, '/pages-my/addressInfo/index')
    await expect(topPage(page).getByRole('article').or(topPage(page).getByRole('listitem')).filter({ hasText: '新村9号' })).toContainText(
      phone,
    )
  })

  test('submits a new address once although the response got lost and the session expired', async ({ page }) => {
    const phone = await signIn(page)
    await open(page, '/pages-my/addressInfo/index')
    await topPage(page).getByRole('button', { name: '新增地址' }).click()
    await topPage(page).getByLabel('详细地址').fill('新村77号')
    const saveAndExpireSession = async (route: Route) => {
      // The order matters: the backend first saves the address, then the session is made to
      // expire, and then the page loses the response. When the app looks up the outcome, it gets a
      // 401 instead of an answer.
      await route.fetch()
      await failNextRequest(page, phone, { match: 'queryAddressBook', code: '401' })
      await route.abort()
    }
    // Applies to the first save only, so that a later one would reach the backend and show up as a
    // second address.
    await page.route('**/saveAddressBook*', saveAndExpireSession, { times: 1 })
    await topPage(page).getByRole('button', { name: '确认' }).click()
    await page.getByRole('button', { name: '去登录' }).click()
    await signInWithOneTap(page, phone)
    await topPage(page).getByRole('button', { name: '确认' }).click()
    // The backend saved the address, but the response was lost. The app asks whether to save another one.
    await page.getByRole('dialog').getByRole('button', { name: '不用了' }).click()
    await expectRoute(page, '/pages-my/addressInfo/index')
    await expect(topPage(page).getByText('新村77号')).toHaveCount(1)
  })

  test('submits a new address once although the app was closed before the response', async ({ page }) => {
    const phone = await signIn(page)
    const addAddress = async () => {
      await open(page, '/pages-my/addressInfo/index')
      await topPage(page).getByRole('button', { name: '新增地址' }).click()
      await topPage(page).getByLabel('详细地址').fill('新村78号')
      await topPage(page).getByRole('button', { name: '确认' }).click()
    }
    // Resolves when the backend has answered. The handler never passes the answer on, so from the
    // page's point of view the request is still open.
    const saveRequest = new Promise<void>((resolve) =>
      page.route('**/saveAddressBook*', (route) => route.fetch().then(() => resolve()), { times: 1 }),
    )
    await addAddress()
    await saveRequest
    const url = page.url()
    // Leaving for a blank page ends the app in the middle of the request. The local storage
    // survives, so the app can still know about the unfinished save when it starts again.
    await page.goto('about:blank')
    await failNextRequest(page, phone, { match: '', code: '401' })
    await page.goto(url)
    await expiryDialog(page).getByRole('button', { name: '去登录' }).click()
    await signInWithOneTap(page, phone)
    // Waits until the choice of the role is done. Opening another page earlier would interrupt the
    // sign-in.
    await expect(topPage(page)).not.toHaveAttribute('data-route', ROLES_ROUTE)
    // Enters the same address again, as a user would who doesn't know that it was saved. The app
    // must recognize it and ask first.
    await addAddress()
    await page.getByRole('dialog').getByRole('button', { name: '不用了' }).click()
    await expectRoute(page, '/pages-my/addressInfo/index')
    await expect(topPage(page).getByText('新村78号')).toHaveCount(1)
  })

  test('doesn’t show the page to another user who signs in', async ({ page }) => {
    await expireDuringComment(page)
    await page.getByRole('button', { name: '去登录' }).click()
    await signInWithOneTap(page, freshPhone())
    // Another person has signed in, so the app leads to the home page and not back to the
    // unfinished comment. Going back must not reveal it either.
    await expectRoute(page, HOME_ROUTE)
    await page.goBack()
    await expect(page.getByText('苫布真要压实')).toBeHidden()
  })
})

test('a link to the sign-in page doesn’t sign the user out', async ({ page }) => {
  await signIn(page)
  // Signed-in users are sent home from each of these links, even from the one whose query says
  // `isLogin=false`.
  for (const link of [SIGN_IN_ROUTE, '/pages-mp/welcome/authorization-info', '/pages-shop/toLogin?isLogin=false']) {
    await page.goto(`/#${link}`)
    await expectRoute(page, HOME_ROUTE)
  }
  await open(page, MY_ROUTE)
  await expect(topPage(page).getByText('已实名')).toBeVisible()
})

test('a guest who opens a link signs in, and the page then shows the user’s data', async ({ page }) => {
  const phone = freshPhone()
  await open(page, '/pages-settlement/home/index')
  await topPage(page).getByRole('button', { name: '去登录' }).first().click()
  await signInWithOneTap(page, phone)
  await expectRoute(page, '/pages-settlement/home/index')
  // The pattern requires at least one character between the two phrases, so a greeting without the
  // user's name fails.
  await expect(topPage(page).locator('.return-info header')).toContainText(/个人用户[^您]+您好/)
})

test('a user whose session expires while switching roles signs in again and returns to the previous page', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, MY_ROUTE)
  await expect(topPage(page).getByText('已实名')).toBeVisible()
  // The list of accounts is the request that fails, so the session ends on the page for switching
  // roles. Afterwards the user must return to the page before it, not to that list.
  await failNextRequest(page, phone, { match: 'getCurrentAccountAllUserInfo', code: '401' })
  await topPage(page).getByText('切换账号').click()
  await page.getByRole('button', { name: '去登录' }).click()
  await signInWithOneTap(page, phone)
  await expectRoute(page, MY_ROUTE)
  await expect(topPage(page).getByText('已实名')).toBeVisible()
})

test.describe('a user who leaves during the sign-in', () => {
  // The app stores values as JSON. Signed out therefore means two quotation marks, not a missing
  // key, and that is what the tests compare with.
  const readTokens = (page: Page) => page.evaluate(() => [localStorage.token, localStorage.authorizedToken])

  /** Waits for the request, goes back, and only then lets the response arrive. */
  async function leaveDuringRequest(page: Page, url: string, reply?: object): Promise<void> {
    // Starts as an empty function so that it always has a value. The promise below replaces it at
    // once with its own `resolve`.
    let releaseResponse = () => {}
    const responseReleased = new Promise<void>((resolve) => (releaseResponse = resolve))
    // Callers start this function without awaiting it, then trigger the request, and only then
    // await it. Awaiting it first would block forever, since nothing would send the request.
    const request = page.waitForRequest(url)
    await page.route(url, async (route) => {
      await responseReleased
      // With a `reply`, the backend never sees the request. Without one, the request goes on to
      // the backend, but only after the user has left the page.
      await (reply ? route.fulfill({ json: reply }) : route.continue())
    })
    await request
    await page.goBack()
    await expectRoute(page, MY_ROUTE)
    const response = page.waitForResponse(url)
    releaseResponse()
    // Waits for the complete response, so the app has received it before the caller checks that it
    // had no effect.
    await (await response).finished()
    await page.unroute(url)
  }

  test('stays signed out after leaving the sign-in page', async ({ page }) => {
    await open(page, MY_ROUTE)
    await topPage(page).getByText('登录/注册').click()
    const leaving = leaveDuringRequest(page, '**/external-user/login/sms')
    await signInByCode(page, freshPhone())
    await leaving
    // The app may clear the tokens shortly after the response, so they are polled and not read
    // once.
    await expect.poll(() => readTokens(page)).toEqual(['""', '""'])
    await topPage(page).getByText('登录/注册').click()
    await expect(topPage(page).getByLabel('手机号')).toBeVisible()
  })

  test('stays signed out after closing the app before choosing a role', async ({ page }) => {
    await open(page, MY_ROUTE)
    await topPage(page).getByText('登录/注册').click()
    await signInByCode(page, freshPhone())
    await expectRoute(page, ROLES_ROUTE)
    // A reload on the page with the roles isn't a departure: the roles must still load. Starting
    // at the home page is one, and it has to end the unfinished sign-in.
    await page.reload()
    await expect(topPage(page).getByRole('listitem').first()).toBeVisible()
    await page.goto('/')
    await expectRoute(page, HOME_ROUTE)
    await expect.poll(() => readTokens(page)).toEqual(['""', '""'])
  })

  test('stays signed out after leaving the choice of a role that is then refused', async ({ page }) => {
    await open(page, MY_ROUTE)
    await topPage(page).getByText('登录/注册').click()
    await signInByCode(page, freshPhone())
    await expectRoute(page, ROLES_ROUTE)
    // The refusal arrives after the user has gone back. Its handling must not restore the tokens
    // of the unfinished sign-in.
    const leaving = leaveDuringRequest(page, '**/login/customerPersonal', { code: '10001', message: '系统维护中', data: null })
    await topPage(page).getByRole('listitem').first().getByRole('button').click()
    await leaving
    await expect.poll(() => readTokens(page)).toEqual(['""', '""'])
  })
})

test('a user whose enterprise was deactivated is told once, and signs in again', async ({ page }) => {
  const phone = await signIn(page, freshPhone(), 'enterprise')
  await open(page, MY_ROUTE)
  await expect(topPage(page).getByText('丰盈玉米种植专业合作社')).toBeVisible()
  // The home page may send several requests at once, so many of them are refused. The message must
  // still appear once, as two copies would break the strict locator below.
  await failNextRequest(page, phone, { match: '', code: '501', times: 20 })
  await topPage(page).getByRole('navigation').getByRole('button', { name: '首页' }).click()
  await expect(page.getByText('当前登录企业已停用，请重新登录！')).toBeVisible()
  await topPage(page).getByRole('navigation').getByRole('button', { name: '我的' }).click()
  await topPage(page).getByText('登录/注册').click()
  await signInWithOneTap(page, freshPhone())
  await expectRoute(page, MY_ROUTE)
  await expect(topPage(page).getByText('已实名')).toBeVisible()
})

test('the next user sees no data of the previous one, even if a response arrives late', async ({ page }) => {
  const [previousPhone, nextPhone] = [freshPhone(), freshPhone('139')]
  await signIn(page, previousPhone)
  await open(page, MY_ROUTE)
  const name = await topPage(page).locator('.my__user b').textContent()
  // Stores a setting of the phone for a later check, and returns the token that identifies this
  // user's requests.
  const token = await page.evaluate(() => {
    localStorage.setItem('launcher-ready', 'true')
    return JSON.parse(localStorage.token)
  })

  // Set up before the tabs are switched, which makes the app request the user's record again. That
  // response stays pending through the sign-out and the next sign-in.
  await failNextRequest(page, previousPhone, { match: 'getCurrentUserPersonal', effect: 'delay' })
  // The next user requests the same address. Comparing the token makes sure that the test waits
  // for the response of the previous user.
  const lateResponse = page.waitForResponse(
    (response) => response.url().includes('getCurrentUserPersonal') && response.request().headers()['x-access-token'] === token,
  )
  await topPage(page).getByRole('navigation').getByRole('button', { name: '首页' }).click()
  await topPage(page).getByRole('navigation').getByRole('button', { name: '我的' }).click()
  await signOut(page)
  // The spread copies the entries into a plain object, which can be handed over from the browser
  // to the test.
  const storedValues = await page.evaluate(() => ({ ...localStorage }))
  expect(JSON.stringify(storedValues)).not.toContain(previousPhone)
  // Signing out keeps the settings that belong to the phone, not to the user.
  expect(storedValues['launcher-ready']).toBe('true')

  await topPage(page).getByText('登录/注册').click()
  await signInWithOneTap(page, nextPhone)
  await expect(topPage(page).getByText(`用户${nextPhone.slice(-4)}`)).toBeVisible()
  // Released once the next user's name is on the page. Only then could the late record overwrite
  // something.
  await releaseDelayedRequests(page, previousPhone)
  await lateResponse
  await expect(topPage(page).getByText(`用户${nextPhone.slice(-4)}`)).toBeVisible()
  await expect(page.getByText(name!)).toHaveCount(0)
})

test('after a sign-out, the browser’s forward button opens none of the user’s pages', async ({ page }) => {
  await signIn(page)
  await open(page, MY_ROUTE)
  // The first dialog on a page removes the forward entries of the history, later dialogs don't. So open and close one first.
  await topPage(page).getByRole('button', { name: '退出登录' }).click()
  await page.getByRole('button', { name: '取消' }).click()
  await topPage(page).getByText('地址簿').click()
  await topPage(page).getByRole('button', { name: '编辑' }).first().click()
  // Proves that the page really showed personal data, so there is something that the forward
  // button could reveal.
  await expect(topPage(page).getByLabel('详细地址')).not.toHaveValue('')
  await page.goBack()
  await page.goBack()
  await signOut(page)
  // The two steps forward mirror the two steps back and aim at the address form. The app must lead
  // to the home page instead.
  await page.evaluate(() => history.go(2))
  await expectRoute(page, HOME_ROUTE)
})

test('a sign-out and the next sign-in also apply to other tabs', async ({ page, context }) => {
  const phone = await signIn(page)
  await open(page, MY_ROUTE)
  // Pages of one context share the local storage and the cookies, just like tabs of one browser.
  const otherTab = await context.newPage()
  await open(otherTab, '/pages-my/personal')
  await signOut(page)
  await expectRoute(otherTab, HOME_ROUTE)
  await open(otherTab, MY_ROUTE)
  await expect(topPage(otherTab).getByText('登录/注册')).toBeVisible()

  await topPage(page).getByText('登录/注册').click()
  await signInWithOneTap(page, phone)
  await expect(topPage(otherTab).getByRole('button', { name: '退出登录' })).toBeHidden()
  // The check above also passes for the guest's view that was there before. This one shows that
  // the tab noticed the sign-in.
  await expectRoute(otherTab, HOME_ROUTE)
  await open(otherTab, MY_ROUTE)
  await expect(topPage(otherTab).getByRole('button', { name: '退出登录' })).toBeVisible()
})

test('a session that expires in one tab doesn’t discard the input in another tab', async ({ page, context }) => {
  await signIn(page)
  await open(page, MY_ROUTE)
  const otherTab = await context.newPage()
  await open(otherTab, '/pages-my/personal')
  await topPage(otherTab).getByLabel('详细地址').fill('粮库路3号')
  // Lets pending requests finish first, so that none of them fails for lack of a token and
  // disturbs the test.
  await otherTab.waitForLoadState('networkidle')
  // Clears the token as an expiry in this tab would. The browser reports the change to the other
  // tabs, not to the one that made it.
  await page.evaluate(() => localStorage.setItem('token', '""'))
  // The test expects that nothing happens, and there is no event to wait for. Without the pause,
  // the check would pass before the other tab could react.
  await otherTab.waitForTimeout(1000)
  await expect(topPage(otherTab).getByLabel('详细地址')).toHaveValue('粮库路3号')
})

test('a user reloads their account after the request got lost', async ({ page }) => {
  await signIn(page)
  // Blocks each attempt until `unroute`, so that repeated requests by the app can't succeed before
  // the user taps the button.
  await page.route('**/getCurrentUserPersonal', (route) => route.abort())
  await open(page, MY_ROUTE)
  const retryButton = topPage(page).getByRole('button', { name: '再试一次' })
  await expect(retryButton).toBeVisible()
  await page.unroute('**/getCurrentUserPersonal')
  await retryButton.click()
  await expect(topPage(page).getByText('已实名')).toBeVisible()
})
