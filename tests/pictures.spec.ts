/*
 * Tests how pictures are chosen, reduced and displayed. The first two tests load the module into
 * the browser page and call its functions there, because they need a real file chooser and real
 * image decoding. The last one uses the app itself and cuts off its static files.
 */
import { expect } from '@playwright/test'
import { test } from './helpers'
import { loadModule } from './loadModule'

/**
 * Only a type for the compiler. The value exists in the browser page, so it can be used only
 * inside page.evaluate.
 */
declare const testedModule: typeof import('../src/device/pictures')

/** An empty picture of 3000 x 1500 pixels. */
const largePicture = Buffer.from('<svg xmlns="http://www.w3.org/2000/svg" width="3000" height="1500"/>')
const picture = { name: 'card.svg', mimeType: 'image/svg+xml', buffer: largePicture }

test('chosen pictures are reduced, and no more than the requested number is returned', async ({ page }) => {
  await loadModule(page, 'src/device/pictures.ts')
  const fileChooser = page.waitForEvent('filechooser')
  // Not awaited yet: uploadFunc can't finish until the files are set below, so an await here would
  // block the test.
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
  // Three files are offered for a count of 2, so one is dropped. The longer side shrinks from 3000
  // to 2000 and the ratio of 2:1 stays, which gives 2000 x 1000.
  await (await fileChooser).setFiles([picture, picture, picture])
  const reduced = ['image/jpeg', 2000, 1000, true]
  expect(await sizes).toEqual([reduced, reduced])
})

test('a file that isn’t a picture is returned unchanged, and refused if it has to be reduced', async ({ page }) => {
  await loadModule(page, 'src/device/pictures.ts')
  const invalidFile = { name: 'a.jpg', mimeType: 'image/jpeg', buffer: Buffer.from('?') }
  // A lasting listener, because both calls below open a chooser.
  page.on('filechooser', (chooser) => chooser.setFiles(invalidFile))
  expect(await page.evaluate(() => testedModule.uploadFuncByMedia())).toMatch(/^blob:/)
  await expect(page.evaluate(() => testedModule.uploadFunc({}, true))).rejects.toThrow('请换一张')
})

test('a picture that can’t load is replaced by a plain tile, and loads when the connection is back', async ({ page }) => {
  let isBlocked = true
  // The handler reads isBlocked at each request, so changing the variable later lets pictures
  // through without a new route.
  await page.route('**/static/**', (route) => (isBlocked ? route.abort() : route.continue()))
  await page.goto('/')
  const placeholders = page.locator('.page--top img[src*="charset=missing"]')
  await expect(placeholders.first()).toBeVisible()
  // No picture shows the browser's icon for a broken image.
  await expect
    .poll(() =>
      page.evaluate(
        () => [...document.images].filter((image) => image.complete && image.getAttribute('src') && !image.naturalWidth).length,
      ),
    )
    .toBe(0)
  isBlocked = false
  // Blocking requests doesn't make the browser offline, so it wouldn't fire this event by itself.
  // The test sends it to tell the app to load the pictures again.
  await page.evaluate(() => window.dispatchEvent(new Event('online')))
  await expect(placeholders).toHaveCount(0)
})
