import { expect, test } from '@playwright/test'
import { loadModule } from './loadModule'

declare const testedModule: typeof import('../src/device/pictures')

/** A picture of 3000 x 1500 with nothing in it. */
const large = Buffer.from('<svg xmlns="http://www.w3.org/2000/svg" width="3000" height="1500"/>')
const picture = { name: 'card.svg', mimeType: 'image/svg+xml', buffer: large }

test('chosen pictures come small, in their order and no more than asked for', async ({ page }) => {
  await loadModule(page, 'src/device/pictures.ts')
  const choice = page.waitForEvent('filechooser')
  const sizes = page.evaluate(async () => {
    const paths = await testedModule.uploadFunc({ count: 2 }, true)
    return Promise.all(
      paths.map(async (path) => {
        const { type, size } = await fetch(path).then((response) => response.blob())
        const image = await createImageBitmap(await fetch(path).then((response) => response.blob()))
        return [type, image.width, image.height, size < 100_000]
      }),
    )
  })
  await (await choice).setFiles([picture, picture, picture])
  const small = ['image/jpeg', 2000, 1000, true]
  expect(await sizes).toEqual([small, small])
})

test('a file that is no picture is taken as it is, unless it must be small', async ({ page }) => {
  await loadModule(page, 'src/device/pictures.ts')
  const broken = { name: 'a.jpg', mimeType: 'image/jpeg', buffer: Buffer.from('?') }
  page.on('filechooser', (chooser) => chooser.setFiles(broken))
  expect(await page.evaluate(() => testedModule.uploadFuncByMedia())).toMatch(/^blob:/)
  await expect(page.evaluate(() => testedModule.uploadFunc({}, true))).rejects.toThrow('请换一张')
})

test('a picture that stays away leaves a quiet tile, and comes with the connection', async ({ page }) => {
  let away = true
  await page.route('**/static/**', (route) => (away ? route.abort() : route.continue()))
  await page.goto('/')
  const missing = page.locator('.page--top img[src*="charset=missing"]')
  await expect(missing.first()).toBeVisible()
  // None shows the browser's broken frame.
  await expect
    .poll(() =>
      page.evaluate(() => [...document.images].filter((one) => one.complete && one.getAttribute('src') && !one.naturalWidth).length),
    )
    .toBe(0)
  away = false
  await page.evaluate(() => window.dispatchEvent(new Event('online')))
  await expect(missing).toHaveCount(0)
})
