// The price of stored grain is protected, from the question for a price to the money: bought while the price holds, signed,
// locked, renewed, exercised and settled, each once, also when an answer is lost.
import { expect } from '@playwright/test'
import type { Page } from '@playwright/test'
import {
  advanceSandbox,
  expectRoute,
  failNext,
  open,
  readAndSign,
  releaseDelayed,
  signAndReturn,
  signIn,
  tap,
  test,
  topPage,
} from './helpers'

const dialog = (page: Page) => page.getByRole('dialog').filter({ visible: true })
const record = (page: Page, text: string | RegExp) => topPage(page).getByRole('article').filter({ hasText: text }).first()

/** Signs every letter of one kind, some at once and some after reading them, and goes back. */
async function signLetters(page: Page, kind: string, number: string): Promise<void> {
  await page.getByRole('tab', { name: kind }).click()
  const letter = topPage(page).getByRole('article').filter({ hasText: number })
  await letter.getByRole('button', { name: '去签署' }).click()
  // Some letters are read first.
  if (/^(数量|结算)/.test(kind)) await readAndSign(page, number)
  else await signAndReturn(page)
  await expectRoute(page, '/pages-kestrova/sign/index')
  await expect(letter).toHaveCount(0)
}

/** The group's people have done their part; the contract is looked at again. */
async function goOn(page: Page, phone: string): Promise<void> {
  await tap(page, '返回首页')
  await expectRoute(page, '/pages-kestrova/contract-list')
  await advanceSandbox(page, phone)
  await page.reload()
}

const shownNumber = async (page: Page, label: string) => {
  await tap(page, '查看详情')
  const text = await topPage(page).locator('.card-item').filter({ hasText: label }).innerText()
  await page.goBack()
  return text.replace(/\s/g, '').replace(label, '')
}

test('a protection lives from the enquiry to the settlement', async ({ page }) => {
  test.slow()
  const phone = await signIn(page)
  await page.goto('/')
  await page.getByRole('button', { name: 'Kestrova' }).click()
  await tap(page, /^贸易合同详情/)
  await expect(topPage(page)).toContainText('约定价格')
  await tap(page, /^申请/)

  // Only what can be asked for is asked for, and a price that isn't taken is withdrawn.
  await tap(page, /^期货$/)
  await topPage(page).getByLabel('申购数量').fill('15')
  await expect(topPage(page).getByText('申购数量需为10的整数倍的数值')).toBeVisible()
  await topPage(page).getByLabel('申购数量').fill('130')
  await topPage(page).getByLabel('申购价格').fill('4000')
  await tap(page, /^剩余30天/)
  await tap(page, '询 价')
  await expect(dialog(page)).toContainText('询价异常请联系管理员')
  await dialog(page).getByRole('button').click()
  await topPage(page).getByLabel('申购价格').fill('2300')
  const withdrawn = page.waitForRequest('**/invalidInquiry')
  await tap(page, '询 价')
  await expect(topPage(page).getByRole('button', { name: '确认申购' })).toBeVisible()
  await tap(page, '重新询价')
  await withdrawn
  await expect(topPage(page).getByLabel('申购数量')).toHaveValue('130')

  // The protection is bought once, though nobody heard the answer.
  await tap(page, '询 价')
  await failNext(page, phone, { match: 'createSubscribe', effect: 'loseResponse' })
  await tap(page, '确认申购')
  await expect(topPage(page)).toContainText('申购申请提交成功')
  await expect(topPage(page)).toContainText('保证金总金额 = 保证金x申购数量')
  const bought = await shownNumber(page, '申购编号')
  await goOn(page, phone)
  const cards = topPage(page)
    .locator('.subscriptions__row > button')
    .filter({ hasText: /数量\(吨\)130/ })
  await expect(cards).toHaveCount(1)
  await cards.click()
  await expect(topPage(page)).toContainText('还有2份确认函待签署，签署后生效')
  await record(page, '已申购').getByRole('button', { name: '签署' }).click()
  await signLetters(page, '价格确认函', bought)
  await signLetters(page, '数量确认函', bought)
  await page.goBack()

  // The price is locked for a renewal, and what it brought pays some of the new margin.
  await expect(record(page, '已生效')).toContainText('申购 130 吨')
  await expect(topPage(page).locator('.protection-summary')).toContainText('130吨')
  await tap(page, /^续期$/)
  await topPage(page).getByLabel('期货点价价格').fill('2230')
  await tap(page, '确认续期')
  await expect(topPage(page)).toContainText('请收到锁价通知后继续操作续期')
  const locked = await shownNumber(page, '续期编号').then(async () => {
    await goOn(page, phone)
    await record(page, '已锁价').getByRole('button', { name: '签署' }).click()
    await page.getByRole('tab', { name: '价差确认函' }).click()
    return topPage(page).getByRole('article').filter({ hasText: '2,230.00' }).getByRole('button').first().innerText()
  })
  await signLetters(page, '价差确认函', locked)
  await page.goBack()
  await tap(page, '继续操作续期')
  await tap(page, '询 价')
  await expect(topPage(page)).toContainText(/本次抵扣\[[1-9]/)
  await tap(page, '确认申购')
  await expect(topPage(page)).toContainText('续期结果会通过短信通知您')
  await goOn(page, phone)
  await record(page, '已申购').getByRole('button', { name: '签署' }).click()
  const renewed = await topPage(page).getByRole('article').filter({ hasText: '130' }).getByRole('button').first().innerText()
  await signLetters(page, '价格确认函', renewed)
  await signLetters(page, '数量确认函', renewed)
  await page.goBack()

  // A lock has a ceiling; a refused one changes nothing and can be tried again.
  await tap(page, /^锁价$/)
  await topPage(page).getByLabel('期货点价价格').fill('2300.01')
  await expect(topPage(page).getByRole('button', { name: '确认锁价' })).toBeDisabled()
  await expect(page.getByRole('status').filter({ hasText: '期货点价价格最高可录入' })).toHaveCount(1)
  await topPage(page).getByLabel('期货点价价格').fill('2300')
  await failNext(page, phone, { match: 'createPriceLock', message: '粮食已质押，解押后才能办理' })
  await tap(page, '确认锁价')
  await expect(topPage(page)).toContainText('锁价失败')
  await expect(topPage(page)).toContainText('粮食已质押')
  await tap(page, '重新锁价')
  await expectRoute(page, '/pages-kestrova/contract-list')
  await tap(page, /^锁价$/)
  await topPage(page).getByLabel('期货点价价格').fill('2240')
  await tap(page, '确认锁价')
  await expect(topPage(page)).toContainText('锁价申请提交成功')
  const lockNumber = await shownNumber(page, '锁价编号')
  // What buys, locks or settles as it opens doesn't do so again.
  await page.reload()
  await expect(topPage(page)).not.toHaveAttribute('data-route', '/pages-kestrova/lock/result')
  await advanceSandbox(page, phone)
  await open(page, '/pages-kestrova/contract-list')
  await record(page, '已锁价').getByRole('button', { name: '签署' }).click()
  await signLetters(page, '价差确认函', lockNumber)
  await page.goBack()

  // The settlement waits for the spot price, which an adviser puts in.
  await tap(page, /^结算$/)
  await tap(page, '点击获取价格')
  await expect(page.getByText('已通知业务顾问维护【当期现货价格】')).toBeVisible()
  await expect(topPage(page).getByRole('button', { name: '确认结算' })).toBeDisabled()
  await advanceSandbox(page, phone)
  await tap(page, '点击获取价格')
  await expect(topPage(page).locator(':focus')).toHaveText(/^当期现货价格.*\d/)
  const total = (
    await topPage(page)
      .getByText(/^预计结算总金额/)
      .locator('b')
      .innerText()
  ).trim()
  await tap(page, '确认结算')
  await expect(topPage(page)).toContainText('结算申请已提交')
  await expect(topPage(page)).toContainText(total)
  const settled = await shownNumber(page, '结算编号')
  await goOn(page, phone)
  await record(page, '结算中').getByRole('button', { name: '签署' }).click()
  // Other letters wait too; the one that was meant is in front.
  await expect(page.getByRole('tab', { name: '结算确认函' })).toHaveAttribute('aria-selected', 'true')
  await signLetters(page, '结算确认函', settled)
  await page.goBack()
  await expect(record(page, '结算 130 吨')).toContainText('已完结')
  await expect(record(page, '结算 130 吨').getByRole('button', { name: '签署' })).toHaveCount(0)
})

test('whoever leaves while a protection is being bought hears how it ends, and buys nothing twice', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, '/pages-kestrova/home')
  await tap(page, /^贸易合同详情/)
  await tap(page, /^申请/)
  await tap(page, /^期货$/)
  await topPage(page).getByLabel('申购数量').fill('20')
  await topPage(page).getByLabel('申购价格').fill('2300')
  await tap(page, /^剩余30天/)
  await tap(page, '询 价')
  await failNext(page, phone, { match: 'createSubscribe', effect: 'delay' })
  // Leaving before the request is sent would cancel it.
  const sent = page.waitForRequest(/createSubscribe/)
  await tap(page, '确认申购')
  await expect(topPage(page)).toContainText('正在提交申请')
  await sent
  await page.goBack()
  await tap(page, '询 价')
  await expect(dialog(page)).toContainText('上一次办理还没有结果')
  await dialog(page).getByRole('button').click()
  await releaseDelayed(page, phone)
  await expect(page.getByText('申购成功')).toBeVisible()
  await expect(topPage(page).getByLabel('申购数量')).toHaveValue('')
})

test('an exercise is confirmed only at the prices that its estimate is for', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, '/pages-kestrova/home')
  await expect(
    topPage(page)
      .getByRole('button', { name: /^贸易合同详情/ })
      .first(),
  ).toBeVisible()
  // What runs is there without the terms of its contract.
  await failNext(page, phone, { match: 'kestrovaFirst' })
  await tap(page, /^贸易合同详情/)
  await tap(page, /^行权$/)
  const confirm = topPage(page).getByRole('button', { name: '确认行权' })
  await topPage(page).getByLabel('期货点价价格').fill('2250')
  await tap(page, '点击获取价格')
  await expect(page.getByText('已通知业务顾问维护')).toBeVisible()
  await advanceSandbox(page, phone)
  await tap(page, '点击获取价格')
  await expect(confirm).toBeEnabled()

  await topPage(page).getByLabel('期货点价价格').fill('2240')
  await expect(confirm).toBeDisabled()
  await expect(confirm).toBeEnabled()
  await failNext(page, phone, { match: 'querySubscribePowerInfo', message: '暂时不能估价' })
  await topPage(page).getByLabel('期货点价价格').fill('2230')
  await expect(topPage(page).getByText('暂时不能估价')).toBeVisible()
  await expect(confirm).toBeDisabled()
  await topPage(page).getByLabel('期货点价价格').fill('2235')
  await expect(confirm).toBeEnabled()
  await confirm.click()
  await expect(topPage(page)).toContainText('行权申请已提交')
  await tap(page, '返回首页')
  await expect(record(page, '行权')).toContainText('锁价中')
  await expect(topPage(page).getByRole('button', { name: '行权', exact: true })).toHaveCount(0)
})

test('grain whose price was locked is protected again, on what the lock has brought', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, '/pages-kestrova/home')
  await tap(page, /^贸易合同详情/)
  const second = topPage(page).locator('.subscriptions__row > button').nth(1)
  await second.click()
  // Its records come with it.
  await expect(second).toHaveAttribute('aria-pressed', 'true')
  const locked = record(page, '锁价')
  const tonnes = (await locked.getByRole('heading').innerText()).replace(/\D/g, '')
  await locked.getByRole('button', { name: '重新申购' }).click()
  await expectRoute(page, '/pages-kestrova/apply/reApply')
  // Nothing but the price and the day is asked again.
  await expect(topPage(page).getByRole('button', { name: '申购数量' })).toContainText(tonnes)
  await tap(page, '询 价')
  await expect(topPage(page)).toContainText(/本次抵扣\[[1-9]/)
  // A refusal leads back to where the next try begins.
  await failNext(page, phone, { match: 'createSubscribe' })
  await tap(page, '确认申购')
  await expect(topPage(page)).toContainText('申购发起失败')
  await tap(page, '重新申购')
  await expectRoute(page, '/pages-kestrova/contract-list')
  await locked.getByRole('button', { name: '重新申购' }).click()
  await tap(page, '询 价')
  await tap(page, '确认申购')
  await expect(topPage(page)).toContainText('申购申请提交成功')
  await goOn(page, phone)
  await expect(record(page, '重新申购')).toContainText(`${tonnes} 吨`)
  await expect(record(page, '重新申购')).toContainText('已申购')
})

test('a protection is bought once, though the app was closed before the answer came', async ({ page }) => {
  await signIn(page)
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
  const bought = new Promise<void>((resolve) =>
    page.route('**/createSubscribe', async (route) => {
      await route.fetch()
      resolve()
    }),
  )
  await apply()
  await bought
  await page.reload()

  const sent: string[] = []
  page.on('request', (request) => request.url().includes('createSubscribe') && sent.push(request.url()))
  await apply()
  await expect(dialog(page)).toContainText('您刚刚提交过同样的申购')
  await dialog(page).getByRole('button', { name: '不用了' }).click()
  await expect(topPage(page)).toContainText('申购申请提交成功')
  expect(sent).toEqual([])
})

test('margin that is due is told with its deadline, once the answer is there', async ({ page }) => {
  await signIn(page)
  await open(page, '/pages-kestrova/home')
  await tap(page, /^贸易合同详情/)
  await tap(page, /^卖粮 黄大豆/)
  await page.route('**/querySubscribeDetailInfo', (route) => route.abort())
  await topPage(page).locator('.subscriptions__row > button').nth(2).click()
  const unknown = topPage(page).getByRole('button', { name: /^暂时查不到有没有待补缴的保证金/ })
  await expect(unknown).toBeVisible()
  await page.unrouteAll()
  await unknown.click()
  await expect(topPage(page).getByText(/待补缴保证金 2,040.00 元，请在.+前补齐/)).toBeVisible()
})
