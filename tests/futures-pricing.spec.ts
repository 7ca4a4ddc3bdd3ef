// Grain that has arrived goes under a futures contract, gets its price there, and is settled at it.
import { expect, test } from '@playwright/test'
import type { Page } from '@playwright/test'
import { advance, expectRoute, failNext, open, readAndSign, signIn, tap, top } from './helpers'

const dialog = (page: Page) => page.getByRole('dialog').filter({ visible: true })
const confirm = (page: Page) => dialog(page).getByRole('button', { name: '确认', exact: true }).click()

test('delivered loads are signed for, priced once though the answer is lost, and settled', async ({ page }) => {
  await page.clock.install()
  // At some hours of the day the time to choose is nearly over, and the page says so.
  await page.addLocatorHandler(page.getByRole('dialog', { name: '预警提示' }), (warning) =>
    warning.getByRole('button', { name: '我知道了' }).click(),
  )
  const phone = await signIn(page)
  await open(page, '/pages-settlement/home/index')
  await top(page).getByRole('navigation').getByRole('button', { name: '我要结算' }).click()
  await top(page).getByText('选择结算方式').click()
  await dialog(page).getByRole('button', { name: '不再提示' }).click()

  const corn = top(page).locator('.car-choice', { hasText: '双城库-玉米' })
  await corn.getByRole('checkbox', { name: '全选' }).click()
  await tap(page, '选择结算方式')
  await top(page).getByRole('button', { name: '选 定 期货点价' }).click()

  await top(page)
    .getByRole('button', { name: /关联合约/ })
    .first()
    .click()
  await tap(page, '下一步')
  await expect(top(page).getByText('您本次可以签约数量')).toBeVisible()
  const quantity = top(page).getByLabel('签约数量')
  await quantity.fill('205')
  await expect(top(page).getByRole('button', { name: '下一步' })).toBeDisabled()
  await quantity.fill('200')
  await tap(page, '下一步')
  // Nobody agrees to a penalty whose sum didn't come.
  await failNext(page, phone, { match: 'getConfigByKey', effect: 'lost', times: 3 })
  await tap(page, '提交')
  await tap(page, '提交')
  await expect(dialog(page)).toContainText('申请期货点价结算数量 * 100元/吨')
  await failNext(page, phone, { match: 'settlementMethod/futures', message: '当前合约签约人数较多，请稍后再试' })
  await confirm(page)
  await expect(page.getByText('当前合约签约人数较多')).toBeVisible()
  await confirm(page)

  await expectRoute(page, '/pages-settlement/settle-result')
  await tap(page, '去签署')
  await readAndSign(page)
  await advance(page, phone)

  // Back over the choice of loads, which no longer offers these.
  await expectRoute(page, '/pages-settlement/settle')
  await expect(corn).toHaveCount(0)
  await tap(page, '返回')
  await top(page).getByText('期货点价').click()
  const contract = top(page).getByRole('article').filter({ hasText: '200' }).last()
  await contract.getByRole('button', { name: '点价', exact: true }).click()

  await expectRoute(page, '/pages-settlement/settle-3/offer/apply')
  await tap(page, '选择车辆')
  await page.getByRole('checkbox', { name: '全选' }).click()
  await confirm(page)
  await top(page).getByLabel('期货点价目标价格').fill('2305.5')
  await tap(page, '提交点价申请')
  await expect(dialog(page)).toContainText('2,305.50')
  await expect(dialog(page).getByRole('button', { name: '确认' })).toBeDisabled()
  await page.clock.fastForward(6000)
  await failNext(page, phone, { match: 'applyFuturesPricing', effect: 'unheard' })
  await confirm(page)
  await expectRoute(page, '/pages-settlement/settle-3/offer/apply-result')
  await advance(page, phone)
  await tap(page, '查看点价详情')
  await expect(top(page).getByText('点价成功').first()).toBeVisible()

  await tap(page, '结算申请')
  await tap(page, '确认结算')
  await confirm(page)
  await readAndSign(page)
  await expectRoute(page, '/pages-settlement/settle-3/offer/list-detail')
  await expect(top(page).getByText('结算中')).toBeVisible()
  await expect(top(page).getByRole('button', { name: '结算申请' })).toBeHidden()
})

test('a price can be fixed and changed whatever is refused beside it, and a refusal stays to be read', async ({ page }) => {
  await page.clock.install()
  await signIn(page)
  await page.route(/queryPricingParameter|pureWeightTotal/, (route) => route.fulfill({ status: 500 }))
  await open(page, '/pages-settlement/settle-3/index')
  await top(page).getByRole('article').filter({ hasText: '待交付数量' }).last().getByRole('button', { name: '点价', exact: true }).click()
  await expectRoute(page, '/pages-settlement/settle-3/offer/list')
  await tap(page, '去点价')
  await tap(page, '选择车辆')
  await page.getByRole('checkbox', { name: '全选' }).click()
  await confirm(page)
  await top(page).getByLabel('期货点价目标价格').fill('2305')
  await tap(page, '提交点价申请')
  await page.clock.fastForward(6000)
  await confirm(page)
  await tap(page, '查看点价详情')

  await tap(page, '修改申请')
  await top(page).getByLabel('修改后目标价格').fill('2300')
  await tap(page, '修改点价申请')
  await page.clock.fastForward(6000)
  const refuse = (calls: RegExp, message: string) =>
    page.route(calls, (route) => route.fulfill({ json: { code: '10001', message, data: [] } }))
  await refuse(/updateFuturesPricing/, '已修改两次，不可再改')
  await refuse(/getCarDetailByPriceNumber/, '暂无数据')
  await confirm(page)
  await expect(top(page).getByText('暂无数据')).toBeVisible()
  await expect(page.getByText('已修改两次，不可再改')).toBeVisible()
})
