// Repeated taps on one button must not hit the confirm button that appears at the same position.
import { expect } from '@playwright/test'
import type { Page } from '@playwright/test'
import { expectRoute, open, signIn, tap, test, topPage } from './helpers'

async function selectLoads(page: Page): Promise<void> {
  await open(page, '/pages-appointment/settlementList')
  // Skips the groups whose checkbox is disabled, since clicking one of those would wait until the
  // test times out.
  await topPage(page).getByRole('checkbox', { name: '全选', disabled: false }).first().click()
}

/**
 * Like selectLoads, this stops just before the button under test, because the test has to tap that
 * one by position.
 */
async function fillInPriceProtection(page: Page): Promise<void> {
  await open(page, '/pages-kestrova/home')
  await tap(page, /^贸易合同详情/)
  await tap(page, /^申请/)
  await tap(page, /^期货$/)
  await topPage(page).getByLabel('申购数量').fill('130')
  await topPage(page).getByLabel('申购价格').fill('2300')
  await tap(page, /^剩余30天/)
}

for (const { prepare, button, confirmButton, request } of [
  { prepare: selectLoads, button: '去结算', confirmButton: '确认结算', request: 'sendSettleInfo' },
  { prepare: fillInPriceProtection, button: '询 价', confirmButton: '确认申购', request: 'createSubscribe' },
])
  test(`a user who taps on after "${button}" hits "${confirmButton}" only when they have had a second to read`, async ({ page }) => {
    let requestCount = 0
    // Adds 1 for each request whose URL contains the given text and 0 for others.
    page.on('request', (sent) => (requestCount += Number(sent.url().includes(request))))
    await page.clock.install()
    await signIn(page)
    await prepare(page)
    const firstButton = topPage(page).getByRole('button', { name: button })
    // A trial click waits until the button is ready but doesn't press it, so the position measured
    // next is final.
    await firstButton.click({ trial: true })
    const { x, y, width, height } = (await firstButton.boundingBox())!

    // The clock is stopped, so the time between the taps doesn't depend on the speed of the machine.
    await page.clock.pauseAt(Date.now() + 60_000)
    // Taps raw coordinates, three quarters across the first button, and so hits whatever lies
    // there by then.
    const tapAfter = async (milliseconds: number, offset = 0) => {
      await page.clock.runFor(milliseconds)
      await page.touchscreen.tap(x + width * 0.75 + offset, y + height / 2)
    }
    await tapAfter(0)
    // With the clock stopped, the app's timers run only through runFor. Each try therefore moves
    // it by 100 ms and then looks only briefly.
    await expect(async () => {
      await page.clock.runFor(100)
      await expect(topPage(page).getByRole('button', { name: confirmButton })).toBeVisible({ timeout: 1 })
    }).toPass({ intervals: [100] })
    // The gaps add up to 2050 ms, but none reaches a second. A wait counted only from the
    // appearance of the button would let the third tap through at 1250 ms, so each tap must
    // restart it, even one 32 pixels aside.
    for (const [milliseconds, offset] of [
      [0, 0],
      [800, 0],
      [450, 32],
      [800, -32],
    ])
      await tapAfter(milliseconds, offset)
    expect(requestCount).toBe(0)
    await tapAfter(1000)
    await expect.poll(() => requestCount).toBe(1)
  })

test('a user who quickly taps an option where the field was chooses it', async ({ page }) => {
  await signIn(page)
  await open(page, '/pages-my/bank/bank-card-add')
  // The first round taps the field, the second the option, each measured just before its tap.
  for (const name of ['点击选择银行名称', '兴业银行']) {
    const { y, height } = (await topPage(page).getByText(name).boundingBox())!
    await page.waitForTimeout(300)
    // Unlike `click`, this doesn't wait until the option accepts taps.
    await page.touchscreen.tap(150, y + height / 2)
  }
  await expectRoute(page, '/pages-my/bank/bank-card-add')
  await expect(topPage(page).getByText('兴业银行')).toBeVisible()
})
