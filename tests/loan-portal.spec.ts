/*
 * Checks what the loan portal and the loan records show to a signed-in farmer, to a guest, and to
 * a guest who signs in while requests fail. Tests that steer the sandbox keep the phone number
 * from signIn and pass it on, so that the simulated steps concern their own user. The overdue
 * amount is read from the portal and then looked for in the records, which ties the two pages
 * together. Failures are set up just before the step that they should hit, and removed or released
 * before the test goes on.
 */
import { expect } from '@playwright/test'
import {
  advanceSandbox,
  expectRoute,
  failNextRequest,
  freshPhone,
  open,
  releaseDelayedRequests,
  signIn,
  signInByCode,
  tap,
  test,
  topPage,
} from './helpers'

test('a farmer sees the overdue amount first, reads how to repay, and finds the loan closed after repaying at the bank', async ({
  page,
}) => {
  const phone = await signIn(page)
  await open(page, '/pages-loan/index')
  const debts = topPage(page).locator('.portal-owed')
  await expect(debts.getByRole('radio', { name: '逾期本金' })).toBeChecked()
  const overdueAmount = (await debts.locator('.figure').textContent())!.trim()
  // An amount such as ￥1,200.00 passes, but ￥0.00 or the placeholder ￥-- doesn't. Otherwise the
  // comparison with the loan card could succeed without any debt.
  expect(overdueAmount).toMatch(/^￥[1-9]/)

  await tap(page, '去还款')
  const loan = topPage(page).locator('.loan-card').filter({ hasText: '借款已逾期，请尽快还款' })
  await expect(loan).toContainText(`待还本金${overdueAmount}`)
  await loan.getByRole('button', { name: '借款详情' }).click()
  await expectRoute(page, '/pages-loan/loanRecord/details')
  await expect(topPage(page).getByText('借款已逾期，请尽快还款')).toBeVisible()
  await tap(page, '展开')
  await expect(topPage(page).getByText('质押中').first()).toBeVisible()
  await tap(page, '还 款')
  await expect(topPage(page).getByRole('img', { name: '如何还款' })).toBeVisible()

  // The sandbox simulates two repayments, which together close the loan.
  for (let repayment = 0; repayment < 2; repayment++) await advanceSandbox(page, phone, 6)
  await page.goBack()
  await expect(topPage(page).getByText('借款已结清')).toBeVisible()
  await page.goBack()
  await expectRoute(page, '/pages-loan/loanRecord/index')
  await expect(topPage(page).getByText('借款已逾期，请尽快还款')).toHaveCount(0)
})

test('in January a farmer still finds last autumn’s loans, and can’t repay a loan that was never paid out', async ({ page }) => {
  await signIn(page)
  // Months count from 0, so this is 5 January of next year. The time is set before the records
  // open, so that they already choose their period by the new date.
  await page.clock.setFixedTime(new Date(new Date().getFullYear() + 1, 0, 5))
  await open(page, '/pages-loan/loanRecord/index')
  await expect(topPage(page).locator('.loan-card').first()).toContainText('已逾期')
  await topPage(page).getByRole('tab', { name: '未放款' }).click()
  await topPage(page).locator('.loan-card').filter({ hasText: '已放弃' }).getByRole('button', { name: '借款详情' }).click()
  await expect(topPage(page)).toContainText('申请金额')
  await expect(topPage(page).getByRole('button', { name: '还 款' })).toHaveCount(0)
})

test('a guest sees the loan products but no amounts', async ({ page }) => {
  await open(page, '/pages-loan/index')
  await expect(topPage(page).getByText('￥******')).toBeVisible()
  await tap(page, '申请额度')
  await page.getByRole('dialog').getByRole('button', { name: '取消' }).click()
  await expect(page.getByRole('dialog')).toHaveCount(0)
  // Refusing to sign in leaves the portal open.
  await topPage(page).getByRole('radio', { name: 'Marloft' }).click()
  await expect(topPage(page).getByText('粮食代采贷')).toBeVisible()
  await expect(topPage(page).getByText('仓单质押贷')).toBeHidden()
  // The filter finds all cards that show its name, also those of other product types.
  await topPage(page).getByRole('radio', { name: 'Cobbrin' }).click()
  await expect(topPage(page).getByText('动态库存贷')).toBeVisible()
})

test('a guest who signs in while the connection is bad doesn’t read that they owe nothing', async ({ page }) => {
  await open(page, '/pages-loan/index')
  await tap(page, '登录后查看')
  await page.getByRole('dialog').getByRole('button', { name: '去登录' }).click()
  await signInByCode(page, freshPhone())
  const person = topPage(page).getByRole('listitem').first().getByRole('button')
  await expect(person).toBeVisible()
  // Blocked only once the person can be chosen, so that signing in still works and just the
  // loading of the personal data fails. The portal must then show ￥-- and not an amount of zero.
  await page.route(/getCurrentUserPersonal/, (route) => route.abort())
  await person.click()
  await expect(topPage(page).getByText('没有更新：网络连接不上')).toBeVisible()
  await expect(topPage(page).getByText('￥--')).toBeVisible()
  await page.unrouteAll()
  // The products of the guest are still visible. Their buttons work as soon as the connection is back.
  await tap(page, '申请额度')
  await expect(topPage(page).getByText(/^￥[1-9]/)).toBeVisible()
})

test('a tap that comes before the page knows the user’s loans waits, and then opens them', async ({ page }) => {
  const phone = await signIn(page)
  await page.goto('/')
  // Set up before the portal opens, so that the portal doesn't know the user's loans yet when the
  // tap comes. The spinner shows that the tap is waiting, and the records may open only after the
  // release.
  await failNextRequest(page, phone, { match: 'user/isOpend', effect: 'delay' })
  await open(page, '/pages-loan/index')
  await tap(page, '去还款')
  await expect(page.locator('.spinner')).toBeVisible()
  await releaseDelayedRequests(page, phone)
  await expectRoute(page, '/pages-loan/loanRecord/index')
})
