/*
 * Adds, scans and removes bank cards through the app's pages, while chosen requests to the backend
 * fail, are delayed or lose their response. Each test signs in first and keeps the phone number,
 * because the helpers need it to fetch the SMS code and to pick the user whose next request is
 * disturbed. Such a disturbance has to be set up right before the click that sends the request.
 * The first test follows one card from the scan to its removal, and the second covers changes of
 * the bank, a passbook and a correction during a request.
 */
import { expect, test } from '@playwright/test'
import type { Page } from '@playwright/test'
import { expectRoute, failNextRequest, open, releaseDelayedRequests, signIn, fetchSmsCode, topPage } from './helpers'

async function scanCard(page: Page): Promise<void> {
  // The wait for the file chooser starts before the click that opens it, or the event could be
  // missed.
  const fileChooser = page.waitForEvent('filechooser')
  await topPage(page).getByRole('button', { name: '拍照识别' }).click()
  await (await fileChooser).setFiles('sandbox/documents/bankCard.png')
}

test('a farmer scans a bank card, adds it with an SMS code, and removes it again, although both responses are lost', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, '/pages-my/bank/index')
  const cards = topPage(page).locator('.bank-card')
  await expect(cards).toHaveCount(2)
  await topPage(page).getByText('添加银行卡').last().click()

  await scanCard(page)
  await expect(topPage(page).getByText('中国农业银行')).toBeVisible()
  await expect(topPage(page).getByLabel('银行卡号')).toHaveValue(/^\d{19}$/)

  await topPage(page).getByText('点击选择开户行网点名称').click()
  await topPage(page).getByPlaceholder('输入要搜索的开户行网点名称').fill('双城')
  await topPage(page).getByRole('button', { name: '搜索' }).click()
  await topPage(page).getByText('中国农业银行哈尔滨双城支行').click()
  await expect(topPage(page).getByText('中国农业银行哈尔滨双城支行')).toBeVisible()

  // Selecting the same bank again keeps the branch.
  const chooseBank = async (name: string) => {
    // The name of the branch contains the name of the bank, so without an exact match this would
    // find both texts and fail.
    await topPage(page).getByText('中国农业银行', { exact: true }).click()
    await topPage(page).getByText(name, { exact: true }).click()
    // The check of the branch that follows is only meaningful once the form is open again.
    await expectRoute(page, '/pages-my/bank/bank-card-add')
  }
  await chooseBank('中国农业银行')
  await expect(topPage(page).getByText('中国农业银行哈尔滨双城支行')).toBeVisible()

  await topPage(page).getByLabel('预留手机').fill(phone)
  await topPage(page).getByText('下一步').click()
  await page.getByRole('button', { name: '获取验证码' }).click()
  // The countdown on the button shows that a code was requested, so the later fetch can find one.
  await expect(page.getByRole('button', { name: '获取验证码' })).toHaveText(/\d s/)
  // A locator is evaluated anew at each use, so this one serves the code, the removal and both
  // success messages.
  const confirm = page.getByRole('button', { name: '确定' })
  await page.getByPlaceholder('请输入验证码').fill('000000')
  await confirm.click()
  await expect(page.getByText('校验失败,请确认验证码是否正确')).toBeVisible()
  await page.getByPlaceholder('请输入验证码').fill(await fetchSmsCode(page, phone))
  // The backend still creates the card, and only its answer is lost. The app has to find that out
  // and report success.
  await failNextRequest(page, phone, { match: 'bankcard4Mate/create', effect: 'loseResponse' })
  await confirm.click()
  await expect(page.getByText('恭喜，银行卡添加成功')).toBeVisible()
  await confirm.click()
  // Two cards plus one makes three. A card created again after the lost response would make four.
  await expect(cards).toHaveCount(3)

  await cards.last().click()
  await topPage(page).getByText('解绑银行卡').click()
  // The removal is carried out as well although its answer is lost, so the app must not report a
  // failure.
  await failNextRequest(page, phone, { match: 'bank/remove', effect: 'loseResponse' })
  await confirm.click()
  await expect(page.getByText('银行卡解绑成功')).toBeVisible()
  await confirm.click()
  await expect(cards).toHaveCount(2)
  // There is no page to go back to, so the app shows a button for the home page.
  await expect(topPage(page).getByRole('button', { name: '回到首页' })).toBeVisible()
})

test('selecting another bank clears the branch, and a passbook needs no branch', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, '/pages-my/bank/bank-card-add')
  const choose = async (field: string, name: string) => {
    await topPage(page).getByText(field, { exact: true }).click()
    await topPage(page).getByText(name, { exact: true }).click()
  }
  await choose('点击选择银行名称', '招商银行')
  await choose('点击选择开户行网点名称', '招商银行哈尔滨双城支行')
  await expect(topPage(page).getByText('招商银行哈尔滨双城支行')).toBeVisible()
  await choose('招商银行', '兴业银行')
  // This is also a check: the placeholder can be clicked only if the change of the bank has
  // cleared the previous branch.
  await choose('点击选择开户行网点名称', '兴业银行哈尔滨双城支行')
  // Scanning a card of another bank clears the selected branch, as selecting another bank does.
  await scanCard(page)
  await expect(topPage(page).getByText('中国农业银行')).toBeVisible()
  await expect(topPage(page).getByText('点击选择开户行网点名称')).toBeVisible()

  await topPage(page).getByText('我绑定不上/仅有存折').click()
  await topPage(page).getByLabel('卡号/存折号').fill('600123456789')
  await topPage(page).getByText('下一步').click()
  // The number has been entered only once so far, so the form must not continue to the SMS code.
  await expect(page.getByText('请检查两次输入卡号/存折号是否正确')).toBeVisible()
  await topPage(page).getByLabel('确认卡号').fill('600123456789')
  await topPage(page).getByLabel('所属银行').fill('双城农商行')
  await topPage(page).getByLabel('手机号').fill(phone)
  await topPage(page).getByText('下一步').click()
  await page.getByRole('button', { name: '获取验证码' }).click()
  await expect(page.getByRole('button', { name: '获取验证码' })).toHaveText(/\d s/)
  const code = await fetchSmsCode(page, phone)
  await page.getByPlaceholder('请输入验证码').fill(code)
  await failNextRequest(page, phone, { match: 'bank/create', message: '账户状态异常' })
  await page.getByRole('button', { name: '确定' }).click()
  await page.getByRole('dialog').filter({ hasText: '账户状态异常' }).getByRole('button').click()
  await topPage(page).getByText('下一步').click()
  // The rejected request leaves the code in its field, so the user doesn't have to ask for a new
  // one.
  await expect(page.getByPlaceholder('请输入验证码')).toHaveValue(code)
  // The user goes back during the request and corrects the number. The message must not be about the corrected number.
  await failNextRequest(page, phone, { match: 'bank/create', effect: 'delay' })
  // Waiting for the request together with the click ensures that the old number has been sent
  // before the user goes back.
  await Promise.all([page.waitForRequest(/bank\/create/), page.getByRole('button', { name: '确定' }).click()])
  await page.goBack()
  await topPage(page).getByLabel('卡号/存折号').fill('600123456788')
  // The answer is held back until the number has been edited. It belongs to the number ending in
  // 6789, while the field now ends in 6788, and the message has to tell them apart.
  await releaseDelayedRequests(page, phone)
  await expect(page.getByText('尾号6789的银行卡已经绑定。您现在填写的卡号还没有绑定。')).toBeVisible()
  await open(page, '/pages-my/bank/index')
  await expect(topPage(page).getByText('双城农商行')).toBeVisible()

  // For a payment, the farmer has to choose the branch of the bank whose name they have typed.
  await open(page, '/pages-reservation/reservation-create')
  await topPage(page).getByRole('button', { name: '点击选择银行卡' }).click()
  await page.getByRole('dialog').getByText('双城农商行').click()
  await page.getByRole('dialog').getByRole('button', { name: '确认' }).click()
  // The bank of the passbook was typed in without a branch, so the app leads to the edit page
  // before the payment can use it.
  await page.getByRole('button', { name: '去补充' }).click()
  await expectRoute(page, '/pages-my/bank/bank-card-edit')
  await expect(topPage(page).getByText('双城农商行')).toBeVisible()
})
