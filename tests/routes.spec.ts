import { expect, test } from '@playwright/test'
import { routes, windowOptions } from '../src/navigation/pageConfig'
import { freshPhone, signIn, topPage, watchLoading } from './helpers'

// Split, so that the browsers share the work.
const SHARES = 4
const open = routes.filter((route) => !windowOptions(route).internalOnly)

for (const who of ['a guest', 'a farmer', 'an enterprise']) {
  for (let share = 0; share < SHARES; share++) {
    test(`every page opens for ${who}, also without its values (${share + 1}/${SHARES})`, async ({ page }) => {
      test.setTimeout(300_000)
      if (who !== 'a guest') await signIn(page, freshPhone(), who === 'a farmer' ? 'person' : 'enterprise')
      const faults: string[] = []
      let route = ''
      page.on('pageerror', (error) => faults.push(`${route}: ${error.message}`))
      // The app catches what its pages throw, tells the user that something went wrong, and writes down what.
      page.on('console', (message) => {
        if (message.type() === 'error' && /^(Type|Reference|Range|Syntax)Error/.test(message.text()))
          faults.push(`${route}: ${message.text()}`)
      })
      // Behind the question whether to sign in, a page goes on waiting.
      const waitUntilLoaded = watchLoading(page, { mayShowSpinner: true })
      await page.goto('/')
      for (route of open.filter((_, index) => index % SHARES === share)) {
        await page.evaluate((hash) => location.replace(hash), `#${route}`)
        await waitUntilLoaded()
        // A page may lead on at once or ask the user to sign in, but it doesn't stay empty.
        await expect.poll(() => topPage(page).evaluate(somethingToSee), { message: route }).toBe(true)
      }
      expect(faults).toEqual([])
    })
  }
}

function somethingToSee(page: Element): boolean {
  if ([...document.querySelectorAll('.van-popup')].some((popup) => popup.clientHeight)) return true
  const content = page.querySelector<HTMLElement>('.page__scroll')
  const text = content?.innerText.trim()
  return text ? !text.includes('页面出了点问题') : !!content?.querySelector('img, iframe, input, canvas, video')
}
