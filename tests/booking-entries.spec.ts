// From "我要送粮" on the home tab to the booking form, for each kind of account.
import { expect, test } from '@playwright/test'
import type { Page } from '@playwright/test'
import { expectRoute, failNext, freshPhone, open, signIn, tap, topPage } from './helpers'

async function bringGrain(page: Page, entry: string): Promise<void> {
  await open(page, '/pages/home/index')
  await tap(page, '我要送粮')
  await expectRoute(page, `/pages-appointment/${entry}`)
}

/** The form has opened for the right seller, depot and quota. */
async function expectForm(page: Page, ...texts: (string | RegExp)[]): Promise<void> {
  await expectRoute(page, '/pages-appointment/appointment')
  for (const text of texts) await expect(topPage(page).locator('.seller-card')).toContainText(text)
  await expect(topPage(page).getByRole('button', { name: '确认提交' })).toBeEnabled()
}

/** A call of the signed-in user, as from another phone. */
async function ask(page: Page, path: string, data: object) {
  const token = await page.evaluate(() => JSON.parse(localStorage.token))
  const reply = await page.request.post(`/gw/order-center/api/grain/control/${path}`, { data, headers: { 'X-access-token': token } })
  return (await reply.json()).data
}

test('a farmer brings grain on a season, or under a contract until it is used up', async ({ page }) => {
  await signIn(page)
  await bringGrain(page, 'grainSellerIndex')
  const season = topPage(page).locator('.season-card', { hasText: 'Varrow佳木斯公司' })
  await expect(season).toContainText('已回粮96.223吨80.2%回粮上限120吨')
  const code = await season.locator('.season-card__code strong').innerText()
  await season.getByRole('button', { name: '我要送粮' }).click()
  await expectForm(page, code, 'Varrow佳木斯公司', '可回粮23.77吨')

  await page.goBack()
  await season.getByRole('button', { name: '合同送粮' }).click()
  await tap(page, /三代协议合同/)
  await expectForm(page, '合同回粮', '三代协议合同', '可回粮156.77吨')

  // Somebody in the family books the rest meanwhile.
  const { plantingInfo, cooperationProtocols } = await ask(page, 'init', {})
  const [{ orderNo: contractNo, undeliveredQuantity: mount }] = cooperationProtocols
  const idCardNum = plantingInfo.farmerInfoList[0].partnersLicenseNum
  await ask(page, 'save', {
    grainSaleBook: { grainType: '7', contractNo, idCardNum },
    grainSaleBookDetailList: [{ mount, mobile: freshPhone('136') }],
  })
  await page.goBack()
  await expect(topPage(page).locator('.content-card', { hasText: '三代协议合同' })).toContainText('剩余回粮数量 0吨')
  await tap(page, /三代协议合同/)
  await expect(page.getByRole('dialog')).toContainText('该合同的可回粮数量不足，请以常规模式进行回粮！')
  await page.getByRole('button', { name: '我知道了' }).click()
  await expectRoute(page, '/pages-appointment/selectContent')
})

test('a farmer without a registered season books under a contract', async ({ page }) => {
  await signIn(page, freshPhone('19973'))
  await bringGrain(page, 'hasContract')
  await expect(topPage(page)).toContainText('常规回粮2个合同')
  await tap(page, '前往合同列表选择')
  await tap(page, /农资绿通/)
  await expectForm(page, '农资订单绿通', 'Varrow哈尔滨公司')
  // A tonne of the right covers many of grain.
  await expect(topPage(page).getByLabel('预估装车吨数')).toHaveValue('35')
})

test('who has neither a season nor a contract learns how to begin', async ({ page }) => {
  await signIn(page, freshPhone('133'))
  await page.goto('/#/pages-appointment/grainSellerIndex')
  await expectRoute(page, '/pages-appointment/noContract')
  await expect(topPage(page)).toContainText('您还没有进行产季种植信息登记')
})

test('an intermediary books for the sellers in their care', async ({ page }) => {
  const phone = await signIn(page, freshPhone('19972'))
  await bringGrain(page, 'intermediary')
  const rowOf = (name: string) => topPage(page).locator('.managed-seller', { hasText: name })
  await rowOf('郑玉山').click()
  await expect(rowOf('郑玉山')).toContainText('您的可回粮数量不足')
  await expect(rowOf('郑玉山').getByRole('button', { name: '帮他送粮' })).toHaveCount(0)

  // The contracts of who has no special right are asked for, until somebody tells.
  await failNext(page, phone, { match: 'control/initInfo', effect: 'loseRequest', times: 3 })
  await rowOf('周桂芳').click()
  const again = rowOf('周桂芳').getByRole('button', { name: '绿通没有加载出来，再试一次' })
  await expect(again).toBeVisible()
  await again.click()
  await expect(rowOf('周桂芳').getByRole('button', { name: '绿通 帮他送粮' })).toBeVisible()
  await rowOf('周桂芳')
    .getByRole('button', { name: /^帮他送粮/ })
    .click()
  await expectForm(page, '周桂芳', 'Varrow哈尔滨公司', '可回粮353.6吨')

  await page.goBack()
  await rowOf('冯淑芬').click()
  await rowOf('冯淑芬').getByRole('button', { name: '绿通 帮他送粮' }).click()
  await tap(page, /特殊绿通/)
  await expectForm(page, '冯淑芬', '可享绿通次数2次')
})

test('an enterprise brings grain with and without a contract', async ({ page }) => {
  await signIn(page, freshPhone(), 'enterprise')
  await bringGrain(page, 'company')
  const name = await topPage(page).getByRole('heading', { name: '合作社' }).innerText()
  await tap(page, /普通回粮/)
  await expectRoute(page, '/pages-appointment/appointment')
  // This booking has no limit, so a truck takes what it usually does.
  await expect(topPage(page).getByLabel('预估装车吨数')).toHaveValue('35')

  await page.goBack()
  await tap(page, /合同回粮/)
  await tap(page, /三代协议合同/)
  await expectForm(page, name, '企业客户', 'Varrow佳木斯公司', '三代协议合同', '合同总额200吨', '可回粮156.77吨')
})

test('neither a person nor an enterprise books by the other’s entry', async ({ page, browser }) => {
  await signIn(page)
  await page.goto('/#/pages-appointment/company')
  await expectRoute(page, '/pages-appointment/grainSellerIndex')

  const other = await browser.newPage()
  await signIn(other, freshPhone(), 'enterprise')
  await other.goto('/#/pages-appointment/grainSellerIndex')
  await expectRoute(other, '/pages-appointment/company')
  // The contact's own papers and phone are nobody's here.
  for (const route of ['/platforms/app-plus/realName/index', '/pages-my/modifyPhone/liveVerify', '/pages-my/personal']) {
    await other.goto(`/#${route}`)
    await expectRoute(other, '/pages/my/index')
  }
  await other.close()
})
