/*
 * Checks pages that show a foreign page in an iframe, and what passes between the two. The
 * customer service and warehouse tests sign in, compare the iframe's src with the expected query,
 * and then look for text inside it, so a right address with an empty frame still fails. The
 * insurance test needs no sign-in and follows messages from the frame to its parent.
 */
import { expect, test } from '@playwright/test'
import { open, signIn, topPage } from './helpers'

for (const [as, userType] of [
  ['person', 'personal'],
  ['enterprise', 'enterprise'],
] as const) {
  test(`customer service knows which ${as} is asking`, async ({ page }) => {
    const phone = await signIn(page, undefined, as)
    await open(page, '/pages-chart/qiyu')
    const shown = topPage(page).locator('iframe')
    // realName may be empty here, but userId needs at least one character.
    await expect(shown).toHaveAttribute('src', new RegExp(`isApp=1&userType=${userType}&realName=.*&phone=${phone}&userId=.+`))
    await expect(shown.contentFrame().getByText('您好，这里是在线客服')).toBeVisible()
  })
}

test("the insurer's page opens its mini-program, and nobody else does", async ({ page }) => {
  await open(page, '/pages-insurance/index')
  const insurer = topPage(page).frameLocator('iframe')
  await expect(insurer.getByText('去投保')).toBeVisible()
  await page.evaluate(() => window.postMessage({ isOpenYGBX: 1 }, '*'))
  // frames()[0] is the main frame, so index 1 is the iframe, attached by now because its text was
  // visible. This message has the right sender but the flag 0.
  await page.frames()[1].evaluate(() => parent.postMessage([{ isOpenYGBX: 0 }], '*'))
  await insurer.getByText('去投保').click()
  await expect(page.getByText('微信小程序已打开')).toContainText('/pages-insurance/index?url=/insurance/index.html')
})

test('the warehouse platform shows its own pages to whoever is signed in', async ({ page }) => {
  await signIn(page)
  for (const [route, address] of [
    ['dopra', 'realRightTransfer'],
    ['dopra-contract', 'contractManager'],
  ]) {
    await open(page, `/pages-contract/${route}`)
    await expect(topPage(page).locator('iframe')).toHaveAttribute('src', new RegExp(`/h5/#/pages/propertyManager/${address}\\?token=.+`))
    await expect(
      topPage(page)
        .frameLocator('iframe')
        .getByText(/^(HZ|CC-)/)
        .first(),
    ).toBeVisible()
  }
})
