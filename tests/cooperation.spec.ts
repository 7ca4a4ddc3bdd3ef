import { expect } from '@playwright/test'
import { advanceSandbox, choose, expectRoute, failNext, open, readAndSign, signIn, tap, test, topPage } from './helpers'

test('a farmer applies for cooperation, is refused nothing that was typed, signs, and sees it in force', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, '/pages-bank/serviceContract/index')
  await tap(page, '申请合作')
  await tap(page, '申请')
  await expect(topPage(page).getByText('请选择平台公司').last()).toBeVisible()

  await tap(page, '请选择平台公司')
  await page.getByRole('radio', { name: 'Varrow绥化公司' }).click()
  await page.getByRole('button', { name: '确定', exact: true }).click()
  await choose(page, '请选择粮食品名')
  await topPage(page).getByLabel('计划合作数量').fill('355')
  await topPage(page).getByRole('checkbox', { name: '代储' }).click()
  for (const period of ['请选择委托期限', '请选择进粮期限']) {
    await tap(page, period)
    const calendar = page.getByRole('dialog')
    const days = calendar.getByRole('gridcell', { disabled: false })
    await days.first().click()
    await calendar.getByRole('button', { name: '下个月' }).click()
    await days.first().click()
    await calendar.getByRole('button', { name: '确认' }).click()
  }
  // The backend has taken it, and its answer is lost in the night: it is found in the morning, and not sent again.
  await page.route('**/addOrSave', async (route) => {
    await route.fetch()
    await page.clock.setSystemTime(Date.now() + 86_400_000)
    await route.abort()
  })
  await tap(page, '申请')
  await expectRoute(page, '/pages-bank/cooperation/success')
  await page.clock.setSystemTime(Date.now())
  await tap(page, '查看我的申请')
  await expectRoute(page, '/pages-bank/serviceContract/index')

  await advanceSandbox(page, phone)
  await advanceSandbox(page, phone)
  await topPage(page).getByRole('tab', { name: '待签字' }).click()
  const card = topPage(page)
    .locator('.record-card')
    .filter({ hasText: /（吨）\s*355\b/ })
  await card.getByRole('button', { name: '签字' }).click()
  await readAndSign(page, '355吨')
  await expectRoute(page, '/pages-bank/serviceContract/index')
  await expect(card.getByText('待用印')).toBeVisible()
  await advanceSandbox(page, phone)
  await topPage(page).getByRole('tab', { name: '已生效' }).click()
  await expect(card).toHaveCount(1)
})

test('an application that is withdrawn says so, under its own title', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, '/pages-bank/cooperation-list/index')
  await tap(page, '查看详情')
  await tap(page, '撤销申请')
  await failNext(page, phone, { match: 'cancelApplication', effect: 'loseResponse' })
  await page.getByRole('dialog').getByRole('button', { name: '是', exact: true }).click()
  await expectRoute(page, '/pages-bank/cooperation/cancel-success')
  await expect(topPage(page).getByRole('heading', { name: '撤销成功', exact: true })).toBeVisible()
  await page.goBack()
  await expect(topPage(page).getByRole('heading', { name: '合作申请详情' })).toBeVisible()
  await expect(topPage(page).getByRole('button', { name: '撤销申请' })).toHaveCount(0)
})

test('the way to customer service lies on no button, wherever the list comes to rest', async ({ page }) => {
  await signIn(page)
  await open(page, '/pages-bank/cooperation-list/index')
  const float = topPage(page).getByRole('button', { name: '点击咨询' })
  const details = topPage(page).getByRole('button', { name: '查看详情' })
  await expect(details.nth(3)).toBeVisible()
  // The list is scrolled until one of the buttons would lie under the one that floats.
  const place = (await float.boundingBox())!.y
  await details.nth(3).evaluate((button, y) => {
    const list = [...document.querySelectorAll('.page--top *')].find(
      (one) => one.contains(button) && one.scrollHeight > one.clientHeight + 50,
    )!
    list.scrollTop += button.getBoundingClientRect().top - y - 20
  }, place)
  await expect
    .poll(async () => {
      const [one, other] = await Promise.all([float.boundingBox(), details.nth(3).boundingBox()])
      return one!.y + one!.height <= other!.y || one!.y >= other!.y + other!.height
    })
    .toBe(true)
})
