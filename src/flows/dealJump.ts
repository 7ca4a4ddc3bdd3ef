// Opens the target of an article or banner: its text, a web page, or a page of the app.
import { getHomeDetail } from '@/api/home'
import type { Article } from '@/api/home'
import { navigateTo, openRoute, redirectTo, useIsCurrentPage } from '@/navigation'
import { useHomeStore } from '@/store/home.store'
import { useUserStore } from '@/store/user.store'
import { LinkType } from '@/utils/enums'
import { recordOrNull } from '@/utils/replies'
import { isOk } from '@/utils/isOk'
import { UserError } from '@/utils/userError'

/** The id with which an article is liked, shared and commented on. */
export const getArticleId = ({ realId, id }: Partial<Article>): string => String(realId ?? id ?? '')

/**
 * Opens the target of an article or banner. Returns false if it has none. A page that shows articles itself passes `showHere` to get the
 * article. A link, which anybody can write, may have opened such a page, so with `showHere` no external web page is opened.
 */
export async function dealJump(item: Partial<Article>, title = '', showHere?: (article: Article) => void): Promise<boolean> {
  const { linkType, jumpOutUrl, jumpInnerUrl, configInfor } = item
  const { homeInfo } = useHomeStore()

  if (linkType === LinkType.linkContent || linkType === LinkType.newContent) {
    const isCurrentPage = useIsCurrentPage()
    const article = await getArticle(item)
    if (showHere) {
      showHere(article)
    } else if (isCurrentPage()) {
      homeInfo.curArticle = article
      // `info` contains only ids, so it may be part of the page's address.
      const { id, linkInfoId, publishTime, conSource: sourceName } = item
      navigateTo('/pages-home/detail', { title, info: { id, linkType, linkInfoId }, publishTime, sourceName })
    }
    return true
  }
  if (linkType === LinkType.linkHref && jumpOutUrl && !showHere) {
    navigateTo('/pages-home/linkPage', { jumpOutUrl })
    return true
  }
  if (linkType === LinkType.innerLink && jumpInnerUrl) {
    const query = Object.fromEntries(new URLSearchParams(configInfor))
    const isOpened = showHere ? openRoute(jumpInnerUrl, query, redirectTo, 'link') : openRoute(jumpInnerUrl, query)
    if (!isOpened) throw new UserError('该功能暂未开放')
    return true
  }
  return false
}

/** Fetches the article of a list item. If the item links to another article, returns that one with the item's date and source. */
async function getArticle({ id = '', linkType, linkInfoId, publishTime, conSource }: Partial<Article>): Promise<Article> {
  const isLink = linkType === LinkType.linkContent
  if (isLink && !linkInfoId) throw new UserError('这篇文章已经下架')
  const { token } = useUserStore()
  const reply = await getHomeDetail(isLink ? { id: linkInfoId!, token, status: 1, realId: id } : { id, token, status: 1 })
  const article = recordOrNull(reply)
  if (!article) throw isOk(reply) ? new UserError('这篇文章已经下架') : reply
  return {
    ...article,
    publishTime: publishTime ?? article.publishTime,
    conSource: conSource || article.conSource,
    ...(isLink && { realId: id }),
  }
}
