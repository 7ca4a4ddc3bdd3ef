// An installed app asks whether there is a newer one.
import { expect, test } from '@playwright/test'
import type { Page } from '@playwright/test'
import { topPage } from './helpers'

const PACKAGE = 'https://download.tillmora.example/tillmora.apk'

/** The backend knows of version 1.10.0; the app in the phone is older. */
async function start(page: Page, system: string, forced = false): Promise<void> {
  // With `forced` the value is '1', which makes the update a needed one; '0' lets the user put it
  // off.
  const entry = { configKey: 'appUpdate', configValue: forced ? '1' : '0', configDes: '1.10.0', remark: PACKAGE }
  await page.route('**/sys/config/list', (route) => route.fulfill({ json: { code: '10000', data: [entry] } }))
  await page.route('**/sys/version/itunes', (route) => route.fulfill({ body: '1.10.0' }))
  // Both routes must exist before the page opens, or its first requests would miss them. An empty
  // `system` stands for a browser.
  await page.goto(`/?system=${system}#/pages/home/index`)
}

for (const forced of [true, false]) {
  test(`on Android an update that is ${forced ? 'needed comes back until it is done' : 'not needed can be put off'}`, async ({ page }) => {
    let downloads = 0
    await page.route(PACKAGE, (route) => {
      // Counts attempts, not successes: each request is aborted, so the app has to handle a failed
      // download.
      downloads += 1
      return route.abort()
    })
    await start(page, 'android', forced)
    const offer = page.getByRole('dialog', { name: '新版本抢先体验' })
    await expect(offer).toContainText('V1.10.0')
    await expect(offer.getByRole('button', { name: '关闭' })).toHaveCount(forced ? 0 : 1)
    await offer.getByRole('button', { name: '立即更新' }).click()
    await expect(page.getByText('更新没有完成，请稍后再试')).toBeVisible()
    // This check doesn't retry, so it comes after the failure message, when the request has surely
    // been made.
    expect(downloads).toBe(1)
    // With `forced` true the dialog must be there again; with false it must be gone.
    await expect(offer).toBeVisible({ visible: forced })
  })
}

test('on Android the phone installs the package, and a needed update asks again who leaves the installer', async ({ page }) => {
  // The package comes from another origin, so the page's scripts can read the reply only with this
  // header.
  await page.route(PACKAGE, (route) => route.fulfill({ body: 'package', headers: { 'access-control-allow-origin': '*' } }))
  await start(page, 'android', true)
  const offer = page.getByRole('dialog', { name: '新版本抢先体验' })
  await offer.getByRole('button', { name: '立即更新' }).click()
  await expect(page.getByText('手机：要安装Tillmora的新版本吗？')).toBeVisible()
  await expect(offer).toBeHidden()
  await page.getByRole('button', { name: '取消' }).click()
  await expect(offer).toBeVisible()
})

test('on an iPhone the store has it', async ({ page }) => {
  // Set on the context because the store opens in a popup, which routes of `page` don't cover.
  await page.context().route('https://apps.example/**', (route) => route.fulfill({ body: 'store' }))
  await start(page, 'ios')
  await expect(page.getByRole('dialog')).toContainText('发现新版本1.10.0，请前往appstore下载最新版本')
  // Starts listening before the click and is awaited only afterwards; otherwise the popup could
  // open unnoticed.
  const store = page.waitForEvent('popup')
  await page.getByRole('button', { name: '确定' }).click()
  await expect((await store).getByText('store')).toBeVisible()
})

test('a browser always has the newest', async ({ page }) => {
  await start(page, '')
  await expect(topPage(page).getByText('价格走势')).toBeVisible()
  // A count of 0 would pass at once, even if an offer were still to come, so the requests must
  // finish first.
  await page.waitForLoadState('networkidle')
  await expect(page.getByText('1.10.0')).toHaveCount(0)
})
