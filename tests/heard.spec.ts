// What comes by itself is read out to those who can't see it: once, and nothing that isn't so.
import { expect, test } from '@playwright/test'
import type { Page } from '@playwright/test'
import { currentSeason } from '../sandbox/land/season'
import { open, signIn, tap, topPage } from './helpers'

/** What was read out since the last call, but for the waiting. */
async function listen(page: Page): Promise<() => Promise<string[]>> {
  // Call `listen` before the first page opens, because the script runs when a document loads.
  // Later calls of `open` change just the hash, so the list is kept across them and tests empty it
  // with `heard()`.
  await page.addInitScript(() => {
    const heard: string[] = ((window as { heard?: string[] }).heard = [])
    // Records the whole text of a status or alert region when nodes are added in it. Removals
    // don't count, and changing the text of an existing node isn't observed. A target may be the
    // document itself, which has no `closest`, hence the `?.`.
    new MutationObserver((records) => {
      for (const { target, addedNodes } of records) {
        const place = (target as Element).closest?.('[role=status], [role=alert]')
        if (place && addedNodes.length) heard.push(place.textContent)
      }
    }).observe(document, { childList: true, subtree: true })
  })
  // `splice(0)` empties the list as it reads it, so each text is returned once. Empty texts and
  // loading messages are dropped.
  return () =>
    page.evaluate(() =>
      (window as { heard?: string[] }).heard!.splice(0).filter((text) => text && !/^(加载中|正在加载|加载完成)$/.test(text)),
    )
}

test('prices that are on their way are never told as missing', async ({ page }) => {
  await signIn(page)
  const heard = await listen(page)
  await open(page, '/pages-home/postedPricePublicity')
  await page.getByRole('button', { name: '稍后' }).click()
  await expect(topPage(page).getByRole('row', { name: '最新' })).toBeVisible()
  expect(await heard()).toEqual([])
})

test('a search without a match and the result of a calculator are read out once, each time', async ({ page }) => {
  await signIn(page)
  const heard = await listen(page)
  await open(page, '/pages-my/bank/bank-list')
  await expect(topPage(page).getByText('中国农业银行')).toBeVisible()
  await heard()
  await topPage(page).getByRole('searchbox').fill('没有这家')
  await page.keyboard.press('Enter')
  // Each poll takes what has come since the last one. A message read out twice in between gives
  // two entries and fails the comparison.
  await expect.poll(heard).toEqual(['没有找到这家银行，换几个字再试试'])

  await open(page, '/pages-settlement/settle-calculator')
  await topPage(page).getByLabel('基差价格').fill('20')
  await topPage(page).getByLabel('期货盘面价格').fill('2300')
  await heard()
  // The second round gives the same result as the first, and it has to be read out again.
  for (let time = 0; time < 2; time++) {
    await tap(page, '开始计算')
    await expect.poll(heard).toEqual(['预计0.9396元/斤'])
  }
})

test('a quantity is called wrong once it is typed, not with its first digit', async ({ page }) => {
  await signIn(page)
  const heard = await listen(page)
  await open(page, '/pages-settlement/delivery-calculator')
  const quantity = topPage(page).getByLabel('Trovell数量')
  // Types digit by digit. On the way to 100 the field holds 1, which is no multiple of 10 but
  // mustn't be reported yet. The 5 then makes it 1005, which is wrong.
  await quantity.pressSequentially('100')
  expect(await heard()).toEqual([])
  await quantity.pressSequentially('5')
  await expect.poll(heard).toEqual(['只能输入10的倍数'])
})

test('whoever goes through an empty form by keys hears its first fault only, and is at the field', async ({ page }) => {
  await signIn(page)
  const heard = await listen(page)
  await open(page, `/pages-land/info/add?contractType=1&seasonId=${currentSeason.id}`)
  const last = topPage(page).getByRole('button', { name: '下一步' })
  await expect(last).toBeVisible()
  await heard()
  // Presses Tab once per round until the button has the focus. The timeout of 1 ms keeps a failed
  // check from slowing the next round.
  await expect(async () => {
    await page.keyboard.press('Tab')
    await expect(last).toBeFocused({ timeout: 1 })
  }).toPass()
  // As long as a fault waits until the typing rests.
  await page.waitForTimeout(1500)
  await last.press('Enter')
  await expect(topPage(page).getByRole('button', { name: '所在村' })).toBeFocused()
  // Neither passing the empty fields nor pressing Enter has read anything out. Here the focus on
  // the first field is what leads the user to the fault.
  expect(await heard()).toEqual([])

  await open(page, '/pages-my/bank/bank-card-add')
  await tap(page, '下一步')
  await expect(topPage(page).getByLabel('银行卡号')).toBeFocused()
  await expect.poll(heard).toEqual(['请输入银行卡号'])
})
