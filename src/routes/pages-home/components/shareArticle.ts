// The ways in which an article is sent to others, and the address that leads them to it.
import type { Article } from '@/api/home'
import { vendorPlugin } from '@/device/vendorPlugins'
import type { SharedPage } from '@/device/vendorPlugins'
import { shareAddress } from '@/device/share'
import { baseUrl } from '@/utils/environment'

const MINI_PROGRAM = import.meta.env.VITE_ARTICLE_MINI_PROGRAM

/**
 * Finds the article again from the item that it was opened by. Programs that read it take values as they stand, so
 * only what would break the query is escaped.
 */
export function shareQuery(detailId: string, item: Partial<Article>): string {
  const { linkType, jumpInnerUrl, linkInfoId, jumpOutUrl, configInfor, id, publishTime } = item
  const values = { share: 2, detailId, linkType, jumpInnerUrl, linkInfoId, jumpOutUrl, configInfor, id, publishTime }
  return Object.entries(values)
    .map(([key, value]) => `${key}=${String(value ?? '').replace(/[%&#]/g, encodeURIComponent)}`)
    .join('&')
}

/** What the share sheet offers. Each step sends the article once, and resolves with false when the user gives up. */
export function waysToShare({ conTitle, conPicture }: Article, query: string) {
  const address = `${new URL(baseUrl, location.href)}index.html#/pages/newsDetail/index?${query}`
  const page: SharedPage = { title: conTitle, summary: conTitle, picture: conPicture, address }
  const miniProgram = { id: MINI_PROGRAM, path: `pages-home/detail?${query}`, type: 0 } as const
  const send = async (scene: 'WXSceneSession' | 'WXSceneTimeline', shared: SharedPage) => {
    const { share } = vendorPlugin('Messaging')
    return share({ scene, ...shared }).then(
      () => true,
      () => false,
    )
  }
  return [
    { name: '微信', icon: 'wechat', steps: [() => send('WXSceneSession', { ...page, miniProgram }), () => send('WXSceneSession', page)] },
    { name: '朋友圈', icon: 'wechat-moments', steps: [() => send('WXSceneTimeline', page)] },
    { name: '更多', icon: 'ellipsis', steps: [() => shareAddress(conTitle, address)] },
  ]
}
