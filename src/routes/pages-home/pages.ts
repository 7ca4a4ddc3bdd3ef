// What the home tab leads to, for everybody: all functions, posted prices, articles with their comments.
import { page, pullDown, subPackage } from '@/navigation/pages'

export default subPackage('pages-home', 'home', [
  page('moreFun', '更多功能'),
  page('postedPricePublicity', '挂牌价公示', pullDown),
  page('summerWarehouse', '期货区域', pullDown),
  page('postedPriceQuery', '挂牌价查询', pullDown),
  page('postedPriceDetail', '挂牌价详情'),
  page('detail', '详情', { fromLinks: ['info', 'jumpInnerUrl', 'configInfor'] }),
  page('linkPage', '外部链接'),
  page('comment', '发布评论'),
])
