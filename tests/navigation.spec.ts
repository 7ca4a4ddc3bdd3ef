import { test } from '@playwright/test'
import { expectRoute, top } from './helpers'

test('an unknown address, a broken query and a reload end on a usable page', async ({ page }) => {
  await page.goto('/#/no/such/page?x=%zz')
  await top(page).getByText('回到首页').click()
  await expectRoute(page, '/pages/home/index')

  // Signing pages can't be opened by a link, nor again by a reload.
  await page.goto('/#/pages-bank/esign/esign-view?url=https%3A%2F%2Fevil.example')
  await page.reload()
  await expectRoute(page, '/pages/home/index')
})
