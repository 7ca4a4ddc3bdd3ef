/*
 * Checks the sandbox itself: a request marked as lost must fail in the browser, and only that one.
 */
import { expect, test } from '@playwright/test'
import { failNextRequest, open, signIn } from './helpers'

test('the sandbox loses a request even if the browser retries it', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, '/pages/consult/index')
  await page.waitForLoadState('networkidle')
  const match = 'external-user/login/pwd'
  await failNextRequest(page, phone, { match, effect: 'loseRequest' })
  const trySignIn = () =>
    page.evaluate(
      ([path, mobile]) =>
        fetch(`/gw/user-base/api/${path}`, { method: 'POST', body: JSON.stringify({ mobile, password: 'Tillmora1' }) }).then(
          (reply) => reply.status,
          () => 'lost',
        ),
      [match, phone],
    )
  // The second call starts after the first has ended. If a silent retry got through, the first
  // would give 200 instead of `lost`.
  expect([await trySignIn(), await trySignIn()]).toEqual(['lost', 200])
})
