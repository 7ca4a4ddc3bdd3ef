// Simulated orders and price calculators, with which farmers learn how sales work without buying or selling anything.
import { expect, test } from '@playwright/test'
import type { Page } from '@playwright/test'
import { expectRoute, failNextRequest, open, signIn, tap, topPage } from './helpers'

/**
 * Leaves out hidden dialogs, which would make the locator ambiguous if they stay in the page.
 */
const dialog = (page: Page) => page.getByRole('dialog').filter({ visible: true })
/**
 * Finds a value by its label: the row is a div with a dt directly inside, and the value is its
 * first dd. The label matches by substring, and the first hit counts if there are several.
 */
const detail = (page: Page, name: string) => topPage(page).locator('div:has(> dt)').filter({ hasText: name }).locator('dd').first()

async function chooseEndDate(page: Page): Promise<void> {
  await tap(page, '点击选择截止日期')
  // Counting starts at zero, so this is the second date.
  await page.getByRole('radio').nth(1).click()
  await dialog(page).getByRole('button', { name: '确认' }).click()
}

test('a farmer signs a simulated order, buys the protection, fixes the price, and appears on the leaderboard', async ({ page }) => {
  const phone = await signIn(page)
  const homeRoute = '/pages-autumn-order/mock-order/index'
  await open(page, homeRoute)
  await tap(page, '收益')
  await expect(topPage(page).getByText('我的排名')).toBeVisible()

  await open(page, homeRoute)
  await tap(page, '我要签订订单')
  await topPage(page).getByLabel('签约数量').fill('15')
  await expect(topPage(page).getByText('签约数量需为10的整数倍')).toBeVisible()
  // A multiple of ten, and unusual enough to recognise the order by. The pattern below rejects
  // 1370 and 3700.
  await topPage(page).getByLabel('签约数量').fill('370')
  await topPage(page).getByRole('checkbox').click()
  // The response gets lost, but the order is signed. The list shows it once.
  await failNextRequest(page, phone, { match: 'agriculture/sign', effect: 'loseResponse' })
  await tap(page, '提交')
  await expectRoute(page, homeRoute)
  const order = topPage(page)
    .getByRole('article')
    .filter({ hasText: /(?<!\d)370(?!\d)/ })
  // A second article would mean that the lost response led to a duplicate order.
  await expect(order).toHaveCount(1)

  await order.getByRole('button', { name: '申购' }).click()
  await tap(page, '选 定')
  await topPage(page)
    .getByRole('button', { name: /^c\d+$/ })
    .first()
    .click()
  await chooseEndDate(page)
  await topPage(page).getByLabel('期货基准价').fill('2280')
  await tap(page, '测算报价')
  // The premium is read from the offer, because the expected profit below depends on it.
  const cost = Number(await dialog(page).locator('.price b').textContent())
  await dialog(page).getByRole('button', { name: '确认申购' }).click()
  await expectRoute(page, homeRoute)

  await order.getByRole('button', { name: '点价' }).click()
  // The input must drop the letter, which leaves 2400.
  await topPage(page).getByLabel('点价价格').fill('24a00')
  // With a premium of 35.5, the profit is 2400 - 2280 - 35.5 = 84.5, shown as +84.50. Rounding to
  // two decimals removes floating-point remainders.
  const profit = Math.round((2400 - 2280 - cost) * 100) / 100
  await expect(detail(page, '点价收益')).toHaveText(`+${profit.toFixed(2)}元/吨`)
  // Converts yuan per tonne to yuan per kilogram and adds the base of 2, so a profit of 84.5 gives
  // 2.0845.
  const finalPrice = (2 + profit / 1000).toFixed(4)
  await expect(detail(page, '最终结算价')).toHaveText(`${finalPrice}元/公斤`)
  await tap(page, '提交点价申请')
  await expectRoute(page, homeRoute)
  await expect(order).toContainText('结算完成')
  // The list drops trailing zeros, so 2.0840 appears there as 2.084.
  await expect(order).toContainText(`${Number(finalPrice)}元/公斤`)

  await tap(page, '收益')
  const ownRow = topPage(page).locator('[aria-current]')
  await expect(ownRow).toContainText(profit.toFixed(2))
})

test('a farmer calculates prices with each calculator', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, '/pages-settlement/settle-calculator')
  await tap(page, '点击切换库点查询挂牌价')
  await topPage(page).getByRole('button', { name: '双城库' }).click()
  await expect(topPage(page).getByText(/^\d\.\d{4}$/)).toBeVisible()
  const basisInput = topPage(page).getByLabel('基差价格')
  const negativeSwitch = topPage(page).getByRole('switch')
  await negativeSwitch.click()
  // Typed key by key, so that the input handles each one while the switch is on and puts the minus
  // sign in front.
  await basisInput.pressSequentially('30.5')
  await expect(basisInput).toHaveValue('-30.5')
  await negativeSwitch.click()
  await expect(basisInput).toHaveValue('30.5')
  // Makes the value negative again, which the calculation below relies on.
  await negativeSwitch.click()
  await topPage(page).getByLabel('期货盘面价格').fill('2430.5')
  await failNextRequest(page, phone, { match: 'queryDopraPrice', effect: 'refuse' })
  // 2430.5 - 30.5 = 2400 yuan per tonne. A tonne is 2000 jin, which makes 1.2 yuan per jin, and 81
  // % of that is 0.972.
  await tap(page, '开始计算')
  // Drying leaves 81 % of the corn's weight.
  await expect(topPage(page).getByText('0.972元/斤')).toBeVisible()
  await topPage(page).getByRole('button', { name: '玉米' }).click()
  await dialog(page).getByRole('radio', { name: '黄大豆' }).click()
  await expect(topPage(page).getByText('元/斤', { exact: true })).toHaveCount(0)
  await tap(page, '挂牌价没有加载出来，点击重试')
  await expect(topPage(page).getByText(/^\d\.\d{4}$/)).toBeVisible()

  // Both calculators go through the same steps and differ only in the route and the first part of
  // the price label.
  for (const [route, label] of [
    ['delivery-calculator', 'Trovell'],
    ['PLUMYR-calculator', '期货'],
  ]) {
    await open(page, `/pages-settlement/${route}`)
    // The button looks disabled, but a tap shows the reason.
    await topPage(page).getByRole('button', { name: '点击选择截止日期', disabled: true }).press('Enter')
    // A click would wait for the button to become enabled, whereas a key press doesn't.
    await expect(page.getByText('请先选择期货合约')).toBeVisible()
    // The contract comes first, because the end date can't be chosen without it.
    await tap(page, '点击选择合约')
    await page.getByRole('radio', { name: '玉米' }).first().click()
    await dialog(page).getByRole('button', { name: '确认' }).click()
    await chooseEndDate(page)
    await topPage(page).getByLabel(`${label}基准价`).fill('2280.0')
    await topPage(page).getByLabel('数量').fill('20')
    await tap(page, '测算报价')
    // The texts of the cells run together, so a digit of the next cell must follow 2280 directly.
    // The typed 2280.0 would not match, so the row must show the price without its decimal.
    await expect(topPage(page).getByRole('row').nth(1)).toContainText(/01c\d+[\d-]+2280\d/)
  }
})
