// What a farmer records of a season: land with its proofs and plots, leases, farm inputs.
import { expect, test } from '@playwright/test'
import type { Page } from '@playwright/test'
import { expectRoute, failNext, sendLostRequest, open, releaseDelayed, signIn, topPage, lostResponseTimeout } from './helpers'
import { currentSeason, seasons } from '../sandbox/land/season'

const seasonId = currentSeason.id
const list = `/pages-land/land-info/index?allStatus=1&seasonId=${seasonId}`
const photo = 'sandbox/documents/landProof.png'

const tap = (page: Page, name: string) => topPage(page).getByRole('button', { name, exact: true }).click()
const sheet = (page: Page, name: string) => page.getByRole('dialog', { name })

async function addPhoto(page: Page): Promise<void> {
  const chooser = page.waitForEvent('filechooser')
  await topPage(page).getByText('拍照上传').click()
  await (await chooser).setFiles(photo)
  // Until it is there it is missing.
  await expect(
    topPage(page)
      .getByRole('button', { name: /删除图片/ })
      .last(),
  ).toBeVisible()
}

/** Attaches a part of the first lease; tells how much of it was left. */
async function prove(page: Page, area?: string): Promise<string> {
  await tap(page, '+ 添加')
  const proof = sheet(page, '证明材料')
  await proof.getByRole('button', { name: '请选择合同' }).click()
  await sheet(page, '请选择合同').getByRole('radio').first().click()
  const left = await proof.getByText('可用证明亩数').locator('+ dd').innerText()
  if (area) await proof.getByLabel('当前证明亩数').fill(area)
  await proof.getByRole('button', { name: '确定' }).click()
  await expect(proof).toBeHidden()
  return left
}

test('land is recorded in the field, and nothing of it is lost on the way', async ({ page }) => {
  const phone = await signIn(page)
  // The backend may refuse a list of nothing.
  await failNext(page, phone, { match: 'farmerLand/landInfo' })
  await open(page, list)
  await expect(topPage(page).getByText('再试一次')).toBeVisible()
  await tap(page, '添加土地信息')
  await topPage(page).getByRole('button', { name: '确权证' }).click()
  await topPage(page).getByLabel('承包方姓名').fill('孙长贵')
  await topPage(page).getByLabel('身份证').fill('110105194912310021')
  await topPage(page).getByLabel('土地承包经营权代码').fill('231221100201011009J')
  await expect(topPage(page).getByText('身份证号不正确')).toBeVisible()
  await topPage(page).getByLabel('身份证').fill('11010519491231002X')
  await topPage(page).getByLabel('承包地确权总面积').fill('30.5')
  await topPage(page).getByLabel('承包地块总数').fill('1')
  expect(await prove(page)).toBe('86.5亩')

  // A look at another page, and back again.
  await page.goBack()
  await tap(page, '添加土地信息')
  await topPage(page).getByRole('button', { name: '确权证' }).click()
  await expect(topPage(page).getByText('这是您上次填写、还没有保存的内容')).toBeVisible()
  await expect(topPage(page).getByLabel('承包方姓名')).toHaveValue('孙长贵')
  await tap(page, '下一步')
  await expect(topPage(page).getByText('请选择所在村').last()).toBeVisible()
  await topPage(page).getByRole('button', { name: '所在村' }).click()
  await expect(page.locator('.region-sheet__place')).toContainText('村')
  await sheet(page, '选择地区').getByRole('button', { name: '确认' }).click()
  await addPhoto(page)
  await addPhoto(page)

  // The part of the lease is asked for again, once or twice, and is the same.
  for (const effect of ['loseRequest', 'loseResponse'] as const) {
    await failNext(page, phone, { match: 'proofMarterialUsage/info/add', effect })
    await tap(page, '下一步')
    await expect(page.getByText('网络连接不上')).toBeVisible()
    await expect(page.locator('.loading-mark')).toBeHidden()
  }
  // The record is saved, and the answer is lost: there is one all the same.
  await failNext(page, phone, { match: 'landInfo/add', effect: 'loseResponse' })
  await tap(page, '下一步')
  const plots = sheet(page, '地块信息 (1)')
  await plots.getByRole('button', { name: '确定' }).click()
  await expect(page.getByText('请输入第1地块权代码')).toBeVisible()
  await plots.getByLabel('地块代码').fill('2312211002010010019')
  await plots.getByLabel('土地面积').fill('30.5')
  await plots.getByRole('button', { name: '确定' }).click()
  await expectRoute(page, '/pages-land/land-info/index')
  const record = topPage(page).locator('article', { hasText: '孙长贵' })
  await expect(record).toHaveCount(1)

  // Less of the lease is needed: what the record had of it counts as free, also before it is saved.
  await record.getByText('编辑').click()
  await expect(topPage(page).locator('.picture-list img')).toHaveCount(2)
  await topPage(page)
    .getByRole('button', { name: /^删除土地流转合同/ })
    .click()
  expect(await prove(page, '12.5')).toBe('86.5亩')
  await topPage(page).getByLabel('承包地确权总面积').fill('12.5')
  await failNext(page, phone, { match: 'proofMarterialUsage/info/del' })
  await tap(page, '下一步')
  await expect(page.getByText('去掉的证明材料还没有删除')).toBeVisible()
  // What is refused again may be gone by now, and holds nobody up.
  await failNext(page, phone, { match: 'proofMarterialUsage/info/del' })
  await tap(page, '下一步')
  await plots.getByLabel('土地面积').fill('12.5')
  await plots.getByRole('button', { name: '确定' }).click()
  await expect(record).toContainText('12.5')
  await record.getByText('编辑').click()
  expect(await prove(page)).toBe('74亩')

  // What was changed and given up frees what it took.
  await page.goBack()
  await record.getByText('编辑').click()
  await expect(topPage(page).locator('.proof-list li')).toHaveCount(2)
  await tap(page, '重新填写')
  await expect(topPage(page).locator('.proof-list li')).toHaveCount(1)
  expect(await prove(page)).toBe('74亩')
})

test('what a closed form took of a lease is free again, and what is saved after one has left isn’t offered as unsaved', async ({
  page,
}) => {
  const phone = await signIn(page)
  const begin = async () => {
    await tap(page, '添加土地信息')
    await topPage(page).getByRole('button', { name: '未拿证' }).click()
  }
  await open(page, list)
  await begin()
  await topPage(page).getByLabel('承包地确权总面积').fill('30')
  await prove(page)
  await page.reload()
  expect(await prove(page, '30')).toBe('86.5亩')
  await topPage(page)
    .getByRole('button', { name: /^删除土地流转合同/ })
    .click()
  await expect(topPage(page).locator('.proof-list li')).toHaveCount(0)

  await open(page, list)
  await begin()
  await topPage(page).getByLabel('承包方姓名').fill('王大力')
  await topPage(page).getByLabel('承包地确权总面积').fill('30')
  await topPage(page).getByLabel('承包地块总数').fill('1')
  await prove(page)
  await topPage(page).getByRole('button', { name: '所在村' }).click()
  await expect(page.locator('.region-sheet__place')).toContainText('村')
  await sheet(page, '选择地区').getByRole('button', { name: '确认' }).click()
  await failNext(page, phone, { match: 'landInfo/add', effect: 'delay' })
  const sent = page.waitForRequest(/landInfo\/add/)
  await tap(page, '下一步')
  await sent
  await page.goBack()
  await expectRoute(page, list.split('?')[0])
  await releaseDelayed(page, phone)
  await expect(topPage(page).locator('article', { hasText: '王大力' })).toBeVisible()
  await begin()
  await expect(topPage(page).getByLabel('承包方姓名')).toHaveValue('')
})

test('land that is known already is taken over instead of typed again', async ({ page }) => {
  await signIn(page)
  await open(page, `/pages-land/info/add?contractType=1&seasonId=${seasonId}`)
  await topPage(page).getByLabel('承包方姓名').fill('不知道')
  await topPage(page).getByLabel('身份证').fill('11010519491231002X')
  await topPage(page).getByLabel('土地承包经营权代码').fill('231221100201011002J')
  await topPage(page).getByLabel('承包地确权总面积').fill('1')
  await topPage(page).getByLabel('承包地块总数').fill('1')
  await prove(page)
  await topPage(page).getByRole('button', { name: '所在村' }).click()
  await sheet(page, '选择地区').getByRole('button', { name: '确认' }).click()
  await addPhoto(page)
  await tap(page, '下一步')
  await expect(page.getByText('土地经营代码已存在,是否直接导入')).toBeVisible()
  await page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  await expect(topPage(page).getByLabel('承包地确权总面积')).toHaveValue('42.6')
  await tap(page, '下一步')
  await expect(sheet(page, '地块信息 (2)').getByLabel('地块代码').first()).toHaveValue('2312211002010010011')
})

test('a lease is recorded, changed without choosing its place again, and deleted', async ({ page }) => {
  await signIn(page)
  await open(page, `/pages-land/land-gather/contract-list?seasonId=${seasonId}`)
  await tap(page, '添加土地流转合同')
  await topPage(page).getByLabel('土地流出方').fill('周志军')
  await topPage(page).getByLabel('土地面积').fill('1.5.0')
  await tap(page, '保存')
  await expect(topPage(page).getByText('土地面积格式有误')).toBeVisible()
  await topPage(page).getByLabel('土地面积').fill('18.5')
  await topPage(page).getByRole('button', { name: '土地所在地区' }).click()
  await expect(page.locator('.region-sheet__place')).toContainText('村')
  const place = await page.locator('.region-sheet__place').innerText()
  await sheet(page, '选择地区').getByRole('button', { name: '确认' }).click()
  for (const field of ['流转开始时间', '流转结束时间']) {
    await topPage(page).getByRole('button', { name: field }).click()
    await sheet(page, field).getByRole('button', { name: '确认' }).click()
  }
  await tap(page, '保存')
  await expect(topPage(page).getByText('流转开始时间必须小于流转结束时间')).toBeVisible()
  await topPage(page).getByRole('button', { name: '流转结束时间' }).click()
  await sheet(page, '流转结束时间')
    .getByText(`${new Date().getFullYear() + 1}年`)
    .click()
  await sheet(page, '流转结束时间').getByRole('button', { name: '确认' }).click()
  await addPhoto(page)
  await tap(page, '保存')

  const lease = topPage(page).locator('article', { hasText: '周志军' })
  await expect(lease).toContainText('18.5')
  await lease.getByText('编辑').click()
  await expect(topPage(page).getByRole('button', { name: '土地所在地区' })).toHaveText(place)
  await topPage(page).getByLabel('土地面积').fill('20')
  const sent = page.waitForRequest(/circulationContract\/upd/)
  await tap(page, '保存')
  const { provinceName, village, imageIds } = (await sent).postDataJSON()
  expect([place.startsWith(provinceName), place.endsWith(village), imageIds.length]).toEqual([true, true, 1])
  await expect(lease).toContainText('20')
  await lease.getByText('删除').click()
  await page.getByRole('dialog').getByRole('button', { name: '删除' }).click()
  await expect(lease).toHaveCount(0)
})

test('farm inputs are recorded, and the land they are enough for grows with them', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, `/pages-land/farmerStock/farmerStock?canSubmit=true&seasonId=${seasonId}`)
  const area = async () => parseFloat(await topPage(page).getByText('计算土地面积结果').locator('+ b').innerText())
  const before = await area()
  await tap(page, '添加农资')
  await addPhoto(page)
  await topPage(page).getByLabel('品种').fill('尿素')
  await topPage(page).getByLabel('规格').fill('50')
  await topPage(page).getByLabel('数量').fill('200')
  await tap(page, '保存')
  await expect(topPage(page).getByText('请选择农资类型')).toBeVisible()
  await topPage(page).getByRole('radio', { name: '化肥' }).click()
  await tap(page, '保存')
  // What was saved is on the screen.
  await expectRoute(page, '/pages-land/farmerStock/farmerStock')
  const input = topPage(page).locator('article', { hasText: '尿素' })
  await expect(input).toContainText('10')
  expect(await area()).toBeGreaterThan(before)
  await input.getByText('编辑').click()
  await expect(topPage(page).getByLabel('规格(公斤/袋)')).toHaveValue('50')
  await page.goBack()
  const remove = async () => {
    await input.getByText('删除').click()
    await page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  }
  await failNext(page, phone, { match: 'farmerGoods/remove', message: '该产季正在核对' })
  await remove()
  await expect(page.getByText('该产季正在核对')).toBeVisible()
  await remove()
  await expect(input).toHaveCount(0)
  expect(await area()).toBe(before)
})

test('a season opens once it is approved, and says before why not', async ({ page }) => {
  await signIn(page)
  await open(page, '/pages-land/land-gather/index')
  const look = async (start: string, text: string) => {
    await topPage(page).getByRole('button', { name: '选择产季' }).click()
    await page.getByRole('radio', { name: new RegExp(`^${start}-`) }).click()
    await expect(topPage(page).getByText(text)).toBeVisible()
  }
  await expect(topPage(page).getByText('请联系您的服务顾问帮您添加土地信息')).toBeVisible()
  await look(seasons[2].id, '正在审核')
  await look(seasons[1].id, '土地证明材料')
  await tap(page, '土地信息采集')
  await expect(topPage(page).getByRole('button', { name: '添加土地信息' })).toHaveCount(0)
  await topPage(page).getByText('查看').first().click()
  await expect(topPage(page).getByLabel('承包方姓名')).toBeDisabled()
  await topPage(page).getByText('查看地块').first().click()
  await expect(topPage(page).frameLocator('iframe').getByText('第1块地')).toBeVisible()
})

test('a change that is refused and given up leaves record and lease as they were; one whose answer is lost is made', async ({ page }) => {
  await page.clock.install()
  const phone = await signIn(page)
  const lastSeason = `/pages-land/land-info/index?allStatus=1&seasonId=${seasons[4].id}`
  await open(page, lastSeason)
  const record = topPage(page).locator('article', { hasText: '孙长贵' })
  const proofs = topPage(page).locator('.proof-list li')
  // All of the lease belongs to this record. It is to do with less.
  const change = async () => {
    await record.getByText('编辑').click()
    await topPage(page)
      .getByRole('button', { name: /^删除土地流转合同/ })
      .click()
    expect(await prove(page, '50')).toBe('86.5亩')
  }
  await change()
  await failNext(page, phone, { match: 'landInfo/upd', message: '系统维护中' })
  await tap(page, '下一步')
  await expect(page.getByText('系统维护中')).toBeVisible()
  await page.reload()
  await expect(proofs).toContainText('86.5')
  await open(page, lastSeason)

  await change()
  await failNext(page, phone, { match: 'landInfo/upd', effect: 'loseRequest' })
  await sendLostRequest(page, 'landInfo/upd', () => tap(page, '下一步'))
  await expect(page.getByText('保存土地信息失败，请重试')).toBeVisible(lostResponseTimeout)
  await failNext(page, phone, { match: 'landInfo/upd', effect: 'loseResponse' })
  // What was taken out would go on using the lease.
  await failNext(page, phone, { match: 'proofMarterialUsage/info/del', effect: 'loseRequest' })
  await tap(page, '下一步')
  await expect(page.getByText('去掉的证明材料还没有删除')).toBeVisible()
  await tap(page, '下一步')
  await expect(sheet(page, '地块信息 (1)')).toBeVisible()
  await open(page, lastSeason)
  await record.getByText('编辑').click()
  await expect(proofs).toHaveCount(1)
  await expect(proofs).toContainText('50')
  expect(await prove(page)).toBe('36.5亩')
})
