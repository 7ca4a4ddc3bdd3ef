// What a poor connection and an impatient thumb do to a page.
import { expect, test } from '@playwright/test'
import { expectRoute, failNext, open, releaseDelayed, signIn, topPage } from './helpers'

const HOME = '/pages/home/index'

test('whoever goes back while a form is being sent isn’t held up, and isn’t led on by the late answer', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, '/pages/my/index')
  await topPage(page).getByText('服务评价').click()
  await topPage(page).getByRole('button', { name: '评价' }).first().click()
  await topPage(page).getByRole('radio').last().click()
  await topPage(page).getByLabel('我的评价').fill('测得准')
  // Holds the submission back until `releaseDelayed`, so everything in between happens while the
  // form is still being sent.
  await failNext(page, phone, { match: 'taskEvaluate/submit', effect: 'delay' })
  await topPage(page).getByRole('button', { name: '提交' }).click()
  await expect(page.getByText('加载中')).toBeVisible()

  await topPage(page).getByRole('button', { name: '返回' }).click()
  await expectRoute(page, '/pages-my/evaluation/index')
  await expect(page.getByText('加载中')).toBeHidden()
  await releaseDelayed(page, phone)
  await expect(page.getByText('评价成功')).toBeVisible()
  // Checked once the success message has appeared, because only then could the late answer have
  // led the user to another page.
  await expectRoute(page, '/pages-my/evaluation/index')
  await expect(topPage(page).locator('article').first()).toContainText('已评价')
})

test('a double tap on the way back closes one page, not two', async ({ page }) => {
  await open(page, '/pages/my/index')
  await topPage(page).getByText('关于Varrow').last().click()
  await topPage(page).getByText('帮助中心').click()
  await expectRoute(page, '/pages-my/help/list')
  const back = topPage(page).getByRole('button', { name: '返回' })
  // A trial click waits until the button is visible and no longer moves, but doesn't tap it. The
  // position measured next is therefore the final one.
  await back.click({ trial: true })
  const { x, y, width, height } = (await back.boundingBox())!
  // Taps at fixed coordinates, as a thumb does. A click on the locator would look for the button
  // again and wait for it before the second tap.
  for (let tap = 0; tap < 2; tap++) await page.touchscreen.tap(x + width / 2, y + height / 2)
  await expectRoute(page, '/pages-my/about/list')
  await page.goBack()
  // The history was "my", "about", "help". One more step back reaches "my" only if the double tap
  // removed a single entry.
  await expectRoute(page, '/pages/my/index')
})

test('what didn’t come without a connection comes with it', async ({ page, context }) => {
  await page.route(/\/gw\//, (route) => route.abort())
  await open(page, HOME)
  await expect(topPage(page).getByText('功能没有加载出来')).toBeVisible()
  await context.setOffline(true)
  // Removed while the browser is offline, so nothing can load until the connection returns and the
  // app itself has to notice that.
  await page.unrouteAll()
  await context.setOffline(false)
  await expect(topPage(page).getByRole('button', { name: '预约售粮' })).toBeVisible()
})

test('what is lost again when the connection is back comes a little later', async ({ page, context }) => {
  await open(page, '/pages-adviser/index')
  await context.setOffline(true)
  // A change of the hash stays within the loaded document. A full navigation couldn't load
  // anything without a connection.
  await page.evaluate(() => (location.hash = '/pages-my/help/list'))
  await expect(
    topPage(page)
      .getByText('请检查网络')
      .or(topPage(page).getByRole('button', { name: '再试一次' }))
      .first(),
  ).toBeVisible()
  let isLost = true
  await page.route(/\/(gw|assets)\//, (route) => (isLost ? route.abort() : route.continue()))
  await context.setOffline(false)
  // For this second the browser is online, yet requests for data and for the app's own files are
  // still aborted, so early retries are lost.
  await page.waitForTimeout(1000)
  isLost = false
  const help = topPage(page).getByText('怎样预约送粮')
  const anew = topPage(page).getByRole('button', { name: '重新打开' })
  // Sometimes the browser itself gives a file up until the app is opened anew, which its page then offers.
  await expect(async () => {
    if (await anew.isVisible()) await anew.click({ timeout: 1000 })
    await expect(help).toBeVisible({ timeout: 9000 })
  }).toPass({ timeout: 40_000 })
})
