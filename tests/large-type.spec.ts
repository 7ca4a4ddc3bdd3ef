// Many users have large type. No text may leave its card, be cut off, shortened or squeezed, or overlap another text.
import { readFileSync } from 'node:fs'
import { expect, test } from '@playwright/test'
import type { Page } from '@playwright/test'
import { routes, getPageOptions } from '../src/navigation/pageConfig'
import { signIn, topPage, watchLoading } from './helpers'

/** Pages that only signed-out users can open. */
const guestPages = ['/platforms/app-plus/login', '/pages-mp/welcome/authorization-info']

const signedInRoutes: string[] = routes.filter((route) => !getPageOptions(route).internalOnly && !guestPages.includes(route))

/** Has the effect of the phone's setting for the text size. Set it before a page opens, because some heights are computed only then. */
const LARGEST_TEXT_CSS = 'html, html * { text-size-adjust: 200% !important }'

/** Pages that are empty unless the user comes from another page. Each path has the other page's route and the buttons to tap there. */
const personPaths: [route: string, ...taps: string[]][] = [
  ['/pages/consult/index', '一周粮价'],
  ['/pages-settlement/settle', '全选', '选择结算方式'],
  ['/pages-appointment/grainSellerIndex', '合同送粮', '三代协议合同'],
  ['/pages-appointment/appointmentList', '查看预约详情'],
  ['/pages-appointment/settlementList', '查看结算单详情'],
]

/** Pages that are also checked for an enterprise, because its long names and large sums need more space. */
const enterprisePaths: typeof personPaths = [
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

// The depot that is nearest to this position has prices, which the home tab shows.
test.use({ geolocation: { latitude: 46.2, longitude: 127.1 }, permissions: ['geolocation'] })

/** The pages are split into this number of tests, which run in parallel. */
const TEST_COUNT = 3

const allPersonPaths = [...signedInRoutes.map((route): [string, ...string[]] => [route]), ...personPaths]
const pathsByTest = Array.from({ length: TEST_COUNT }, (_, testIndex) =>
  allPersonPaths.filter((_, index) => index % TEST_COUNT === testIndex),
)

for (const [testIndex, paths] of [...pathsByTest, enterprisePaths].entries()) {
  const identity = paths === enterprisePaths ? 'enterprise' : 'person'
  test(`all texts are readable at 130 % and 200 %, on small and normal phones: ${identity}, part ${testIndex + 1}`, async ({ page }) => {
    test.setTimeout(300_000)
    await signIn(page, undefined, identity)
    const waitUntilLoaded = watchLoading(page)
    for (const name of ['结算提示', '预警提示']) {
      await page.addLocatorHandler(page.getByRole('dialog', { name }), (dialog) => dialog.getByRole('button', { name: '我知道了' }).click())
    }
    await page.goto('/')
    await useSquareCharacters(page)
    await page.addStyleTag({ content: LARGEST_TEXT_CSS })

    const faults: string[] = []
    let widths = [390, 320]
    for (const [route, ...taps] of paths) {
      if (taps.length) await page.setViewportSize({ width: 390, height: 844 })
      await page.evaluate((route) => location.replace(`#${route}`), route)
      await waitUntilLoaded()
      for (const name of taps) {
        const checkbox = topPage(page).getByRole('checkbox', { name: new RegExp(`${name}$`) })
        await topPage(page).getByRole('button', { name }).or(checkbox).filter({ visible: true }).first().click()
        await waitUntilLoaded()
      }
      const name = [route.split('?')[0], ...taps].join(' → ')
      for (const width of widths) {
        await page.setViewportSize({ width, height: 844 })
        faults.push(...(await page.evaluate(findLayoutFaults)).map((fault) => `${name}, ${width} px at ${fault}`))
      }
      // The next page starts with the current width. This saves a resize.
      widths = widths.reverse()
    }
    expect(faults).toEqual([])
  })
}

test('the sum in the confirmation of a settlement isn’t broken across lines', async ({ page }) => {
  await signIn(page)
  await page.goto('/#/pages-info/index')
  await page.addStyleTag({ content: LARGEST_TEXT_CSS })
  await topPage(page).getByRole('tab', { name: '待结算' }).click()
  await topPage(page).getByRole('button', { name: '同意结算' }).first().click()
  const sum = page.getByRole('dialog').locator('.price')
  await expect(sum).toContainText('.')
  const countLines = () =>
    sum.evaluate((line) => {
      const range = document.createRange()
      range.selectNodeContents(line.lastChild!)
      return range.getClientRects().length
    })
  await expect.poll(countLines).toBe(1)
})

test('the check reports a card that is too narrow for its text', async ({ page }) => {
  const waitUntilLoaded = watchLoading(page)
  await page.goto('/#/pages-my/about/list')
  await waitUntilLoaded()
  await page.addStyleTag({ content: LARGEST_TEXT_CSS })
  expect(await page.evaluate(findLayoutFaults)).toEqual([])
  await page.addStyleTag({
    content: '.page--top .page__scroll { white-space: nowrap } .page--top .page__scroll > * { width: 60px; background: #fff }',
  })
  expect((await page.evaluate(findLayoutFaults)).join()).toContain('leaves')
})

/**
 * Not every machine that runs the tests has a Chinese font. This font draws each Chinese character as a square, so its width is the
 * same as on a phone.
 */
async function useSquareCharacters(page: Page): Promise<void> {
  const font = readFileSync(new URL('square-characters.ttf', import.meta.url)).toString('base64')
  await page.evaluate(async (font) => {
    const face = new FontFace('PingFang SC', `url(data:font/ttf;base64,${font})`, { unicodeRange: 'U+3000-9FFF, U+FF00-FFEF' })
    document.fonts.add(await face.load())
  }, font)
}

// ---- functions that run in the browser ----

/** Returns the layout faults of all texts on the top page, at text sizes of 200 % and 130 %. */
async function findLayoutFaults(): Promise<string[]> {
  const SHORTENED = 'is shortened'
  // Wait until scripts have adapted the layout to the new width.
  for (let frame = 0; frame < 2; frame += 1) await new Promise(requestAnimationFrame)
  // At a text size of 200 %, the app may shorten texts. At 130 % it may not.
  const faultsAt200 = findFaults()
    .filter((fault) => !fault.endsWith(SHORTENED))
    .map((fault) => `200 %: ${fault}`)
  const style = document.head.appendChild(document.createElement('style'))
  style.textContent = 'html:root, html:root * { text-size-adjust: 130% !important }'
  const faultsAt130 = findFaults().map((fault) => `130 %: ${fault}`)
  style.remove()
  return [...faultsAt200, ...faultsAt130]

  function findFaults(): string[] {
    const faults = [...document.querySelectorAll<HTMLInputElement>('.page--top input:placeholder-shown')]
      .filter(isTooNarrow)
      .map((field) => `“${field.placeholder}” ${SHORTENED}`)
    const fullTexts: string[] = []
    const shortenedTexts: string[] = []
    let previousTexts: { content: string; lines: DOMRect[]; layer: Element | null }[] = []
    const texts = document.createTreeWalker(document.querySelector('.page--top')!, NodeFilter.SHOW_TEXT)
    while (texts.nextNode()) {
      const text = texts.currentNode as Text
      const parent = text.parentElement!
      const content = text.data.trim()
      if (!/[\p{L}\p{N}]/u.test(content) || parent.closest('[inert], [aria-hidden=true], svg')) continue
      if (!parent.checkVisibility({ visibilityProperty: true, opacityProperty: true, contentVisibilityAuto: true })) continue
      const range = document.createRange()
      range.selectNodeContents(text)
      const box = parent.getBoundingClientRect()
      const lines = [...range.getClientRects()].filter(({ width, top }) => width > 1 && top < box.bottom)
      if (!lines.length) continue

      const layer = findLayer(parent)
      const overlappedText = previousTexts.find(
        (other) => other.layer === layer && other.lines.some((otherLine) => lines.some((line) => areOverlapping(otherLine, line))),
      )
      const fault =
        lines.length > 3 && content.length / lines.length < 1.6 ? 'is squeezed' : findBoxFault(parent, range.getBoundingClientRect())
      if (fault === SHORTENED) shortenedTexts.push(content)
      else fullTexts.push(content)
      if (fault && fault !== SHORTENED) faults.push(`“${content.slice(0, 20)}” ${fault}`)
      if (hasBrokenNumber(text)) faults.push(`“${content.slice(0, 20)}” breaks within a number`)
      if (overlappedText) faults.push(`“${content.slice(0, 20)}” overlaps “${overlappedText.content.slice(0, 20)}”`)
      previousTexts = [{ content, lines, layer }, ...previousTexts.slice(0, 11)]
    }
    // A text may be shortened if the page also shows it in full.
    const unreadable = shortenedTexts.filter((content) => !fullTexts.some((fullText) => fullText.includes(content)))
    return [...faults, ...unreadable.map((content) => `“${content.slice(0, 20)}” ${SHORTENED}`)]
  }

  /** Whether a number with decimals is broken across lines, so the user could misread 25.90 as 25.9. */
  function hasBrokenNumber(text: Text): boolean {
    return [...text.data.matchAll(/\d[\d,.]*/g)].some(({ 0: number, index }) => {
      if (!/^\d[\d,]*[,.]\d+$/.test(number)) return false
      const range = document.createRange()
      range.setStart(text, index)
      range.setEnd(text, index + number.length)
      return new Set([...range.getClientRects()].filter(({ width }) => width > 1).map(({ top }) => Math.round(top))).size > 1
    })
  }

  /** Whether the field is too narrow for its placeholder. */
  function isTooNarrow(field: HTMLInputElement): boolean {
    if (!field.checkVisibility() || field.closest('[inert]')) return false
    const text = document.createElement('span')
    text.textContent = field.placeholder
    const { fontSize } = getComputedStyle(field, '::placeholder')
    // The computed font size already includes the text size setting.
    text.style.cssText = `position: absolute; visibility: hidden; white-space: nowrap; font-size: ${fontSize}; text-size-adjust: 100% !important`
    field.after(text)
    const { width } = text.getBoundingClientRect()
    text.remove()
    const { paddingLeft, paddingRight } = getComputedStyle(field)
    return width > field.clientWidth - parseFloat(paddingLeft) - parseFloat(paddingRight) + 1.5
  }

  function areOverlapping(first: DOMRect, second: DOMRect): boolean {
    const width = Math.min(first.right, second.right) - Math.max(first.left, second.left)
    const height = Math.min(first.bottom, second.bottom) - Math.max(first.top, second.top)
    return width > 3 && height > Math.min(first.height, second.height) / 2
  }

  /** Returns the closest positioned or scrollable element. Texts on different layers may overlap, as bars cover the page on purpose. */
  function findLayer(element: Element | null): Element | null {
    while (element && !element.matches('.van-swipe-item')) {
      const { position, overflow } = getComputedStyle(element)
      if (/absolute|fixed|sticky/.test(position) || /auto|scroll/.test(overflow)) break
      element = element.parentElement
    }
    return element
  }

  /** Compares the text with each box around it, from the innermost one to the screen. Returns nothing if it fits. */
  function findBoxFault(innermostBox: HTMLElement, textRect: DOMRect): string {
    let canScrollDown = false
    for (let box: HTMLElement | null = innermostBox; box && box !== document.body; box = box.parentElement) {
      const style = getComputedStyle(box)
      if (style.display === 'inline' || style.display === 'contents') continue
      const boxRect = box.getBoundingClientRect()
      // Page titles may be shortened. Panels of a carousel that aren't on the screen don't count.
      if (textRect.left >= boxRect.right || textRect.right <= boxRect.left || box.matches('.page-bar h1')) return ''
      if (style.webkitLineClamp !== 'none' && box.scrollHeight > box.clientHeight + 4) return SHORTENED
      if (/auto|scroll/.test(style.overflowX) && box.scrollWidth > box.clientWidth) return ''
      // A carousel sets the width of its panels when the page opens, so it doesn't follow a resize.
      if (box.matches('.van-swipe-item') && Math.abs(boxRect.width - box.closest('.van-swipe')!.clientWidth) > 1) return ''
      if (box.matches('.van-swipe') && (textRect.top >= boxRect.bottom || textRect.bottom <= boxRect.top)) return ''
      canScrollDown ||= /auto|scroll/.test(style.overflowY)
      const name = `.${box.className.split(' ').slice(0, 2).join('.')}`
      const isTooWide = textRect.right > boxRect.right + 1.5 || textRect.left < boxRect.left - 1.5
      const isTooLow = !canScrollDown && textRect.bottom > boxRect.bottom + 4
      if ((isTooWide || isTooLow) && /hidden|clip/.test(style.overflow))
        return style.textOverflow === 'ellipsis' ? SHORTENED : `is cut off by ${name}`
      const isCard = style.backgroundColor !== 'rgba(0, 0, 0, 0)' || parseFloat(style.borderLeftWidth) > 0
      if (isCard && isTooWide) return `leaves ${name}`
      if (isCard && isTooLow) return `extends below ${name}`
    }
    return textRect.right > document.body.getBoundingClientRect().right + 1 ? 'leaves the screen' : ''
  }
}
