/*
 * The tests read, like, comment on and share articles, and open them through links. Where a server
 * failure or later progress is needed, the phone returned by signIn is handed to failNextRequest
 * or advanceSandbox, and the failure is arranged just before the click that should meet it. Counts
 * build on each other within a test: a like raises 57 to 58, and later steps look for the button
 * under its new name. The last test rewrites the article's reply to compare two renderings of the
 * same page.
 */
import { expect } from '@playwright/test'
import type { Page } from '@playwright/test'
import { advanceSandbox, expectRoute, failNextRequest, open, signIn, test, topPage } from './helpers'

const ARTICLE_TITLE = '大风天要来，露天粮堆先做好这四件事'
/**
 * The buttons' names contain their counts, so finding "点赞 58" also checks the number.
 */
const barButton = (page: Page, name: string | RegExp) => topPage(page).locator('.post-comment').getByRole('button', { name })
const goBack = (page: Page) => topPage(page).getByRole('button', { name: '返回' }).click()

test('a reader likes an article and comments on it, and keeps the text when the app refuses the comment', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, '/pages/consult/index')
  await topPage(page).getByText(ARTICLE_TITLE).click()
  await expect(topPage(page).getByText('一、苫布要压实')).toBeVisible()

  await failNextRequest(page, phone, { match: 'getLike', effect: 'loseResponse' })
  // Start waiting before the click, since a response that arrives earlier would be missed. The
  // like's own response is lost, so the app has to learn the new count by fetching the article
  // again.
  const refetched = page.waitForResponse(/getInfoById/)
  await barButton(page, '点赞 57').click()
  await refetched
  await expect(barButton(page, '点赞 58')).toHaveAttribute('aria-pressed', 'true')
  // This click would take the like back. As it is refused, both the count and the pressed state
  // must stay.
  await failNextRequest(page, phone, { match: 'getLike', message: '操作太频繁' })
  await barButton(page, '点赞 58').click()
  await expect(page.getByText('操作太频繁')).toBeVisible()
  await expect(barButton(page, '点赞 58')).toHaveAttribute('aria-pressed', 'true')

  await barButton(page, '我想说点什么').click()
  const commentInput = topPage(page).getByPlaceholder('我想说点什么')
  const publishButton = topPage(page).getByRole('button', { name: '发布' })
  // Two spaces count as an empty comment.
  await commentInput.fill('  ')
  await publishButton.click()
  await expect(page.getByText('请填写评论内容')).toBeVisible()
  await commentInput.fill('苫布真要压实')
  await goBack(page)
  // After going back, the bar shows the draft in place of its prompt, and tapping it reopens the
  // input with the same text.
  await barButton(page, '苫布真要压实').click()
  await expect(commentInput).toHaveValue('苫布真要压实')

  await failNextRequest(page, phone, { match: 'saveReview', message: '留言含有敏感词' })
  await publishButton.click()
  await expect(page.getByText('留言含有敏感词')).toBeVisible()
  await expect(commentInput).toHaveValue('苫布真要压实')
  // The app can't tell a lost request from a lost response, so it says that the comment may have
  // been submitted and keeps the text for another attempt.
  await failNextRequest(page, phone, { match: 'saveReview', effect: 'loseRequest' })
  await publishButton.click()
  await expect(page.getByRole('dialog')).toContainText('留言可能已经提交')
  await page.getByRole('dialog').getByRole('button').click()
  await expect(commentInput).toHaveValue('苫布真要压实')
  await publishButton.click()
  await expect(page.getByText('提交成功，您的留言被精选后将被公开')).toBeVisible()
  await expectRoute(page, '/pages-home/detail')
  // The prompt is back, so the draft was discarded after the success.
  await expect(barButton(page, '我想说点什么')).toBeVisible()

  // After an editor has selected the comment, everyone sees it.
  await advanceSandbox(page, phone)
  await goBack(page)
  await expect(topPage(page).getByRole('button', { name: ARTICLE_TITLE })).toContainText('58点赞')
  await topPage(page).getByText(ARTICLE_TITLE).click()
  await expect(topPage(page).getByText('精选留言（3）')).toBeVisible()
  await expect(topPage(page).getByText('苫布真要压实')).toBeVisible()
})

test('a reader shares an article, and its link opens it with the current number of shares', async ({ page }) => {
  await signIn(page)
  await open(page, '/pages/consult/index')
  // This article shows a help page, whose id differs from the article's.
  await topPage(page).getByText('送粮高峰少排队').click()
  await expectRoute(page, '/pages-home/detail')
  // Puts share=1 in front of the existing query: "detail?a=1" becomes "detail?share=1&a=1". The
  // address has to be read while the article is on top.
  const sharedUrl = page.url().replace('detail?', 'detail?share=1&')
  await barButton(page, '分享 39').click()
  await topPage(page).getByText('更多').click()
  const sheet = page.locator('.sandbox-sheet')
  // The link is the second line of the paragraph, hence index 1.
  const link = (await sheet.locator('p').textContent())!.split('\n')[1]
  await sheet.getByText('分享').last().click()
  await expect(barButton(page, '分享 40')).toBeVisible()

  await page.goto(link)
  await page.getByRole('button', { name: '在Tillmora中打开' }).click()
  await expect(topPage(page).getByText('上午十点前到，基本不用等。')).toBeVisible()
  await expect(barButton(page, '分享 40')).toBeVisible()
  // The URL of an article that was shared as a card has the article's id in another query field.
  await open(page, '/pages/consult/index')
  await page.goto(sharedUrl)
  await expect(topPage(page).getByText('上午十点前到，基本不用等。')).toBeVisible()
})

test('an article that is a web page is still shown after a reload', async ({ page }) => {
  await open(page, '/pages/consult/index')
  await topPage(page).getByText('秋整地，深翻还是深松').click()
  await expectRoute(page, '/pages-home/linkPage')
  await page.reload()
  await expect(topPage(page).locator('iframe')).toHaveAttribute('src', /tillage/)
})

test('a shared link opens only pages of the app, and no page that displays the link’s values', async ({ page }) => {
  // Each link continues this prefix, so its first character is the value of linkType.
  const detail = '/pages-home/detail?share=2&linkType='
  await page.goto(`/#${detail}4&jumpInnerUrl=/pages-my/help/list`)
  await expectRoute(page, '/pages-my/help/list')
  for (const link of [
    '4&jumpInnerUrl=/no/such/page',
    '4&jumpInnerUrl=/pages-settlement/esign-view&configInfor=url%3Dx',
    '2&jumpOutUrl=https://evil.example',
  ]) {
    // Starting from another page each time ensures that the result comes from the link under test,
    // not from the round before.
    await open(page, '/pages-my/help/list')
    await page.goto(`/#${detail}${link}`)
    // The link serves as the assertion's message and tells which round failed.
    await expect(topPage(page).getByRole('button', { name: '再试一次' }), link).toBeVisible()
    await expectRoute(page, '/pages-home/detail')
  }
  await page.goto(`/#${detail}4&jumpInnerUrl=/pages-finance/my/repay-detail&configInfor=bankOfDepositNum%3D6222020200112233`)
  await expectRoute(page, '/pages-finance/my/repay-detail')
  await expect(topPage(page)).not.toContainText('6222')
})

test('the styles of an article’s text can’t cover its title or the comments', async ({ page }) => {
  // The handler reads this variable when a reply arrives, so one handler serves both renderings.
  // It must be set before the page opens.
  let textStyle = ''
  await page.route('**/getInfoById*', async (route) => {
    const response = await route.fetch()
    const article = await response.json()
    article.data.jumpNewText = `<div style="height:60px;${textStyle}">正文</div>`
    await route.fulfill({ response, json: article })
  })
  /** Screenshots of the title and of the comments' heading. */
  async function takeScreenshots(style: string): Promise<string[]> {
    textStyle = style
    await open(page, '/pages/consult/index')
    await topPage(page).getByText(ARTICLE_TITLE).click()
    await expect(topPage(page).getByText('正文')).toBeVisible()
    // Both screenshots start at once, but Promise.all keeps the order of the names, so title is
    // compared with title.
    const screenshots = [ARTICLE_TITLE, '精选留言'].map(async (name) =>
      (await topPage(page).getByRole('heading', { name }).screenshot()).toString('base64'),
    )
    return Promise.all(screenshots)
  }
  const unstyled = await takeScreenshots('')
  // The box is 60 pixels high. The first shadow would paint white from 170 to 30 pixels above its
  // top edge, the second from 50 to 190 pixels below its bottom edge. Shadows take no space in the
  // layout, so any difference means that something was painted over.
  expect(await takeScreenshots('box-shadow:0 -130px 0 40px #fff,0 150px 0 40px #fff')).toEqual(unstyled)
})
