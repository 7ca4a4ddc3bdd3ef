import { expect } from '@playwright/test'
import type { Page } from '@playwright/test'
import { advanceSandbox, expectRoute, failNext, open, signIn, test, topPage } from './helpers'

const ARTICLE = '大风天要来，露天粮堆先做好这四件事'
const inBar = (page: Page, name: string | RegExp) => topPage(page).locator('.post-comment').getByRole('button', { name })
const back = (page: Page) => topPage(page).getByRole('button', { name: '返回' }).click()

test('an article is read, liked and commented on, and no typed word is lost', async ({ page }) => {
  const phone = await signIn(page)
  await open(page, '/pages/consult/index')
  await topPage(page).getByText(ARTICLE).click()
  await expect(topPage(page).getByText('一、苫布要压实')).toBeVisible()

  await failNext(page, phone, { match: 'getLike', effect: 'loseResponse' })
  const looked = page.waitForResponse(/getInfoById/)
  await inBar(page, '点赞 57').click()
  await looked
  await expect(inBar(page, '点赞 58')).toHaveAttribute('aria-pressed', 'true')
  await failNext(page, phone, { match: 'getLike', message: '操作太频繁' })
  await inBar(page, '点赞 58').click()
  await expect(page.getByText('操作太频繁')).toBeVisible()
  await expect(inBar(page, '点赞 58')).toHaveAttribute('aria-pressed', 'true')

  await inBar(page, '我想说点什么').click()
  const text = topPage(page).getByPlaceholder('我想说点什么')
  const publish = topPage(page).getByRole('button', { name: '发布' })
  await text.fill('  ')
  await publish.click()
  await expect(page.getByText('请填写评论内容')).toBeVisible()
  await text.fill('苫布真要压实')
  await back(page)
  await inBar(page, '苫布真要压实').click()
  await expect(text).toHaveValue('苫布真要压实')

  await failNext(page, phone, { match: 'saveReview', message: '留言含有敏感词' })
  await publish.click()
  await expect(page.getByText('留言含有敏感词')).toBeVisible()
  await expect(text).toHaveValue('苫布真要压实')
  await failNext(page, phone, { match: 'saveReview', effect: 'loseRequest' })
  await publish.click()
  await expect(page.getByRole('dialog')).toContainText('留言可能已经提交')
  await page.getByRole('dialog').getByRole('button').click()
  await expect(text).toHaveValue('苫布真要压实')
  await publish.click()
  await expect(page.getByText('提交成功，您的留言被精选后将被公开')).toBeVisible()
  await expectRoute(page, '/pages-home/detail')
  await expect(inBar(page, '我想说点什么')).toBeVisible()

  // Once an editor has selected it, everybody sees it.
  await advanceSandbox(page, phone)
  await back(page)
  await expect(topPage(page).getByRole('button', { name: ARTICLE })).toContainText('58点赞')
  await topPage(page).getByText(ARTICLE).click()
  await expect(topPage(page).getByText('精选留言（3）')).toBeVisible()
  await expect(topPage(page).getByText('苫布真要压实')).toBeVisible()
})

test('a shared article opens from its link, with its own counts', async ({ page }) => {
  await signIn(page)
  await open(page, '/pages/consult/index')
  // The article stands for a page of the help, under its own number.
  await topPage(page).getByText('送粮高峰少排队').click()
  await expectRoute(page, '/pages-home/detail')
  const card = page.url().replace('detail?', 'detail?share=1&')
  await inBar(page, '分享 39').click()
  await topPage(page).getByText('更多').click()
  const sheet = page.locator('.sandbox-sheet')
  const link = (await sheet.locator('p').textContent())!.split('\n')[1]
  await sheet.getByText('分享').last().click()
  await expect(inBar(page, '分享 40')).toBeVisible()

  await page.goto(link)
  await page.getByRole('button', { name: '在Tillmora中打开' }).click()
  await expect(topPage(page).getByText('上午十点前到，基本不用等。')).toBeVisible()
  await expect(inBar(page, '分享 40')).toBeVisible()
  // A card says which article it is in another way.
  await open(page, '/pages/consult/index')
  await page.goto(card)
  await expect(topPage(page).getByText('上午十点前到，基本不用等。')).toBeVisible()
})

test('the web page that an article stands for comes again after a reload', async ({ page }) => {
  await open(page, '/pages/consult/index')
  await topPage(page).getByText('秋整地，深翻还是深松').click()
  await expectRoute(page, '/pages-home/linkPage')
  await page.reload()
  await expect(topPage(page).locator('iframe')).toHaveAttribute('src', /tillage/)
})

test('a shared link leads to pages of the app only, and to none that shows what the link says', async ({ page }) => {
  const detail = '/pages-home/detail?share=2&linkType='
  await page.goto(`/#${detail}4&jumpInnerUrl=/pages-my/help/list`)
  await expectRoute(page, '/pages-my/help/list')
  for (const link of [
    '4&jumpInnerUrl=/no/such/page',
    '4&jumpInnerUrl=/pages-settlement/esign-view&configInfor=url%3Dx',
    '2&jumpOutUrl=https://evil.example',
  ]) {
    await open(page, '/pages-my/help/list')
    await page.goto(`/#${detail}${link}`)
    await expect(topPage(page).getByRole('button', { name: '再试一次' }), link).toBeVisible()
    await expectRoute(page, '/pages-home/detail')
  }
  await page.goto(`/#${detail}4&jumpInnerUrl=/pages-finance/my/repay-detail&configInfor=bankOfDepositNum%3D6222020200112233`)
  await expectRoute(page, '/pages-finance/my/repay-detail')
  await expect(topPage(page)).not.toContainText('6222')
})

test('an article’s text paints over neither its title nor what readers say', async ({ page }) => {
  let html = ''
  await page.route('**/getInfoById*', async (route) => {
    const answer = await route.fetch()
    const article = await answer.json()
    article.data.jumpNewText = `<div style="height:60px;${html}">正文</div>`
    await route.fulfill({ response: answer, json: article })
  })
  /** What is seen of both. */
  async function look(style: string): Promise<string[]> {
    html = style
    await open(page, '/pages/consult/index')
    await topPage(page).getByText(ARTICLE).click()
    await expect(topPage(page).getByText('正文')).toBeVisible()
    const pictures = [ARTICLE, '精选留言'].map(async (name) =>
      (await topPage(page).getByRole('heading', { name }).screenshot()).toString('base64'),
    )
    return Promise.all(pictures)
  }
  const plain = await look('')
  expect(await look('box-shadow:0 -130px 0 40px #fff,0 150px 0 40px #fff')).toEqual(plain)
})
