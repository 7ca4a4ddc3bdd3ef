// Screen readers announce each change on a page exactly once, and announce nothing that has not happened.
import { expect, test } from '@playwright/test'
import type { Page } from '@playwright/test'
import { currentSeason } from '../sandbox/land/season'
import { open, signIn, tap, topPage } from './helpers'

/** Returns a function that returns the texts announced since its last call, without the loading messages. */
async function recordAnnouncements(page: Page): Promise<() => Promise<string[]>> {
  // The script runs only in documents loaded after this call, so start recording before opening
  // the page under test. Each new document begins with an empty array.
  await page.addInitScript(() => {
    // The observer and the reader share this array. The reader empties it in place with splice,
    // because the observer would keep filling the old array if a new one were assigned.
    const announcements: string[] = ((window as { announcements?: string[] }).announcements = [])
    new MutationObserver((records) => {
      for (const { target, addedNodes } of records) {
        // The target is the node whose children changed. It can be the document itself, which has
        // no closest method.
        const liveRegion = (target as Element).closest?.('[role=status], [role=alert]')
        // Clearing a region only removes nodes, so it isn't recorded. Two separate additions store
        // the region's text twice, which makes a repeated announcement show up in toEqual.
        if (liveRegion && addedNodes.length) announcements.push(liveRegion.textContent)
      }
    }).observe(document, { childList: true, subtree: true })
  })
  return () =>
    page.evaluate(() =>
      (window as { announcements?: string[] })
        .announcements!.splice(0)
        .filter((text) => text && !/^(加载中|正在加载|加载完成)$/.test(text)),
    )
}

test('prices that are still loading are never announced as missing', async ({ page }) => {
  await signIn(page)
  const takeAnnouncements = await recordAnnouncements(page)
  await open(page, '/pages-home/postedPricePublicity')
  await page.getByRole('button', { name: '稍后' }).click()
  await expect(topPage(page).getByRole('row', { name: '最新' })).toBeVisible()
  // This reads once, after the row is visible, so the list covers the loading time. A poll would
  // accept the first empty read.
  expect(await takeAnnouncements()).toEqual([])
})

test('a search without a match and each result of a calculator are announced once', async ({ page }) => {
  await signIn(page)
  const takeAnnouncements = await recordAnnouncements(page)
  await open(page, '/pages-my/bank/bank-list')
  await expect(topPage(page).getByText('中国农业银行')).toBeVisible()
  await takeAnnouncements()
  await topPage(page).getByRole('searchbox').fill('没有这家')
  await page.keyboard.press('Enter')
  // Each poll empties the list, so the expected texts have to arrive in one read. A text recorded
  // twice gives two entries and doesn't match.
  await expect.poll(takeAnnouncements).toEqual(['没有找到这家银行，换几个字再试试'])

  await open(page, '/pages-settlement/settle-calculator')
  await topPage(page).getByLabel('基差价格').fill('20')
  await topPage(page).getByLabel('期货盘面价格').fill('2300')
  await takeAnnouncements()
  // The second round has the same input and result, and its unchanged text must be announced
  // again.
  for (let time = 0; time < 2; time++) {
    await tap(page, '开始计算')
    await expect.poll(takeAnnouncements).toEqual(['预计0.9396元/斤'])
  }
})

test('an invalid quantity is announced after the typing, not after its first digit', async ({ page }) => {
  await page.clock.install()
  await signIn(page)
  const takeAnnouncements = await recordAnnouncements(page)
  await open(page, '/pages-settlement/delivery-calculator')
  const quantity = topPage(page).getByLabel('Trovell数量')
  // The clock is stopped, so that there is no pause between the digits on a busy machine.
  await page.clock.pauseAt(Date.now() + 60_000)
  await quantity.pressSequentially('100')
  // This runs the timers that are due within five seconds. The first digit alone, 1, isn't a
  // multiple of 10, so a delayed message about it would be recorded by now.
  await page.clock.runFor(5000)
  expect(await takeAnnouncements()).toEqual([])
  await page.clock.resume()
  // The quantity becomes 1005, which isn't a multiple of 10.
  await quantity.pressSequentially('5')
  await expect.poll(takeAnnouncements).toEqual(['只能输入10的倍数'])
})

test('submitting an empty form by keyboard focuses the first invalid field, and announces no other errors', async ({ page }) => {
  await signIn(page)
  const takeAnnouncements = await recordAnnouncements(page)
  await open(page, `/pages-land/info/add?contractType=1&seasonId=${currentSeason.id}`)
  const submitButton = topPage(page).getByRole('button', { name: '下一步' })
  await expect(submitButton).toBeVisible()
  await takeAnnouncements()
  await expect(async () => {
    await page.keyboard.press('Tab')
    await expect(submitButton).toBeFocused({ timeout: 1 })
  }).toPass()
  // Errors of a field are announced only some time after the last input.
  await page.waitForTimeout(1500)
  await submitButton.press('Enter')
  await expect(topPage(page).getByRole('button', { name: '所在村' })).toBeFocused()
  // Nothing was taken since before the tabbing, so this covers the fields passed on the way, the
  // wait and the submission.
  expect(await takeAnnouncements()).toEqual([])

  await open(page, '/pages-my/bank/bank-card-add')
  await tap(page, '下一步')
  await expect(topPage(page).getByLabel('银行卡号')).toBeFocused()
  await expect.poll(takeAnnouncements).toEqual(['请输入银行卡号'])
})
