// The app as installed on a phone. The sandbox simulates the native shell.
import { expect, test } from '@playwright/test'
import type { Directory, Encoding } from '@capacitor/filesystem'
import type { Page } from '@playwright/test'
import { expectRoute, open, signIn, topPage } from './helpers'
import { loadModule } from './loadModule'

/**
 * These three names exist in the browser page and not in the test's own process, so they can be
 * used only inside functions passed to page.evaluate.
 */
declare const testedModule: typeof import('../src/device/pictures')
declare const Capacitor: { Plugins: { Filesystem?: typeof import('@capacitor/filesystem').Filesystem } }
declare const tillmoraSandbox: { emit(event: string, data?: object): void }

const homeRoute = '/pages/home/index'
const aboutRoute = '/pages-my/about/list'
const certificatesRoute = '/pages-agreement/qualify-info'

async function startApp(page: Page, system: 'android' | 'ios', route = homeRoute): Promise<void> {
  // The system stands before the #, so changing it loads the page and starts the app anew. A
  // change behind the # alone wouldn't.
  await page.goto(`/?system=${system}#${route}`)
  await expectRoute(page, route)
}

async function openCertificates(page: Page): Promise<void> {
  await topPage(page).getByText('资质证照信息').click()
  await expectRoute(page, certificatesRoute)
}

test('Android’s back button closes the open dialog, then the page, then the app', async ({ page }) => {
  await signIn(page)
  await startApp(page, 'android', aboutRoute)
  await topPage(page).getByText('注销').click()
  const warning = page.getByText('账户注销后，您的账号将无法使用')
  await expect(warning).toBeVisible()

  // Each call closes only what is on top. The four calls below close the warning, the certificates
  // and the about page, and then put the app in the background.
  const goBack = () => page.evaluate(() => tillmoraSandbox.emit('backButton'))
  await goBack()
  await expect(warning).toBeHidden()
  await openCertificates(page)
  await goBack()
  await expectRoute(page, aboutRoute)
  // The app was started on the about page and not on the home page, but back has to lead home all
  // the same.
  await goBack()
  await expectRoute(page, homeRoute)
  await goBack()
  await expect(page.getByText('Tillmora已退到后台')).toBeVisible()
})

test('Android’s back button asks about unsaved input, like the page’s back arrow', async ({ page }) => {
  await signIn(page)
  await startApp(page, 'android', '/pages-adviser/fillInformation')
  await topPage(page).getByLabel('详细地址').fill('永安村三组')
  await page.evaluate(() => tillmoraSandbox.emit('backButton'))
  await expect(page.getByRole('dialog')).toContainText('您确定要退出编辑？')
  await page.getByRole('button', { name: '取消' }).click()
  // '取消' keeps the page open, and the typed address must have survived the question.
  await expect(topPage(page).getByLabel('详细地址')).toHaveValue('永安村三组')
})

test('on an iPhone, a swipe from the edge of the screen closes the page', async ({ page }) => {
  await startApp(page, 'ios', aboutRoute)
  await openCertificates(page)
  const devTools = await page.context().newCDPSession(page)
  const swipe = async (from: number, to: number) => {
    await devTools.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [{ x: from, y: 400 }] })
    // Moves in steps of 15 pixels with pauses, like a finger. The last point is the last step that
    // isn't beyond to: 68 for the swipe from 8 to 80, and 188 for the one from 8 to 200.
    for (let x = from; x <= to; x += 15) {
      await devTools.send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: [{ x, y: 402 }] })
      await page.waitForTimeout(40)
    }
    await devTools.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
  }
  // This swipe is too short to close the page, so the certificates stay open.
  await swipe(8, 80)
  await expectRoute(page, certificatesRoute)
  await swipe(8, 200)
  await expectRoute(page, aboutRoute)
})

test('with the largest type, the bottom bar doesn’t cover the focused field', async ({ page }) => {
  await signIn(page)
  await open(page, '/pages-autumn-order/sign/sign-order?ruleId=230141')
  // Doubles the text size as a large system font would. The !important lets the rule win over the
  // app's ordinary styles.
  await page.addStyleTag({ content: 'html, html * { text-size-adjust: 200% !important }' })
  const amount = topPage(page).getByLabel('预计交货数量').first()
  await amount.focus()
  const isCovered = () =>
    amount.evaluate((field) => {
      // Looks at a point 5 pixels inside the field's lower left corner. If the topmost element
      // there is neither the field nor a part of it, something covers it. A point outside the
      // viewport gives null and counts as covered too.
      const { x, bottom } = field.getBoundingClientRect()
      return !field.contains(document.elementFromPoint(x + 5, bottom - 5))
    })
  await expect.poll(isCovered).toBe(false)
})

test('the keyboard doesn’t cover the focused field', async ({ page }) => {
  await open(page, '/platforms/app-plus/editPwd')
  const lastField = topPage(page).getByRole('textbox').last()
  await lastField.focus()
  // Makes the viewport lower while the field has the focus, as an opening keyboard does.
  await page.setViewportSize({ width: 390, height: 300 })
  await expect(lastField).toBeInViewport({ ratio: 1 })
})

test('a link from outside opens its page in the app', async ({ page }) => {
  await startApp(page, 'ios')
  await page.evaluate(() => tillmoraSandbox.emit('appUrlOpen', { url: 'tillmora://open?sharePath=%2Fpages-my%2Fabout%2Flist%3Ffrom%3Da' }))
  await expectRoute(page, aboutRoute)
  // The link opened its page on top of the home page, so going back must lead there.
  await page.goBack()
  await expectRoute(page, homeRoute)
  await page.evaluate(() => tillmoraSandbox.emit('appUrlOpen', { url: 'tillmora://open?sharePath=/no/such/page' }))
  await expect(topPage(page).getByText('没有找到这个页面')).toBeVisible()
})

test('the user stays signed in when the phone clears the web storage', async ({ page }) => {
  await signIn(page)
  await startApp(page, 'android')
  const token = await page.evaluate(() => localStorage.token)
  // document.hidden is read-only, so it is redefined. Together with the event below, this tells
  // the app that it went to the background, which is when it writes its backup.
  await page.evaluate(() => Object.defineProperty(document, 'hidden', { value: true }))
  const hideAppAndReadBackup = () =>
    page.evaluate(() => {
      document.dispatchEvent(new Event('visibilitychange'))
      const file = { path: 'storage.json', directory: 'LIBRARY_NO_CLOUD' as Directory, encoding: 'utf8' as Encoding }
      // A failed read returns the error as text, so the poll goes on until the file exists and
      // contains the token.
      return Capacitor.Plugins.Filesystem?.readFile(file).then(({ data }) => data, String)
    })
  // Right after the start, the app isn't ready to write its backup yet, so repeat the event.
  await expect.poll(hideAppAndReadBackup).toContain('token')
  // This address has the same storage but runs none of the app's code, so nothing can write the
  // data back after it is cleared.
  await page.goto('/favicon.svg')
  await page.evaluate(() => localStorage.clear())
  await startApp(page, 'android')
  // The web storage was empty before this start, so the token must come from the backup.
  expect(await page.evaluate(() => localStorage.token)).toBe(token)
})

test('a user chooses a picture from the phone’s album, and a second tap is ignored', async ({ page }) => {
  await page.addInitScript(() => {
    // Runs before the page's own scripts, so the module already finds an Android shell when it
    // loads.
    Object.assign(window, { CapacitorCustomPlatform: { name: 'android' }, tillmoraSandbox: { getPlatform: () => 'android' } })
  })
  await loadModule(page, 'src/device/pictures.ts')
  // Turns a rejection into the error's name, so a cancelled choice can be compared like a normal
  // result.
  const choose = () => page.evaluate(() => testedModule.uploadFuncByMedia().catch(({ name }) => name))

  // Not awaited, so the first choice is still open during the second tap. The second call ends at
  // once, and the first only when the user cancels.
  const cancelledChoice = choose()
  expect(await choose(), 'a second tap').toBe('Cancelled')
  await page.getByRole('button', { name: '取消' }).click()
  expect(await cancelledChoice).toBe('Cancelled')

  const choice = choose()
  // The wait starts before the tap that opens the file chooser, or the event could be missed.
  const fileChooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: '从手机相册选择' }).click()
  await (await fileChooser).setFiles('public/favicon.svg')
  expect(await choice).toMatch(/^blob:/)
})
