// The options of an article's share sheet, and the link to the article.
import type { Article } from '@/api/home'
import { getVendorPlugin } from '@/device/vendorPlugins'
import type { SharedPage } from '@/device/vendorPlugins'
import { shareLink } from '@/device/share'
import { baseUrl } from '@/utils/environment'

const MINI_PROGRAM = import.meta.env.VITE_ARTICLE_MINI_PROGRAM

/**
 * Returns the query of a shared link. It contains the fields of the list item from which `detail.vue` loads the article. Some programs
 * that open the link don't decode its values, so only characters that would break the query are encoded.
 */
export function toShareQuery(detailId: string, item: Partial<Article>): string {
  const { linkType, jumpInnerUrl, linkInfoId, jumpOutUrl, configInfor, id, publishTime } = item
  const values = { share: 2, detailId, linkType, jumpInnerUrl, linkInfoId, jumpOutUrl, configInfor, id, publishTime }
  return Object.entries(values)
    .map(([key, value]) => `${key}=${String(value ?? '').replace(/[%&#]/g, encodeURIComponent)}`)
    .join('&')
}

/** Returns the options of the share sheet. Each function in `steps` shares the article once, and returns false if the user cancels. */
export function getShareOptions({ conTitle, conPicture }: Article, query: string) {
  const url = `${new URL(baseUrl, location.href)}index.html#/pages/newsDetail/index?${query}`
  const page: SharedPage = { title: conTitle, summary: conTitle, picture: conPicture, url }
  const miniProgram = { id: MINI_PROGRAM, path: `pages-home/detail?${query}`, type: 0 } as const
  const send = async (scene: 'WXSceneSession' | 'WXSceneTimeline', shared: SharedPage) => {
    const { share } = getVendorPlugin('WeChat')
    return share({ scene, ...shared }).then(
      () => true,
      () => false,
    )
  }
  return [
    { name: '微信', icon: 'wechat', steps: [() => send('WXSceneSession', { ...page, miniProgram }), () => send('WXSceneSession', page)] },
    { name: '朋友圈', icon: 'wechat-moments', steps: [() => send('WXSceneTimeline', page)] },
    { name: '更多', icon: 'ellipsis', steps: [() => shareLink(conTitle, url)] },
  ]
}
