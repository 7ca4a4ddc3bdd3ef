/*
 * Checks the farmer's side of the grain bank: paying bills by bank transfer, taking out stored
 * grain, and signing the measured quality. The sandbox plays the other side and has to be advanced
 * before a decision appears in the app. Much of the code deals with requests that get lost and
 * with data that changes elsewhere while a form is open. Bills and applications are found again by
 * number or weight, since their state on the list changes along the way.
 */
import { expect } from '@playwright/test'
import {
  advanceSandbox,
  chooseOption,
  expectRoute,
  failNextRequest,
  sendLostRequest,
  open,
  signIn,
  tap,
  test,
  topPage,
  lostResponseTimeout,
} from './helpers'

test('a farmer sends the proof of a bank transfer, is refused for a wrong amount, and corrects it', async ({ page }) => {
  await page.clock.install()
  const phone = await signIn(page)
  await open(page, '/pages-bank/cost-compute/cost-list')
  // This is a function because the bill's number is read only two lines below; using it here at
  // once would throw an error. The unpaid bill's own locator can't serve later, since it takes the
  // first bill that is still waiting for payment.
  const paidBill = () => topPage(page).locator('.record-card').filter({ hasText: billNumber })
  const unpaidBill = topPage(page).locator('.record-card').filter({ hasText: '待支付' }).first()
  const billNumber = /JS\d+/.exec((await unpaidBill.textContent()) ?? '')![0]
  // Takes the total from the card and removes the comma, so that 总额 1,234.50元 becomes 1234.50,
  // which can be typed into the form.
  const amount = /总额\s*([\d.,]+)元/.exec((await unpaidBill.textContent()) ?? '')![1].replace(',', '')
  // The form also works if the platform's bank account can't be loaded.
  await failNextRequest(page, phone, { match: 'platformBankInfo' })
  await unpaidBill.getByRole('button', { name: '支付' }).click()

  await expectRoute(page, '/pages-bank/cost-compute/pay-offline')
  await chooseOption(page, '请选择支付方式')
  await topPage(page).getByLabel('付款人姓名').fill('李建国')
  await topPage(page).getByLabel('转账银行户名').fill('李建国')
  // The amount differs from the bill's total on purpose. The sandbox refuses the proof for this
  // reason in its next step.
  await topPage(page).getByLabel('付款金额').fill('1')
  await topPage(page).getByRole('button', { name: '付款日期' }).click()
  await page.getByRole('button', { name: '确认', exact: true }).click()
  await tap(page, '提交')
  await expect(topPage(page).getByText('请上传付款证明图片')).toBeVisible()

  // Both start together, so that the chooser is already awaited when the tap opens it.
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), choosePicture()])
  await chooser.setFiles('sandbox/documents/bankCard.png')
  await tap(page, '提交')
  await expectRoute(page, '/pages-bank/cost-compute/pay-success')
  await advanceSandbox(page, phone)
  await tap(page, '返回')
  await expect(paidBill().getByText('已驳回')).toBeVisible()

  await paidBill().getByRole('button', { name: '支付详情' }).click()
  await expect(topPage(page).getByText('付款金额与结算单金额不一致')).toBeVisible()
  await topPage(page).getByLabel('付款金额').fill(amount)
  // The request is lost. The refused proof has the same pictures, but the app must not mistake it for the new one.
  await failNextRequest(page, phone, { match: 'transferAccountInfo/save', effect: 'loseRequest' })
  await sendLostRequest(page, 'transferAccountInfo/save', () => tap(page, '提交'))
  // The failure shows late, because the app first has to notice that no answer comes. The longer
  // wait is passed in as an option.
  await expect(page.getByText('提交付款凭证失败，请重试')).toBeVisible(lostResponseTimeout)
  await tap(page, '提交')
  await expectRoute(page, '/pages-bank/cost-compute/pay-success')
  await advanceSandbox(page, phone)
  await tap(page, '返回')
  await expect(paidBill().getByText('已支付')).toBeVisible()

  async function choosePicture() {
    await tap(page, '上传图片')
    // isVisible answers at once without waiting, so the step for the album is taken only if such a
    // button is on the screen at that moment.
    const fromAlbum = page.getByRole('button', { name: /相册/ })
    if (await fromAlbum.isVisible().catch(() => false)) await fromAlbum.click()
  }
})

test('a farmer applies to take out stored grain, and a lost response causes no second application', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, '/pages-bank/out-bank/out-list')
  await tap(page, '新建')
  // Names no option, so the choice is left to chooseOption.
  for (const field of ['请选择平台', '请选择作物名称']) await chooseOption(page, field)
  await tap(page, '下一步')
  await expectRoute(page, '/pages-bank/out-bank/out-form')
  await topPage(page).getByRole('button', { name: '申请', exact: true }).click()
  await expect(page.getByText('申请出库截止日期不能为空')).toBeVisible()
  await tap(page, '请选择出库截止日期')
  await page.getByRole('button', { name: '确认', exact: true }).click()
  await tap(page, /总共/)
  await page
    .getByRole('checkbox', { name: /^选择 / })
    .first()
    .click()
  // The receipt opens on its own page. Going back returns to the sheet, which keeps the selection.
  await page.getByRole('button', { name: /\dKG/ }).first().click()
  await expectRoute(page, '/pages-bank/warehouse-detail/index')
  await tap(page, '返回')
  await page.getByRole('button', { name: '确定', exact: true }).click()
  // The field is filled from the selected receipts. Its value identifies the application from here
  // on.
  const weight = await topPage(page).getByLabel('申请出库数量').inputValue()
  expect(Number(weight)).toBeGreaterThan(0)

  await failNextRequest(page, phone, { match: 'outStorageApply/save', effect: 'loseResponse' })
  await topPage(page).getByRole('button', { name: '申请', exact: true }).click()
  await expectRoute(page, '/pages-bank/out-bank/out-success')
  await tap(page, '查看申请详情')
  // The list formats the weight with commas and at least two decimals, so 1234.5 is searched as
  // 1,234.50. Exactly one card with it proves that the lost response caused no second application.
  const card = topPage(page)
    .locator('.record-card')
    .filter({ hasText: Number(weight).toLocaleString('en', { minimumFractionDigits: 2 }) })
  await expect(card).toHaveCount(1)
  // The application needs two steps of the sandbox until it is approved and moves to the tab 已完成.
  await advanceSandbox(page, phone)
  await advanceSandbox(page, phone)
  // An approved application can't be changed.
  await topPage(page).getByRole('tab', { name: '已完成' }).click()
  await expect(card.getByText('已通过')).toBeVisible()
  await card.getByRole('button', { name: '申请详情' }).click()
  await expect(topPage(page).getByLabel('申请出库数量')).toHaveValue(weight)
  await expect(topPage(page).getByRole('button', { name: '提交' })).toHaveCount(0)
  // A refused application still shows its quantity, although its receipts are available again.
  await page.goBack()
  await topPage(page).locator('.record-card').filter({ hasText: '已驳回' }).getByRole('button', { name: '申请详情' }).click()
  // The pattern accepts a value such as 1200.00 and rejects an empty field and 0.00.
  await expect(topPage(page).getByLabel('申请出库数量')).toHaveValue(/^[1-9]\d*\.\d\d$/)
})

test('a bill whose proof was sent from another phone can’t be paid again, unless the proof is refused', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, '/pages-bank/cost-compute/cost-list')
  const bill = topPage(page).locator('.record-card').filter({ hasText: '待支付' }).first()
  // The first element of the match is the whole number. The variable has the name of the request's
  // field, so it can go into the data below as it is.
  const [grainBankSettlementId] = /JS\d+/.exec((await bill.textContent()) ?? '')!
  await bill.getByRole('button', { name: '支付' }).click()
  const submit = topPage(page).getByRole('button', { name: '提交' })
  await expect(submit).toBeVisible()

  const token = await page.evaluate(() => JSON.parse(localStorage.token))
  // The amount of 1 does not match the bill, so the sandbox will refuse this proof.
  const data = { grainBankSettlementId, settledAmount: '1', transferImageList: ['1'] }
  // Saves a proof without using the open page, then reloads it. With a proof under examination,
  // the form must be locked: the amount can't be edited and the button to submit is gone.
  async function sendProofFromAnotherPhone() {
    await page.request.post('/gw/order-center/api/grainBank/transferAccountInfo/save', { data, headers: { 'X-access-token': token } })
    await page.reload()
    await expect(topPage(page).getByLabel('付款金额')).toBeDisabled()
    await expect(submit).toHaveCount(0)
  }
  await sendProofFromAnotherPhone()

  // The refusal unlocks the form again, together with the reason.
  await advanceSandbox(page, phone)
  await page.reload()
  await expect(topPage(page).getByText('付款金额与结算单金额不一致')).toBeVisible()
  await expect(submit).toBeVisible()

  // The form must also be open for a new proof when it is entered from the list, where the button
  // of a refused bill is now called 支付详情.
  await open(page, '/pages-bank/cost-compute/cost-list')
  await topPage(page).locator('.record-card').filter({ hasText: grainBankSettlementId }).getByRole('button', { name: '支付详情' }).click()
  await expect(submit).toBeVisible()
  // A new proof after the refusal has to lock the form once more.
  await sendProofFromAnotherPhone()
})

test('a farmer signs the quality of the grain as the depot has corrected it, and the form keeps the remark', async ({ page }) => {
  await signIn(page)
  await open(page, '/pages-bank/warehousing-list/index')
  await tap(page, '确认签字')
  await topPage(page).getByLabel('备注').fill('水分请复核')
  // Registered after the form has loaded and the remark is typed, so the form still holds the old
  // quality. From now on, the server's reply contains a corrected level and an empty comment.
  await page.route('**/syntheticalEnterQuality/queryById', async (route) => {
    const response = await route.fetch()
    const reply = await response.json()
    // The status and headers of the real response are kept; the json option replaces its body.
    await route.fulfill({ response, json: { ...reply, data: { ...reply.data, level: '等外', comment: '' } } })
  })
  // The first tap must not sign. It finds the corrected level and shows it in a dialog, so the
  // farmer knows what the signature will cover.
  await tap(page, '签字确认')
  await expect(page.getByRole('dialog')).toContainText('等级：等外')
  await page.getByRole('dialog').getByRole('button').click()
  const signRequest = page.waitForRequest(/signConfirm/)
  await tap(page, '签字确认')
  // The signature carries the corrected level together with the typed remark. The empty comment
  // from the server must not overwrite it.
  expect((await signRequest).postDataJSON()).toMatchObject({ level: '等外', comment: '水分请复核' })
  await expectRoute(page, '/pages-bank/warehousing-list/index')
})
