// A farmer's records of a season: land with its proofs and plots, transfer contracts, and purchases of farm inputs.
import { expect, test } from '@playwright/test'
import type { Page } from '@playwright/test'
import {
  expectRoute,
  expireSession,
  failNextRequest,
  sendLostRequest,
  open,
  releaseDelayedRequests,
  signIn,
  topPage,
  lostResponseTimeout,
} from './helpers'
import { currentSeason, seasons } from '../sandbox/land/season'

const seasonId = currentSeason.id
const landListRoute = `/pages-land/land-info/index?allStatus=1&seasonId=${seasonId}`
const photoPath = 'sandbox/documents/landProof.png'

/**
 * `exact` keeps a short name such as "保存" from also matching buttons with longer names that
 * contain it.
 */
const tap = (page: Page, name: string) => topPage(page).getByRole('button', { name, exact: true }).click()
const sheet = (page: Page, name: string) => page.getByRole('dialog', { name })

async function openNewForm(page: Page, landKind: string): Promise<void> {
  await tap(page, '添加土地信息')
  await topPage(page).getByRole('button', { name: landKind }).click()
}

/** Taps "下一步", goes back to the list during the save request, and then lets the request continue. */
async function leaveDuringSave(page: Page, phone: string): Promise<void> {
  // The order matters: the delay must be set and the listener must be waiting before the tap.
  // Going back only after the request was seen guarantees that the farmer leaves during the save
  // and not before it.
  await failNextRequest(page, phone, { match: 'landInfo/add', effect: 'delay' })
  const request = page.waitForRequest(/landInfo\/add/)
  await tap(page, '下一步')
  await request
  await page.goBack()
  await expectRoute(page, landListRoute.split('?')[0])
  await releaseDelayedRequests(page, phone)
}

async function addPhoto(page: Page): Promise<void> {
  // The listener is created before the tap, since the event would be missed if the file chooser
  // opened first.
  const chooser = page.waitForEvent('filechooser')
  await topPage(page).getByText('拍照上传').click()
  await (await chooser).setFiles(photoPath)
  // Wait until the photo is uploaded. Otherwise the form would be submitted without it.
  await expect(
    topPage(page)
      .getByRole('button', { name: /删除图片/ })
      .last(),
  ).toBeVisible()
}

/** Proves the right to the land with the first transfer contract, for `area` or the contract's unused area. Returns the unused area. */
async function attachProof(page: Page, area?: string): Promise<string> {
  await tap(page, '+ 添加')
  const proofSheet = sheet(page, '证明材料')
  await proofSheet.getByRole('button', { name: '请选择合同' }).click()
  await sheet(page, '请选择合同').getByRole('radio').first().click()
  // Read before the proof is confirmed, so it is the area that was free without this proof. The
  // value keeps its unit, as in "86.5亩".
  const availableArea = await proofSheet.getByText('可用证明亩数').locator('+ dd').innerText()
  // Without `area`, the amount that the sheet has filled in stays, which is the whole unused area
  // of the contract.
  if (area) await proofSheet.getByLabel('当前证明亩数').fill(area)
  await proofSheet.getByRole('button', { name: '确定' }).click()
  // Callers go on with the form right away, so the sheet must no longer cover it.
  await expect(proofSheet).toBeHidden()
  return availableArea
}

test('a farmer records land, and keeps the input when they leave the form or a request fails', async ({ page }) => {
  const phone = await signIn(page)
  // The backend may refuse to return the list if it is empty. The farmer can still add land.
  await failNextRequest(page, phone, { match: 'farmerLand/landInfo' })
  await open(page, landListRoute)
  await expect(topPage(page).getByText('再试一次')).toBeVisible()
  await openNewForm(page, '确权证')
  await topPage(page).getByLabel('承包方姓名').fill('孙长贵')
  // The last character is a check digit. The weighted sum of the first 17 digits is 167, and 167
  // modulo 11 is 2, which stands for X. The 1 at the end is therefore refused, and the number
  // below with X is accepted.
  await topPage(page).getByLabel('身份证').fill('110105194912310021')
  await topPage(page).getByLabel('土地承包经营权代码').fill('231221100201011009J')
  await expect(topPage(page).getByText('身份证号不正确')).toBeVisible()
  await topPage(page).getByLabel('身份证').fill('11010519491231002X')
  await topPage(page).getByLabel('承包地确权总面积').fill('30.5')
  await topPage(page).getByLabel('承包地块总数').fill('1')
  expect(await attachProof(page)).toBe('86.5亩')

  // The input is still there after the farmer has left the form, signed in again, and opened the form again.
  await expireSession(page, phone, 'farmerLand/landInfo', () => page.goBack())
  await openNewForm(page, '确权证')
  await expect(topPage(page).getByText('这是您上次填写、还没有保存的内容')).toBeVisible()
  await expect(topPage(page).getByLabel('承包方姓名')).toHaveValue('孙长贵')
  // The village and the photos are still missing, so this attempt must stop at the check of the
  // form and send no record.
  await tap(page, '下一步')
  await expect(topPage(page).getByText('请选择所在村').last()).toBeVisible()
  await topPage(page).getByRole('button', { name: '所在村' }).click()
  // Confirming is only useful once the sheet has arrived at a village, because the form asks for
  // one.
  await expect(page.locator('.region-sheet__place')).toContainText('村')
  await sheet(page, '选择地区').getByRole('button', { name: '确认' }).click()
  await addPhoto(page)
  await addPhoto(page)

  // Whether the request or its response got lost, the retry attaches the same proof and no second one.
  for (const effect of ['loseRequest', 'loseResponse'] as const) {
    await failNextRequest(page, phone, { match: 'proofMarterialUsage/info/add', effect })
    await tap(page, '下一步')
    await expect(page.getByText('网络连接不上')).toBeVisible()
    // The next round taps the same button, so the running request must have ended first.
    await expect(page.locator('.spinner')).toBeHidden()
  }
  // The record is saved, but the response gets lost. The app must not create a second record.
  await failNextRequest(page, phone, { match: 'landInfo/add', effect: 'loseResponse' })
  await tap(page, '下一步')
  // The sheet opens after a single tap although the response got lost, so the app finds the saved
  // record by itself. The 1 is the number of plots entered in the form.
  const plots = sheet(page, '地块信息 (1)')
  await plots.getByRole('button', { name: '确定' }).click()
  await expect(page.getByText('请输入第1地块权代码')).toBeVisible()
  // The record itself is saved by now, even though its plots aren't. What the form holds is no
  // longer a draft.
  await expect(topPage(page).getByText('这是您上次填写、还没有保存的内容')).toBeHidden()
  await plots.getByLabel('地块代码').fill('2312211002010010019')
  await plots.getByLabel('土地面积').fill('30.5')
  await plots.getByRole('button', { name: '确定' }).click()
  await expectRoute(page, '/pages-land/land-info/index')
  const record = topPage(page).locator('article', { hasText: '孙长贵' })
  // One article and not two: neither the lost response nor the repeated attempts have created a
  // duplicate.
  await expect(record).toHaveCount(1)

  // While the farmer edits the record, the area that it already uses counts as available.
  await record.getByText('编辑').click()
  await expect(topPage(page).locator('.picture-list img')).toHaveCount(2)
  await topPage(page)
    .getByRole('button', { name: /^删除土地流转合同/ })
    .click()
  // The proof just removed held all 86.5 mu of the contract. They are offered again before the
  // removal is saved, and 12.5 of them are used now.
  expect(await attachProof(page, '12.5')).toBe('86.5亩')
  await topPage(page).getByLabel('承包地确权总面积').fill('12.5')
  await failNextRequest(page, phone, { match: 'proofMarterialUsage/info/del' })
  await tap(page, '下一步')
  await expect(page.getByText('去掉的证明材料还没有删除')).toBeVisible()
  // If the deletion is refused again, the proof may already be deleted. So the form is saved anyway.
  await failNextRequest(page, phone, { match: 'proofMarterialUsage/info/del' })
  await tap(page, '下一步')
  await plots.getByLabel('土地面积').fill('12.5')
  await plots.getByRole('button', { name: '确定' }).click()
  await expect(record).toContainText('12.5')
  await record.getByText('编辑').click()
  // This time the existing proof stays in the form, so its area is taken: 86.5 − 12.5 = 74. The
  // new proof uses all of the rest.
  expect(await attachProof(page)).toBe('74亩')

  // Discarding the changes releases the area of the new proof.
  await page.goBack()
  await record.getByText('编辑').click()
  // The saved proof of 12.5 mu and the unsaved one of 74 mu, which came back with the draft.
  await expect(topPage(page).locator('.proof-list li')).toHaveCount(2)
  await tap(page, '重新填写')
  await expect(topPage(page).locator('.proof-list li')).toHaveCount(1)
  // If the discarded proof still held its 74 mu, nothing would be left here.
  expect(await attachProof(page)).toBe('74亩')
})

test('a closed form releases its proofs, and a record that is saved after the farmer left isn’t offered as a draft', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, landListRoute)
  await openNewForm(page, '未拿证')
  await topPage(page).getByLabel('承包地确权总面积').fill('30')
  await attachProof(page)
  await page.reload()
  // The proof attached before the reload took the whole area. Finding 86.5 again shows that it no
  // longer holds any of it.
  expect(await attachProof(page, '30')).toBe('86.5亩')
  await topPage(page)
    .getByRole('button', { name: /^删除土地流转合同/ })
    .click()
  // A single deletion empties the list, so the reload didn't bring the earlier proof back either.
  await expect(topPage(page).locator('.proof-list li')).toHaveCount(0)

  await open(page, landListRoute)
  await openNewForm(page, '未拿证')
  await topPage(page).getByLabel('承包方姓名').fill('王大力')
  await topPage(page).getByLabel('承包地确权总面积').fill('30')
  await topPage(page).getByLabel('承包地块总数').fill('1')
  await attachProof(page)
  await topPage(page).getByRole('button', { name: '所在村' }).click()
  await expect(page.locator('.region-sheet__place')).toContainText('村')
  await sheet(page, '选择地区').getByRole('button', { name: '确认' }).click()
  await leaveDuringSave(page, phone)
  await expect(topPage(page).locator('article', { hasText: '王大力' })).toBeVisible()
  // Opens the same kind of form as before, where a leftover draft would show the name that was
  // typed in.
  await openNewForm(page, '未拿证')
  await expect(topPage(page).getByLabel('承包方姓名')).toHaveValue('')
})

test('a farmer imports land that is already recorded, and saving it twice creates one record', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, landListRoute)
  await openNewForm(page, '确权证')
  await topPage(page).getByLabel('承包方姓名').fill('不知道')
  await topPage(page).getByLabel('身份证').fill('11010519491231002X')
  await topPage(page).getByLabel('土地承包经营权代码').fill('231221100201011002J')
  // Deliberately differs from the recorded land, so that the import is recognizable: it replaces 1
  // by 42.6.
  await topPage(page).getByLabel('承包地确权总面积').fill('1')
  await topPage(page).getByLabel('承包地块总数').fill('1')
  await attachProof(page)
  await topPage(page).getByRole('button', { name: '所在村' }).click()
  await sheet(page, '选择地区').getByRole('button', { name: '确认' }).click()
  await addPhoto(page)
  // A farmer who has left the form learns that the land wasn't saved.
  await leaveDuringSave(page, phone)
  await expect(page.getByText('先前的保存土地信息没有成功：土地经营代码已存在')).toBeVisible()
  // Here the save has failed, so the draft must have survived. The next tap relies on it, as
  // nothing is filled in again.
  await openNewForm(page, '确权证')
  await tap(page, '下一步')
  await expect(page.getByText('土地经营代码已存在,是否直接导入')).toBeVisible()
  await page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  await expect(topPage(page).getByLabel('承包地确权总面积')).toHaveValue('42.6')
  // If the response lacks the ids of the new record, the app finds them in the list of lands.
  await page.route(/landInfo\/add/, async (route) => {
    // The backend really creates the record. Only the answer to the app is changed, so that its
    // data has nothing but a code.
    const response = await route.fetch()
    await route.fulfill({ response, json: { ...(await response.json()), data: { code: '0000' } } })
  })
  await tap(page, '下一步')
  // The form was filled in with 1 plot. The 2 comes from the imported land.
  const plots = sheet(page, '地块信息 (2)')
  await expect(plots.getByLabel('地块代码').first()).toHaveValue('2312211002010010011')
  await plots.getByRole('button', { name: '取消' }).click()
  // Saves the same form a second time. The message about an update shows that the app now knows
  // the record and doesn't add another one.
  await tap(page, '下一步')
  await expect(page.getByText('更新成功')).toBeVisible()
  await expect(plots).toBeVisible()
})

test('a farmer adds a transfer contract, edits it without choosing the region again, and deletes it', async ({ page }) => {
  await signIn(page)
  await open(page, `/pages-land/land-gather/contract-list?seasonId=${seasonId}`)
  await tap(page, '添加土地流转合同')
  await topPage(page).getByLabel('土地流出方').fill('周志军')
  // Has only digits and dots but two decimal points, so a check of the characters alone wouldn't
  // find the mistake.
  await topPage(page).getByLabel('土地面积').fill('1.5.0')
  await tap(page, '保存')
  await expect(topPage(page).getByText('土地面积格式有误')).toBeVisible()
  await topPage(page).getByLabel('土地面积').fill('18.5')
  await topPage(page).getByRole('button', { name: '土地所在地区' }).click()
  await expect(page.locator('.region-sheet__place')).toContainText('村')
  // Remembered as displayed, to compare it later with the reopened form and with the request.
  const region = await page.locator('.region-sheet__place').innerText()
  await sheet(page, '选择地区').getByRole('button', { name: '确认' }).click()
  // Both dates are confirmed as the sheets suggest them. They don't form a period, which provokes
  // the error message below.
  for (const field of ['流转开始时间', '流转结束时间']) {
    await topPage(page).getByRole('button', { name: field }).click()
    await sheet(page, field).getByRole('button', { name: '确认' }).click()
  }
  await tap(page, '保存')
  await expect(topPage(page).getByText('流转开始时间必须小于流转结束时间')).toBeVisible()
  await topPage(page).getByRole('button', { name: '流转结束时间' }).click()
  // Computed from today's date, so the end stays after the suggested start in whatever year the
  // test runs.
  await sheet(page, '流转结束时间')
    .getByText(`${new Date().getFullYear() + 1}年`)
    .click()
  await sheet(page, '流转结束时间').getByRole('button', { name: '确认' }).click()
  await addPhoto(page)
  await tap(page, '保存')

  const contract = topPage(page).locator('article', { hasText: '周志军' })
  await expect(contract).toContainText('18.5')
  await contract.getByText('编辑').click()
  await expect(topPage(page).getByRole('button', { name: '土地所在地区' })).toHaveText(region)
  await topPage(page).getByLabel('土地面积').fill('20')
  const request = page.waitForRequest(/circulationContract\/upd/)
  await tap(page, '保存')
  const { provinceName, village, imageIds } = (await request).postDataJSON()
  // The edit never touched the region or the photo, so both must be sent again from the saved
  // contract. The displayed region begins with the province and ends with the village.
  expect([region.startsWith(provinceName), region.endsWith(village), imageIds.length]).toEqual([true, true, 1])
  await expect(contract).toContainText('20')
  await contract.getByText('删除').click()
  await page.getByRole('dialog').getByRole('button', { name: '删除' }).click()
  await expect(contract).toHaveCount(0)
})

test('a farmer records farm inputs, and the land area they are sufficient for grows', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, `/pages-land/farmerStock/farmerStock?canSubmit=true&seasonId=${seasonId}`)
  // `+ b` selects the element right after the label. `parseFloat` ignores a unit behind the
  // number, so the results can be compared as numbers.
  const getSufficientArea = async () => parseFloat(await topPage(page).getByText('计算土地面积结果').locator('+ b').innerText())
  const areaBefore = await getSufficientArea()
  await tap(page, '添加农资')
  await addPhoto(page)
  await topPage(page).getByLabel('品种').fill('尿素')
  await topPage(page).getByLabel('规格').fill('50')
  await topPage(page).getByLabel('数量').fill('-200')
  await tap(page, '保存')
  await expect(topPage(page).getByText('请选择农资类型')).toBeVisible()
  await topPage(page).getByRole('radio', { name: '化肥' }).click()
  // This message shows without another tap on "保存": the form is checked again as soon as the type
  // is chosen.
  await expect(topPage(page).getByText('数量必须大于0')).toBeVisible()
  await topPage(page).getByLabel('数量').fill('200')
  await tap(page, '保存')
  await expectRoute(page, '/pages-land/farmerStock/farmerStock')
  const input = topPage(page).locator('article', { hasText: '尿素' })
  await expect(input).toContainText('10')
  expect(await getSufficientArea()).toBeGreaterThan(areaBefore)
  await input.getByText('编辑').click()
  await expect(topPage(page).getByLabel('规格(公斤/袋)')).toHaveValue('50')
  await page.goBack()
  const remove = async () => {
    await input.getByText('删除').click()
    await page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  }
  // Applies to one request only, so the first removal is refused and the second one goes through.
  await failNextRequest(page, phone, { match: 'farmerGoods/remove', message: '该产季正在核对' })
  await remove()
  await expect(page.getByText('该产季正在核对')).toBeVisible()
  await remove()
  await expect(input).toHaveCount(0)
  // Exactly the old value, so the deletion takes back all that the purchase had added.
  expect(await getSufficientArea()).toBe(areaBefore)
})

test('a season shows its land records once they are approved, and before that the reason why it doesn’t', async ({ page }) => {
  await signIn(page)
  await open(page, '/pages-land/land-gather/index')
  // The pattern is anchored and includes the hyphen, so an id that is the beginning of another one
  // doesn't match it. The expected text shows that the page has switched to the season.
  const selectSeason = async (id: string, expectedText: string) => {
    await topPage(page).getByRole('button', { name: '选择产季' }).click()
    await page.getByRole('radio', { name: new RegExp(`^${id}-`) }).click()
    await expect(topPage(page).getByText(expectedText)).toBeVisible()
  }
  await expect(topPage(page).getByText('请联系您的服务顾问帮您添加土地信息')).toBeVisible()
  await selectSeason(seasons[2].id, '正在审核')
  await selectSeason(seasons[1].id, '土地证明材料')
  await tap(page, '土地信息采集')
  // Approved land is read-only: there is no button to add any, and the fields of a record are
  // disabled.
  await expect(topPage(page).getByRole('button', { name: '添加土地信息' })).toHaveCount(0)
  await topPage(page).getByText('查看').first().click()
  await expect(topPage(page).getByLabel('承包方姓名')).toBeDisabled()
  await topPage(page).getByText('查看地块').first().click()
  await expect(topPage(page).frameLocator('iframe').getByText('第1块地')).toBeVisible()
})

test('a refused change leaves the land record and its proofs as they were, and a change whose response got lost is saved', async ({
  page,
}) => {
  // Installed before signing in, so that the timers of the app run on the controlled clock from
  // the first page on.
  await page.clock.install()
  const phone = await signIn(page)
  const lastSeason = `/pages-land/land-info/index?allStatus=1&seasonId=${seasons[4].id}`
  await open(page, lastSeason)
  // Locators are evaluated anew at each use, so these two also work after the reloads and on
  // whichever page is on top.
  const record = topPage(page).locator('article', { hasText: '孙长贵' })
  const proofs = topPage(page).locator('.proof-list li')
  // The land record uses the whole area of the transfer contract. `reduceArea` changes this to 50 mu.
  const reduceArea = async () => {
    await record.getByText('编辑').click()
    await topPage(page)
      .getByRole('button', { name: /^删除土地流转合同/ })
      .click()
    expect(await attachProof(page, '50')).toBe('86.5亩')
  }
  await reduceArea()
  await failNextRequest(page, phone, { match: 'landInfo/upd', message: '系统维护中' })
  await tap(page, '下一步')
  await expect(page.getByText('系统维护中')).toBeVisible()
  await page.reload()
  // The saved proof is back. The assertion accepts just one list item, so it also shows that the
  // new proof of 50 mu is gone.
  await expect(proofs).toContainText('86.5')
  await open(page, lastSeason)

  await reduceArea()
  // The first town of Beijing has no villages. The record must not keep the name of its old village.
  await topPage(page).getByRole('button', { name: '所在村' }).click()
  const regionSheet = sheet(page, '选择地区')
  // Beijing isn't in the visible part of the wheel.
  await regionSheet.getByText('北京市', { exact: true }).dispatchEvent('click')
  // Waits until the displayed place ends with the town. Confirming earlier could take over the
  // previous region.
  await expect(regionSheet.locator('.region-sheet__place')).toHaveText(/街道$/)
  await regionSheet.getByRole('button', { name: '确认' }).click()
  await failNextRequest(page, phone, { match: 'landInfo/upd', effect: 'loseRequest' })
  const request = page.waitForRequest(/landInfo\/upd/)
  await sendLostRequest(page, 'landInfo/upd', () => tap(page, '下一步'))
  // The browser reports a request when it is sent, so its content can be checked even though it
  // gets lost. Both fields must be present and empty, since a missing one might leave the old
  // village in place.
  expect((await request).postDataJSON()).toMatchObject({ villageCode: '', village: '' })
  await expect(page.getByText('保存土地信息失败，请重试')).toBeVisible(lostResponseTimeout)
  // The update reaches the backend this time, but the app isn't told. It has to get past that
  // within the same tap, because the message expected next is already about the deletion of the
  // old proof.
  await failNextRequest(page, phone, { match: 'landInfo/upd', effect: 'loseResponse' })
  // As long as the removed proof isn't deleted, no other land can use its area of the transfer contract.
  await failNextRequest(page, phone, { match: 'proofMarterialUsage/info/del', effect: 'loseRequest' })
  await tap(page, '下一步')
  await expect(page.getByText('去掉的证明材料还没有删除')).toBeVisible()
  // Nothing is set to fail any more, so this attempt deletes the old proof and arrives at the
  // plots.
  await tap(page, '下一步')
  await expect(sheet(page, '地块信息 (1)')).toBeVisible()
  await open(page, lastSeason)
  await record.getByText('编辑').click()
  await expect(proofs).toHaveCount(1)
  await expect(proofs).toContainText('50')
  // The record keeps one proof of 50 mu, and the old one of 86.5 is really deleted: 86.5 − 50 =
  // 36.5.
  expect(await attachProof(page)).toBe('36.5亩')
})
