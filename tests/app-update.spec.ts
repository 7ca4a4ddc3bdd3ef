// The installed app checks for a newer version.
import { expect } from '@playwright/test'
import type { Page } from '@playwright/test'
import { test, topPage } from './helpers'

const PACKAGE_URL = 'https://download.tillmora.example/tillmora.apk'

/** Opens the app, which is older than the backend's version 1.10.0. */
async function openOutdatedApp(page: Page, system: string, isRequired = false): Promise<void> {
  // The value '1' makes the update required and '0' makes it optional. The version is in
  // configDes, and the address of the package is in remark.
  const updateSetting = { configKey: 'appUpdate', configValue: isRequired ? '1' : '0', configDes: '1.10.0', remark: PACKAGE_URL }
  // Both replies have to be in place before the page opens, because the app may ask for them as
  // soon as it starts.
  await page.route('**/sys/config/list', (route) => route.fulfill({ json: { code: '10000', data: [updateSetting] } }))
  await page.route('**/sys/version/itunes', (route) => route.fulfill({ body: '1.10.0' }))
  await page.goto(`/?system=${system}#/pages/home/index`)
}

for (const isRequired of [true, false]) {
  test(`on Android, a user ${isRequired ? 'must install a required' : 'can postpone an optional'} update`, async ({ page }) => {
    let downloads = 0
    await page.route(PACKAGE_URL, (route) => {
      downloads += 1
      return route.abort()
    })
    await openOutdatedApp(page, 'android', isRequired)
    const updateDialog = page.getByRole('dialog', { name: '新版本抢先体验' })
    await expect(updateDialog).toContainText('V1.10.0')
    await expect(updateDialog.getByRole('button', { name: '关闭' })).toHaveCount(isRequired ? 0 : 1)
    await updateDialog.getByRole('button', { name: '立即更新' }).click()
    await expect(page.getByText('更新没有完成，请稍后再试')).toBeVisible()
    // By the time the failure is shown, the aborted download must have been requested exactly
    // once, without an automatic second try.
    expect(downloads).toBe(1)
    // With visible set to false, this expects a hidden dialog: a failed download closes an
    // optional update, but a required one keeps asking.
    await expect(updateDialog).toBeVisible({ visible: isRequired })
  })
}

test('on Android, a user who cancels the installation of a required update is asked again', async ({ page }) => {
  // The package has a different origin than the app, so a script of the page can read the response
  // only with this header.
  await page.route(PACKAGE_URL, (route) => route.fulfill({ body: 'package', headers: { 'access-control-allow-origin': '*' } }))
  await openOutdatedApp(page, 'android', true)
  const updateDialog = page.getByRole('dialog', { name: '新版本抢先体验' })
  await updateDialog.getByRole('button', { name: '立即更新' }).click()
  await expect(page.getByText('手机：要安装Tillmora的新版本吗？')).toBeVisible()
  // The dialog has to disappear first. Otherwise the last check could pass on a dialog that was
  // never closed.
  await expect(updateDialog).toBeHidden()
  await page.getByRole('button', { name: '取消' }).click()
  await expect(updateDialog).toBeVisible()
})

test('on an iPhone, the update opens the app store', async ({ page }) => {
  // The store opens in a popup, which a route of the page doesn't cover, but a route of the
  // context does.
  await page.context().route('https://apps.example/**', (route) => route.fulfill({ body: 'store' }))
  await openOutdatedApp(page, 'ios')
  await expect(page.getByRole('dialog')).toContainText('发现新版本1.10.0，请前往appstore下载最新版本')
  // The wait starts before the click, so that the popup can't open unnoticed.
  const storePage = page.waitForEvent('popup')
  await page.getByRole('button', { name: '确定' }).click()
  await expect((await storePage).getByText('store')).toBeVisible()
})

test('a browser is never asked to update', async ({ page }) => {
  await openOutdatedApp(page, '')
  await expect(topPage(page).getByText('价格走势')).toBeVisible()
  // A count of zero passes immediately, so the requests for the version have to finish before it
  // means anything.
  await page.waitForLoadState('networkidle')
  await expect(page.getByText('1.10.0')).toHaveCount(0)
})
