// What a tap on an article opens: its text, the web page of another site, or a page of the app.
import { getHomeDetail } from '@/api/home'
import type { Article } from '@/api/home'
import { navigateTo, openRoute, redirectTo, useIsOnTop } from '@/navigation'
import { useHomeStore } from '@/store/home.store'
import { useUserStore } from '@/store/user.store'
import { LinkType } from '@/utils/enums'
import { recordOrNull } from '@/utils/replies'
import { isOk } from '@/utils/isOk'
import { UserError } from '@/utils/userError'

/** The number under which an article is liked, shared and commented on. */
export const articleId = ({ realId, id }: Partial<Article>): string => String(realId ?? id ?? '')

/**
 * Opens what the item stands for; false when that is nothing. A page that shows articles itself takes the text with
 * `showHere`. It may have been opened by a link that anybody can write: then no web page of others is shown.
 */
export async function dealJump(item: Partial<Article>, title = '', showHere?: (article: Article) => void): Promise<boolean> {
  const { linkType, jumpOutUrl, jumpInnerUrl, configInfor } = item
  const { homeInfo } = useHomeStore()

  if (linkType === LinkType.linkContent || linkType === LinkType.newContent) {
    const isOnTop = useIsOnTop()
    const article = await getArticle(item)
    if (showHere) {
      showHere(article)
    } else if (isOnTop()) {
      homeInfo.curArticle = article
      // Which article it is may stand in an address; what is said of it may not.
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
    const opened = showHere ? openRoute(jumpInnerUrl, query, redirectTo, 'link') : openRoute(jumpInnerUrl, query)
    if (!opened) throw new UserError('该功能暂未开放')
    return true
  }
  return false
}

/** An item may stand for another article, which then carries the item's date and source. */
async function getArticle({ id = '', linkType, linkInfoId, publishTime, conSource }: Partial<Article>): Promise<Article> {
  const linked = linkType === LinkType.linkContent
  if (linked && !linkInfoId) throw new UserError('这篇文章已经下架')
  const { token } = useUserStore()
  const reply = await getHomeDetail(linked ? { id: linkInfoId!, token, status: 1, realId: id } : { id, token, status: 1 })
  const article = recordOrNull(reply)
  if (!article) throw isOk(reply) ? new UserError('这篇文章已经下架') : reply
  return {
    ...article,
    publishTime: publishTime ?? article.publishTime,
    conSource: conSource || article.conSource,
    ...(linked && { realId: id }),
  }
}
