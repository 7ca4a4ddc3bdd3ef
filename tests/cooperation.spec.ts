/*
 * Follows applications for cooperation through the app: one from the empty form to the effective
 * contract, another to its withdrawal. advanceSandbox takes the steps of the other side, and the
 * tests look for the result under the matching tab. Lost responses check that the app finds out
 * what the backend has done. The last test measures positions on the screen, to make sure that the
 * floating button makes way for other elements.
 */
import { expect } from '@playwright/test'
import type { Locator } from '@playwright/test'
import { advanceSandbox, chooseOption, expectRoute, failNextRequest, open, readAndSign, signIn, tap, test, topPage } from './helpers'

test('a farmer applies for a cooperation contract, signs it and sees it take effect', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, '/pages-bank/serviceContract/index')
  await tap(page, '申请合作')
  await tap(page, '申请')
  // The picker tapped next carries the same text, so last() looks for the later occurrence.
  await expect(topPage(page).getByText('请选择平台公司').last()).toBeVisible()

  await tap(page, '请选择平台公司')
  await page.getByRole('radio', { name: 'Varrow绥化公司' }).click()
  await page.getByRole('button', { name: '确定', exact: true }).click()
  await chooseOption(page, '请选择粮食品名')
  await topPage(page).getByLabel('计划合作数量').fill('355')
  await topPage(page).getByRole('checkbox', { name: '代储' }).click()
  for (const period of ['请选择委托期限', '请选择进粮期限']) {
    await tap(page, period)
    const calendar = page.getByRole('dialog')
    // The locator is evaluated at each use: the first click takes the first free day of the month
    // shown, the second one the first free day of the following month.
    const days = calendar.getByRole('gridcell', { disabled: false })
    await days.first().click()
    await calendar.getByRole('button', { name: '下个月' }).click()
    await days.first().click()
    await calendar.getByRole('button', { name: '确认' }).click()
  }
  // The response is lost and the next day begins. The app finds the application, and doesn't send it again.
  await page.route('**/addOrSave', async (route) => {
    await route.fetch()
    // 86,400,000 milliseconds are one day. The page's date changes before the request is aborted,
    // so a search for applications made today would miss this one.
    await page.clock.setSystemTime(Date.now() + 86_400_000)
    await route.abort()
  })
  await tap(page, '申请')
  await expectRoute(page, '/pages-bank/cooperation/success')
  // The page returns to the present day before the remaining steps.
  await page.clock.setSystemTime(Date.now())
  await tap(page, '查看我的申请')
  await expectRoute(page, '/pages-bank/serviceContract/index')

  // Two steps of the other side lie between the application and the farmer's signature.
  await advanceSandbox(page, phone)
  await advanceSandbox(page, phone)
  await topPage(page).getByRole('tab', { name: '待签字' }).click()
  // The text must contain 355 right after the unit, and \b rules out a longer number such as 3550.
  // The locator isn't tied to a tab, so it also finds the contract under 已生效.
  const card = topPage(page)
    .locator('.record-card')
    .filter({ hasText: /（吨）\s*355\b/ })
  await card.getByRole('button', { name: '签字' }).click()
  await readAndSign(page, '355吨')
  await expectRoute(page, '/pages-bank/serviceContract/index')
  await expect(card.getByText('待用印')).toBeVisible()
  await advanceSandbox(page, phone)
  await topPage(page).getByRole('tab', { name: '已生效' }).click()
  // A second application sent after the lost response could appear here as another card with the
  // same quantity.
  await expect(card).toHaveCount(1)
})

test('a farmer withdraws an application and sees the confirmation', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, '/pages-bank/cooperation-list/index')
  await tap(page, '查看详情')
  await tap(page, '撤销申请')
  await failNextRequest(page, phone, { match: 'cancelApplication', effect: 'loseResponse' })
  await page.getByRole('dialog').getByRole('button', { name: '是', exact: true }).click()
  await expectRoute(page, '/pages-bank/cooperation/cancel-success')
  await expect(topPage(page).getByRole('heading', { name: '撤销成功', exact: true })).toBeVisible()
  await page.goBack()
  // The heading is awaited first, since the missing button proves something only when the details
  // are shown.
  await expect(topPage(page).getByRole('heading', { name: '合作申请详情' })).toBeVisible()
  await expect(topPage(page).getByRole('button', { name: '撤销申请' })).toHaveCount(0)
})

test('the floating button for customer service covers no bars, buttons or texts', async ({ page }) => {
  await signIn(page)
  await open(page, '/pages-bank/cooperation-list/index')
  const floatingButton = topPage(page).getByRole('button', { name: '点击咨询' })
  // The check is repeated until it holds, which gives the floating button time to move.
  const expectUncovered = (element: Locator) =>
    expect
      .poll(async () => {
        const [button, area] = (await Promise.all([floatingButton.boundingBox(), element.boundingBox()])).map((box) => box!)
        // Two boxes are apart if they don't overlap in one direction. A button from 300 to 350
        // isn't beside a bar from 0 to 390, so the vertical positions decide. Touching edges are
        // allowed.
        const isBeside = button.x + button.width <= area.x || button.x >= area.x + area.width
        return isBeside || button.y + button.height <= area.y || button.y >= area.y + area.height
      })
      .toBe(true)

  const detailButtons = topPage(page).getByRole('button', { name: '查看详情' })
  // The fourth button is needed for the scrolling below, so the list must have at least four
  // entries.
  await expect(detailButtons.nth(3)).toBeVisible()
  for (const bar of ['.tab-bar', '.page-bar']) await expectUncovered(topPage(page).locator(bar))

  for (const target of [topPage(page).locator('.record-card h3 .figure').first(), detailButtons.first()]) {
    await floatingButton.dragTo(target)
    await expectUncovered(target)
  }

  // Scroll the list until the floating button is over another button.
  await detailButtons.nth(3).evaluate(
    (button, y) => {
      // Scrolling by the difference brings the list's button to the height y. With its top at 700
      // and y at 420, the list moves by 280. The 20 pixels added to y place it just below the
      // upper edge of the floating button.
      button.closest('.van-tab__panel-wrapper')!.scrollTop += button.getBoundingClientRect().top - y
    },
    (await floatingButton.boundingBox())!.y + 20,
  )
  await expectUncovered(detailButtons.nth(3))
})
