// From "我要送粮" on the home tab to the booking form, for each kind of account.
import { expect, test } from '@playwright/test'
import type { Page } from '@playwright/test'
import { expectRoute, failNextRequest, freshPhone, open, signIn, tap, topPage } from './helpers'

async function openBookingEntry(page: Page, expectedPage: string): Promise<void> {
  // Starting on the home tab matters, because the app itself has to pick the page that fits the
  // account.
  await open(page, '/pages/home/index')
  await tap(page, '我要送粮')
  await expectRoute(page, `/pages-appointment/${expectedPage}`)
}

/** Checks that the booking form is open and contains these texts: the seller, the depot, the quota. */
async function expectForm(page: Page, ...texts: (string | RegExp)[]): Promise<void> {
  await expectRoute(page, '/pages-appointment/appointment')
  for (const text of texts) await expect(topPage(page).locator('.seller-card')).toContainText(text)
  // An enabled button means that the form is ready for submission, not only that its route is
  // open.
  await expect(topPage(page).getByRole('button', { name: '确认提交' })).toBeEnabled()
}

/** Sends a request for the signed-in user without the app, as if it came from another phone of the user. */
async function postFromAnotherPhone(page: Page, path: string, data: object) {
  // The token is stored as JSON, so it has to be parsed before it goes into the header. This works
  // only after signing in, while a page of the app is open.
  const token = await page.evaluate(() => JSON.parse(localStorage.token))
  // The request doesn't pass through the app's own code, so the open page learns of the change
  // only when it loads its data again.
  const response = await page.request.post(`/gw/order-center/api/grain/control/${path}`, { data, headers: { 'X-access-token': token } })
  return (await response.json()).data
}

test('a farmer books a delivery for a season, or for a contract until its quantity is used up', async ({ page }) => {
  await signIn(page)
  await openBookingEntry(page, 'grainSellerIndex')
  const season = topPage(page).locator('.season-card', { hasText: 'Varrow佳木斯公司' })
  // 96.223 of 120 tonnes is 80.19%, shown as 80.2%. The remaining 23.777 tonnes appear on the form
  // as 23.77, cut off rather than rounded, so that the form never offers more than the limit.
  await expect(season).toContainText('已回粮96.223吨80.2%回粮上限120吨')
  // The code is read from the card, so that the form can be checked for the same season.
  const code = await season.locator('.season-card__code strong').innerText()
  await season.getByRole('button', { name: '我要送粮' }).click()
  await expectForm(page, code, 'Varrow佳木斯公司', '可回粮23.77吨')

  await page.goBack()
  await season.getByRole('button', { name: '合同送粮' }).click()
  await tap(page, /三代协议合同/)
  await expectForm(page, '合同回粮', '三代协议合同', '可回粮156.77吨')

  // Meanwhile, a family member books the rest of the contract.
  const { plantingInfo, cooperationProtocols } = await postFromAnotherPhone(page, 'init', {})
  // Booking the whole undelivered quantity of the first contract leaves exactly 0 tonnes.
  const [{ orderNo: contractNo, undeliveredQuantity: mount }] = cooperationProtocols
  const idCardNum = plantingInfo.farmerInfoList[0].partnersLicenseNum
  await postFromAnotherPhone(page, 'save', {
    grainSaleBook: { grainType: '7', contractNo, idCardNum },
    grainSaleBookDetailList: [{ mount, mobile: freshPhone('136') }],
  })
  // The list was loaded before the other booking, so it has to fetch the quotas again on return to
  // show 0.
  await page.goBack()
  await expect(topPage(page).locator('.quota-card', { hasText: '三代协议合同' })).toContainText('剩余回粮数量 0吨')
  await tap(page, /三代协议合同/)
  await expect(page.getByRole('dialog')).toContainText('该合同的可回粮数量不足，请以常规模式进行回粮！')
  await page.getByRole('button', { name: '我知道了' }).click()
  // The refused contract must not open the form, so the user stays on the list and can choose
  // another one.
  await expectRoute(page, '/pages-appointment/selectContent')
})

test('a farmer without a registered season books a delivery for a contract', async ({ page }) => {
  await signIn(page, freshPhone('19973'))
  await openBookingEntry(page, 'hasContract')
  await expect(topPage(page)).toContainText('常规回粮2个合同')
  const permit = topPage(page).getByRole('listitem').filter({ hasText: '农资' }).locator('strong')
  // The text is kept to prove later that the booking has changed the quota.
  const tonnesBefore = await permit.innerText()
  await tap(page, '前往合同列表选择')
  await tap(page, /农资绿通/)
  await expectForm(page, '农资订单绿通', 'Varrow哈尔滨公司')
  // Each tonne of farm inputs allows the delivery of many tonnes of grain, so the quota doesn't limit the truck.
  await expect(topPage(page).getByLabel('预估装车吨数')).toHaveValue('35')

  await topPage(page).getByLabel('司机电话').fill(freshPhone('136'))
  await tap(page, '确认提交')
  await tap(page, '我知道了')
  await expectRoute(page, '/pages-appointment/appointmentSuccess')
  // Going back from the success page skips the form that was already submitted and leads to the
  // list of contracts.
  await page.goBack()
  await expectRoute(page, '/pages-appointment/selectContent')
  await page.goBack()
  // The pattern comes first, because an empty or half-loaded text would also differ from the
  // earlier one and satisfy the next check.
  await expect(permit).toHaveText(/^还可回粮[\d.]+吨$/)
  await expect(permit).not.toHaveText(tonnesBefore)
})

test('a new user without a season or a contract sees what to do first', async ({ page }) => {
  await signIn(page, freshPhone('133'))
  // This opens the season page by its address instead of through the home tab, so the page itself
  // has to redirect a user who has nothing registered.
  await page.goto('/#/pages-appointment/grainSellerIndex')
  await expectRoute(page, '/pages-appointment/noContract')
  await expect(topPage(page)).toContainText('您还没有进行产季种植信息登记')
})

test('an intermediary books deliveries for several sellers', async ({ page }) => {
  const phone = await signIn(page, freshPhone('19972'))
  await openBookingEntry(page, 'intermediary')
  const sellerRow = (name: string) => topPage(page).locator('.managed-seller', { hasText: name })
  // The wait has to start before the click, because the click on the seller sends this request.
  const greenChannelCheck = page.waitForResponse(/control\/initInfo/)
  await sellerRow('郑玉山').click()
  await expect(sellerRow('郑玉山')).toContainText('您的可回粮数量不足')
  await expect(sellerRow('郑玉山').getByRole('button', { name: '帮他送粮' })).toHaveCount(0)
  // The first seller's request has to be answered before the next failure is set up, or it could
  // use up one of the losses meant for the second seller.
  await greenChannelCheck

  // A separate request finds out whether this seller may use the green channel. If it fails, the user can retry it.
  await failNextRequest(page, phone, { match: 'control/initInfo', effect: 'loseRequest', times: 3 })
  // Three requests in a row are lost, so a single automatic repetition can't hide the failure.
  await sellerRow('周桂芳').click()
  const retryButton = sellerRow('周桂芳').getByRole('button', { name: '绿通没有加载出来，再试一次' })
  await expect(retryButton).toBeVisible()
  await retryButton.click()
  await expect(sellerRow('周桂芳').getByRole('button', { name: '绿通 帮他送粮' })).toBeVisible()
  // A plain name would also match the button for the green channel, which contains the same words.
  // The anchor selects the ordinary delivery.
  await sellerRow('周桂芳')
    .getByRole('button', { name: /^帮他送粮/ })
    .click()
  await expectForm(page, '周桂芳', 'Varrow哈尔滨公司', '可回粮353.6吨')

  await page.goBack()
  await sellerRow('冯淑芬').click()
  await sellerRow('冯淑芬').getByRole('button', { name: '绿通 帮他送粮' }).click()
  await tap(page, /特殊绿通/)
  // This permit is limited by the number of deliveries, so the form shows 2 remaining uses instead
  // of tonnes.
  await expectForm(page, '冯淑芬', '可享绿通次数2次')
})

test('an enterprise books deliveries with and without a contract', async ({ page }) => {
  await signIn(page, freshPhone(), 'enterprise')
  await openBookingEntry(page, 'company')
  // The name is read from the page, so that the form can be checked for the same enterprise.
  const name = await topPage(page).getByRole('heading', { name: '合作社' }).innerText()
  await tap(page, /普通回粮/)
  await expectRoute(page, '/pages-appointment/appointment')
  // This booking has no limit, so the truck gets the usual 35 tonnes.
  await expect(topPage(page).getByLabel('预估装车吨数')).toHaveValue('35')

  await page.goBack()
  await tap(page, /合同回粮/)
  await tap(page, /三代协议合同/)
  await expectForm(page, name, '企业客户', 'Varrow佳木斯公司', '三代协议合同', '合同总额200吨', '可回粮156.77吨')
})

test('a person and an enterprise are each redirected to their own booking page', async ({ page, browser }) => {
  await signIn(page)
  await page.goto('/#/pages-appointment/company')
  await expectRoute(page, '/pages-appointment/grainSellerIndex')

  // A page created by the browser has its own context and storage, so the enterprise can sign in
  // without replacing the person's session.
  const enterprisePage = await browser.newPage()
  await signIn(enterprisePage, freshPhone(), 'enterprise')
  await enterprisePage.goto('/#/pages-appointment/grainSellerIndex')
  await expectRoute(enterprisePage, '/pages-appointment/company')
  // An enterprise account can't open the pages for a person's identity, phone number and address.
  for (const route of ['/platforms/app-plus/realName/index', '/pages-my/modifyPhone/liveVerify', '/pages-my/personal']) {
    await enterprisePage.goto(`/#${route}`)
    await expectRoute(enterprisePage, '/pages/my/index')
  }
  // The test created this page itself, so it also has to close it, and its context closes with it.
  await enterprisePage.close()
})
