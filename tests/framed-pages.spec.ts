/*
 * Checks pages of the app that show another site in an iframe. The tests look at both sides: the
 * address that the app builds for the frame, with user data or a token, and the content that
 * appears in it. For the insurer, they also check which messages from a frame the app obeys.
 */
import { expect, test } from '@playwright/test'
import { open, signIn, topPage } from './helpers'

for (const [identity, userType] of [
  ['person', 'personal'],
  ['enterprise', 'enterprise'],
] as const) {
  test(`customer service receives the user data of the signed-in ${identity}`, async ({ page }) => {
    const phone = await signIn(page, undefined, identity)
    await open(page, '/pages-chart/qiyu')
    const frame = topPage(page).locator('iframe')
    await expect(frame).toHaveAttribute('src', new RegExp(`isApp=1&userType=${userType}&realName=.*&phone=${phone}&userId=.+`))
    await expect(frame.contentFrame().getByText('您好，这里是在线客服')).toBeVisible()
  })
}

test("the insurer's page can open its mini-program, and other senders can't", async ({ page }) => {
  await open(page, '/pages-insurance/index')
  const insurerPage = topPage(page).frameLocator('iframe')
  await expect(insurerPage.getByText('去投保')).toBeVisible()
  // This message has the right value but comes from the app's own window. The next one comes from
  // the frame, the second entry after the main frame, but carries 0. Neither may open the
  // mini-program; the insurer's own button does.
  await page.evaluate(() => window.postMessage({ isOpenYGBX: 1 }, '*'))
  await page.frames()[1].evaluate(() => parent.postMessage([{ isOpenYGBX: 0 }], '*'))
  await insurerPage.getByText('去投保').click()
  await expect(page.getByText('微信小程序已打开')).toContainText('/pages-insurance/index?url=/insurance/index.html')
})

test('a signed-in user sees the pages of the warehouse platform', async ({ page }) => {
  await signIn(page)
  for (const [route, platformPage] of [
    ['dopra', 'realRightTransfer'],
    ['dopra-contract', 'contractManager'],
  ]) {
    await open(page, `/pages-contract/${route}`)
    await expect(topPage(page).locator('iframe')).toHaveAttribute(
      'src',
      new RegExp(`/h5/#/pages/propertyManager/${platformPage}\\?token=.+`),
    )
    await expect(
      topPage(page)
        .frameLocator('iframe')
        .getByText(/^(HZ|CC-)/)
        .first(),
    ).toBeVisible()
  }
})
