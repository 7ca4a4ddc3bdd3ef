// Many of our users read with large type: no text leaves its card, is cut off or shortened, squeezed, or lies over another one.
import { readFileSync } from 'node:fs'
import { expect, test } from '@playwright/test'
import type { Page } from '@playwright/test'
import { routes, windowOptions } from '../src/navigation/pageConfig'
import { signIn, topPage, watchLoading } from './helpers'

/** Whoever opens them is signed out. */
const forGuests = ['/platforms/app-plus/login', '/pages-mp/welcome/authorization-info']

const everyPage: string[] = routes.filter((route) => !windowOptions(route).internalOnly && !forGuests.includes(route))

/** As the phone's settings do it. A page that opens so makes room by itself for what has a height of its own. */
const LARGEST = 'html, html * { text-size-adjust: 200% !important }'

/** What shows nothing unless one comes from the page before: that page, and behind it what is tapped. */
const withValues: [route: string, ...taps: string[]][] = [
  ['/pages/consult/index', '一周粮价'],
  ['/pages-settlement/settle', '全选', '选择结算方式'],
  ['/pages-appointment/grainSellerIndex', '合同送粮', '三代协议合同'],
  ['/pages-appointment/appointmentList', '查看预约详情'],
  ['/pages-appointment/settlementList', '查看结算单详情'],
]

/** Names of enterprises are long, and so are their sums. */
const ofEnterprises: typeof withValues = [
  ['/pages/my/index'],
  ['/pages-my/changeRole/index'],
  ['/pages-my/enterprise/modifyEnterprise'],
  ['/pages-appointment/company'],
  ['/pages-appointment/company', '合同回粮', '三代协议合同'],
  ['/pages-appointment/settlementList'],
  ['/pages-settlement/home/index'],
  ['/pages-autumn-order/autumn-order/index', '签 署'],
  ['/pages-dopra/goods_ownership_transfer/signList'],
  ['/pages-bank/cooperation/index'],
  ['/pages-finance/index'],
  ['/pages-finance/my/account'],
]

// The nearest depot has its prices on the home tab.
test.use({ geolocation: { latitude: 46.2, longitude: 127.1 }, permissions: ['geolocation'], trace: 'off' })

/** Split, so that the browsers share the work. */
const SHARES = 3

const ofPersons = [...everyPage.map((route): [string, ...string[]] => [route]), ...withValues]
const shares = Array.from({ length: SHARES }, (_, share) => ofPersons.filter((_, index) => index % SHARES === share))

for (const [share, roads] of [...shares, ofEnterprises].entries()) {
  const as = roads === ofEnterprises ? 'enterprise' : 'person'
  test(`texts stay whole at 130 % and 200 %, on small and usual phones: ${as}, share ${share + 1}`, async ({ page }) => {
    test.setTimeout(300_000)
    await signIn(page, undefined, as)
    const waitUntilLoaded = watchLoading(page)
    for (const name of ['结算提示', '预警提示']) {
      await page.addLocatorHandler(page.getByRole('dialog', { name }), (tip) => tip.getByRole('button', { name: '我知道了' }).click())
    }
    await page.goto('/')
    await useSquareSigns(page)
    await page.addStyleTag({ content: LARGEST })

    const faults: string[] = []
    let widths = [390, 320]
    for (const [route, ...taps] of roads) {
      if (taps.length) await page.setViewportSize({ width: 390, height: 844 })
      await page.evaluate((route) => location.replace(`#${route}`), route)
      await waitUntilLoaded()
      for (const name of taps) {
        const choice = topPage(page).getByRole('checkbox', { name: new RegExp(`${name}$`) })
        await topPage(page).getByRole('button', { name }).or(choice).filter({ visible: true }).first().click()
        await waitUntilLoaded()
      }
      const name = [route.split('?')[0], ...taps].join(' → ')
      for (const width of widths) {
        await page.setViewportSize({ width, height: 844 })
        faults.push(...(await page.evaluate(measure)).map((fault) => `${name}, ${width} px at ${fault}`))
      }
      // The next page begins where this one has ended.
      widths = widths.reverse()
    }
    expect(faults).toEqual([])
  })
}

test('a sum that is agreed to stays in one piece', async ({ page }) => {
  await signIn(page)
  await page.goto('/#/pages-info/index')
  await page.addStyleTag({ content: LARGEST })
  await topPage(page).getByRole('tab', { name: '待结算' }).click()
  await topPage(page).getByRole('button', { name: '同意结算' }).first().click()
  const sum = page.getByRole('dialog').locator('.price')
  await expect(sum).toContainText('.')
  const lines = () =>
    sum.evaluate((line) => {
      const range = document.createRange()
      range.selectNodeContents(line.lastChild!)
      return range.getClientRects().length
    })
  await expect.poll(lines).toBe(1)
})

test('a card that is too narrow is found', async ({ page }) => {
  const waitUntilLoaded = watchLoading(page)
  await page.goto('/#/pages-my/about/list')
  await waitUntilLoaded()
  await page.addStyleTag({ content: LARGEST })
  expect(await page.evaluate(measure)).toEqual([])
  await page.addStyleTag({
    content: '.page--top .page__scroll { white-space: nowrap } .page--top .page__scroll > * { width: 60px; background: #fff }',
  })
  expect((await page.evaluate(measure)).join()).toContain('leaves')
})

/**
 * Not every machine that runs this has Chinese type. Here each sign is a square, as wide as it is high, as on a phone;
 * signs.ttf holds nothing else.
 */
async function useSquareSigns(page: Page): Promise<void> {
  const font = readFileSync(new URL('signs.ttf', import.meta.url)).toString('base64')
  await page.evaluate(async (font) => {
    const face = new FontFace('PingFang SC', `url(data:font/ttf;base64,${font})`, { unicodeRange: 'U+3000-9FFF, U+FF00-FFEF' })
    document.fonts.add(await face.load())
  }, font)
}

// ---- in the page ----

/** What is wrong with the texts of the page on the screen, at each size of type. */
async function measure(): Promise<string[]> {
  const SHORTENED = 'is shortened'
  // What follows the width of the screen has done so.
  for (let frame = 0; frame < 2; frame += 1) await new Promise(requestAnimationFrame)
  // Up to 130 % every text can be read to its end.
  const largest = faultsNow()
    .filter((fault) => !fault.endsWith(SHORTENED))
    .map((fault) => `200 %: ${fault}`)
  const type = document.head.appendChild(document.createElement('style'))
  type.textContent = 'html:root, html:root * { text-size-adjust: 130% !important }'
  const large = faultsNow().map((fault) => `130 %: ${fault}`)
  type.remove()
  return [...largest, ...large]

  function faultsNow(): string[] {
    const found = [...document.querySelectorAll<HTMLInputElement>('.page--top input:placeholder-shown')]
      .filter(isTooShort)
      .map((field) => `“${field.placeholder}” ${SHORTENED}`)
    const whole: string[] = []
    const shortened: string[] = []
    let before: { said: string; lines: DOMRect[]; layer: Element | null }[] = []
    const texts = document.createTreeWalker(document.querySelector('.page--top')!, NodeFilter.SHOW_TEXT)
    while (texts.nextNode()) {
      const text = texts.currentNode as Text
      const parent = text.parentElement!
      const said = text.data.trim()
      if (!/[\p{L}\p{N}]/u.test(said) || parent.closest('[inert], [aria-hidden=true], svg')) continue
      if (!parent.checkVisibility({ visibilityProperty: true, opacityProperty: true, contentVisibilityAuto: true })) continue
      const range = document.createRange()
      range.selectNodeContents(text)
      const shown = parent.getBoundingClientRect()
      const lines = [...range.getClientRects()].filter(({ width, top }) => width > 1 && top < shown.bottom)
      if (!lines.length) continue

      const layer = layerOf(parent)
      const under = before.find((other) => other.layer === layer && other.lines.some((one) => lines.some((line) => overlap(one, line))))
      const trouble =
        lines.length > 3 && said.length / lines.length < 1.6 ? 'is squeezed' : troubleOf(parent, range.getBoundingClientRect())
      if (trouble === SHORTENED) shortened.push(said)
      else whole.push(said)
      if (trouble && trouble !== SHORTENED) found.push(`“${said.slice(0, 20)}” ${trouble}`)
      if (isBroken(text)) found.push(`“${said.slice(0, 20)}” breaks within a figure`)
      if (under) found.push(`“${said.slice(0, 20)}” lies over “${under.said.slice(0, 20)}”`)
      before = [{ said, lines, layer }, ...before.slice(0, 11)]
    }
    // What stands in full elsewhere on the page may be short here.
    const lost = shortened.filter((said) => !whole.some((other) => other.includes(said)))
    return [...found, ...lost.map((said) => `“${said.slice(0, 20)}” ${SHORTENED}`)]
  }

  /** One would read 25.9 in place of 25.90. */
  function isBroken(text: Text): boolean {
    return [...text.data.matchAll(/\d[\d,.]*/g)].some(({ 0: figure, index }) => {
      if (!/^\d[\d,]*[,.]\d+$/.test(figure)) return false
      const range = document.createRange()
      range.setStart(text, index)
      range.setEnd(text, index + figure.length)
      return new Set([...range.getClientRects()].filter(({ width }) => width > 1).map(({ top }) => Math.round(top))).size > 1
    })
  }

  /** A field tells what belongs into it. */
  function isTooShort(field: HTMLInputElement): boolean {
    if (!field.checkVisibility() || field.closest('[inert]')) return false
    const text = document.createElement('span')
    text.textContent = field.placeholder
    const { fontSize } = getComputedStyle(field, '::placeholder')
    // The size is that of the larger type already.
    text.style.cssText = `position: absolute; visibility: hidden; white-space: nowrap; font-size: ${fontSize}; text-size-adjust: 100% !important`
    field.after(text)
    const { width } = text.getBoundingClientRect()
    text.remove()
    const { paddingLeft, paddingRight } = getComputedStyle(field)
    return width > field.clientWidth - parseFloat(paddingLeft) - parseFloat(paddingRight) + 1.5
  }

  function overlap(one: DOMRect, other: DOMRect): boolean {
    const across = Math.min(one.right, other.right) - Math.max(one.left, other.left)
    const down = Math.min(one.bottom, other.bottom) - Math.max(one.top, other.top)
    return across > 3 && down > Math.min(one.height, other.height) / 2
  }

  /** Bars and badges lie over the page on purpose, and what is scrolled or swiped away lies under what is around it. */
  function layerOf(element: Element | null): Element | null {
    while (element && !element.matches('.van-swipe-item')) {
      const { position, overflow } = getComputedStyle(element)
      if (/absolute|fixed|sticky/.test(position) || /auto|scroll/.test(overflow)) break
      element = element.parentElement
    }
    return element
  }

  /** Goes from the text outwards, up to the edge of the screen. */
  function troubleOf(from: HTMLElement, text: DOMRect): string {
    let canScrollDown = false
    for (let box: HTMLElement | null = from; box && box !== document.body; box = box.parentElement) {
      const style = getComputedStyle(box)
      if (style.display === 'inline' || style.display === 'contents') continue
      const edge = box.getBoundingClientRect()
      // The title of a page may be short, and so may another panel of a row that is swiped.
      if (text.left >= edge.right || text.right <= edge.left || box.matches('.page-bar h1')) return ''
      if (style.webkitLineClamp !== 'none' && box.scrollHeight > box.clientHeight + 4) return SHORTENED
      if (/auto|scroll/.test(style.overflowX) && box.scrollWidth > box.clientWidth) return ''
      // Swiped panels got their width when the page opened.
      if (box.matches('.van-swipe-item') && Math.abs(edge.width - box.closest('.van-swipe')!.clientWidth) > 1) return ''
      if (box.matches('.van-swipe') && (text.top >= edge.bottom || text.bottom <= edge.top)) return ''
      canScrollDown ||= /auto|scroll/.test(style.overflowY)
      const name = `.${box.className.split(' ').slice(0, 2).join('.')}`
      const leaves = text.right > edge.right + 1.5 || text.left < edge.left - 1.5
      const falls = !canScrollDown && text.bottom > edge.bottom + 4
      if ((leaves || falls) && /hidden|clip/.test(style.overflow))
        return style.textOverflow === 'ellipsis' ? SHORTENED : `is cut off by ${name}`
      const isCard = style.backgroundColor !== 'rgba(0, 0, 0, 0)' || parseFloat(style.borderLeftWidth) > 0
      if (isCard && leaves) return `leaves ${name}`
      if (isCard && falls) return `falls out of ${name}`
    }
    return text.right > document.body.getBoundingClientRect().right + 1 ? 'leaves the screen' : ''
  }
}
