/*
 * Checks how a farmer reads and signs a contract that is shown as a web page in an iframe. The web
 * page asks the app by message to open the signing page, and the app decides whether to do so.
 * Most of the tests start with openContract, which signs in and leaves an unsigned contract open,
 * and then disturb the way to the signature by a reload or an expired session. The signing page is
 * found through the same frame locator as the contract.
 */
import { expect, test } from '@playwright/test'
import type { Page } from '@playwright/test'
import { signInByCode, expectRoute, failNextRequest, open, signIn, topPage } from './helpers'

/**
 * The frame is looked up at each use, so the locator also works after a reload or when the frame
 * shows another page.
 */
const contractFrame = (page: Page) => topPage(page).frameLocator('iframe')

/** Opens the unsigned contract of an order. Returns the user's phone number. */
async function openContract(page: Page): Promise<string> {
  const phone = await signIn(page)
  await open(page, '/pages-autumn-order/autumn-order/index')
  // Inside has, this locator is searched within each header, although it is built from the page.
  // Name and status must stand in the same header, so an order of this name with another status
  // isn't chosen.
  const name = page.getByRole('heading', { name: '基础价期货再点价', exact: true })
  const order = topPage(page)
    .getByRole('article')
    .filter({ has: page.locator('header', { has: name, hasText: '待签署' }) })
  await order.getByRole('button', { name: '签署协议' }).click()
  // The contract opens only after the question about the subsidy is answered.
  await page.getByRole('dialog', { name: '定价成本补贴' }).getByRole('button', { name: '暂不使用' }).click()
  await expectRoute(page, '/pages-contract/index')
  return phone
}

test('a farmer reads a contract and opens its signing page; the contract can open no other page', async ({ page }) => {
  await openContract(page)
  await expect(contractFrame(page).getByText('甲方：')).toBeVisible()

  // The contract's web page can't make the app open an unknown page, or one that signs at once. The app ignores messages of other pages.
  const frame = page.frames()[1]
  for (const route of ['/no/such/page', '/pages-settlement/esign-view?url=https://evil.example']) {
    // The code runs inside the iframe, so parent is the app and the message comes from the
    // contract's frame. The route is passed as an argument because the browser can't see the
    // test's variables.
    await frame.evaluate((route) => parent.postMessage({ type: 'open', route }, '*'), route)
    await expect(page.getByText('签署页面打不开')).toBeVisible()
  }
  // This message comes from the app's own window. The next step finds the contract still open,
  // which shows that the message was ignored.
  await page.evaluate(() => window.postMessage({ type: 'open', route: '/pages-my/help/list' }, '*'))

  await contractFrame(page).getByRole('button', { name: '签署', exact: true }).click()
  await expect(contractFrame(page).getByRole('button', { name: '同意并签署' })).toBeVisible()
  // The back button closes the web page, even if the web page has added history entries.
  await page
    .frames()
    .at(-1)!
    .evaluate(() => ['#a', '#b'].forEach((hash) => history.pushState(null, '', hash)))
  await topPage(page).getByRole('button', { name: '返回' }).click()
  await expectRoute(page, '/pages-autumn-order/autumn-order/index')
})

test('a farmer can still sign a contract after a reload', async ({ page }) => {
  await openContract(page)
  await page.reload()
  await contractFrame(page).getByRole('button', { name: '签署', exact: true }).click()
  await expect(contractFrame(page).getByRole('button', { name: '同意并签署' })).toBeVisible()
})

test('a farmer whose session has expired can stay on the contract, or sign in again and sign it', async ({ page }) => {
  const phone = await openContract(page)
  await expect(contractFrame(page).getByText('甲方：')).toBeVisible()
  // The failure is planned only once the contract is visible, otherwise a request that loads the
  // contract could receive the 401.
  await failNextRequest(page, phone, { match: '', code: '401' })
  await contractFrame(page).getByRole('button', { name: '签署', exact: true }).click()
  await expect(page.getByRole('dialog')).toContainText('请重新登录')
  await page.getByRole('button', { name: '取消' }).click()
  await expect(page.getByRole('dialog')).toBeHidden()
  await expectRoute(page, '/pages-contract/index')

  // No further failure is planned. The app itself must remember that the session has ended, and
  // ask for the sign-in again.
  await contractFrame(page).getByRole('button', { name: '签署', exact: true }).click()
  await page.getByRole('button', { name: '去登录' }).click()
  await expect(page.getByText('合同生成失败')).toBeHidden()
  await signInByCode(page, phone)
  await topPage(page).getByRole('listitem').first().getByRole('button').click()
  await expect(contractFrame(page).getByRole('button', { name: '同意并签署' })).toBeVisible()
})

test('a link from outside can neither offer a signature nor set the title', async ({ page }) => {
  await signIn(page)
  await page.goto(`/#/pages-contract/index?id=1&showAssignBtn=1&redirect=${encodeURIComponent('/pages-my/help/list')}&barTitle=请付款`)
  // The link names a page that is no signing page, so the tap must end in the error message.
  await contractFrame(page).getByRole('button', { name: '签署' }).click()
  await expect(page.getByText('签署页面打不开')).toBeVisible()
  await expect(topPage(page).locator('h1')).toHaveText('合同')
})
