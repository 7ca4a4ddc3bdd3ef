// Price protection for stored grain, from the request for a price to the settlement. No step happens twice, even if a response is lost.
import { expect } from '@playwright/test'
import type { Page } from '@playwright/test'
import {
  advanceSandbox,
  expectRoute,
  failNextRequest,
  open,
  readAndSign,
  releaseDelayedRequests,
  signAndReturn,
  signIn,
  tap,
  test,
  topPage,
} from './helpers'

/**
 * Hidden dialogs may stay in the DOM. Without the filter they would match too, and Playwright
 * refuses to act on a locator with several matches.
 */
const dialog = (page: Page) => page.getByRole('dialog').filter({ visible: true })
/**
 * The locator is evaluated at each use, so a card found by its status stops matching when the
 * status changes. If several cards contain the text, the topmost is taken.
 */
const recordCard = (page: Page, text: string | RegExp) => topPage(page).getByRole('article').filter({ hasText: text }).first()

/** Signs the confirmation letter of this kind that contains `number`, and returns to the list of letters. */
async function signLetter(page: Page, kind: string, number: string): Promise<void> {
  // `kind` is the exact wording of the tab, and its first characters also decide below which way
  // of signing is used. `number` has to occur in a single letter of the tab, or the click fails
  // because of several matches.
  await page.getByRole('tab', { name: kind }).click()
  const letter = topPage(page).getByRole('article').filter({ hasText: number })
  await letter.getByRole('button', { name: '去签署' }).click()
  // Letters about a quantity or a settlement open as a document first. The others open on the signing page.
  if (/^(数量|结算)/.test(kind)) await readAndSign(page, number)
  else await signAndReturn(page)
  await expectRoute(page, '/pages-kestrova/sign/index')
  // The locator searches the list again, so a count of 0 means that the signed letter has left it.
  await expect(letter).toHaveCount(0)
}

/** Lets the staff process the last step, and opens the contract again. */
async function returnAfterProcessing(page: Page, phone: string): Promise<void> {
  // Needs a result page, which has this button. The staff's steps run before the reload, so that
  // the reloaded contract shows their outcome.
  await tap(page, '返回首页')
  await expectRoute(page, '/pages-kestrova/contract-list')
  await advanceSandbox(page, phone)
  await page.reload()
}

/**
 * Opens the details from a result page, reads the row with this label and goes back, so that the
 * caller is still on the result page. Whitespace goes first, then the label: a row "申购编号", line
 * break, "A1" becomes "A1".
 */
const readNumber = async (page: Page, label: string) => {
  await tap(page, '查看详情')
  const text = await topPage(page).locator('.card-item').filter({ hasText: label }).innerText()
  await page.goBack()
  return text.replace(/\s/g, '').replace(label, '')
}

test('a farmer buys price protection, renews it, locks the price and settles it', async ({ page }) => {
  // Triples the timeout, because this test goes through the whole life of a protection.
  test.slow()
  const phone = await signIn(page)
  await page.goto('/')
  await page.getByRole('button', { name: 'Kestrova' }).click()
  await tap(page, /^贸易合同详情/)
  await expect(topPage(page)).toContainText('约定价格')
  await tap(page, /^申请/)

  // An invalid quantity or price gets no quote, and a quote that the farmer doesn't accept is withdrawn.
  await tap(page, /^期货$/)
  // 15 is not a multiple of 10 and is refused while still in the form. 130 is accepted.
  await topPage(page).getByLabel('申购数量').fill('15')
  await expect(topPage(page).getByText('申购数量需为10的整数倍的数值')).toBeVisible()
  await topPage(page).getByLabel('申购数量').fill('130')
  await topPage(page).getByLabel('申购价格').fill('4000')
  await tap(page, /^剩余30天/)
  await tap(page, '询 价')
  await expect(dialog(page)).toContainText('询价异常请联系管理员')
  await dialog(page).getByRole('button').click()
  await topPage(page).getByLabel('申购价格').fill('2300')
  // The listener is set up before the tap that withdraws the quote, since the request could be
  // sent before a later listener exists. Awaiting it below fails the test if the app drops the
  // quote without telling the backend.
  const withdrawal = page.waitForRequest('**/invalidInquiry')
  await tap(page, '询 价')
  await expect(topPage(page).getByRole('button', { name: '确认申购' })).toBeVisible()
  await tap(page, '重新询价')
  await withdrawal
  // The entries survive the withdrawal, so the next quote is requested without filling in the form
  // again.
  await expect(topPage(page).getByLabel('申购数量')).toHaveValue('130')

  // The response is lost, but the protection is bought only once.
  await tap(page, '询 价')
  // Set after the quote has been requested and before the purchase. The backend processes the
  // purchase and then the connection breaks, so the app has to find out for itself that it
  // succeeded.
  await failNextRequest(page, phone, { match: 'createSubscribe', effect: 'loseResponse' })
  await tap(page, '确认申购')
  await expect(topPage(page)).toContainText('申购申请提交成功')
  await expect(topPage(page)).toContainText('保证金总金额 = 保证金x申购数量')
  const purchaseNumber = await readNumber(page, '申购编号')
  await returnAfterProcessing(page, phone)
  // Matches the cards for 130 tonnes. If the lost response had led to a second purchase, there
  // would be two of them and the count below would fail.
  const purchasedCards = topPage(page)
    .locator('.subscriptions__row > button')
    .filter({ hasText: /数量\(吨\)130/ })
  await expect(purchasedCards).toHaveCount(1)
  await purchasedCards.click()
  // The two letters are the price letter and the quantity letter signed below. The card shows 已生效
  // after both.
  await expect(topPage(page)).toContainText('还有2份确认函待签署，签署后生效')
  await recordCard(page, '已申购').getByRole('button', { name: '签署' }).click()
  await signLetter(page, '价格确认函', purchaseNumber)
  await signLetter(page, '数量确认函', purchaseNumber)
  await page.goBack()

  // A renewal first locks the price. The profit of the old protection reduces the margin (deposit) for the new one.
  await expect(recordCard(page, '已生效')).toContainText('申购 130 吨')
  await expect(topPage(page).locator('.protection-summary')).toContainText('130吨')
  await tap(page, /^续期$/)
  await topPage(page).getByLabel('期货点价价格').fill('2230')
  await tap(page, '确认续期')
  await expect(topPage(page)).toContainText('请收到锁价通知后继续操作续期')
  // The number on the details page isn't what ends up here. After the staff's step, the callback
  // finds the letter by its price, 2230 shown as "2,230.00", and returns the text of its first
  // button. `signLetter` then finds the same letter by that text.
  const renewalLockNumber = await readNumber(page, '续期编号').then(async () => {
    await returnAfterProcessing(page, phone)
    await recordCard(page, '已锁价').getByRole('button', { name: '签署' }).click()
    await page.getByRole('tab', { name: '价差确认函' }).click()
    return topPage(page).getByRole('article').filter({ hasText: '2,230.00' }).getByRole('button').first().innerText()
  })
  await signLetter(page, '价差确认函', renewalLockNumber)
  await page.goBack()
  // The renewal resumes after the price lock is signed: a new quote and a new purchase follow,
  // with two more letters.
  await tap(page, '继续操作续期')
  await tap(page, '询 价')
  // The digit after the bracket must be 1 to 9, so a deduction of "[0.00" doesn't pass, nor does a
  // negative one.
  await expect(topPage(page)).toContainText(/本次抵扣\[[1-9]/)
  await tap(page, '确认申购')
  await expect(topPage(page)).toContainText('续期结果会通过短信通知您')
  await returnAfterProcessing(page, phone)
  await recordCard(page, '已申购').getByRole('button', { name: '签署' }).click()
  // Finds the new letter by its quantity. The lookarounds demand that no digit touches 130, so
  // 1300 or 2130 doesn't match. As above, the text of the first button serves as the number for
  // `signLetter`.
  const renewalNumber = await topPage(page)
    .getByRole('article')
    .filter({ hasText: /(?<!\d)130(?!\d)/ })
    .getByRole('button')
    .first()
    .innerText()
  await signLetter(page, '价格确认函', renewalNumber)
  await signLetter(page, '数量确认函', renewalNumber)
  await page.goBack()

  // A price lock has a maximum price. After a refusal, the farmer can try again.
  await tap(page, /^锁价$/)
  // One cent above the maximum: 2300.01 disables the button, and 2300 below is accepted.
  await topPage(page).getByLabel('期货点价价格').fill('2300.01')
  await expect(topPage(page).getByRole('button', { name: '确认锁价' })).toBeDisabled()
  // A count of 1 also fails if the same message is shown twice.
  await expect(page.getByRole('status').filter({ hasText: '期货点价价格最高可录入' })).toHaveCount(1)
  await topPage(page).getByLabel('期货点价价格').fill('2300')
  await failNextRequest(page, phone, { match: 'createPriceLock', message: '粮食已质押，解押后才能办理' })
  await tap(page, '确认锁价')
  await expect(topPage(page)).toContainText('锁价失败')
  await expect(topPage(page)).toContainText('粮食已质押')
  // The button leads back to the contract rather than sending the lock again, so the price has to
  // be entered anew. The refusal is used up, so the second attempt succeeds.
  await tap(page, '重新锁价')
  await expectRoute(page, '/pages-kestrova/contract-list')
  await tap(page, /^锁价$/)
  await topPage(page).getByLabel('期货点价价格').fill('2240')
  await tap(page, '确认锁价')
  await expect(topPage(page)).toContainText('锁价申请提交成功')
  // Read before the reload, which leaves the result page and with it the way to the details.
  const lockNumber = await readNumber(page, '锁价编号')
  // This page sends the price lock when it opens, so a reload must not open it again.
  await page.reload()
  await expect(topPage(page)).not.toHaveAttribute('data-route', '/pages-kestrova/lock/result')
  await advanceSandbox(page, phone)
  // `returnAfterProcessing` can't be used here, because its button is on the result page that the
  // reload has left.
  await open(page, '/pages-kestrova/contract-list')
  await recordCard(page, '已锁价').getByRole('button', { name: '签署' }).click()
  await signLetter(page, '价差确认函', lockNumber)
  await page.goBack()

  // The settlement needs the spot price, which an adviser has to enter.
  await tap(page, /^结算$/)
  // The first tap finds no price and notifies the adviser, so settling stays disabled.
  // `advanceSandbox` plays the adviser, and the second tap gets the price.
  await tap(page, '点击获取价格')
  await expect(page.getByText('已通知业务顾问维护【当期现货价格】')).toBeVisible()
  await expect(topPage(page).getByRole('button', { name: '确认结算' })).toBeDisabled()
  await advanceSandbox(page, phone)
  await tap(page, '点击获取价格')
  // The focus has to move to the spot price, and the pattern requires a digit after the label, so
  // an empty field doesn't pass.
  await expect(topPage(page).locator(':focus')).toHaveText(/^当期现货价格.*\d/)
  // Keeps the estimate from before the confirmation, to check that the result page states the same
  // total.
  const total = (
    await topPage(page)
      .getByText(/^预计结算总金额/)
      .locator('b')
      .innerText()
  ).trim()
  await tap(page, '确认结算')
  await expect(topPage(page)).toContainText('结算申请已提交')
  await expect(topPage(page)).toContainText(total)
  const settlementNumber = await readNumber(page, '结算编号')
  await returnAfterProcessing(page, phone)
  await recordCard(page, '结算中').getByRole('button', { name: '签署' }).click()
  // Letters of other kinds are unsigned too, but the tab with the settlement letter is selected.
  await expect(page.getByRole('tab', { name: '结算确认函' })).toHaveAttribute('aria-selected', 'true')
  await signLetter(page, '结算确认函', settlementNumber)
  await page.goBack()
  // The settlement covers all 130 tonnes. It counts as finished once its letter is signed, and
  // then offers nothing more to sign.
  await expect(recordCard(page, '结算 130 吨')).toContainText('已完结')
  await expect(recordCard(page, '结算 130 吨').getByRole('button', { name: '签署' })).toHaveCount(0)
})

test('a farmer who leaves the page during a purchase is told the result, and can’t buy twice', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, '/pages-kestrova/home')
  await tap(page, /^贸易合同详情/)
  await tap(page, /^申请/)
  await tap(page, /^期货$/)
  await topPage(page).getByLabel('申购数量').fill('20')
  await topPage(page).getByLabel('申购价格').fill('2300')
  await tap(page, /^剩余30天/)
  await tap(page, '询 价')
  // Holds back the purchase, not the quote requested just before, until `releaseDelayedRequests`
  // below.
  await failNextRequest(page, phone, { match: 'createSubscribe', effect: 'delay' })
  // Leaving before the request is sent would cancel it.
  const purchaseRequest = page.waitForRequest(/createSubscribe/)
  await tap(page, '确认申购')
  await expect(topPage(page)).toContainText('正在提交申请')
  await purchaseRequest
  // The form is left open with its entries, so a farmer could ask for a new quote at once. The
  // dialog blocks that while the first purchase has no result.
  await page.goBack()
  await tap(page, '询 价')
  await expect(dialog(page)).toContainText('上一次办理还没有结果')
  await dialog(page).getByRole('button').click()
  // Now the purchase completes, although its page has been left. The result has to be told on the
  // form instead.
  await releaseDelayedRequests(page, phone)
  await expect(page.getByText('先前的申购已经成功')).toBeVisible()
  // An emptied form keeps the farmer from repeating the purchase with the old entries.
  await expect(topPage(page).getByLabel('申购数量')).toHaveValue('')
})

test('a farmer can exercise a protection only after the estimate for the entered price has loaded', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, '/pages-kestrova/home')
  // Waits for the list first, so that the fault set below is left for the opening of the contract.
  await expect(
    topPage(page)
      .getByRole('button', { name: /^贸易合同详情/ })
      .first(),
  ).toBeVisible()
  // The protections are listed even if the terms of the contract can't be loaded.
  await failNextRequest(page, phone, { match: 'kestrovaFirst' })
  await tap(page, /^贸易合同详情/)
  await tap(page, /^行权$/)
  // Evaluated at each use, so the checks below see the current state of the button.
  const confirmButton = topPage(page).getByRole('button', { name: '确认行权' })
  await topPage(page).getByLabel('期货点价价格').fill('2250')
  await tap(page, '点击获取价格')
  await expect(page.getByText('已通知业务顾问维护')).toBeVisible()
  await advanceSandbox(page, phone)
  await tap(page, '点击获取价格')
  await expect(confirmButton).toBeEnabled()

  // An estimate for 2250 is already shown. While the one for 2240 is held back, the button has to
  // be disabled, or the farmer could confirm a price on the basis of the estimate for another.
  await failNextRequest(page, phone, { match: 'querySubscribePowerInfo', effect: 'delay' })
  await topPage(page).getByLabel('期货点价价格').fill('2240')
  await expect(confirmButton).toBeDisabled()
  await releaseDelayedRequests(page, phone)
  await expect(confirmButton).toBeEnabled()
  // A refused estimate also keeps the button disabled. Entering another price, 2235, requests a
  // new estimate, which gets through because the refusal is used up.
  await failNextRequest(page, phone, { match: 'querySubscribePowerInfo', message: '暂时不能估价' })
  await topPage(page).getByLabel('期货点价价格').fill('2230')
  await expect(topPage(page).getByText('暂时不能估价')).toBeVisible()
  await expect(confirmButton).toBeDisabled()
  await topPage(page).getByLabel('期货点价价格').fill('2235')
  await expect(confirmButton).toBeEnabled()
  await confirmButton.click()
  await expect(topPage(page)).toContainText('行权申请已提交')
  await tap(page, '返回首页')
  await expect(recordCard(page, '行权')).toContainText('锁价中')
  // `exact` matters because the name would otherwise match any button that contains 行权. The count
  // of 0 shows that the protection can't be exercised a second time.
  await expect(topPage(page).getByRole('button', { name: '行权', exact: true })).toHaveCount(0)
})

test('a farmer protects grain again after a price lock, and the gain reduces the margin', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, '/pages-kestrova/home')
  await tap(page, /^贸易合同详情/)
  // `nth` counts from 0, so this is the second protection.
  const secondProtection = topPage(page).locator('.subscriptions__row > button').nth(1)
  await secondProtection.click()
  // The list below shows the records of the selected protection.
  await expect(secondProtection).toHaveAttribute('aria-pressed', 'true')
  const lockRecord = recordCard(page, '锁价')
  // Keeps just the digits of the heading: "锁价 50 吨" becomes "50". This works as long as the
  // heading holds a single whole number.
  const tonnes = (await lockRecord.getByRole('heading').innerText()).replace(/\D/g, '')
  await lockRecord.getByRole('button', { name: '重新申购' }).click()
  await expectRoute(page, '/pages-kestrova/apply/reApply')
  // The quantity is fixed; the farmer chooses only the price and the date.
  await expect(topPage(page).getByRole('button', { name: '申购数量' })).toContainText(tonnes)
  await tap(page, '询 价')
  await expect(topPage(page)).toContainText(/本次抵扣\[[1-9]/)
  // After a refusal, the button returns to the contract, where the farmer can try again.
  await failNextRequest(page, phone, { match: 'createSubscribe' })
  await tap(page, '确认申购')
  await expect(topPage(page)).toContainText('申购发起失败')
  await tap(page, '重新申购')
  await expectRoute(page, '/pages-kestrova/contract-list')
  // The refused purchase has used nothing up: the same record still offers the button. The form
  // opens anew, so a new quote is needed before confirming.
  await lockRecord.getByRole('button', { name: '重新申购' }).click()
  await tap(page, '询 价')
  await tap(page, '确认申购')
  await expect(topPage(page)).toContainText('申购申请提交成功')
  await returnAfterProcessing(page, phone)
  await expect(recordCard(page, '重新申购')).toContainText(`${tonnes} 吨`)
  await expect(recordCard(page, '重新申购')).toContainText('已申购')
})

test('a protection is bought only once if the app closes before the response arrives', async ({ page }) => {
  await signIn(page)
  // Runs twice with identical entries, because the app is expected to recognise the second
  // purchase as the same one. It starts from the contract list and so doesn't depend on where the
  // page was before.
  const apply = async () => {
    await open(page, '/pages-kestrova/contract-list')
    await tap(page, /^卖粮 玉米/)
    await tap(page, /^申请/)
    await tap(page, /^期货$/)
    await topPage(page).getByLabel('申购数量').fill('30')
    await topPage(page).getByLabel('申购价格').fill('2300')
    await tap(page, /^剩余30天/)
    await tap(page, '询 价')
    await tap(page, '确认申购')
  }
  // The handler passes the request to the backend but doesn't fulfil the route, so the page gets
  // no response. The promise resolves once the backend has answered, which means that the purchase
  // has been processed.
  const purchase = new Promise<void>((resolve) =>
    page.route('**/createSubscribe', async (route) => {
      await route.fetch()
      resolve()
    }),
  )
  await apply()
  // Without this wait, the reload could come before the backend has processed the purchase, and
  // there would be nothing to repeat.
  await purchase
  await page.reload()

  // Collected from after the reload, so the first purchase isn't counted. The request event also
  // fires for intercepted requests, so a second purchase would show up although the route is still
  // in place.
  const sentRequests: string[] = []
  page.on('request', (request) => request.url().includes('createSubscribe') && sentRequests.push(request.url()))
  await apply()
  await expect(dialog(page)).toContainText('您刚刚提交过同样的申购')
  // Declining the repeat leads to the result of the first purchase, without sending another
  // request.
  await dialog(page).getByRole('button', { name: '不用了' }).click()
  await expect(topPage(page)).toContainText('申购申请提交成功')
  expect(sentRequests).toEqual([])
})

test('a farmer sees when a margin is due, and renews a protection after the spot price has changed', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, '/pages-kestrova/home')
  await tap(page, /^贸易合同详情/)
  await tap(page, /^卖粮 黄大豆/)
  // Each request for the details fails until the routes are removed, so the app can't tell whether
  // a margin is due. It has to say so and offer a retry, rather than show nothing.
  await page.route('**/querySubscribeDetailInfo', (route) => route.abort())
  await topPage(page).locator('.subscriptions__row > button').nth(2).click()
  const retryButton = topPage(page).getByRole('button', { name: /^暂时查不到有没有待补缴的保证金/ })
  await expect(retryButton).toBeVisible()
  // The route has to go before the retry, which would otherwise be aborted as well.
  await page.unrouteAll()
  await retryButton.click()
  await expect(topPage(page).getByText(/待补缴保证金 2,040.00 元，请在.+前补齐/)).toBeVisible()

  await topPage(page).locator('.subscriptions__row > button').first().click()
  await tap(page, /^续期$/)
  await tap(page, '点击获取价格')
  await expect(page.getByText('已通知业务顾问维护')).toBeVisible()
  await advanceSandbox(page, phone)
  await tap(page, '点击获取价格')
  // Set after the spot price has loaded, as if it had changed between loading and confirming.
  await failNextRequest(page, phone, { match: 'createPriceLock', message: '现货价格已更新，请重新获取' })
  await tap(page, '确认续期')
  await expect(topPage(page)).toContainText('现货价格已更新')
  await tap(page, '重新锁价')
  // The price has to be fetched again after the refusal. This time the adviser has already entered
  // one, so no `advanceSandbox` is needed.
  await tap(page, '点击获取价格')
  await tap(page, '确认续期')
  await expect(topPage(page)).toContainText('锁价申请提交成功')
})
