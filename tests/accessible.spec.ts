// Everybody can read and use the pages: what a machine can find against WCAG 2.2 AA, it doesn't find here.
import { expect, test } from '@playwright/test'
import type { Page } from '@playwright/test'
import { freshPhone, signIn, top } from './helpers'

/** New pages are added here: the route, and behind it the names of what is tapped to see a dialog or a sheet. */
const pages: Record<string, (string | [route: string, ...taps: string[]])[]> = {
  'a guest': ['/pages/home/index', '/platforms/app-plus/login'],
  'a newcomer': ['/platforms/app-plus/realName/index'],
  'a farmer': ['/pages/home/index', '/pages/consult/index', '/pages/my/index'],
  'an enterprise': ['/pages/my/index'],
}

/** Split, so that the browsers share the work. */
const SHARE = 15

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
          await page.getByRole('button', { name: tap }).filter({ visible: true }).first().click()
          await page.waitForLoadState('networkidle')
        }
        await expect(top(page)).toBeVisible()
        expect.soft(await barriers(page), [route, ...taps].join(' → ')).toEqual([])
      }
    })
  }
}

interface Violation {
  id: string
  nodes: { target: string[]; failureSummary: string }[]
}

async function barriers(page: Page): Promise<string[]> {
  const found = await page.evaluate(async () => {
    const { axe } = window as unknown as { axe: { run(options: object): Promise<{ violations: Violation[] }> } }
    return (await axe.run({ runOnly: ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa', 'wcag22aa'] })).violations
  })
  return found.flatMap(({ id, nodes }) => nodes.map(({ target, failureSummary }) => `${id}: ${target.join(' ')}\n${failureSummary}`))
}
