// Delivered grain is assigned to a futures contract, priced and settled.
import { expect } from '@playwright/test'
import type { Page } from '@playwright/test'
import {
  advanceSandbox,
  expectRoute,
  failNextRequest,
  open,
  readAndSign,
  returnToApp,
  signIn,
  tap,
  test,
  topPage,
  watchLoading,
} from './helpers'

const dialog = (page: Page) => page.getByRole('dialog').filter({ visible: true })
/**
 * The exact name keeps the click away from buttons whose names merely contain 确认.
 */
const confirm = (page: Page) => dialog(page).getByRole('button', { name: '确认', exact: true }).click()

test('a farmer signs a futures contract for delivered loads, fixes their price once, and settles them', async ({ page }) => {
  await page.clock.install()
  // At some times of the day, the page warns that the loads’ settlement method must be chosen soon.
  await page.addLocatorHandler(page.getByRole('dialog', { name: '预警提示' }), (warning) =>
    warning.getByRole('button', { name: '我知道了' }).click(),
  )
  const phone = await signIn(page)
  const waitUntilLoaded = watchLoading(page)
  await open(page, '/pages-settlement/home/index')
  await topPage(page).getByRole('navigation').getByRole('button', { name: '我要结算' }).click()
  await topPage(page).getByText('选择结算方式').click()
  await dialog(page).getByRole('button', { name: '不再提示' }).click()

  // The locator is used again after the contract is signed, when it must find nothing.
  const cornLoads = topPage(page).locator('.car-choice', { hasText: '双城库-玉米' })
  await cornLoads.getByRole('checkbox', { name: '全选' }).click()
  await tap(page, '选择结算方式')
  await topPage(page).getByRole('button', { name: '选 定 期货点价' }).click()

  await topPage(page)
    .getByRole('button', { name: /关联合约/ })
    .first()
    .click()
  await tap(page, '下一步')
  await expect(topPage(page).getByText('您本次可以签约数量')).toBeVisible()
  const quantity = topPage(page).getByLabel('签约数量')
  // A quantity that can't be signed shows in the disabled button: 205 blocks the next step, 200
  // releases it.
  await quantity.fill('205')
  await expect(topPage(page).getByRole('button', { name: '下一步' })).toBeDisabled()
  await quantity.fill('200')
  await tap(page, '下一步')
  // The confirmation needs the amount of the penalty. If it can't be loaded, the farmer has to submit again.
  await failNextRequest(page, phone, { match: 'getConfigByKey', effect: 'loseRequest', times: 3 })
  await tap(page, '提交')
  await tap(page, '提交')
  await expect(dialog(page)).toContainText('申请期货点价结算数量 * 100元/吨')
  // After this refusal, the dialog stays open, so the farmer can confirm again without submitting
  // the form once more. The refused price order further down behaves differently: its dialog
  // closes.
  await failNextRequest(page, phone, { match: 'settlementMethod/futures', message: '当前合约签约人数较多，请稍后再试' })
  await confirm(page)
  await expect(page.getByText('当前合约签约人数较多')).toBeVisible()
  await confirm(page)

  await expectRoute(page, '/pages-settlement/settle-result')
  await tap(page, '去签署')
  await readAndSign(page)
  await advanceSandbox(page, phone)

  // The loads of the signed contract can't be selected again.
  await expectRoute(page, '/pages-settlement/settle')
  await expect(cornLoads).toHaveCount(0)
  await tap(page, '返回')
  await topPage(page).getByText('期货点价').click()
  // The new contract is recognised by its quantity. The pattern accepts 200 but neither 1200 nor
  // 2000, because no digit may stand directly before or after it.
  const contract = topPage(page)
    .getByRole('article')
    .filter({ hasText: /(?<!\d)200(?!\d)/ })
    .last()
  // The wait starts before the click that causes the request. The promise is used much later, when
  // the test takes the contract number from the request's body and the loads from its response.
  const loadsRequest = page.waitForRequest(/getCarDetailByPriceNumber/)
  await contract.getByRole('button', { name: '点价', exact: true }).click()

  await expectRoute(page, '/pages-settlement/settle-3/offer/apply')
  await tap(page, '选择车辆')
  await page.getByRole('checkbox', { name: '全选' }).click()
  await confirm(page)
  await topPage(page).getByLabel('期货点价目标价格').fill('2305.5')
  await tap(page, '提交点价申请')
  await expect(dialog(page)).toContainText('2,305.50')
  // The button is disabled at first and becomes usable after a few seconds of the page's time. The
  // clock is moved on only after the other phone has sent its order.
  await expect(dialog(page).getByRole('button', { name: '确认' })).toBeDisabled()

  // One of the loads is priced on another phone. The farmer still confirms the tonnes that the dialog has shown, so the order is refused.
  const { associatedContractNumber } = (await loadsRequest).postDataJSON()
  const loads = (await (await (await loadsRequest).response())!.json()).data
  // Sent directly to the server with the farmer's token, so the open page does not learn of it. It
  // prices the first load at the same price, and the open dialog still counts that load.
  await page.request.post('/gw/order-center/api/order/pricing/applyFuturesPricing', {
    data: { associatedContractNumber, codeList: [loads[0].entryRegistrationNumber], pricingPrice: '2305.5' },
    headers: { 'X-access-token': await page.evaluate(() => JSON.parse(localStorage.token)) },
  })
  await returnToApp(page)
  // The requests that follow the return to the app should be finished before the clock jumps, so
  // that the confirmation does not race with them.
  await waitUntilLoaded()
  await page.clock.fastForward(6000)
  await confirm(page)
  await expect(page.getByText('当前状态不可点价')).toBeVisible()
  // The shown tonnes are out of date, so the dialog must close. Submitting again opens a new one,
  // with its own waiting time.
  await expect(dialog(page)).toHaveCount(0)
  await tap(page, '提交点价申请')
  await page.clock.fastForward(6000)
  // The order reaches the server, but the answer is lost. The app has to arrive at the result page
  // without asking the farmer to confirm again.
  await failNextRequest(page, phone, { match: 'applyFuturesPricing', effect: 'loseResponse' })
  await confirm(page)
  await expectRoute(page, '/pages-settlement/settle-3/offer/apply-result')
  await advanceSandbox(page, phone)
  await tap(page, '查看点价详情')
  await expect(topPage(page).getByText('点价成功').first()).toBeVisible()

  await tap(page, '结算申请')
  await tap(page, '确认结算')
  await confirm(page)
  await readAndSign(page)
  await expectRoute(page, '/pages-settlement/settle-3/offer/list-detail')
  await expect(topPage(page).getByText('结算中')).toBeVisible()
  // A contract whose settlement is running must not offer the application a second time.
  await expect(topPage(page).getByRole('button', { name: '结算申请' })).toBeHidden()
})

test('a farmer fixes and changes a price although other requests fail, and can read why a change is refused', async ({ page }) => {
  await page.clock.install()
  await signIn(page)
  // These requests fail with status 500 during the whole test. The price can still be fixed and
  // changed, so the pages must not depend on their answers.
  await page.route(/queryPricingParameter|pureWeightTotal/, (route) => route.fulfill({ status: 500 }))
  await open(page, '/pages-settlement/settle-3/index')
  await topPage(page)
    .getByRole('article')
    .filter({ hasText: '待交付数量' })
    .last()
    .getByRole('button', { name: '点价', exact: true })
    .click()
  await expectRoute(page, '/pages-settlement/settle-3/offer/list')
  await tap(page, '去点价')
  await tap(page, '选择车辆')
  await page.getByRole('checkbox', { name: '全选' }).click()
  await confirm(page)
  await topPage(page).getByLabel('期货点价目标价格').fill('2305')
  await tap(page, '提交点价申请')
  await page.clock.fastForward(6000)
  await confirm(page)
  await tap(page, '查看点价详情')

  await tap(page, '修改申请')
  await topPage(page).getByLabel('修改后目标价格').fill('2300')
  await tap(page, '修改点价申请')
  await page.clock.fastForward(6000)
  // Answers with HTTP status 200 and puts the refusal into the body, as code 10001 with a message.
  // The app therefore has to look at the code, not just at the status.
  const refuseRequests = (url: RegExp, message: string) =>
    page.route(url, (route) => route.fulfill({ json: { code: '10001', message, data: [] } }))
  // Both refusals are set up after the form for the change has been submitted, so the steps before
  // still get real answers.
  await refuseRequests(/updateFuturesPricing/, '已修改两次，不可再改')
  await refuseRequests(/getCarDetailByPriceNumber/, '暂无数据')
  await confirm(page)
  await expect(topPage(page).getByText('暂无数据')).toBeVisible()
  // The failed reload of the loads has its own text on the page. It must not hide the reason why
  // the change was refused.
  await expect(page.getByText('已修改两次，不可再改')).toBeVisible()
})
