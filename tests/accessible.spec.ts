// Everybody can read and use the pages: what a machine can find against WCAG 2.2 AA, it doesn't find here.
import { expect, test } from '@playwright/test'
import type { Page } from '@playwright/test'
import { currentSeason } from '../sandbox/land/season'
import { routes, windowOptions } from '../src/navigation/pageConfig'
import { formatDate, formatMoment } from '../src/utils/format'
import { expectRoute, freshPhone, open, signIn, topPage, watchLoading } from './helpers'

/** Whoever opens them is signed out. */
const forGuests = ['/platforms/app-plus/login', '/pages-mp/welcome/authorization-info']

/** As soon as a page is there it is looked at, in the state in which it opens. */
const everyPage = routes.filter((route) => !windowOptions(route).internalOnly && !forGuests.includes(route))

/**
 * What else there is to see is added here: the route with its values, and behind it the names of what is tapped for a dialog, a
 * sheet or the next page ("name#2" is the second of that name), or "field=text" for what is typed.
 */
const pages: Record<string, (string | [route: string, ...taps: string[]])[]> = {
  'a guest': ['/pages/home/index', '/pages/my/index', ...forGuests],
  'a newcomer': [
    '/platforms/app-plus/realName/index',
    '/pages-mp/realName/idCard',
    '/pages-my/enterprise/addEnterprise/index',
    '/pages-appointment/noContract',
  ],
  'an enterprise': ['/pages/my/index', '/pages-my/enterprise/modifyContact', '/pages-appointment/company'],
  'a farmer': [
    ...everyPage,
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
      const waitUntilLoaded = watchLoading(page)
      for (const [index, entry] of share.entries()) {
        const [route, ...taps] = [entry].flat()
        // The number makes it another address, so that the browser loads the app again instead of only changing the page.
        await page.goto(`/?${index}#${route}`)
        await waitUntilLoaded()
        for (const [, name, place, text] of taps.map((tap) => /^([^#=]+)(?:#(\d))?(?:=(.+))?$/.exec(tap)!)) {
          const control = text
            ? page.getByLabel(name)
            : page.getByRole('button', { name }).or(page.getByRole('checkbox', { name: new RegExp(`${name.replace('+', '\\+')}$`) }))
          // The page before may still be there, with a button of that name.
          const inUse = control.and(page.locator(':not([inert] *)')).nth(Number(place ?? 1) - 1)
          await (text ? inUse.fill(text) : inUse.click())
          // A dialog that closes would take the tap meant for the next one.
          await waitUntilLoaded()
        }
        expect.soft(await barriers(page), [route, ...taps].join(' → ')).toEqual([])
        expect.soft(await page.title(), `the name of ${route}`).toMatch(/^(?!Tillmora - ).+ - Tillmora$/)
      }
    })
  }
}

test('keys reach and do what fingers do, and the place on the page isn’t lost', async ({ page }) => {
  await signIn(page)
  // Rows, and the way back to them.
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

  // Wheels in a sheet that is left without a choice.
  const region = topPage(page).locator('.choice-row')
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

  // A period, from today into another month.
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
  const last = new Date()
  last.setDate(last.getDate() + 35)
  await expect(calendar.getByRole('gridcell', { name: formatMoment(last, 'YYYY年M月D日') })).toBeFocused()
  await page.keyboard.press('Enter')
  await page.keyboard.press('Tab')
  await page.keyboard.press('Enter')
  await expect(topPage(page).getByText(`${formatDate()}至${formatDate(last)}`)).toBeVisible()

  // Tabs; what lies under the others is out of reach.
  await open(page, '/pages-settlement/settle-2/index')
  const tabs = topPage(page).getByRole('tab')
  await tabs.first().focus()
  await page.keyboard.press('ArrowRight')
  await expect(tabs.nth(1)).toBeFocused()
  await expect(tabs.nth(1)).toHaveAttribute('aria-selected', 'true')
  await expect(topPage(page).locator('[role=tabpanel]:not([inert])')).toHaveCount(1)
})

test('a question says its text, and the key that has asked for it doesn’t answer it, however long it is held', async ({ page }) => {
  await signIn(page)
  await open(page, '/pages/my/index')
  const signOut = topPage(page).getByRole('button', { name: '退出登录' })
  await signOut.focus()
  await page.keyboard.down('Enter')
  const question = page.getByRole('dialog', { name: '登出' })
  await expect(question).toBeFocused()
  await page.keyboard.down('Enter')
  await page.keyboard.up('Enter')
  await expect(question).toHaveAccessibleDescription('登出会退出当前账号')
  await page.keyboard.press('Escape')
  await expect(signOut).toBeFocused()
})

test('going back by keys, nothing hides behind the bars', async ({ page }) => {
  await signIn(page)
  const waitUntilLoaded = watchLoading(page)
  for (const route of ['/pages-summer-order/home/index', '/pages-loan/loanRecord/index', '/pages-bank/cost-compute/cost-list']) {
    await open(page, route)
    const buttons = topPage(page).locator('.page__scroll button:visible')
    await expect(buttons.nth(12)).toBeAttached()
    // Nothing of a page that has just come is found under a finger.
    await waitUntilLoaded()
    await buttons.last().focus()
    for (let left = await buttons.count(); left > 1; left--) {
      await page.keyboard.press('Shift+Tab')
      const hidden = await page.evaluate(() => {
        const field = document.activeElement!
        const { left, top, width, height } = field.getBoundingClientRect()
        const seen = document.elementFromPoint(left + width / 2, top + height / 2)
        return !seen || field.contains(seen) || seen.contains(field) ? '' : `${field.textContent} behind ${seen.textContent}`
      })
      expect.soft(hidden, route).toBe('')
    }
  }
})

test('a button that stands on every card says by keys to which one it belongs', async ({ page }) => {
  await signIn(page)
  await open(page, '/pages-settlement/settle-3/index')
  const card = topPage(page).getByRole('article').filter({ hasText: '履约中' }).last()
  const number = /QH\d+/.exec(await card.innerText())![0]
  const price = card.getByRole('button', { name: '点价' })
  await page.keyboard.press('Tab')
  await price.focus()
  await expect(price).toHaveAccessibleDescription(`履约中 ${number}`)
})

test('a plate is typed by keys, and each of them is heard', async ({ page }) => {
  await signIn(page)
  await open(page, '/pages-appointment/appointmentList')
  await topPage(page).getByRole('button', { name: '填报车牌号' }).first().click()
  await topPage(page).getByRole('button', { name: '第1位' }).press('Enter')
  const keys = page.getByRole('dialog', { name: '车牌键盘' })
  const press = async (key: string, heard: string) => {
    await keys.getByRole('button', { name: key, exact: true }).press('Enter')
    await expect(page.getByRole('status').filter({ hasText: heard })).toHaveCount(1)
  }
  await press('吉', '吉，第2位 空')
  // Other keys have come in the place of the provinces.
  await expect(keys.getByRole('button', { name: '1', exact: true })).toBeFocused()
  await press('A', 'A，第3位 空')
  await press('删除', '已删除A，第2位 空')
  await press('删除', '已删除吉，第1位 空')
  await expect(keys.getByRole('button', { name: '删除' })).toBeFocused()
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

async function barriers(page: Page): Promise<string[]> {
  const { found, alike } = await page.evaluate(async () => {
    const { axe } = window as unknown as { axe: Axe }
    const { violations } = await axe.run({ iframes: false, runOnly: ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa', 'wcag22aa'] })
    // Whoever hears a form can't tell fields of one name apart by their place.
    axe.setup()
    const fields = [
      ...document.querySelectorAll('input, textarea, .choice-row, .picture-list button, [role=checkbox], [role=switch], [role=radiogroup]'),
    ]
    const names = fields
      .filter((field) => field.checkVisibility() && !field.closest('[inert]'))
      .map((field) => axe.commons.text.accessibleText(field))
    axe.teardown()
    return { found: violations, alike: names.filter((name, place) => names.indexOf(name) < place) }
  })
  // Whoever listens would take it for the figure of the name that comes next.
  const nameless = await page.locator('dd:first-child').allTextContents()
  return [
    ...found.flatMap(({ id, nodes }) => nodes.map(({ target, failureSummary }) => `${id}: ${target.join(' ')}\n${failureSummary}`)),
    ...alike.map((name) => `more than one field is called "${name}"`),
    ...nameless.map((figure) => `"${figure}" comes before its name`),
  ]
}
