// Everybody can read and use the pages: what a machine can find against WCAG 2.2 AA, it doesn't find here.
import { expect, test } from '@playwright/test'
import type { Page } from '@playwright/test'
import { expectRoute, freshPhone, open, signIn, top } from './helpers'

/** New pages are added here: the route, and behind it the names of what is tapped to see a dialog or a sheet. */
const pages: Record<string, (string | [route: string, ...taps: string[]])[]> = {
  'a guest': ['/pages/home/index', '/pages/my/index', '/platforms/app-plus/login'],
  'a newcomer': ['/platforms/app-plus/realName/index', '/pages-mp/realName/idCard', '/pages-my/enterprise/addEnterprise/index', '/pages-appointment/noContract'],
  'an enterprise': ['/pages/my/index', '/pages-my/enterprise/modifyContact', '/pages-appointment/company'],
  'a farmer': [
    '/pages/home/index',
    '/pages/consult/index',
    ['/pages/my/index', '退出登录'],
    '/pages-home/moreFun',
    '/pages-home/postedPricePublicity',
    '/pages-message/index',
    ['/pages-message/index', '粮款结算'],
    '/pages-adviser/index',
    '/pages-my/personal',
    ['/pages-my/address/index', '修改地址'],
    '/pages-my/addressInfo/edit',
    ['/pages-my/addressInfo/index', '删除'],
    '/pages-my/bank/index',
    '/pages-my/bank/bank-list',
    '/pages-my/bank/bank-card-add',
    '/pages-my/changeRole/index',
    '/pages-my/evaluation/index',
    '/pages-my/evaluation/form',
    '/pages-my/extraData/index',
    '/pages-my/help/list',
    '/pages-my/modifyPhone/index',
    '/platforms/app-plus/editPwd',
    '/pages-autumn-order/autumn-order/index',
    '/pages-summer-order/home/index',
    '/pages-autumn-order/sign/order-list',
    '/pages-summer-order/order-sign/order/index',
    ['/pages-summer-order/home/index', '购买Plumyr', '选择合约'],
    ['/pages-summer-order/home/index', 'Plumyr详情'],
    ['/pages-summer-order/home/index', 'Plumyr详情', '去点价'],
    '/pages-settlement/all-delivery',
    ['/pages-settlement/all-delivery', '购买Trovell', '选择车辆'],
    ['/pages-autumn-order/autumn-order/index', 'Trovell'],
    ['/pages-autumn-order/sign/sign-order?ruleId=230141', '点击选择业务员'],
    ['/pages-summer-order/order-sign/sign/index?ruleId=230131', '巴彦库'],
    '/pages-appointment/appointmentList',
    ['/pages-appointment/appointmentList', '查看预约详情'],
    ['/pages-appointment/appointmentList', '填报车牌号', '第2位'],
    '/pages-appointment/settlementList',
    ['/pages-appointment/settlementList', '查看结算单详情'],
    '/pages-summer-order/order-sign/sign/sign-confirm?ruleId=230111&dryGrainExpectedDeliveryQty=300&summerSpotPrice=2320',
    '/pages-autumn-order/mock-order/index',
    '/pages-autumn-order/mock-order/sign-order',
    '/pages-autumn-order/mock-order/close-position',
    '/pages-autumn-order/mock-order/leaderboard',
    '/pages-settlement/home/index',
    ['/pages-settlement/home/index', '待结算'],
    ['/pages-settlement/settle', '我知道了', '我知道了', '收起'],
    '/pages-settlement/settle-type',
    ['/pages-settlement/settle-list', '挂牌点价', '筛选'],
    ['/pages-settlement/settle-1/index?tab=1', '黑'],
    '/pages-settlement/settle-1/index?tab=1',
    '/pages-settlement/settle-2/index',
    '/pages-settlement/settle-2/index?tab=3',
    '/pages-settlement/settle-calculator',
    ['/pages-settlement/PLUMYR-calculator', '点击选择合约'],
    '/pages-appointment/grainSellerIndex',
    '/pages-appointment/intermediary',
    '/pages-appointment/hasContract',
    '/pages-appointment/selectContent',
    ['/pages-appointment/appointment', '确认提交'],
    '/pages-appointment/notEnoughAppointment',
    '/pages-appointment/appointmentSuccess',
    ['/pages-settlement/settle-3/index', '延期交货'],
    ['/pages-settlement/settle-3/index', '点价'],
    ['/pages-settlement/settle-3/index', '点价', '详情'],
    ['/pages-settlement/settle-3/index', '点价', '去点价', '选择车辆'],
    ['/pages-settlement/apply-forward?codes=1&warehouseName=双城库&variety=玉米', '关联合约', '下一步'],
  ],
}

/** Split, so that the browsers share the work. */
const SHARE = 9

for (const [who, entries] of Object.entries(pages)) {
  for (let first = 0; first < entries.length; first += SHARE) {
    const share = entries.slice(first, first + SHARE)
    test(`${who} finds no barrier on pages ${first + 1} to ${first + share.length}`, async ({ page }) => {
      if (who !== 'a guest') {
        await signIn(page, freshPhone(who === 'a newcomer' ? '133' : '199'), who === 'an enterprise' ? 'enterprise' : 'person')
      }
      await page.addInitScript({ path: 'node_modules/axe-core/axe.min.js' })
      for (const entry of share) {
        const [route, ...taps] = [entry].flat()
        // Loaded anew: only then it is known when everything has come.
        await page.goto('about:blank')
        await page.goto(`/#${route}`, { waitUntil: 'networkidle' })
        for (const tap of taps) {
          await page.getByRole('button', { name: tap }).first().click()
          // A dialog that closes would take the tap meant for the next one.
          await page.evaluate(stillness)
        }
        await expect(top(page).locator('.page__wait')).toHaveCount(0)
        await page.evaluate(stillness)
        expect.soft(await barriers(page), [route, ...taps].join(' → ')).toEqual([])
      }
    })
  }
}

test('keys reach and do what fingers do, and the place on the page isn’t lost', async ({ page }) => {
  await signIn(page)
  // Rows, and the way back to them.
  await open(page, '/pages/my/index')
  const row = top(page).getByRole('button', { name: '个人信息' })
  await expect(async () => {
    await page.keyboard.press('Tab')
    await expect(row).toBeFocused({ timeout: 1 })
  }).toPass()
  await expect(row).toHaveCSS('outline-style', 'solid')
  await page.keyboard.press('Enter')
  await expectRoute(page, '/pages-my/personal')
  await expect(page).toHaveTitle('个人信息 - Tillmora')
  await expect(top(page).getByRole('heading', { name: '个人信息' })).toBeFocused()

  // Wheels in a sheet that is left without a choice.
  const region = top(page).locator('.choice-row')
  await region.focus()
  await page.keyboard.press('Enter')
  const sheet = page.getByRole('dialog', { name: '选择地区' })
  const province = sheet.getByRole('listbox').first()
  const before = await province.getByRole('option', { selected: true }).innerText()
  await province.getByRole('option', { selected: true }).focus()
  await page.keyboard.press(before === '黑龙江省' ? 'ArrowDown' : 'ArrowUp')
  await expect(province.getByRole('option', { selected: true })).not.toHaveText(before)
  await expect(province.getByRole('option', { selected: true })).toBeFocused()
  await page.keyboard.press('Escape')
  await expect(sheet).toBeHidden()
  await expect(region).toBeFocused()
  await page.goBack()
  await expect(row).toBeFocused()

  // Tabs; what lies under the others is out of reach.
  await open(page, '/pages-settlement/settle-2/index')
  const tabs = top(page).getByRole('tab')
  await tabs.first().focus()
  await page.keyboard.press('ArrowRight')
  await expect(tabs.nth(1)).toBeFocused()
  await expect(tabs.nth(1)).toHaveAttribute('aria-selected', 'true')
  await expect(top(page).locator('[role=tabpanel]:not([inert])')).toHaveCount(1)
})

/** What is half faded in has no contrast yet. */
async function stillness(): Promise<void> {
  await new Promise(requestAnimationFrame)
  const ending = document.getAnimations().filter(({ effect }) => effect?.getComputedTiming().endTime !== Infinity)
  await Promise.allSettled(ending.map(({ finished }) => finished))
}

interface Violation {
  id: string
  nodes: { target: string[]; failureSummary: string }[]
}

async function barriers(page: Page): Promise<string[]> {
  const found = await page.evaluate(async () => {
    const { axe } = window as unknown as { axe: { run(options: object): Promise<{ violations: Violation[] }> } }
    return (await axe.run({ iframes: false, runOnly: ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa', 'wcag22aa'] })).violations
  })
  return found.flatMap(({ id, nodes }) => nodes.map(({ target, failureSummary }) => `${id}: ${target.join(' ')}\n${failureSummary}`))
}
