import { expect, test } from '@playwright/test'
import { failNext, open, signIn } from './helpers'

test('a lost call stays lost, also where the browser would send it again', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, '/pages/consult/index')
  await page.waitForLoadState('networkidle')
  const match = 'external-user/login/pwd'
  await failNext(page, phone, { match, effect: 'loseRequest' })
  const call = () =>
    page.evaluate(
      ([path, mobile]) =>
        fetch(`/gw/user-base/api/${path}`, { method: 'POST', body: JSON.stringify({ mobile, password: 'Tillmora1' }) }).then(
          (reply) => reply.status,
          () => 'lost',
        ),
      [match, phone],
    )
  expect([await call(), await call()]).toEqual(['lost', 200])
})
