import { expect, test } from '@playwright/test'
import type { Page } from '@playwright/test'

const top = (page: Page) => page.locator('.page--top')
const route = (page: Page) => top(page).getAttribute('data-route')

test('an unknown address, a broken query and a reload end on a usable page', async ({ page }) => {
  await page.goto('/#/no/such/page?x=%zz')
  await top(page).getByRole('button', { name: '回到首页' }).click()
  expect(await route(page)).toBe('/pages/home/index')

  // Signing pages can't be opened by a link, nor again by a reload.
  await page.goto('/#/pages-bank/esign/esign-view?url=https%3A%2F%2Fevil.example')
  await page.reload()
  await expect(top(page)).toHaveAttribute('data-route', '/pages/home/index')
})
