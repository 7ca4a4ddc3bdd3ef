/*
 * Checks the messages on a simulated touch phone, from the unread count of each sender to the page
 * that a message opens. The long first test walks through two senders with one user, so its steps
 * build on each other: it reads a list that loads in portions, then deletes messages while
 * requests fail. The second test follows a payment message as an enterprise. The swipe is sent
 * through Chrome's debugging protocol, so that test needs a Chromium browser.
 */
import { expect, test } from '@playwright/test'
import type { Locator } from '@playwright/test'
import { expectRoute, failNextRequest, open, signIn, topPage } from './helpers'

test.use({ hasTouch: true, isMobile: true })

test('a user reads and deletes messages, and opens the page that a message is about', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, '/pages-message/index')
  const senderButton = (name: string) => topPage(page).getByRole('button', { name })
  await expect(senderButton('粮价提醒').locator('.van-badge')).toHaveText('2')
  await senderButton('粮价提醒').click()

  const messages = topPage(page).getByRole('article')
  await expect(topPage(page).locator('h1')).toHaveText('粮价提醒')
  // The 25 messages come in portions of 10, 10 and 5. Each count is awaited before the next
  // scroll, so one portion is complete before another is requested.
  for (const count of [10, 20, 25]) {
    await expect(messages).toHaveCount(count)
    await topPage(page)
      .locator('.page__scroll')
      .evaluate((content) => content.scrollTo(0, content.scrollHeight))
  }
  await expect(topPage(page).getByText('没有更多消息了')).toBeVisible()

  await page.goBack()
  // Opening the sender has marked its messages as read.
  await expect(senderButton('粮价提醒').locator('.van-badge')).toBeHidden()
  await senderButton('粮款结算').click()
  await expect(messages).toHaveCount(3)
  const firstText = await messages.first().innerText()
  // exact separates the button behind the swipe from the one whose label goes on with '的消息'.
  const remove = () => messages.first().getByRole('button', { name: '删除', exact: true }).click()
  await failNextRequest(page, phone, { match: 'notice/delete' })
  await swipeLeft(messages.first().locator('.van-swipe-cell'))
  await remove()
  await expect(page.getByText('删除失败')).toBeVisible()
  await expect(messages).toHaveCount(3)
  // The message can also be deleted without swiping.
  await messages
    .first()
    .getByRole('button', { name: /^删除.+的消息/ })
    .click()
  // The app gets no response this time, but must still report success and remove one message, not
  // two.
  await failNextRequest(page, phone, { match: 'notice/delete', effect: 'loseResponse' })
  await remove()
  await expect(page.getByText('删除成功')).toBeVisible()
  await expect(messages).toHaveCount(2)
  // The count alone wouldn't show that the right message is gone.
  expect(await messages.first().innerText()).not.toBe(firstText)
  // The focus moves to the next message.
  await expect(messages.first().getByRole('button', { name: /^删除.+的消息/ })).toBeFocused()

  await messages.filter({ hasText: '补充信息' }).getByRole('button', { name: '补充信息' }).click()
  await expectRoute(page, '/pages-my/extraData/index')
})

test('an enterprise opens a message about a payment, and sees its own sales', async ({ page }) => {
  await signIn(page, undefined, 'enterprise')
  await open(page, '/pages-message/index')
  await topPage(page).getByRole('button', { name: '粮款结算' }).click()
  await topPage(page).getByRole('button', { name: '售粮详情' }).first().click()
  await expectRoute(page, '/pages-info/index')
  await expect(topPage(page).getByRole('button', { name: '详情' }).first()).toBeVisible()
})

/**
 * Playwright's touchscreen can only tap, so the swipe is built from single touch events. It starts
 * 40 pixels inside the right edge and moves 140 to the left. In a row at x = 10 with a width of
 * 350, that is from 320 to 180.
 */
async function swipeLeft(row: Locator): Promise<void> {
  const { x, y, width } = (await row.boundingBox())!
  const devTools = await row.page().context().newCDPSession(row.page())
  // The protocol wants touchEnd without touch points, so a missing distance gives an empty list.
  // The check is for undefined, because 0 is the distance of the first touch.
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', distance?: number) =>
    devTools.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: distance === undefined ? [] : [{ x: x + width - 40 - distance, y: y + 30 }],
    })
  await touch('touchStart', 0)
  for (const distance of [20, 60, 100, 140]) await touch('touchMove', distance)
  await touch('touchEnd')
}
