// Proofs that farmers have grown the grain that they sell (自产自销证明).
import { expect, test } from '@playwright/test'
import type { Page } from '@playwright/test'
import { failNextRequest, open, signIn, topPage } from './helpers'

/**
 * Starts listening for the file chooser before the click, because the event fires during the click
 * and a later listener would miss it. Setting the file starts the upload, but the function doesn't
 * wait for its outcome, so callers check that themselves.
 */
async function choosePicture(page: Page, button: string): Promise<void> {
  const fileChooser = page.waitForEvent('filechooser')
  await topPage(page).getByText(button).first().click()
  await (await fileChooser).setFiles('sandbox/documents/landProof.png')
}

test('a farmer retries a failed upload, and can’t choose the same address for two proofs', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, '/pages-my/extraData/index')
  await expect(topPage(page).getByText('审核未通过，请重新上传')).toBeVisible()
  await topPage(page).getByText('自产自销证明').click()
  const pictures = topPage(page).getByRole('button', { name: /^证明1图片\d$/ })
  await expect(pictures).toHaveCount(1)
  await pictures.click()
  const preview = page.locator('.van-image-preview')
  // `boundingBox` gives null for an element that isn't visible, hence the `!`. The height is read
  // once, without a retry.
  expect((await preview.boundingBox())!.height).toBe(page.viewportSize()!.height)
  await preview.tap()
  await expect(preview).toBeHidden()

  // The fault has to be set before the picture is chosen, because it hits the next matching
  // request.
  await failNextRequest(page, phone, { match: 'common/upload', effect: 'refuse', message: '图片太大' })
  await choosePicture(page, '上传图片')
  await expect(page.getByText('图片太大')).toBeVisible()
  await expect(pictures).toHaveCount(1)
  // The refusal is used up by now, so the retry gets through without choosing the file again, and
  // the count goes from 1 to 2.
  await topPage(page).getByRole('button', { name: '上传失败，点击重试' }).click()
  await expect(pictures).toHaveCount(2)
  await topPage(page).getByRole('button', { name: '删除图片2' }).click()
  await page.getByRole('dialog').getByRole('button', { name: '删除' }).click()
  await expect(pictures).toHaveCount(1)

  await topPage(page).getByText('新增').click()
  await topPage(page).getByText('提交').click()
  await expect(page.getByText('新增证明图片地址不完整，请检查！')).toBeVisible()
  // The locator is evaluated anew at each use: `first()` is the row of the stored proof, `last()`
  // that of the one just added.
  const addresses = topPage(page).locator('.choice-row')
  const firstAddress = await addresses.first().innerText()
  await addresses.last().click()
  await expect(page.getByRole('button', { name: '确认' })).toBeEnabled()
  await page.getByRole('button', { name: '确认' }).click()
  // Waits until the placeholder is gone, because the `innerText` below is read once and could
  // otherwise still be the placeholder, which also differs from the first address.
  await expect(addresses.last()).not.toHaveText('请选择自产自销证明所关联地址')
  expect(await addresses.last().innerText()).not.toBe(firstAddress)
  // Removes the incomplete new proof, which would otherwise block the submission again.
  await topPage(page).getByText('删除').last().click()
  await page.getByRole('button', { name: '确认' }).click()
  await topPage(page).getByText('提交').click()
  await expect(page.getByText('自产自销证明信息补充成功！')).toBeVisible()
  await expect(topPage(page).getByText('审核未通过，请重新上传')).toBeHidden()
})

test('a farmer adds a proof while the stored ones can’t be loaded, and none of them is lost', async ({ page }) => {
  const phone = await signIn(page)
  // Refuses two list requests. The page then opens without the stored proof, and the list loads
  // again once both refusals are used up.
  await failNextRequest(page, phone, { match: 'selfProduce/getList', message: '暂无数据', times: 2 })
  await open(page, '/pages-my/extraData/proveCardPhoto')
  await expect(topPage(page).getByText('暂无数据')).toBeVisible()
  await topPage(page).getByText('新增').click()
  await choosePicture(page, '上传图片')
  await topPage(page).locator('.choice-row').click()
  await page.getByRole('button', { name: '确认' }).click()
  await topPage(page).getByText('提交').click()
  await page.getByRole('dialog', { name: '以前上传的证明没有加载出来' }).getByRole('button', { name: '取消' }).click()
  await topPage(page).getByText('提交').click()
  await expect(page.getByText('自产自销证明信息补充成功！')).toBeVisible()
  await open(page, '/pages-my/extraData/proveCardPhoto')
  // Two addresses are the stored proof and the new one. If the submission had replaced the stored
  // list, there would be one.
  await expect(topPage(page).getByText('种植地址')).toHaveCount(2)
})
