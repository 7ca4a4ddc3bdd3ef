// Accessibility: every page is checked with axe against WCAG 2.2 AA, and the main controls are used by keyboard.
import { expect, test } from '@playwright/test'
import type { Page } from '@playwright/test'
import { currentSeason } from '../sandbox/land/season'
import { routes, getPageOptions } from '../src/navigation/pageConfig'
import { formatDate, formatMoment } from '../src/utils/format'
import { expectRoute, freshPhone, open, signIn, topPage, watchLoading } from './helpers'

/** Pages that sign the user out when they open. */
const signOutPages = ['/platforms/app-plus/login', '/pages-mp/welcome/authorization-info']

/** Pages that are checked in the state in which they open. */
const checkedRoutes = routes.filter((route) => !getPageOptions(route).internalOnly && !signOutPages.includes(route))

/**
 * Each entry is a route, or a route with the names of the buttons that then open a dialog, a sheet or another page. "name#2" taps the
 * second button with that name, "field=text" fills in a field.
 */
const pagesByUser: Record<string, (string | [route: string, ...taps: string[]])[]> = {
  'a guest': ['/pages/home/index', '/pages/my/index', ...signOutPages],
  'a new user': [
    '/platforms/app-plus/realName/index',
    '/pages-mp/realName/idCard',
    '/pages-my/enterprise/addEnterprise/index',
    '/pages-appointment/noContract',
  ],
  'an enterprise': ['/pages/my/index', '/pages-my/enterprise/modifyContact', '/pages-appointment/company'],
  'a farmer': [
    ...checkedRoutes,
    ['/pages/my/index', '退出登录'],
    [`/pages-land/land-info/index?allStatus=1&seasonId=${currentSeason.id}`, '添加土地信息'],
    [`/pages-land/info/add?contractType=1&seasonId=${currentSeason.id}`, '+ 添加'],
    `/pages-land/farmerStock/farmerStock?canSubmit=true&seasonId=${currentSeason.id}`,
    ['/pages-message/index', '粮款结算'],
    ['/pages-my/address/index', '修改地址'],
    ['/pages-my/addressInfo/index', '删除'],
    ['/pages-summer-order/home/index', '购买Plumyr', '选择合约'],
    ['/pages-summer-order/home/index', 'Plumyr详情'],
    ['/pages-summer-order/home/index', 'Plumyr详情', '去点价'],
    ['/pages-settlement/all-delivery', '购买Trovell', '选择车辆'],
    ['/pages-autumn-order/autumn-order/index', 'Trovell'],
    ['/pages-autumn-order/sign/sign-order?ruleId=230141', '点击选择业务员'],
    ['/pages-summer-order/order-sign/sign/index?ruleId=230131', '巴彦库'],
    ['/pages-appointment/appointmentList', '查看预约详情'],
    ['/pages-appointment/appointmentList', '填报车牌号', '第2位'],
    ['/pages-appointment/settlementList', '查看结算单详情'],
    [
      '/pages-summer-order/order-sign/sign/index?ruleId=230111',
      '签约数量=300',
      '点击选择业务员',
      '点击输入查询业务员=李海燕',
      '李海燕',
      '双城库',
      '下一步',
    ],
    ['/pages-settlement/home/index', '待结算'],
    ['/pages-settlement/settle', '我知道了', '我知道了', '收起'],
    ['/pages-settlement/settle-list', '挂牌点价', '筛选'],
    ['/pages-settlement/settle-1/index?tab=1', '黑'],
    '/pages-settlement/settle-1/index?tab=1',
    '/pages-settlement/settle-2/index?tab=3',
    ['/pages-settlement/PLUMYR-calculator', '点击选择合约'],
    ['/pages-appointment/appointment', '确认提交'],
    ['/pages-settlement/settle-3/index', '延期交货'],
    ['/pages-settlement/settle-3/index', '点价'],
    ['/pages-settlement/settle-3/index', '点价#2', '详情'],
    ['/pages-settlement/settle-3/index', '点价#2', '去点价', '选择车辆'],
    ['/pages-settlement/settle', '我知道了', '我知道了', '全选', '选择结算方式', '选 定 期货点价', '关联合约', '下一步'],
    ['/pages/my/index', '绑定微信'],
    ['/pages-bank/cooperation/index', '请选择委托期限'],
    ['/pages-appointment/appointmentList', '取消预约'],
    ['/pages-appointment/appointmentList', '放大入场二维码'],
    ['/pages-adviser/fillInformation', '请选择性别'],
    ['/pages-adviser/fillInformation', '点击选择时间'],
    ['/pages-adviser/otherInformation', '点击选择银行卡'],
    ['/pages-agreement/qualify-info', '资质证照1'],
    ['/pages-my/extraData/proveCardPhoto', '删除图片1'],
    ['/pages-my/addressInfo/edit', '请选择省市区'],
    ['/pages-kestrova/home', '申请贸易合同'],
    ['/pages-kestrova/home', '贸易合同详情'],
    ['/pages-kestrova/home', '贸易合同详情', '锁价'],
    ['/pages-settlement/settle-calculator', '玉米'],
    ['/pages-settlement/settle-3/index', '详情'],
    ['/pages-settlement/settle-3/index', 'Trovell#2', '详情'],
    ['/pages-dopra/appointment/index', '车辆列表', '新增'],
    ['/pages-dopra/beforehand/reservationList?status=2', '联系人'],
    ['/pages-dopra/warehouseReceipt/index', '详情'],
    ['/pages-finance/index', '去还款', '去还款'],
    ['/pages-finance/index', '去申请', '附件说明'],
    ['/pages-finance/applist/index', '借款申请-驳回', '放弃申请'],
    ['/pages-finance/my/list', '待还款'],
    ['/pages-finance/plantingLoan/index', '再次申请'],
    ['/pages-finance/plantingLoan/index', '去签约'],
    ['/pages-finance/plantingLoan/index', '去支付', '去支付'],
    ['/pages-finance/plantingLoan/applyRecord/index', '审批状态'],
    ['/pages-finance/plantingLoan/applyRecord/index', '秋粮种植贷', '去还款'],
  ],
}

/** The pages are split into several tests, which run in parallel. */
const PAGES_PER_TEST = 9

for (const [user, entries] of Object.entries(pagesByUser)) {
  for (let first = 0; first < entries.length; first += PAGES_PER_TEST) {
    const testedPages = entries.slice(first, first + PAGES_PER_TEST)
    test(`pages ${first + 1} to ${first + testedPages.length} are accessible to ${user}`, async ({ page }) => {
      if (user !== 'a guest') {
        await signIn(page, freshPhone(user === 'a new user' ? '133' : '199'), user === 'an enterprise' ? 'enterprise' : 'person')
      }
      await page.addInitScript({ path: 'node_modules/axe-core/axe.min.js' })
      const waitUntilLoaded = watchLoading(page)
      for (const [index, entry] of testedPages.entries()) {
        const [route, ...taps] = [entry].flat()
        // Reload the app if this entry taps buttons, which need a freshly opened page, or if a dialog is still open.
        const needsReload = index === 0 || taps.length > 0 || (await page.getByRole('dialog').count()) > 0
        // The number changes the URL, so that the browser reloads the app instead of only changing the route.
        if (needsReload) await page.goto(`/?${index}#${route}`)
        else await page.evaluate((hash) => location.replace(hash), `#${route}`)
        await waitUntilLoaded()
        for (const [, name, buttonNumber, text] of taps.map((tap) => /^([^#=]+)(?:#(\d))?(?:=(.+))?$/.exec(tap)!)) {
          const control = text
            ? page.getByLabel(name)
            : page.getByRole('button', { name }).or(page.getByRole('checkbox', { name: new RegExp(`${name.replace('+', '\\+')}$`) }))
          // The previous page may still be in the document, with a button of the same name.
          const target = control.and(page.locator(':not([inert] *)')).nth(Number(buttonNumber ?? 1) - 1)
          await (text ? target.fill(text) : target.click())
          // A dialog that is still closing would receive the next tap.
          await waitUntilLoaded()
        }
        expect.soft(await findViolations(page), [route, ...taps].join(' → ')).toEqual([])
        expect.soft(await page.title(), `title of ${route}`).toMatch(/^(?!Tillmora - ).+ - Tillmora$/)
      }
    })
  }
}

test('rows, wheels, calendars and tabs work by keyboard, and going back restores the focus', async ({ page }) => {
  await signIn(page)
  // Move the focus to a row with Tab, and open the row's page with Enter.
  await open(page, '/pages/my/index')
  const row = topPage(page).getByRole('button', { name: '个人信息' })
  await expect(async () => {
    await page.keyboard.press('Tab')
    await expect(row).toBeFocused({ timeout: 1 })
  }).toPass()
  await expect(row).toHaveCSS('outline-style', 'solid')
  await page.keyboard.press('Enter')
  await expectRoute(page, '/pages-my/personal')
  await expect(page).toHaveTitle('个人信息 - Tillmora')
  await expect(topPage(page).getByRole('heading', { name: '个人信息' })).toBeFocused()

  // Turn a picker wheel with the arrow keys. Escape closes its sheet without changing the choice.
  const region = topPage(page).locator('.choice-row')
  await region.focus()
  await page.keyboard.press('Enter')
  const sheet = page.getByRole('dialog', { name: '选择地区' })
  const province = sheet.getByRole('listbox').first()
  const previousProvince = await province.getByRole('option', { selected: true }).innerText()
  await province.getByRole('option', { selected: true }).focus()
  await page.keyboard.press(previousProvince === '黑龙江省' ? 'ArrowDown' : 'ArrowUp')
  await expect(province.getByRole('option', { selected: true })).not.toHaveText(previousProvince)
  await expect(province.getByRole('option', { selected: true })).toBeFocused()
  await page.keyboard.press('Escape')
  await expect(sheet).toBeHidden()
  await expect(region).toBeFocused()
  await page.goBack()
  await expect(row).toBeFocused()

  // Select a date range in a calendar with the arrow keys, from today into another month.
  await open(page, '/pages-bank/cooperation/index')
  await topPage(page).getByRole('button', { name: '请选择委托期限' }).focus()
  await page.keyboard.press('Enter')
  const calendar = page.getByRole('dialog', { name: '委托期限' })
  const today = calendar.getByRole('gridcell', { disabled: false }).first()
  await expect(async () => {
    await page.keyboard.press('Tab')
    await expect(today).toBeFocused({ timeout: 1 })
  }).toPass()
  await page.keyboard.press('Enter')
  for (let week = 0; week < 5; week++) await page.keyboard.press('ArrowDown')
  const endDate = new Date()
  endDate.setDate(endDate.getDate() + 35)
  await expect(calendar.getByRole('gridcell', { name: formatMoment(endDate, 'YYYY年M月D日') })).toBeFocused()
  await page.keyboard.press('Enter')
  await page.keyboard.press('Tab')
  await page.keyboard.press('Enter')
  await expect(topPage(page).getByText(`${formatDate()}至${formatDate(endDate)}`)).toBeVisible()

  // Switch between tabs with the arrow keys. The content of the hidden tabs can't be focused.
  await open(page, '/pages-settlement/settle-2/index')
  const tabs = topPage(page).getByRole('tab')
  await tabs.first().focus()
  await page.keyboard.press('ArrowRight')
  await expect(tabs.nth(1)).toBeFocused()
  await expect(tabs.nth(1)).toHaveAttribute('aria-selected', 'true')
  await expect(topPage(page).locator('[role=tabpanel]:not([inert])')).toHaveCount(1)
})

test('a dialog has its text as description, and holding the Enter key that opened it doesn’t confirm it', async ({ page }) => {
  await signIn(page)
  await open(page, '/pages/my/index')
  const signOut = topPage(page).getByRole('button', { name: '退出登录' })
  await signOut.focus()
  await page.keyboard.down('Enter')
  const dialog = page.getByRole('dialog', { name: '登出' })
  await expect(dialog).toBeFocused()
  await page.keyboard.down('Enter')
  await page.keyboard.up('Enter')
  await expect(dialog).toHaveAccessibleDescription('登出会退出当前账号')
  await page.keyboard.press('Escape')
  await expect(signOut).toBeFocused()
})

test('Shift+Tab never focuses a button that is hidden behind a bar', async ({ page }) => {
  await signIn(page)
  const waitUntilLoaded = watchLoading(page)
  for (const route of ['/pages-summer-order/home/index', '/pages-loan/loanRecord/index', '/pages-bank/cost-compute/cost-list']) {
    await open(page, route)
    const buttons = topPage(page).locator('.page__scroll button:visible')
    await expect(buttons.nth(12)).toBeAttached()
    await waitUntilLoaded()
    // Wait until the buttons can be tapped, because `elementFromPoint` doesn't find them before.
    await expect(buttons.last()).toHaveCSS('pointer-events', 'auto')
    await buttons.last().focus()
    for (let remaining = await buttons.count(); remaining > 1; remaining--) {
      await page.keyboard.press('Shift+Tab')
      const coveredButton = await page.evaluate(() => {
        const focused = document.activeElement!
        const { left, top, width, height } = focused.getBoundingClientRect()
        const elementAtCentre = document.elementFromPoint(left + width / 2, top + height / 2)
        return !elementAtCentre || focused.contains(elementAtCentre) || elementAtCentre.contains(focused)
          ? ''
          : `${focused.textContent} behind ${elementAtCentre.textContent}`
      })
      expect.soft(coveredButton, route).toBe('')
    }
  }
})

test('a button that every card has is described by the status and number of its card', async ({ page }) => {
  await signIn(page)
  await open(page, '/pages-settlement/settle-3/index')
  const card = topPage(page).getByRole('article').filter({ hasText: '履约中' }).last()
  // The card may be below the screen, where `content-visibility: auto` leaves its text out of `innerText()`.
  const number = /QH\d+/.exec((await card.textContent())!)![0]
  const priceButton = card.getByRole('button', { name: '点价' })
  await page.keyboard.press('Tab')
  await priceButton.focus()
  await expect(priceButton).toHaveAccessibleDescription(`履约中 ${number}`)
})

test('a plate can be entered by keyboard, and each key is announced', async ({ page }) => {
  await signIn(page)
  await open(page, '/pages-appointment/appointmentList')
  await topPage(page).getByRole('button', { name: '填报车牌号' }).first().click()
  await topPage(page).getByRole('button', { name: '第1位' }).press('Enter')
  const plateKeyboard = page.getByRole('dialog', { name: '车牌键盘' })
  const press = async (key: string, announcement: string) => {
    await plateKeyboard.getByRole('button', { name: key, exact: true }).press('Enter')
    await expect(page.getByRole('status').filter({ hasText: announcement })).toHaveCount(1)
  }
  await press('吉', '吉，第2位 空')
  // The keyboard now shows letters and digits instead of provinces.
  await expect(plateKeyboard.getByRole('button', { name: '1', exact: true })).toBeFocused()
  await press('A', 'A，第3位 空')
  await press('删除', '已删除A，第2位 空')
  await press('删除', '已删除吉，第1位 空')
  await expect(plateKeyboard.getByRole('button', { name: '删除' })).toBeFocused()
})

interface Violation {
  id: string
  nodes: { target: string[]; failureSummary: string }[]
}

interface Axe {
  run(options: object): Promise<{ violations: Violation[] }>
  setup(): void
  teardown(): void
  commons: { text: { accessibleText(element: Element): string } }
}

async function findViolations(page: Page): Promise<string[]> {
  const { violations, duplicateNames } = await page.evaluate(async () => {
    const { axe } = window as unknown as { axe: Axe }
    const { violations } = await axe.run({ iframes: false, runOnly: ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa', 'wcag22aa'] })
    // Screen readers read out only the name of a field, so each name must be unique.
    axe.setup()
    const fields = [
      ...document.querySelectorAll('input, textarea, .choice-row, .picture-list button, [role=checkbox], [role=switch], [role=radiogroup]'),
    ]
    const names = fields
      .filter((field) => field.checkVisibility() && !field.closest('[inert]'))
      .map((field) => axe.commons.text.accessibleText(field))
    axe.teardown()
    return { violations, duplicateNames: names.filter((name, index) => names.indexOf(name) < index) }
  })
  // Each value (`dd`) must follow its name (`dt`). Otherwise screen readers read it out with the next name.
  const valuesWithoutName = await page.locator('dd:first-child').allTextContents()
  return [
    ...violations.flatMap(({ id, nodes }) => nodes.map(({ target, failureSummary }) => `${id}: ${target.join(' ')}\n${failureSummary}`)),
    ...duplicateNames.map((name) => `more than one field is called "${name}"`),
    ...valuesWithoutName.map((value) => `"${value}" comes before its name`),
  ]
}
