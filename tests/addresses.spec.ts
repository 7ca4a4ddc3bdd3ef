/*
 * Drives the address pages in a browser: the contact address, the address in the personal
 * information, the address book, and a guest's way to it through the sign-in. Each test that
 * starts signed in calls `failNextRequest` right before the click whose request should fail. The
 * same form is then sent again, which shows that the input survives a refusal and that a lost
 * response neither hides a success nor stores an entry twice.
 */
import { expect, test } from '@playwright/test'
import type { Page } from '@playwright/test'
import {
  signInByCode,
  expectRoute,
  failNextRequest,
  freshPhone,
  sendLostRequest,
  open,
  signIn,
  topPage,
  lostResponseTimeout,
} from './helpers'

/** Selects a name on one wheel of the region sheet. */
const selectRegion = async (page: Page, level: string, name: string) => {
  await page.getByRole('region', { name: level }).getByText(name, { exact: true }).click()
  // The sheet must show the new name before the next wheel is used, because the districts to
  // choose from depend on the city.
  await expect(page.locator('.region-sheet__place')).toContainText(name)
}

test('a user changes the contact address; a refused change stays in the form and can be sent again', async ({ page }) => {
  const phone = await signIn(page, freshPhone('138'))
  await open(page, '/pages-my/address/index')
  const confirmButton = page.getByRole('button', { name: '确认' })
  await topPage(page).getByRole('button', { name: '修改地址' }).click()
  await selectRegion(page, '城市', '绥化市')
  await selectRegion(page, '区/县', '望奎县')
  await confirmButton.click()
  await expect(page.getByText('详细地址不能为空')).toBeVisible()
  await page.getByPlaceholder('请输入详细地址').fill('粮库路3号')
  await failNextRequest(page, phone, { match: 'updateCust', message: '系统维护中' })
  await confirmButton.click()
  await expect(page.getByText('系统维护中')).toBeVisible()
  // The page behind the sheet must keep showing the stored address, not the refused one.
  await expect(topPage(page).locator('dl')).not.toContainText('望奎县')

  await topPage(page).getByRole('button', { name: '修改地址' }).click()
  await expect(page.getByPlaceholder('请输入详细地址')).toHaveValue('粮库路3号')
  await expect(page.locator('.region-sheet__place')).toContainText('望奎县')
  // The backend stores the address, but its response is lost. The app finds out and reports success.
  await failNextRequest(page, phone, { match: 'updateCust', effect: 'loseResponse' })
  await confirmButton.click()
  await expect(page.getByText('联络地址更新成功')).toBeVisible()

  // The home page doesn't ask for an address any more, and the personal information shows it.
  await open(page, '/pages/home/index')
  // `toBeHidden` passes at once if the dialog hasn't opened yet, so the requests that could open
  // it must finish first.
  await page.waitForLoadState('networkidle')
  await expect(page.getByRole('dialog', { name: '是否同步为您的联系地址' })).toBeHidden()
  await open(page, '/pages-my/personal')
  await expect(topPage(page).getByText('黑龙江省绥化市望奎县')).toBeVisible()
  await expect(topPage(page).getByLabel('详细地址')).toHaveValue('粮库路3号')
})

test('a user changes personal information; a refused or lost request keeps the input', async ({ page }) => {
  await page.clock.install()
  const phone = await signIn(page)
  await open(page, '/pages-my/personal')
  // The characters & and # have a meaning in URLs, so an address that isn't encoded properly would
  // come back cut off.
  await topPage(page).getByLabel('详细地址').fill('村委会东侧 & 3#')
  await failNextRequest(page, phone, { match: 'updateCustomerAddress', message: '地址含有特殊字符' })
  await topPage(page).getByText('更新信息').click()
  await expect(page.getByText('地址含有特殊字符')).toBeVisible()
  await failNextRequest(page, phone, { match: 'updateCustomerAddress', effect: 'loseRequest' })
  // Here the request itself is lost, so nothing is stored and the page must report a failure. With
  // `loseResponse` below, the change is stored and the page must report success.
  await sendLostRequest(page, 'updateCustomerAddress', () => topPage(page).getByText('更新信息').click())
  await expect(page.getByText('更新失败，请重试')).toBeVisible(lostResponseTimeout)
  await failNextRequest(page, phone, { match: 'updateCustomerAddress', effect: 'loseResponse' })
  await topPage(page).getByText('更新信息').click()
  await expect(page.getByText('更新成功')).toBeVisible()
  // Reloading discards the state of the form, so the value checked next can't be what was typed.
  await page.reload()
  await expect(topPage(page).getByLabel('详细地址')).toHaveValue('村委会东侧 & 3#')
})

test('a user adds, changes and deletes an address', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, '/pages-my/addressInfo/index')
  const entries = topPage(page).locator('article')
  await expect(entries).toHaveCount(2)
  await topPage(page).getByText('新增地址').click()

  const detail = topPage(page).getByLabel('详细地址')
  const save = topPage(page).getByRole('button', { name: '确认' })
  // Text of spaces only counts as empty.
  await detail.fill('  ')
  await save.click()
  await expect(detail).toHaveAccessibleDescription('请填写详细地址')
  await detail.fill(' 合作社院内 ')
  await expect(detail).toHaveAccessibleDescription('')
  await failNextRequest(page, phone, { match: 'saveAddressBook' })
  await save.click()
  await expect(page.getByText('保存失败，请稍后重试')).toBeVisible()
  await failNextRequest(page, phone, { match: 'saveAddressBook', effect: 'loseResponse' })
  // The double click and the lost response could each store the address twice. The count must go
  // from 2 to exactly 3.
  await save.dblclick()
  await expect(page.getByText('地址保存成功')).toBeVisible()
  await expectRoute(page, '/pages-my/addressInfo/index')
  await expect(entries).toHaveCount(3)

  const added = entries.filter({ hasText: '合作社院内' })
  await added.getByText('编辑').click()
  // The spaces typed around the address were removed when it was saved.
  await expect(detail).toHaveValue('合作社院内')
  await detail.fill('合作社院内2号库')
  await failNextRequest(page, phone, { match: 'saveAddressBook', effect: 'loseResponse' })
  await save.click()
  await expect(page.getByText('地址保存成功')).toBeVisible()
  // `added` still finds the entry after the change, because the new text contains the old one. The
  // count below shows that the entry was changed, not added again.
  await expect(added).toContainText('合作社院内2号库')
  await expect(entries).toHaveCount(3)

  await added.getByText('删除').click()
  await page.getByRole('button', { name: '取消' }).click()
  await expect(entries).toHaveCount(3)
  await added.getByText('删除').click()
  await expect(page.getByText(/确定要删除地址".+合作社院内2号库"吗？/)).toBeVisible()
  await page.getByRole('button', { name: '确定' }).click()
  await expect(page.getByText('删除成功')).toBeVisible()
  await expect(entries).toHaveCount(2)
  // The button that had the focus is gone with its entry, so the focus must move to a button of a
  // remaining entry.
  await expect(entries.locator('button:focus')).toHaveCount(1)
})

test('a guest who opens the addresses signs in and returns to them', async ({ page }) => {
  const phone = freshPhone('139')
  await open(page, '/pages-my/addressInfo/index')
  await topPage(page).getByRole('button', { name: '去登录' }).click()
  await signInByCode(page, phone)
  // The name shown for the user ends with the last four digits of the phone number.
  await topPage(page)
    .getByText(`用户${phone.slice(-4)}`)
    .click()
  await expect(topPage(page).getByText('新增地址')).toBeVisible()
})
