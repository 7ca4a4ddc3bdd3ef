import { expect, test } from '@playwright/test'
import { routes, getPageOptions } from '../src/navigation/pageConfig'
import { freshPhone, signIn, topPage, watchLoading } from './helpers'

// The pages are split into this number of tests for each user, which run in parallel.
const TESTS_PER_USER = 4
const linkableRoutes = routes.filter((route) => !getPageOptions(route).internalOnly)

for (const user of ['a guest', 'a farmer', 'an enterprise']) {
  for (let testIndex = 0; testIndex < TESTS_PER_USER; testIndex++) {
    test(`every page opens for ${user} without query values (${testIndex + 1}/${TESTS_PER_USER})`, async ({ page }) => {
      test.setTimeout(300_000)
      if (user !== 'a guest') await signIn(page, freshPhone(), user === 'a farmer' ? 'person' : 'enterprise')
      const faults: string[] = []
      let route = ''
      page.on('pageerror', (error) => faults.push(`${route}: ${error.message}`))
      // The app catches the errors of its pages, shows a message and logs the error to the console.
      page.on('console', (message) => {
        if (message.type() === 'error' && /^(Type|Reference|Range|Syntax)Error/.test(message.text()))
          faults.push(`${route}: ${message.text()}`)
      })
      // While the app asks a guest to sign in, the page behind the dialog still shows its spinner.
      const waitUntilLoaded = watchLoading(page, { mayShowSpinner: true })
      await page.goto('/')
      for (route of linkableRoutes.filter((_, index) => index % TESTS_PER_USER === testIndex)) {
        await page.evaluate((hash) => location.replace(hash), `#${route}`)
        await waitUntilLoaded()
        // A page may redirect or ask the user to sign in, but it doesn't stay empty.
        await expect.poll(() => topPage(page).evaluate(hasContent), { message: route }).toBe(true)
      }
      expect(faults).toEqual([])
    })
  }
}

function hasContent(page: Element): boolean {
  if ([...document.querySelectorAll('.van-popup')].some((popup) => popup.clientHeight)) return true
  const content = page.querySelector<HTMLElement>('.page__scroll')
  const text = content?.innerText.trim()
  return text ? !text.includes('页面出了点问题') : !!content?.querySelector('img, iframe, input, canvas, video')
}
